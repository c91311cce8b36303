-- The login screen, and the question for the name of a new player.
ExecuteLuaFile("messages.lua")
ExecuteLuaFile("screen.lua")

local CLICK_LOG_IN, CLICK_NEW_ACCOUNT, CLICK_BEGIN, CLICK_BACK = Clicks(SHOW_LOGIN)

function main()
    TriggerRegisterEvUICustomMessageEvent("ShowLogin", "show login", SHOW_LOGIN)
    TriggerRegisterEvUICustomMessageEvent("ShowName", "show name", SHOW_NAME)
    TriggerRegisterEvUICustomMessageEvent("ShowStatus", "show status", SHOW_STATUS)
    TriggerRegisterEvUICustomMessageEvent("ShowFailure", "show failure", SHOW_FAILURE)
    TriggerRegisterUIObjectMouseEventEvent("LogIn", "click log in", CLICK_LOG_IN)
    TriggerRegisterUIObjectMouseEventEvent("NewAccount", "click new account", CLICK_NEW_ACCOUNT)
    TriggerRegisterUIObjectMouseEventEvent("Begin", "click begin", CLICK_BEGIN)
    TriggerRegisterUIObjectMouseEventEvent("Back", "click back", CLICK_BACK)
    ListenToFields()
end

local function panel()
    NewScreen("night")
    Picture("logo", 255, 560)
    Picture("panel", 720, 252)
end

local function status(text, isWarning)
    Label("status", text, 18, isWarning and "warning" or "soft", 720, 97)
end

local function statusOfMessage()
    local values = GetUICustomEventData()
    status(Text(EncryptToString(values[1])), EncryptDataToBool(values[2]))
end

-- Asks login.lua, unless a field is empty. It hears of it in the next frame, when this trigger is over.
local function send(message, complaint, ...)
    local values = {}
    for i, field in ipairs({...}) do
        local text = GetLabelText(field)
        if text == "" then
            return status(Text(complaint), true)
        end
        values[i] = StringToEncrypt(text)
    end
    SendMessageToLoginDelay(0, message, values)
end

function ShowLogin_Conditions() return true end
function ShowLogin_Actions()
    -- What was used last, or else a player of the practice server.
    local account, password = GetAccount(), GetPassword()
    if account == "" then
        account, password = "alice", "secret"
    end
    if GetUIObjectIsExist("password") then -- after a patch; the fields keep what was typed
        account, password = GetLabelText("account"), GetLabelText("password")
    end
    panel()
    Field("account", Text("account"), account, 32, 720, 380)
    Field("password", Text("password"), password, 32, 720, 294)
    SetInputLabelPassword(0, "password")
    Button("log in", "button", Text("log_in"), 26, "dark", CLICK_LOG_IN, 720, 220)
    Button("new account", "button_small", Text("new_account"), 19, "white", CLICK_NEW_ACCOUNT, 720, 160)
    statusOfMessage()
end

function ShowName_Conditions() return true end
function ShowName_Actions()
    panel()
    Label("greeting", Text("welcome"), 30, "white", 720, 390)
    Field("name", Text("name"), "", 16, 720, 294)
    Button("begin", "button", Text("begin"), 26, "dark", CLICK_BEGIN, 720, 220)
    Button("back", "button_small", Text("log_out"), 19, "white", CLICK_BACK, 720, 160)
    status("", false)
end

function ShowStatus_Conditions() return GetUIObjectIsExist("status") end
function ShowStatus_Actions()
    statusOfMessage()
end

function ShowFailure_Conditions() return GetUIObjectIsExist("status") end
function ShowFailure_Actions()
    statusOfMessage()
    SendMessageToLoginDelay(0, GIVE_UP, {})
end

function LogIn_Conditions() return true end
function LogIn_Actions()
    send(LOG_IN, "fields_empty", "account", "password")
end

function NewAccount_Conditions() return true end
function NewAccount_Actions()
    send(NEW_ACCOUNT, "fields_empty", "account", "password")
end

function Begin_Conditions() return true end
function Begin_Actions()
    send(CHOOSE_NAME, "name_empty", "name")
end

function Back_Conditions() return true end
function Back_Actions()
    SendMessageToLoginDelay(0, LOG_OUT, {})
end
