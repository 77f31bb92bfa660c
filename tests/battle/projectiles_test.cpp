/*
 * Sends pooled shots, areas and effects at simple dummy fighters and checks whom they report,
 * where they land and when they vanish. The fixture enters the dummy in the type list, the
 * templates and the unit chart, so that it is created in the same way as real units. A shot goes
 * back to the pool when it hides and the next request gets the same object, so many tests ask
 * whether timers, actions or sizes of the last flight survive. Callbacks write into the list of
 * touched fighters or into local counters, which are read after the game has run for a set time.
 */
#include "battle/battlefield.h"
#include "battle/projectiles/ef_chain_lightning.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/tables.h"
#include "characters/heroes/hero_shots.h"
#include "characters/weapons/unit_shots.h"
#include "engine/physics/collider.h"
#include "engine/templates/template.h"
#include "rules/stats/stat_type.h"

#include <gtest/gtest.h>

namespace {

using Type = ProjectTileType;

// A fighter that stands still, of a kind that no table has.
constexpr int kDummy = 9999;
class Dummy final : public BattleEntity
{
public:
    bool dead = false;

    // Raising the life count lets a shot notice the death even if the same object is alive again
    // by the next frame. Tests that set dead alone leave the fighter in the same life.
    void Die()
    {
        dead = true;
        ++life;
    }
    void SetUnit(UnitType newType, Team newTeam, const ExtraData&) override
    {
        unitType = newType;
        team = newTeam;
        SetActivate(true);
    }
    bool IsDead() const override { return dead; }
    Collider* GetCollider2D() const override { return object->Get<Collider>(); }
    void OnFrame() override {}
};

class ProjectilesTest : public Battlefield
{
protected:
    static void SetUpTestSuite()
    {
        // The base prepares the battlefield first. The class is registered before the template
        // that names it, and the collider is a trigger, so dummies do not push each other.
        Battlefield::SetUpTestSuite();
        Types::Add<Dummy>();
        Templates::Define("Dummy", R"(<Object layer="Unit" tag="Unit"> <Dummy/> <Collider circle="0.4" trigger="true"/>
            </Object>)");
    }
    void SetUp() override
    {
        // Ties the invented type number to the template above, which is what lets UnitManager
        // create it by number.
        Tables::Change(Chart::Chart_Unit, kDummy, {{"Resource", "Dummy"}});
        NewObject("pool").Add<ProjectTileManager>();
    }

    static Dummy& Fighter(Team team, Vec2 position)
    {
        return dynamic_cast<Dummy&>(*UnitManager::Create({.t = UnitType{kDummy}, .m = team, .p = position}, {}));
    }
    // The class asked for must fit the template, or Create gives null. Shots belong to team A and
    // start at the centre unless told otherwise.
    template <class T>
    static T& Shot(Type type, Vec2 position = {}, Team team = Team::A)
    {
        T* shot = ProjectTileManager::Create<T>(type);
        EXPECT_TRUE(shot) << EnumName(type);
        shot->SetPos(position);
        shot->team = team;
        return *shot;
    }

    Tables tables;
    std::vector<BattleEntity*> touched;
    // Keeps the fighters in the order of the reports, repeats included, so a test can check both
    // the sequence and the number of hits. It writes into the fixture and must not outlive it.
    ProjectTile::OnFighter Note()
    {
        return [this](BattleEntity* fighter) { touched.push_back(fighter); };
    }
};

TEST_F(ProjectilesTest, PoolCountsWhatIsInFlight)
{
    auto& one = Shot<ProjectTile>(Type::Weapon_101_Ef);
    auto& two = Shot<ProjectTile>(Type::Weapon_101_Ef);
    EXPECT_NE(&one, &two);
    EXPECT_EQ(ProjectTileManager::GetProjectTileCount(Type::Weapon_101_Ef), 2);
    one.Hide();
    // Hiding twice must count once, or the number in flight would drop to 0 while the second shot
    // is still out.
    one.Hide();
    EXPECT_EQ(ProjectTileManager::GetProjectTileCount(Type::Weapon_101_Ef), 1);
    EXPECT_EQ(&Shot<ProjectTile>(Type::Weapon_101_Ef), &one);
    ProjectTileManager::HideAll(Type::Weapon_101_Ef);
    EXPECT_EQ(ProjectTileManager::GetProjectTileCount(Type::Weapon_101_Ef), 0);
    EXPECT_FALSE(two.IsActive());
    // The refused request must also leave the count alone, as the next line checks.
    EXPECT_FALSE(ProjectTileManager::Create<ProjectTile_Arrow>(Type::Weapon_101_Ef)) << "of another class";
    EXPECT_EQ(ProjectTileManager::GetProjectTileCount(Type::Weapon_101_Ef), 0);
}

// Pooled shots are used again at once: nothing of the last flight may reach into the next one.
TEST_F(ProjectilesTest, HidingEndsAFlightWithAllThatBelongsToIt)
{
    int arrivals = 0;
    Dummy& enemy = Fighter(Team::B, {8, 0});
    auto& homing = Shot<ProjectTile_Target>(Type::Weapon_101_Ef);
    homing.MultiplyScale(3);
    homing.SetTarget(&enemy, {}, 1, [&] { ++arrivals; });
    Run(0.5f);
    // Hidden halfway through a flight of 1 s. The same object then has to start with its plain
    // size, stay at its new place and never run the old arrival action.
    homing.Hide();
    auto& again = Shot<ProjectTile_Target>(Type::Weapon_101_Ef, {-5, 0});
    EXPECT_EQ(&again, &homing);
    EXPECT_EQ(again.object->LocalScale(), Vec2(1, 1));
    Run(1);
    EXPECT_EQ(again.GetPos(), Vec2(-5, 0));
    EXPECT_EQ(arrivals, 0);

    auto& bolt = Shot<Ef_Atk_SUnit_16_2>(Type::Ef_Atk_Weapon_181_3_Ef);
    bolt.SetDuration(1);
    bolt.Hide();
    // The first timer would end after 1 s and the new one after 3. At 1.5 s the bolt must still be
    // there, and at 3.5 s it must be gone.
    Shot<Ef_Atk_SUnit_16_2>(Type::Ef_Atk_Weapon_181_3_Ef).SetDuration(3);
    Run(1.5f);
    EXPECT_TRUE(bolt.IsActive()) << "hidden by the timer of the flight before";
    Run(2);
    EXPECT_FALSE(bolt.IsActive());
}

TEST_F(ProjectilesTest, HomingShotsLandWhereTheirTargetWasLastSeen)
{
    Dummy& enemy = Fighter(Team::B, {4, 0});
    Vec2 landed;
    auto& shot = Shot<ProjectTile_Target>(Type::Weapon_101_Ef);
    shot.SetTarget(&enemy, {}, 1, [&] { landed = shot.GetPos(); });
    Run(0.3f);
    enemy.SetPos({4, 2});
    // Gives the shot time to see the enemy at its new place, which is where it must land.
    Run(0.2f);
    enemy.Die();
    // Looking at dead alone would miss this death, and the shot would turn towards (-9, -9).
    enemy.dead = false; // another life of the same object
    enemy.SetPos({-9, -9});
    Run(1);
    EXPECT_EQ(landed, Vec2(4, 2));
    EXPECT_FALSE(shot.IsActive());

    auto& arrow = Shot<ProjectTile_Arrow>(Type::Unit_03_Ef);
    enemy.SetPos({4, 0});
    arrow.Shoot(&enemy, [&] {
        landed = arrow.GetPos();
        arrow.Hide();
    });
    Run(0.25f);
    EXPECT_GT(arrow.GetPos().y, 1.9f) << "in an arc";
    // This time the target stays dead while its body is moved. The arrow keeps to (4, 0), where it
    // last saw it alive.
    enemy.dead = true;
    enemy.SetPos({0, 7});
    Run(0.5f);
    EXPECT_LT(Distance(landed, {4, 0}), 1e-4f);
    EXPECT_FALSE(arrow.IsActive());
}

TEST_F(ProjectilesTest, ANewShotReplacesTheOneBefore)
{
    int first = 0, second = 0;
    auto& arrow = Shot<ProjectTile_Arrow>(Type::Unit_03_Ef);
    arrow.Shoot(Vec2{8, 0}, [&] { ++first; });
    Run(0.5f);
    arrow.Shoot(Vec2{0, 0}, [&] { ++second; });
    // Long enough for the first flight to have landed too, had it gone on.
    Run(2);
    EXPECT_EQ(first, 0);
    EXPECT_EQ(second, 1);
}

TEST_F(ProjectilesTest, StraightShotsReportWhomTheyPass)
{
    Dummy& near = Fighter(Team::B, {2, 0});
    // Of the shot's own team and still reported, so telling friend from enemy is left to the
    // callback. The third fighter stands off the line and must not appear.
    Dummy& far = Fighter(Team::A, {5, 0});
    Fighter(Team::B, {3, 4});
    auto& shot = Shot<ProjectTile_Shoot>(Type::Boss_01_ProjectTile);
    shot.Shoot({8, 0}, 1, Ease::Linear, Note());
    Run(1.1f);
    EXPECT_EQ(touched, (std::vector<BattleEntity*>{&near, &far}));
    EXPECT_FALSE(shot.IsActive());

    for (const bool atTarget : {true, false}) {
        auto& stopped = Shot<ProjectTile_Shoot>(Type::Boss_01_ProjectTile, {0, 9});
        stopped.Shoot({8, 9}, 1, Ease::Linear, {});
        Run(0.5f);
        const Vec2 place = stopped.GetPos();
        // With true the shot jumps to its goal and hides. With false it stays active where it is,
        // and the run below goes past the end of the old flight to show that it does not move on.
        stopped.ForceComplete(atTarget);
        EXPECT_EQ(stopped.IsActive(), !atTarget);
        EXPECT_EQ(stopped.GetPos(), atTarget ? Vec2(8, 9) : place);
        Run(1);
        EXPECT_EQ(stopped.IsActive(), !atTarget);
    }
}

// The owner's action may send the very same shot off again while it still runs.
TEST_F(ProjectilesTest, AShotMayBeReusedInsideItsOwnReport)
{
    Fighter(Team::B, {1, 0});
    std::string seen;
    auto& shot = Shot<ProjectTile_Shoot>(Type::Boss_01_ProjectTile);
    // Shooting again replaces the action that is just running. The text is too long to be stored
    // inside the string object, so reading it afterwards shows whether the running action and what
    // it captured were kept alive.
    shot.Shoot({3, 0}, 0.5f, Ease::Linear,
               [&seen, &shot, words = std::string("a text too long to stand in place")](auto*) {
                   shot.Hide();
                   Shot<ProjectTile_Shoot>(Type::Boss_01_ProjectTile, {0, 5}).Shoot({3, 5}, 0.5f, Ease::Linear, {});
                   seen = words;
               });
    Run(1);
    EXPECT_EQ(seen, "a text too long to stand in place");
}

TEST_F(ProjectilesTest, AreasReportAtOnceAndThenEveryTick)
{
    Dummy& enemy = Fighter(Team::B, {});
    int hits = 0;
    const auto place = [&](float duration) -> auto&
    {
        auto& area = Shot<ProjectTile_Collider2D_PerSecond>(Type::Ef_BlackHole);
        // A duration of 0 means without end, which the first area uses.
        area.SetDuration(duration);
        area.SetTick(1);
        area.SetTrigger([&](Collider& other) {
            EXPECT_EQ(&other, enemy.GetCollider2D());
            ++hits;
        });
        return area;
    };
    auto& endless = place(0);
    Run(0.1f);
    EXPECT_EQ(hits, 1);
    Run(2.4f);
    EXPECT_EQ(hits, 3) << "at entry, after 1 s and after 2 s";
    // Leaving and coming back starts afresh: the hit comes at once and does not wait for the next
    // tick.
    enemy.SetPos({50, 0});
    Run(0.1f);
    enemy.SetPos({});
    Run(0.1f);
    EXPECT_EQ(hits, 4) << "at once on entering again";
    EXPECT_TRUE(endless.IsActive());
    endless.Hide();
    Run(2);
    EXPECT_EQ(hits, 4);

    // In 1.5 s there is a hit at the start and one after 1 s, so the count goes from 4 to 6.
    const auto& ending = place(1.5f);
    Run(3);
    EXPECT_EQ(hits, 6);
    EXPECT_FALSE(ending.IsActive());

    enemy.object->tag = "Hero";
    place(1.5f);
    Run(3);
    EXPECT_EQ(hits, 6) << "they pass heroes over";
}

// Where the template gives the time, each flight has all of it: a used-up one would count as endless.
TEST_F(ProjectilesTest, AreasBeginWithTheirTemplatesTime)
{
    for (int flight = 0; flight < 2; ++flight) {
        const auto& area = Shot<ProjectTile_Collider2D_PerSecond>(Type::Object_Hero_301);
        // The second round gets the object that has just run out. If its time were not set again,
        // this check would find it used up.
        EXPECT_GT(area.duration, 1);
        Run(area.duration + 0.1f);
        EXPECT_FALSE(area.IsActive());
    }
}

// ---- Shots of certain fighters

TEST_F(ProjectilesTest, ExplodingArrowsStrikeWhenTheExplosionShows)
{
    int strikes = 0;
    auto& arrow = Shot<Ef_Atk_Unit_10_1>(Type::Ef_Atk_Unit_10_1);
    arrow.Shoot(Vec2{4, 0}, [&] { ++strikes; });
    // The strike falls between 0.45 and 0.55 s. The arrow stays active after it while the
    // explosion plays, and must not strike again.
    Run(0.45f);
    EXPECT_EQ(strikes, 0);
    Run(0.1f);
    EXPECT_EQ(strikes, 1);
    EXPECT_TRUE(arrow.IsActive());
    Run(1);
    EXPECT_EQ(strikes, 1);
    EXPECT_FALSE(arrow.IsActive());
}

TEST_F(ProjectilesTest, JelliesHopUpwardsBothWaysAndExplodeOnce)
{
    for (const float way : {1.0f, -1.0f}) {
        int explosions = 0;
        auto& jelly = Shot<Ef_Atk_Hero_305>(Type::Ef_Atk_Hero_305);
        // A report without a fighter marks the explosion, so touches of single fighters are not
        // counted here.
        jelly.SetTrigger2D([&](BattleEntity* fighter) { explosions += fighter == nullptr; }, {});
        Dummy& friendly = Fighter(Team::A, {way, 0});
        jelly.Shoot({}, {way * 7, 0});
        // In mid-hop the jelly is above its own teammate, who must not stop it.
        Run(0.2f);
        EXPECT_NEAR(jelly.GetPos().x, way, 0.2f);
        EXPECT_GT(jelly.GetPos().y, 0.9f);
        friendly.SetPos({99, 0});
        Dummy& enemy = Fighter(Team::B, {way * 2, 0}); // where it touches the ground
        Run(2);
        // Aimed at 7 but ended by the enemy at 2, so it must not have gone beyond 3.
        EXPECT_LT(std::abs(jelly.GetPos().x), 3);
        EXPECT_EQ(explosions, 1);
        EXPECT_FALSE(jelly.IsActive());
        enemy.SetPos({99, 0});
    }
}

TEST_F(ProjectilesTest, MinesArmWhereTheyLand)
{
    int explosions = 0;
    Dummy& enemy = Fighter(Team::B, {2, 0});
    const auto lay = [&](float duration) -> auto&
    {
        auto& mine = Shot<Ef_Hero_312_Mine>(Type::Ef_Hero_312_Mine);
        mine.Init({}, {4, 0}, 0.4f, duration, [&] { ++explosions; });
        return mine;
    };
    auto& mine = lay(30);
    Run(0.2f);
    // Halfway through the throw of 0.4 s the mine is at the top of its arc, right over the enemy
    // at x = 2.
    EXPECT_NEAR(mine.GetPos().y, 2.5f, 0.1f);
    Run(1);
    EXPECT_EQ(mine.GetPos(), Vec2(4, 0));
    EXPECT_EQ(explosions, 0) << "flew over an enemy";
    enemy.SetPos({4, 0});
    Run(1);
    EXPECT_EQ(explosions, 1);
    EXPECT_FALSE(mine.IsActive());

    enemy.SetPos({99, 0});
    const auto& timed = lay(1);
    // The throw takes 0.4 s and the fuse 1 s, so it goes off at about 1.4 s. At 1.3 s it is still
    // whole, which it would not be if the fuse had begun with the throw.
    Run(1.3f);
    EXPECT_EQ(explosions, 1) << "the time of the throw does not count";
    Run(1);
    EXPECT_EQ(explosions, 2);
    EXPECT_FALSE(timed.IsActive());
}

TEST_F(ProjectilesTest, ReturningShotsStrikeOnBothWays)
{
    Dummy& enemy = Fighter(Team::B, {3, 0});
    auto& boomerang = Shot<Ef_Synergy_17_Shoot>(Type::Ef_Synergy_17_Shoot);
    boomerang.Shoot({6, 0}, 0.5f, 0.5f, Ease::Linear, {}, Note());
    Run(1.1f);
    // Half a second out and half a second back past the same enemy, who is reported both times.
    EXPECT_EQ(touched, (std::vector<BattleEntity*>{&enemy, &enemy}));
    EXPECT_FALSE(boomerang.IsActive());

    Object& home = NewObject("weapon");
    touched.clear();
    auto& hammer = Shot<Weapon_151_Ef>(Type::Weapon_151_Ef);
    hammer.Shoot({6, 0}, 0.5f, Ease::Linear, &home, Note());
    Run(0.6f);
    // The owner moves while the hammer is coming back. It must follow him upwards, and this new
    // way no longer passes the enemy, so only the hit on the way out is counted.
    home.SetPosition({6, 6});
    Run(0.35f);
    EXPECT_GT(hammer.GetPos().y, 3);
    Run(0.2f);
    EXPECT_EQ(touched.size(), 1u);
    EXPECT_FALSE(hammer.IsActive());

    auto& lost = Shot<Weapon_151_Ef>(Type::Weapon_151_Ef);
    lost.Shoot({6, 0}, 0.5f, Ease::Linear, &home, {});
    Run(0.7f);
    // With nobody to return to, the shot has to end at once and not look for an object that no
    // longer exists.
    Destroy(&home);
    Run(0.05f);
    EXPECT_FALSE(lost.IsActive());
}

TEST_F(ProjectilesTest, HitsMayBounceToAnotherEnemy)
{
    Give(Team::A, StatType::Hero_Projectile_Rebound, {100});
    Dummy& enemy = Fighter(Team::B, {3, 0});
    Dummy& other = Fighter(Team::B, {3, 3});
    // The teammate is nearer to the first enemy than the second one is, about 2.2 against 3, and
    // must still be passed over.
    Fighter(Team::A, {2, 2});
    auto& shot = Shot<Weapon_151_Ef>(Type::Weapon_171_3_Ef);
    shot.Shoot_Rebound({6, 0}, 0.5f, Ease::Linear, Note());
    Run(1);
    EXPECT_EQ(touched, (std::vector<BattleEntity*>{&enemy, &other}));
}

TEST_F(ProjectilesTest, LightningStrikesOnlyTheLifeItWasMeantFor)
{
    Dummy& enemy = Fighter(Team::B, {3, 0});
    const auto strike = [&]() -> auto&
    {
        auto* bolt = EffectManager::Create<Ef_ChainLightning>(Ef_Type::Ef_ChainLightning, nullptr);
        bolt->SetTarget(&enemy, {}, Note());
        return *bolt;
    };
    const auto& bolt = strike();
    Run(0.2f);
    EXPECT_EQ(touched.size(), 1u);
    EXPECT_FALSE(bolt.IsActive());
    strike();
    Run(0.05f);
    // Dies and lives again before the bolt strikes. The life count has changed, so the count of
    // hits must stay at 1.
    enemy.Die();
    enemy.dead = false;
    Run(0.2f);
    EXPECT_EQ(touched.size(), 1u);
    EXPECT_FALSE(bolt.IsActive());
}

TEST_F(ProjectilesTest, MushroomsWaitUntilTheyPlayAClip)
{
    auto& left = Shot<Weapon_151_8_Ef2>(Type::Weapon_151_8_Ef2);
    // Left alone it lasts about 20 s: still there after 19, gone after 21.
    Run(19);
    EXPECT_TRUE(left.IsActive());
    Run(2);
    EXPECT_FALSE(left.IsActive());
    left.Play("Boom"); // too late: nothing happens
    auto& stepped = Shot<Weapon_151_8_Ef2>(Type::Weapon_151_8_Ef2);
    stepped.Play("Boom");
    Run(1);
    EXPECT_FALSE(stepped.IsActive());
}

TEST_F(ProjectilesTest, ZonesReleaseWhomTheySlowed)
{
    // The two effects belong together, so each question also checks that neither is there without
    // the other.
    const auto isSlow = [](const Dummy& fighter) {
        const bool slow = fighter.IsCC(CrowdControl::Slow, CrowdControl::Slow_BySUnit30);
        EXPECT_EQ(slow, fighter.IsCC(CrowdControl::Aspd, CrowdControl::Aspd_BySUnit30));
        return slow;
    };
    Dummy& enemy = Fighter(Team::B, {});
    const Dummy& friendly = Fighter(Team::A, {0.1f, 0});
    const auto place = [](Vec2 position) -> auto&
    {
        auto& zone = Shot<Ef_Atk_SUnit_30_2_1>(Type::Ef_Atk_SUnit_30_2_1, position);
        zone.Set(false);
        zone.SetDuration(5);
        return zone;
    };
    // Both zones cover the enemy at the centre, so hiding one of them must not free it.
    auto& one = place({-0.5f, 0});
    auto& two = place({0.5f, 0});
    Run(0.1f);
    EXPECT_TRUE(isSlow(enemy));
    EXPECT_FALSE(isSlow(friendly));
    one.Hide();
    Run(0.1f);
    EXPECT_TRUE(isSlow(enemy)) << "the other zone still holds it";
    enemy.SetPos({9, 0});
    Run(0.1f);
    EXPECT_FALSE(isSlow(enemy));
    enemy.SetPos({});
    Run(0.1f);
    EXPECT_TRUE(isSlow(enemy));
    // No frame runs before the check, so hiding has to release the enemy itself. A hidden zone
    // could no longer notice that somebody leaves.
    two.Hide();
    EXPECT_FALSE(isSlow(enemy)) << "slow for ever";
}

TEST_F(ProjectilesTest, StrongIceReachesFurther)
{
    const Dummy& enemy = Fighter(Team::B, {2, 0});
    // The enemy stands 2 away, within reach of the strong zone only. Going from strong to weak on
    // the same object would show a reach that was not set back.
    for (const bool isStrong : {true, false}) { // the second is the same object again
        auto& ice = Shot<Ef_Atk_SUnit_30_2_1>(Type::Ef_Atk_SUnit_30_2_1);
        ice.Set(isStrong);
        ice.SetDuration(5);
        Run(0.1f);
        EXPECT_EQ(enemy.IsCC(CrowdControl::Slow, CrowdControl::Slow_BySUnit30), isStrong);
        ice.Hide();
        Run(0.1f);
    }
}

// ---- Templates

TEST_F(ProjectilesTest, EveryKindHasItsTemplate)
{
    for (const auto& [name, type] : kEnumNames<Type>) {
        if (type == Type::None)
            continue;
        // The name of each kind is also the name of its template, so a kind added without one
        // fails here.
        ProjectTile* shot = ProjectTileManager::Create(type);
        ASSERT_TRUE(shot) << name;
        EXPECT_TRUE(Templates::Check(name).empty()) << name;
        shot->Hide();
    }
}

// Monsters send what their row names after their target; a shot of another class would never start.
TEST_F(ProjectilesTest, MonstersOfTheChartFireHomingShots)
{
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Unit).Rows()) {
        const std::string_view name = row.Text("MonProjectTile");
        Type type{};
        // Rows without a name belong to units that send no such shot.
        if (name.empty())
            continue;
        ASSERT_TRUE(ValueText<Type>::Read(name, type)) << name;
        EXPECT_TRUE(ProjectTileManager::Create<ProjectTile_Target>(type)) << name;
    }
}

} // namespace
