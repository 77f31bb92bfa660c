// Heroes 301 to 306: life priest, barrel bomber, thorn queen, volt engineer, jelly prince, lucky gambler. Each
// class says what its Value_1 to Value_7 mean.
#include "battle/fighters/periodic.h"
#include "battle/fighters/unit.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/map_drop_obj.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/projectiles/chain.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "characters/heroes/hero.h"
#include "characters/heroes/hero_shots.h"
#include "core/events/event_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/random/random.h"
#include "field/effects/ef_skill_bar.h"
#include "field/effects/effect_manager.h"
#include "field/records/buff_types.h"
#include "field/records/team.h"
#include "rules/main_ui_helper.h"
#include "rules/pick.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/units/unit_helper.h"

namespace {

// Life priest: brings fallen mercenaries back with a chance of Value_1 and Value_2 percent of their hit points, and
// gains Value_3 to Value_4 percent of attack each time. Where he fails, his third ability heals.
class Hero_301 final : public Hero
{
public:
    // Read at the moment of asking, so what a resurrection adds to up counts from the next call
    // on.
    float GetAtt(int idx) const override { return Hero::GetAtt(idx) * (1 + up / 100); }

    void HasFallen(BattleEntity& fighter) override
    {
        auto* fallen = dynamic_cast<Unit*>(&fighter);
        // Only mercenaries of his own side matter, and only while he himself is in play and not
        // locked.
        if (!fallen || fallen->team != team || !IsActive() || IsLock())
            return;
        const UnitType type = fallen->unitType;
        if (type == UnitType::SUnit_Mystery || type == UnitType::SUnit_Rune) // nobody could merge one without a card
            return;
        // One or the other: the ground is blessed only if the draw for a resurrection has failed.
        if (MainUiHelper::Is_Lotto(Value(1)))
            Resurrect(type);
        else if (HasTeamStat(StatType::Hero_301_3))
            Bless(*fallen);
    }

private:
    void Resurrect(UnitType type)
    {
        // The mercenary rises beside the priest, not where he fell, and as a new fighter of the
        // same type.
        BattleEntity* risen = UnitManager::Create({.t = type, .m = team, .p = GetPos()}, {});
        if (!risen)
            return;
        // The clamp keeps a percentage above 100 from overfilling him. A Value(2) of 30 with 400
        // full hit points leaves him 120.
        risen->SetHp(std::clamp(Value(2), 0.0f, 100.0f) / 100 * risen->GetFullHp());
        EffectManager::CreateAt(Ef_Type::Ef_Resurrection, risen->GetPos());
        const int least = static_cast<int>(Value(3)), most = static_cast<int>(Value(4));
        // The limit is passed one higher so that the greatest value can be drawn too: 3 and 5
        // become GetRandom(3, 6). The gains add up, with no limit here.
        up += static_cast<float>(MainUiHelper::GetRandom(least, most + 1));
        ShowBuff(BuffIconType::RedRoomDebuff_1_Hero301, Format("{0:F1}%", up));
    }

    // The ground heals where somebody has fallen, until he is back.
    void Bless(Unit& fallen)
    {
        constexpr StatType kStat = StatType::Hero_301_3;
        auto* ground = ProjectTileManager::Create<ProjectTile_Collider2D_PerSecond>(ProjectTileType::Object_Hero_301);
        if (!ground)
            return;
        const Vec2 place = fallen.GetPos();
        ground->SetPos(place);
        ground->SetTick(TeamStat(kStat));
        // Copies the side and the share instead of holding on to the priest, so the ground heals
        // on without him and with the numbers it was made with. A stat of 5 becomes a ratio of
        // 0.05.
        ground->SetTrigger([side = team, heal = TeamStat(kStat, 1) / 100](Collider& other) {
            if (BattleEntity* fighter = UnitManager::GetUnitByCollider(other); fighter && fighter->team == side)
                fighter->HealRatio(heal);
        });
        // Hung on the fallen unit itself, so that setting it up again ends the healing. Being
        // assigned, it takes the place of what onSetUnit held before.
        fallen.onSetUnit = [ground = Ref(*ground), place] {
            if (ground && ground->IsActive() && ground->GetPos() == place) // the pool may have used it again elsewhere
                ground->Hide();
        };
    }

    float up = 0; // percent
};

// Barrel bomber: a new wave brings a barrel with a chance of Value_1, and a breaking barrel strikes every enemy with
// Value_2 percent of his attack.
class Hero_302 final : public Hero
{
public:
    void OnCreated() override
    {
        Hero::OnCreated();
        EventManager::Add_Event(UEventType::WaveChanged, this, &Hero_302::WaveChanged);
        EventManager::Add_Event(UEventType::OakBarrel_Broken, this, &Hero_302::OakBarrelBroken);
    }

private:
    void WaveChanged()
    {
        // The draw is made only while he is in play, since the event also reaches him when he
        // isn't.
        if (IsActive() && MainUiHelper::Is_Lotto(Value(1)))
            MapObjManager::CreateOakBarrel();
    }

    void OakBarrelBroken()
    {
        if (!IsActive())
            return;
        // Both are read once and serve for the whole round of enemies.
        const float stun = TeamStat(StatType::Hero_302_3), stronger = TeamStat(StatType::Hero_302_3, 1);
        for (BattleEntity* enemy : UnitManager::GetUnits(EnemyTeam())) {
            if (enemy->IsNotTargetAble())
                continue;
            // The ability's percentage replaces the skill's own and isn't added to it: with a
            // Value(2) of 100 and 150 from the ability, the strike has 150 percent.
            Strike(*enemy, stronger > 0 ? stronger : Value(2));
            enemy->ShowEf(Ef_Type::EfDmg_FireSplash);
            // The stun is an extra of the ability. Without a positive time nothing is added.
            if (stun > 0)
                enemy->AddCC(CC::Stun(stun));
        }
    }
};

// Thorn queen: throws Value_2 thorns a second, twice as often while she walks. A thorn strikes with Value_3 percent of
// her attack and makes its victim take Value_4 percent more damage. An offer marked with a bomb turns some thorns into
// bombs for Value_1 seconds: with a chance of Value_2 for each such offer, Value_3 of them at most.
class Hero_303 final : public Hero
{
public:
    static void Describe(TypeBuilder<Hero_303>& type)
    {
        type.Base<Hero>();
        FIELDS(type, skillBar);
    }

    void OnCreated() override
    {
        Hero::OnCreated();
        EventManager::Add_Event(UEventType::BuffChanged, this, &Hero_303::BuffChanged);
    }

    void BeginLife() override
    {
        skillBar->object->SetActive(true);         // switched off only in pictures of her
        constexpr int kRose = 3031, kFrost = 3033; // skins with thorns of their own
        // Looked up at the start of each life and kept in thorn and bomb, so Throw needn't ask for
        // the skin at each shot.
        const int skin = GameManager::outData().skinID;
        thorn = skin == kRose    ? ProjectTileType::Ef_Atk_Hero_303_1_Skin1
                : skin == kFrost ? ProjectTileType::Ef_Atk_Hero_303_1_Skin3
                                 : ProjectTileType::Ef_Atk_Hero_303_1;
        bomb = skin == kRose    ? ProjectTileType::Ef_Atk_Hero_303_2_Skin1
               : skin == kFrost ? ProjectTileType::Ef_Atk_Hero_303_2_Skin3
                                : ProjectTileType::Ef_Atk_Hero_303_2;
    }

    void UpdateHero() override
    {
        constexpr float maxSecond = 1;
        Hero::UpdateHero();
        // Time runs twice as fast while she walks, so the pause of one second lasts half a second
        // then.
        second -= Time::Delta() * (GetState() == State::Move ? 2 : 1);
        // Without a target Throw returns false and the pause isn't renewed. She then tries again
        // at each update and throws as soon as an enemy comes into range.
        if (second <= 0 && Throw())
            second = maxSecond;
        // With nobody to aim at, second goes on falling below 0, so the bar needs the lower limit.
        skillBar->SetValue(std::max(second, 0.0f) / maxSecond);
    }

    void PassTime() override
    {
        Hero::PassTime();
        // May run far below 0 without harm: the next marked offer sets it afresh instead of adding
        // to it.
        bombTime -= Time::Delta();
        if (bombTime <= 0)
            stack = 0;
    }

    GetDamageInfo Hit(BattleEntity& enemy, SetDamageInfo info) override
    {
        constexpr StatType kStat = StatType::Hero_303_1, kBonus = StatType::InGame_All_Unit_Atk_Per_Up;
        // Has to come first, since only its result tells whether the blow has killed.
        const GetDamageInfo result = Hero::Hit(enemy, info);
        if (result.isKillCnt && MainUiHelper::Is_Lotto(TeamStat(kStat))) {
            // Grows by one step for a kill that wins the draw, up to the limit: 9 with a step of 2
            // and a limit of 10 becomes 10.
            up = std::min(up + TeamStat(kStat, 1), TeamStat(kStat, 2));
            // Passes the whole sum, not the latest step, because up already contains the earlier
            // kills. The bonus goes to the stat for all units.
            StatManager::SetStat(kBonus, team, Stat(kBonus, static_cast<int>(kStat), {up}));
            ShowBuff(BuffIconType::RedRoomDebuff_1_Hero303, Format("{0:F0}%", up));
        }
        return result;
    }

private:
    float StatOr(StatType type, int index, int value) const
    {
        // With the ability, its number takes the place of the skill's own. The two count
        // differently, the ability's numbers from 0 and the skill's from 1, so StatOr(kStat, 0, 1)
        // compares the first of each.
        return HasTeamStat(type) ? TeamStat(type, index) : Value(value);
    }

    bool Throw()
    {
        auto targets = GetValidRangeUnits();
        // Turning a negative float into size_t is undefined, hence the lower limit of 0.
        const auto count = static_cast<size_t>(std::max(StatOr(StatType::Hero_303_1, 1, 2), 0.0f));
        // The smaller of both sizes, so that resize can only shorten the list. A greater size
        // would fill it up with null pointers, which the loop would follow.
        targets.resize(std::min(targets.size(), count));
        for (const BattleEntity* enemy : targets) {
            // Drawn for each shot separately. A chance of 10 percent and 3 marked offers make 30
            // percent, and a stack of 0 leaves only thorns.
            const bool isBomb = MainUiHelper::Is_Lotto(bombPercent * static_cast<float>(stack));
            // Only the direction comes from the target. The shot flies 15 along it, usually well
            // past the enemy, and strikes whoever gets in its way.
            const Vec2 way = (enemy->GetTargetPos() - GetPos()).Normalized();
            auto* shot = ProjectTileManager::Create<ProjectTile_Shoot>(isBomb ? bomb : thorn, GetPos(), way);
            if (!shot)
                continue;
            constexpr float kReach = 15;
            shot->Shoot(GetPos() + way * kReach, 1, Ease::Linear,
                        isBomb ? OnEnemy([this](BattleEntity& struck) { Burst(struck); })
                               : OnEnemy([this, shot](BattleEntity& struck) {
                                     // The thorn ends its flight at its victim, so it doesn't go
                                     // on to prick those behind.
                                     shot->Hide();
                                     Prick(struck);
                                 }));
        }
        // Tells whether there was anybody to throw at, not whether a shot could be created. A
        // failed creation still costs the pause.
        return !targets.empty();
    }

    void Prick(BattleEntity& enemy)
    {
        // The blow comes before the bleeding, so a thorn doesn't profit from the weakness that it
        // leaves, but the next one does.
        HitWith(enemy, Value(3));
        enemy.AddCC(CC::Of(CrowdControl::Bleed, CrowdControl::Bleed_ByHero303, 0, Value(4)));
    }

    void Burst(const BattleEntity& enemy)
    {
        constexpr float kRadius = 1.2f;
        // The struck enemy gets no blow of its own here. It is reached through the search around
        // its place, like its neighbours within 1.2.
        for (BattleEntity* near : UnitManager::GetRangeUnits(EnemyTeam(), enemy.GetPos(), kRadius)) {
            Prick(*near);
            near->ShowEf(Ef_Type::EfDmg_FireSplash);
        }
    }

    void BuffChanged(const Buff_Select& offer)
    {
        constexpr StatType kStat = StatType::Hero_303_3;
        if (!offer.bomb)
            return;
        // A new marked offer starts the full time again, for the earlier ones as well, since they
        // share one clock.
        bombTime = StatOr(kStat, 0, 1);
        bombPercent = StatOr(kStat, 1, 2);
        // Adds one up to the limit but doesn't cut a stack that is already above it: with a limit
        // of 3, a stack of 2 becomes 3, 3 stays 3, and 5 stays 5.
        stack = std::min(stack + 1, std::max(stack, static_cast<int>(StatOr(kStat, 2, 3))));
    }

    Ref<Ef_SkillBar> skillBar;
    ProjectTileType thorn{}, bomb{};
    float second = 0;      // until the next throw
    float bombTime = 0;    // seconds that are left of the bombs …
    float bombPercent = 0; // … their chance for each offer …
    int stack = 0;         // … and how many of those there were
    float up = 0;          // percent of attack that her kills have given to all units
};

// Volt engineer: Value_1 batteries charge him fully for Value_2 seconds, in which he strikes with Value_3 percent of
// his attack and Value_4 percent faster. Once his third ability has struck with lightning, it goes on every second.
class Hero_304 final : public Hero
{
public:
    void OnCreated() override
    {
        Hero::OnCreated();
        EventManager::Add_Event(UEventType::OakBarrel_Broken, this, &Hero_304::OakBarrelBroken);
        EventManager::Add_Event(UEventType::EatMapObj, this, &Hero_304::EatMapObj);
    }

    void BeginLife() override
    {
        _isFullCharge = false; // what a running charge has given stays until its time is over
    }

    // A Value(3) of 150 makes the factor 1.5 during a charge. Outside of it the factor is 1.
    float GetAtt(int idx) const override { return Hero::GetAtt(idx) * (_isFullCharge ? Value(3) / 100 : 1); }
    std::string GetMoveAnimation() const override { return Charged(Hero::GetMoveAnimation()); }
    void PlayAnimation(const std::string& state) override { Hero::PlayAnimation(Charged(state)); }

    void UpdateHero() override
    {
        Hero::UpdateHero();
        // Flow is asked only while he stands idle. The stat is a percentage and HealRatio takes a
        // ratio, so 2 becomes 0.02.
        if (GetState() == State::Idle && rests.Flow(TeamStat(StatType::Hero_304_1)))
            HealRatio(TeamStat(StatType::Hero_304_1, 1) / 100);
        constexpr float kDropInterval = 3;
        // Without a map there is no place to drop anything, and the interval isn't asked either.
        if (Map* map = MapManager::GetMap(); map && drops.Flow(kDropInterval))
            DropBattery(map->GetMapRandPositionWithOutNavObstacle());
    }

    void PassTime() override
    {
        Hero::PassTime();
        // A timer at or below 0 isn't running. Testing that first makes the end of the charge
        // happen once and not at each frame after it.
        if (timerFullCharge > 0 && IsOver(timerFullCharge))
            FullCharge(false);
        if (second_electric > 0 && IsOver(second_electric)) {
            // Wound up again at once, so the lightning repeats. The end of the charge doesn't
            // clear this timer.
            second_electric = 1;
            StaticFieldToNearest();
        }
    }

    void HasFallen(BattleEntity& fighter) override
    {
        constexpr int kChance = 3;
        // The draw is only for monsters, at 3 percent, and the battery lies where the monster
        // fell.
        if (fighter.GetSort() == UnitSort::Monster && MainUiHelper::Is_Lotto(kChance))
            DropBattery(fighter.GetPos());
    }

    void Cheat() override { energy += 5; }

private:
    static constexpr MapObjType kBattery = MapObjType::Object_Hero_304;

    // Not a mere question: it also takes the frame's time off the timer, so a second call in the
    // same frame would make it run twice as fast.
    static bool IsOver(float& timer) { return (timer -= Time::Delta()) <= 0; }
    static void DropBattery(Vec2 point) { MapObjManager::CreateMapObj(kBattery, point, {ShowType::Scale}); }
    std::string Charged(const std::string& state) const { return _isFullCharge ? state + "_On" : state; }

    void OakBarrelBroken(const OakBarrel* barrel)
    {
        constexpr int kChance = 50;
        if (barrel && MainUiHelper::Is_Lotto(kChance))
            DropBattery(barrel->GetPos());
    }

    void EatMapObj(const MapObj* eaten, const BattleEntity* eater)
    {
        if (!eaten || eaten->GetMapObjType() != kBattery || eater != this)
            return;
        const int fullChargeEnergy = static_cast<int>(Value(1));
        // Counted even when no charge can start, so batteries eaten during a charge are saved and
        // the text may read 5/3. They are looked at again when the next battery is eaten.
        ++energy;
        Say(Format("{0}/{1}", energy, fullChargeEnergy));
        if (energy < fullChargeEnergy || _isFullCharge || !IsActive())
            return;
        // Takes off only the price and keeps the rest: with 5 batteries and a need of 3, 2 remain
        // for the next charge.
        energy -= fullChargeEnergy;
        FullCharge(true);
    }

    // Serves both the start and the end of a charge. The end gives the same stats again with a
    // value of 0, so a stat added to the start is also taken back if it goes through set.
    void FullCharge(bool isFullCharge)
    {
        constexpr StatType kIdle = StatType::Hero_304_1, kField = StatType::Hero_304_3;
        const auto set = [&](StatType type, float value) { GiveStat(type, {isFullCharge ? value : 0}); };
        _isFullCharge = isFullCharge;
        if (isFullCharge) {
            timerFullCharge = HasTeamStat(kField) ? TeamStat(kField) : Value(2);
            // The ability sets the first lightning one second ahead. Without it the timer keeps
            // its value, and 0 means that none is running.
            second_electric = HasTeamStat(kField) ? 1 : second_electric;
            Sound_Manager::Play_Sound("Skill");
        }
        set(StatType::InGame_Hero_Aspd, Value(4));
        if (HasTeamStat(kIdle)) {
            set(StatType::Hero_Cri, TeamStat(kIdle, 2));
            set(StatType::Hero_CriDmg, TeamStat(kIdle, 3));
        }
        // Comes after the flag and the stats, so that the new numbers already contain both.
        SetStats();
        // Charged adds "_On" to a clip's name according to the flag, so the clip must be started
        // again to show the change.
        PlayAnimation(GetState() == State::Move ? "Move" : "Idle");
    }

    void StaticFieldToNearest()
    {
        constexpr StatType kStat = StatType::Hero_304_3;
        constexpr float kAnywhere = 1000;
        const auto count = static_cast<size_t>(std::max(TeamStat(kStat, 4), 0.0f));
        auto targets = UnitManager::GetUnits(EnemyTeam());
        // Removed before the list is sorted and shortened, or enemies that can't be struck would
        // use up places among the nearest.
        std::erase_if(targets, [](const BattleEntity* enemy) { return enemy->IsNotTargetAble(); });
        if (targets.empty() || count == 0)
            return;
        // Squared lengths give the same order as lengths and save the root. Enemies at equal
        // distance keep their order in the list.
        std::ranges::stable_sort(
            targets, {}, [this](const BattleEntity* enemy) { return (enemy->GetPos() - GetPos()).LengthSquared(); });
        targets.resize(std::min(targets.size(), count));
        const Chain bolt{EnemyTeam(), 0, kAnywhere, OnEnemy([this](BattleEntity& struck) {
                             Strike(struck, TeamStat(kStat, 1));
                             // Drawn for each enemy struck, so one round of lightning may stun
                             // some and spare others.
                             if (MainUiHelper::Is_Lotto(TeamStat(kStat, 2)))
                                 struck.AddCC(CC::Stun(TeamStat(kStat, 3)));
                         })};
        Sound_Manager::Play_Sound("ChainLightning");
        // Every bolt starts at him and goes to a target of its own.
        for (BattleEntity* enemy : targets)
            bolt.Send(GetPos(), *enemy);
    }

    Periodic drops, rests;
    float timerFullCharge = 0;
    float second_electric = 0; // until the next lightning; 0 before the first
    int energy = 0;            // batteries
    bool _isFullCharge = false;
};

// Jelly prince: a jelly drops every Value_1 seconds. When he eats one, his side heals by Value_2 percent and all
// enemies move and strike Value_4 percent slower for Value_3 seconds, up to Value_5 times that.
class Hero_305 final : public Hero
{
public:
    void OnCreated() override
    {
        Hero::OnCreated();
        EventManager::Add_Event(UEventType::EatMapObj, this, &Hero_305::EatMapObj);
        EventManager::Add_Event(UEventType::KelmirRoomChanged, this, &Hero_305::KelmirRoomChanged);
        EventManager::Add_Event(UEventType::StrategyStateChanged, this, &Hero_305::KelmirRoomChanged);
    }

    void BeginLife() override
    {
        // Only the shots begin anew with a life. The clock for dropping jelly goes on from where
        // it was.
        shots = Periodic(TeamStat(StatType::Hero_305_1));
        const bool isDressed = GameManager::outData().skinID > 0;
        projectTileType = isDressed ? ProjectTileType::Ef_Atk_Hero_305_Skin1 : ProjectTileType::Ef_Atk_Hero_305;
        // EatMapObj recognises his jelly by this field, so it must hold the same type with which
        // CreateJelly drops it.
        mapObjType = isDressed ? MapObjType::Ef_Hero_305_Ability_Skin1 : MapObjType::Ef_Hero_305_Ability;
    }

    float GetAtt(int idx) const override { return Hero::GetAtt(idx) * (1 + up / 100); }

    void UpdateHero() override
    {
        Hero::UpdateHero();
        // With an open map neither jelly nor shots come, and their intervals aren't asked. The
        // check for null also protects CreateJelly, which uses the map unchecked.
        if (const Map* map = MapManager::GetMap(); !map || map->_isOpen())
            return;
        if (drops.Flow(Value(1)))
            CreateJelly();
        if (shots.Flow(TeamStat(StatType::Hero_305_1)))
            for (const Vec2 direction : Constant::V_Dirs4)
                ShootJelly(direction);
    }

    void HasFallen(BattleEntity& fighter) override
    {
        // Only fallen enemies count. The map is checked here because CreateJelly relies on it.
        if (fighter.team != team && MapManager::GetMap() && MainUiHelper::Is_Lotto(TeamStat(StatType::Hero_305_3)))
            CreateJelly();
    }

private:
    // Needs a map: both callers check for one first. The jelly lies there for 30 seconds.
    void CreateJelly()
    {
        constexpr float kFresh = 30;
        const Vec2 place = MapManager::GetMap()->GetMapRandPositionWithOutNavObstacle();
        if (auto* jelly = MapObjManager::CreateMapObj<MapDropObj_Duration>(mapObjType, place, {ShowType::Scale}))
            jelly->SetDuration(kFresh);
    }

    void ShootJelly(Vec2 direction)
    {
        constexpr Vec2 kHand{0, 0.5f};
        auto* ball = ProjectTileManager::Create<Ef_Atk_Hero_305>(projectTileType);
        if (!ball)
            return;
        ball->team = team;
        // The ball reports no fighter, so the splash is centred on the ball's own place. The ball
        // may still be under way when he is gone, hence the check of self.
        ball->SetTrigger2D([this, self = FighterRef(this), ball](BattleEntity*) {
            if (self)
                Splash(ball->GetPos());
        });
        ball->Shoot(GetPos() + kHand, direction);
    }

    void Splash(Vec2 point)
    {
        constexpr StatType kStat = StatType::Hero_305_1;
        constexpr float kRadius = 1.4f, kWeakness = 250;
        for (BattleEntity* enemy : UnitManager::GetRangeUnits(EnemyTeam(), point, kRadius)) {
            // Struck before the two effects are added, so the first splash hits without them and a
            // later one finds the enemy already weakened.
            HitWith(*enemy, TeamStat(kStat, 2));
            enemy->AddCC(
                CC::Of(CrowdControl::Slow, CrowdControl::Slow_ByHero305, TeamStat(kStat, 3), -TeamStat(kStat, 4)));
            enemy->AddCC(CC::Of(CrowdControl::Bleed, CrowdControl::Bleed_ByHero305, 0, kWeakness));
        }
    }

    // Each jelly makes the effect stronger, up to a limit.
    void Hamper(BattleEntity& enemy, CrowdControl type, CrowdControl source) const
    {
        // The strength is worked out from the stack that the enemy carries now: with a Value(4) of
        // 10, a stack of 0 gives -10 and a stack of 2 gives -30.
        const CC* present = enemy.GetCC(type, static_cast<int>(source));
        const int stack = present ? present->stack : 0;
        // At the limit nothing is added, so the time isn't renewed either. The check for 0 lets
        // the first jelly work even if the limit is 0.
        if (stack == 0 || stack < static_cast<int>(Value(5)))
            enemy.AddCC(CC::Of(type, source, Value(3), -Value(4) * static_cast<float>(stack + 1)));
    }

    void EatMapObj(const MapObj* eaten, const BattleEntity* eater)
    {
        constexpr StatType kStat = StatType::Hero_305_3;
        // Jelly counts only if it is his kind and he has eaten it himself.
        if (!eaten || eaten->GetMapObjType() != mapObjType || eater != this)
            return;
        for (BattleEntity* enemy : UnitManager::GetUnits(EnemyTeam())) {
            Hamper(*enemy, CrowdControl::Slow, CrowdControl::Slow_ByHero305_Jelly);
            Hamper(*enemy, CrowdControl::Aspd, CrowdControl::AspdDown_ByHero305);
        }
        for (BattleEntity* own : UnitManager::GetUnits(team))
            own->HealRatio(Value(2) / 100);
        // The gain is drawn anew for each jelly and added to the earlier ones. GetAtt reads the
        // sum whenever it is asked.
        if (HasTeamStat(kStat))
            SetUp(up + Random::Float(TeamStat(kStat, 1), TeamStat(kStat, 2)));
    }

    // A new room costs part of what he has gained.
    void KelmirRoomChanged()
    {
        constexpr StatType kStat = StatType::Hero_305_3;
        if (HasTeamStat(kStat))
            SetUp(up * (1 - Random::Float(TeamStat(kStat, 3), TeamStat(kStat, 4)) / 100));
    }

    // Both gains and losses pass through here, so that the icon and the number used in GetAtt stay
    // the same.
    void SetUp(float percent)
    {
        up = percent;
        ShowBuff(BuffIconType::RedRoomDebuff_1_Hero305, Format("{0:F1}%", up));
    }

    ProjectTileType projectTileType{};
    MapObjType mapObjType{};
    Periodic drops, shots; // of jelly
    float up = 0;          // percent of attack
};

// Lucky gambler: a merge brings a normal unit with a chance of Value_1, and a breaking barrel replaces one.
class Hero_306 final : public Hero
{
public:
    void OnCreated() override
    {
        Hero::OnCreated();
        EventManager::Add_Event(UEventType::OakBarrel_Broken, this, &Hero_306::OnOakBarrelBroken);
    }

    void BeginLife() override
    {
        // Both stats are given again at the start of each life. The second number of the merge
        // stat is 0 here.
        GiveStat(StatType::Buff_Barrel_3, {1});
        GiveStat(StatType::Add_Unit_When_Merged, {Value(1), 0});
    }

    void Cheat() override { OnOakBarrelBroken(); }

private:
    void OnOakBarrelBroken()
    {
        // Keeps only normal mercenaries that have a card, because the exchange below is done with
        // cards.
        auto candidates = UnitManager::GetUnits(kPlayer);
        std::erase_if(candidates, [](const BattleEntity* own) {
            const UnitRow& row = UnitManager::GetData(own->unitType);
            return row.Sort != UnitSort::Unit || row.InGrade != UnitGrade::Normal ||
                   !UnitManager::GetMyCard(own->GetId());
        });
        if (candidates.empty())
            return;
        const BattleEntity* candidate = PickOne(candidates);
        auto types = UnitManager::GetAllEquippedNormalMergeUnits();
        std::erase_if(types, [](UnitType type) { return UnitHelper::GetUnitInGrade(type) != UnitGrade::Normal; });
        // Both lists are checked before anything is removed, so no unit is lost without another to
        // take its place.
        if (types.empty())
            return;
        // Copied before the card is removed, since the candidate may not outlast that. The draw
        // doesn't leave out the old kind, so the same kind may come back.
        const Vec2 place = candidate->GetPos();
        UnitManager::RemoveMyUnitCard(UnitManager::GetMyCard(candidate->GetId()));
        UnitManager::AddMyUnitCard(PickOne(types), place);
        EffectManager::CreateAt(Ef_Type::Ef_SUnit_27_Change, place);
    }
};

} // namespace

// Makes the heroes hidden in the unnamed namespace known by their types. One that isn't listed
// can't be found.
const AtStart heroes_301_306{[] { Types::Add<Hero_301, Hero_302, Hero_303, Hero_304, Hero_305, Hero_306>(); }};
