-- Only a script of this kind hears what happens to the cards. It passes that on to their screen.
ExecuteLuaFile("messages.lua")

local BY_ITS_ID = 3 -- a way to ask for a training
local ATTACKERS = 1 -- the tag of the formation

function main()
    TriggerRegisterEvCapsuleFacutlyTrainUpdateEvent("Trained", "card is trained", BY_ITS_ID)
    TriggerRegisterEvFormationCommitOverEvent("Kept", "formation is kept", ATTACKERS, true)
    TriggerRegisterEvFormationCommitOverEvent("Refused", "formation is refused", ATTACKERS, false)
end

function Trained_Conditions() return true end
function Trained_Actions()
    SendMessageToUI(SHOW_TRAINED, {IntDataToEncrypt(GetCapsuleFacutlyTrainUpdateCard())})
end

function Kept_Conditions() return true end
function Kept_Actions()
    SendMessageToUI(SHOW_FORMATION, {StringToEncrypt("formation_kept")})
end

function Refused_Conditions() return true end
function Refused_Actions()
    SendMessageToUI(SHOW_FORMATION, {StringToEncrypt("formation_refused")})
end
