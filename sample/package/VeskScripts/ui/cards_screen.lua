-- The player's cards on pages, the chosen one with its attributes, and the formation that goes into battle.
-- A card is known by its type.
ExecuteLuaFile("messages.lua")
ExecuteLuaFile("screen.lua")

local CLICK_CARD, CLICK_TRAIN, CLICK_PLACE, CLICK_BACK, CLICK_LEFT, CLICK_RIGHT, PAGE_TURNED = Clicks(SHOW_CARDS)
local PER_PAGE = 4
local FORMATION, FIRST = 1, 1 -- its type, and which one of that type
local LEVEL, FUNDS = 1, 0     -- a faculty of cards, a kind of costs

local cards, chosen
local details, formation -- the names of two panels
local dots               -- one for each page

function main()
    TriggerRegisterEvUICustomMessageEvent("ShowCards", "show cards", SHOW_CARDS)
    TriggerRegisterEvUICustomMessageEvent("ShowTrained", "show trained", SHOW_TRAINED)
    TriggerRegisterEvUICustomMessageEvent("ShowFormation", "show formation", SHOW_FORMATION)
    TriggerRegisterUIObjectMouseEventEvent("Choose", "click card", CLICK_CARD)
    TriggerRegisterUIObjectMouseEventEvent("Train", "click train", CLICK_TRAIN)
    TriggerRegisterUIObjectMouseEventEvent("Deploy", "click place", CLICK_PLACE)
    TriggerRegisterUIObjectMouseEventEvent("Back", "click back", CLICK_BACK)
    TriggerRegisterUIObjectMouseEventEvent("Left", "click left", CLICK_LEFT)
    TriggerRegisterUIObjectMouseEventEvent("Right", "click right", CLICK_RIGHT)
    TriggerRegisterUIObjectMouseEventEvent("Turned", "page has turned", PAGE_TURNED)
end

local function portrait(card, percent, x, y, parent)
    Scale(Picture("portrait_" .. card, x, y, parent), percent)
end

-- The tables have a training for each level.
local function training(card)
    return 1000 + GetCardLv(card)
end

-- The number at the end of the name of the widget that was clicked.
local function clicked()
    return tonumber(GetCurCustomMouseUINode():match("%d+$"))
end

local function addCard(card, page, x)
    local name = "card " .. card
    Button(name, "card", "", 20, "white", CLICK_CARD, 0, 0)
    portrait(card, 66, 68, 122, name)
    Label(name .. " name", GetCardName(card), 21, "white", 68, 47, name)
    Label(name .. " level", Text("card_level", GetCardLv(card)), 16, "gold", 68, 23, name)
    CreateUINodeSpriteByResourceTag(0, name .. " badge", name, "badge")
    Place(name .. " badge", 22, 168)
    setButtonTouchDownNotStopTransfer(0, name) -- the pages feel the finger too,
    SetButtonMoveNotProcessRelease(0, name)    -- and a swipe is no click
    PageViewAddChild(0, "pages", page, x * 1000, 95 * 1000, name)
end

local function showPages()
    local count = (#cards + PER_PAGE - 1) // PER_PAGE
    Picture("panel_wide", 330, 411)
    CreatePageView(0, "pages", "ui", 592 * 1000, 190 * 1000, count)
    Place("pages", 34, 330) -- a view is placed by its lower left corner
    SetUINodeEventId(0, "pages", 5, PAGE_TURNED)
    for i, card in ipairs(cards) do
        addCard(card, (i - 1) // PER_PAGE + 1, 74 + 148 * ((i - 1) % PER_PAGE))
    end
    Button("left", "arrow_left", "", 20, "white", CLICK_LEFT, 260, 309)
    Button("right", "arrow_right", "", 20, "white", CLICK_RIGHT, 400, 309)
    dots = {}
    for page = 1, count do
        dots[page] = Picture("dot", 318 + 24 * page - 12 * count, 309)
    end
end

local function showDetails()
    local level = GetCardLv(chosen)
    local canGrow = level < GetCardMaxLevel(chosen)
    RemoveUINode(0, details, false) -- only what stands on it
    portrait(chosen, 100, 142, 406, details)
    Label("name", GetCardName(chosen), 30, "white", 142, 291, details)
    Label("level", Text("card_kind_" .. GetCardRace(chosen), level), 18, "gold", 142, 261, details)

    for attribute = 1, 3 do
        local name = "attribute " .. attribute
        local row = Picture("attribute_" .. attribute, 142, 264 - 48 * attribute, details)
        local value = GetCardAttribute(chosen, attribute) -- from AttributeManager.lua
        local gain = GetCardExpectAttribute(chosen, attribute, LEVEL, level + 1) - value
        LeftLabel(name .. " title", Text("attribute_" .. attribute), 18, "soft", 46, 21, row)
        Label(name, value, 22, "white", 162, 21, row)
        if canGrow and gain > 0 then
            Label(name .. " gain", "+" .. gain, 17, "gain", 214, 21, row)
        end
    end

    if not canGrow then
        return Label("no training", Text("train_no_more"), 18, "soft", 142, 50, details)
    end
    local function costs(onlyMissing)
        return GetCapsuleTrainConsumeForExist(chosen, training(chosen), {}, FUNDS, onlyMissing)
    end
    local price = GetValueFromResourceStruct(costs(false)[1])
    if #costs(true) > 0 then
        return Label("no training", Text("train_no_gold", price), 18, "warning", 142, 50, details)
    end
    Button("train", "button_medium", Text("train", price), 22, "dark", CLICK_TRAIN, 142, 50, details)
end

local function choose(card)
    SetButtonImage(0, "card " .. chosen, "card")
    chosen = card
    SetButtonImage(0, "card " .. chosen, "card_chosen")
    showDetails()
end

local function showFormation(hint)
    RemoveUINode(0, formation, false)
    LeftLabel("formation title", Text("formation"), 24, "white", 28, 218, formation)
    Label("formation hint", Text(hint), 17, "soft", 420, 216, formation)
    Label("front", Text("formation_front"), 17, "gold", 160, 174, formation)
    Label("behind", Text("formation_behind"), 17, "gold", 460, 174, formation)
    for position, x in ipairs({96, 224, 396, 524}) do
        Button("place " .. position, "slot", "", 20, "white", CLICK_PLACE, x, 98, formation)
    end
    for _, card in ipairs(cards) do
        local position = GetFormationDeployPosByCapsule(card, FORMATION, FIRST)
        SetVisible(0, "card " .. card .. " badge", position > 0)
        if position > 0 then
            local place = "place " .. position
            portrait(card, 59, 58, 58, place)
            Label(place .. " name", GetCardName(card), 18, "white", 58, -16, place)
        end
    end
end

function ShowCards_Conditions() return IsLoggedIn() and #GetSelfCard() > 0 end
function ShowCards_Actions()
    cards = GetSelfCard()
    chosen = cards[1]
    NewScreen("hall")
    Button("back", "button_small", Text("back"), 19, "white", CLICK_BACK, 110, 590)
    FundsBar()
    showPages()
    details = Picture("panel_tall", 798, 278)
    formation = Picture("panel_wide", 330, 145)
    choose(chosen)
    showFormation("formation_hint")
end

function Choose_Conditions() return true end
function Choose_Actions()
    choose(clicked())
end

-- Nothing changes here yet. The server decides, and cards.lua hears its answer.
function Train_Conditions() return true end
function Train_Actions()
    ProcessCapsuleTrain(chosen, training(chosen), {})
end

-- By then the player may have left this screen.
function ShowTrained_Conditions() return GetUIObjectIsExist("pages") end
function ShowTrained_Actions()
    local card = EncryptDataToInt(GetUICustomEventData()[1])
    SetLabelText(0, "card " .. card .. " level", Text("card_level", GetCardLv(card)))
    showDetails()
    local grow, shrink = CreateUIActionScale(120, 1, 135, 135, false), CreateUIActionScale(250, 1, 100, 100, false)
    SetUINodeAction(0, "level", {grow, shrink}, 0)
end

-- Not in this trigger: the answer may come at once, and the screens take only one event at a time.
function Deploy_Conditions() return true end
function Deploy_Actions()
    SendMessageToCardDelay(0, DEPLOY, {IntDataToEncrypt(clicked()), IntDataToEncrypt(chosen)})
end

function ShowFormation_Conditions() return GetUIObjectIsExist("pages") end
function ShowFormation_Actions()
    showFormation(EncryptToString(GetUICustomEventData()[1]))
end

function Left_Conditions() return true end
function Left_Actions()
    beforePage(0, "pages")
end

function Right_Conditions() return true end
function Right_Actions()
    nextPage(0, "pages")
end

function Turned_Conditions() return true end
function Turned_Actions()
    for page, dot in ipairs(dots) do
        SetOpacity(0, dot, page == GetPageViewCurPage("pages") and 255 or 70)
    end
end

function Back_Conditions() return true end
function Back_Actions()
    SendMessageForUIDelay(0, SHOW_CITY, {})
end
