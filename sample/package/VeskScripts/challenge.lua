-- From the attack to the playback. The server accepts the challenge and sends the whole battle; the game waits
-- for its last record, and at least a second and a half. Then battle.lua takes over.
ExecuteLuaFile("messages.lua")

function main()
    TriggerRegisterEvStartPrepareBattleEvent("Accepted", "challenge is accepted")
    TriggerRegisterEvPrepareBattleEndEvent("Ready", "battle has arrived")
end

function Accepted_Conditions() return true end
function Accepted_Actions()
    SendMessageToUI(SHOW_FIGHT, {})
end

function Ready_Conditions() return true end
function Ready_Actions()
    StartBattleReplay()
end
