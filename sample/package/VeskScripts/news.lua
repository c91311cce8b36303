-- Before each connection the game asks the patch server for news. Once the login screen is there, this
-- script tells the player how it goes; before that, the game does so itself.
ExecuteLuaFile("messages.lua")

local GOES_ON, IS_OVER = 0, 6 -- phases of a patch
local LABEL, FAILURE = 0, 1   -- texts about it

function main()
    TriggerRegisterEvPatchProgressOnPhaseEvent("Progress", "patch goes on", GOES_ON)
    TriggerRegisterEvPatchProgressOnPhaseEvent("Failure", "patch is over", IS_OVER)
end

local function tell(message, text, isWarning)
    SendMessageToUI(message, {StringToEncrypt(text), BoolToEncryptData(isWarning)})
end

function Progress_Conditions() return true end
function Progress_Actions()
    tell(SHOW_STATUS, GetPatchProgressStatusDesc(LABEL), false)
end

function Failure_Conditions() return GetPatchProgressStatusDesc(FAILURE) ~= "" end
function Failure_Actions()
    tell(SHOW_FAILURE, GetPatchProgressStatusDesc(FAILURE), true)
end
