// Heroes 312 and 314: mine master, spider queen. (313 has a file of his own.) Each class says what its Value_1
// to Value_7 mean.
#include "battle/maps/map_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "characters/heroes/hero_313.h"
#include "characters/heroes/hero_314_web.h"
#include "characters/heroes/hero_shots.h"
#include "characters/heroes/hero_tokens.h"
#include "core/events/event_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/random/random.h"
#include "rules/heroes/hero_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/pick.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"

namespace {

// Mine master: every Value_1 seconds throws mines about him. They strike with Value_2 to Value_3 percent of his attack,
// after Value_4 seconds at the latest, and stun for Value_6 seconds with a chance of Value_5. Whoever he stuns gives
// his side some attack, Value_7 percent at most.
class Hero_312 final : public Hero
{
public:
    void OnCreated() override
    {
        Hero::OnCreated();
        EventManager::Add_Event(UEventType::UnitMerged, this, &Hero_312::UnitMerged);
    }

    // A fresh Periodic for each life, so what was left of the old interval doesn't carry over.
    void BeginLife() override { mines = Periodic(GetMineInterval()); }

    void UpdateHero() override
    {
        Hero::UpdateHero();
        // While the map is open the method ends before Flow, so no mines are thrown then. The
        // interval is passed again on each update, so Hero_312_2 takes effect even when it is
        // gained after BeginLife.
        if (const Map* map = MapManager::GetMap(); map && map->_isOpen())
            return;
        if (mines.Flow(GetMineInterval()))
            SpawnMines();
    }

    void HasFallen(BattleEntity& fighter) override
    {
        if (fighter.GetSort() == UnitSort::Unit)
            FireMissiles();
    }

private:
    static constexpr StatType kMissiles = StatType::Hero_312_1, kBetter = StatType::Hero_312_3;

    // Picks the number from kBetter once the team has it, else the plain one. Its indices must
    // stay in step with the callers: 0 is the most mines, 1 the upper mine percent, 2 and 3 the
    // missile percents, 4 the cap of the attack buff.
    float BetterOr(int index, float otherwise) const
    {
        return HasTeamStat(kBetter) ? TeamStat(kBetter, index) : otherwise;
    }
    float GetMineInterval() const
    {
        return HasTeamStat(StatType::Hero_312_2) ? TeamStat(StatType::Hero_312_2, 2) : Value(1);
    }

    // ---- Mines

    void SpawnMines()
    {
        constexpr float kReach = 3;
        const int most = static_cast<int>(BetterOr(0, 2));
        // The count is drawn once, in the loop's initializer, and then runs down. Without kBetter
        // the call is GetRandom(1, 3), the same bounds as for missiles.
        for (int count = MainUiHelper::GetRandom(1, most + 1); count > 0; --count)
            CreateMine(GetPos() + Random::InDisc() * kReach);
    }

    void CreateMine(Vec2 place)
    {
        constexpr float kLaunchTime = 0.4f;
        auto* mine = ProjectTileManager::Create<Ef_Hero_312_Mine>(ProjectTileType::Ef_Hero_312_Mine);
        if (!mine)
            return;
        mine->team = team;
        // The strike waits for this callback. He may be gone by then, hence the Ref and its test.
        // The mine is captured as a bare pointer, so the callback may run only while the mine
        // exists.
        mine->Init(GetPos(), place, kLaunchTime, Value(4), [self = Ref<Hero_312>(*this), mine] {
            if (self)
                self->ExplodeMine(*mine);
        });
        Sound_Manager::Play_Sound("Mine");
    }

    void ExplodeMine(const ProjectTile& mine)
    {
        constexpr float MINE_SPLASH_RANGE = 3;
        Sound_Manager::Play_Sound("Cannon");
        // Drawn once per mine, so all enemies it catches take the same percent. The stun is drawn
        // for each enemy apart, so one mine can raise the attack buff several times. kBetter
        // replaces the upper bound alone.
        const float percent = Random::Float(Value(2), BetterOr(1, Value(3)));
        for (BattleEntity* enemy : UnitManager::GetRangeUnits(EnemyTeam(), mine.GetPos(), MINE_SPLASH_RANGE)) {
            HitWith(*enemy, percent);
            Stun(*enemy, Value(5), Value(6));
        }
    }

    // ---- Missiles

    void UnitMerged() { FireMissiles(); }

    // Merges and fallen units both end here, so the tests for his death and for the ability stand
    // here and not in the callers.
    void FireMissiles()
    {
        if (IsDead() || !HasTeamStat(kMissiles))
            return;
        const auto enemies = UnitManager::GetUnits(EnemyTeam());
        // PickOne needs something to pick from.
        if (enemies.empty())
            return;
        // Enemies are picked with repeats, so two missiles may go to the same one. A dead pick
        // still uses up its missile.
        for (int count = MainUiHelper::GetRandom(1, 3); count > 0; --count)
            if (BattleEntity* enemy = PickOne(enemies); !enemy->IsDead())
                FireMissileAt(*enemy);
    }

    void FireMissileAt(BattleEntity& enemy)
    {
        auto* missile = ProjectTileManager::Create<Ef_Hero_312_Missile>(ProjectTileType::Ef_Hero_312_Missile);
        if (!missile)
            return;
        missile->team = team;
        // The missile starts on the enemy's own spot. Damage comes with the callback, and not at
        // all if he or the victim is gone by then.
        missile->SetPos(enemy.GetPos());
        Sound_Manager::Play_Sound("Gun");
        missile->SetSpecialCallBack([self = Ref<Hero_312>(*this), victim = FighterRef(&enemy)] {
            if (self && victim)
                self->StrikeWithMissile(*victim);
        });
    }

    void StrikeWithMissile(BattleEntity& enemy)
    {
        HitWith(enemy, Random::Float(BetterOr(2, TeamStat(kMissiles, 1)), BetterOr(3, TeamStat(kMissiles, 2))));
        Stun(enemy, TeamStat(kMissiles, 3), TeamStat(kMissiles, 4));
    }

    // ---- What a stun brings

    void Stun(BattleEntity& enemy, float chance, float seconds)
    {
        // A lost draw ends both effects: no stun and no attack buff.
        if (!MainUiHelper::Is_Lotto(chance))
            return;
        enemy.AddCC(CC::Stun(seconds));
        AddAtkBuff();
    }

    void AddAtkBuff()
    {
        constexpr float ATK_BUFF_MIN = 1, ATK_BUFF_MAX = 5;
        // The sum is capped, not the step: with 18 gathered, a draw of 4 and a cap of 20, the
        // total becomes 20. GiveStat then gets the whole total, not the part just added.
        totalAtkBuff = std::min(totalAtkBuff + Random::Float(ATK_BUFF_MIN, ATK_BUFF_MAX), BetterOr(4, Value(7)));
        GiveStat(StatType::Hero_312_Atk_Mul, {totalAtkBuff});
        ShowBuff(BuffIconType::Hero_312_1, Format("{0:F1}%", totalAtkBuff));
    }

    Periodic mines;
    float totalAtkBuff = 0; // percent
};

// Spider queen: every Value_1 seconds spins a web that lasts Value_2 seconds, slows by Value_3 percent, and poisons
// with a chance of Value_4 for Value_5 seconds: Value_6 percent more damage. Poisoned monsters that die leave a spider
// with a chance of Value_7.
class Hero_314 final : public Hero
{
public:
    void BeginLife() override { webs = Periodic(Value(1)); }

    void UpdateHero() override
    {
        Hero::UpdateHero();
        if (webs.Flow(Value(1)))
            SpawnWebs();
    }

    void HasFallen(BattleEntity& fighter) override
    {
        constexpr int TOKEN_MAX_COUNT = 20, TOKEN_1_RATIO = 85;
        if (IsDead() || fighter.GetSort() != UnitSort::Monster)
            return;
        // This draw stands apart from the one for spiders: a monster that was not poisoned can
        // leave a web too, and one monster can leave both.
        if (MainUiHelper::Is_Lotto(TeamStat(StatType::Hero_314_1)))
            CreateWebMapObj(fighter.GetPos());
        // Counting goes through the whole team, so it comes last, after the cheaper tests. With 19
        // spiders standing one more may come, with 20 none.
        if (!fighter.IsCC(CrowdControl::Poison, CrowdControl::Poison_ByHero314) || !MainUiHelper::Is_Lotto(Value(7)) ||
            CountTokens() >= TOKEN_MAX_COUNT)
            return;
        // Without Hero_314_2 it is always the first kind. With it, a won draw at TOKEN_1_RATIO
        // gives the first kind and a lost one the second.
        if (!HasTeamStat(StatType::Hero_314_2) || MainUiHelper::Is_Lotto(TOKEN_1_RATIO))
            SpawnToken1(fighter.GetPos());
        else
            SpawnToken2(fighter.GetPos());
    }

private:
    void SpawnWebs()
    {
        constexpr float TRIPLE_WEB_RADIUS = 1.5f;
        if (!HasTeamStat(StatType::Hero_314_3))
            return CreateWebMapObj(GetPos());
        // The angles lie 120 degrees apart, so the webs form an even triangle around her, about
        // 2.6 from one another, with none at her own spot.
        for (const float angle : {90.0f, 210.0f, 330.0f})
            CreateWebMapObj(GetPos() + Vec2::FromAngle(angle) * TRIPLE_WEB_RADIUS);
    }

    void CreateWebMapObj(Vec2 point)
    {
        if (auto* web = MapObjManager::CreateMapObj<Ef_Hero_314_Web>(MapObjType::Hero_314_Ef, point))
            web->Lay(*this, {.lifeTime = Value(2),
                             .slowPercent = Value(3),
                             .poisonChance = Value(4),
                             .poisonDuration = Value(5),
                             .poisonDmgAmpPercent = Value(6)});
    }

    // Both kinds share one limit. They are counted by class over the whole team, not by who
    // spawned them.
    int CountTokens() const
    {
        return static_cast<int>(std::ranges::count_if(UnitManager::GetUnits(team), [](const BattleEntity* own) {
            return dynamic_cast<const Hero_314_Token_1*>(own) || dynamic_cast<const Hero_314_Token_2*>(own);
        }));
    }

    template <class Token>
    Token* SpawnToken(int index, UnitType plain, float range, Vec2 point)
    {
        constexpr float kSwift = 1.2f;
        const UnitType type = HeroHelper::GetSkinToken(UnitManager::GetSkin(team), index, plain);
        // Her attack, speed and range of action are read at the moment of spawning; a move speed
        // of 5 gives the spider 6. Health is fixed and doesn't follow hers.
        const ExtraData extra{
            .hp = 100000, .att = GetAtt(), .moveSpeed = GetMoveSpeed() * kSwift, .aspd = GetAspd(), .range = range};
        // The cast gives null when nothing was created or when the unit is of another class, so
        // callers test the result before Init.
        return dynamic_cast<Token*>(UnitManager::Create({.t = type, .m = team, .p = point}, extra));
    }

    static constexpr float TOKEN_DURATION = 8;

    void SpawnToken1(Vec2 point)
    {
        if (auto* spider = SpawnToken<Hero_314_Token_1>(0, UnitType::Hero_314_Token_1, 1, point))
            spider->Init(*this, TOKEN_DURATION);
    }

    void SpawnToken2(Vec2 point)
    {
        constexpr float TOKEN_2_EXPLOSION_PERCENT = 500;
        if (auto* spider = SpawnToken<Hero_314_Token_2>(1, UnitType::Hero_314_Token_2, 1.5f, point))
            spider->Init(*this, TOKEN_DURATION, TOKEN_2_EXPLOSION_PERCENT);
    }

    Periodic webs;
};

} // namespace

// Hero_312 and Hero_314 sit in the unnamed namespace, so they can be registered only from here.
// Hero_313 comes in through its header.
const AtStart heroes_312_314{[] { Types::Add<Hero_312, Hero_313, Hero_314>(); }};
