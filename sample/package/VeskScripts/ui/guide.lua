-- The guide, who leads a new player through the tutorial. The game says when a step begins: at
-- StartNovice(), and whenever the one before it is finished.
ExecuteLuaFile("messages.lua")
ExecuteLuaFile("screen.lua")
ExecuteLuaFile("lessons.lua")

local CLICK_ANSWER = Clicks(SHOW_GUIDE)
local MODEL = 100
local NORMAL, HAPPY, SURPRISED = 1, 2, 3 -- her faces
local BY = 0                             -- a form of an action

local answered -- the step that the button finishes

function main()
    TriggerRegisterEvNoviceStepBeginEvent("Welcome", "welcome begins", STEP_WELCOME)
    TriggerRegisterEvNoviceStepBeginEvent("Harvest", "harvest begins", STEP_HARVEST)
    TriggerRegisterEvNoviceStepBeginEvent("Build", "building begins", STEP_BUILD)
    TriggerRegisterEvNoviceStepBeginEvent("Farewell", "farewell begins", STEP_FAREWELL)
    TriggerRegisterEvNoviceStepFinishEvent("Leave", "farewell is over", STEP_FAREWELL)
    TriggerRegisterUIObjectMouseEventEvent("Answer", "click the answer", CLICK_ANSWER)
    TriggerRegisterEvUICustomMessageEvent("ShopFound", "shop is open", SHOW_SHOP)
end

-- She stands on the lower edge of the window.
local function appear()
    CreateHeadRole2(0, "guide", "ui", MODEL, 0, 0, 66)
    SetAnchorPoint(0, "guide", 50, 0)
    SetUINodePos(0, "guide", 130 * 1000, 320 * 1000 - GetFrameRelativeHeight() // 2)
    SetLive2dPhysicsOn(0, "guide", true)
    -- She hears of a finger before anything else does, lets it pass, and follows it from where her eyes are.
    SetLive2dFaceDragEnable(0, "guide", true)
    SetButtonAnswerPriority(0, "guide", -200)
    SetLive2dDragUseLocalSpace(0, "guide", true, 60, 60, 0, 285 * 1000)
end

local function say(text, face, motion)
    if not GetUIObjectIsExist("guide") then
        appear()
    end
    RunLive2dExpression(0, "guide", face, true, 0, 0)
    PlayTo(0, "guide", motion, true)
    PlayTo(3200, "guide", "idle", true) -- she blinks in all her motions

    RemoveUINode(0, "pointer", true)
    CreateUINodeSpriteByResourceTag(0, "speech", "ui", "speech")
    Place("speech", 540, 80)
    LeftLabel("speaker", Text("guide_name"), 17, "gold", 44, 106, "speech")
    LeftLabel("words", Text(text, GetCurPlayerName()), 19, "white", 44, 56, "speech")
    SetLabelSize(0, "words", 360 * 1000, 80 * 1000) -- a long name takes a third line
end

local function waitForAnswer(step, text)
    answered = step
    Button("answer", "button_answer", Text(text), 19, "dark", CLICK_ANSWER, 488, 54, "speech")
end

-- An arrow that bobs above a place of that widget.
local function pointAt(widget, x, y)
    CreateUINodeSpriteByResourceTag(0, "pointer", widget, "pointer")
    Place("pointer", x, y)
    SetUINodeAction(0, "pointer", {CreateUIActionMove(400, BY, 0, 20 * 1000, false),
                                   CreateUIActionMove(400, BY, 0, -20 * 1000, false), CreateUIActionRepeat(1, true)}, 0)
end

-- A step that begins while the player is elsewhere begins again with the city.
Welcome_Conditions = IsInCity
function Welcome_Actions()
    say("guide_welcome", NORMAL, "wave")
    waitForAnswer(STEP_WELCOME, "guide_yes")
end

Harvest_Conditions = IsInCity
function Harvest_Actions()
    say("guide_harvest", SURPRISED, "talk")
    pointAt(GetBuildingUINodeName(MINE), 126, 120)
end

Build_Conditions = IsInCity
function Build_Actions()
    say("guide_build", NORMAL, "talk")
    pointAt("build", 46, 130)
end

function ShopFound_Conditions() return GetNoviceStepIsProcessing(STEP_BUILD) end
function ShopFound_Actions()
    RemoveUINode(0, "pointer", true)
end

Farewell_Conditions = IsInCity
function Farewell_Actions()
    say("guide_farewell", HAPPY, "wave")
    waitForAnswer(STEP_FAREWELL, "guide_thanks")
end

function Answer_Conditions() return true end
function Answer_Actions()
    SetNoviceFinished(answered)
end

function Leave_Conditions() return true end
function Leave_Actions()
    RemoveUINode(0, "guide", true)
    RemoveUINode(0, "speech", true)
end
