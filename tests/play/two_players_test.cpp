// The runs for two without a session: what the partner tells is raised as if it had arrived.
#include "battle/objects/map_obj_manager.h"
#include "core/events/event_manager.h"
#include "core/popups/toast_manager.h"
#include "engine/text/label.h"
#include "engine/widgets/text_input.h"
#include "hud/ui_buff_manager.h"
#include "modes/kelmir/two_players/kelmir_two_players.h"
#include "play/runs.h"
#include "rules/stats/stat_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"
#include "session/match/fusion_manager.h"
#include "session/match/fusion_network.h"
#include "session/match/match_making.h"

namespace {

// Plays the runs for two with one real player and a pretended partner. Hear raises a message on
// the event bus with the partner as its sender; Told listens on the same bus and gathers what this
// player says himself. Tests that need the partner's name, heroes or units call Meet before the
// battle begins. The effects are read from the shared progress, the record, the stats and the
// screen. The Match tests load the battle's scene as a match does and check that it ends once for
// both.
constexpr int kMulti = 301, kGuildDungeon = 302;
constexpr int kPartner = 2;
using ChatType = RpcChat::ChatType;
using RoomChange = RcpRoomChangedType;

// Takes the text as it is, so that broken messages can be raised too.
void Hear(RPCType type, const std::string& text)
{
    EventManager::Invoke_Event(UEventType::RPC, type, text, kPartner);
}
template <class Record>
void Hear(RPCType type, const Record& record)
{
    Hear(type, SimpleJson::Write(record));
}
void HearRoom(int id, RoomChange change)
{
    Hear(RPCType::RoomDataChanged, RpcRoomDataChanged{id, change});
}

// What this player tells.
struct Told
{
    // The bus holds a pointer to this object, so it must be taken off again before the object
    // goes. Gathering starts here: what was told earlier is not in the list.
    Told() { EventManager::Add_Event(UEventType::RPC, this, &Told::Take); }
    ~Told() { EventManager::Remove_Event(UEventType::RPC, this, &Told::Take); }
    void Take(RPCType type, const std::string& json, int sender)
    {
        // Messages from Hear come over the same event and would otherwise look like this player's
        // own.
        if (sender != kPartner)
            calls.emplace_back(type, json);
    }
    // Returns the messages of one type in the order they were told. One that cannot be read makes
    // value() throw, which fails the test.
    template <class Record>
    std::vector<Record> Get(RPCType type) const
    {
        std::vector<Record> records;
        for (const auto& [told, text] : calls)
            if (told == type)
                records.push_back(ReadMatch<Record>(text).value());
        return records;
    }

    std::vector<std::pair<RPCType, std::string>> calls;
};

class TwoPlayers : public Runs
{
protected:
    // The match data is shared by all tests; without the reset the next one would still find this
    // partner.
    ~TwoPlayers() override { FusionManager::ResetMatchData(); }

    static void Meet() // the partner, before the battle begins
    {
        FusionPlayerInfo info;
        info.id = kPartner;
        info.n = "벗";
        info.h = {{UnitType{103}, 5, 0}, {UnitType{104}, 5, 0}};
        info.i = {ItemType{111}, ItemType{121}};
        info.i2 = {ItemType{201}, ItemType{202}};
        // The same two units for each of the six phases, twelve entries in all.
        for (int phase = 1; phase <= 6; ++phase)
            for (const int unit : {231, 232})
                info.t.push_back({static_cast<UnitType>(unit), 1, static_cast<PickPhase>(phase)});
        FusionNetwork& partner = FusionNetwork::Spawn(World::PersistentRoot(), {kPartner});
        // Handed over as if they had come from the network, the profile as the same JSON a real
        // partner would send.
        partner.Receive("seed", 5);
        partner.Receive("Info", SimpleJson::Write(info));
    }
    static int64_t GetRecord() { return MapManager::GetMapRecord(EndResult::DefeatByOther); }
    static std::string Latest() { return Find("tPreviewChat").Get<Label>()->text; }

    // The hero stays where he is put.
    void PlayByHand(int map = kMulti)
    {
        Play(map);
        LocalSaving::GetOption().autoKelmir = false;
        LocalSaving::GetOption().SetHeroSelf(true);
        // A won room has its doors open, and Door needs one.
        ASSERT_NO_FATAL_FAILURE(WinRoom());
    }
    // Call it in an open room: front() needs at least one open door. It is looked up anew each
    // time, so after a move it is a door of the new room.
    static Kelmir& Door() { return *Kelmir_Complexity::instance->GetKelmirOpens().front(); }
    static int Behind(const Kelmir& door) { return Progress().NextRoom(door.dir).id; }
    static int Elsewhere() // where neither of the two is
    {
        const KelmirWorldData& run = Progress();
        // Needs a third room in the run: without one the search ends at end(), which may not be
        // read.
        return std::ranges::find_if(
                   *run.data,
                   [&](const Room& room) { return room.id != run.roomID && room.id != run.otherPlayerRoomID; })
            ->id;
    }
};

// ---- Rooms

TEST_F(TwoPlayers, EachClearedRoomMakesAllLaterOnesHarder)
{
    Play(kMulti);
    EXPECT_EQ(Progress().currentRoom()->roomType, RoomType::Start);
    EXPECT_EQ(Progress().Find(Progress().otherPlayerRoomID)->roomType, RoomType::Start_2);
    // Each cleared room multiplies by a factor that is itself 0.1 higher: 1.2, then 1.56, then
    // 2.184. The first value already holds in the starting room.
    const float expected[] = {1.2f, 1.2f * 1.3f, 1.2f * 1.3f * 1.4f};
    for (int cleared = 0; cleared < 3; ++cleared) {
        EXPECT_NEAR(GetStrength(), expected[cleared], 1e-3f);
        ASSERT_NO_FATAL_FAILURE(WinRoom());
        EXPECT_EQ(GetRecord(), cleared + 1);
        ASSERT_NO_FATAL_FAILURE(WalkOn());
        EXPECT_EQ(GameManager::GetResult(EndResult::DefeatByOther).wave, WaveManager::finalWave);
    }
}

TEST_F(TwoPlayers, ABurdenEndsWithItsRoom)
{
    PlayByHand();
    const int next = Behind(Door());
    for (Room& room : *Progress().data)
        room.mapBuff = room.id == next;
    // The first door leads into the burdened room, the second, taken after its win, into one
    // without a burden, where the stat must be gone.
    for (const bool isBurdened : {true, false}) {
        EventManager::Invoke_Event(UEventType::KelmirEnter, Door().dir);
        EXPECT_EQ(StatManager::IsStat(StatType::Curse_Hero_Atk_To_Monster_Down, Team::A), isBurdened);
        ASSERT_NO_FATAL_FAILURE(WinRoom());
    }
}

TEST_F(TwoPlayers, ARoomTellsOfItsBurdenAndItsCurseTogether)
{
    PlayByHand();
    // A reference into the run's own data, so these changes are in place when the door is entered.
    Room& next = *std::ranges::find(*Progress().data, Behind(Door()), &Room::id);
    next.roomType = RoomType::Red;
    next.curse = 2;
    next.mapBuff = 1;
    EventManager::Invoke_Event(UEventType::KelmirEnter, Door().dir);
    const std::string& told = ToastManager::instance().object->GetBelow<Label>()->text;
    const Stat burden = StatManager::GetStats(StatType::Curse_Hero_Atk_To_Monster_Down, Team::A).front();
    // Both explanations must stand in the same toast: a second one that replaced the first would
    // lose one of them.
    for (const std::string& text : {StatHelper::GetStatExplain(burden), Lan::Get("Str_Curse_2")})
        EXPECT_NE(told.find(text), std::string::npos) << told;
}

TEST_F(TwoPlayers, WhatThePartnerClearsIsClearForBothAndIsToldAgainWhenEntered)
{
    PlayByHand();
    const int next = Behind(Door());
    constexpr int kNowhere = 999;
    // The same room twice and one that does not exist. Together with the room won by hand the
    // record is 1 + 1 = 2: neither the repetition nor the unknown room counts.
    for (const int room : {next, next, kNowhere})
        HearRoom(room, RoomChange::Clear);
    EXPECT_EQ(GetRecord(), 2);

    // Made after the messages above, so it gathers just what entering the room tells.
    const Told told;
    EventManager::Invoke_Event(UEventType::KelmirEnter, Door().dir);
    EXPECT_TRUE(IsOpenRoom());
    const auto rooms = told.Get<RpcRoomDataChanged>(RPCType::RoomDataChanged);
    ASSERT_EQ(rooms.size(), 2);
    // The order matters: first that he moved, then that the room is clear.
    EXPECT_EQ(std::pair(rooms[0].id, rooms[0].type), std::pair(next, RoomChange::Move));
    EXPECT_EQ(std::pair(rooms[1].id, rooms[1].type), std::pair(next, RoomChange::Clear));
    EXPECT_EQ(GetRecord(), 2);
}

TEST_F(TwoPlayers, ADoorToThePartnerLetsNobodyInUntilHeHasLeft)
{
    PlayByHand();
    const int here = Progress().roomID, next = Behind(Door());
    HearRoom(next, RoomChange::Move);
    // Put into the doorway while the partner is behind it. Three seconds change nothing, though
    // the door is open.
    UnitManager::GetHero()->Teleport(Door().object->Position());
    Run(3);
    EXPECT_EQ(Progress().roomID, here);
    constexpr int kNowhere = 999;
    // A move to an unknown room is passed over, or the door would take the partner for gone.
    HearRoom(kNowhere, RoomChange::Move);
    EXPECT_EQ(Progress().otherPlayerRoomID, next);

    // Now he really leaves. The hero is not moved again: the door must let in somebody who already
    // stands in it.
    HearRoom(Elsewhere(), RoomChange::Move);
    Run(2);
    EXPECT_EQ(Progress().roomID, next);
}

// ---- Talk

TEST_F(TwoPlayers, ATypedLineIsShownOnceAndAnnouncementsOnlyToThePartner)
{
    Play(kMulti);
    const std::string before = Latest();
    auto& input = *Find("uiChatManager").FindBelow("input")->Get<TextInput>();
    const auto lines = [] { return Find("uiChatManager").FindBelow("content")->Children().size(); };
    const size_t shown = lines();

    // A card of his own is news for the partner, not for himself, so no line appears here.
    EventManager::Invoke_Event(UEventType::BuffAdded, Buff_Select(BuffType::All_Unit_Atk, {}));
    EXPECT_EQ(lines(), shown);
    input.Set("안녕 <b>벗</b>");
    // Does what the enter key would do. The line appears once and the field is empty for the next
    // one.
    CallOperation(*input.object, "OnSubmit");
    EXPECT_EQ(lines(), shown + 1);
    EXPECT_NE(Latest().find("안녕 <b>벗</b>"), std::string::npos); // as it was typed
    EXPECT_EQ(input.Text(), "");

    Hear(RPCType::Chat, RpcChat{ChatType::AddUnit, "새 카드"});
    EXPECT_EQ(lines(), shown + 2);
    // An empty text, one that breaks off and one with an unknown type: none adds a line. They are
    // wrapped in std::string because a bare pointer would fit the template better and be written
    // as JSON first.
    for (const char* broken : {"", "{", R"({"type":9,"msg":"x"})"})
        Hear(RPCType::Chat, std::string(broken));
    EXPECT_EQ(lines(), shown + 2);
}

TEST_F(TwoPlayers, WhoReadsTheLatestLineSeesTheNextOne)
{
    Play(kMulti);
    Tap(Find("open"));
    Object& list = *Find("oChat").FindBelow("list");
    // Enough lines to overflow the list. The check comes after each of them, so the list has to
    // follow every time and not just at the end.
    for (int i = 0; i < 20; ++i) {
        Hear(RPCType::Chat, RpcChat{ChatType::User, "안녕"});
        Run(0.1f);
        const Object& latest = *list.FindBelow("content")->Children().back();
        ASSERT_TRUE(list.Get<RectTransform>()->WorldBounds().Contains(CenterOf(latest))) << i;
    }
}

TEST_F(TwoPlayers, NoLineCanBeTypedThatIsTooLongToSend)
{
    Play(kMulti);
    auto& input = *Find("uiChatManager").FindBelow("input")->Get<TextInput>();
    Tap(Find("open"));
    Tap(*input.object);
    // Each of these letters takes three bytes in UTF-8, so 900 bytes are typed.
    for (int i = 0; i < 300; ++i)
        Input::Send({.kind = InputEvent::Kind::Text, .text = "가"});
    Run(0.1f);
    const Told told;
    CallOperation(*input.object, "OnSubmit");
    const auto said = told.Get<RpcChat>(RPCType::Chat);
    ASSERT_EQ(said.size(), 1);
    // size() counts bytes: the field may cut the line, but more than 400 bytes of it, at least 134
    // letters, must get through as a single message.
    EXPECT_GT(said[0].msg.size(), 400);
}

// ---- Offers

Buff_Select Offer(BuffType type, int unit = 0, int etc = 0)
{
    // All offers made here carry 20 more attack for the hero, which is what the tests count with.
    Buff_Select offer(type, static_cast<UnitType>(unit));
    offer.etc = etc;
    offer.extraStatType = StatType::InGame_Hero_Atk;
    offer.extraValues = {20};
    return offer;
}

TEST_F(TwoPlayers, ASentOfferStrengthensTheSender)
{
    Play(kMulti);
    const Told told;
    const auto attack = [] { return StatManager::GetStatValue(StatType::InGame_Hero_Atk, Team::A); };
    const float before = attack();
    EventManager::Invoke_Event(UEventType::BuffSend, Offer(BuffType::Unit_Add, 231, 1));
    EventManager::Invoke_Event(UEventType::BuffSend, Offer(BuffType::Unit_Add, 231, 1));
    // Each of the two sent offers gives the sender its 20, so 40 in all.
    EXPECT_FLOAT_EQ(attack(), before + 40);
    const auto sent = told.Get<RpcSendUnit>(RPCType::SendBuff);
    ASSERT_EQ(sent.size(), 2);
    // The message carries the sum so far and not the last step: the second one says 40 attack and
    // no health.
    EXPECT_EQ(std::pair(sent[1].a, sent[1].h), std::pair(40.f, 0.f));
}

TEST_F(TwoPlayers, WhoTapsOnAtAnOfferLeavesThoseThatFollowUnanswered)
{
    Play(kMulti);
    // Offers must wait for a tap here instead of being answered by themselves.
    LocalSaving::GetOption().autoBuff = false;
    const Heard taken(UEventType::BuffAdded), sent(UEventType::BuffSend);
    for (const char* button : {"card", "oSend"}) {
        BuffManager::AddBuff(4, "more", false);
        Run(1.1f);
        // Taken and sent are added up, so the same check serves both buttons.
        const int before = taken.count + sent.count;
        // Four taps, 0.35 seconds apart, as from somebody who does not stop tapping. The first
        // answers the open offer; the other three may not reach those behind it.
        for (int i = 0; i < 4; ++i) {
            Tap(*In(PopUpState::Popup_Buff, "row2").FindBelow(button));
            Run(0.35f);
        }
        EXPECT_EQ(taken.count + sent.count, before + 1) << button;
    }
}

TEST_F(TwoPlayers, AReceivedOfferIsTakenUnlessItCannotBe)
{
    Play(kMulti);
    const auto cards = [] {
        return std::ranges::count(UnitManager::GetMyCards(), UnitType{231}, [](const auto& card) { return card->t; });
    };
    const auto before = cards();
    const Heard taken(UEventType::BuffAdded);
    const auto hear = [](const Buff_Select& offer) {
        // The offer is JSON inside the JSON of the message, so either layer can be broken by
        // itself.
        Hear(RPCType::SendBuff, RpcSendUnit{SimpleJson::Write(offer), 20, 30});
    };
    constexpr int kMonster = 1001, kNobody = 99999;
    // Five that must be refused: an absurd number of cards, a monster, an unknown unit, an unknown
    // kind of offer, and a text that is valid JSON but no offer.
    hear(Offer(BuffType::Unit_Add, 231, 1'000'000));
    hear(Offer(BuffType::Unit_Add, kMonster, 1));
    hear(Offer(BuffType::Unit_Add, kNobody, 1));
    hear(Offer(BuffType{7}));
    Hear(RPCType::SendBuff, RpcSendUnit{"[]", 20, 30});
    EXPECT_EQ(taken.count, 0);

    hear(Offer(BuffType::Unit_Add, 231, 1));
    EXPECT_EQ(taken.count, 1);
    EXPECT_EQ(cards(), before + 1);
    // The last value of the message, 30, is kept as the health the partner has gained by sending.
    EXPECT_EQ(FusionManager::GetInData().otherPlayer_HpUp_BySend, 30);

    Buff_Select marked = Offer(BuffType::Unit_Add, 231, 1);
    // A mystery offer is taken too, but it does not add a card of the unit it names, and the chat
    // shows the mystery's name.
    marked.mystery = true;
    hear(marked);
    EXPECT_EQ(cards(), before + 1);
    EXPECT_NE(Latest().find(UnitHelper::GetUnitName(UnitType::SUnit_Mystery)), std::string::npos);
}

// ---- The partner

TEST_F(TwoPlayers, ThePartnersHeroLivesAndUnitsAreShown)
{
    // Comes first, since the battle shows the partner it finds when it begins.
    Meet();
    Play(kMulti);
    const auto lives = [] {
        return std::ranges::count_if(Find("l_otherPlayer_life").Children(),
                                     [](Object* life) { return life->ActiveSelf(); });
    };
    EXPECT_EQ(lives(), 1);
    // Up, down to none and up again, so hearts are both lit and put out. After the last message
    // three are lit.
    for (const int life : {7, 0, 3, 21}) // more than anybody can have
        Hear(RPCType::LifeChanged, RpcLifeChanged{life});
    EXPECT_EQ(lives(), 3);

    // The units are shown while the finger stays down and vanish when it is lifted, so the message
    // arrives in between.
    Player::Press(CenterOf(Find("otherPlayer")));
    Hear(RPCType::UnitChanged, RpcUnitChanged{{{UnitType{231}, 2}, {UnitType{232}, 1}}});
    Object& units = *World::SceneRoot().FindBelow("uiMultiPlayer2Unit");
    EXPECT_TRUE(units.ActiveInHierarchy());
    EXPECT_EQ(units.FindBelow("text")->Get<Label>()->text, "2");
    Player::Release(CenterOf(Find("otherPlayer")));
    EXPECT_FALSE(units.ActiveInHierarchy());
}

TEST_F(TwoPlayers, ThePartnerHearsOfUnitsAndLives)
{
    Play(kMulti);
    const Told told;
    UnitManager::AddMyUnitCard(UnitType{231});
    UnitManager::AddMyUnitCard(UnitType{231});
    // Time for the news of the cards to go out; the last message is the one that counts.
    Run(1);
    const auto units = told.Get<RpcUnitChanged>(RPCType::UnitChanged);
    ASSERT_FALSE(units.empty());
    const auto known = std::ranges::find(units.back().units, UnitType{231}, &RpcUnitChanged::Unit::t);
    ASSERT_NE(known, units.back().units.end());
    // At least two, as he may have had such a card before.
    EXPECT_GE(known->c, 2);
    GameManager::AddLife(1);
    // No time passes here: a change of lives is told at once.
    EXPECT_EQ(told.Get<RpcLifeChanged>(RPCType::LifeChanged).back().life, GameManager::Indata().life);
}

// ---- Both battles end together

class Match : public TwoPlayers
{
protected:
    static void Begin()
    {
        GameManager::SetOutData({});
        // The map is chosen before Check, which then sees the loadout for this map.
        GameManager::outData().mapId = kMulti;
        GameManager::outData().Check();
        SceneManager::PrepareExternalSceneTransition(eSceneType::InGame);
        Scene::Load("11.PvE");
        Run(0.5f);
    }
};

TEST_F(Match, EndsForBothInEveryWay)
{
    const struct
    {
        std::function<void()> happens;
        EndResult result;
        // Whether this player tells the partner of the end. Not when the partner's own result
        // ended it, or the two would answer each other.
        bool isTold;
    } kWays[] = {
        {[] { Hear(RPCType::GameResult, ""); }, EndResult::DefeatByOther, false},
        {[] { EventManager::Invoke_Event(UEventType::OnPlayerLeft, PlayerRef{kPartner}); },
         EndResult::DefeatByOtherPlayerExit, true},
        {[] { EventManager::Invoke_Event(UEventType::OnMatchShutdown, ShutdownReason::ServiceTimeout); },
         EndResult::DefeatByOtherPlayerExit, true},
        {[] { GameManager::GameEnd(EndResult::HeroDead); }, EndResult::HeroDead, true},
    };
    for (const auto& way : kWays) {
        Meet();
        Begin();
        EXPECT_EQ(GameManager::outData().otherPlayerNickname, "벗");
        const Heard ended(UEventType::GameStateChanged);
        const Told told;
        way.happens();
        // Happens twice on purpose: the battle may end once, and the partner may be told once at
        // most.
        way.happens();
        ASSERT_EQ(ended.count, 1);
        EXPECT_EQ(std::get<0>(ended.last), way.result);
        // A bool compared with a count: true stands for exactly one message, false for none.
        EXPECT_EQ(std::ranges::count(told.calls, RPCType::GameResult, [](const auto& call) { return call.first; }),
                  way.isTold);
        // After the end a cleared room no longer counts.
        HearRoom(1, RoomChange::Clear); // too late
        EXPECT_EQ(GetRecord(), 0);
    }
}

TEST_F(Match, TellsALostServiceFromAPartnerWhoLeft)
{
    // Both ways end the battle with the same result, as the test above shows, so the reason on the
    // screen is what tells them apart.
    const std::pair<std::function<void(SessionRunner&)>, const char*> kWays[] = {
        {[](SessionRunner& runner) { runner.OnPlayerLeft({kPartner}); }, "Str_DefeatByOtherPlayerExit"},
        {[](SessionRunner& runner) { runner.Shutdown(ShutdownReason::ServiceTimeout); }, "Str_DefeatByDisconnection"}};
    for (const auto& [happens, reason] : kWays) {
        // Starts a real runner, so that the news takes the whole way from the session to the
        // screen.
        MatchMaking::instance().StartGame(GameMode::Single, MatchRules::kPlayers, {}, FusionManager::kMulti);
        Meet();
        Begin();
        happens(*MatchMaking::GetRunner());
        Run(3);
        ASSERT_TRUE(PopUpManager::IsPopupShowing(PopUpState::Popup_GameResult));
        Object& shown = *PopUpManager::GetFrontPopup()->object;
        EXPECT_EQ(shown.FindBelow("tLoseReason")->Get<Label>()->text, Lan::Get(reason));
        EXPECT_FALSE(shown.FindBelow("tNext")->ActiveInHierarchy()) << "a stronger hero would not have helped";
    }
}

TEST_F(Match, EndsForWhomNobodyCameAlong)
{
    // Meet is left out, so there is no partner and the battle must be over as soon as it has
    // begun.
    Begin();
    EXPECT_EQ(GameManager::Indata().state, GameState::GameEnd);
}

TEST_F(Match, StandsStillWhileTheWindowIsMinimised)
{
    Meet();
    // Paused before the scene is loaded: the beginning of the battle may not set the time going
    // again.
    Loop::SetPaused(true); // while he chose
    Begin();
    EXPECT_EQ(Time::Scale(), 0);
    Loop::SetPaused(false);
    // Offers stop the time as well, so they are put away before the scale is read.
    PopUpManager::HideAll();
    EXPECT_EQ(Time::Scale(), 1);
}

// ---- The guild's dungeon

TEST_F(TwoPlayers, GuildPointsComeFromRoomsThatOneClearsFirstAndFromTheGround)
{
    const auto lying = [] { return std::ssize(MapObjManager::GetMapObjs(MapObjType::GuildPoint)); };
    Play(kGuildDungeon);
    Run(0.5f);
    EXPECT_GE(lying(), 3);
    EXPECT_LE(lying(), 5);
    // Takes away the points on the ground, so that he cannot pick one up and the win shows its 10
    // alone.
    MapObjManager::HideMapObjs(MapObjType::GuildPoint);
    LocalSaving::GetOption().autoKelmir = false;
    const int64_t before = GetRecord();
    ASSERT_NO_FATAL_FAILURE(WinRoom());
    EXPECT_EQ(GetRecord(), before + 10);

    // Cleared by the partner before he comes in: the room is open, brings nothing and has no
    // points lying about.
    HearRoom(Behind(Door()), RoomChange::Clear); // his points, not ours
    EventManager::Invoke_Event(UEventType::KelmirEnter, Door().dir);
    Run(1);
    EXPECT_TRUE(IsOpenRoom());
    EXPECT_EQ(GetRecord(), before + 10);
    EXPECT_EQ(lying(), 0);

    // Laid under his feet, so he picks it up without walking; one from the ground counts one, 10 +
    // 1 = 11.
    MapObjManager::CreateMapObj(MapObjType::GuildPoint, UnitManager::GetHeroPosition());
    Run(2);
    EXPECT_EQ(GetRecord(), before + 11);
}

TEST_F(TwoPlayers, ARoomThatThePartnerWinsFirstBringsNoPoints)
{
    Play(kGuildDungeon);
    MapObjManager::HideMapObjs(MapObjType::GuildPoint);
    const int64_t before = GetRecord();
    // The partner clears the very room in which the hero still fights, so winning it afterwards
    // brings nothing.
    HearRoom(Progress().roomID, RoomChange::Clear);
    ASSERT_NO_FATAL_FAILURE(WinRoom());
    EXPECT_EQ(GetRecord(), before);
}

TEST_F(TwoPlayers, AWonRoomsPointsAreHisWhoLiesThereWhenHisPartnerLoses)
{
    Play(kGuildDungeon);
    // A life is left, so his death does not end the battle before the room is won.
    GameManager::Indata().life = 2;
    Run(5); // nothing hurts him at first
    UnitManager::GetHero()->GetDamage({nullptr, 1e30f});
    ASSERT_TRUE(UnitManager::GetHero()->IsDead());
    Kelmir_Complexity::instance->Open_Room(); // by his team
    const int64_t before = GetRecord();
    // Counted after the room has opened, as its points now lie where a dead hero cannot fetch
    // them. When the partner's loss ends the battle, they are added to the record.
    const auto lying = std::ssize(MapObjManager::GetMapObjs(MapObjType::GuildPoint));
    ASSERT_GT(lying, 0);
    GameManager::GameEnd(EndResult::DefeatByOther);
    EXPECT_EQ(GetRecord(), before + lying);
}

TEST_F(TwoPlayers, ARoomCountsWhenItsBossBeginsToFall)
{
    Play(kGuildDungeon);
    CallBosses();
    Run(2); // nothing hurts him at first
    const int64_t before = GetRecord();
    for (BattleEntity* boss : Bosses())
        boss->GetDamage({nullptr, 1e30f});
    ASSERT_FALSE(IsOpenRoom()) << "he still falls";
    // Ends the battle between the deadly blow and the opening of the doors; the room's 10 points
    // must count already.
    GameManager::GameEnd(EndResult::DefeatByOther);
    // At least, because points from the ground may come on top.
    EXPECT_GE(GetRecord(), before + 10);
}

TEST_F(TwoPlayers, APartnerWhoLeavesTheNextRoomCallsNobodyAwayFromHisBarrels)
{
    PlayByHand(kGuildDungeon);
    EventManager::Invoke_Event(UEventType::KelmirEnter, Door().dir);
    // Changed before the room is won, while its reward can still be set.
    Kelmir_Complexity::kelmir.currentRoom()->reward = 0;
    ASSERT_NO_FATAL_FAILURE(WinRoom());
    const int here = Progress().roomID;
    HearRoom(Behind(Door()), RoomChange::Move);
    // He stands in the doorway while the partner is behind it, and the short run lets the door
    // notice him.
    UnitManager::GetHero()->Teleport(Door().GetOpenEfPosition());
    Run(0.1f);
    HearRoom(Elsewhere(), RoomChange::Move);
    Run(3);
    // The opposite of ADoorToThePartnerLetsNobodyInUntilHeHasLeft: here the partner's leaving may
    // not carry him through.
    EXPECT_EQ(Progress().roomID, here);
}

} // namespace
