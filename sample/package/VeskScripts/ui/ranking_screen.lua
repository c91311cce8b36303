-- The most famous players, in a list that asks for its rows as they come into sight. Ranks and names are
-- loaded from the server a stretch at a time, when the first row needs them.
ExecuteLuaFile("messages.lua")
ExecuteLuaFile("screen.lua")

local CLICK_BACK = Clicks(SHOW_RANKING)
local FAME = 1001 -- a fund
local RANKS, STRETCH = 48, 16
local IN_SIGHT, ROW_HEIGHT = 8, 60

local ranks   -- those that have come: {player, fame} by rank. The game keeps only the last stretch.
local loading -- the first rank of the stretch that is on its way
local tries   -- to get all its names
local panel

function main()
    TriggerRegisterEvUICustomMessageEvent("ShowRanking", "show ranking", SHOW_RANKING)
    TriggerRegisterEvUICustomMessageEvent("ShowPage", "list needs a page", SHOW_RANKING_PAGE)
    TriggerRegisterEvUICustomMessageEvent("ShowRanks", "show ranks", SHOW_RANKS)
    TriggerRegisterUIObjectMouseEventEvent("Back", "click back", CLICK_BACK)
end

local function addRow(rank, page, y)
    local name, player = "rank " .. rank, ranks[rank].player
    CreateUINodeSpriteByResourceTag(0, name, "list", rank == GetSelfFundRanking(FAME) and "row_own" or "row")
    if rank <= 3 then
        Picture("medal_" .. rank, 38, 27, name)
    end
    Label(name .. " number", rank, 22, rank <= 3 and "dark" or "soft", 38, 27, name)
    LeftLabel(name .. " name", GetQueriedPlayerName(player), 22, "white", 84, 27, name)
    Picture("fame", 470, 27, name)
    LeftLabel(name .. " fame", ranks[rank].fame, 22, "gold", 492, 27, name)
    PageViewAddChild(0, "list", page, 290 * 1000, y * 1000, name)
end

ShowRanking_Conditions = IsLoggedIn
function ShowRanking_Actions()
    ranks, loading = {}, nil
    NewScreen("hall")
    Button("back", "button_small", Text("back"), 19, "white", CLICK_BACK, 110, 590)
    FundsBar()

    panel = Picture("panel_tall", 798, 278)
    Picture("trophy", 142, 396, panel)
    Label("title", Text("hall_of_fame"), 30, "white", 142, 262, panel)
    Label("hint", Text("fame_hint"), 17, "soft", 142, 214, panel)

    Picture("panel_list", 330, 278)
    local pages = RANKS - IN_SIGHT + 1
    CreatePageListView(0, "list", "ui", 580 * 1000, IN_SIGHT * ROW_HEIGHT * 1000, pages, ROW_HEIGHT * 1000, 1)
    Place("list", 40, 38)
    SetPageViewIsPageMove(0, "list", false) -- it glides freely
    PageTo(0, "list", 1)
    SetPageListViewBoundMsgId(0, "list", SHOW_RANKING_PAGE)
end

-- The list asks in every frame until the page has something on it, and throws away pages that are far off.
-- A page is one row at the lower edge of the list; the first one also has all the rows above.
function ShowPage_Conditions() return true end
function ShowPage_Actions()
    local page = EncryptDataToInt(GetMessageParam("PageNum"))
    local last = page + IN_SIGHT - 1
    if ranks[last] then
        for rank = page == 1 and 1 or last, last do
            addRow(rank, page, (last - rank) * ROW_HEIGHT + ROW_HEIGHT // 2)
        end
    elseif not loading then
        loading, tries = last - (last - 1) % STRETCH, 0
        LoadFundRankingList(FAME, loading, STRETCH) -- ranking.lua hears when they are there
    end
end

-- By then the player may have left this screen. A name may come later than its row. It may also never come, so there
-- are only so many tries.
function ShowRanks_Conditions() return loading ~= nil and GetUIObjectIsExist("list") end
function ShowRanks_Actions()
    local isNameMissing = false
    for i, player in ipairs(GetFundRankingListPlayerListOrderd(FAME, loading)) do
        local rank, name = loading + i - 1, GetQueriedPlayerName(player)
        ranks[rank] = {player = player, fame = GetRankingFundInRankings(FAME, rank)}
        SetLabelText(0, "rank " .. rank .. " name", name)
        isNameMissing = isNameMissing or name == ""
    end
    tries = tries + 1
    if isNameMissing and tries < 3 then
        LoadFundRankingList(FAME, loading, STRETCH)
    else
        loading = nil
    end
    if GetSelfFundRanking(FAME) > 0 then
        Label("own title", Text("your_rank"), 18, "soft", 142, 128, panel)
        Label("own rank", GetSelfFundRanking(FAME), 48, "gold", 142, 82, panel)
    end
end

function Back_Conditions() return true end
function Back_Actions()
    SendMessageForUIDelay(0, SHOW_CITY, {})
end
