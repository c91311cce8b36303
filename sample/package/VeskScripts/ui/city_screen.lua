-- The city: what a player sees first in the game.
ExecuteLuaFile("messages.lua")
ExecuteLuaFile("screen.lua")

local CLICK_LOG_OUT = 201

function main()
    TriggerRegisterEvUICustomMessageEvent("ShowCity", "show city", SHOW_CITY)
    TriggerRegisterUIObjectMouseEventEvent("LogOut", "click log out", CLICK_LOG_OUT)
end

function ShowCity_Conditions() return true end
function ShowCity_Actions()
    NewScreen("city")
    Picture("plate", 185, 578)
    LeftLabel("player", GetCurPlayerName(), 28, "white", 100, 591)
    LeftLabel("last login", Text("last_login", os.date("%d %B", GetLastLoginTime())), 16, "soft", 100, 563)
    Button("log out", "button_small", Text("log_out"), 19, "white", CLICK_LOG_OUT, 850, 590)
end

function LogOut_Conditions() return true end
function LogOut_Actions()
    LogoutGame() -- login.lua hears that the connection is gone, and shows the login screen
end
