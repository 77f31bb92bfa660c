// Two players before their match: one with his finger, the other only as messages that his game would send.
#include "battle/game/game_manager.h"
#include "core/local/local_saving.h"
#include "core/readable.h"
#include "lobby/lobby_player.h"
#include "lobby/match/ui_selection_menu.h"
#include "lobby/modes/battle_entry.h"
#include "lobby/start/loadout.h"
#include "rules/items/item_helper.h"
#include "rules/maps/map_locks.h"
#include "rules/save/server_data.h"
#include "rules/units/unit_helper.h"
#include "session/backend/orvane_config.h"
#include "session/match/fusion_manager.h"
#include "session/match/fusion_network.h"
#include "session/match/match_making.h"

namespace {

// Phases are numbered from 0, so kPicks serves both as their count and as the end of the loops
// that cast an int back to PickPhase.
constexpr int kMe = 1, kPartner = 2, kPicks = static_cast<int>(PickPhase::Max);

// Fills the first count phases in order, all with the same card index. Picks(kPartner, 3) gives
// phases 0, 1 and 2 with index 0; a count of 0 leaves the list empty.
PickInfo Picks(int player, int count, int idx = 0)
{
    PickInfo picks{player, {}};
    for (int phase = 0; phase < count; ++phase)
        picks.l.push_back({static_cast<PickPhase>(phase), player, idx});
    return picks;
}

// EnterLobby comes first, then Meet, which starts the match and brings the partner in. After that
// Tap and PartnerPicks supply the choices of the two sides. The player acts through clicks on the
// screen, while the partner's messages are handed straight to his FusionNetwork, so no clock
// limits him.
class Picking : public LobbyPlayer
{
protected:
    // Hides the base method and calls it with a save in which the Normal stage that opens Multi is
    // won. Passing 0 tickets makes a player who can't pay for the match.
    void EnterLobby(int tickets = 80)
    {
        LobbyPlayer::EnterLobby([tickets](ServerData& save) {
            MapData::Map& won = save.MapData.l_maps.emplace_back();
            won.id = MapHelper::GetMapID(MapType::Normal, MapLocks::GetOpeningStage(MapType::Multi));
            won.w = 1;
            save.CostData.SetReward({.t = RewardType::Ticket, .c = tickets});
        });
    }
    // Begins a match in a session of one, with a partner who exists only in this game's data.
    void Meet(std::string partner = "Ann")
    {
        // An empty object takes the place of the battle scene, so WaitForBattle can recognise it
        // by name without a whole battle being built.
        Templates::Define("11.PvE", "<Object/>");
        MatchMaking::instance().StartGame(GameMode::Single, 1, {}, FusionManager::kMulti);
        // The partner is a copy of the player's own info under another id and name, so his offers
        // are complete without being listed here.
        FusionPlayerInfo info = FusionNetwork::GetMyInfo();
        info.id = kPartner;
        info.n = std::move(partner);
        Partner().Receive("seed", 7);
        Partner().Receive("Info", SimpleJson::Write(info));
        WaitFor([] { return Scene::Current() == SceneManager::GetSceneName(eSceneType::Loading_PvP); });
        Loop::Step();
    }
    // The first call spawns the partner and later ones find him again, so messages can follow one
    // another. He is spawned on MatchMaking's object, which has to exist by then.
    static FusionNetwork& Partner()
    {
        FusionNetwork* partner = FusionManager::Find(kPartner);
        return partner ? *partner : FusionNetwork::Spawn(*MatchMaking::instance().object, {kPartner});
    }
    // All choices arrive in one message, however far the player himself has come.
    static void PartnerPicks(int count) { Partner().Receive("pick", SimpleJson::Write(Picks(kPartner, count))); }

    // The result is dereferenced unchecked, so the name must exist in the scene that stands at the
    // moment.
    static Object& OnScreen(std::string_view name) { return *World::SceneRoot().FindBelow(name); }
    static std::string Text(std::string_view name) { return OnScreen(name).Get<Label>()->text; }
    static const Object& Card(int idx) { return *OnScreen("l_pvpSelects").Children()[static_cast<size_t>(idx)]; }
    // Clicks at the card's place on the screen instead of calling its handler, then gives the game
    // 20 frames to react.
    static void Tap(const Object& card) // without waiting first, since his time runs
    {
        Player::Click(card.Get<RectTransform>()->WorldBounds().Center());
        for (int i = 0; i < 20; ++i)
            Loop::Step();
    }
    static bool IsOnTheWayHome() { return SceneManager::Current() == eSceneType::Lobby; } // the lobby loads meanwhile
    static int Chosen() { return static_cast<int>(FusionManager::GetPickInfo(kMe).l.size()); }
    static void WaitForBattle()
    {
        WaitFor([] { return Scene::Current() == "11.PvE"; });
    }
};

TEST_F(Picking, EachTapIsOneChoice)
{
    EnterLobby();
    Meet();
    EXPECT_EQ(Text("tSelection"), Lan::Get("Str_Select_Hero"));
    // Even phases take card 0 and odd ones card 1, while the late tap goes to the other card. A
    // late tap that counted would show up either as one choice too many or as a wrong index in the
    // check after the loop.
    for (int phase = 0; phase < kPicks; ++phase) {
        Tap(Card(phase % 2));
        Tap(Card(1 - phase % 2)); // too late
        WaitFor([&] { return Chosen() > phase; });
        EXPECT_EQ(Chosen(), phase + 1);
    }
    const PickInfo picks = FusionManager::GetPickInfo(kMe);
    for (int phase = 0; phase < kPicks; ++phase)
        EXPECT_EQ(picks.GetPick(static_cast<PickPhase>(phase)), phase % 2) << phase;
    EXPECT_EQ(Text("tSelection"), Lan::Get("Str_WaitingOther"));
    EXPECT_EQ(Text("tTimer"), "");
    EXPECT_FALSE(Card(0).ActiveInHierarchy());
    // The first Escape brings up the question whether to leave. The second must not end the match,
    // which goes on to its battle below.
    Player::Strike(Key::Escape);
    EXPECT_EQ(In(PopUpState::Popup_Common, "text").Get<Label>()->text, Lan::Get("Str_ExitPickPhase"));
    Player::Strike(Key::Escape);

    // Copied before the partner's choices end the picking, so the comparison with the loadout does
    // not depend on match data that the battle may change.
    const FusionPlayerInfo mine = *FusionManager::GetPlayerInfo(kMe);
    PartnerPicks(kPicks);
    WaitForBattle();
    const OutGameData& loadout = GameManager::outData();
    EXPECT_EQ(loadout.mapType(), MapType::Multi);
    EXPECT_EQ(loadout._hero.t, mine.h[0].t);
    // The expected indexes follow the parity of the phases: card 0 for the hero, 1 for the first
    // item, 0 for the second and 1 for Tower_1. Six towers give six units as long as none repeats.
    ASSERT_EQ(loadout.l_items.size(), 2u);
    EXPECT_EQ(loadout.l_items[0].t, mine.i[1]);
    EXPECT_EQ(loadout.l_items[1].t, mine.i2[0]);
    ASSERT_EQ(loadout.e_units.size(), 6u);
    EXPECT_EQ(loadout.e_units[0], mine.GetTower(PickPhase::Tower_1, 1).t);
    EXPECT_EQ(ServerData::Current().GameStartMapId, loadout.mapId) << "the service has given leave";
}

TEST_F(Picking, TheClockChoosesForWhoDoesNot)
{
    EnterLobby();
    Meet();
    PartnerPicks(kPicks); // the partner was fast
    // A card that still shows that it was chosen when the time is up is the choice, once.
    constexpr int kTapped = 4;
    // The tap comes 40 frames after the timer reads 0 and must still decide the phase. Exactly
    // phase + 1 choices may exist afterwards, so the clock must not add one of its own to the
    // tapped one.
    for (int phase = 0; phase < kTapped; ++phase) {
        WaitFor([] { return Text("tTimer") == "0"; });
        for (int i = 0; i < 40; ++i)
            Loop::Step();
        Tap(Card(phase % 2));
        EXPECT_EQ(Chosen(), phase + 1);
        EXPECT_EQ(FusionManager::GetPickInfo(kMe).l.back().idx, phase % 2);
        Loop::Step();
    }
    // From here on nobody taps, so the clock has to make the remaining choices. The limit allows
    // 12 of scene time for each of them and 1 more for the whole.
    constexpr double kLongest = (kPicks - kTapped) * 12 + 1;
    const double start = Time::SceneTime();
    WaitFor([] { return Chosen() == kPicks; });
    EXPECT_LT(Time::SceneTime() - start, kLongest);
    WaitForBattle();
}

TEST_F(Picking, WhoIsLeftAloneGoesHome)
{
    EnterLobby();
    const std::pair<std::function<void()>, const char*> cases[] = {
        {[] { MatchMaking::GetRunner()->OnPlayerLeft({kPartner}); }, "Str_OtherPlayerLeft"},
        {[] { MatchMaking::GetRunner()->OnShutdown(ShutdownReason::ServiceTimeout); }, "Str_MatchFail_Disconnected"}};
    // Both losses happen in one lobby session, so the second round also shows that a new match can
    // begin after a broken one.
    for (const auto& [loss, message] : cases) {
        Meet();
        PartnerPicks(3);
        Tap(Card(0));
        WaitFor([] { return Chosen() > 0; });
        loss();
        // Waits just for the start of the way home, because the toast must be visible while the
        // lobby still loads. The match state and the save are checked once the lobby stands.
        WaitFor(IsOnTheWayHome);
        EXPECT_EQ(Toast(), Lan::Get(message));
        EXPECT_TRUE(ToastManager::instance().object->GetBelow<Label>()->object->ActiveInHierarchy()) << message;
        WaitFor([] { return Scene::Current() == SceneManager::GetSceneName(eSceneType::Lobby); });
        EXPECT_FALSE(MatchMaking::IsMatching());
        EXPECT_EQ(ServerData::Current().GameStartTicks, 0) << "he has paid for nothing";
    }
}

TEST_F(Picking, WhoClosesTheWindowIsToldWhomItCosts)
{
    EnterLobby();
    EXPECT_FALSE(Screen::asksBeforeClosing()) << "the lobby keeps everything";
    Meet();
    // A true answer has a side effect: it also opens the popup whose text is checked next.
    EXPECT_TRUE(Screen::asksBeforeClosing());
    EXPECT_EQ(In(PopUpState::Popup_Common, "text").Get<Label>()->text, Lan::Get("Str_ExitPickPhase"));
    MatchMaking::GetRunner()->OnPlayerLeft({kPartner});
    EXPECT_FALSE(Screen::asksBeforeClosing()) << "nobody waits for him any more";
}

TEST_F(Picking, ATapMeantForACardDoesNotReachTheLobby)
{
    EnterLobby();
    const std::function<void()> losses[] = {
        [] { MatchMaking::GetRunner()->OnPlayerLeft({kPartner}); },
        [] { MatchMaking::GetRunner()->OnShutdown(ShutdownReason::ServiceTimeout); }};
    for (const auto& lose : losses) {
        Meet();
        lose();
        // No frame runs between the loss and the tap. The picking scene must still be current
        // after Tap's 20 frames, so that the finger meets no button of the lobby.
        Tap(Card(0));
        EXPECT_EQ(SceneManager::Current(), eSceneType::Loading_PvP);
        WaitFor([] { return Scene::Current() == SceneManager::GetSceneName(eSceneType::Lobby); });
    }
}

TEST_F(Picking, WhoFindsNobodyHereGoesHomeForNothing)
{
    EnterLobby();
    MatchMaking::instance().StartGame(GameMode::Single, 1, {}, FusionManager::kMulti);
    // He starts in the lobby, so without this wait the next one could be satisfied before the
    // match has even begun.
    WaitFor([] { return SceneManager::Current() == eSceneType::Loading_PvP; });
    WaitFor([] { return Scene::Current() == SceneManager::GetSceneName(eSceneType::Lobby); });
    EXPECT_EQ(Toast(), Lan::Get("Str_OtherPlayerLeft"));
    EXPECT_EQ(ServerData::Current().GameStartTicks, 0);
}

TEST_F(Picking, WhoPlaysAMatchOfTwoAloneGoesStraightIntoBattle)
{
    EnterLobby();
    // Differs from the test before only in the session size: with MatchRules::kPlayers nobody else
    // is awaited and no card is tapped.
    MatchMaking::instance().StartGame(GameMode::Single, MatchRules::kPlayers, {}, FusionManager::kMulti);
    WaitForBattle();
    for (int i = 0; i < 10; ++i)
        Loop::Step();
    EXPECT_EQ(GameManager::Indata().state, GameState::Battle);
}

TEST_F(Picking, TheBattleWaitsForLeaveToBegin)
{
    EnterLobby();
    Database busy(folder / "service.db");
    // Takes SQLite's write lock on a second connection, so the service can't write until the
    // COMMIT. This happens after EnterLobby, so that only the match runs into it.
    busy.Execute("BEGIN IMMEDIATE");
    Meet();
    PartnerPicks(kPicks);
    for (int phase = 0; phase < kPicks; ++phase) {
        Tap(Card(1));
        for (int i = 0; i < 100; ++i)
            Loop::Step();
    }
    // All phases were tapped, yet one choice is missing: the last is held back until the service
    // can answer. After the COMMIT the match must go on without another tap.
    EXPECT_EQ(Chosen(), kPicks - 1);
    busy.Execute("COMMIT");
    WaitForBattle();
    EXPECT_EQ(FusionManager::GetPickInfo(kMe).GetPick(PickPhase::Item_2), 1);
    EXPECT_NE(ServerData::Current().GameStartTicks, 0);
}

TEST_F(Picking, ALineThatBreaksForAMomentEndsNoMatch)
{
    EnterLobby();
    Meet();
    PartnerPicks(kPicks);
    std::string& address = OrvaneConfig::Instance().ServerDomainLocal;
    const std::string there = std::exchange(address, "http://127.0.0.1:1");
    // Breaks the line when one choice is left, the point at which the match waits for its leave.
    // Since address refers to the configuration itself, the change takes effect there and has to
    // be put back before the battle can begin.
    WaitFor([] { return Chosen() == kPicks - 1; });
    constexpr int kBroken = 300; // frames
    for (int i = 0; i < kBroken; ++i)
        Loop::Step();
    address = there;
    WaitForBattle();
}

TEST_F(Picking, WhoHasPaidForNoBattleKeepsHisEntry)
{
    EnterLobby();
    Meet();
    // Nobody taps, so the clock carries the picking to the point where the service records the
    // start. The entry in LocalSaving is awaited separately, since it must exist before the
    // partner leaves. A ticket price of 0 then shows that the next try on this map is already
    // paid.
    WaitFor([] { return ServerData::Current().GameStartTicks != 0; });
    const int map = ServerData::Current().GameStartMapId;
    WaitFor([map] { return LocalSaving::GetEtc().HasEntry(map); });
    MatchMaking::GetRunner()->OnPlayerLeft({kPartner});
    WaitFor([] { return Scene::Current() == SceneManager::GetSceneName(eSceneType::Lobby); });
    EXPECT_EQ(BattleEntry::GetTicket(map), 0);
}

TEST_F(Picking, WhoMayNotBeginLeaves)
{
    EnterLobby(0);
    Meet();
    WaitFor([] { return Scene::Current() == SceneManager::GetSceneName(eSceneType::Lobby); });
    EXPECT_TRUE(IsMissing({.t = RewardType::Ticket}));
}

TEST_F(Picking, WhoIsExpelledWhileHeChoosesIsToldSo)
{
    EnterLobby();
    Meet();
    // The match starts as kMulti and becomes a guild room only after Meet, so the player meets the
    // guild's refusal in the middle of picking and not at the door.
    FusionManager::roomType = FusionManager::kGuild;
    WaitFor([] { return Scene::Current() == SceneManager::GetSceneName(eSceneType::Lobby); });
    EXPECT_EQ(Toast(), Lan::Get("Str_GuildMemberNoMore"));
}

TEST(MatchLoadout, AUnitChosenTwiceComesOnceAtItsHigherLevel)
{
    constexpr auto kTwice = static_cast<UnitType>(201), kOther = static_cast<UnitType>(203);
    // UnitData::info() is shared by the whole process. It is emptied so that the levels can come
    // from the offers alone, and restored at the end for the tests that follow.
    const UnitData before = std::exchange(UnitData::info(), {});
    FusionPlayerInfo offers;
    offers.h = {{UnitType::Hero_101, 4, 0}, {UnitType::Hero_102, 5, 0}};
    offers.i = {ItemType::Axe, ItemType::Bow};
    offers.i2 = {ItemType::Sub_Basic, ItemType::Sub_Basic};
    // Puts two entries per tower phase into one flat list, with kTwice second, so index 1 picks it
    // six times. Its level equals the phase number except for 9 in phase 3. That is not the last
    // tower phase, so keeping the last level instead of the highest would fail.
    for (int phase = static_cast<int>(PickPhase::Tower_1); phase <= static_cast<int>(PickPhase::Tower_6); ++phase)
        for (const UnitType unit : {kOther, kTwice})
            offers.t.push_back({unit, phase == 3 ? 9 : phase, static_cast<PickPhase>(phase)});
    const OutGameData loadout = MakeLoadout(MapHelper::GetMapID(MapType::Multi), offers, Picks(kMe, kPicks, 1));
    EXPECT_EQ(loadout.e_units, std::vector{kTwice});
    EXPECT_EQ(loadout.GetUnitLv(kTwice), 9);
    EXPECT_EQ(loadout._hero.l, 5);
    UnitData::info() = before;
}

class PickingIn : public Picking, public testing::WithParamInterface<SystemLanguage>
{
};

// Checks the layout with a partner name of twenty wide letters and with offers put directly into
// the cards, beyond the few that a match would deal.
TEST_P(PickingIn, WhateverIsOfferedHasRoom)
{
    if (std::getenv("GALLERY"))
        Screen::Open(1080, 1920, false);
    EnterLobby();
    // Set before Meet, so that the picking scene is built in this language.
    LocalSaving::GetOption().lan = GetParam();
    Meet("WWWWWWWWWWWWWWWWWWWW");
    PartnerPicks(kPicks);
    // Shows the offer on both cards at once and runs a frame before anything is measured, so that
    // the new texts are laid out.
    const auto show = [](auto offer) {
        for (int idx : {0, 1})
            Card(idx).Get<UiPvPSelect>()->SetUi(offer);
        Loop::Step();
        EXPECT_FALSE(Text("tExplain").empty()) << static_cast<int>(offer);
        ExpectReadable("Picking_" + std::to_string(static_cast<int>(offer)), GetParam(), &World::SceneRoot());
    };
    for (const UnitSort sort : {UnitSort::Hero, UnitSort::Unit})
        for (const UnitType unit : UnitHelper::GetAllUnitsBySort(sort, true))
            show(unit);
    for (const ItemSort sort : {ItemSort::MainWeapon, ItemSort::SubWeapon})
        for (const ItemType item :
             ItemHelper::GetAllItems([sort](ItemType type) { return ItemHelper::GetItemSort(type) == sort; }))
            show(item);
    Screen::Close();
}

// GoogleTest puts the returned name into the test's name, so it must be unique and made of
// letters, digits or underscores.
INSTANTIATE_TEST_SUITE_P(Languages, PickingIn,
                         testing::Values(SystemLanguage::Korean, SystemLanguage::English, SystemLanguage::Japanese),
                         [](const auto& language) { return std::string(SystemLanguageName(language.param)); });

} // namespace
