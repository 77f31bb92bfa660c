/*
 * Tests the powers that set one kind of hero apart from another. A test writes the values it
 * relies on into the unit table, summons the hero and then wounds him, breaks barrels or lets him
 * walk. What comes of it is compared with attack, interval or health from before. The rows of the
 * table don't follow the heroes' names: row 104 belongs to Hero_201 and row 109 to Hero_104.
 */
#include "battle/heroes/hero_field.h"
#include "core/events/event_manager.h"
#include "rules/stats/stat_type.h"

using HeroKinds = HeroField;

TEST_F(HeroKinds, AllOfTheFirstSeriesStandAndFight)
{
    for (const int type : {101, 102, 103, 108, 109, 104, 105, 110, 111, 112, 121}) {
        Hero& hero = Summon(static_cast<UnitType>(type));
        Unit& enemy = Dummy({1, 0});
        Run(1.5f);
        EXPECT_GT(Lost(enemy), 0) << type;
        enemy.Dead();
        hero.Dead();
    }
}

TEST_F(HeroKinds, TheBerserkerRagesWhileHeIsHurt)
{
    tables.Change(Chart::Chart_Unit, 101, {{"Value_1", "50"}, {"Value_2", "100"}});
    Hero& hero = Summon(UnitType::Hero_101);
    const float interval = hero.GetAspd();
    // He rages below half of his health, and 100 percent more speed halves the interval. Both
    // ratios give the same, so the rage doesn't grow with the wound.
    for (const float ratio : {0.4f, 0.3f}) {
        hero.SetHp(hero.GetFullHp() * ratio);
        EXPECT_FLOAT_EQ(hero.GetAspd(), interval / 2);
    }
    hero.SetHp(hero.GetFullHp());
    EXPECT_FLOAT_EQ(hero.GetAspd(), interval);
}

TEST_F(HeroKinds, AurasKnowFriendFromFoe)
{
    tables.Change(Chart::Chart_Unit, 102, {{"Value_1", "50"}});
    tables.Change(Chart::Chart_Unit, 109, {{"Value_1", "50"}});
    Unit& enemy = Dummy({1, 0});
    Unit& own = Place(203, A, {-1, 0});
    Run(kArrival);
    const float interval = enemy.GetAspd(), att = own.GetAtt();
    Summon(UnitType::Hero_102);
    // Slowed by 50 percent, the enemy needs twice the interval. The second aura gives the player's
    // own unit 50 percent more attack, hence 1.5 below.
    EXPECT_FLOAT_EQ(enemy.GetAspd(), interval * 2);
    EXPECT_FLOAT_EQ(own.GetAtt(), att);
    UnitManager::GetHero()->Dead();
    EXPECT_FLOAT_EQ(enemy.GetAspd(), interval);
    Summon(UnitType::Hero_104);
    EXPECT_FLOAT_EQ(enemy.GetAspd(), interval);
    EXPECT_FLOAT_EQ(own.GetAtt(), att * 1.5f);
}

TEST_F(HeroKinds, APartnerSeesTheCrimsonKnightsFuryBeginAndEnd)
{
    // Keeps the last ratio that was sent. It starts at 1, so the 0 seen after the deadly blow can
    // only come from the event.
    struct Partner
    {
        float seen = 1;
        void See(float ratio) { seen = ratio; }
    } partner;
    tables.Change(Chart::Chart_Unit, 104, {{"Value_1", "2"}});
    Hero& hero = Summon(UnitType::Hero_201);
    GameManager::Indata().life = 2;
    EventManager::Add_Event(UEventType::HeroHpChanged, &partner, &Partner::See);
    hero.GetDamage({nullptr, 1e9f});
    EXPECT_EQ(partner.seen, 0);
    Run(2.1f);
    EXPECT_EQ(partner.seen, 1);
}

TEST_F(HeroKinds, TheCrimsonKnightFightsOnAfterHisDeath)
{
    tables.Change(Chart::Chart_Unit, 104, {{"Value_1", "3"}});
    Hero& hero = Summon(UnitType::Hero_201);
    GameManager::Indata().life = 2;
    hero.GetDamage({nullptr, 1e9f});
    // The life is taken when the fury begins, and a further blow during it costs no second one.
    EXPECT_EQ(GameManager::Indata().life, 1);
    EXPECT_TRUE(hero.IsActive());
    EXPECT_TRUE(hero.IsNotTargetAble());
    EXPECT_FLOAT_EQ(hero.GetHpRatio(), 1);
    EXPECT_EQ(hero.GetDamage({nullptr, 100}).dmg, 0);
    EXPECT_EQ(GameManager::Indata().life, 1);
    const float att = hero.GetAtt();
    Give(A, StatType::InGame_Hero_Atk, {100});
    EXPECT_FLOAT_EQ(hero.GetAtt(), att * 2);
    StatManager::RemoveStat(StatType::InGame_Hero_Atk, A, Stat::STAT_GLOBAL);
    hero.SetHp(1);
    hero.HealRatio(1);
    // Placed without the stun that Dummy gives, because this enemy has to strike. The fury lasts 3
    // seconds: after 2.8 he is still unhurt, and 3 seconds later he must have been hit.
    Unit& enemy = Place(201, B, {0.5f, 0});
    enemy.SetFullHp(1e6f);
    enemy.SetHp(1e6f);
    Run(2.8f);
    EXPECT_FLOAT_EQ(hero.GetHpRatio(), 1);
    Run(3);
    EXPECT_FALSE(hero.IsNotTargetAble());
    EXPECT_LT(hero.GetHpRatio(), 1) << "the enemy beside him hasn't noticed";
}

TEST_F(HeroKinds, BarrelsSetOffTheirPowers)
{
    Unit& enemy = Dummy({1.2f, 0});
    // Takes away the dummy's own stun, so that the one found below comes from the barrel.
    enemy.InitCC();
    Summon(UnitType::Hero_103);
    BreakBarrel();
    EXPECT_TRUE(enemy.IsCC(CrowdControl::Stun));
    UnitManager::GetHero()->Dead();

    Summon(UnitType::Hero_202, 301);
    enemy.SetHp(enemy.GetFullHp());
    // With an attack of 100 the percentage equals the damage. Blows at 0, 1 and 2 seconds fall
    // into the 2.5, which makes three.
    UnitManager::GetHero()->SetAtt(100);
    BreakBarrel();
    Run(2.5f);
    const float percent = UnitHelper::GetData(UnitType::Hero_202).l_Values[1];
    EXPECT_NEAR(Lost(enemy), 3 * percent, 25) << "at once, then each second";
}

TEST_F(HeroKinds, TheCaptainGrowsWithHisCompany)
{
    Hero& hero = Summon(UnitType::Hero_205);
    const float att = hero.GetAtt();
    Give(A, StatType::Hero_205_3, {5});
    for (const int type : {201, 202, 203, 204, 204})
        Place(type, A, {0, 3});
    // Five units of four kinds stand there, and 4 * 5 percent make 1.2. The second 204 adds
    // nothing.
    EXPECT_FLOAT_EQ(hero.GetAtt(), att * 1.2f);
}

TEST_F(HeroKinds, TheVenomHunterLeavesPuddles)
{
    Hero& hero = Summon(UnitType::Hero_206);
    constexpr ProjectTileType kPuddle = ProjectTileType::Ef_Hero_202_Poison;
    Run(2);
    EXPECT_EQ(ProjectTileManager::GetProjectTileCount(kPuddle), 0);
    // A single drag that isn't ended keeps him walking for the whole run. Puddles come only from
    // walking, as the 2 seconds before show.
    EventManager::Invoke_Event(UEventType::PadDrag, Vec2{1, 0});
    Run(1.5f);
    EXPECT_EQ(ProjectTileManager::GetProjectTileCount(kPuddle), 2);
    EXPECT_GT(hero.GetPos().x, 3);
}
