-- Only a script of this kind hears that ranks have come, and the names of their players.
ExecuteLuaFile("messages.lua")

function main()
    TriggerRegisterEvLoadFundRankingEvent("Loaded", "ranks have come")
end

function Loaded_Conditions() return true end
function Loaded_Actions()
    SendMessageToUI(SHOW_RANKS, {})
end
