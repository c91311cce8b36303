// A city on real pixels. The hall (craft 1) is red, and yellow from level 2 on; it stores gold (fund 1).
// The blue mine (2) produces ore (fund 11), which is gathered into gold. The tower (3) is magenta and for sale.
#include "model/city/city_set.h"

#include "framework/bytes/codec.h"
#include "framework/service/clock.h"
#include "model/economy/economy_test.h"
#include "model/guide/hint_set.h"
#include "model/guide/novice_set.h"
#include "net/net_message.h"
#include "tables/drama.h"
#include "tables/economy.h"
#include "tables/groups.h"
#include "tables/models.h"
#include "tables/presentation.h"
#include "tables/production.h"
#include "tables/shops.h"
#include "tables/system.h"
#include "tables/texts.h"
#include "ui/figures/zel_can_drag_layer.h"
#include "ui/widgets/zel_button.h"
#include "ui/widgets/zel_label_ttf.h"
#include "ui/widgets/zel_progress_bar.h"

using namespace Config;
using engine::Vec2;
using Kelm::encode;

namespace {

constexpr int hall = 1, mine = 2, tower = 3, gold = 1, ore = 11;
constexpr int raiseHall = 12, buildTower = 31;
constexpr Vec2 alongX{42, 31.5f}, alongY{-42, 31.5f}; // one cell

class City : public EconomyTest {
protected:
    City() : EconomyTest(true) {
        ZelTouchManager::sharedTouchManager().enableDelegate(true, -1000);
        mainLayer->add(engine::make<engine::ColorLayer>(engine::Color{40, 80, 40}, Vec2(960, 640)));
        writeLooks();
        loadTables();
        setFund(gold, 60);
        setCraft(hall, 1);
        setCraft(mine, 1);
        run(city, R"(
            for _, event in ipairs{"EvMovesBuildings", "EvGatheredBuildings", "EvCurSelectBuildingFundUpdate",
                                   "EvSelectedBuildingProduceRuleUpdate", "EvSelectedBuildingBeginLvup",
                                   "EvSelectedBuildingLvupEnd", "EvCancelCreateBuilding", "EvFundNotEnough"} do
                hear(event)
            end
            hear("EvSelectBuildings", true)
            hear("EvSelectBuildings", false, function() if onDeselect then onDeselect() end end))");
        run(hints, "hear('EvErrorHint', 1)");
    }

    void writeLooks() {
        const struct {
            const char* tag;
            int width, height;
            engine::Color color;
        } pictures[] = {{"tile00", 2, 2, {}},
                        {"grass0", 40, 30, {60, 140, 60}},
                        {"hall1", 10, 30, {255, 0, 0}},
                        {"hall2", 10, 30, {255, 255, 0}},
                        {"mine", 10, 20, {0, 0, 255}},
                        {"tower", 10, 20, {255, 0, 255}},
                        {"lvge2", 84, 63, {0, 200, 0}},
                        {"hongge2", 84, 63, {200, 0, 0}},
                        {"zui_20", 40, 40, {90, 90, 90}},
                        {"zui_21", 40, 40, {255, 255, 255}},
                        {"zui_movedir_03", 16, 16, {255, 128, 0}},
                        {"toolbar_02", 104, 14, {0, 0, 0}},
                        {"toolbar_03", 100, 10, {0, 255, 255}},
                        {"ore", 30, 30, {200, 150, 0}},
                        {"oreFull", 30, 30, {100, 0, 100}},
                        {"novice_mouse", 20, 20, {7, 7, 7}},
                        {"callout_01", 60, 30, {9, 9, 9}}};
        std::vector<UIStyle> styles;
        for (const auto& picture : pictures) {
            writePicture("ui/" + std::string(picture.tag), picture.width, picture.height, picture.color);
            styles.push_back({{u32(styles.size()), 0}, picture.tag, picture.tag, "", 1'000'000});
        }
        load<UIStyleInfoReader>(styles);
        load<UIFontInfoReader>({{{1, 0}, "BaseFont_1", "arial"}, {{2, 0}, "EngLishFont", "arial"}});
        load<UIColorInfoReader>({{1, "IC_047", 255, 255, 255, 255}, {2, "IC_048", 255, 255, 0, 255}});
        writeSheet("sparks");
        load<UIListFrameInfoReader>({{{1, 0}, "sparks", "sparks", 1'000'000, 0, {"red"}}});

        // Only model 2 has the files of its armature.
        load<RoleModelInfoReader>({{.modelId = 1, .modelConfigName = "bare"}, {.modelId = 2, .modelConfigName = "a"}});
        write("modelConfig/bare.rmc", encode(RoleModelConfig{1, 0, "no", "no", "no", "no", 100}));
        write("modelConfig/a.rmc", encode(RoleModelConfig{2, 0, "a", "a", "a", "a", 100}));
        std::string movements;
        for (const std::string name : {"idle", "working", "empty", "half", "full"})
            movements += "<mov name='" + name + "' dr='2'><b name='flag'><f/></b></mov>";
        write("char/a/a.xml", "<skeleton><TextureAtlas><SubTexture name='flag' width='4' height='4'/></TextureAtlas>"
                              "<armatures><armature name='a'><b name='flag' bi='flag'/></armature></armatures>"
                              "<animations><animation name='a'>" +
                                  movements + "</animation></animations></skeleton>");
        write("char/a/a.plist", "<plist><dict><key>metadata</key><dict><key>format</key><integer>1</integer></dict>"
                                "<key>frames</key><dict><key>flag.pn_</key><dict><key>frame</key><string>{{0,0},{4,4}}"
                                "</string><key>sourceSize</key><string>{4,4}</string></dict></dict></dict></plist>");
        writePicture("char/a/a.pn_", 4, 4, {255, 255, 255});
    }

    static void loadTables() {
        load<StringTableInfoReader>(
            {{1, {"Hall"}}, {2, {"Gold"}}, {3, {"#$1s"}}, {4, {"#$1 is full"}}, {5, {"Needs #$1 #$2"}}});
        load<ClientShowInfoReader>({{1, "format_second", 3}, {2, "client_show051", 5}});
        load<ClientHintInfoReader>({{1, "Error_002", 4, {1}}});

        // Properties: 101 and 111 bound gold and ore, 112 is the speed of ore, 100 the number of workers.
        load<RolePropertyInfoReader>({{100, 2}, {2001, 10}});
        load<FundTypeInfoReader>({{.fundId = gold, .nameId = 2, .boundProperty = 101, .fundType = 4},
                                  {.fundId = ore,
                                   .boundProperty = 111,
                                   .resources = {{1, "ore"}, {2, "oreFull"}},
                                   .gatherEffect = "sparks"}});
        load<FundChargingInfoReader>({{ore, {{112}}}});
        load<FundConvertInfoReader>({{7, ore, gold}});
        load<CraftInfoReader>({{.craftId = hall,
                                .nameId = 1,
                                .descriptionId = 2,
                                .buildingType = 1,
                                .levels = {{}, {0, {{101, 500}}}, {0, {{101, 900}}}}},
                               {.craftId = mine, .buildingType = 2, .levels = {{}, {0, {{112, 50}, {111, 1000}}}}},
                               {.craftId = tower, .buildingType = 3},
                               {.craftId = 4, .buildingType = 4},
                               {.craftId = 5, .buildingType = 3},
                               {.craftId = 6, .buildingType = 2}});
        load<BuildingTypeInfoReader>({{1, 1}, {2, 2}, {3, 3}, {4, 4}});
        load<BuildingInfoReader>({{1, 3, "", {{2, "", "hall1"}, {2, "", "hall2"}}, {}, {13}},
                                  {2, 2, "", {{2, "", "mine"}}},
                                  {3, 2, "", {{1, "", "tower"}}, {}, {8}},
                                  {4, 2, "", {{99}}}});
        load<commodityInfoReader>({{.commodityId = 1, .target = 3}, {.commodityId = 2, .target = 2}});

        // Each rule has the groups and the award table of its own id.
        std::vector<ProduceRuleInfo> rules;
        std::vector<DemandGroupInfo> demands;
        std::vector<ConsumeGroupInfo> costs;
        std::vector<AwardGroupInfo> awards;
        const auto rule = [&](u32 id, std::vector<DemandGenerateItem> needs, i32 price, AwardGenerateItemKey award) {
            rules.push_back({.produceRuleId = id,
                             .occupyTypes = {1},
                             .produceTime = 10,
                             .demandGroups = {id},
                             .consumeGroups = {id},
                             .awardTables = {id}});
            demands.push_back({id, "", needs});
            costs.push_back({id, "", {pay(gold, price)}});
            awards.push_back({id, "", {{award, 1}}});
        };
        const auto at = craftDemand;
        rule(raiseHall, {at(hall, 1, 1)}, 100, {0, item::Craft{hall}});
        rule(22, {at(mine, 1, 1), at(hall, 2, 9)}, 0, {0, item::Craft{mine}});
        rule(buildTower, {at(tower, 0, 0), at(hall, 1, 9)}, 50, {0, item::Craft{tower}});
        rule(51, {at(5, 0, 0), at(hall, 2, 9)}, 0, {0, item::Craft{5}});
        rule(61, {at(6, 0, 0), at(hall, 2, 9)}, 0, {0, item::Craft{6}});
        rule(70, {at(mine, 1, 9)}, 0, {1, item::Fund{gold}});
        load<DemandGroupInfoReader>(demands);
        load<ConsumeGroupInfoReader>(costs);
        loadAwards(awards);
        load<ProduceLineTypeInfoReader>({{1, 100}});
        load<ProduceOccupyTypeInfoReader>({{1, {1}}});
        load<ProduceRuleInfoReader>(rules).initData();
    }

    // The server.
    int secondsPassed() { return std::stoi(value(login, "GetCurrentTime()")) - startTime; }
    void runLine(u32 rule, int secondsGone = 0) { setLine(rule, 1, secondsGone - secondsPassed()); }
    void refuseLine(u32 rule) { say(ZC_CREATEPRODUCEPROCESS_ACK, encode(rule) + "01000000 0100"_hex); }
    void endLine(u32 rule) { say(ZC_PRODUCELINEREMOVED_NTF, "01"_hex + encode(rule) + "01000000"_hex); }

    // The player.
    void openCity() {
        command(uiSpace, "CreateCity(0, 'city', 'main', 960000, 640000)");
        frames(3, 1);
        firstLayout = asked();
        heard();
    }
    static ZelCanDragLayer* node(int craft) {
        return dynamic_cast<ZelCanDragLayer*>(ui().getNode("_building_" + std::to_string(craft)));
    }
    static Cell cell(int craft) { return cellOfCorner(node(craft)->position(), craft == hall ? 3 : 2); }
    static Vec2 middle(int craft, Vec2 offset = Vec2(0)) {
        return node(craft)->toWorld(node(craft)->size() / 2.0f + offset);
    }
    static Vec2 confirmButton() { return middle(tower, {80, 93}); }
    static Vec2 cancelButton() { return middle(tower, {-80, 93}); }
    template<class Part> static Part* partOf(const engine::Node* parent) {
        for (const auto& child : parent->children())
            if (auto* part = dynamic_cast<Part*>(child.get()))
                return part;
        return nullptr;
    }
    static std::string timeOnBar(int craft) {
        return partOf<ZelLabelTTF>(partOf<ZelProgressBar>(node(craft)))->getString();
    }
    static std::string movement(int craft) {
        return std::string(node(craft)->getArmature()->getAnimation().getPlayingAniID());
    }

    void tap(Vec2 at) {
        driver.press(at);
        frames();
        driver.release();
        frames();
    }
    void dragTo(int craft, Cell to) {
        const Cell from = cell(craft);
        const Vec2 way = float(to.x - from.x) * alongX + float(to.y - from.y) * alongY + Vec2(0, 10);
        const Vec2 end = middle(craft, way);
        driver.press(middle(craft));
        driver.drag(end);
        driver.release();
        frames();
    }
    std::string colorAt(Vec2 at) {
        const engine::Color color = driver.pixel(int(at.x), int(at.y));
        return std::to_string(color.r) + "," + std::to_string(color.g) + "," + std::to_string(color.b);
    }
    std::string calloutColor(int craft) { return colorAt(middle(craft, {0, 60})); }

    static constexpr Vec2 emptyGround{800, 100};
    const std::string groundColor = "40,80,40";
    std::string firstLayout;
};

}

TEST_F(City, laysOutTheCraftsAndSavesTheirPlaces) {
    setCraft(4, 1); // its model has no configuration
    setCraft(tower, 7);
    setCraft(5, 0);
    EXPECT_EQ(value(city, "{GetCityUINodeName(), GetBuildingUINodeName(1), GetBuildingInScrollPosX(1)}"), "{,,0}");
    openCity();
    EXPECT_EQ(colorAt(middle(hall)), "255,0,0");
    EXPECT_EQ(colorAt(middle(mine)), "0,0,255");
    EXPECT_EQ(colorAt(middle(tower)), "255,0,255");
    EXPECT_FALSE(node(4) || node(5));
    EXPECT_EQ(node(hall)->z(), 300 - 38);
    EXPECT_EQ(firstLayout, "CA_UPDATECLIENTCUSTOMDATA_REQ:0109000000012b00"
                           "03"
                           "0c00010000000000984100009841"
                           "0c0002000000000090410000b041"
                           "0c00030000000000b04100009041 ");
    EXPECT_EQ(value(city, "{GetCityUINodeName(), GetBuildingUINodeName(1)}"), "{city,_building_1}");
    EXPECT_EQ(value(city, "{(GetBuildingInScrollPosX(1) + 5) // 10, (GetBuildingInScrollPosY(1) + 5) // 10}"),
              "{189000,176150}");
}

TEST_F(City, savesNoPlaceForABuildingThatFindsNoRoom) {
    load<BuildingInfoReader>({{1, 39, "", {{2, "", "hall1"}}}, {2, 2, "", {{2, "", "mine"}}}});
    openCity();
    ASSERT_TRUE(node(mine));
    EXPECT_EQ(node(mine)->position(), cornerOfCell({-1, -1}, 2));
    EXPECT_EQ(firstLayout, "CA_UPDATECLIENTCUSTOMDATA_REQ:0109000000010f00"
                           "01"
                           "0c00010000000000803f0000803f ");
}

TEST_F(City, selectsByTap) {
    openCity();
    tap(middle(hall, {110, 80})); // within its rectangle, but beside the diamond
    EXPECT_EQ(heard(), "");

    tap(middle(hall));
    EXPECT_EQ(heard(), "EvSelectBuildings(true) ");
    EXPECT_EQ(value(city, "{GetCurCarftByBuilding(), GetCurBuildingLevel()}"), "{1,1}");
    EXPECT_EQ(colorAt(middle(hall, {71, -55})), "255,128,0"); // an arrow
    EXPECT_EQ(partOf<ZelLabelTTF>(node(hall))->getString(), "Hall");
    frames(12);
    EXPECT_LT(node(hall)->getArmature()->color().r, 200);

    tap(middle(mine));
    EXPECT_EQ(heard(), "EvSelectBuildings(false) EvSelectBuildings(true) ");
    EXPECT_EQ(node(hall)->getArmature()->color().r, 255);
    EXPECT_FALSE(partOf<ZelLabelTTF>(node(hall))->visible());
    tap(emptyGround);
    EXPECT_EQ(heard(), "EvSelectBuildings(false) ");

    run(city, "SelectBuilding(3) CancelSelectBuilding() SelectBuilding(1) SelectBuilding(3) SelectBuilding(1)");
    EXPECT_EQ(heard(), "EvSelectBuildings(true) EvSelectBuildings(false) ");

    const Vec2 before = middle(hall); // one that isn't selected lets the map be dragged
    driver.press(before);
    for (const float way : {30.0f, 60.0f})
        driver.drag(before + Vec2(way, 0));
    driver.release();
    EXPECT_GT(middle(hall).x, before.x + 20);
    EXPECT_EQ(cell(hall), (Cell{19, 19}));
    EXPECT_EQ(heard(), "");
}

TEST_F(City, givesATouchToTheUpperOfTwoBuildings) {
    openCity();
    tap(middle(mine));
    dragTo(mine, {20, 20}); // onto the hall, although that stands further in front
    heard();
    tap(middle(mine));
    EXPECT_EQ(heard() + value(city, "GetCurCarftByBuilding()"), "EvSelectBuildings(false) 2");
}

TEST_F(City, letsScriptsActWhileTheyHearOfADeselection) {
    openCity();
    run(city, "function onDeselect() Note(GetCurBuildingLevel() .. ' ') onDeselect = nil SelectBuilding(2) end "
              "SelectBuilding(1) CancelSelectBuilding()");
    EXPECT_EQ(heard(), "EvSelectBuildings(true) EvSelectBuildings(false) 1 EvSelectBuildings(true) ");
    run(city, "onDeselect = CancelSelectBuilding CancelSelectBuilding()");
    EXPECT_EQ(heard(), "EvSelectBuildings(false) ");
    EXPECT_EQ(value(city, "{GetCurCarftByBuilding(), GetCurBuildingLevel()}"), "{2,0}");
}

TEST_F(City, movesABuildingAndFindsItThereAfterANewLogin) {
    openCity();
    tap(middle(mine));
    heard();
    dragTo(mine, {18, 22});
    EXPECT_EQ(heard(), "EvSelectBuildings(false) "); // so short a way is a tap
    tap(middle(mine));
    dragTo(mine, {20, 20}); // onto the hall
    EXPECT_EQ(colorAt(middle(mine, {60, 0})), "200,0,0");
    tap(emptyGround);
    EXPECT_EQ(cell(mine), (Cell{18, 22}));
    frames(3, 1);
    asked();
    heard();

    tap(middle(mine));
    dragTo(mine, {14, 16});
    EXPECT_EQ(heard(), "EvSelectBuildings(true) EvMovesBuildings() ");
    EXPECT_EQ(colorAt(middle(mine, {60, 0})), "0,200,0");
    tap(emptyGround);
    EXPECT_EQ(asked(), "");
    command(uiSpace, "RemoveUINode(0, 'city', true)"); // before the two seconds are over
    const std::string layout = "1d00 02 0c00 01000000 00009841 00009841 0c00 02000000 00006041 00008041"_hex;
    const auto sent = requests();
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(sent[0].payload, "01 09000000 01"_hex + layout);

    const auto cellAfterLogin = [&](int account, const std::string& stored) {
        ui().removeUINode("city", true);
        reconnect();
        enterGame(account);
        say(AC_QUERYCLIENTCUSTOMDATA_ACK, "0000 01"_hex + stored);
        setCraft(mine, 1);
        openCity();
        return cell(mine);
    };
    EXPECT_EQ(cellAfterLogin(accountId, "0000"_hex), (Cell{14, 16}));
    EXPECT_EQ(cellAfterLogin(8, "0200 0501"_hex), (Cell{19, 19})); // another player, whose layout is broken
    EXPECT_NE(logged().find("positions of the buildings are ignored"), std::string::npos);
    EXPECT_EQ(cellAfterLogin(accountId, layout), (Cell{14, 16}));
    EXPECT_EQ(colorAt(middle(mine)), "0,0,255");
    EXPECT_EQ(firstLayout, "");
}

TEST_F(City, savesNoPlaceBeforeTheServerHasToldItsLayout) {
    selectPlayer(8);
    setCraft(hall, 1);
    setCraft(mine, 1);
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "3a00 02 0000"_hex);
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "0b00 01 0000"_hex); // its database fails
    openCity();
    tap(middle(mine));
    dragTo(mine, {25, 25});
    tap(emptyGround);
    frames(3, 1);
    EXPECT_EQ(firstLayout + asked(), "CA_QUERYCLIENTCUSTOMDATA_REQ:010900000001 ") << "it asks again";

    const std::string layout = "02 0c00 01000000 00009841 00009841 0c00 02000000 00006041 00008041"_hex;
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "0000 01 1d00"_hex + layout);
    EXPECT_EQ(cell(hall), (Cell{19, 19}));
    EXPECT_EQ(cell(mine), (Cell{14, 16}));
    frames(3, 1);
    EXPECT_EQ(asked(), "");
}

TEST_F(City, savesTheLastMoveOfALostConnectionWhenThePlayerIsBack) {
    const std::string former = "0c00 02000000 00009041 0000b041"_hex; // at 18, 22
    const std::string moved = "0c00 02000000 00006041 00008041"_hex;  // at 14, 16
    const std::string both = "0000 01 1d00 02 0c00 01000000 00009841 00009841"_hex;
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, both + former);
    openCity();
    tap(middle(mine));
    dragTo(mine, {14, 16}); // and it stays selected
    NetMessage::getInstance().stopConnect();
    frames();
    command(uiSpace, "RemoveUINode(0, 'city', true)");
    reconnect();
    selectPlayer();
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "3a00 02 0000"_hex);
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, both + former);
    frames(4, 1);
    const auto sent = requests();
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(sent[0].payload, "01 09000000"_hex + both.substr(2) + moved);
}

TEST_F(City, savesAMoveUntilTheServerHasIt) {
    const std::string hallOnly = "0000 01 1d00 02 0c00 01000000 00009841 00009841"_hex;
    const std::string former = hallOnly + "0c00 02000000 00009041 0000b041"_hex; // the mine at 18, 22
    const std::string latter = hallOnly + "0c00 02000000 00006041 00008041"_hex; // at 14, 16
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, former);
    openCity();
    const auto move = [&](Cell to) {
        tap(middle(mine));
        dragTo(mine, to);
        tap(emptyGround);
    };
    const auto cellAfterLogin = [&](const std::string& told) {
        reconnect();
        selectPlayer();
        say(AC_QUERYCLIENTCUSTOMDATA_ACK, "3a00 02 0000"_hex);
        say(AC_QUERYCLIENTCUSTOMDATA_ACK, told);
        setCraft(hall, 1);
        setCraft(mine, 1);
        return cell(mine);
    };
    const std::string moved =
        "CA_UPDATECLIENTCUSTOMDATA_REQ:0109000000011d00020c000100000000009841000098410c0002000000000060410000"
        "8041 ";
    move({14, 16});
    frames(3, 1);
    EXPECT_EQ(asked(), moved);
    EXPECT_EQ(cellAfterLogin(former), (Cell{14, 16})) << "the connection was dead";
    frames(6, 1); // it is asked for again
    requests();
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, former);
    EXPECT_EQ(asked(), moved);

    say(AC_QUERYCLIENTCUSTOMDATA_ACK, latter);
    EXPECT_EQ(cellAfterLogin(former), (Cell{18, 22})) << "somebody has moved it back";

    move({14, 16});
    frames(3, 1);
    move({12, 12});
    EXPECT_EQ(cellAfterLogin(latter), (Cell{12, 12}));
    tap(middle(mine));
    dragTo(mine, {10, 10});
    EXPECT_EQ(cellAfterLogin(latter), (Cell{10, 10})) << "it is still selected";
}

TEST_F(City, savesAMoveBeforeThePlayerLeaves) {
    const std::string layout = "01 09000000 01 1d00 02 0c00 01000000 00009841 00009841 0c00 02000000"_hex;
    openCity();
    tap(middle(mine));
    const struct {
        const char* way;
        Cell to;
        std::string place;
    } cases[] = {{"Logout()", {14, 16}, "00006041 00008041"_hex},
                 {"LogoutGame()", {12, 12}, "00004041 00004041"_hex},
                 {"ReturnLogin()", {10, 10}, "00002041 00002041"_hex}};
    for (const auto& c : cases) {
        dragTo(mine, c.to); // and it stays selected
        run(login, c.way);
        passUntil([&] { return lastPayload(CA_UPDATECLIENTCUSTOMDATA_REQ) == layout + c.place; });
        reconnect();
        enterGame(); // the places may have ended the connection, and wait from now on
        setCraft(hall, 1);
        setCraft(mine, 1);
    }

    const Cell before = cell(mine);
    dragTo(mine, {18, 18}); // where the hall stands
    EXPECT_EQ(colorAt(middle(mine, {40, 0})), "200,0,0");
    City_Set::getInstance().handOverMoves();
    frames();
    EXPECT_EQ(cell(mine), before);
    EXPECT_EQ(colorAt(middle(mine, {40, 0})), groundColor);
}

TEST_F(City, showsTheNextPlayersBuildingsInTheSameView) {
    openCity();
    reconnect();
    enterGame(8);
    EXPECT_FALSE(node(hall) || node(mine));
    setCraft(mine, 1);
    frames();
    ASSERT_TRUE(node(mine));
    EXPECT_EQ(colorAt(middle(mine)), "0,0,255");
}

TEST_F(City, sparesTheSavedPlacesOfOtherBuildings) {
    say(AC_QUERYCLIENTCUSTOMDATA_ACK,
        "0000 01 0f00 01 0c00 02000000 00009841 00009841"_hex); // the mine, where the hall would stand
    openCity();
    EXPECT_EQ(cell(mine), (Cell{19, 19}));
    EXPECT_EQ(cell(hall), (Cell{19, 21}));
}

TEST_F(City, saysSoWhenTheLayoutIsTooLongToSave) {
    std::vector<Kelm::TinyBinary> others;
    for (u32 craft = 100; others.size() < 255; ++craft)
        others.emplace_back(encode(craft) + std::string(8, 0));
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "0000 01"_hex + encode(Kelm::TinyBinary(encode(others))));
    openCity();
    EXPECT_EQ(firstLayout, "");
    EXPECT_NE(logged().find("positions of the buildings are not saved"), std::string::npos);
}

TEST_F(City, placesANewBuildingAndBuildsIt) {
    run(city, "BuyCommodity(1)"); // without a city
    openCity();
    run(city, "BuyCommodity(1)");
    frames();
    EXPECT_EQ(colorAt({480, 320}), "0,200,0"); // the green grid, in the middle of the view
    EXPECT_EQ(colorAt(confirmButton()), "255,255,255");
    tap(middle(hall));
    tap(emptyGround);
    EXPECT_EQ(heard(), "EvMovesBuildings() ");

    dragTo(tower, {18, 18});
    EXPECT_EQ(colorAt(middle(tower, {60, 0})), "200,0,0");
    tap(confirmButton());
    EXPECT_EQ(asked(), "");
    dragTo(tower, {15, 18});
    heard();
    tap(confirmButton());
    EXPECT_EQ(asked(), "CZ_CREATEPRODUCEPROCESS_REQ:1f00000001000000000100000001000000010000000000 ");
    EXPECT_EQ(heard(), "EvSelectBuildings(false) ");
    EXPECT_EQ(cell(tower), (Cell{15, 18}));
    EXPECT_EQ(colorAt(cancelButton()), groundColor);

    runLine(buildTower, 2);
    frames();
    const auto barAt = [&](float percent) { return colorAt(middle(tower, {percent - 50, 51})); };
    EXPECT_EQ(timeOnBar(tower) + " " + barAt(15) + " " + barAt(25), "8s 0,255,255 0,0,0");
    frames(5, 1);
    EXPECT_EQ(timeOnBar(tower) + " " + barAt(65) + " " + barAt(75), "3s 0,255,255 0,0,0");
    EXPECT_EQ(value(city, "GetCraftBuildingState(3)"), "4");

    runLine(buildTower, 10); // hurried to its end: that is no cancellation
    ASSERT_TRUE(node(tower));
    setCraft(tower, 1);
    endLine(buildTower);
    frames();
    EXPECT_FALSE(partOf<ZelProgressBar>(node(tower)));
    EXPECT_EQ(cell(tower), (Cell{15, 18}));
    EXPECT_EQ(heard(), "");
}

TEST_F(City, dropsANewBuilding) {
    openCity();
    const auto buy = [&] {
        run(city, "BuyCommodity(1)");
        frames();
        heard();
    };
    buy();
    tap(cancelButton());
    ASSERT_TRUE(node(tower)); // the tutorial insists, and points at the other button
    EXPECT_EQ(colorAt(middle(tower, {80, 93 + 165})), "7,7,7");
    say(AC_QUERYCLIENTCUSTOMDATA_ACK, "0000 02 0d00 03 1b000000 1e000000 23000000"_hex);
    buy(); // in place of the first
    tap(cancelButton());
    EXPECT_FALSE(node(tower));
    EXPECT_EQ(colorAt({480, 320}), groundColor);

    setFund(gold, 20);
    buy();
    tap(confirmButton());
    EXPECT_EQ(heard(), "EvFundNotEnough() ");
    EXPECT_EQ(value(city, "{GetNotEnoughFund(), GetNotEnoughFundValue(), GetFundNotEnoughProduceLine()}"), "{1,30,31}");
    EXPECT_FALSE(node(tower));
    EXPECT_EQ(asked(), "");

    runLine(buildTower); // started elsewhere, then cancelled
    ASSERT_TRUE(node(tower));
    run(city, "SelectBuilding(3)");
    EXPECT_EQ(value(city, "{GetCurBuildingLevel(), GetCurBuildingState()}"), "{0,4}");
    endLine(buildTower);
    EXPECT_EQ(heard(), "EvSelectBuildings(true) EvCancelCreateBuilding() ");
    EXPECT_FALSE(node(tower));
}

TEST_F(City, dropsABuildingWhoseConstructionIsRefused) {
    openCity();
    runLine(70);
    runLine(raiseHall); // both workers are busy
    run(city, "BuyCommodity(1)");
    frames();
    tap(confirmButton());
    frames();
    EXPECT_EQ(asked(), "");
    EXPECT_FALSE(node(tower));

    endLine(70);
    run(city, "BuyCommodity(1)");
    frames();
    tap(confirmButton());
    ASSERT_TRUE(node(tower));
    run(city, "SelectBuilding(3)");
    heard();
    refuseLine(buildTower); // by the server
    EXPECT_EQ(heard(), "EvSelectBuildings(false) ");
    EXPECT_FALSE(node(tower));
    run(city, "BuyCommodity(1)");
    EXPECT_TRUE(node(tower));

    refuseLine(raiseHall);
    refuseLine(buildTower); // late, for the one before
    EXPECT_TRUE(node(hall) && node(tower));
}

TEST_F(City, keepsThePlaceForAConstructionThatWaitsForAWorker) {
    openCity();
    runLine(70);
    runLine(raiseHall);
    run(city, "BuyCommodity(1)");
    frames();
    dragTo(tower, {15, 18});
    tap(confirmButton());
    EXPECT_FALSE(node(tower));
    frames(3, 1);
    EXPECT_TRUE(lastPayload(CA_UPDATECLIENTCUSTOMDATA_REQ).ends_with("0c00 03000000 00007041 00009041"_hex));
    endLine(70);
    run(city, "CreateProduceLine(GetCurProduceLineNotEnoughProduceLine())");
    runLine(buildTower);
    ASSERT_TRUE(node(tower));
    EXPECT_EQ(cell(tower), (Cell{15, 18}));
}

TEST_F(City, dropsAConstructionThatTheServerHasNotHeardOf) {
    openCity();
    const auto place = [&] {
        run(city, "BuyCommodity(1)");
        frames();
    };
    const auto login = [&] {
        reconnect();
        enterGame();
        say(ZC_HOWFFLOADED_ACK, "0000 0000"_hex);
        setCraft(hall, 1);
        setFund(gold, 60);
    };
    place();
    tap(confirmButton()); // the connection is dead
    login();
    EXPECT_TRUE(node(tower)) << "its line may still be reported";
    say(ZC_LOADPRODUCELINE_ACK);
    EXPECT_FALSE(node(tower));
    EXPECT_TRUE(node(hall) && node(mine)) << "the level of the mine is not reported yet";

    place();
    dragTo(tower, {15, 18});
    login();
    say(ZC_LOADPRODUCELINE_ACK);
    ASSERT_TRUE(node(tower)) << "the player is placing it";
    EXPECT_EQ(cell(tower), (Cell{15, 18}));
    login();
    tap(confirmButton());
    say(ZC_LOADPRODUCELINE_ACK);
    EXPECT_TRUE(node(tower)) << "the server has yet to answer";
    login();
    runLine(buildTower);
    say(ZC_LOADPRODUCELINE_ACK);
    EXPECT_TRUE(node(tower)) << "it is being built";
}

TEST_F(City, showsAConstructionWhoseCraftIsNotReported) {
    runLine(buildTower);
    openCity();
    ASSERT_TRUE(node(tower));
    EXPECT_EQ(timeOnBar(tower), "7s");
    Kelm::Clock::freeze((startTime + secondsPassed() + 4) * i64(1000)); // in the background
    City_Set::getInstance().update(0.01f);
    EXPECT_EQ(timeOnBar(tower), "3s");
}

TEST_F(City, followsOneFinger) {
    openCity();
    tap(middle(mine));
    const Cell start = cell(mine);
    driver.press(middle(mine), 0);
    driver.press(middle(mine, {30, 0}), 1);
    driver.drag(middle(mine, -4.0f * alongX), 1);
    EXPECT_EQ(cell(mine), start);
    driver.drag(middle(mine, -2.0f * alongX + Vec2(0, 10)), 0);
    driver.release(0);
    driver.release(1);
    frames();
    EXPECT_EQ(cell(mine), (Cell{start.x - 2, start.y}));
    EXPECT_EQ(value(city, "GetCurCarftByBuilding()"), "2");
}

TEST_F(City, feelsNoTouchBesideItsView) {
    command(uiSpace, "CreateCity(0, 'city', 'main', 960000, 400000)"); // the mine is above it
    frames();
    heard();
    tap(middle(mine));
    EXPECT_EQ(heard(), "");
    tap(middle(hall));
    EXPECT_EQ(heard(), "EvSelectBuildings(true) ");
}

TEST_F(City, takesAPinchForNoTap) {
    openCity();
    driver.press(middle(mine), 0);
    driver.press(middle(mine, {30, 0}), 1);
    driver.drag(middle(mine, {60, 0}), 1);
    driver.release(1);
    driver.release(0);
    EXPECT_EQ(heard(), "");
}

TEST_F(City, raisesABuilding) {
    openCity();
    const auto states = [&] {
        return value(
            city,
            "{GetCurBuildingState(), GetCraftBuildingState(1), GetCraftBuildingState(2), GetCraftBuildingState(3)}");
    };
    EXPECT_EQ(states(), "{0,2,1,0}");
    setFund(gold, 100);
    run(city, "SelectBuilding(1)");
    EXPECT_EQ(states(), "{3,3,1,0}");
    run(city, "LvUpCurBuilding() SelectBuilding(1)");
    EXPECT_EQ(asked(), "CZ_CREATEPRODUCEPROCESS_REQ:0c00000001000000000100000001000000010000000000 ");
    heard();

    runLine(raiseHall);
    EXPECT_EQ(heard(), "EvSelectedBuildingBeginLvup() ");
    run(city, "hear('EvBuildingStatusUpdate')");
    setCraft(hall, 2);
    endLine(raiseHall);
    EXPECT_EQ(heard(), "EvBuildingStatusUpdate() EvSelectedBuildingLvupEnd() EvSelectBuildings(false) ");
    frames();
    EXPECT_EQ(colorAt(middle(hall)), "255,255,0");

    run(city, "SelectBuilding(2)");
    heard();
    runLine(70);
    EXPECT_EQ(heard(), "EvSelectedBuildingProduceRuleUpdate() ");
}

TEST_F(City, showsTheLineThatStillRaisesABuilding) {
    openCity();
    runLine(raiseHall, 10);
    setLine(raiseHall, 2, 4 - secondsPassed());
    endLine(raiseHall);
    EXPECT_EQ(timeOnBar(hall), "6s");
}

TEST_F(City, gathersByTap) {
    setFund(ore, 90);
    openCity();
    EXPECT_EQ(calloutColor(mine), groundColor);
    EXPECT_EQ(movement(mine), "working");
    EXPECT_EQ(value(city, "{GetCurGatherSourceFund(), GetCurGatherFundValue()}"), "{-1,0}");
    tap(middle(mine));
    setFund(ore, 110);
    frames();
    EXPECT_EQ(heard(), "EvSelectBuildings(true) EvCurSelectBuildingFundUpdate() ");
    EXPECT_EQ(calloutColor(mine), "200,150,0");

    tap(middle(mine));
    EXPECT_EQ(heard(), "EvSelectBuildings(false) EvGatheredBuildings() ");
    EXPECT_EQ(asked(), "CZ_CONVERTFUNDBYRULE_REQ:0700000001000000e803000000 "); // with the bound of the ore
    EXPECT_EQ(value(city, "{GetCurGatherSourceFund(), GetCurGatherFundValue(), #GetCurGatherResourceList()}"),
              "{11,110,1}");
    EXPECT_EQ(calloutColor(mine), groundColor);
    EXPECT_EQ(colorAt(middle(mine, {0, 104})), "255,0,0");
    frames(2, 1);
    EXPECT_EQ(colorAt(middle(mine, {0, 104})), groundColor);
}

TEST_F(City, refusesToGatherIntoAFullFund) {
    setFund(ore, 110);
    openCity();
    EXPECT_EQ(movement(hall), "empty");
    setFund(gold, 500);
    frames();
    EXPECT_EQ(calloutColor(mine) + " " + movement(mine) + " " + movement(hall), "100,0,100 idle full");

    tap(middle(mine));
    EXPECT_EQ(heard() + Hint_Set::getInstance().getHintText(), "EvErrorHint(1) Gold is full");
    EXPECT_EQ(asked(), "");
    setFund(gold, 200);
    frames(29, 1);
    EXPECT_EQ(calloutColor(mine) + " " + movement(hall), groundColor + " half");
    frames(2, 1);
    EXPECT_EQ(calloutColor(mine), "200,150,0");
}

TEST_F(City, minesGoOnOnceTheirTargetHasMoreRoom) {
    load<CooldownGroupInfoReader>({{7, {{101, 100}}}});
    load<CampaignTypeInfoReader>({{.campaignTypeId = 8, .properties = {{101, 100}}}});
    setFund(ore, 110);
    openCity();
    const auto mineIs = [&] {
        frames();
        return calloutColor(mine) + " " + movement(mine);
    };
    const std::string full = "100,0,100 idle", working = "200,150,0 working";
    setFund(gold, 500);
    EXPECT_EQ(mineIs(), full);
    setCraft(hall, 2);
    EXPECT_EQ(mineIs(), working) << "the depot has grown";
    setFund(gold, 900);
    EXPECT_EQ(mineIs(), full);
    setCooldown(7, 100);
    EXPECT_EQ(mineIs(), working) << "it holds more while a cooldown lasts";
    setFund(gold, 1000);
    EXPECT_EQ(mineIs(), full);
    say(SC_ENTERINGCAMPAIGN_NTF, "01 08000000 00000000 FFFFFF7F"_hex);
    EXPECT_EQ(mineIs(), working) << "or during a campaign";
    say(SC_LEAVEDCAMPAIGN_NTF, "01 08000000"_hex);
    EXPECT_EQ(mineIs(), full);

    setFund(gold, 900);
    say(ZC_PLAYERCOOLDOWNCLEARED_NTF, "01 07000000"_hex);
    tap(middle(mine)); // it is refused, and waits
    setCraft(hall, 2);
    EXPECT_EQ(mineIs(), groundColor + " idle");
}

TEST_F(City, gathersForScripts) {
    openCity();
    run(city, "GatherFundInList({}) GatherCraftFund(1) GatherCraftFund(9)");
    EXPECT_EQ(heard(), "");
    run(city, "GatherCraftFund(2)"); // nothing there, but room for it
    EXPECT_EQ(heard() + asked(), "EvGatheredBuildings() ");

    setFund(ore, 50);
    setFund(gold, 480);
    run(city, "function amounts(...) local list = CheckGatherCapableResource({11, 65547, 1, 2}, ...) "
              "for i, entry in ipairs(list) do list[i] = entry.key1 .. ':' .. entry.value end return list end");
    EXPECT_EQ(value(city, "{amounts(false, false), amounts(false, true), amounts(true, false)}"),
              "{{11:50,11:50,1:480},{11:20,11:20},{}}");
    run(city, "GatherFundInList({1, 11})");
    EXPECT_EQ(heard() + asked(),
              "EvGatheredBuildings() CZ_CONVERTFUNDBYRULE_REQ:0700000001000000f401000000 "); // the bound of the gold

    setFund(gold, 500);
    run(city, "ResetBuildingGatherFunds(1, {11}) GatherCraftFund(1)");
    EXPECT_EQ(heard() + asked(), "EvErrorHint(1) ");
    frames();
    EXPECT_EQ(movement(hall), "full") << "a depot shows what it holds, whatever it gathers";
}

TEST_F(City, gathersForTheTutorial) {
    load<NoviceInfoReader>({{1, -1, {30, 31}}});
    load<CraftInfoReader>({{.craftId = 3001, .buildingType = 2, .levels = {{}, {0, {{112, 50}}}}}});
    setCraft(3001, 1);
    setFund(ore, 300);
    openCity();
    Novice_Set::getInstance().setNoviceFinished(30);
    frames(2);
    EXPECT_EQ(heard() + value(city, "GetCurCarftByBuilding()"), "EvGatheredBuildings() 3001");
}

TEST_F(City, showsCooldownsAndBusyLines) {
    load<BuildingInfoReader>({{1, 3, "", {{2}}, {}, {12}}, {2, 2, "", {{2}}, {}, {12}}, {3, 2, "", {{2}}, {}, {8}}});
    load<FundChargingInfoReader>({});
    setCraft(tower, 1);
    openCity();
    const auto movements = [&] { return movement(hall) + " " + movement(mine) + " " + movement(tower); };
    EXPECT_EQ(movements() + " " + calloutColor(tower), "idle idle idle " + groundColor);

    runLine(70);
    setCooldown(1, secondsPassed() + 20);
    frames(2, 1);
    EXPECT_EQ(movements() + " " + calloutColor(tower), "working idle working 9,9,9");
    EXPECT_EQ(partOf<ZelLabelTTF>(node(tower)->children()[node(tower)->children().size() - 2].get())->getString(),
              "18s");
    tap(middle(tower));
    EXPECT_NE(calloutColor(tower), "9,9,9");

    endLine(70);
    say(ZC_PLAYERCOOLDOWNCLEARED_NTF, "01 01000000"_hex);
    tap(emptyGround);
    EXPECT_EQ(movements() + " " + calloutColor(tower), "idle idle idle " + groundColor);

    setCooldown(1, secondsPassed() + 2);
    frames();
    EXPECT_EQ(movement(tower), "working");
    frames(3, 1);
    EXPECT_EQ(movement(tower), "idle") << "its time is over, though no message says so";
}

TEST_F(City, keepsTheStatesOfOthersWhileANewBuildingIsPlaced) {
    load<BuildingInfoReader>({{3, 2, "", {{2}}, {}, {12}}});
    setCraft(5, 1); // as the tower
    runLine(70);
    openCity();
    run(city, "BuyCommodity(1)");
    setFund(gold, 70);
    frames();
    EXPECT_EQ(movement(5) + " " + movement(tower), "working idle");
    runLine(buildTower); // the second line is for both of them
    frames();
    EXPECT_EQ(movement(5) + " " + movement(tower), "working working");
}

TEST_F(City, asksToGatherOnlyInFinishedBuildings) {
    const std::vector<CraftLevelConfig> levels(2, {0, {{112, 50}}});
    load<CraftInfoReader>({{.craftId = hall, .buildingType = 1, .levels = {{}, {0, {{101, 500}}}}},
                           {.craftId = tower, .buildingType = 3, .levels = levels},
                           {.craftId = 5, .buildingType = 3, .levels = levels}});
    setFund(ore, 110);
    runLine(buildTower);
    openCity();
    run(city, "BuyCommodity(1)");
    setCraft(hall, 1);
    EXPECT_FALSE(node(tower)->isFundCalloutShown()) << "it is being built";
    EXPECT_FALSE(node(5)->isFundCalloutShown()) << "it waits for its place";
    setCraft(tower, 1);
    EXPECT_TRUE(node(tower)->isFundCalloutShown());
}

TEST_F(City, showsOneStateOfABuildingOfTwoKinds) {
    load<BuildingInfoReader>({{1, 3, "", {{2}}, {}, {12, 13}}, {2, 2, "", {{2}}, {}, {8}}});
    openCity();
    run(city, "hear('EvBuildingStatusUpdate')");
    runLine(70);
    frames(2);
    setFund(ore, 110);
    driver.step(); // the buildings may move before the city has had its frame
    frames(2);
    endLine(70);
    frames(2);
    EXPECT_EQ(movement(hall) + " " + movement(mine), "empty idle");
    EXPECT_EQ(heard(), "") << "their movements go on";
}

TEST_F(City, showsTheCountdownOfABuildingOnceItIsPlaced) {
    openCity();
    setCooldown(1, secondsPassed() + 20);
    run(city, "BuyCommodity(1)");
    frames();
    EXPECT_NE(calloutColor(tower), "9,9,9");
    tap(confirmButton());
    EXPECT_EQ(calloutColor(tower), "9,9,9");
}

TEST_F(City, allocatesNothingInAFrameInWhichNothingChanges) {
    setCraft(tower, 1);
    setFund(ore, 110);
    setFund(gold, 500);
    openCity();
    setCooldown(1, secondsPassed() + 20);
    tap(middle(mine)); // it is refused, and waits
    tap(middle(hall));
    expectNoAllocations([] {
        for (int frame = 0; frame < 20; ++frame)
            City_Set::getInstance().update(0.01f);
    });
}

TEST_F(City, outlivesNodesThatScriptsRemove) {
    setFund(ore, 110);
    openCity();
    run(city, "BuyCommodity(1)");
    command(uiSpace, "RemoveUINode(0, '_building_3', true) RemoveUINode(0, '_building_2', false)");
    tap(middle(hall));
    EXPECT_EQ(value(city, "GetCurBuildingLevel()"), "1"); // the placing has ended

    command(uiSpace, "RemoveUINode(0, '_city_father_ground', true)");
    setFund(ore, 120);
    setCraft(hall, 2);
    runLine(raiseHall);
    run(city, "GatherCraftFund(2) CancelSelectBuilding() SelectBuilding(2) BuyCommodity(1)");
    frames();
    EXPECT_EQ(value(city, "{GetBuildingUINodeName(1), GetBuildingInScrollPosY(1)}"), "{,0}");
}

TEST_F(City, tellsWhatBuildingsAreGoodFor) {
    const std::pair<const char*, const char*> cases[] = {
        {"GetCraftBuildingDescribe(1), GetCraftBuildingDescribe(9)", "Gold,"},
        {"GetCraftIsHasBuildingType(1, 13), GetCraftIsHasBuildingType(1, 8), GetCraftIsHasBuildingType(9, 8)",
         "true,false,false"},
        {"GetCraftBuildingId(1), GetCraftBuildingId(3), GetCraftBuildingLevel(1)", "2,0,1"},
        {"GetCraftBuildingToFund(2), GetCraftBuildingToFund(3), getCurFundType()", "11,-1,11"},
        {"GetCraftBuildingToStorkFund(1), GetCraftBuildingToStorkFundValue(1, 1, true)", "{1},900"},
        {"GetCraftBuildingProduceFundType(2, 4), GetCraftBuildingProduceFundType(1, 4)", "{70},{}"},
        {"GetFundEffectedByProperty({112, 101, 111, 5}), GetFundEffectedByProperty({112})", "{1,11},{11}"},
        {"GetCraftbuildingLvupUnlockFund(1), GetCraftbuildingLvupUnlockFund(2)", "{1},{}"},
        {"GetCraftbuildingLvupUnlockBuildingInfo(1), GetCraftbuildingLvupUnlockBuildingInfo(2)",
         "{{bNewBuilding=1,buildingId=2,count=1},{bNewBuilding=0,buildingId=3,count=1}},{}"},
        {"GetBuildingIdFromUnlockBuildingInfo(info), GetBuildingCountFromUnlockBuildingInfo(info), "
         "GetNewFromUnlockBuildingInfo(info)",
         "3,4,true"},
        {"GetBuildingCannotBuyReason(2), GetBuildingCannotBuyReason(9)", "Needs Hall 2,"},
    };
    frames();
    run(city, "info = {buildingId = 3, count = 4, bNewBuilding = 5}");
    for (const auto& [calls, answers] : cases)
        EXPECT_EQ(value(city, "{" + std::string(calls) + "}"), "{" + std::string(answers) + "}") << calls;
}

TEST_F(City, passesCustomEventsOn) {
    run(city, "hear('EvCityCustomEventId', 3, function() Note(GetCityCustomEventParams()[1] .. ' ') end)");
    command(uiSpace,
            "SendMessageToCityDelay(1000, 3, {'later'}) SendMessageToCity(3, {'now'}) SendMessageToCity(4, {})");
    EXPECT_EQ(heard(), "EvCityCustomEventId(3) now ");
    frames(3, 0.5f);
    EXPECT_EQ(heard(), "EvCityCustomEventId(3) later ");
}
