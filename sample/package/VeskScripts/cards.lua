-- Only a script of this kind hears what happens to the cards. It passes that on to their screen, and
-- changes the formation for it.
ExecuteLuaFile("messages.lua")

local BY_ITS_ID = 3           -- a way to ask for a training
local FORMATION, FIRST = 1, 1 -- its type, and which one of that type
local ATTACKERS = 1           -- its tag

-- The game asks for one change of the formation at a time, and refuses others until the answer is there.
local isEarly      -- the last change was such a one
local waiting = {} -- they go out after the answer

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

-- Each card takes its position. If it had another one, the two cards change places. Sets off Kept or Refused:
-- with the server's answer, or at once when there is nothing to ask.
local function deploy(changes)
    BeginFormation(FORMATION, FIRST)
    for _, change in ipairs(changes) do
        AddFormationCard(EncryptDataToInt(change[1]), EncryptDataToInt(change[2]))
    end
    SubmitCurFormation({})
end

function Deploy_Conditions() return true end
function Deploy_Actions()
    local change, earlier = GetCardCustomEventParams(), waiting
    isEarly, waiting = false, {}
    deploy({change})
    if isEarly then -- else nothing is on its way: the connection that the earlier ones waited for has ended
        waiting = earlier
        table.insert(waiting, change)
    end
end

local function deployWaiting()
    local changes = waiting
    waiting = {}
    if #changes > 0 then
        deploy(changes)
    end
end

function Kept_Conditions() return true end
function Kept_Actions()
    deployWaiting() -- first: a change shows as soon as it is on its way
    SendMessageToUI(SHOW_FORMATION, {StringToEncrypt("formation_kept")})
end

function Refused_Conditions() return true end
function Refused_Actions()
    isEarly = GetLastErrorString() == "error_proto_pending"
    if not isEarly then
        SendMessageToUI(SHOW_FORMATION, {StringToEncrypt("formation_refused")})
        deployWaiting()
    end
end
