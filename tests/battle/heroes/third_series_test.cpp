/*
 * Tests the heroes of the third series together with the tokens that fight beside them. A test
 * writes a hero's values with Set, summons him and then causes what feeds his power: deaths,
 * merges, eaten objects or broken barrels. The outcome is read from his attack, from the stats of
 * his side, from crowd control on enemies or from the list that Tokens collects. Several tests
 * step just over a duration from the table, so values and running times have to be changed
 * together.
 */
#include "battle/heroes/hero_field.h"
#include "characters/heroes/hero_313.h"
#include "characters/heroes/hero_tokens.h"
#include "core/events/event_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/stats/stat_type.h"

namespace {

class ThirdSeries : public HeroField
{
protected:
    // The skin is kept in two places that outlive the fixture. It is put back here, so that the
    // next test starts without one even if this test ended early.
    ~ThirdSeries() override
    {
        GameManager::outData().skinID = 0;
        UnitManager::skinID = 0;
    }

    // The row is the number behind the type, so a cast lets it serve units that are no heroes as
    // well.
    static void Set(UnitType hero, const Tables::Cells& cells)
    {
        Tables::Change(Chart::Chart_Unit, static_cast<int>(hero), cells);
    }
    // Picks from the units of side A those whose class is Token or derives from it. The list shows
    // one moment only: tokens that rise or vanish later don't change it, so the tests ask anew
    // after each run.
    template <class Token>
    static std::vector<Token*> Tokens()
    {
        std::vector<Token*> tokens;
        for (BattleEntity* own : UnitManager::GetUnits(A))
            if (auto* token = dynamic_cast<Token*>(own))
                tokens.push_back(token);
        return tokens;
    }
    // Derives from BuffIcons to look into its list of icons.
    struct Icons : BuffIcons
    {
        static bool Has(BuffIconType type) { return std::ranges::count(icons, type, &Icon::type) > 0; }
    };
    // Only the event is sent and no units need to be there. Each call counts as one merge.
    static void Merge() { EventManager::Invoke_Event(UEventType::UnitMerged, UnitType::Unit_01); }
};

} // namespace

TEST_F(ThirdSeries, AllFightInAllTheirSkins)
{
    for (const UnitType type : HeroHelper::GetAllHeroes()) {
        std::vector<int> skins = HeroHelper::GetSkinList(type);
        // Stands for the hero without a skin, so that each type is tried at least once.
        skins.push_back(0);
        for (const int skin : skins) {
            SCOPED_TRACE(std::to_string(static_cast<int>(type)) + " " + std::to_string(skin));
            End(); // heroes are pooled by type, whatever they wear
            Begin(1);
            // The new battle starts empty and needs its managers again before a hero can be
            // summoned.
            Furnish();
            GameManager::outData().skinID = UnitManager::skinID = skin;
            Hero& hero = Summon(type);
            // Each type must have brought a class of its own and not the plain Hero.
            EXPECT_NE(typeid(hero), typeid(Hero));
            Unit& enemy = Dummy({1, 0});
            Run(1.5f);
            EXPECT_GT(Lost(enemy), 0);
        }
    }
}

TEST_F(ThirdSeries, ThePriestBringsTheFallenBack)
{
    Set(UnitType::Hero_301, {{"Value_1", "100"}, {"Value_2", "50"}, {"Value_3", "10"}, {"Value_4", "10"}});
    Hero& hero = Summon(UnitType::Hero_301);
    const float att = hero.GetAtt();
    // No time runs after the death, so the unit has to be back when Dead returns: with half its
    // health, as Value_2 is 50, while the priest's attack rises by 10 percent.
    Place(201, A, {3, 0}).Dead();
    ASSERT_EQ(UnitManager::GetUnitCnt(UnitType::Unit_01, A), 1);
    EXPECT_FLOAT_EQ(UnitManager::GetUnits(A, UnitType::Unit_01)[0]->GetHpRatio(), 0.5f);
    EXPECT_FLOAT_EQ(hero.GetAtt(), att * 1.1f);
    Place(643, A, {3, 0}).Dead();
    EXPECT_EQ(UnitManager::GetUnitCnt(UnitType::SUnit_Rune, A), 0) << "nobody could ever merge it";
}

TEST_F(ThirdSeries, ThornsFlyOnlyAtEnemiesInRange)
{
    Set(UnitType::Hero_303, {{"Value_2", "2"}, {"Value_3", "100"}, {"Value_4", "10"}});
    Hero& hero = Summon(UnitType::Hero_303);
    Run(3);
    EXPECT_EQ(ProjectTileManager::GetProjectTileCount(ProjectTileType::Ef_Atk_Hero_303_1), 0);
    Unit& enemy = Dummy({1, 0});
    // His weapon rests from here on and the dummy is full again, so whatever it loses now comes
    // from the thorns.
    hero.SetCoolTime(1000);
    enemy.SetHp(enemy.GetFullHp());
    hero.SetAtt(100);
    hero.SetCri(0);
    Run(3);
    // Accepts 219 to 441, which covers two, three or four times 110.
    EXPECT_NEAR(Lost(enemy), 330, 111);
    EXPECT_TRUE(enemy.IsCC(CrowdControl::Bleed, CrowdControl::Bleed_ByHero303));
}

TEST_F(ThirdSeries, BatteriesChargeTheEngineer)
{
    Set(UnitType::Hero_304, {{"Value_1", "2"}, {"Value_2", "3"}, {"Value_3", "200"}, {"Value_4", "100"}});
    Hero& hero = Summon(UnitType::Hero_304);
    const float att = hero.GetAtt(), interval = hero.GetAspd();
    // Attack and interval have to change together: the first expectation fails if only one of them
    // shows the charge.
    const auto isCharged = [&] {
        EXPECT_EQ(hero.GetAtt() > att * 1.5f, hero.GetAspd() < interval * 0.75f);
        return hero.GetAtt() > att * 1.5f;
    };
    Eat(MapObjType::Object_Hero_304);
    EXPECT_FALSE(isCharged());
    // Two batteries charge him, so the first of these does it. The other two come while he is
    // charged and count for the next time, which is why a single one is enough after the 3 seconds
    // are over.
    for (int i = 0; i < 3; ++i)
        Eat(MapObjType::Object_Hero_304);
    EXPECT_TRUE(isCharged());
    Run(3.1f);
    EXPECT_FALSE(isCharged());
    EXPECT_FLOAT_EQ(hero.GetAtt(), att);
    Eat(MapObjType::Object_Hero_304);
    EXPECT_TRUE(isCharged()) << "what he ate meanwhile was lost";
}

TEST_F(ThirdSeries, JelliesAddUp)
{
    Set(UnitType::Hero_305, {{"Value_3", "10"}, {"Value_4", "10"}, {"Value_5", "3"}});
    Summon(UnitType::Hero_305);
    Unit& enemy = Dummy({20, 0});
    const float speed = enemy.GetMoveSpeed(), interval = enemy.GetAspd();
    // Each jelly takes 10 percent of the original value, so two leave 0.8 and not 0.81. Value_5
    // allows three, and the fourth changes nothing. The interval grows by the inverse.
    for (const float expected : {0.9f, 0.8f, 0.7f, 0.7f}) {
        Eat(MapObjType::Ef_Hero_305_Ability);
        EXPECT_FLOAT_EQ(enemy.GetMoveSpeed(), speed * expected);
        EXPECT_FLOAT_EQ(enemy.GetAspd(), interval / expected);
    }
}

TEST_F(ThirdSeries, SkullsWaitForTheBattle)
{
    Set(UnitType::Hero_308, {{"Value_1", "100"}, {"Value_2", "50"}, {"Value_3", "5"}});
    Hero& hero = Summon(UnitType::Hero_308);
    Place(1001, B, {2, 0}).Dead();
    ASSERT_EQ(Tokens<Token_Hero310>().size(), 1u);
    EXPECT_FLOAT_EQ(Tokens<Token_Hero310>()[0]->GetFullHp(), hero.GetFullHp() / 2);
    // The skull's 5 seconds stand still between Prepare and Begin, so the 6 that pass there don't
    // count. It is still there 4 seconds after Begin and gone after 6.
    MapManager::Prepare();
    Run(6);
    MapManager::Begin();
    Run(4);
    EXPECT_EQ(Tokens<Token_Hero310>().size(), 1u);
    Run(2);
    // Its own end must not raise another skull, or there would be one again here.
    EXPECT_EQ(Tokens<Token_Hero310>().size(), 0u) << "a skull isn't one of those who fall";
}

TEST_F(ThirdSeries, NobodyRisesForAFallenNecromancer)
{
    Set(UnitType::Hero_308, {{"Value_1", "100"}});
    // He falls before the monster does, so there is nobody left to raise a skull from it.
    Summon(UnitType::Hero_308).Dead();
    Place(1001, B, {2, 0}).Dead();
    EXPECT_TRUE(Tokens<Token_Hero310>().empty());
}

TEST_F(ThirdSeries, WhatTheyHaveGainedWaitsForTheBattle)
{
    constexpr int kSpinningBlade = 236;
    Set(UnitType::Hero_311, {{"Value_1", "4"}, {"Value_2", "3"}, {"Value_3", "5"}});
    Set(static_cast<UnitType>(kSpinningBlade), {{"Value_1", "4"}});
    Hero& hero = Summon(UnitType::Hero_311);
    MapManager::Prepare();
    Merge();
    hero.AddCC(CC::Of(CrowdControl::Att, CrowdControl::AttUpByRecall, 4, 50));
    Place(kSpinningBlade, A, {});
    // Reads three gains at once: the stat from the merge, the attack bonus and the number of
    // blades. Each lasts 4 seconds of battle, so they are unchanged 9 seconds after Prepare and
    // 3.8 after Begin, and all gone 2 seconds later.
    const auto left = [&] {
        return std::tuple(StatManager::GetStatValue(StatType::All_Unit_Cri_Up, A), hero.GetCCValue(CrowdControl::Att),
                          UnitManager::GetUnitCnt(static_cast<UnitType>(kSpinningBlade), A));
    };
    const auto gained = left();
    Run(9);
    EXPECT_EQ(left(), gained);
    MapManager::Begin();
    Run(3.8f);
    EXPECT_EQ(left(), gained);
    Run(2);
    EXPECT_EQ(left(), std::tuple(0.0f, 0.0f, 0));
}

TEST_F(ThirdSeries, ClonesFightInTheirHerosName)
{
    constexpr int kCannon = 181;
    Set(UnitType::Hero_309, {{"Value_1", "100"}, {"Value_2", "3"}, {"Value_6", "2"}});
    Give(A, StatType::Hero_309_3, {1});
    Hero& hero = Summon(UnitType::Hero_309, kCannon);
    // Four barrels bring only two clones that pass. After 4 seconds these are gone, as Value_2 is
    // 3, and the one that follows him remains.
    for (int i = 0; i < 4; ++i)
        BreakBarrel();
    EXPECT_EQ(Tokens<Hero_309_Token>().size(), 3u) << "the one that follows and two more";
    Run(4);
    ASSERT_EQ(Tokens<Hero_309_Token>().size(), 1u);
    Hero_309_Token& clone = *Tokens<Hero_309_Token>()[0];
    EXPECT_TRUE(clone.IsNotTargetAble());

    hero.SetPos({8, 0});
    Run(6);
    EXPECT_LT(Distance(clone.GetPos(), hero.GetPos()), 1.7f);
    const float share = clone.GetAtt() / hero.GetAtt();
    hero.SetLv(20);
    EXPECT_FLOAT_EQ(clone.GetAtt() / hero.GetAtt(), share) << "it grows with him";

    Unit& enemy = Dummy({9, 0});
    // He can't strike for 100 seconds, so the dummy's loss is the clone's work. It is still booked
    // under Hero_309.
    hero.SetCoolTime(100);
    const float before = StatisticsManager::GetStatistics(A, UnitType::Hero_309);
    Run(10);
    EXPECT_GT(Lost(enemy), 0);
    EXPECT_GT(StatisticsManager::GetStatistics(A, UnitType::Hero_309), before);
    // 100 - 10 = 90: the clone's shots in these ten seconds neither shortened his cool time nor
    // started it anew.
    EXPECT_NEAR(hero.GetBattleData().coolTime, 90, 0.5f) << "the clone's cannon is not his to reload";
}

TEST_F(ThirdSeries, TheValkyrieOpensHerWingsWhileMergesFollow)
{
    Set(UnitType::Hero_311,
        {{"Value_1", "4"}, {"Value_2", "3"}, {"Value_3", "5"}, {"Value_4", "3"}, {"Value_5", "80"}});
    // A pointer, because she is summoned a second time below and may then be another object.
    Hero* hero = &Summon(UnitType::Hero_311);
    const float criDmg = hero->GetCriDmg();
    // The third merge in a row opens the wings and brings the 80 of Value_5. Each merge also adds
    // 3 to All_Unit_Cri_Up, 9 in all. Both are gone after the 4 seconds of Value_1.
    for (const float expected : {0.0f, 0.0f, 80.0f}) {
        Merge();
        EXPECT_FLOAT_EQ(hero->GetCriDmg(), criDmg + expected);
    }
    EXPECT_FLOAT_EQ(StatManager::GetStatValue(StatType::All_Unit_Cri_Up, A), 9);
    Run(4.1f);
    EXPECT_FLOAT_EQ(hero->GetCriDmg(), criDmg);
    EXPECT_FLOAT_EQ(StatManager::GetStatValue(StatType::All_Unit_Cri_Up, A), 0);

    for (int i = 0; i < 3; ++i)
        Merge();
    // She falls with her wings open. The bonus has to go with her and must not be found on the one
    // who is summoned next.
    hero->Dead();
    hero = &Summon(UnitType::Hero_311);
    Run(5);
    EXPECT_FLOAT_EQ(hero->GetCriDmg(), criDmg) << "what she had when she fell stays for ever";
}

TEST_F(ThirdSeries, TheMineMasterGrowsWithHisStuns)
{
    Set(UnitType::Hero_312, {{"Value_1", "1"},
                             {"Value_2", "100"},
                             {"Value_3", "100"},
                             {"Value_4", "0.1"},
                             {"Value_5", "100"},
                             {"Value_7", "7"}});
    Hero& hero = Summon(UnitType::Hero_312);
    const float att = hero.GetAtt();
    Unit& enemy = Dummy({0.5f, 0});
    Run(10);
    EXPECT_GT(Lost(enemy), 0);
    // Value_7 has been gained exactly once: 1 + 7 / 100.
    EXPECT_FLOAT_EQ(hero.GetAtt(), att * 1.07f);
    EXPECT_TRUE(Icons::Has(BuffIconType::Hero_312_1));

    hero.Dead();
    Run(1); // his last mines
    // The first hero's icon would otherwise still be there and be taken for the rival's.
    BuffIcons::Clear();
    Unit& victim = Place(201, A, {1, 0});
    victim.SetFullHp(1e6f);
    victim.SetHp(1e6f);
    UnitManager::Create({.t = UnitType::Hero_312, .m = B, .p = {1, 1}}, {});
    Run(5);
    // Shows that the rival did gain something. Without this the missing icon below would prove
    // nothing.
    EXPECT_GT(StatManager::GetStatValue(StatType::Hero_312_Atk_Mul, B), 0);
    EXPECT_FALSE(Icons::Has(BuffIconType::Hero_312_1)) << "a rival's gains are none of the player's";
}

TEST_F(ThirdSeries, TheEaterIsFullAtSomePoint)
{
    Set(UnitType::Hero_313, {{"Value_1", "100"}});
    auto& hero = dynamic_cast<Hero_313&>(Summon(UnitType::Hero_313));
    const auto gained = [](StatType type) { return StatManager::GetStatValue(type, A); };
    // Attack and health are added up, so it doesn't matter which of the two a meal has raised.
    const auto sum = [&] { return gained(StatType::Hero_313_Atk_Mul) + gained(StatType::Hero_313_Hp_Mul); };
    const auto eat = [](int type) {
        EventManager::Invoke_Event(UEventType::ConsumeUnit, static_cast<UnitType>(type), nullptr);
    };
    eat(201);
    EXPECT_FLOAT_EQ(sum(), 2);
    for (int i = 0; i < 8; ++i) // 25 each: none is lost on a value that is full
        eat(646);
    // 2 + 8 * 25 would be 202, but each of the two values ends at 100. Meat can't lift them
    // further at first.
    EXPECT_FLOAT_EQ(sum(), 200);
    EXPECT_TRUE(hero.IsConsumeMaxed());
    for (int i = 0; i < 30; ++i)
        Eat(MapObjType::Cost_Hero_313_Meat);
    EXPECT_FLOAT_EQ(sum(), 200);
    // Raises the limit for meat to 110 for each value, hence 2 * 110 = 220 below.
    Give(A, StatType::Hero_313_3, {0, 110});
    for (int i = 0; i < 60; ++i)
        Eat(MapObjType::Cost_Hero_313_Meat);
    EXPECT_FLOAT_EQ(sum(), 220) << "meat alone goes beyond";
}

TEST_F(ThirdSeries, PoisonedMonstersLeaveSpiders)
{
    Set(UnitType::Hero_314, {{"Value_1", "1"}, {"Value_4", "100"}, {"Value_7", "100"}});
    Summon(UnitType::Hero_314);
    Place(1001, B, {9, 0}).Dead();
    EXPECT_EQ(Tokens<Hero_314_Token_1>().size(), 0u) << "this one was never in a web";
    // Enough health to live through 2 seconds in the web, so that it falls only when the test says
    // so.
    Unit& monster = Place(1001, B, {0.5f, 0}, {.hp = 1e6f});
    Run(2);
    monster.Dead();
    ASSERT_EQ(Tokens<Hero_314_Token_1>().size(), 1u);
    Run(8.2f);
    EXPECT_EQ(Tokens<Hero_314_Token_1>().size(), 0u);
}

TEST_F(ThirdSeries, WebsHoldARivalHeroToo)
{
    Set(UnitType::Hero_314, {{"Value_1", "1"}});
    Summon(UnitType::Hero_314);
    const BattleEntity& rival = *UnitManager::Create({.t = UnitType::Hero_101, .m = B, .p = {0.5f, 0}}, {});
    Run(2);
    EXPECT_TRUE(rival.IsCC(CrowdControl::Slow, CrowdControl::Slow_ByHero314));
}

TEST_F(ThirdSeries, GuardSpidersStayWithTheirHero)
{
    Hero& hero = Summon(UnitType::Hero_314);
    Unit& enemy = Dummy({12, 0});
    // The spider starts 4 away from the enemy and 8 from its hero. If it went for the enemy, x
    // would grow; it has to come back towards him instead.
    auto& spider = dynamic_cast<Hero_314_Token_1&>(Place(521, A, {8, 0}, {.moveSpeed = 3}));
    spider.Init(hero, 100);
    Run(3);
    EXPECT_LE(spider.GetPos().x, 7.5f);
    EXPECT_EQ(Lost(enemy), 0);
}

TEST_F(ThirdSeries, BombSpidersBurstOnceAmongEnemies)
{
    Hero& hero = Summon(UnitType::Hero_314);
    hero.SetAtt(100);
    hero.SetCoolTime(1000);
    Unit& near = Dummy({6, 0});
    Unit& far = Dummy({9, 0});
    const auto bomb = [&](Vec2 position) {
        // Hardly able to move, the bomb bursts where it is put. From 5.2 the near dummy is 0.8
        // away and within its range of 1, the far one 3.8 and out of it.
        dynamic_cast<Hero_314_Token_2&>(Place(522, A, position, {.moveSpeed = 0.01f, .range = 1})).Init(hero, 2, 500);
    };
    bomb({5.2f, 0});
    Run(4);
    // One burst takes 500, so a second one during the 4 seconds would show as 1000.
    EXPECT_FLOAT_EQ(Lost(near), 500);
    EXPECT_EQ(Lost(far), 0);
    bomb({0, 8}); // meets nobody
    Run(3);
    EXPECT_EQ(Tokens<Hero_314_Token_2>().size(), 0u);
}

TEST_F(ThirdSeries, DevelopersNeedNotWaitForWhatAHeroCollects)
{
    Set(UnitType::Hero_304, {{"Value_1", "6"}, {"Value_3", "200"}});
    Hero& engineer = Summon(UnitType::Hero_304);
    const float att = engineer.GetAtt();
    engineer.Cheat();
    // Value_1 asks for six batteries. After Cheat a single one has to be enough.
    Eat(MapObjType::Object_Hero_304);
    EXPECT_GT(engineer.GetAtt(), att * 1.5f);
}
