-- The playback. The game steps through the records of a battle and raises an event for each. This script says
-- which effect shows it (battle_effects.lua), and how long the next step has to wait.
ExecuteLuaFile("battlefield.lua")

-- The tables give each skill a model that stages it, and parameters for that model.
local BLOW, ITS_EFFECT = 2001, 2001
local BEGINS, ENDS, TAKES_LIFE, KILLS = 0, 1, 3, 12 -- what a model is asked to stage
local FIRST = 0                                     -- it is asked three times for each

function main()
    TriggerRegisterEvCompetitionStartEvent("Start", "units are there")
    TriggerRegisterEvCompetitionTurnBeginEvent("Turn", "turn begins")
    TriggerRegisterEvTemplateProcessCompetitionActionEvent("Blow", "blow begins", BLOW, BEGINS, FIRST)
    TriggerRegisterEvTemplateProcessCompetitionActionEvent("Wound", "blow takes life", BLOW, TAKES_LIFE, FIRST)
    TriggerRegisterEvTemplateProcessCompetitionActionEvent("Death", "blow kills", BLOW, KILLS, FIRST)
    TriggerRegisterEvTemplateProcessCompetitionActionEvent("Rest", "blow ends", BLOW, ENDS, FIRST)
    TriggerRegisterEvCompetitionOverEvent("Over", "battle is over")
end

function Start_Conditions() return true end
function Start_Actions()
    playCompetitionEffect(LINE_UP, {})
end

function Turn_Conditions() return true end
function Turn_Actions()
    playCompetitionEffect(NEW_TURN, {})
end

function Blow_Conditions() return true end
function Blow_Actions()
    playCompetitionEffect(EncryptDataToInt(GetCompetitionModelParam(ITS_EFFECT)), {})
end

function Wound_Conditions() return true end
function Wound_Actions()
    playCompetitionEffect(WOUND, {})
end

function Death_Conditions() return true end
function Death_Actions()
    playCompetitionEffect(FALL, {})
end

function Rest_Conditions() return true end
function Rest_Actions()
    delayProcessNextCompetitionProto(420) -- milliseconds
end

function Over_Conditions() return true end
function Over_Actions()
    playCompetitionEffect(FINISH, {})
end
