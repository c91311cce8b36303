-- The level before the attack, and the result after it. In between, battle_effects.lua has the field.
ExecuteLuaFile("messages.lua")
ExecuteLuaFile("screen.lua")
ExecuteLuaFile("battlefield.lua")

local CLICK_ATTACK, CLICK_BACK = Clicks(SHOW_BATTLE)
local ATTACKERS = 1 -- a type of formation
local FUNDS = 0     -- a type of resource

local banner -- the widget behind the title
local gold   -- what the battle has earned

function main()
    TriggerRegisterEvUICustomMessageEvent("ShowLevel", "show level", SHOW_BATTLE)
    TriggerRegisterEvUICustomMessageEvent("ShowFight", "show fight", SHOW_FIGHT)
    TriggerRegisterEvUICustomMessageEvent("ShowResult", "show result", SHOW_RESULT)
    TriggerRegisterUIObjectMouseEventEvent("Attack", "click attack", CLICK_ATTACK)
    TriggerRegisterUIObjectMouseEventEvent("Back", "click back", CLICK_BACK)
end

-- The player's formation, and its enemies where it would stand in a mirror.
local function field(level, title)
    NewScreen(GetChapterBackground(GetLevelToChapter(level)))
    CreateDrawNode(0, "battlefield", "ui")
    local function placeOf(position)
        return CellPlace(GetFormationLogicPos(position, 0), GetFormationLogicPos(position, 1))
    end
    for _, pair in ipairs(GetWholeFormation(ATTACKERS, 1)) do
        local card = GetCapsuleDeployPairCardId(pair)
        local model = GetModelIdFromUnitAppearance(GetCardUnitAppearance(card))
        Fighter("hero " .. card, model, true, placeOf(GetCapsuleDeployPairPos(pair)))
    end
    for position = 1, 4 do
        for _, enemy in ipairs(GetChapterLevelUnitTemplateList(level, {position})) do
            local model = GetModelIdFromUnitAppearance(GetAppearanceIDForUnitTemplate(enemy))
            local x, y = placeOf(position)
            Fighter("enemy " .. position, model, false, 960 - x, y)
        end
    end
    banner = Picture("banner", 480, 580)
    Label("title", title, 30, "white", 480, 581)
end

-- Markup for three stars, of which so many shine.
local function stars(count, size)
    return Text("star_won", size):rep(count) .. Text("star_missed", size):rep(3 - count)
end

local function markup(name, text, x, y)
    CreateRichText(0, name, "ui", text, 380 * 1000, 0)
    Place(name, x, y)
end

ShowLevel_Conditions = IsLoggedIn
function ShowLevel_Actions()
    local level = GetLastChapterLevel()
    SetCurChapterLevel(level)
    field(level, GetChapterLevelSubName(level))
    markup("stars", Text("best_stars", stars(GetChapterLevelAchievement(level), "40")), 480, 518)
    Button("attack", "button", Text("attack"), 26, "dark", CLICK_ATTACK, 480, 56)
    Button("back", "button_small", Text("back"), 19, "white", CLICK_BACK, 110, 590)
end

-- The game sends no second challenge while the first one waits for its answer. challenge.lua hears that.
function Attack_Conditions() return true end
function Attack_Actions()
    AttackCurChapterLevel()
end

ShowFight_Conditions = IsLoggedIn
function ShowFight_Actions()
    gold = 0 -- read now: a production that ends during the playback replaces the list with its own yield
    for _, gain in ipairs(GetCompetitionAward(FUNDS)) do
        if GetFundFromResourceStruct(gain) == GOLD then
            gold = GetValueFromResourceStruct(gain)
        end
    end
    field(GetCurLevel(), Text("to_arms"))
end

function ShowResult_Conditions() return IsLoggedIn() and GetUIObjectIsExist("battlefield") end
function ShowResult_Actions()
    local isWon = EncryptDataToBool(GetUICustomEventData()[1])
    RemoveUINode(0, banner, true)
    RemoveUINode(0, "title", true)
    FundsBar()
    local x = isWon and 720 or 240 -- the winners stay in sight
    Picture("panel", x, 300)
    local text = Text(isWon and "victory" or "defeat", stars(GetCurLevelQuestAssess(), "64"), tostring(gold))
    markup("result", text, x, 372)
    Button("attack", "button", Text("fight_again"), 26, "dark", CLICK_ATTACK, x, 206)
    Button("back", "button_small", Text("leave_battle"), 19, "white", CLICK_BACK, x, 146)
    if isWon then
        CreateParticlelByResourceTag(0, "confetti", "ui", "confetti")
        Place("confetti", 250, 400)
    end
end

function Back_Conditions() return true end
function Back_Actions()
    SendMessageForUIDelay(0, SHOW_CITY, {})
end
