/*
 * Plays short stories against the running service and checks what it pays, refuses and keeps. Most
 * tests let a player begin a battle, move its start back in the database and report a result, true
 * or invented, then compare the save before and after. Others damage or replace the files while
 * the service is down and start it again on the same folder. A test that uses Send has to take the
 * answer or refresh before it changes the save, since the count and the save in its player are
 * stale by then.
 */
#include "engine/crypto/crypto.h"
#include "engine/device/application.h"
#include "publish.h"
#include "rules/heroes/hero_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/quests/acts.h"
#include "rules/shared/account_reply.h"
#include "service_fixture.h"

#include <fstream>
#include <thread>

namespace {

// The ids of the normal stages count on from here, so 12 is the second stage.
constexpr int kFirstStage = 11;

TEST_F(ServiceTest, PaysABattleOnce)
{
    Player player = NewPlayer();
    const int tickets = player.save.CostData.GetReward(RewardType::Ticket);
    Begin(player, kFirstStage);
    EXPECT_LT(player.save.CostData.GetReward(RewardType::Ticket), tickets);

    // The count from before the result is kept, to play a game that never got the answer.
    const std::string before = player.updateCount;
    Act(player, "playmap", Won(kFirstStage));
    const int64_t gold = player.save.CostData.GetReward(RewardType::Gold);
    EXPECT_GT(gold, 0);
    EXPECT_TRUE(player.save.MapData.IsStageClear(MapType::Normal, 1));

    // The reply was lost: the repeat is stale, and after a refresh it brings the same answer and no second pay.
    player.updateCount = before;
    EXPECT_EQ(Send(player, "playmap", Won(kFirstStage)).error, "UpdateCountMismatch");
    Refresh(player);
    // It bears the same battle name as before, so the service brings back the stored answer,
    // rewards and all, without adding them to the save again.
    const Answer repeated = Send(player, "playmap", Won(kFirstStage));
    EXPECT_NE(repeated.result.Result.find("rewards"), std::string::npos);
    Take(player, repeated);
    EXPECT_EQ(player.save.CostData.GetReward(RewardType::Gold), gold);
    // Under another name it is a new result, and no battle is open for it.
    EXPECT_EQ(Send(player, "playmap", Won(kFirstStage, "another")).detail, "PlayMap.NoStart");

    Begin(player, kFirstStage); // on another device, whose battle is to be paid
    // The name is that of the first battle, so this is still a repeat. It must not use up the
    // start just made, which the next result needs.
    Act(player, "playmap", Won(kFirstStage));
    EXPECT_EQ(player.save.CostData.GetReward(RewardType::Gold), gold);
    Act(player, "playmap", Won(kFirstStage, "another"));
    EXPECT_GT(player.save.CostData.GetReward(RewardType::Gold), gold);
}

TEST_F(ServiceTest, ATicketPaysForOneResultWhateverIsBegunMeanwhile)
{
    constexpr int kNextStage = kFirstStage + 1;
    Player player = NewPlayer();
    Unlock(player, kNextStage);
    // It tells how many tickets a start took, which is zero while an earlier one for that map is
    // still unused.
    const auto pay = [&](int map) {
        const int64_t before = player.save.CostData.GetReward(RewardType::Ticket);
        Act(player, "gamestart", Start(map));
        return before - player.save.CostData.GetReward(RewardType::Ticket);
    };
    EXPECT_GT(pay(kFirstStage), 0);
    EXPECT_GT(pay(kNextStage), 0);
    // The start of the other stage in between hasn't made the first entry void, so beginning it
    // again is free.
    EXPECT_EQ(pay(kFirstStage), 0);
    // The result uses up the entry of its own stage. The next start there costs again, while the
    // other stage is still paid for.
    Act(player, "playmap", Won(kFirstStage));
    EXPECT_GT(pay(kFirstStage), 0);
    EXPECT_EQ(pay(kNextStage), 0);
}

// The service computes the pay by itself, also what the team adds to it, whatever the game reports.
TEST_F(ServiceTest, PaysALostBattleForWhatWasStoodAndFound)
{
    constexpr int kWaves = 7, kWaveGold = 40, kWaveExp = 12, kFoundGold = 150, kKnife = 111;
    constexpr int kMoles = 5, kMoleGold = 15; // percent
    for (const int ads : {0, 1}) {
        Player player = NewPlayer();
        // Five creatures of the team raise the gold of the waves by 15 percent each. They are
        // equipped before the battle begins, as the team of that moment counts.
        Change(player, [](ServerData& save) {
            for (int i = 0; i < kMoles; ++i) {
                KelmirData::Kelmir& mole = save.KelmirData.AddKelmir(KelmirType{104}, KelmirGrade::Legendary, 1);
                mole.r = 4;
                save.UserEquipped->EquipKelmir(KelmirSort::Creature, mole.id);
            }
        });
        const int64_t gold = player.save.CostData.GetReward(RewardType::Gold), exp = player.save.HeroData.exp;
        const size_t items = player.save.ItemData.l_items2.size();
        GameResult lost;
        lost.mapID = kFirstStage;
        lost.wave = kWaves;
        lost.ads = ads;
        // This is the game's own reckoning of the extra gold, and the sum expected below has no
        // place for it.
        lost.moreGold = 1000;
        lost.found = {{.t = RewardType::Gold, .c = kFoundGold}, {.t = RewardType::Item, .id = kKnife, .e = 1, .c = 1}};
        Begin(player, kFirstStage);
        Change(player, [](ServerData& save) { save.KelmirData.l_h3.clear(); }); // too late to change the pay
        Act(player, "playmap", R"({"result":)" + Json::Write(lost) + "}");
        // The waves give 7 * 40 = 280, which 75 percent more makes 490, and 150 were found: 640 in
        // all, or 1280 after an ad. The shift by one is that doubling.
        EXPECT_EQ(player.save.CostData.GetReward(RewardType::Gold) - gold,
                  (kWaves * kWaveGold * (100 + kMoles * kMoleGold) / 100 + kFoundGold) << ads);
        EXPECT_EQ(player.save.HeroData.exp - exp, (kWaves * kWaveExp) << ads);
        // The ad doubles gold and experience, but the knife comes once.
        EXPECT_EQ(player.save.ItemData.l_items2.size() - items, 1u);
        EXPECT_EQ(player.save.QuestData.l, 1);
        EXPECT_FALSE(player.save.MapData.IsStageClear(MapType::Normal, 1));
    }
}

// A player gets what a battle can have brought by luck, but not a whole bag of the best items.
TEST_F(ServiceTest, BelievesTheLuckyButNoInventions)
{
    constexpr int kKnife = 111, kReported = 200;
    const struct
    {
        int map, minutes, grade, least, most;          // items that are paid
    } cases[] = {{11, 4, 1, 4, 12},  {11, 4, 3, 0, 0}, // not found there
                 {105, 15, 5, 1, 3}, {104, 2, 4, 2, 6}, {201, 2, 4, 3, 8},    {202, 1, 3, 1, 3},
                 {301, 6, 4, 5, 12}, {301, 6, 5, 1, 2}, {301, 600, 0, 40, 75}}; // a patient liar
    for (const auto& [map, minutes, grade, least, most] : cases) {
        SCOPED_TRACE(std::to_string(map) + " " + std::to_string(grade));
        Player player = NewPlayer();
        const size_t before = player.save.ItemData.l_items2.size();
        GameResult result;
        result.mapID = map;
        result.clear = true;
        // The same knife is reported 200 times, far more than the 75 of the most generous case, so
        // what is paid shows the limit of the service and not that of the report.
        result.found.assign(kReported, {.t = RewardType::Item, .id = kKnife, .e = grade, .e2 = 1, .c = 1});
        Begin(player, map, minutes);
        Act(player, "playmap", R"({"result":)" + Json::Write(result) + "}");
        const int paid = static_cast<int>(player.save.ItemData.l_items2.size() - before);
        // Both ends matter: too few would rob an honest player who was lucky, and too many would
        // reward the invention. In the first case 4 to 12 of the 200 are paid.
        EXPECT_GE(paid, least);
        EXPECT_LE(paid, most);
    }
}

// Such battles were fought: one was lost in its first wave, after an offer, and two by the strongest teams. The last
// one had 489 barrels, and a lucky player finds that much in them.
TEST_F(ServiceTest, PaysAndKeepsAllThatWasShown)
{
    constexpr int kStrategy = 202, kDefense = 106, kEndless = 101, kOffered = 402;
    constexpr double kSpeed = 2;
    const struct
    {
        int map, seconds, wave, gold;
    } cases[] = {{kStrategy, 20, 1, 150}, {kDefense, 5230, 15, 26'850}, {kEndless, 1500, 3, 11'000}};
    for (const auto& [map, seconds, wave, gold] : cases) {
        SCOPED_TRACE(map);
        Player player = NewPlayer();
        // The seconds are those of the battle's clock, which runs twice as fast, so 5230 of them
        // took about 44 minutes.
        Begin(player, map, seconds / kSpeed / 60);
        const int64_t owned = player.save.CostData.GetReward(RewardType::Gold);
        const size_t items = player.save.ItemData.l_items2.size();
        GameResult lost;
        lost.mapID = map;
        lost.wave = wave;
        lost.record = lost.time = seconds;
        lost.found = {{.t = RewardType::Gold, .c = gold}, {.t = RewardType::Item, .id = kOffered, .e = 2, .c = 1}};
        Act(player, "playmap", R"({"result":)" + Json::Write(lost) + "}");
        // What was found is paid in full, with the map's gold for each wave on top. The second
        // case expects 26'850 and 15 times that gold.
        EXPECT_EQ(player.save.CostData.GetReward(RewardType::Gold) - owned,
                  gold + wave * static_cast<int>(MapHelper::GetData(map).Gold));
        EXPECT_EQ(player.save.ItemData.l_items2.size() - items, 1u);
        // The record is kept although the battle was lost.
        EXPECT_EQ(player.save.MapData.GetMap(map)->r, seconds);
    }
}

TEST_F(ServiceTest, OpensModesOneAfterTheOther)
{
    const struct
    {
        int map, stage; // that opens it
    } cases[] = {{12, 1},   {202, 3},  {301, 4},  {101, 5},  {201, 8},
                 {102, 10}, {103, 15}, {104, 20}, {105, 25}, {106, 30}};
    // One player goes through the whole list, so it is sorted by the stage. Each map has to be
    // shut before its stage is won and open right after.
    Player player = NewPlayer();
    for (const auto& [map, stage] : cases) {
        EXPECT_EQ(Send(player, "gamestart", Start(map)).detail, "GameStart.Map") << map;
        // Just the named stage is entered as won; those between, such as 2, stay unwon. The
        // tickets are filled up so that no start fails for want of them.
        Change(player, [stage = stage](ServerData& save) {
            MapData::Map& won = save.MapData.l_maps.emplace_back();
            won.id = MapHelper::GetMapID(MapType::Normal, stage);
            won.w = 1;
            save.CostData.SetReward({.t = RewardType::Ticket, .c = 80});
        });
        EXPECT_EQ(Send(player, "gamestart", Start(map)).error, "None") << map;
        // Send has left the player as he was. Without this the next change would write an old save
        // over the one with the started battle.
        Refresh(player);
    }
    for (const int nowhere : {401, 9001}) // no way leads there
        EXPECT_EQ(Send(player, "gamestart", Start(nowhere)).detail, "GameStart.Map") << nowhere;
}

// Reports of a manipulated game count only as far as the tables and the time allow it.
TEST_F(ServiceTest, PaysNoInventedBattles)
{
    const int strategy = MapHelper::GetMapID(MapType::Strategy), treasure = MapHelper::GetMapID(MapType::Tarkov);
    Player player = NewPlayer();
    // Each report starts as a plain win of the map, and the caller spoils what he wants to test.
    const auto report = [](int map, const auto& change) {
        GameResult result;
        result.clear = true;
        result.mapID = map;
        change(result);
        return R"({"result":)" + Json::Write(result) + "}";
    };
    // The largest number is among the levels because adding one to it would overflow, and the one
    // below because adding one gives the largest.
    constexpr int kMost = std::numeric_limits<int>::max();
    for (const int map : {strategy, treasure, kFirstStage})
        for (const int level : {kMost, kMost - 1, -1, 15, 1}) {
            Begin(player, map);
            EXPECT_EQ(Send(player, "playmap", report(map, [=](GameResult& r) { r.level = level; })).detail,
                      "PlayMap.Level")
                << map << " " << level;
            // Fifteen starts would run out of tickets, and one of the modes also has a timer, so
            // both are put back after each round.
            Change(player, [](ServerData& save) { save.CostData.SetReward({.t = RewardType::Ticket, .c = 80}); });
            Change(player, [](ServerData& save) { save.CostData.ResetTimer(TimerType::TimerType_Tarkov); });
        }
    // Level 1 was refused for this map above. Once level 0 is won it is taken.
    Begin(player, strategy);
    Act(player, "playmap", report(strategy, [](GameResult&) {}));
    Begin(player, strategy);
    Act(player, "playmap", report(strategy, [](GameResult& r) { r.level = 1; })); // the next one is open now

    const int64_t gold = player.save.CostData.GetReward(RewardType::Gold);
    Begin(player, kFirstStage);
    Act(player, "playmap", report(kFirstStage, [](GameResult& r) {
            // An endless number of waves is recorded as the 10 that the stage has.
            r.wave = r.mapEtc = kMost;
            // This claims 500 * 5000 kills, two and a half million, of which at most 10'000 may
            // count.
            r.listMission.assign(500, {::Act::KillMonster, 5000});
            // Kinds of missions that don't exist must not be stored, or the save would grow by
            // 8000 entries.
            for (int kind = 0; kind < 8'000; ++kind)
                r.listMission.push_back({static_cast<MissionType>(100'000 + kind), 1});
        }));
    EXPECT_LT(player.save.CostData.GetReward(RewardType::Gold) - gold, 1000);
    EXPECT_EQ(player.save.MapData.GetMap(kFirstStage)->wv, 10);
    EXPECT_LE(player.save.QuestData.GetMissionCount(::Act::KillMonster), 10'000);
    EXPECT_LT(player.save.QuestData.l_m.size(), 100u);
}

// A player who reports a hoard gets what the best team could have found in that time; an ad doubles it as usual.
TEST_F(ServiceTest, AnEmptyBattleBringsNoHoard)
{
    constexpr int kEndless = 101;
    const struct
    {
        // The bounds follow the time since the start. On the first stage 3000 minutes allow no
        // more than 9 do, as its waves are over by then, so waiting doesn't help.
        int map, minutes;
        int64_t least, most; // diamonds
    } cases[] = {{kFirstStage, 0, 0, 0},      {kFirstStage, 1, 4, 12}, {kFirstStage, 9, 10, 27},
                 {kFirstStage, 3000, 10, 27}, {kEndless, 0, 0, 0},     {kEndless, 9, 20, 55}};
    for (const auto& [map, minutes, least, most] : cases) {
        SCOPED_TRACE(std::to_string(map) + " " + std::to_string(minutes));
        // The index is whether an ad was watched, so the two battles of a case can be compared.
        int64_t dia[2] = {}, gold[2] = {};
        for (const int ads : {0, 1}) {
            Player player = NewPlayer();
            const CostData before = player.save.CostData;
            GameResult result;
            result.mapID = map;
            // The reported time is as long as can be and must not count, since the service knows
            // when the battle began.
            result.time = std::numeric_limits<int>::max();
            result.ads = ads;
            result.listMission = {{::Act::WatchAd, 1}}; // for a revival
            result.found = {{.t = RewardType::Dia, .c = 1'000'000}, {.t = RewardType::Gold, .c = 1'000'000}};
            Begin(player, map, minutes);
            Act(player, "playmap", R"({"result":)" + Json::Write(result) + "}");
            const auto paid = [&](RewardType type) {
                return player.save.CostData.GetReward(type) - before.GetReward(type);
            };
            dia[ads] = paid(RewardType::Dia);
            gold[ads] = paid(RewardType::Gold);
            // One ad was watched for the revival, and the doubling counts as another.
            EXPECT_EQ(player.save.QuestData.GetMissionCount(::Act::WatchAd), 1 + ads);
        }
        EXPECT_GE(dia[0], least);
        EXPECT_LE(dia[0], most);
        // Gold is bounded by the same case, at 300 for each diamond: for 27 diamonds that is 8100,
        // and for none it is nothing.
        EXPECT_LE(gold[0], 300 * most);
        // The ad player is another one with a battle of his own, so exactly twice as much also
        // shows that the limit doesn't hang on luck.
        EXPECT_EQ(dia[1], 2 * dia[0]);
        EXPECT_EQ(gold[1], 2 * gold[0]);
    }
}

// Each case reports the same deed a thousand times, of a battle that was lost unless its map is won.
TEST_F(ServiceTest, MissionsCountWhatTheBattleAllows)
{
    using namespace ::Act;
    constexpr int kEndless = 101, kPigeon = 103, kGhost = 105;
    // Where both bounds are equal the count is certain. For ReachStage the number is not a count
    // but the map that was reached, 11, however often it is reported.
    const struct
    {
        int map, seconds;
        bool isWon;
        MissionType deed;
        int least, most;
    } cases[] = {{kFirstStage, 102, false, KillBossWithRobots, 1, 1}, // the last wave has another boss
                 {kFirstStage, 30, false, KillMonster, 200, 400},
                 {kFirstStage, 0, false, KillMonster, 0, 20}, // while the answer is on its way
                 {kFirstStage, 0, false, MergeToRare, 0, 0},
                 {kFirstStage, 120, true, KillBoss, 2, 2},
                 {kFirstStage, 120, true, WinStage, 1, 1},
                 {kFirstStage, 120, true, ReachStage, kFirstStage, kFirstStage},
                 {kFirstStage, 120, false, WinStage, 0, 0},
                 {kFirstStage, 120, true, PlayMode, 0, 0},
                 {kFirstStage, 120, true, NewestHero::KillBoss, 0, 0}, // he doesn't have that hero
                 {kEndless, 300, false, KillBoss, 10, 30},
                 {kPigeon, 55, false, KillBoss, 150, 250}, // the best of many has slain 95
                 {kEndless, 300, false, PlayMode, 1, 1},
                 {kEndless, 300, false, PlayMatch, 0, 0},
                 {kGhost, 300, true, ReachStage, 0, 0},
                 {kGhost, 300, true, MergeToMystic, 5, 20}};
    for (const auto& [map, seconds, isWon, deed, least, most] : cases) {
        SCOPED_TRACE(std::to_string(map) + " " + std::to_string(static_cast<int>(deed)));
        Player player = NewPlayer();
        Begin(player, map, seconds / 60.0);
        GameResult result;
        result.mapID = map;
        result.clear = isWon;
        result.wave = 20;
        // The report names a hero whom a new player doesn't own, so a mission for that hero must
        // stay at zero.
        result.heroType = HeroHelper::NEW_HERO;
        result.listMission = {{deed, 1000}};
        Act(player, "playmap", R"({"result":)" + Json::Write(result) + "}");
        // A deed that is refused leaves the rest of the result valid: the battle is still taken,
        // and just its count is cut down.
        EXPECT_GE(player.save.QuestData.GetMissionCount(deed), least);
        EXPECT_LE(player.save.QuestData.GetMissionCount(deed), most);
    }
}

TEST_F(ServiceTest, WhatCostsNothingIsNotPaidOverAndOver)
{
    constexpr int kLesson = 2, kArena = 2000;
    Player player = NewPlayer();
    GameResult lost; // lessons can be lost as often as he likes
    lost.mapID = kLesson;
    lost.wave = 5;
    lost.heroType = UnitType::Hero_101;
    lost.listMission = {{::Act::KillMonster, 100}, {::Act::PlayBattle, 1}};
    lost.found = {{.t = RewardType::Dia, .c = 5}, {.t = RewardType::Gold, .c = 500}};
    // It holds a reference to the save, so each call shows the present state. Comparing the texts
    // also finds changes in fields that nobody thought of.
    const auto owned = [&save = player.save] {
        return Json::Write(save.CostData) + Json::Write(save.QuestData) + Json::Write(save.HeroData) +
               Json::Write(save.ItemData) + Json::Write(save.MapData);
    };
    for (int i = 0; i < 3; ++i) {
        // Each round has its own name, or the later ones would be mere repeats of the first.
        lost.battleId = std::to_string(i);
        Begin(player, kLesson, 5);
        // This is read after the start, so what beginning the lesson changes is left out of the
        // comparison.
        const std::string before = owned();
        Act(player, "playmap", R"({"result":)" + Json::Write(lost) + "}");
        EXPECT_EQ(owned(), before);
    }
    Begin(player, kLesson);
    // The win is paid once. After it the lesson can't be begun again, so there is no way to a
    // second pay.
    Act(player, "playmap", Won(kLesson));
    const int64_t dia = player.save.CostData.GetReward(RewardType::Dia);
    EXPECT_GT(dia, 0);
    EXPECT_EQ(Send(player, "gamestart", Start(kLesson)).detail, "GameStart.Map");
    EXPECT_EQ(Send(player, "playmap", Won(kLesson, "another")).detail, "PlayMap.NoStart");
    // The arena's battle can be begun like the others, but its result isn't taken by this call.
    Begin(player, kArena);
    EXPECT_EQ(Send(player, "playmap", Won(kArena)).detail, "PlayMap.Arena");
}

// The game sends a result until it is taken or refused, and begins no other battle before that.
TEST_F(ServiceTest, RefusesABattleWhoseMapIsGone)
{
    constexpr int kGone = 9999;
    Player player = NewPlayer();
    Begin(player, kFirstStage);
    // The open battle and the report name the same map, so the refusal comes from the map being
    // unknown and not from a wrong start.
    Change(player, [](ServerData& save) { save.GameStartMapId = kGone; });
    EXPECT_EQ(Send(player, "playmap", Won(kGone)).detail, "PlayMap.Map");
}

TEST_F(ServiceTest, ABattleWhoseModeIsWithdrawnMeanwhileIsPaidOrCostsNothing)
{
    constexpr int kPigeon = 103;
    const int cost = MapHelper::GetData(kPigeon).Ticket;
    // Both have an open battle when the mode is withdrawn. The first reports while its waves are
    // still known, the second when they are not.
    Player player = NewPlayer(), late = NewPlayer();
    Begin(player, kPigeon);
    Begin(late, kPigeon);
    // The service is stopped while the map is withdrawn, and finds the change when it starts.
    service.reset();
    WithdrawMap(folder, kPigeon);
    service = std::make_unique<LocalService>(folder);
    const int64_t gold = player.save.CostData.GetReward(RewardType::Gold);
    // What was begun before the withdrawal is still paid, though nobody can begin it any more.
    Act(player, "playmap", Won(kPigeon));
    EXPECT_GT(player.save.CostData.GetReward(RewardType::Gold), gold);
    EXPECT_EQ(Send(player, "gamestart", Start(kPigeon)).detail, "GameStart.Map");

    service.reset(); // for an update without the waves of that mode
    // The service keeps what it knows of a map in this table. With a parser that doesn't exist the
    // pay can't be worked out.
    Database(folder / "service.db")
        .Do("UPDATE known_map SET cells = json_set(cells, '$.Parser', 'Dropped') WHERE id = ?", kPigeon);
    Database(folder / "service.db").Do("INSERT INTO known_map VALUES (99999, '{damaged')"); // keeps nobody out
    service = std::make_unique<LocalService>(folder);
    const int64_t tickets = late.save.CostData.GetReward(RewardType::Ticket);
    // The tickets were counted before the loop, so giving them back twice would show in the second
    // round as twice the cost.
    for (int i = 0; i < 2; ++i) { // a repeat brings the first answer
        const Answer answer = Send(late, "playmap", Won(kPigeon));
        EXPECT_TRUE(Json::Parse<JsonValue>(answer.result.Result).value()["isModeGone"].ToBool());
        Take(late, answer);
        EXPECT_EQ(late.save.CostData.GetReward(RewardType::Ticket), tickets + cost);
    }
    // Both ways end the battle, so a further result under another name finds none open.
    for (Player* who : {&player, &late})
        EXPECT_EQ(Send(*who, "playmap", Won(kPigeon, "another")).detail, "PlayMap.NoStart");
}

TEST_F(ServiceTest, CountsOnlyRoomsForWhichThereWasTime)
{
    const int endless = MapHelper::GetMapID(MapType::Rank_Infinity), match = MapHelper::GetMapID(MapType::Multi);
    // The report is the same each time, 36 rooms. What is kept of it depends on how long ago the
    // battle began.
    const struct
    {
        int map, secondsAgo;
        float least, most;
    } cases[] = {
        {endless, 0, 1, 1},                             // in no time
        {match, 0, 1, 1},      {endless, 160, 11, 11},  // ten rooms as fast as the clock allows, and in the eleventh
        {match, 160, 20, 22},  {endless, 3600, 36, 36}, // also when the result was sent late
        {match, 3600, 36, 36}, {endless, -600, 36, 36}, // the clock was set back
        {match, -600, 36, 36},
    };
    for (const auto& [map, secondsAgo, least, most] : cases) {
        SCOPED_TRACE(std::to_string(map) + " " + std::to_string(secondsAgo));
        Player player = NewPlayer();
        Begin(player, map, secondsAgo / 60.0);
        GameResult result;
        result.mapID = map;
        // The two modes count differently: one in rooms, the other in thousandths of a room, so
        // 36'000 are 36 rooms.
        result.record = map == match ? 36 : 36'000;
        Act(player, "playmap", R"({"result":)" + Json::Write(result) + "}");
        const float rooms = player.save.MapData.GetMap(map)->r / (map == match ? 1 : 1000);
        EXPECT_GE(rooms, least);
        // A room that was begun gives a fraction, so up to 0.999 may come on top of the whole
        // ones.
        EXPECT_LE(rooms, most + 0.999f);
    }
}

// Each wave has its time, and a battle can't be won before most of them. The calls take some time too, so no case is
// late in its wave.
TEST_F(ServiceTest, NothingIsWonInNoTime)
{
    constexpr int kLesson = 2, kGhost = 105, kStrategy = 202;
    // On the first stage 30 seconds are enough for three waves but not for a win, and 120 bring
    // all ten and the win.
    const struct
    {
        int map, seconds, waves;
        bool isWon;
    } cases[] = {{kFirstStage, 0, 1, false}, {kFirstStage, 30, 3, false}, {kFirstStage, 120, 10, true},
                 {kLesson, 2, 1, false},     {kLesson, 45, 7, true},      {kGhost, 60, 1, false},
                 {kGhost, 121, 1, true},     {kStrategy, 5, 2, false},    {kStrategy, 15, 5, true}};
    for (const auto& [map, seconds, waves, isWon] : cases) {
        SCOPED_TRACE(std::to_string(map) + " " + std::to_string(seconds));
        Player player = NewPlayer();
        Begin(player, map, seconds / 60.0);
        // The report claims a win with 20 waves each time, so the differences come from the time
        // alone.
        Act(player, "playmap", Won(map));
        const MapData::Map* played = player.save.MapData.GetMap(map);
        // The save may hold nothing about the map yet. Then it isn't won and counts as being in
        // the first wave.
        EXPECT_EQ(played && played->w > 0, isWon);
        EXPECT_EQ(played ? played->wv : 1, waves);
    }
}

// Battles whose enemies fell at once, at the highest speed.
TEST_F(ServiceTest, TheFastestWinOfEachKindIsBelieved)
{
    constexpr double kSpeed = 2;
    const struct
    {
        // These are the other side of the limit: a service that demanded more time than this would
        // refuse honest wins.
        int map, seconds, waves; // by the battle's clock
    } cases[] = {{1, 76, 5},    {2, 87, 7},    {3, 126, 10},  {11, 231, 10}, {15, 255, 11}, {20, 280, 12},
                 {25, 304, 13}, {32, 138, 10}, {36, 132, 10}, {38, 125, 10}, {40, 136, 10}, {42, 89, 7},
                 {44, 178, 13}, {46, 187, 13}, {50, 123, 10}, {102, 172, 2}, {103, 176, 2}, {104, 241, 1},
                 {105, 241, 1}, {201, 64, 3},  {202, 26, 3}};
    for (const auto& [map, seconds, waves] : cases) {
        SCOPED_TRACE(map);
        Player player = NewPlayer();
        // At double speed the 231 seconds of map 11 took 115.5 real ones, and that is how far the
        // start is moved back.
        Begin(player, map, seconds / kSpeed / 60);
        Act(player, "playmap", Won(map));
        const MapData::Map* played = player.save.MapData.GetMap(map);
        ASSERT_TRUE(played);
        EXPECT_EQ(played->w, 1);
        // The report claims 20 waves, so more than were fought may be kept, but not fewer.
        EXPECT_GE(played->wv, waves);
    }
}

TEST_F(ServiceTest, KeepsWhatItHasAnsweredWhenItIsKilled)
{
    Player player = NewPlayer();
    for (int i = 0; i < 5; ++i) {
        // Each round gets its answer before the service is killed, so the count of that answer has
        // to be in the file already.
        Act(player, "gamestart", Start(kFirstStage));
        service->Kill();
        service = std::make_unique<LocalService>(folder);
        const std::string count = player.updateCount;
        Refresh(player);
        // After the restart the count is neither behind nor ahead of what the player was told.
        EXPECT_EQ(player.updateCount, count);
        EXPECT_EQ(player.save.GameStartMapId, kFirstStage);
    }
}

TEST_F(ServiceTest, RefusesWhoHasNoRightAndWhatMakesNoSense)
{
    Player player = NewPlayer(), other = NewPlayer();
    Player thief = other;
    // The key is valid, but it belongs to the other player, so it opens nothing under this id. An
    // empty key does no better.
    thief.id = player.id;
    EXPECT_EQ(Send(thief, "ensureuserdata", "{}").status, 409);
    thief.key.clear();
    EXPECT_EQ(Send(thief, "ensureuserdata", "{}").status, 409);

    struct Case
    {
        const char* action;
        const char* body;
    };
    // The bodies go from broken text over the wrong shape to numbers out of range, and each gets
    // the same error instead of a failure of the service.
    for (const auto& [action, body] :
         {Case{"gamestart", "{"}, Case{"gamestart", "[]"}, Case{"gamestart", R"({"mapId":-1})"},
          Case{"gamestart", R"({"mapId":15})"}, Case{"gamestart", R"({"mapId":"x"})"},
          Case{"playmap", R"({"result":{"mapID":11,"wave":-5}})"},
          Case{"achieveclientmission", R"({"missions":[{"type":1,"count":99}]})"}})
        EXPECT_EQ(Send(player, action, body).error, "InvalidRequest") << action << body;
    Refresh(player);
    // None of the refused requests has moved the count on.
    EXPECT_EQ(player.updateCount, "1");

    const std::string old = player.key;
    // A new key makes the old one void, so of two devices the one that signed in last can play.
    GetKey(player); // as another device of his would
    Refresh(player);
    player.key = old;
    EXPECT_EQ(Send(player, "ensureuserdata", "{}").status, 409);

    Refresh(other);
    // There is no condition, so each account is banned. That takes effect at the next call, with
    // the key he already has.
    Database(folder / "service.db").Do("UPDATE account SET banned = 1");
    EXPECT_EQ(Send(other, "ensureuserdata", "{}").status, 409) << "though he never signs in again";
    EXPECT_EQ(Account(other, "guild")["errorCode"].Text(), Shared::kBlocked);
    // Signing out still works for him, unlike the other account call.
    EXPECT_EQ(Account(other, "logout")["statusCode"].ToInt(), 200);
}

TEST_F(ServiceTest, NicknamesAreUniqueAndPlain)
{
    Player player = NewPlayer(), other = NewPlayer(), third = NewPlayer();
    // The text goes through the JSON writer, so names with line breaks or brackets reach the
    // service as they are.
    const auto name = [this](const Player& who, const std::string& text) {
        return Account(who, "nickname", Json::Write(JsonValue(JsonObject{{"nickname", text}})))["statusCode"].ToInt();
    };
    EXPECT_EQ(name(player, "Ann\u00E9 \uD55C"), 200);
    // Names are compared by how they look. Case, invisible characters, doubled blanks, composed or
    // separate accents and a Cyrillic letter for a Latin one make no difference.
    for (const char* same :
         {"ann\u00E9 \uD55C", "An\u200Bn\u00E9 \uD55C", "\u202EAnn\u00E9\u00AD \uD55C", "Ann\u00E9 \uD55C\u3164",
          "Anne\u0301 \uD55C", "Anne\u034F\u0301 \uD55C", "Ann\u00E9 \u1112\u1161\u11AB", "Ann\u00E9  \uD55C",
          "\u0410nn\u00E9 \uD55C"}) // looks the same
        EXPECT_EQ(name(other, same), 409) << same;
    // These are refused for themselves and not because somebody has them: too short without the
    // invisible letters, too long, with markup or line breaks, or posing as the staff, also in
    // disguise.
    for (const char* bad : {"x", "", "x\u200B\u200B", "\u00A0blank", "<b>bold", "SYSTEM", "TheGM", " blank", "a\nb",
                            "much longer than twenty letters", "[System]", "\uC6B4\uC601\uC790", "\u0405ystem"})
        EXPECT_EQ(name(other, bad), 400) << bad;
    EXPECT_EQ(name(other, "1234567GMX"), 200);                     // as the game draws them
    EXPECT_EQ(name(third, "\u0420\u043E\u043C\u0430\u043D"), 200); // Roman, in Cyrillic
    // This mixes two alphabets, so it is read as the wholly Cyrillic name before it. The wholly
    // Latin name below is another one and free.
    EXPECT_EQ(name(NewPlayer(), "Po\u043Ca\u043D"), 409) << "with Latin letters where they look the same";
    EXPECT_EQ(name(NewPlayer(), "Roman"), 200);
    // A foreign letter alone is no reason to refuse a name.
    EXPECT_EQ(name(NewPlayer(), "Sigma (\u03C9)"), 200);
}

TEST_F(ServiceTest, NamesOfOlderVersionsBecomeAsTheyAreSeen)
{
    // Each entry holds the player, the name in the old file and the name after the start. The
    // first two are the same once composed and without case, so one gets a number.
    const std::tuple<Player, const char*, const char*> players[] = {{NewPlayer(), "Anne\u0301", "Ann\u00E9 2"},
                                                                    {NewPlayer(), "ann\u00E9", "ann\u00E9"},
                                                                    {NewPlayer(), "Zoe\u0308", "Zo\u00EB"}};
    service.reset();
    {
        // The block closes the database before the service opens it again.
        Database database(folder / "service.db");
        for (const auto& [player, old, name] : players)
            database.Do("UPDATE account SET nickname = ? WHERE id = ?", old, player.id);
        // With the step count set back, the start takes these accounts for old ones and runs the
        // later steps on their names.
        database.Execute("UPDATE schema SET steps = 3 WHERE subject = 'accounts'");
    }
    service = std::make_unique<LocalService>(folder);
    for (const auto& [player, old, name] : players)
        EXPECT_EQ(Account(player, "user")["json"]["row"]["nickname"].Text(), name);
}

TEST_F(ServiceTest, ARenamingIsPaid)
{
    Player player = NewPlayer(), other = NewPlayer();
    Account(player, "nickname", R"({"nickname":"Anna"})");
    Account(other, "nickname", R"({"nickname":"Ilse"})");
    // The account call gives a first name and no second one. Later names go through the game's
    // call, which can charge for them.
    EXPECT_EQ(Account(player, "nickname", R"({"nickname":"Hanna"})")["statusCode"].ToInt(), 400); // for nothing
    const auto rename = [&](const char* name) {
        return Send(player, "changenicknamegame", Json::Write(JsonValue(JsonObject{{"nickname", name}})));
    };
    for (const char* taken : {"ILSE", "llse", "Anna"}) // also his own name: he would pay for nothing
        EXPECT_EQ(rename(taken).error, "NicknameDuplicate");
    EXPECT_EQ(rename("<b>").error, "InvalidRequest");
    Take(player, rename("Hanna"));                      // the first change is free
    EXPECT_EQ(rename("Maria").error, "InvalidRequest"); // so soon
    // The waiting time is cleared so that the next refusal is about the price, for which 99
    // diamonds are not enough.
    Change(player, [](ServerData& save) {
        save.CostData.GetTimer(TimerType::NickChange)->l.clear();
        save.CostData.SetReward({.t = RewardType::Dia, .c = 99});
    });
    EXPECT_EQ(rename("Maria").error, "NotEnoughItem");
    // The refused attempt has left the name alone.
    EXPECT_EQ(Account(player, "user")["json"]["row"]["nickname"].Text(), "Hanna");
    EXPECT_EQ(Account(other, "find", R"({"nickname":"hANNA"})")["statusCode"].ToInt(), 200);
}

TEST_F(ServiceTest, ADamagedFileGivesWayToItsCopy)
{
    const std::filesystem::path file = folder / "service.db", copy = folder / "service.db.copy";
    Player player = NewPlayer();
    // Half of the file is cut off and 9000 bytes near its beginning are overwritten, so it can't
    // be read as a database.
    const auto scramble = [&file] {
        std::filesystem::resize_file(file, std::filesystem::file_size(file) / 2);
        std::fstream(file, std::ios::in | std::ios::out | std::ios::binary).seekp(5000) << std::string(9000, 'x');
    };
    // It stops the service, does the damage and starts it again. The note on what was mended is
    // cleared before, so it speaks of this start alone.
    const auto damage = [&](const std::function<void()>& change, bool isCopyLost) {
        service.reset(); // before the copy is removed, or the service would make another
        if (isCopyLost)
            std::filesystem::remove(copy);
        LocalService::mended.clear();
        change();
        service = std::make_unique<LocalService>(folder);
    };
    service = std::make_unique<LocalService>(folder); // the day's first start with something to lose
    // The copy is made beside the running service, so its end has to be waited for.
    while (!std::filesystem::exists(copy))
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    constexpr const char *kPurchase = R"({"shopId":2001,"purchaseId":"a"})", // 600 diamonds
        *kNewcomers = R"({"shopId":2001,"purchaseId":"b"})";
    // The purchase comes after the copy, which therefore can't bring it back by itself.
    Act(player, "buyproduct", kPurchase);
    Player newcomer = NewPlayer(); // of whom the copy doesn't know
    Act(newcomer, "buyproduct", kNewcomers);
    const auto breakSaves = [&file] {
        // SQLite counts its pages from 1, so with 4096 bytes each page 5 begins at byte 16384.
        // Overwriting its head ruins the table of the saves and leaves the others.
        const int page = *Database(file).Get<int>("SELECT rootpage FROM sqlite_schema WHERE name = 'save'");
        std::fstream(file, std::ios::in | std::ios::out | std::ios::binary).seekp((page - 1) * 4096) << "xxxxxxxx";
    };
    for (int times = 1; times <= 2; ++times) { // on a failing disk damage comes again before the next copy
        damage(breakSaves, false);
        Refresh(player);
        Act(player, "buyproduct", kPurchase); // the store asks again
        // It must be 600 both times: 0 would mean that the purchase was lost, and 1200 that it was
        // paid twice.
        EXPECT_EQ(player.save.CostData.GetReward(RewardType::Dia), 600) << "what was paid for since the copy";
    }
    // The former newcomer is unknown after the return to the copy. His purchase is still good and
    // goes to the account that he makes now.
    newcomer = NewPlayer();
    Act(newcomer, "buyproduct", kNewcomers);
    EXPECT_EQ(newcomer.save.CostData.GetReward(RewardType::Dia), 600);

    const std::function<void()> empty = [&file] { std::filesystem::resize_file(file, 0); };
    const std::function<void()> remove = [&file] { std::filesystem::remove(file); };
    // Garbage, an empty file and no file at all are treated alike while there is a copy.
    for (const std::function<void()>& change : {std::function<void()>(scramble), empty, remove}) {
        damage(change, false);
        // The note is the day of the copy that was used, so just its length is compared.
        EXPECT_EQ(LocalService::mended.size(), std::string_view("2026-12-31").size()) << LocalService::mended;
        Refresh(player);
    }
    for (int i = 0; i < 5; ++i)
        NewPlayer();
    damage([] {}, false); // they are in the file, and no longer in its log
    Act(player, "loginmission", "{}");
    // Killed, the service leaves its log behind. The copy put in the file's place doesn't belong
    // to that log, which must not be applied to it.
    service->Kill();
    damage([&] { std::filesystem::rename(copy, file); }, false); // beside the log of the file before it
    EXPECT_EQ(LocalService::mended, "") << "it is taken as it is";
    Refresh(player);
    // The renaming has used up the copy, and the next case needs one.
    while (!std::filesystem::exists(copy))
        std::this_thread::sleep_for(std::chrono::milliseconds(10));

    // With neither file nor copy it begins anew, and says that there was none to use.
    damage(scramble, true);
    EXPECT_EQ(std::exchange(LocalService::mended, {}), "none");
    NewPlayer();
    const auto isKept = [](const auto& entry) { return entry.path().string().find(".damaged-") != std::string::npos; };
    const std::filesystem::directory_iterator files(folder);
    // The damaged files are set aside under another name, where something might still be saved
    // from them.
    EXPECT_GE(std::count_if(begin(files), end(files), isKept), 2);

    // An empty file with no copy beside it holds nothing to lose, so it counts as a first start
    // and nothing is reported.
    damage(empty, true); // as a first start on a full disk leaves the file
    EXPECT_EQ(LocalService::mended, "");
}

TEST_F(ServiceTest, WhereOnlyAnIndexIsDamagedNothingIsLost)
{
    const std::filesystem::path file = folder / "service.db";
    Player player = NewPlayer();
    service.reset();
    const int page = *Database(file).Get<int>("SELECT rootpage FROM sqlite_schema WHERE name = 'account_token'");
    {
        std::fstream bytes(file, std::ios::in | std::ios::out | std::ios::binary);
        const std::string content{std::istreambuf_iterator<char>(bytes), {}};
        // The search begins at the page of the index, so it finds the entry there and not the one
        // in the table. The token stands right before the id.
        const size_t id = content.find(player.id, static_cast<size_t>(page - 1) * 4096);
        bytes.seekp(static_cast<std::streamoff>(id) - 1) << 'x'; // the last letter of the token
    }
    service = std::make_unique<LocalService>(folder);
    Refresh(player);
    // He is found by his token although its entry was wrong, since the index is made anew from the
    // table.
    EXPECT_EQ(Account(player, "user")["statusCode"].ToInt(), 200);
    service.reset();
    EXPECT_EQ(Database(file).Get<std::string>("PRAGMA integrity_check"), "ok");
    // Now there is just the new file under its passing name, and the start has to take it instead
    // of beginning an empty one.
    std::filesystem::rename(file, folder / "service.db.new"); // the start that mended it was cut short
    service = std::make_unique<LocalService>(folder);
    Refresh(player);
}

// So who moves service.db moves everything.
TEST_F(ServiceTest, EndedByASignalItLeavesEverythingInItsFile)
{
    const std::filesystem::path file = folder / "service.db", moved = folder / "moved.db";
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) {
        Player player = NewPlayer();
        Act(player, "loginmission", "{}");
        service->Kill(signal);
        // The file is copied alone, without a log that may lie beside it. A change that was still
        // there would be missing from the copy.
        std::filesystem::copy_file(file, moved);
        EXPECT_EQ(
            Database(moved).Get<std::string>("SELECT data ->> '$.updateCount' FROM save WHERE user = ?", player.id),
            player.updateCount);
        // Copying onto an existing file fails, so the place is cleared for the next signal.
        std::filesystem::remove(moved);
        service = std::make_unique<LocalService>(folder);
    }
}

TEST_F(ServiceTest, LeavesTheRecordsOfANewerVersionAsTheyAre)
{
    const std::filesystem::path file = folder / "service.db";
    Player player = NewPlayer();
    service.reset();
    const auto addSteps = [&file](int steps) {
        // A higher step count makes the file look as if a later version had written it.
        Database(file).Do("UPDATE schema SET steps = steps + ? WHERE subject = 'saves'", steps);
    };
    const auto read = [&file] {
        std::ifstream bytes(file, std::ios::binary);
        return std::string{std::istreambuf_iterator<char>(bytes), {}};
    };
    addSteps(1);
    const std::string before = read();
    // The start is refused instead of reading records whose form it doesn't know.
    EXPECT_THROW(LocalService{folder}, std::runtime_error);
    // The contents are compared as a plain truth value, so a failure doesn't print two whole
    // databases.
    EXPECT_TRUE(read() == before);
    addSteps(-1);
    service = std::make_unique<LocalService>(folder);
    Refresh(player);
}

// A single byte is damaged, whether or not the text can still be read. Other players lose nothing.
TEST_F(ServiceTest, ADamagedSaveComesFromTheCopy)
{
    using std::filesystem::last_write_time;
    constexpr std::chrono::hours kDay(24);
    const std::filesystem::path file = folder / "service.db", copy = folder / "service.db.copy";
    Player player = NewPlayer(), other = NewPlayer();
    // It restarts the service and tells whether that start had to mend something.
    const auto start = [&] {
        service.reset();
        LocalService::mended.clear();
        service = std::make_unique<LocalService>(folder);
        return !std::exchange(LocalService::mended, {}).empty();
    };
    // It waits until there is a copy with another time than the last one, that is until a new one
    // has been made.
    const auto awaitCopy = [&](std::filesystem::file_time_type last) {
        while (!std::filesystem::exists(copy) || last_write_time(copy) == last)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
    };
    EXPECT_FALSE(start());
    awaitCopy({});
    // He plays on after the copy was made. If the whole file were taken back to it, his count
    // would fall behind.
    Unlock(other, 11);
    Act(other, "gamestart", Start(11));
    const std::string after = other.updateCount;
    const auto damage = [&](const char* damaged) {
        // The replacement is as long as what it replaces, so nothing in the file moves. One kind
        // breaks the text, the other leaves it readable but with a field of the wrong name.
        const std::string whole = damaged[0] == 'x' ? ",\"CostData\":" : "\"CostData\":";
        service.reset();
        std::fstream bytes(file, std::ios::in | std::ios::out | std::ios::binary);
        const std::string content{std::istreambuf_iterator<char>(bytes), {}};
        // In a row the id is followed at once by the save, so this finds the records of this
        // player and passes by those of others.
        const std::string row = player.id + "{";
        for (size_t at = content.find(row); at != content.npos; at = content.find(row, at + 1)) // older ones, too
            bytes.seekp(static_cast<std::streamoff>(content.find(whole, at))) << damaged;
    };
    // Both kinds have to be noticed, also the second, which still reads as JSON.
    for (const char* damaged : {"x\"CostData\":", "\"CostDatb\":"}) {
        damage(damaged);
        last_write_time(copy, last_write_time(copy) - kDay); // so the start makes another
        const auto last = last_write_time(copy);
        EXPECT_TRUE(start()) << damaged;
        Refresh(player);
        Refresh(other);
        // Just the damaged save comes from the copy, and his is as he left it.
        EXPECT_EQ(other.updateCount, after);
        awaitCopy(last);
        EXPECT_EQ(Database(copy, Database::AsItIs)
                      .Get<std::string>("SELECT data ->> '$.updateCount' FROM save WHERE user = ?", other.id),
                  after)
            << "the day's copy is made though the last one was read";
    }
    const auto ahead = last_write_time(copy) + 1000 * kDay; // the clock was wrong on that day
    // A copy dated in the future would count as fresh for years. The start has to make a new one
    // in spite of it.
    last_write_time(copy, ahead);
    EXPECT_FALSE(start());
    awaitCopy(ahead);

    damage("x\"CostData\":");
    // Now the copy is of no use either, so what can't be read is given up and the rest is kept.
    std::ofstream(copy) << std::string(9000, 'x');
    EXPECT_TRUE(start());
    Refresh(other);
    EXPECT_EQ(other.updateCount, after);
    EXPECT_EQ(Send(player, "ensureuserdata", "{}").error, "None") << "he begins anew";

    // What was paid for since the copy is not lost.
    awaitCopy({});
    constexpr const char* kPurchase = R"({"shopId":2001,"purchaseId":"a"})"; // 600 diamonds
    Act(other, "buyproduct", kPurchase);
    const auto mend = [&] {
        // A second opening brace makes the text unreadable without touching the others.
        Database(file).Do("UPDATE save SET data = '{' || data WHERE user = ?", other.id);
        EXPECT_TRUE(start());
        Refresh(other);
        Act(other, "buyproduct", kPurchase); // the store asks again
        EXPECT_EQ(other.save.CostData.GetReward(RewardType::Dia), 600);
    };
    // The copy is older than the purchase, so the store's repeat has to bring the diamonds.
    mend();
    Act(other, "loginmission", "{}");
    const auto last = last_write_time(copy) - kDay;
    // With the copy dated a day back, the start makes a new one, which holds the purchase and the
    // mission.
    last_write_time(copy, last);
    EXPECT_FALSE(start());
    awaitCopy(last);
    // This time the copy already knows of the purchase, so the same repeat must add nothing.
    mend();
    EXPECT_GT(other.save.CostData.GetTimer(TimerType::LoginMission)->c, 0) << "the copy is newer";
}

TEST_F(ServiceTest, TellsThatASaveIsUnreadable)
{
    Player player = NewPlayer();
    // The text is valid JSON, but a number stands where an object belongs. The service is running,
    // so no start gets to mend it, and it has to answer with an error of its own.
    Database(folder / "service.db").Do("UPDATE save SET data = '{\"CostData\":7}' WHERE user = ?", player.id);
    EXPECT_EQ(Send(player, "ensureuserdata", "{}").error, "InvalidUserData");
}

TEST_F(ServiceTest, ASaveFollowsTheVersionOfItsGame)
{
    Player player = NewPlayer();
    // An empty or older version is raised to the present one, and a later one is left alone. The
    // parts count as numbers: as text 1.10.0 would come before 1.5.12.
    for (const auto& [before, after] :
         {std::pair(std::string(), Application::kVersion), {"1.5.12", Application::kVersion}, {"1.10.0", "1.10.0"}}) {
        Change(player, [before = before](ServerData& save) { save.Version = before; });
        Refresh(player);
        EXPECT_EQ(player.save.Version, after);
        // There is one player in the database, so no condition is needed.
        EXPECT_EQ(Database(folder / "service.db").Get<std::string>("SELECT data ->> '$.Version' FROM save"), after);
        Act(player, "loginmission", "{}");
    }

    // He is made by hand, because NewPlayer would already have made his save under the present
    // version.
    Player first; // whose game calls itself one of the first, which began in the highest league
    first.token = Account(first, "guest")["json"]["token"].Text();
    first.id = Account(first, "user")["json"]["row"]["gamerId"].Text();
    GetKey(first);
    Post("/user/ensureuserdata", {{"Token", first.key}, {"UserId", first.id}, {"Version", "1.0.0"}}, "{}");
    Refresh(first);
    // The version that his game claims must not give him the start of those days.
    EXPECT_EQ(first.save.QuestData.GetTier(RankType::Rank_Crocodile), QuestData::RankTier::Bronze);
}

// The computer's clock was a year ahead, and is right again.
TEST_F(ServiceTest, NothingStaysClosedUntilAFalseDate)
{
    // The service reads the settings again while it runs, so this moves its clock by so many days.
    const auto set = [this](int days) { std::ofstream(folder / "service.json") << R"({"days":)" << days << "}"; };
    Player player = NewPlayer();
    Act(player, "loginmission", "{}");
    // Month and currency are kept from before the jump, to see that both return with the right
    // time.
    const int month = player.save.QuestData.month;
    const RewardType currency = player.save.QuestData.weeklyRank.tc;
    set(365);
    // These three leave dates a year ahead in the save, which could block him for that long once
    // the clock is right.
    Act(player, "attend", R"({"sort":0})");
    Act(player, "resetdailyshop", R"({"isAds":false})");
    Act(player, "gamestart", Start(kFirstStage));
    Change(player, [](ServerData& save) { save.QuestData.weeklyRank.tc = RewardType::Sotang; }); // of that week
    set(0);
    // The battle seems to begin after its end, and still its result is taken.
    Act(player, "playmap", Won(kFirstStage)); // begun in the future
    EXPECT_EQ(player.save.QuestData.month, month);
    EXPECT_EQ(player.save.QuestData.weeklyRank.tc, currency);
    set(2); // the shop's day begins some minutes after midnight
    // Act fails the test on a refusal, so it is enough that both can be done again on a later day.
    Act(player, "attend", R"({"sort":0})");
    Act(player, "resetdailyshop", R"({"isAds":false})");
}

TEST_F(ServiceTest, VouchesForPlayersInTheChat)
{
    Player player = NewPlayer(), other = NewPlayer();
    EXPECT_EQ(Bridge(player, "GetChatProfile"), "ERROR:UserNotExist"); // he has no name yet
    Account(player, "nickname", R"({"nickname":"Anna"})");
    const std::string profile = Bridge(player, "GetChatProfile");
    // It hands in a proof and returns the token, or an empty text if the service refused it.
    const auto token = [this](Player& who, const std::string& proof) {
        JsonValue reply;
        Json::Read(PostAs(who, "/user/getchatcustomtoken", Json::Write(JsonValue(JsonObject{{"proof", proof}}))).body,
                   reply);
        return reply["Result"]["Token"].ToText();
    };
    EXPECT_TRUE(token(player, profile).starts_with(player.id + "."));
    // The proof was made out for another player and is worth nothing in his hands.
    EXPECT_EQ(token(other, profile), "");
    std::string forged = profile;
    // The name is part of what was vouched for, so changing it makes the proof void.
    forged.replace(forged.find("Anna"), 4, "Otto");
    EXPECT_EQ(token(player, forged), "");
    EXPECT_EQ(token(player, "{"), "");

    EXPECT_EQ(Bridge(player, "SyncGuildLevel"), "ERROR:NotGuildMember");
    EXPECT_EQ(Bridge(player, "Nonsense"), "ERROR:UnknownAction");
}

TEST_F(ServiceTest, WhoAsksForMuchHoldsUpHimself)
{
    Player greedy = NewPlayer(), other = NewPlayer();
    // The body grows beyond 200'000 letters, of which each pair is one more id to look at.
    std::string body = R"({"ids":[0)";
    while (body.size() < 200'000)
        body += ",0";
    body += "]}";
    // A known player may send that much and is refused for what it says. A stranger without a key
    // is turned away for the size alone.
    EXPECT_EQ(Send(greedy, "sellitem", body).error, "InvalidRequest");
    Player stranger;
    EXPECT_EQ(Account(stranger, "guest", body)["statusCode"].ToInt(), 413);
    EXPECT_EQ(PostAs(stranger, "/user/signin", body).status, 413);

    std::vector<Task<HttpReply>> flood;
    for (int i = 0; i < 100; ++i)
        flood.push_back(Http::Post(service->Address() + "/user/sellitem", HeadersOf(greedy), body));
    // The first answer shows that the service is in the middle of the flood, which is when the
    // other player asks.
    while (std::ranges::none_of(flood, &Task<HttpReply>::IsDone))
        Loop::Step();
    Refresh(other);
    // Fewer than 50 of the 100 may be done when he has his answer, so he didn't have to wait for
    // the whole queue.
    EXPECT_LT(std::ranges::count_if(flood, &Task<HttpReply>::IsDone), std::ssize(flood) / 2);
}

TEST_F(ServiceTest, ShortCallsDoNotWaitForLongOnes)
{
    Player other = NewPlayer();
    std::string body = R"({"userIds":[")";
    while (body.size() < 200'000)
        body += "a\",\"";
    body += "\"]}";
    std::vector<Task<HttpReply>> flood;
    // The accounts are entered directly, as seventy sign-ins would take long. The table holds the
    // hash of the key, so here each id is also the key.
    Database database(folder / "service.db");
    for (int i = 0; i < 70; ++i) { // each from another player
        const std::string id = "player" + std::to_string(i);
        database.Do("INSERT INTO account (id, kind, identity, created, key) VALUES (?1, 1, ?1, '', ?2)", id,
                    Crypto::Sha256(id));
    }
    Refresh(other); // if players simply took turns, he would come last
    for (int i = 0; i < 70; ++i) {
        Player one;
        one.key = one.id = "player" + std::to_string(i);
        flood.push_back(Http::Post(service->Address() + "/user/getchatheroids", HeadersOf(one), body));
    }
    Refresh(other);
    // Fewer than 46 of the 70 may be done by then, although each of them comes from a player who
    // has as much right to a turn as he has.
    EXPECT_LT(std::ranges::count_if(flood, &Task<HttpReply>::IsDone), std::ssize(flood) * 2 / 3);
}

TEST_F(ServiceTest, TurnsAwayOldGamesAndAllDuringMaintenance)
{
    Player player = NewPlayer();
    JsonValue configuration;
    Json::Read(PostAs(player, "/remoteconfig", R"({"version":"1.6.7"})").body, configuration);
    EXPECT_TRUE(configuration["Result"]["Guild"].IsBool());

    const auto set = [this](const std::string& text) { std::ofstream(folder / "service.json") << text; };
    const HttpHeaders before = HeadersOf(player, "1.6.0"); // who was shown other prices
    // Without settings the service has a lowest version of its own, which this game doesn't reach.
    EXPECT_EQ(Post("/user/ensureuserdata", before, "{}").status, 426);
    set(R"({"minVersion":"1.6.0"})");
    // The settings can lower that limit as well as raise it, as the next case does against the
    // present game.
    EXPECT_EQ(Post("/user/ensureuserdata", before, "{}").status, 200);
    set(R"({"minVersion":"1.7.0","version":"1.8.0","updateType":"2"})");
    EXPECT_EQ(Send(player, "ensureuserdata", "{}").status, 426);
    EXPECT_EQ(Account(player, "version")["json"]["version"].Text(), "1.8.0");

    for (const std::string status : {"1", "2"}) { // offline, maintenance
        set(R"({"serverStatus":")" + status + R"("})");
        EXPECT_EQ(Send(player, "gamestart", Start(kFirstStage)).error, "ServerMaintenance");
    }
    EXPECT_EQ(Account(player, "login")["statusCode"].ToInt(), 503);
    // This call is still answered during maintenance, so a game can learn why it is kept out.
    EXPECT_EQ(Account(player, "status")["json"]["serverStatus"].Text(), "2");

    // A half-written or empty file keeps players out, instead of opening the service with settings
    // that nobody chose.
    for (const char* unreadable : {"{ half a fi", ""}) {
        set(unreadable);
        EXPECT_EQ(Send(player, "gamestart", Start(kFirstStage)).error, "ServerMaintenance");
    }
    // Without the file the defaults hold, and those let him play.
    std::filesystem::remove(folder / "service.json");
    Act(player, "gamestart", Start(kFirstStage));

    set(R"({"version":"2","minVersion":"2"})"); // no versions
    // A single number isn't taken for a version, so both fall back to the game's own. Otherwise a
    // slip in the settings would shut out each player.
    EXPECT_EQ(Account(player, "version")["json"]["version"].Text(), Application::kVersion);
    EXPECT_EQ(Account(player, "version")["json"]["minVersion"].Text(), Application::kVersion);
}

} // namespace
