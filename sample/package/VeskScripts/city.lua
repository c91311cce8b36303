-- What happens in the city. Only scripts of this space hear of it; they tell the screens in ui/.
ExecuteLuaFile("messages.lua")

local ANY_TAG = 0

function main()
    TriggerRegisterEvFundUpdateWithTagEvent("FundChanged", "a fund has changed", ANY_TAG)
end

function FundChanged_Conditions() return true end
function FundChanged_Actions()
    SendMessageToUI(SHOW_FUNDS, {})
end
