-- The city: what a player sees first in the game.
ExecuteLuaFile("messages.lua")
ExecuteLuaFile("screen.lua")

local CLICK_LOG_OUT, CLICK_LEAVE = 201, 202
local SCREENS = {battle = SHOW_BATTLE, cards = SHOW_CARDS, ranking = SHOW_RANKING} -- by their buttons

function main()
    TriggerRegisterEvUICustomMessageEvent("ShowCity", "show city", SHOW_CITY)
    TriggerRegisterUIObjectMouseEventEvent("LogOut", "click log out", CLICK_LOG_OUT)
    TriggerRegisterUIObjectMouseEventEvent("Leave", "click another screen", CLICK_LEAVE)
    TriggerRegisterEvUICustomMessageEvent("ShowFunds", "show funds", SHOW_FUNDS)
end

-- A button with its word below its picture.
local function tile(name, style, color, event, y)
    Button(name, style, Text("to_" .. name), 17, color, event, 894, y)
    Place(name .. " text", 46, 22)
end

function ShowCity_Conditions() return true end
function ShowCity_Actions()
    NewScreen("city")
    Picture("plate", 185, 578)
    LeftLabel("player", GetCurPlayerName(), 28, "white", 100, 591)
    LeftLabel("last login", Text("last_login", os.date("%d %B", GetLastLoginTime())), 16, "soft", 100, 563)
    Button("log out", "button_small", Text("log_out"), 19, "white", CLICK_LOG_OUT, 850, 590)
    FundsBar()
    tile("battle", "to_battle", "white", CLICK_LEAVE, 500)
    tile("cards", "to_cards", "white", CLICK_LEAVE, 394)
    tile("ranking", "to_ranking", "white", CLICK_LEAVE, 288)
end

function Leave_Conditions() return true end
function Leave_Actions()
    SendMessageForUIDelay(0, SCREENS[GetCurCustomMouseUINode()], {})
end

-- Also for a bar that is yet to be made, and would come with the old numbers. Without any, nothing happens.
function ShowFunds_Conditions() return true end
function ShowFunds_Actions()
    SetLabelText(0, "gold", tostring(getFundValue(GOLD)))
    SetLabelText(0, "grain", tostring(getFundValue(GRAIN)))
end

function LogOut_Conditions() return true end
function LogOut_Actions()
    LogoutGame() -- login.lua hears that the connection is gone, and shows the login screen
end
