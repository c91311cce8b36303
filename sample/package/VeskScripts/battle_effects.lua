-- What the player sees of a battle. An effect asks the game about the step at hand, and lays out all its commands
-- at once, each with its delay. Without the widget "battlefield", as after a lost connection, it shows nothing.
ExecuteLuaFile("messages.lua")
ExecuteLuaFile("screen.lua")
ExecuteLuaFile("battlefield.lua")

local IMPACT = 220  -- so many milliseconds after its beginning a blow lands
local CHEST = 60    -- pixels above the feet
local ON_TOP = 1000 -- of all fighters
local CRITICAL = 0  -- a quality of hits
local BY, TO = 0, 1 -- of a movement

function main()
    for trigger, effect in pairs({LineUp = LINE_UP, NewTurn = NEW_TURN, Strike = STRIKE, Shoot = SHOOT, Cast = CAST,
                                  Wound = WOUND, Fall = FALL, Finish = FINISH}) do
        TriggerRegisterEvCompetitionEffectPlayingEvent(trigger, "effect " .. effect, effect)
    end
end

local function hasField() return GetUIObjectIsExist("battlefield") end

-- A unit is known by its handle.
local function nameOf(unit) return "unit " .. unit end
local function lifeOf(unit) return GetCompetitionRoleAttribute(unit, "HP") end
local function placeOf(unit)
    return CellPlace(GetCompetitionRoleAttribute(unit, "POS_X"), GetCompetitionRoleAttribute(unit, "POS_Y"))
end

local function moveTo(time, x, y) return CreateUIActionMove(time, TO, x * 1000, y * 1000, false) end

-- Lays a new widget over the fighters.
local function onTop(delay, name, x, y)
    SetUINodePos(delay, name, x * 1000, y * 1000)
    SetPosZ(delay, name, ON_TOP)
end

-- A movement of the armature, and the one that it then repeats, if any. That command has a tag, so that the next
-- movement can call it off.
local function animate(delay, unit, movement, afterwards)
    local figure = nameOf(unit) .. " figure"
    CleanupQueuePRI(figure)
    PlayTo(delay, figure, movement, false)
    if afterwards then
        SetQueuePRI(figure)
        PlayTo(delay + GetArmatureActionTime(figure, movement), figure, afterwards, true)
        SetQueuePRI("")
    end
end

function LineUp_Conditions() return hasField() end
function LineUp_Actions()
    RemoveUINode(0, "battlefield", false)
    for _, unit in ipairs(CompetitionAllHandle()) do
        local name, isOwn = nameOf(unit), GetCompetitionUnitIsSelf(unit)
        Fighter(name, GetCompetitionUnitTemplate(unit), isOwn, placeOf(unit))
        CreateProgressBarByResource(0, name .. " life", name, "life_frame", isOwn and "life_own" or "life_enemy")
        Place(name .. " life", 0, -16)
        SetProcessBarValue(0, name .. " life", 100)
    end
end

function NewTurn_Conditions() return hasField() end
function NewTurn_Actions()
    SetLabelText(0, "title", Text("turn", tostring(GetCompetitionTurn())))
end

-- The unit runs up to its target, and back.
function Strike_Conditions() return hasField() end
function Strike_Actions()
    local unit = GetCurEventPromoter()
    local x, y = placeOf(GetCompetitonSkillTarget())
    local reach = GetCompetitionUnitIsSelf(unit) and -115 or 115
    animate(0, unit, "strike", "idle")
    SetUINodeAction(0, nameOf(unit), {moveTo(IMPACT - 50, x + reach, y), CreateUIActionDelayTime(170),
                                      moveTo(200, placeOf(unit))}, 0)
end

-- A picture flies from the unit to its target, with particles behind it if there is a `trail`.
local function hurl(movement, picture, trail)
    local unit, start = GetCurEventPromoter(), 60
    local fromX, fromY = placeOf(unit)
    local x, y = placeOf(GetCompetitonSkillTarget())
    local function fly(name)
        onTop(start, name, fromX, fromY + CHEST)
        SetUINodeAction(start, name, {moveTo(IMPACT - start, x, y + CHEST)}, 0)
    end
    animate(0, unit, movement, "idle")
    if trail then
        CreateParticlelByResourceTag(start, "trail", "battlefield", trail)
        fly("trail")
    end
    CreateUINodeSpriteByResourceTag(start, "missile", "battlefield", picture)
    SetRotate(start, "missile", -GetAngleBetween2Point(CreatePoint2D(x, y), CreatePoint2D(fromX, fromY)))
    fly("missile")
    RemoveUINode(IMPACT + 30, "missile", true)
end

function Shoot_Conditions() return hasField() end
function Shoot_Actions()
    hurl("shoot", "arrow")
end

function Cast_Conditions() return hasField() end
function Cast_Actions()
    hurl("cast", "fireball", "flames")
end

-- Here the promoter is the one who is hit, and its life is the new one already.
function Wound_Conditions() return hasField() end
function Wound_Actions()
    local unit = GetCurEventPromoter()
    local name, x, y = nameOf(unit), placeOf(unit)
    animate(IMPACT, unit, "hit", "idle")

    local full = GetCompetitionObjectAttributeRangeMax(unit, "HP")
    local function percent(life) return math.ceil(100 * life / full) end
    local before = lifeOf(unit) - GetCompetitionAttrAddDValue()
    SetProgressBarMovieWithSetMod(IMPACT, name .. " life", percent(before), percent(lifeOf(unit)), 200, false)

    CreateParticlelByResourceTag(IMPACT, name .. " sparks", "battlefield", "sparks")
    onTop(IMPACT, name .. " sparks", x, y + CHEST)

    local number, isCritical = name .. " wound", GetHasHitQuality(CRITICAL)
    local words = "-" .. GetCompetitionAttrOperateValue() .. (isCritical and "!" or "")
    CreateUINodeLabelByResourceTag(IMPACT, number, "battlefield", words, "plain", isCritical and 52 or 38)
    SetLabelColor(IMPACT, number, isCritical and "gold" or "white")
    SetLabelStrokeColor(IMPACT, number, "dark")
    onTop(IMPACT, number, x, y + GetHandleHeight(unit) // 1000)
    SetUINodeAction(IMPACT, number, {CreateUIActionMove(200, BY, 0, 40 * 1000, false), CreateUIActionDelayTime(250),
                                     CreateUIActionFateOut(250)}, 0)
end

function Fall_Conditions() return hasField() end
function Fall_Actions()
    local unit = GetCurEventPromoter()
    animate(IMPACT, unit, "fall")
    RemoveUINode(IMPACT + 400, nameOf(unit) .. " life", true)
    SetUINodeAction(IMPACT + 700, nameOf(unit) .. " figure", {CreateUIActionFateOut(400)}, 0)
end

function Finish_Conditions() return hasField() end
function Finish_Actions()
    for _, unit in ipairs(CompetitionAllHandle()) do
        if lifeOf(unit) > 0 and GetCompetitionUnitIsSelf(unit) == GetSelfIsWin() then
            PlayTo(300, nameOf(unit) .. " figure", "cheer", true)
        end
    end
    SendMessageForUIDelay(600, SHOW_RESULT, {BoolToEncryptData(GetSelfIsWin())})
end
