// Missions and attendance, claimed with a finger against the real service.
#include "core/badges/ui_ticker.h"
#include "core/local/local_saving.h"
#include "core/platform/server_clock.h"
#include "core/readable.h"
#include "engine/widgets/scroll_view.h"
#include "lobby/lobby_player.h"
#include "lobby/quests/ui_guide_quest.h"
#include "lobby/quests/ui_mission_element.h"
#include "rules/items/item_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/quests/acts.h"
#include "rules/quests/quest_helper.h"

#include <fstream>

namespace {

using enum PopUpState;

// Each test prepares the save in the edit given to EnterLobby, then opens a popup, taps what is on
// the screen and compares the game's data. Rows are found by the mission they show and not by
// their place, as claiming moves them.
class QuestLists : public LobbyPlayer
{
protected:
    // Sets the count far above what a mission asks for, so that it can be claimed whatever its
    // target is.
    static void Reach(Quests::Quest& list, std::initializer_list<int> missions)
    {
        for (const int id : missions)
            list.GetElement(static_cast<QuestType>(id)).c = 1'000'000;
    }
    // Children stand in the order of the screen. Hidden rows and children that are no mission rows
    // are left out, so the size is what the player can count.
    static std::vector<int> Order(PopUpState popup) // of the rows on the screen
    {
        std::vector<int> order;
        for (const Object* child : In(popup, "list").Find("content")->Children())
            if (const auto* row = child->Get<UiMissionElement>(); row && child->ActiveSelf())
                order.push_back(static_cast<int>(row->questType));
        return order;
    }
    // Unlike Order, this finds hidden rows too. It throws when there is none, so the reference is
    // good and the test fails with a message.
    static Object& Row(PopUpState popup, int mission)
    {
        for (Object* child : In(popup, "list").Find("content")->Children())
            if (const auto* row = child->Get<UiMissionElement>(); row && static_cast<int>(row->questType) == mission)
                return *child;
        throw std::runtime_error("no such mission");
    }
};

TEST_F(QuestLists, AreClaimedOneByOneOrAllAtOnce)
{
    EnterLobby([](ServerData& save) {
        // Starts the day's missions from nothing, so that only the three reached below can be
        // claimed.
        save.QuestData.daily.l_q.clear();
        Reach(save.QuestData.daily, {102, 104, 107});
        Reach(save.QuestData.achievement, {701});
    });
    Open(Popup_Quest);
    EXPECT_TRUE(UiTicker::GetTicker(TickerType::Daily));
    EXPECT_EQ(Order(Popup_Quest).size(), 9U);
    EXPECT_EQ(Order(Popup_Quest).front(), 107);
    Tap(*Row(Popup_Quest, 104).Find("oBtnGet"));
    CloseReward();
    EXPECT_TRUE(QuestData::info().daily.IsComplete(QuestType{104}));
    // A claimed mission stays in the list but goes to its end; 107, which still can be claimed,
    // was in front.
    EXPECT_EQ(Order(Popup_Quest).back(), 104);

    // Read after the single claim, so the gain below comes from "oBtnGetAll" alone.
    const int64_t keys = CostData::info().GetReward(RewardType::Dia);
    Tap(Popup_Quest, "oBtnGetAll");
    CloseReward();
    EXPECT_GT(CostData::info().GetReward(RewardType::Dia), keys);
    // Nothing is left to claim in this tab, so both the button and the sign on the lobby's badge
    // have to go.
    EXPECT_FALSE(IsShown(Popup_Quest, "oBtnGetAll"));
    EXPECT_FALSE(UiTicker::GetTicker(TickerType::Daily));

    // Tabs count from 0: the day's missions are 0 and the achievements 2.
    Tap(*In(Popup_Quest, "tabs").Child(2));
    EXPECT_FALSE(IsShown(Popup_Quest, "uiTimeFlow")); // achievements stay
    EXPECT_EQ(Order(Popup_Quest).front(), 701);
    Tap(*In(Popup_Quest, "tabs").Child(0));
    EXPECT_EQ(Order(Popup_Quest).size(), 9U);
}

TEST_F(QuestLists, LeadToWhatIsToBeDone)
{
    EnterLobby([](ServerData&) {});
    auto& guide = *World::SceneRoot().FindBelow("_uiGuideQuest")->Get<UiGuideQuest>();
    for (const auto& [mission, place] : {std::pair(1700, Popup_Dungeon), {1718, Popup_SelectHero}}) {
        // Puts the mission straight into the game's data, which the row doesn't notice by itself;
        // UpdateUi makes it show and lead to the new one.
        QuestData::info().g_m.parserID = QuestType{mission};
        guide.UpdateUi();
        Tap(*guide.object->FindBelow("oBtnMove"));
        EXPECT_TRUE(IsOpen(place)) << mission;
        PopUpManager::HideAll();
    }
    Open(Popup_Quest);
    Tap(*Row(Popup_Quest, 106).Find("oBtnMove"));
    EXPECT_FALSE(IsOpen(Popup_Quest));
    EXPECT_EQ(PageManager::Current(), PageType::Inventory);
    // The move has closed the popup, so it is opened again for the second tab.
    Open(Popup_Quest);
    Tap(*In(Popup_Quest, "tabs").Child(1));
    Tap(*Row(Popup_Quest, 206).Find("oBtnMove"));
    EXPECT_EQ(PageManager::Current(), PageType::Kelmir);
}

TEST_F(QuestLists, AskForNothingThatIsStillLocked)
{
    constexpr int kBuyDailyGood = 108, kPlayMatches = 207;
    const auto isListed = [](int tab, int mission) {
        // Opens the popup on each call, so the list is asked for the state of this moment. Exactly
        // one row counts as listed; a mission that stands there twice fails as well.
        Open(Popup_Quest);
        Tap(*In(Popup_Quest, "tabs").Child(static_cast<size_t>(tab)));
        return std::ranges::count(Order(Popup_Quest), mission) == 1;
    };
    EnterLobby([](ServerData&) {});
    // The limit lies between the two: after 8 battles the mission is still hidden, and after 9 it
    // is there.
    for (const int battles : {8, 9}) {
        QuestData::info().p = battles;
        EXPECT_EQ(isListed(0, kBuyDailyGood), battles == 9);
    }
    EXPECT_FALSE(isListed(1, kPlayMatches));
    // Winning the fourth stage opens what this mission asks for, so the same question gets the
    // other answer.
    MapData::Map& stage = MapData::info().l_maps.emplace_back();
    stage.id = MapHelper::GetMapID(MapType::Normal, 4);
    stage.w = 1;
    EXPECT_TRUE(isListed(1, kPlayMatches));
}

TEST_F(QuestLists, CountStagesNotMaps)
{
    constexpr QuestType kSecondStage{1704};
    EnterLobby([&](ServerData& save) {
        save.QuestData.g_m.parserID = kSecondStage;
        // The count holds the number of a map, while the row has to show stages. 11 becomes "1/2"
        // with half a gauge, and 15 becomes "2/2", as the row shows no more than the mission asks
        // for.
        save.QuestData.g_m.GetElement(kSecondStage).c = 11; // the first stage's map
    });
    Object& row = *World::SceneRoot().FindBelow("_uiGuideQuest");
    EXPECT_EQ(row.FindBelow("tExp")->Get<Label>()->text, "1/2");
    EXPECT_FLOAT_EQ(row.FindBelow("gauge")->Get<Image>()->amount, 0.5f);
    QuestData::info().g_m.GetElement(kSecondStage).c = 15;
    row.Get<UiGuideQuest>()->UpdateUi();
    EXPECT_EQ(row.FindBelow("tExp")->Get<Label>()->text, "2/2") << "further than it asks for";
}

TEST_F(QuestLists, OfAPassBringItForward)
{
    EnterLobby([](ServerData& save) { Reach(save.QuestData.seasonPass_26_10, {502, 503}); });
    Open(Popup_SeasonPassQuest);
    // The score before the claim; the two missions together have to bring at least 20.
    const int score = QuestData::info().seasonPass_26_10.p.score;
    const std::vector<int> order = Order(Popup_SeasonPassQuest);
    EXPECT_TRUE(std::ranges::is_sorted(order)) << "what can be claimed stands in the table's order";
    Tap(Popup_SeasonPassQuest, "oBtnGetAll");
    CloseReward();
    EXPECT_GE(QuestData::info().seasonPass_26_10.p.score, score + 20);
}

TEST_F(QuestLists, TheGuideCountsWhatIsWornAlready)
{
    constexpr QuestType kWear{1702};
    EnterLobby([&](ServerData& save) {
        save.QuestData.g_m.parserID = kWear;
        for (const ItemType type : {ItemType::Axe, ItemType::Helmet_Basic}) {
            const int64_t id = save.ItemData.AddItem(type, ItemGrade::Normal, 1).id;
            // What is worn is kept on the device and not in the save, so the service has seen no
            // equipping. The guide's mission must be fulfilled without the player doing anything
            // more.
            LocalSaving::GetEquipped().EquipItem(ItemHelper::GetItemSort(type), id);
        }
    });
    WaitFor([&] { return QuestData::info().g_m.IsAbleToGet(kWear); });
}

// The game's clock may be a little ahead: then the service still counts the day before.
TEST_F(QuestLists, ADaySpentInTheLobbyCountsAsASignIn)
{
    EnterLobby([](ServerData&) {});
    const auto tomorrow = [] { return ServerManager::GetServerTime().AddDays(1); };
    // Rises when the game takes in an action's result, which shows below that it has asked the
    // service about the new day.
    const int64_t actions = ServerData::Current().updateCount;
    ServerClock::SetSource(tomorrow);
    WaitFor([&] { return ServerData::Current().updateCount > actions; });
    // The service's clock still stands on the old day, so it counts no second sign-in, and the
    // game must not count one by itself.
    EXPECT_EQ(QuestData::info().GetMissionCount(Act::LogIn), 1);
    // Moves the service on by a day. The temporary stream is destroyed at the end of this
    // statement, so the file is written and closed before the wait begins; the game then has to
    // ask once more.
    std::ofstream(folder / "service.json") << R"({"days":1})";
    WaitFor([] { return QuestData::info().GetMissionCount(Act::LogIn) == 2; });
    // The source is static, and without this the clock would stay a day ahead for later tests.
    ServerClock::SetSource(ServerManager::GetServerTime);
}

TEST_F(QuestLists, AttendanceIsClaimedOnceADay)
{
    EnterLobby([](ServerData& save) {
        // Both tracks have to start over, each for its own reason: the first has given its last
        // gift, and the second was broken by a missed day. So both show 0 stamps before the claim
        // and 1 after it.
        save.QuestData._n.d = 7; // the seventh gift, yesterday
        save.QuestData._c.d = 3; // and a day missed since the third
        save.QuestData._c.l = "01/01/2020 10:00:00";
    });
    Open(Popup_DailyCheck);
    for (const char* track : {"first", "second"}) {
        // Compares the text and not the pointers, as one side is a std::string.
        Tap(*In(Popup_DailyCheck, "tabs").Child(track == std::string("first") ? 0 : 1));
        Object& page = *In(Popup_DailyCheck, "listAttends").Find(track);
        const auto stamps = [&page] {
            return std::ranges::count_if(page.AllBelow<UiRewardElement>(),
                                         [](const UiRewardElement* cell) { return cell->IsEf(); });
        };
        EXPECT_EQ(stamps(), 0);
        Tap(*page.Find("oBtnGet"));
        CloseReward();
        EXPECT_EQ(stamps(), 1);
        EXPECT_FALSE(page.Find("oBtnGet")->ActiveSelf());
        EXPECT_TRUE(page.Find("oAlreadyGet")->ActiveSelf());
    }
    EXPECT_FALSE(UiTicker::GetTicker(TickerType::Attend_0) || UiTicker::GetTicker(TickerType::Attend_1));
}

class QuestListsIn : public QuestLists, public testing::WithParamInterface<SystemLanguage>
{
};

TEST_P(QuestListsIn, TextsHaveRoom)
{
    if (std::getenv("GALLERY"))
        Screen::Open(1080, 1920, false);
    // Set before the lobby is built, so that its texts are made in this language from the start.
    LocalSaving::GetOption().lan = GetParam();
    EnterLobby([](ServerData& save) {
        // Gives the rows different looks: 102 and 104 can be claimed, 103 has been claimed, and
        // the others are unfinished. Today's attendance is taken already.
        Reach(save.QuestData.daily, {102, 104});
        save.QuestData.daily.GetElement(QuestType{103}).g = true;
        save.QuestData._n.d = 3;
        save.QuestData._n.l = MainUiHelper::DateTimeToString(ServerManager::GetServerTime());
    });
    for (const int tab : {0, 1, 2}) {
        Tap(*Open(Popup_Quest).FindBelow("tabs")->Child(tab));
        ExpectReadable("Popup_Quest" + std::to_string(tab), GetParam());
    }
    PopUpManager::HideAll();
    for (const PopUpState popup :
         {Popup_SeasonPassQuest, Popup_EventPassQuest, Popup_NewHeroGrowth, Popup_DailyCheck}) {
        Open(popup);
        // Thirty frames let the popup finish opening before its texts are measured.
        for (int i = 0; i < 30; ++i)
            Loop::Step();
        ExpectReadable(std::string(EnumName(popup)), GetParam());
        PopUpManager::HideAll();
    }
    Screen::Close();
}

// The language's name becomes part of the test's name, where gtest allows only letters, digits and
// underscores, and each name must be unique.
INSTANTIATE_TEST_SUITE_P(Languages, QuestListsIn,
                         testing::Values(SystemLanguage::Korean, SystemLanguage::English, SystemLanguage::Japanese),
                         [](const auto& language) { return std::string(SystemLanguageName(language.param)); });

} // namespace
