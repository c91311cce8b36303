-- Only a script of this kind hears what happens to the cards. It passes that on to their screen, and
-- changes the formation for it.
ExecuteLuaFile("messages.lua")

local BY_ITS_ID = 3           -- a way to ask for a training
local FORMATION, FIRST = 1, 1 -- its type, and which one of that type
local ATTACKERS = 1           -- its tag

function main()
    TriggerRegisterEvCapsuleFacutlyTrainUpdateEvent("Trained", "card is trained", BY_ITS_ID)
    TriggerRegisterEvCardCustomEventIdEvent("Deploy", "player deploys a card", DEPLOY)
    TriggerRegisterEvFormationCommitOverEvent("Kept", "formation is kept", ATTACKERS, true)
    TriggerRegisterEvFormationCommitOverEvent("Refused", "formation is refused", ATTACKERS, false)
end

function Trained_Conditions() return true end
function Trained_Actions()
    SendMessageToUI(SHOW_TRAINED, {IntDataToEncrypt(GetCapsuleFacutlyTrainUpdateCard())})
end

-- The card takes the position. If it had another one, the two cards change places. Sets off Kept or Refused:
-- with the server's answer, or at once when there is nothing to ask.
function Deploy_Conditions() return true end
function Deploy_Actions()
    local values = GetCardCustomEventParams()
    BeginFormation(FORMATION, FIRST)
    AddFormationCard(EncryptDataToInt(values[1]), EncryptDataToInt(values[2]))
    SubmitCurFormation({})
end

function Kept_Conditions() return true end
function Kept_Actions()
    SendMessageToUI(SHOW_FORMATION, {StringToEncrypt("formation_kept")})
end

function Refused_Conditions() return true end
function Refused_Actions()
    SendMessageToUI(SHOW_FORMATION, {StringToEncrypt("formation_refused")})
end
