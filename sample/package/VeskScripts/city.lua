-- What happens in the city. The game itself lets the player select, move, place and harvest buildings.
-- Only scripts of this space hear of that; they tell the screens in ui/.
ExecuteLuaFile("messages.lua")
ExecuteLuaFile("lessons.lua")

local ANY_TAG = 0

function main()
    TriggerRegisterEvFundUpdateWithTagEvent("FundChanged", "a fund has changed", ANY_TAG)
    TriggerRegisterEvSelectBuildingsEvent("Selected", "a building is selected", true)
    TriggerRegisterEvCityCustomEventIdEvent("Gather", "a callout is tapped", GATHER)
    TriggerRegisterEvGatheredBuildingsEvent("Harvested", "a building is harvested")
    TriggerRegisterEvFundNotEnoughEvent("TooPoor", "a building costs too much")
end

local function notice(text)
    SendMessageToUI(SHOW_NOTICE, {StringToEncrypt(text)})
end

function FundChanged_Conditions() return true end
function FundChanged_Actions()
    SendMessageToUI(SHOW_FUNDS, {})
end

function Selected_Conditions() return true end
function Selected_Actions()
    notice(GetCraftBuildingDescribe(GetCurCarftByBuilding()))
end

function Gather_Conditions() return true end
function Gather_Actions()
    GatherCraftFund(EncryptDataToInt(GetCityCustomEventParams()[1]))
end

function Harvested_Conditions() return GetCurGatherFundValue() > 0 end
function Harvested_Actions()
    local craft = GetCurCarftByBuilding()
    SendMessageToUI(SHOW_HARVEST, {IntDataToEncrypt(craft), IntDataToEncrypt(GetCurGatherFundValue())})
    if craft == MINE and GetNoviceStepIsProcessing(STEP_HARVEST) then
        SetNoviceFinished(STEP_HARVEST)
    end
end

function TooPoor_Conditions() return true end
function TooPoor_Actions()
    notice(GetClientShow("fund_short", {tostring(GetNotEnoughFundValue()), GetFundName(GetNotEnoughFund())}))
end
