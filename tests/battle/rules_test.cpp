// Stats that act on merges, synergies and buff offers, on a field of plain fighters.
#include "battle/buffs/buff_helper.h"
#include "battle/fighters/crowd_control.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/synergies/synergy_manager.h"
#include "battle/tables.h"
#include "core/events/event_manager.h"
#include "core/player_files.h"
#include "engine/assets/asset_root.h"
#include "engine/engine.h"
#include "engine/templates/template.h"
#include "engine/time/loop.h"
#include "paths.h"
#include "rules/stats/stat_type.h"
#include "rules/units/unit_helper.h"

#include <gtest/gtest.h>

#include <set>

namespace {

// A fighter with 100 hit points whatever the tables or the extra data say. It returns to the
// manager at the moment it dies, so a count taken right after a death is already without it.
class PlainFighter final : public BattleEntity
{
public:
    void SetUnit(UnitType type, Team newTeam, const ExtraData& extra) override
    {
        // The base comes first, as it could otherwise overwrite the hit points set here.
        BattleEntity::SetUnit(type, newTeam, extra);
        SetFullHp(100);
        SetHp(100);
    }
    void Dead() override
    {
        BattleEntity::Dead();
        UnitManager::Return(*this);
    }
};
class PlainMap final : public Map
{
public:
    void OnFirstFrame() override {}
};

class RulesTest : public testing::Test
{
protected:
    // GoogleTest calls this once for each suite, and the derived fixtures inherit it. In a full
    // run it therefore runs for RulesTest, SynergyTest and OfferTest, so whatever is registered
    // here has to bear being registered again.
    static void SetUpTestSuite()
    {
        SetAssetRoot(GAME_ASSETS);
        RegisterEngineTypes();
        AtStart::RunAll();
        Types::Add<PlainFighter>();
        Templates::Define("PlainFighter", "<Object> <PlainFighter/> </Object>");
        Templates::Define("NoMap", "<Object/>");
    }
    RulesTest()
    {
        // The members files and tables are built before this body, so the changes meet fresh
        // tables. A UnitCount of 1 gives each card of these units a single fighter, which lets the
        // tests count cards and fighters alike.
        for (const int unit : {201, 202, 203, 204, 205, 401, 402, 518, 1001})
            Tables::Change(Chart::Chart_Unit, unit, {{"Resource", "PlainFighter"}, {"UnitCount", "1"}});
        Tables::Change(Chart::Chart_MapManager, 11, {{"Prefab", "NoMap"}});
        StartBattle(11);
    }
    ~RulesTest() override
    {
        // Members are destroyed after this body, so the loop is emptied while files and tables
        // still exist.
        Loop::Reset();
        EventManager::Initialize();
    }

    void StartBattle(int mapId)
    {
        // Clearing first makes it possible to start another battle within a test. The loadout goes
        // in before the managers are created, and the hero and the deck are set after them, so
        // that the managers' own setup cannot replace these two.
        Loop::Reset();
        EventManager::Initialize();
        OutGameData loadout;
        loadout.mapId = mapId;
        GameManager::SetOutData(loadout);
        Object& battle = NewObject("battle");
        battle.Add<UnitManager>();
        battle.Add<StatManager>();
        battle.Add<SynergyManager>();
        battle.Add<BuffManager>();
        battle.Add<MapManager>();
        UnitManager::e_hero = UnitType::Hero_101;
        UnitManager::e_units_equiped = {Unit(201), Unit(202)};
    }

    static UnitType Unit(int number) { return static_cast<UnitType>(number); }
    static void Hold(std::initializer_list<int> units)
    {
        for (const int unit : units)
            UnitManager::AddMyUnitCard(Unit(unit));
    }
    // Without an id the stat counts for everybody. Stats of the same type and id are added up into
    // one entry, so a test that needs two separate entries has to give them different ids.
    static void Give(StatType type, std::vector<float> values, std::vector<int> etc = {}, int id = Stat::STAT_GLOBAL)
    {
        StatManager::AddStat(type, Team::A, Stat(type, id, std::move(values), std::move(etc)));
    }
    // Reads the first value only, as the sum of the entry for this id and the global one. The
    // default of 0 thus shows what everybody gets, as long as nothing is stored under 0 itself.
    static float Value(StatType type, int id = 0) { return StatManager::GetStatValueWithID(type, Team::A, id); }
    // Only announces a merge; no cards are joined. Tests that need the cards to change call
    // UnitManager::Merge instead.
    static void Merge() { EventManager::Invoke_Event(UEventType::UnitMerged, Unit(401)); }

    PlayerFiles files;
    Tables tables;
};

// ---- Synergies

class SynergyTest : public RulesTest
{
protected:
    // Two kinds out of 201, 202 and 203 reach the first stage and three the second. A stat reads
    // as type, then its values: 1011|30/5 is Att_Percent_Up with 30 at index 0 and 5 at index 1.
    // With Global at 0 it goes to the three units and to nobody else.
    SynergyTest()
    {
        Tables::Change(Chart::Chart_Synergy, 1,
                       {{"Unit_ID", "201/202/203"},
                        {"Count_1", "2"},
                        {"Count_2", "3"},
                        {"Stat_1", "1011|10/1"},
                        {"Stat_2", "1011|30/5"},
                        {"Global", "0"}});
    }
    static void Drop(int unit) { UnitManager::RemoveMyUnitCard(UnitManager::GetMyCard(Unit(unit))); }
    // Makes the synergy count the cards afresh. The unit named in the event need not be the one
    // that left: the first test below drops 202 and still announces 201.
    static void Recount() { EventManager::Invoke_Event(UEventType::UnitCountChanged, Unit(201), Team::A, false); }
};

TEST_F(SynergyTest, GrowsWithTheKindsHeld)
{
    // A bonus from another source on a unit of the synergy, to show later that taking the synergy
    // back leaves it alone.
    Give(StatType::Att_Percent_Up, {100, 0}, {}, 203);
    // Two cards of one kind count once, so the synergy stands at 1 of the 2 it needs.
    Hold({201, 201});
    EXPECT_EQ(SynergyManager::GetCount(SynergyType::Valor), 1);
    EXPECT_EQ(Value(StatType::Att_Percent_Up, 201), 0);
    Hold({202});
    EXPECT_EQ(Value(StatType::Att_Percent_Up, 201), 10);
    EXPECT_EQ(Value(StatType::Att_Percent_Up, 203), 110) << "all units of the synergy, held or not";
    EXPECT_EQ(Value(StatType::Att_Percent_Up, 204), 0);
    // Adds to the count without a card: 2 kinds + 1 = 3. The second stage replaces the first, so
    // the value is 30 and not 10 + 30.
    SynergyManager::AddSynergy(SynergyType::Valor, 1);
    EXPECT_EQ(Value(StatType::Att_Percent_Up, 201), 30);
    EXPECT_EQ(StatManager::GetStatValueWithID(StatType::Att_Percent_Up, Team::A, 201, 1), 5);

    // One kind is left, and the added 1 still counts, which makes 2 and leads back to the first
    // stage. Without that 1 the count falls below 2 and the synergy's entries go altogether.
    Drop(202);
    Recount();
    EXPECT_EQ(Value(StatType::Att_Percent_Up, 201), 10);
    SynergyManager::AddSynergy(SynergyType::Valor, -1);
    EXPECT_FALSE(StatManager::IsStat(StatType::Att_Percent_Up, Team::A, 201));
    EXPECT_EQ(Value(StatType::Att_Percent_Up, 203), 100) << "what others gave stays";
    // The synergy went through both stages and back, yet it began just once.
    EXPECT_EQ(SynergyManager::everActivatedSynergies().at(SynergyType::Valor), 1);
}

TEST_F(SynergyTest, EnemiesOfTheSameKindChangeNothing)
{
    Hold({201, 202});
    EventManager::Invoke_Event(UEventType::UnitCountChanged, Unit(201), Team::B, true);
    EXPECT_FALSE(StatManager::IsStat(StatType::Att_Percent_Up, Team::B));
    EXPECT_EQ(Value(StatType::Att_Percent_Up, 201), 10);
}

TEST_F(SynergyTest, AMergeAtTheEdgeDoesNotBeginItAnew)
{
    // Replaces the list of units only; the counts of the fixture stay, so two kinds are still
    // enough.
    Tables::Change(Chart::Chart_Synergy, 1, {{"Unit_ID", "201/202/401"}});
    Hold({201, 201, 202});
    // Merging uses up both cards of 201, which for a moment leaves 202 as the only kind, below the
    // 2 needed. With 401 there are two kinds again. A count taken in between would end the synergy
    // and begin it a second time.
    UnitManager::Merge(Unit(201));
    EXPECT_TRUE(UnitManager::IsMyCard(Unit(401)));
    EXPECT_EQ(SynergyManager::everActivatedSynergies().at(SynergyType::Valor), 1);
}

TEST_F(SynergyTest, BirdStackStaysInItsBounds)
{
    // 8 + 8 would be 16, but the second argument limits the stack to 10.
    SynergyManager::AddBirdAtkStack(8, 10);
    SynergyManager::AddBirdAtkStack(8, 10);
    EXPECT_EQ(SynergyManager::GetBirdAtkStack(), 10);
    EXPECT_EQ(Value(StatType::Synergy_23), 0) << "its own entry, not everybody's";
    // The limit is out of reach here, so the lower bound alone is at work: 10 - 50 ends at 0.
    SynergyManager::AddBirdAtkStack(-50, std::numeric_limits<float>::max());
    EXPECT_EQ(SynergyManager::GetBirdAtkStack(), 0);
}

TEST_F(SynergyTest, BirdsKeepScarecrowsAmongTheEnemies)
{
    const auto scarecrows = [] { return UnitManager::GetUnitCnt(UnitType::Mon_Scarecrow, Team::B); };
    const auto wait = [](float seconds) {
        // Steps whole frames at 60 a second, so wait(3.5f) makes 210 steps.
        for (int frames = Round(seconds * 60); frames > 0; --frames)
            Loop::Step();
    };
    const auto killOne = [] { UnitManager::GetUnits(Team::B, UnitType::Mon_Scarecrow).at(0)->Dead(); };
    // The first frames have to pass before the map is set, or a hero would join the field and
    // disturb the counts.
    wait(0.1f); // without a map no hero comes
    MapManager::instance->SetMap(NewObject("map").Add<PlainMap>());
    SynergyManager::AddSynergy(SynergyType::Bird, 2);
    EXPECT_EQ(scarecrows(), 4);
    killOne();
    // The same 3.5 seconds bring the scarecrows back further down, so here it is the lack of other
    // enemies that holds them off, not the time.
    wait(3.5f);
    EXPECT_EQ(scarecrows(), 3) << "nobody is there to hide among";

    // With a monster on the field the wait can run. The deaths leave 2 and then 1, and 4 seconds
    // after the first death nothing has come, since the second one restarted the wait. Another 1.5
    // seconds make 3.5 since the last death, and all 4 stand again at once.
    UnitManager::SummonMonster(Unit(1001), Team::B, {});
    killOne();
    wait(2);
    killOne();
    wait(2);
    EXPECT_EQ(scarecrows(), 1) << "each death begins the wait anew";
    wait(1.5f);
    EXPECT_EQ(scarecrows(), 4);

    // Changing the room clears the scarecrows but not the synergy, so the wait begins and fills
    // the field again.
    EventManager::Invoke_Event(UEventType::KelmirRoomChanged, nullptr, nullptr);
    EXPECT_EQ(scarecrows(), 0);
    wait(3.5f);
    EXPECT_EQ(scarecrows(), 4);
    // Losing the synergy takes the scarecrows away and has to end the refilling too, hence the
    // long wait before the second look.
    SynergyManager::AddSynergy(SynergyType::Bird, -2);
    EXPECT_EQ(scarecrows(), 0);
    wait(4);
    EXPECT_EQ(scarecrows(), 0);
}

// ---- Stats that act

TEST_F(RulesTest, MergesRaiseAGradesFactor)
{
    // Value reads with id 0 and so doesn't see the entry under 3 itself, only what it does: each
    // merge adds its 5 to the common 2, giving 7, 12 and 17.
    Give(StatType::Unit_Grade_Atk_Mul_When_Merge, {5}, {}, 3);
    Give(StatType::Unit_Grade_Atk_Mul_When_Merge, {2});
    for (const float expected : {7, 12, 17}) {
        Merge();
        EXPECT_EQ(Value(StatType::Unit_Grade_Atk_Mul_When_Merge), expected);
    }
}

TEST_F(RulesTest, AMergeChangesUpToThreeNormalUnits)
{
    Give(StatType::Change_Normal_Unit_To_Random_On_Merge, {1});
    // One number below the limit of three and one above it: with 2 cards both are changed, with 5
    // three are changed and two stay.
    for (const size_t held : {2, 5}) {
        UnitManager::RemoveAllUnitCards(Team::A);
        for (size_t i = 0; i < held; ++i)
            Hold({201});
        // A copy, because the list itself changes with the merge. Cards are then compared by
        // handle and not by type, as a new card may well be of the type it replaces.
        const std::vector<UnitManager::Card> before = UnitManager::GetMyCards();
        Merge();
        const std::vector<UnitManager::Card>& after = UnitManager::GetMyCards();
        const auto kept = std::ranges::count_if(
            before, [&after](const auto& card) { return std::ranges::find(after, card) != after.end(); });
        EXPECT_EQ(after.size(), held);
        EXPECT_EQ(held - static_cast<size_t>(kept), std::min<size_t>(held, 3));
        for (const UnitManager::Card& card : after)
            EXPECT_EQ(UnitHelper::GetUnitInGrade(card->t), UnitGrade::Normal);
    }
}

TEST_F(RulesTest, UnitsThatAMergeBringsHaveTheGradesOfTheirSources)
{
    constexpr StatType kStat = StatType::Add_Unit_When_Merged;
    UnitManager::e_units_equiped = {Unit(201)};
    // The 100 leaves nothing to chance. The two entries differ in their second value, and one
    // brings 201, the other 401. They need different ids, since under a common one they would add
    // up to a single {200, 1}.
    Give(kStat, {100, 0}, {}, 110);
    Give(kStat, {100, 1});
    Merge();
    EXPECT_TRUE(UnitManager::IsMyCard(Unit(201)));
    EXPECT_TRUE(UnitManager::IsMyCard(Unit(401)));
}

TEST_F(RulesTest, AMergesAttackBonusStacksUpToItsLimit)
{
    // The second value is the step and the third the number of steps: 10, then 20, and the third
    // merge adds nothing.
    Give(StatType::Unit_Atk_Up_When_Merge_Stackable, {5, 10, 2});
    // The fighter has to be there before the merges, as the bonus is read from him.
    Hold({201});
    const BattleEntity* fighter = UnitManager::GetUnits(Team::A).at(0);
    for (const float expected : {10, 20, 20}) {
        Merge();
        EXPECT_EQ(fighter->GetCCValue(CrowdControl::Att), expected);
    }
}

TEST_F(RulesTest, LowerKindsStrengthenTheHighest)
{
    Give(StatType::Legendary_Myth_Unit_Atk_Up_By_Normal_Rare_Hero_Count, {2, 40});
    // Kinds are counted, not cards: two of 201 make one, and the 40 comes when 202 makes the
    // second.
    Hold({201, 201});
    EXPECT_EQ(Value(StatType::Legend_God_Unit_Atk_Per_Up, 209), 0);
    Hold({202});
    EXPECT_EQ(Value(StatType::Legend_God_Unit_Atk_Per_Up, 209), 40);
}

// ---- Offers

class OfferTest : public RulesTest
{
protected:
    using Offers = std::vector<Buff_Select>;

    static void Take(const Buff_Select& offer) { EventManager::Invoke_Event(UEventType::BuffAdded, offer); }
    static void TakeTwo()
    {
        // Gets past the first two choices, which offer plain units and nothing else.
        for (int i = 0; i < 2; ++i)
            Take(Buff_Select(BuffType::Unit_Add, Unit(201)));
    }
    // Many draws, to see whatever may come.
    template <class Check>
    static void Draw(int count, bool isWave, Check check, const Offers& exclude = {})
    {
        // Stops at the first failure, so that one fault isn't reported 200 times. The assertion
        // below leaves only this function, not the test that called it.
        for (int i = 0; i < 200 && !testing::Test::HasFailure(); ++i) {
            const Offers offers = BuffManager::GetRandBuff(kUnits, count, isWave, exclude);
            ASSERT_EQ(offers.size(), static_cast<size_t>(count));
            check(offers);
        }
    }
    static bool IsUnit(const Buff_Select& offer) { return offer.buffType == BuffType::Unit_Add; }

    // Mixes normal units with higher ones, so that a choice by grade has something to leave out.
    static inline const std::vector<UnitType> kUnits = {Unit(403), Unit(404), Unit(201), Unit(202),
                                                        Unit(203), Unit(204), Unit(401), Unit(402)};
};

TEST_F(OfferTest, TheFirstTwoChoicesArePlainUnits)
{
    const auto isPlain = [](const Offers& offers) {
        std::set<UnitType> kinds;
        for (const Buff_Select& offer : offers) {
            EXPECT_TRUE(IsUnit(offer));
            EXPECT_EQ(offer.etc, 1);
            EXPECT_EQ(UnitHelper::GetUnitInGrade(offer.unitType), UnitGrade::Normal);
            kinds.insert(offer.unitType);
        }
        EXPECT_EQ(kinds.size(), 3u);
    };
    Draw(3, false, isPlain);
    Take(Buff_Select(BuffType::Unit_Add, Unit(201)));
    Draw(3, false, isPlain);
    Take(Buff_Select(BuffType::Unit_Add, Unit(201)));

    // Other offers come by chance, so it is enough that one turns up somewhere in all the draws.
    bool isOther = false;
    Draw(3, false, [&isOther](const Offers& offers) { isOther |= !std::ranges::all_of(offers, IsUnit); });
    EXPECT_TRUE(isOther);
}

TEST_F(OfferTest, WavesOfferWhatTheTableSays)
{
    TakeTwo();
    Draw(3, true, [](const Offers& offers) {
        for (const Buff_Select& offer : offers) {
            if (IsUnit(offer))
                EXPECT_NE(UnitHelper::GetUnitInGrade(offer.unitType), UnitGrade::Normal);
            else
                EXPECT_TRUE(BuffManager::GetData(offer.buffType).WaveBuff);
        }
    });
}

TEST_F(OfferTest, NothingIsOfferedAgainInPlaceOfItself)
{
    TakeTwo();
    // Holding 201 gives a buff for that unit a reason to be offered, so that its exclusion is put
    // to the test. An offer counts as the same when both buff and unit agree; another buff for 201
    // may come.
    Hold({201});
    const Offers exclude = {Buff_Select(BuffType::Unit_Add, Unit(202)), Buff_Select(BuffType::Unit_Aspd, Unit(201))};
    Draw(
        1, false,
        [&exclude](const Offers& offers) {
            for (const Buff_Select& old : exclude)
                EXPECT_FALSE(offers[0].buffType == old.buffType && offers[0].unitType == old.unitType);
        },
        exclude);
}

TEST_F(OfferTest, ALimitCountsForEachUnit)
{
    TakeTwo();
    Hold({201, 202});
    // With 201 at its limit, 202 is the one held unit left for this buff. The kinds are gathered
    // over all draws, because a single one may not contain the buff at all.
    Take(Buff_Select(BuffType::Unit_Atk, Unit(201))); // once each
    std::set<UnitType> kinds;
    Draw(3, false, [&kinds](const Offers& offers) {
        for (const Buff_Select& offer : offers)
            if (offer.buffType == BuffType::Unit_Atk)
                kinds.insert(offer.unitType);
    });
    EXPECT_EQ(kinds, std::set{Unit(202)});
}

TEST_F(OfferTest, WhatIsForOneUnitNamesIt)
{
    const auto explain = [](BuffType type, UnitType unit) { return BuffHelper::GetBuffExplain({type, unit, 0, 0, 0}); };
    EXPECT_TRUE(explain(BuffType::Unit_Atk, Unit(201)).starts_with(UnitHelper::GetUnitName(Unit(201)) + "\n"));
    EXPECT_EQ(explain(BuffType::All_Unit_Atk, UnitType::None).find('\n'), std::string::npos);
}

TEST_F(OfferTest, WithoutAnyUnitThereIsStillACard)
{
    // With no units to choose from, the list is still filled to the asked size, beginning with one
    // Unit_01.
    const Offers offers = BuffManager::GetRandBuff({}, 3, false);
    ASSERT_EQ(offers.size(), 3u);
    EXPECT_EQ(offers[0].unitType, UnitType::Unit_01);
    EXPECT_EQ(offers[0].etc, 1);
}

TEST_F(OfferTest, StatsPutMarks)
{
    Give(StatType::Curse_Add_Atk_Minus_At_Buff, {7});
    Give(StatType::Hero_308_1, {100});
    Give(StatType::Buff_Has_All_Atk_Buff, {100, 15});
    // Both bounds are 1001, which leaves no choice of monster, just as the values of 100 leave
    // nothing to chance in the other marks.
    Give(StatType::Buff_Has_Summon_Mon, {}, {1001, 1001});
    Give(StatType::Synergy_21, {100});
    Give(StatType::SUnit_43_2, {100});
    Draw(3, false, [](const Offers& offers) {
        const auto count = [&offers](auto isMarked) { return std::ranges::count_if(offers, isMarked); };
        EXPECT_EQ(count([](const Buff_Select& o) { return o.curseValue == 7; }), 1);
        EXPECT_EQ(count([](const Buff_Select& o) { return o.skull; }), 1);
        EXPECT_EQ(count([](const Buff_Select& o) { return o.allAtkUp == 15; }), 1);
        EXPECT_EQ(count([](const Buff_Select& o) { return o.summonMonID == 1001; }), 1);
        // These two marks have fixed places, while the ones counted above may sit on any one of
        // the three offers.
        EXPECT_TRUE(offers[0].mystery);
        EXPECT_TRUE(offers[1].rune);
        EXPECT_EQ(count([](const Buff_Select& o) { return o.hero_311 || o.bomb; }), 0);
    });
}

TEST_F(OfferTest, ATakenOfferBecomesAStat)
{
    // The rows behind the two buffs taken below get known stats and values, so that the sums don't
    // depend on the shipped tables.
    Tables::Change(Chart::Chart_Buff, 102, {{"StatType", "1011"}, {"Normal_1", "15"}});
    Tables::Change(Chart::Chart_Buff, 127, {{"StatType", "1050"}, {"Normal_1", "20"}});
    Give(StatType::Buff_Unit_Atk_Hp_Up, {5});
    Take(Buff_Select(BuffType::Unit_Atk, Unit(201)));
    Take(Buff_Select(BuffType::Unit_Atk, Unit(201)));
    // Two times the 15 of the table. The 5 given above doesn't go into the buff of a single unit;
    // it shows in the one for all units, where 20 + 5 = 25.
    EXPECT_EQ(Value(StatType::Att_Percent_Up, 201), 30);
    EXPECT_EQ(Value(StatType::Att_Percent_Up, 202), 0);
    EXPECT_EQ(BuffManager::GetBuffCnt(BuffType::Unit_Atk, Unit(201)), 2);

    Buff_Select offer(BuffType::All_Unit_Atk, UnitType::None);
    offer.curseValue = 3;
    offer.allAtkUp = 8;
    Take(offer);
    EXPECT_EQ(StatManager::GetStatValue(StatType::InGame_All_Unit_Atk_Per_Up, Team::A), 25);
    // The curse is carried as a positive number and becomes a negative stat.
    EXPECT_EQ(StatManager::GetStatValue(StatType::InGame_All_Unit_Atk_Minus, Team::A), -3);
    EXPECT_EQ(Value(StatType::Buff_All_Atk_Mul), 8);
}

} // namespace
