// The ways from the lobby into the modes and home again, by the player's finger.
#include "battle/game/game_manager.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/platform/server_clock.h"
#include "core/readable.h"
#include "engine/device/clipboard.h"
#include "engine/device/screen.h"
#include "engine/http/http_server.h"
#include "field/records/unsent_results.h"
#include "lobby/boards/popup_rank_profile.h"
#include "lobby/boards/ui_ranking_element.h"
#include "lobby/frame/page_manager.h"
#include "lobby/lobby_player.h"
#include "lobby/modes/battle_entry.h"
#include "lobby/modes/level_panels.h"
#include "lobby/modes/rank_cards.h"
#include "lobby/pages/page_game.h"
#include "rules/charts/chart_manager.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "session/guild/guild_cache.h"

namespace {

using enum PopUpState;

// Stage ids run on from this one: the first stage is 11 and the twelfth is 11 + 12 - 1 = 22.
constexpr int kFirstStage = 11;

// An entry as the save keeps it for one level of one map. Won and lost entries differ in two
// fields only: 1 and 5 for a win, 0 and 1 otherwise.
MapData::Map Record(int id, int level, bool isWon)
{
    MapData::Map map;
    map.id = id;
    map.level = level;
    map.w = isWon ? 1 : 0;
    map.rc = isWon ? 5 : 1;
    return map;
}

// Appends won entries for the first stages, so 3 adds 11, 12 and 13, and 0 adds nothing. It
// doesn't look at what is there already: a second call leaves the earlier ids in the list twice,
// unless the caller clears it first.
void WinStages(ServerData& save, int last)
{
    for (int stage = 0; stage < last; ++stage)
        save.MapData.l_maps.push_back(Record(kFirstStage + stage, 0, true));
}

// The maps as newer tables may have them: this one is closed, or not there at all.
ChartTable MapsWith(int id, bool isClosed)
{
    // The copy is built from the chart in force at the time of the call. Tests that go through
    // several maps therefore put the shipped chart back after each one, or the changes would add
    // up.
    const ChartTable& shipped = ChartManager::GetChart(Chart::Chart_MapManager);
    ChartTable maps("Chart_MapManager", shipped.Columns().Names());
    for (const ChartRow& row : shipped) {
        std::vector<ChartRow::Cell> cells;
        // Cells are taken over as text in the order of the column names, and only NotOpen in the
        // row of the wanted map becomes "1".
        for (const std::string& column : shipped.Columns().Names())
            cells.emplace_back(row.id == id && column == "NotOpen" ? "1" : std::string(row.Text(column)));
        // With isClosed the changed row stays in the table; without it the row is dropped, and the
        // table doesn't know the map at all.
        if (row.id != id || isClosed)
            maps.Add(row.id, std::move(cells));
    }
    return maps;
}

// DefaultStageMap decides from two things, the entries in MapData and p_s, so each case sets both
// anew and compares the id it gives.
TEST(Stages, OpenWhereThePlayerWantsToGoOn)
{
    struct Case
    {
        // The id of the only entry in the list, or 0 for a player who has none.
        int highest;
        bool isWon;
        int last, shown;
    };
    // Winning 22 opens 23, while losing it stays at 22. An earlier 15 is kept, but 21 leads on to
    // 23. As 50 has no stage after it, winning it stays at 50.
    constexpr Case kCases[] = {
        {0, false, 0, kFirstStage}, {22, true, 22, 23}, {22, false, 22, 22},
        {22, true, 15, 15},         {22, true, 21, 23}, {22, true, 103, 23}, // a mode that isn't a stage
        {50, true, 50, 50},                                                  // the last of all
    };
    // MapData::info() is shared by the whole process, so what was in it is kept and put back for
    // the tests that follow.
    const MapData before = MapData::info();
    for (const Case& c : kCases) {
        MapData::info() = {};
        if (c.highest > 0)
            MapData::info().l_maps.push_back(Record(c.highest, 0, c.isWon));
        MapData::info().p_s = c.last;
        EXPECT_EQ(BattleEntry::DefaultStageMap(), c.shown) << c.highest << " " << c.last;
    }
    MapData::info() = before;
}

TEST(Stages, EndBeforeAClosedOne)
{
    // A copy, not a reference, as the chart is about to be replaced and this very table has to
    // come back at the end.
    const ChartTable shipped = ChartManager::GetChart(Chart::Chart_MapManager);
    // With 12 closed, the win of 11 has no open stage to lead to, and 11 itself is shown.
    ChartManager::SetServerChart(MapsWith(12, true));
    const MapData before = MapData::info();
    MapData::info() = {};
    MapData::info().l_maps.push_back(Record(11, 0, true));
    EXPECT_EQ(BattleEntry::DefaultStageMap(), 11);
    MapData::info().l_maps.push_back(Record(12, 0, false)); // the next stage was open for a while
    // A lost stage would be shown again, as 22 is in the test above, but a closed one may not be,
    // even with an entry of its own.
    EXPECT_EQ(BattleEntry::DefaultStageMap(), 11);
    MapData::info() = before;
    ChartManager::SetServerChart(shipped);
}

// The steps that the tests of the modes share: opening the popup by the lobby's button, touching
// something in one of its parts, and waiting for a change of scene.
class Modes : public LobbyPlayer
{
protected:
    // Places of the tabs among the children of l_onOffs, counted from 0. They have to follow the
    // popup's layout if tabs are added or moved.
    static constexpr int kStages = 0, kRecords = 1, kEscape = 3, kCoop = 4;

    // An ASSERT needs a function without a return value, and its failure leaves only this helper:
    // the test that called it goes on.
    static void OpenModes(int tab)
    {
        Tap(*World::SceneRoot().FindBelow("btModes"));
        ASSERT_TRUE(IsOpen(Popup_Dungeon));
        Tap(*In(Popup_Dungeon, "l_onOffs").Children()[static_cast<size_t>(tab)]);
    }
    // The search starts at the given part because cards share button names: btRank, for one, is on
    // several of them.
    static void TapIn(std::string_view part, std::string_view name) { Tap(*In(Popup_Dungeon, part).FindBelow(name)); }
    static int Tickets() { return CostData::info().GetTicket(ServerClock::Now()); }
    // The scene is compared by name. The extra step lets the loop run once in the new scene before
    // the test touches anything there.
    static void WaitForScene(eSceneType scene)
    {
        const std::string name = SceneManager::GetSceneName(scene);
        WaitFor([&name] { return Scene::Current() == name; });
        Loop::Step();
    }
};

// The whole way of a record: card, battle, result, lobby. Fifteen won stages are enough to open
// the card; with eight, as a later test shows, it stays shut.
TEST_F(Modes, ARecordComesHomeToItsCard)
{
    EnterLobby([](ServerData& save) { WinStages(save, 15); });
    const int tickets = Tickets();
    OpenModes(kRecords);
    TapIn("uiRankElement_Pigeon", "start");
    WaitForScene(eSceneType::InGame);
    EXPECT_EQ(GameManager::mapType(), MapType::Rank_Pigeon);
    // The price is asked for the map the battle really began with, so the check holds if the chart
    // changes its prices.
    EXPECT_EQ(Tickets(), tickets - BattleEntry::GetTicket(GameManager::outData().mapId));

    // Ends the battle at once as a win, so the test needn't play it.
    GameManager::GameEnd(EndResult::Win);
    WaitFor([] { return IsOpen(Popup_GameResult); });
    for (int i = 0; i < 120; ++i)
        Loop::Step();
    Tap(Popup_GameResult, "btOkay");
    WaitForScene(eSceneType::Lobby);
    // The entry may come later than the lobby scene does, so it is waited for and not just looked
    // up once.
    WaitFor([] { return MapData::info().GetMap(MapHelper::GetMapID(RankType::Rank_Pigeon)) != nullptr; });
}

// The game holds an older save than the service. Starting a battle has to fetch the newer one
// first and build the hero from it.
TEST_F(Modes, WhoHasGrownOnAnotherDeviceFightsAccordingly)
{
    EnterLobby([](ServerData&) {});
    // A copy: the running game keeps its old values, and only the service gets the changed ones.
    ServerData other = ServerData::Current();
    other.HeroData.l_h.front().l = 15;
    // Marks the copy as later than the save the game holds.
    ++other.updateCount;
    // Goes straight into the service's database, past the game. Without a WHERE it writes every
    // row of the table, which suits a service with a single player.
    Database(folder / "service.db").Do("UPDATE save SET data = ?", Json::Write(other));
    Tap(*World::SceneRoot().FindBelow("btStart"));
    WaitForScene(eSceneType::InGame);
    // Only the service's save has 15 here, so the value proves that the battle used the fetched
    // save.
    EXPECT_EQ(GameManager::outData()._hero.l, 15);
}

// He left one, and ended it elsewhere. Here he only has his old save, as the new one doesn't come.
TEST_F(Modes, AnOldBattleIsNoLeaveForANewOne)
{
    // The game itself believes that a battle on stage 11 has been open for five minutes.
    EnterLobby([](ServerData& save) {
        save.GameStartTicks = ServerClock::Now().AddMinutes(-5).Ticks();
        save.GameStartMapId = kFirstStage;
    });
    ServerData other = ServerData::Current();
    // In the service's save the battle is over: 0 means that none is open.
    other.GameStartTicks = 0;
    ++other.updateCount;
    Database(folder / "service.db").Do("UPDATE save SET data = ?", Json::Write(other));
    // The server below holds this by reference, so changing it later changes the answers while the
    // server runs.
    bool isBroken = true;
    // Stands between the game and the service. It passes on path, headers and body of each
    // request, and only asking for the user's save fails with 502 while isBroken is set.
    const HttpServer line([&](HttpRequest request) -> Task<HttpReply> {
        if (isBroken && request.path == "/user/ensureuserdata")
            co_return HttpReply{.status = 502};
        co_return co_await Http::Post(service->Address() + request.path, request.headers, request.body);
    });
    // From here on the game talks to the line above instead of to the service.
    OrvaneConfig::Instance().ServerDomainLocal = line.Address();
    Tap(*World::SceneRoot().FindBelow("btStart"));
    WaitFor([] { return IsOpen(Popup_Common); });
    // Without the save the game stops at the loading scene and asks. It must not begin the battle
    // on the strength of the old entry.
    EXPECT_EQ(SceneManager::Current(), eSceneType::Loading);
    // The line is mended before the popup is answered, so that the next request for the save gets
    // through.
    isBroken = false;
    Agree();
    WaitForScene(eSceneType::Lobby); // it costs tickets after all, and he is told first
    // The 0 comes from the service, so the newer save has replaced the old one.
    EXPECT_EQ(ServerData::Current().GameStartTicks, 0);
}

TEST_F(Modes, WhatIsLockedOrUsedUpTakesNoTicket)
{
    EnterLobby([](ServerData& save) {
        // Eight won stages leave the record's card locked, so touching its start must leave the
        // popup open.
        WinStages(save, 8);
        // Uses up the day's entries of the escape mode, so that its button brings the toast
        // instead of a battle.
        save.CostData.DoTimer(TimerType::TimerType_Tarkov, ServerClock::Now(), 3);
    });
    const int tickets = Tickets();
    OpenModes(kRecords);
    TapIn("uiRankElement_Pigeon", "start");
    EXPECT_TRUE(IsOpen(Popup_Dungeon));
    Tap(*In(Popup_Dungeon, "l_onOffs").Children()[kEscape]);
    TapIn("uiDungeon_Special", "oEnterBtn");
    EXPECT_EQ(Toast(), Lan::Get("Str_NoDay"));
    EXPECT_TRUE(IsOpen(Popup_Dungeon));
    EXPECT_EQ(Tickets(), tickets);

    // A reference to the label's own text, which follows later changes, while the line below makes
    // a copy. Were both references, the last check would compare the text with itself.
    const std::string& left = In(Popup_Dungeon, "tLeftCount").Get<Label>()->text;
    const std::string none = left;
    // The reset has to come before the event, since the event makes the open popup write its count
    // again.
    CostData::info().ResetTimer(TimerType::TimerType_Tarkov);
    EventManager::Invoke_Event(UEventType::ServerDataChanged); // as a day begins
    EXPECT_NE(left, none);
}

// Takes one map at a time out of the chart and counts what the popup still offers. Exactly one
// thing may be gone each time, be it a tab, a card or the levels.
TEST_F(Modes, OnlyAWithdrawnOneIsMissing)
{
    constexpr size_t kAll = 12; // tabs, cards of records, and the levels beside the arena
    EnterLobby([](ServerData& save) { WinStages(save, 30); });
    // A copy, as the chart is replaced and put back in every round.
    const ChartTable shipped = ChartManager::GetChart(Chart::Chart_MapManager);
    for (const int map : {101, 102, 103, 104, 105, 106, 201, 202, 301}) {
        ChartManager::SetServerChart(MapsWith(map, false));
        OpenModes(kStages);
        size_t shown = 0;
        for (const Object* tab : In(Popup_Dungeon, "l_onOffs").Children())
            if (tab->ActiveSelf()) {
                Tap(*tab);
                const auto panels = In(Popup_Dungeon, "content").AllBelow<ModePanel>(true);
                // Only the panel of the touched tab may be found. Otherwise the count would take
                // in cards of other tabs.
                ASSERT_EQ(panels.size(), 1u) << map;
                // The tab counts as one and each of its cards as another: a tab with three cards
                // adds 4, one without cards adds 1.
                shown += 1 + panels.front()->object->AllBelow<UiRankElement>(true).size();
            }
        // The levels add 1 if they are active and 0 if not. One map less must therefore give 11,
        // whichever kind it was.
        EXPECT_EQ(shown + In(Popup_Dungeon, "levels").ActiveSelf(), kAll - 1) << map;
        EXPECT_FALSE(BattleEntry::HasTickets(-1)); // the guild's rooms ask so for a missing map
        EXPECT_EQ(Toast(), Lan::Get("Warning_Fix"));
        PopUpManager::HideAll();
        // MapsWith starts from the chart in force, so the next round needs the full one again.
        ChartManager::SetServerChart(shipped);
    }
}

// Unlike a withdrawn map, a closed one stays in sight, with a lock that gives the reason.
TEST_F(Modes, AClosedOneSaysSo)
{
    // Thirty won stages, so that a lock can't come from stages still to be won.
    EnterLobby([](ServerData& save) { WinStages(save, 30); });
    const ChartTable shipped = ChartManager::GetChart(Chart::Chart_MapManager);
    const std::string closed = Lan::Get("Str_ModeClosed");
    // Each case has the id of the map, the tab it is under and the part of the popup that shows
    // its lock.
    const std::tuple<int, int, const char*> cases[] = {
        {103, kRecords, "uiRankElement_Pigeon"}, {201, kEscape, "uiDungeon_Special"}, {301, kCoop, "uiDungeon_Multi"}};
    for (const auto& [map, tab, part] : cases) {
        ChartManager::SetServerChart(MapsWith(map, true));
        OpenModes(tab);
        Object& lock = *In(Popup_Dungeon, part).FindBelow("oLock");
        EXPECT_TRUE(lock.ActiveInHierarchy()) << map;
        EXPECT_EQ(lock.FindBelow("tLock")->Get<Label>()->text, closed) << map;
        // Goes past the locked button, so that Start itself has to refuse the map.
        BattleEntry::Start(map, 0); // as other ways there do
        EXPECT_EQ(Toast(), closed);
        EXPECT_EQ(SceneManager::Current(), eSceneType::Lobby);
        PopUpManager::HideAll();
        ChartManager::SetServerChart(shipped);
    }
    // The guild's map has a popup of its own and no tab here, so it is checked apart from the
    // others.
    ChartManager::SetServerChart(MapsWith(302, true));
    WaitFor(GuildCache::IsOutside); // the popup closes when it hears so
    Object& lock = *Open(Popup_GuildDungeon).FindBelow("oLock");
    EXPECT_TRUE(lock.ActiveInHierarchy());
    EXPECT_EQ(lock.FindBelow("tLock")->Get<Label>()->text, closed);
    ChartManager::SetServerChart(shipped);
}

// An open battle on a map lets the player in again without a ticket. One tick is about as old as a
// start can be, so its age doesn't matter.
TEST_F(Modes, ABattleThatLeftNoResultIsStillPaidFor)
{
    EnterLobby([](ServerData& save) {
        save.GameStartTicks = 1;
        save.GameStartMapId = kFirstStage;
    });
    EXPECT_EQ(BattleEntry::GetTicket(kFirstStage), 0);
}

// A result that couldn't be sent is kept, and entering the lobby sends it. Two refusals must
// neither lose it nor count it, and the next visit must count it exactly once.
TEST_F(Modes, ABattleIsPaidOnceTheLineIsBack)
{
    EnterLobby([](ServerData& save) {
        // The start lies in the past because the service refuses a battle that was longer than the
        // time since its start.
        save.GameStartTicks = ServerClock::Now().AddMinutes(-5).Ticks();
        save.GameStartMapId = kFirstStage;
    });
    GameResult result;
    result.mapID = kFirstStage;
    // Puts the result where a battle leaves it when it couldn't be delivered.
    UnsentResults::Store(result);
    const int played = QuestData::info().p;
    int asked = 0;
    const HttpServer line([&](HttpRequest request) -> Task<HttpReply> {
        // The count goes up for this path only, as the second half isn't reached for others.
        // Requests 1 and 2 get 502, and the third goes through to the service.
        if (request.path == "/user/playmap" && ++asked <= 2) // it asks again by itself
            co_return HttpReply{.status = 502};
        co_return co_await Http::Post(service->Address() + request.path, request.headers, request.body);
    });
    OrvaneConfig::Instance().ServerDomainLocal = line.Address();
    SceneManager::ChangeScene_Sync(eSceneType::Lobby);
    WaitFor([&asked] { return asked == 2; });
    // The count rises before the reply is sent, so the game still has to receive the second
    // refusal.
    WaitForAnswer();
    EXPECT_EQ(QuestData::info().p, played);
    // The new visit sends the kept result as the third request, which is no longer refused.
    SceneManager::ChangeScene_Sync(eSceneType::Lobby);
    CloseReward();
    EXPECT_EQ(QuestData::info().p, played + 1);
}

// Each button is tried on a freshly opened popup, since HideAll has closed everything after the
// one before.
TEST_F(Modes, ACardLeadsToItsBoardAndItems)
{
    EnterLobby([](ServerData& save) { WinStages(save, 15); });
    const std::pair<const char*, PopUpState> buttons[] = {{"btRank", Popup_Ranking}, {"btItems", Popup_ItemList}};
    for (const auto& [button, popup] : buttons) {
        OpenModes(kRecords);
        TapIn("uiRankElement_Pigeon", button);
        WaitForAnswer();
        EXPECT_TRUE(IsOpen(popup));
        PopUpManager::HideAll();
    }
}

// Three won stages aren't enough for the coop mode, four are.
TEST_F(Modes, CoopBeginsWithAPartner)
{
    EnterLobby([](ServerData& save) { WinStages(save, 3); });
    OpenModes(kCoop);
    TapIn("uiDungeon_Multi", "btStart");
    EXPECT_FALSE(IsOpen(Popup_DungeonMulti));
    PopUpManager::HideAll();
    // Changes the running save without the service. The list then has 11 to 13 twice, and what is
    // new is 14. The popup was closed before, so that it opens on the changed save.
    WinStages(ServerData::Current(), 4);
    OpenModes(kCoop);
    TapIn("uiDungeon_Multi", "btStart");
    EXPECT_TRUE(IsOpen(Popup_DungeonMulti));
}

TEST_F(Modes, ABoardOfTwoNamesThePartner)
{
    EnterLobby([](ServerData&) {});
    // The row is made alone under the game page, so no board has to be open and no service has to
    // answer.
    auto& row = *Instantiate("RankRow", PageManager::GetPage(PageType::Game)->object)->Get<UiRankingElement>();
    RankData record;
    record.h = UnitType::Hero_101;
    record.n_2 = "Ben";
    // One row serves both modes in turn, as rows in a list may be filled again. The second round
    // shows that the partner is hidden once more.
    for (const MapType mode : {MapType::Multi, MapType::Rank_Pigeon}) {
        record.t = mode;
        row.SetUi(1, record, "");
        const Object& partner = *row.object->FindBelow("tNick_other");
        EXPECT_EQ(partner.ActiveSelf(), mode == MapType::Multi);
        // The name is written in either mode; only whether it can be seen depends on the mode.
        EXPECT_NE(partner.Get<Label>()->text.find("Ben"), std::string::npos);
    }
}

// A player may have changed his name since his record, and another may bear the old one.
TEST_F(Modes, ABoardKnowsItsPlayersByTheirPresentNames)
{
    EnterLobby([](ServerData&) {});
    RankData record;
    record.h = UnitType::Hero_101;
    record.n = "Formerly";
    record.r = 5;
    // The entry carries the player's own id with a name he doesn't bear, so a board that shows his
    // nickname must have found it by the id.
    record.uid = Orvane::UserId();
    const std::string extra = Json::Write(record.ToLite());
    Database file(folder / "service.db");
    // Written straight into the table, since a record sent by the game would carry his present
    // name.
    file.Do("INSERT INTO board (ranking, user, tier, season, score, extra) VALUES (1, ?, 7, 'all', 5, ?)", record.uid,
            extra);
    // The season is the date of the Sunday night as text. It must be formed just like this, or the
    // board wouldn't find the row.
    file.Do("INSERT INTO weekly_rank (season, user, score, extra) VALUES (?, ?, 5, ?)",
            MainUiHelper::GetSundayNight(ServerClock::Now()).ToText("yyyy-MM-dd"), record.uid, extra);
    for (const auto& [board, row] :
         {std::pair(Popup_Ranking, "uiElement_me"), {Popup_CostRanking, "uiRankElement_me"}}) {
        Open(board);
        WaitForAnswer();
        Object& own = In(board, row);
        EXPECT_EQ(own.FindBelow("tNick")->Get<Label>()->text, Orvane::Nickname());
        Tap(*own.FindBelow("copy"));
        // The button copies the id and not the name, as a name may change or belong to several
        // players.
        EXPECT_EQ(Clipboard::Get(), Orvane::UserId());
        PopUpManager::HideAll();
    }
}

// Fills a profile with the most creatures and a growing number of houses, and checks that no
// picture sticks out of the window.
TEST_F(Modes, AProfileHasRoomForAWholeVillage)
{
    EnterLobby([](ServerData&) {});
    // The leading colons pick the class, because using enum has brought in a state of the same
    // name.
    auto& profile = *Open(Popup_RankProfile).Get<::Popup_RankProfile>();
    const Rect window = In(Popup_RankProfile, "houses").Get<RectTransform>()->WorldBounds();
    const std::vector<KelmirType> creatures(KelmirHelper::CREATURE_EQUIPPED_MAX, KelmirType{101});
    for (const int houses : {1, 2, 4, KelmirHelper::KELMIR_EQUIPPED_MAX}) {
        RankData record;
        record.h = UnitType::Hero_101;
        record.l_h = creatures;
        // Creatures and houses go into one and the same list, the houses after the creatures.
        record.l_h.insert(record.l_h.end(), static_cast<size_t>(houses), KelmirType::Kelmir_1);
        profile.SetUi(record);
        // The step lets the new pictures be laid out before they are measured.
        Loop::Step();
        for (const Image* image : In(Popup_RankProfile, "l_kelmir").AllBelow<Image>(true)) {
            const Rect bounds = image->object->Get<RectTransform>()->WorldBounds();
            // A rectangle with both of its opposite corners inside the window lies inside it as a
            // whole.
            EXPECT_TRUE(window.Contains(bounds.min) && window.Contains(bounds.max)) << houses;
        }
    }
}

// A card opens the board at its own tab, and the row of tabs has to be scrolled to where that tab
// can be seen.
TEST_F(Modes, TheTabOfTheCardsBoardIsInSight)
{
    EnterLobby([](ServerData& save) { WinStages(save, 30); });
    for (const char* card : {"uiRankElement_Defense", "uiRankElement_JellyBoss", "uiRankElement_Crocodile"}) {
        OpenModes(kRecords);
        TapIn(card, "btRank");
        WaitForAnswer();
        Object& list = In(Popup_Ranking, "boards");
        const Rect window = list.Get<RectTransform>()->WorldBounds();
        for (const UiSimple* tab : list.AllBelow<UiSimple>())
            if (tab->object->FindBelow("oEtc")->ActiveSelf()) {
                const Rect bounds = tab->object->Get<RectTransform>()->WorldBounds();
                // One unit of tolerance on either side for rounding: in a window from 40 to 1040,
                // a tab from 39 to 1041 still passes.
                EXPECT_GE(bounds.min.x, window.min.x - 1) << card;
                EXPECT_LE(bounds.max.x, window.max.x + 1) << card;
            }
        PopUpManager::HideAll();
    }
}

TEST_F(Modes, AStagePaysForItsRoomsAndIsSwept)
{
    EnterLobby([](ServerData& save) {
        WinStages(save, 12);
        // Stages 11 to 21 get the full list, so only the twelfth, 22, has a reward left to
        // collect.
        for (MapData::Map& stage : save.MapData.l_maps)
            if (stage.id < kFirstStage + 11)
                stage.l_r = {0, 1, 2, 3, 4};
        save.CostData.AddReward({.t = RewardType::Sotang, .c = 1});
    });
    // Leaves the popup on another tab first. The next opening, by the button alone, must then find
    // the stages by itself because of the waiting reward.
    OpenModes(kRecords);
    PopUpManager::HideAll();
    Tap(*World::SceneRoot().FindBelow("btModes"));
    TapIn("uiDungeon_Normal", "oBtnGet"); // it opens where a reward waits
    CloseReward();
    Object& shown = In(Popup_Dungeon, "uiDungeon_Normal");
    // After the reward the panel still shows stage 22, which is number 12 and written with three
    // digits. It must not move on to 23.
    EXPECT_EQ(shown.FindBelow("tStage")->Get<Label>()->text, Format(Lan::Get("Str_Stage"), "012")) << "it stays";
    EXPECT_FALSE(shown.FindBelow("oBtnGet")->ActiveSelf());
    EXPECT_EQ(MapData::info().GetMap(kFirstStage + 11)->l_r.size(), 5);

    const int tickets = Tickets();
    TapIn("uiDungeon_Normal", "oSotangBtn");
    CloseReward();
    // Sweeping costs tickets, but how many is left open here.
    EXPECT_LT(Tickets(), tickets);
}

// Two levels of one map are won and not yet paid. Each reward has its own popup, and the second
// may come only after the first is closed.
TEST_F(Modes, WonLevelsOfTheStrategyModeArePaidOneAfterTheOther)
{
    const int map = MapHelper::GetMapID(MapType::Strategy);
    // Both entries have the same map id and differ in the level, 0 and 1.
    EnterLobby([map](ServerData& save) { save.MapData.l_maps = {Record(map, 0, true), Record(map, 1, true)}; });
    const int64_t before = CostData::info().GetReward(RewardType::Gold);
    EXPECT_TRUE(World::SceneRoot().FindBelow("modeReward")->ActiveInHierarchy());
    Tap(*World::SceneRoot().FindBelow("btModes")); // which opens where a reward waits
    auto& panel = *In(Popup_Dungeon, "uiDungeon_Strategy").Get<UiDungeon_Strategy>();
    // These are sums since the start, not single rewards: the first level pays 500, the second
    // another 1000.
    for (const int paid : {500, 1500}) {
        WaitFor([] { return IsOpen(Popup_AcquiredItem); });
        panel.Show(); // as a refresh of the tab does: the next level's reward must still wait
        // Gives a second request, if Show had sent one too early, the time to change the gold
        // before it is checked.
        WaitForAnswer();
        EXPECT_EQ(CostData::info().GetReward(RewardType::Gold), before + paid);
        CloseReward();
    }
    EXPECT_FALSE(IsOpen(Popup_AcquiredItem));
}

TEST_F(Modes, TheArenaKeepsALineUpAndIsLeftWithoutAResult)
{
    EnterLobby([](ServerData& save) { WinStages(save, 3); });
    auto* panel = Instantiate("ModeStrategy", PageManager::GetPage(PageType::Game)->object)->Get<UiDungeon_Strategy>();
    for (const int won : {2, 3}) { // only the third stage opens it
        // WinStages only appends, so the list is emptied to hold just the stages of this round.
        ServerData::Current().MapData.l_maps.clear();
        WinStages(ServerData::Current(), won);
        // Hiding and showing again makes the panel take in the changed save.
        panel->Hide();
        panel->Show();
        Loop::Step();
        Tap(*panel->object->FindBelow("btFight"));
        // With two stages the touch leaves him in the lobby, with three it leads away; both sides
        // of the comparison change together.
        EXPECT_EQ(SceneManager::Current() == eSceneType::Lobby, won < 3);
    }
    WaitForScene(eSceneType::InGame);
    const auto isShown = [](std::string_view name) { return World::SceneRoot().FindBelow(name)->ActiveInHierarchy(); };
    WaitFor([&] { return isShown("oBattle"); }); // somebody is there to be fought
    Tap(*World::SceneRoot().FindBelow("oSave"));
    WaitForAnswer();
    EXPECT_EQ(Toast(), Lan::Get("Str_Save_Success"));
    EXPECT_EQ(MapData::info().arena.l_atk.size(), 1u);

    // Leaving by his own will goes straight home, without the popup a won record shows.
    GameManager::GameEnd(EndResult::UserExit);
    WaitForScene(eSceneType::Lobby);
    EXPECT_FALSE(IsOpen(Popup_GameResult));
}

// Three won stages open the arena, so the refusal can only come from the hero he has equipped.
TEST_F(Modes, WhoMayNotEnterTheArenaIsOfferedAnotherHero)
{
    EnterLobby([](ServerData& save) {
        WinStages(save, 3);
        // He has to own the hero before he can equip it below.
        save.HeroData.AddHero(UnitType::Hero_201, 1);
    });
    LocalSaving::GetEquipped().EquipHero(UnitType::Hero_201);
    auto* panel = Instantiate("ModeStrategy", PageManager::GetPage(PageType::Game)->object)->Get<UiDungeon_Strategy>();
    panel->Show();
    Loop::Step();
    Tap(*panel->object->FindBelow("btFight"));
    ASSERT_TRUE(IsOpen(Popup_Common));
    Tap(Popup_Common, "btYes");
    EXPECT_TRUE(IsOpen(Popup_SelectHero));
}

// Takes the parameter interface alone and not TestWithParam, since Modes already is a test and a
// second such base would clash.
class ModesIn : public Modes, public testing::WithParamInterface<SystemLanguage>
{
};

TEST_P(ModesIn, TextsHaveRoom)
{
    // With GALLERY set, a screen of 1080 by 1920 is opened for the run.
    if (std::getenv("GALLERY"))
        Screen::Open(1080, 1920, false);
    // The language is set before the lobby is entered, so that its texts are made in it from the
    // start.
    LocalSaving::GetOption().lan = GetParam();
    EnterLobby([](ServerData& save) { WinStages(save, 20); });
    ExpectReadable("Page_Game", GetParam(), PageManager::GetPage(PageType::Game)->object);
    for (const int tab : {kStages, kRecords, kEscape}) {
        OpenModes(tab);
        ExpectReadable("Popup_Dungeon_" + std::to_string(tab), GetParam());
        PopUpManager::HideAll();
    }
    Screen::Close();
}

// The last argument names each run after its language instead of a number.
INSTANTIATE_TEST_SUITE_P(Languages, ModesIn,
                         testing::Values(SystemLanguage::Korean, SystemLanguage::English, SystemLanguage::Japanese),
                         [](const auto& language) { return std::string(SystemLanguageName(language.param)); });

// The time is rounded up to whole hours below a day and to whole days from there on, and left out
// beyond three days.
TEST(GamePage, TellsTheTimeLeftOnceItIsUrgent)
{
    Templates::Define("SideButtonForTest",
                      R"(<Use template="SideButton" icon="OutGameUI/Icon_Gift" caption="Str_Guild"/>)");
    Object& button = *Instantiate("SideButtonForTest");
    // Reads the first label below the button, which holds the time. The caption is in another one,
    // called note.
    const auto note = [&button](double hours) {
        Page_Game::SetDaysLeft(&button, TimeSpan::FromHours(hours));
        return button.GetBelow<Label>()->text;
    };
    EXPECT_EQ(note(0.5), Format(Lan::Get("Str_HoursLeft"), 1));
    EXPECT_EQ(note(23.5), Format(Lan::Get("Str_HoursLeft"), 24));
    // 23.5 hours still read as 24 hours, while exactly 24 read as one day; 2.1 days are rounded up
    // to 3.
    EXPECT_EQ(note(24), Format(Lan::Get("Str_DaysLeft"), 1));
    EXPECT_EQ(note(2.1 * 24), Format(Lan::Get("Str_DaysLeft"), 3));
    // Barely more than three days already gives an empty text, not four days.
    EXPECT_EQ(note(3 * 24 + 0.01), "");
    EXPECT_EQ(button.FindBelow("note")->Get<Label>()->text, Lan::Get("Str_Guild"));
    // The button was made without a fixture, so the test removes it itself.
    Destroy(&button);
}

} // namespace
