-- The buildings that are for sale, as the tables have them.
ExecuteLuaFile("messages.lua")
ExecuteLuaFile("screen.lua")

local CLICK_OFFER, CLICK_CLOSE = Clicks(SHOW_SHOP)
local SHOP = 1
local FUNDS = 0        -- a type of resources
local commodities = {} -- by the names of their buttons

function main()
    TriggerRegisterEvUICustomMessageEvent("ShowShop", "show shop", SHOW_SHOP)
    TriggerRegisterUIObjectMouseEventEvent("Choose", "click an offer", CLICK_OFFER)
    TriggerRegisterUIObjectMouseEventEvent("Close", "click close", CLICK_CLOSE)
end

local function offer(commodity, x)
    local armature = GetCommodityIcon(commodity)
    local name = "buy " .. armature
    commodities[name] = commodity
    Button(name, "offer", GetCommodityName(commodity), 22, "white", CLICK_OFFER, x, -22, "shop")
    Place(name .. " text", 94, 58)
    CreateArmature(0, name .. " figure", name, armature, "char/town/" .. armature .. ".xml",
                   "char/town/town.plist", "char/town/town.pn_")
    PlayTo(0, name .. " figure", "idle", true)
    Scale(name .. " figure", 80)
    Place(name .. " figure", 94, 82)

    local rule = GetCommodityToProduceLineID(commodity)[1]
    for _, cost in ipairs(GetProduceLineConsume(rule, FUNDS, false)) do
        local fund, amount = GetFundFromResourceStruct(cost), GetValueFromResourceStruct(cost)
        local color = getFundValue(fund) < amount and "warning" or "white"
        LeftLabel(name .. " price " .. fund, tostring(amount), 19, color, fund == GOLD and 49 or 131, 24, name)
    end
end

ShowShop_Conditions = IsInCity
function ShowShop_Actions()
    -- A layer takes all touches that its own buttons don't. Places on it count from its middle.
    CreateLayer(0, "shop", "ui", "veil", GetFrameRelativeWidth(), GetFrameRelativeHeight())
    Place("shop", 480, 320)
    Picture("shop", 0, 0, "shop")
    Label("shop title", Text("shop"), 26, "gold", 0, 142, "shop")
    Button("back", "cancel", "", 19, "white", CLICK_CLOSE, 306, 160, "shop")
    for i, commodity in ipairs(GetAllCommodity(SHOP)) do
        offer(commodity, (i - 2) * 204)
    end
end

function Choose_Conditions() return true end
function Choose_Actions()
    local commodity = commodities[GetCurCustomMouseUINode()]
    RemoveUINode(0, "shop", true)
    if GetBuildingCommodityBuildedNum(commodity) < GetBuildingCommodityMaxNum(commodity) then
        BuyCommodity(commodity) -- the city lets the player place it, and then asks the server
    else
        SendMessageForUIDelay(0, SHOW_NOTICE, {StringToEncrypt(Text("sold_out"))})
    end
end

function Close_Conditions() return true end
function Close_Actions()
    RemoveUINode(0, "shop", true)
end
