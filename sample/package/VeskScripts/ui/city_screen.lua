-- The city: what a player sees first in the game, and from where all other screens are reached.
ExecuteLuaFile("messages.lua")
ExecuteLuaFile("screen.lua")
ExecuteLuaFile("lessons.lua")

local CLICK_LOG_OUT, CLICK_TILE, CLICK_CALLOUT = Clicks(SHOW_CITY)
local OPENS = {battle = SHOW_BATTLE, cards = SHOW_CARDS, ranking = SHOW_RANKING, build = SHOW_SHOP} -- by button
local BY, TO = 0, 1 -- forms of an action
local BACK_KEY = 1

function main()
    TriggerRegisterEvUICustomMessageEvent("ShowCity", "show city", SHOW_CITY)
    TriggerRegisterEvUICustomMessageEvent("ShowFunds", "show funds", SHOW_FUNDS)
    TriggerRegisterEvUICustomMessageEvent("ShowNotice", "show notice", SHOW_NOTICE)
    TriggerRegisterEvUICustomMessageEvent("ShowHarvest", "show harvest", SHOW_HARVEST)
    TriggerRegisterUIObjectMouseEventEvent("LogOut", "click log out", CLICK_LOG_OUT)
    TriggerRegisterUIObjectMouseEventEvent("Open", "click a tile", CLICK_TILE)
    TriggerRegisterUIObjectMouseEventEvent("Harvest", "click a callout", CLICK_CALLOUT)
    TriggerRegisterEvExternSignalEvent("Leave", "back key", BACK_KEY)
end

-- A button with its word below its picture.
local function tile(name, color, y)
    Button(name, "to_" .. name, Text("to_" .. name), 17, color, CLICK_TILE, 894, y)
    Place(name .. " text", 46, 22)
end

-- The game harvests at a tap on a building's ground. This lets a tap on the callout above it count too.
local function calloutButton(craft, y)
    local name = "callout " .. craft
    CreateUINodeButtonByResourceTag(0, name, "_building_" .. craft, "gold_ready", "", "plain", 1)
    SetOpacity(0, name, 0)
    SetUINodeEventId(0, name, 0, CLICK_CALLOUT)
    SetUINodeCustomData(0, name, {IntDataToEncrypt(craft)})
    Place(name, 126, y)
end

ShowCity_Conditions = IsLoggedIn
function ShowCity_Actions()
    RemoveUINode(0, "ui", false)
    -- The view fills the window. It brings its land of 3840 x 3072 and the player's buildings by itself.
    local width, height = GetFrameRelativeWidth(), GetFrameRelativeHeight()
    CreateCity(0, "city", "ui", width, height)
    SetUINodePos(0, "city", 480 * 1000 - width // 2, 320 * 1000 - height // 2)
    Picture("flowers", 1890, 1620, "city")
    calloutButton(MINE, 204)
    calloutButton(MILL, 244)

    Picture("plate", 185, 578)
    LeftLabel("player", GetCurPlayerName(), 28, "white", 100, 591)
    SetLabelSize(0, "player", 0, 0) -- as long as the name, and then small enough for the plate
    SetScaleFitContentSize(0, "player", 240 * 1000, 60 * 1000)
    LeftLabel("last login", Text("last_login", os.date("%d %B", GetLastLoginTime())), 16, "soft", 100, 563)
    Button("log out", "button_small", Text("log_out"), 19, "white", CLICK_LOG_OUT, 850, 590)
    FundsBar()
    tile("battle", "white", 500)
    tile("cards", "white", 394)
    tile("ranking", "white", 288)
    tile("build", "dark", 66)
    StartNovice(0, TUTORIAL) -- guide.lua hears of the first step that isn't finished
end

function Open_Conditions() return true end
function Open_Actions()
    SendMessageForUIDelay(0, OPENS[GetCurCustomMouseUINode()], {})
end

function Harvest_Conditions() return true end
function Harvest_Actions()
    SendMessageToCityDelay(0, GATHER, GetUINodeCustomData(GetCurCustomMouseUINode()))
end

function LogOut_Conditions() return true end
function LogOut_Actions()
    SendMessageToLoginDelay(0, LOG_OUT, {})
end

-- Also for a bar that is yet to be made, and would come with the old numbers. Without any, nothing happens.
function ShowFunds_Conditions() return true end
function ShowFunds_Actions()
    SetLabelText(0, "gold", tostring(getFundValue(GOLD)))
    SetLabelText(0, "grain", tostring(getFundValue(GRAIN)))
end

-- One line at the lower edge, or above what the guide says. It folds away by itself.
ShowNotice_Conditions = IsInCity
function ShowNotice_Actions()
    CreateUINodeSpriteByResourceTag(0, "notice", "ui", "notice")
    Place("notice", 540, GetUIObjectIsExist("speech") and 178 or 42)
    Label("notice text", EncryptToString(GetUICustomEventData()[1]), 18, "white", 200, 22, "notice")
    SetUINodeAction(0, "notice", {CreateUIActionDelayTime(3000), CreateUIActionScale(150, TO, 100, 0, false)}, 0)
end

-- The amount rises from the building, and fades.
ShowHarvest_Conditions = IsInCity
function ShowHarvest_Actions()
    local values = GetUICustomEventData()
    local building = GetBuildingUINodeName(EncryptDataToInt(values[1]))
    Label("harvest", "+" .. EncryptDataToInt(values[2]), 40, "gold", 126, 190, building)
    SetLabelStrokeColor(0, "harvest", "dark")
    SetLabelStrokeSize(0, "harvest", 2 * 1000)
    SetUINodeAction(0, "harvest", {CreateUIActionMove(700, BY, 0, 50 * 1000, false), CreateUIActionFateOut(300)}, 0)
end

-- On every screen a phone's back key, on a desktop Escape, is a tap on the button "back".
function Leave_Conditions() return GetUIObjectIsExist("back") end
function Leave_Actions()
    ProcessUIObjectCustomEvent(0, "back", 0) -- 0: a click
end
