/*
 * Runs a timed battle against a boss that stands still, and sums the damage done to it as the
 * record. Open summons the boss and one ghost, sets up unlit furnaces and scatters orbs. From then
 * on OnFrame drives the furnaces and the growing strength, while SecondPassed sends a monster at
 * each call. The event handlers keep the field supplied: a fallen ghost and an eaten orb are
 * replaced as long as the battle runs.
 */
#include "modes/ghosts.h"

#include "battle/game/game_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/objects/oak_barrel.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "characters/monsters/ghost_monsters.h"
#include "core/events/event_manager.h"
#include "engine/time/timer.h"
#include "field/records/team.h"
#include "modes/object_r6.h"
#include "rules/main_ui_helper.h"
#include "rules/pick.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

const AtStart ghosts{[] { Types::Add<Map_GhostSlime>(); }};

namespace {

constexpr int SPECIAL_EXP_MAX = 4;
constexpr float SPECIAL_EXP_AMOUNT = 2;

} // namespace

void Map_GhostSlime::Describe(TypeBuilder<Map_GhostSlime>& type)
{
    type.Base<Map>();
    FIELDS(type, tDamage, tAdvice, tr_spawnPoints);
}

void Map_GhostSlime::OnCreated()
{
    TimedField::OnCreated();
    tDamage->text = "0";
    tAdvice->text = "";
    EventManager::Add_Event(UEventType::UnitReturned, this, &Map_GhostSlime::UnitReturned);
    EventManager::Add_Event(UEventType::GhostBossDamaged, this, &Map_GhostSlime::GhostBossDamaged);
    EventManager::Add_Event(UEventType::GhostTouchHero, this, &Map_GhostSlime::GhostTouchHero);
    EventManager::Add_Event(UEventType::EatMapObj, this, &Map_GhostSlime::EatMapObj);
}

void Map_GhostSlime::OnFirstFrame()
{
    TimedField::OnFirstFrame();
    // This setting is static and would outlast the map, so OnRemoved has to clear it.
    UnitManager::gradePerLvOverride = {.rare = 1.4f, .unique = 0.6f, .legend = 0.02f};
}

void Map_GhostSlime::OnRemoved()
{
    UnitManager::gradePerLvOverride.reset();
}

void Map_GhostSlime::Open()
{
    constexpr float kHp = 1000, kAtk = 50; // it never loses any
    // The callback fills bossInstance, which stays null if the summoned unit is of another class;
    // the methods that use it test it first.
    UnitManager::SummonMonster(
        UnitType::Mon_R6_Boss, kEnemy, object->Position(), ExtraData{.hp = kHp, .att = kAtk, .moveSpeed = 0},
        IfAlive(this, [this](BattleEntity& boss) { bossInstance = dynamic_cast<Mon_R6_Boss*>(&boss); }));
    SummonGhost();
    PlaceFurnaces();
    for (int i = 0; i < SPECIAL_EXP_MAX; ++i)
        LayOrb();
}

void Map_GhostSlime::OnFrame()
{
    TimedField::OnFrame();
    if (!IsRunning())
        return;
    if (scaling.Flow(kScaling))
        Strengthen();
    // The countdown stands last in the condition, so it falls only in frames when no furnace
    // burns, and not at all on a field without furnaces.
    if (!allFurnaces.empty() && GetActiveFurnaceCount() == 0 && (untilLighting -= Time::Delta()) <= 0)
        LightFurnaces();
    ShowAdvice();
}

// ---- Enemies

void Map_GhostSlime::SecondPassed()
{
    constexpr int kSecondsOfKind = 40, kLastKind = 5;
    constexpr float kHp = 500, kAtk = 30, kGrowth = 1.1f;
    ++elapsedSeconds;
    // The kind goes up every 40 calls: call 39 still gives 0, call 40 gives 1, and from call 200
    // on it stays at 5. The cast below needs the unit types after Mon_R6_1 to follow it without
    // gaps.
    const int kind = std::min(elapsedSeconds / kSecondsOfKind, kLastKind);
    // After two steps the factor is 1.21, which makes 605 health and 36.3 attack.
    const float stronger = std::pow(kGrowth, static_cast<float>(strength));
    UnitManager::SummonMonster(static_cast<UnitType>(static_cast<int>(Mon_R6_1) + kind), kEnemy, GetSummonPosition(),
                               ExtraData{.hp = kHp * stronger, .att = kAtk * stronger});
}

void Map_GhostSlime::Strengthen()
{
    constexpr float kBossGrowth = 1.3f;
    ++strength;
    // The multiplier is worked out anew from the number of steps, 1.69 after two, so a step taken
    // while there is no boss is made up for by the next one.
    if (bossInstance)
        bossInstance->SetBossAtkMultiplier(std::pow(kBossGrowth, static_cast<float>(strength)));
}

void Map_GhostSlime::SummonGhost()
{
    UnitManager::SummonMonster(UnitType::Mon_R6_Token, kEnemy, GetSummonPosition(), ExtraData{.hp = 1});
}

void Map_GhostSlime::GhostTouchHero()
{
    constexpr int kMoreShots = 2;
    if (bossInstance)
        bossInstance->AddExtraProjectile(kMoreShots);
}

void Map_GhostSlime::UnitReturned(const BattleEntity* fallen)
{
    constexpr float kGhostPause = 3;
    constexpr float kExpChance = 8;
    if (!IsRunning() || !fallen || fallen->team == kPlayer)
        return;
    if (fallen->unitType == UnitType::Mon_R6_Token) {
        // The ghost leaves neither experience nor loot, only its successor. The battle may end
        // during the pause, so the state is tested again when the time is up.
        After(this, kGhostPause, [this] {
            if (IsRunning())
                SummonGhost();
        });
        return;
    }
    // The player's stat is added to a base chance of 8, so monsters can drop experience even
    // without it. The loot below is drawn separately, and one monster may leave both.
    if (MainUiHelper::Is_Lotto(StatManager::GetStatValue(StatType::Monster_Drop_Exp_Per, kPlayer) + kExpChance))
        MapObjManager::CreateMapObj(MapObjType::Exp, fallen->GetPos(), {ShowType::Up});
    if (MainUiHelper::Is_Lotto(GameManager::mode().loot.fallen))
        MapObjManager::CreateMapObj(MapObjType::RandItem, fallen->GetPos());
}

void Map_GhostSlime::GhostBossDamaged(const BigInteger& damage)
{
    totalDamage += damage;
    tDamage->text = MainUiHelper::FormatNumberWithCommas(totalDamage);
}

// ---- Furnaces

int Map_GhostSlime::GetActiveFurnaceCount() const
{
    // The projection turns each reference into a plain pointer, on which IsOn is then called.
    return static_cast<int>(std::ranges::count_if(allFurnaces, &Object_R6::IsOn, &Ref<Object_R6>::Get));
}

// Chooses a place near the hero and far from the ghost that haunts him.
std::optional<Vec2> Map_GhostSlime::GetErrand(Vec2 from, bool isLedOnly) const
{
    if (isLedOnly)
        return {};
    const std::vector<BattleEntity*> haunting = UnitManager::GetUnits(kEnemy, UnitType::Mon_R6_Token);
    std::optional<Vec2> best;
    float least = 0;
    const auto consider = [&](Vec2 place) {
        // The lowest cost wins, and it may be negative. A place 4 from the hero and 10 from the
        // ghost costs -6 and is preferred to one 2 from the hero and 1 from the ghost, which costs
        // 1. Without a ghost only the walk counts.
        const float cost = Distance(from, place) - (haunting.empty() ? 0 : Distance(haunting.front()->GetPos(), place));
        if (!best || cost < least) {
            best = place;
            least = cost;
        }
    };
    for (const Ref<Object_R6>& furnace : allFurnaces)
        if (furnace->IsOn())
            consider(furnace->object->Position());
    // Any burning furnace comes before all orbs and barrels, however near those are; they compete
    // with each other only when none burns.
    if (best)
        return best;
    MapObjManager::Visit(MapObjType::SpecialExp_Rank6, [&](const MapObj& orb) { consider(orb.GetPos()); });
    MapObjManager::Visit(MapObjType::OakBarrel, [&](const MapObj& barrel) {
        if (!static_cast<const OakBarrel&>(barrel).IsBroken())
            consider(barrel.GetPos());
    });
    return best;
}

void Map_GhostSlime::PlaceFurnaces()
{
    if (tr_spawnPoints.empty())
        return;
    // One group of places is drawn for the whole battle, and each of its children gets a furnace.
    // They start unlit, so the first lighting waits for untilLighting.
    for (Object* place : PickOne(tr_spawnPoints)->Children())
        if (const Ref<Object> made = Instantiate("Object_R6", place)) {
            auto* furnace = made->Get<Object_R6>();
            furnace->TurnOff();
            furnace->SetOnTimerEnd([this, furnace] { OnFurnaceCollected(*furnace); });
            allFurnaces.emplace_back(furnace);
        }
}

void Map_GhostSlime::LightFurnaces()
{
    constexpr int kTogether = 3;
    // A draw that hits a burning furnace is repeated without being counted. The loop ends because
    // OnFrame calls this only while all are out: with two furnaces both are lit, with five, three
    // different ones.
    for (int left = std::min(kTogether, static_cast<int>(allFurnaces.size())); left > 0;) {
        Object_R6& furnace = *PickOne(allFurnaces);
        if (furnace.IsOn())
            continue;
        furnace.TurnOn();
        --left;
    }
}

void Map_GhostSlime::OnFurnaceCollected(Object_R6& furnace)
{
    constexpr float kPause = 30;
    furnace.TurnOff();
    // Each furnace put out sets the pause to 30 again, but it begins to run only after the last
    // one is out.
    untilLighting = kPause;
    if (MainUiHelper::Is_Lotto(GameManager::mode().loot.feat.chance))
        MapObjManager::CreateMapObj(MapObjType::RandItem, furnace.object->Position());
}

void Map_GhostSlime::ShowAdvice()
{
    const int burning = GetActiveFurnaceCount();
    // Rounding up keeps the display from reaching 0 early: 29.2 seconds left show as 30, and 0.3
    // as 1.
    tAdvice->text = burning > 0 ? Format(Lan::Get("Str_Ghost_PutOut"), burning)
                                : Format(Lan::Get("Str_Ghost_Strike"), static_cast<int>(std::ceil(untilLighting)));
}

// ---- Orbs

void Map_GhostSlime::LayOrb()
{
    MapObjManager::CreateMapObj(MapObjType::SpecialExp_Rank6, GetMapRandPositionWithOutNavObstacle(),
                                {ShowType::Scale});
}

void Map_GhostSlime::EatMapObj(const MapObj* eaten)
{
    if (!eaten || eaten->GetMapObjType() != MapObjType::SpecialExp_Rank6)
        return;
    // Experience is granted even if the battle is over, but a new orb is laid only while it runs,
    // which keeps their number at SPECIAL_EXP_MAX.
    UnitManager::AddExp(SPECIAL_EXP_AMOUNT);
    if (IsRunning())
        LayOrb();
}
