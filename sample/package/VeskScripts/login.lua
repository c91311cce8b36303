-- The way from the login screen into the city. Nothing is drawn here: this script talks to the server
-- and tells the screens in ui/ what to show.
--
-- How a script works: main() says which event sets off which trigger. When the event comes, the game
-- asks TRIGGER_Conditions, and if the answer is true, it runs TRIGGER_Actions.
ExecuteLuaFile("messages.lua")

local connected = false
local server          -- the key of the last one
local account, password
local request         -- what to ask the server as soon as there is a connection
local waiting = false -- for its answer
local patience        -- a timer: so long may the server be silent
local screen          -- the last one that was shown

function main()
    TriggerRegisterEvReturnLoginEvent("Welcome", "game is ready")
    TriggerRegisterEvLoginCustomEventIdEvent("LogIn", "player logs in", LOG_IN)
    TriggerRegisterEvLoginCustomEventIdEvent("NewAccount", "player wants an account", NEW_ACCOUNT)
    TriggerRegisterEvLoginCustomEventIdEvent("ChooseName", "player has a name", CHOOSE_NAME)
    TriggerRegisterEvLoginCustomEventIdEvent("LogOut", "player logs out", LOG_OUT)
    TriggerRegisterEvLoginCustomEventIdEvent("GiveUp", "patch server is out of reach", GIVE_UP)

    TriggerRegisterEvServerConnectEvent("Connected", "connection is up")
    TriggerRegisterEvCreateAccountSuccessEvent("Registered", "account is new", true)
    TriggerRegisterEvCreatePlayerEvent("AskName", "account has no player")
    TriggerRegisterEvSucceedLoadDataEvent("Entered", "player is in the game, with all that is theirs")
    TriggerRegisterEvServiceOfflineEvent("Offline", "connection is gone")

    -- One trigger may have several events.
    TriggerRegisterEvFailedLoginEvent("Refused", "login failed")
    TriggerRegisterEvCreateAccountSuccessEvent("Refused", "account failed", false)
    TriggerRegisterEvFailedCreatePlayerEvent("Refused", "name failed")

    patience = VeskCreateTimer()
    VeskSetTimerPeriodTime(patience, 3000) -- hundredths of a second
    VeskRegisterTimeEvent("Silence", "server is silent", patience)
end

local function show(message, text, isWarning)
    if message ~= SHOW_STATUS then
        screen = message
    end
    SendMessageToUI(message, {StringToEncrypt(text), BoolToEncryptData(isWarning)})
end

-- Calls a function that asks the server, over a connection that may have to be made first.
local function ask(text, call)
    waiting = true
    request = function()
        show(SHOW_STATUS, text, false)
        VeskSetTimerOnOff(patience, false)
        VeskSetTimerOnOff(patience, true)
        call()
    end
    if connected then
        request()
        return
    end
    server = listLoginServerKey()[1] or server -- after a patch that failed there is no list; connecting tries again
    if not server then
        waiting = false
        show(SHOW_STATUS, "no_server", true)
        return
    end
    show(SHOW_STATUS, "connecting", false)
    ConnectServerByKey(server) -- sets off Connected, Offline or GiveUp
end

local function stopWaiting()
    waiting = false
    VeskSetTimerOnOff(patience, false)
end

-- The texts that came with a message of the screens.
local function parameters()
    local texts = {}
    for i, value in ipairs(GetLoginCustomEventParams()) do
        texts[i] = EncryptToString(value)
    end
    return table.unpack(texts)
end

local function logIn()
    ask("logging_in", function() AccountLogin(account, password) end)
end

function Welcome_Conditions() return true end
function Welcome_Actions()
    TakeOverPatchUI(true) -- news.lua does it
    -- It is a patch that leads here again. Of what the scripts knew, only global parameters outlive it.
    local isPatched = isEncryptDataHasContent(GetGlobelParam("welcomed"))
    SetGlobelParam("welcomed", BoolToEncryptData(true))
    show(SHOW_LOGIN, isPatched and "up_to_date" or "first_steps", false)
end

-- A second tap changes nothing, even in the frame in which the city comes.
local function mayLogIn() return not waiting and screen ~= SHOW_CITY end

LogIn_Conditions = mayLogIn
function LogIn_Actions()
    account, password = parameters()
    logIn()
end

NewAccount_Conditions = mayLogIn
function NewAccount_Actions()
    account, password = parameters()
    ask("registering", function() CreateAccount(account, password) end)
end

function Registered_Conditions() return true end
function Registered_Actions()
    logIn()
end

function ChooseName_Conditions() return connected and not waiting end
function ChooseName_Actions()
    local name = parameters()
    ask("entering", function() CreatePlayer(name) end)
end

function LogOut_Conditions() return true end
function LogOut_Actions()
    if connected then
        LogoutGame() -- sets off Offline
    else
        show(SHOW_LOGIN, "error_custom_logout", false)
    end
end

function GiveUp_Conditions() return true end
function GiveUp_Actions()
    stopWaiting()
end

function Connected_Conditions() return true end
function Connected_Actions()
    connected = true
    request()
end

function AskName_Conditions() return true end
function AskName_Actions()
    stopWaiting()
    show(SHOW_NAME, "", false)
end

function Entered_Conditions() return true end
function Entered_Actions()
    stopWaiting()
    show(SHOW_CITY, "", false)
end

-- The connection stands, and the player may try again.
function Refused_Conditions() return true end
function Refused_Actions()
    stopWaiting()
    show(SHOW_STATUS, GetLastErrorString(), true)
end

function Silence_Conditions() return connected end
function Silence_Actions()
    ManualDisconnection(-3) -- "error_kelm_pingtimeout"; sets off Offline
end

function Offline_Conditions() return true end
function Offline_Actions()
    connected = false
    stopWaiting()
    local reason = GetLastErrorString()
    -- On the login screen the fields keep what the player has typed.
    show(screen == SHOW_LOGIN and SHOW_STATUS or SHOW_LOGIN, reason, reason ~= "error_custom_logout")
end
