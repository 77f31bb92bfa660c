/*
 * Keeps the crowd control records of a fighter and the signs that show them. AddCC merges a record
 * into the one with the same type and source or appends it, then updates the effect, attack speed,
 * health bar and tint that go with it. UpdateCC lets time pass and ends expired records through
 * RemoveCC, which takes those side effects back. Other code reads the state through IsCC, GetCC,
 * GetCCValue and GetTaunter, so records should be added and removed only through these methods.
 */
#include "battle/fighters/cc.h"

#include "battle/fighters/battle_entity.h"
#include "battle/fighters/crowd_control.h"
#include "battle/roster/unit_manager.h"
#include "engine/lists.h"
#include "field/effects/ef_damaged.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/lan.h"

#include <algorithm>

namespace {

constexpr float kStep = 0.1f; // records lose time in steps of at least this

constexpr Color kIcy{78 / 255.0f, 174 / 255.0f, 1, 1};
// The source alone is enough, because kinds and sources share one enum and no two of them have the
// same number.
bool TurnsIcy(int source)
{
    constexpr CrowdControl kCold[] = {CrowdControl::AspdDown_ByHero_Ice, CrowdControl::Slow_BySUnit15,
                                      CrowdControl::Slow_BySUnit30};
    return Contains(kCold, static_cast<CrowdControl>(source));
}

// The effect that shows a record on its fighter.
std::optional<Ef_Type> EffectOf(CrowdControl type, int source)
{
    switch (type) {
    case CrowdControl::Att:
        return Ef_Type::Ef_PowerUp;
    case CrowdControl::Stun:
        return Ef_Type::Ef_Stun;
    case CrowdControl::Slow:
        return Ef_Type::Ef_Slow;
    case CrowdControl::Taunt:
        return Ef_Type::Ef_Taunt;
    case CrowdControl::Bleed:
        // Bleed is the one kind whose sign depends on the source.
        return source == static_cast<int>(CrowdControl::Bleed_BySUnit18)   ? Ef_Type::Ef_Dmg_SUnit_18_2
               : source == static_cast<int>(CrowdControl::Bleed_BySUnit24) ? Ef_Type::Ef_Wound
                                                                           : Ef_Type::Ef_Weak;
    default:
        return {};
    }
}

// ---- Signs over a crowd
//
// A sign over each of fifty monsters would hide them all. So monsters that stand together share one sign of a kind, and
// none of them has two signs.

// The most urgent first.
constexpr Ef_Type kSigns[] = {Ef_Type::Ef_Stun, Ef_Type::Ef_Taunt, Ef_Type::Ef_Wound,
                              Ef_Type::Ef_Weak, Ef_Type::Ef_Slow,  Ef_Type::Ef_PowerUp};

bool IsSignNear(const BattleEntity& fighter, Ef_Type sign, float distance)
{
    return std::ranges::any_of(UnitManager::GetUnits(fighter.team), [&](const BattleEntity* other) {
        return other != &fighter && other->IsEf(sign) && Distance(other->GetPos(), fighter.GetPos()) < distance;
    });
}

// Walks the signs by urgency and leaves the fighter with one at most. If a neighbour already shows
// the stun sign, a fighter that is stunned and slowed may show the slow sign instead.
void ShareSigns(BattleEntity& fighter, const std::vector<CC>& records)
{
    constexpr float kApart = 2.4f, kTooNear = 1.6f; // signs may come closer as monsters walk, up to kTooNear
    bool hasOne = false;
    for (const Ef_Type sign : kSigns) {
        if (!std::ranges::any_of(records, [sign](const CC& cc) { return EffectOf(cc.type, cc.id) == sign; }))
            continue;
        const bool hadIt = fighter.IsEf(sign);
        // Two distances keep signs from flickering. With another sign 2.0 away, a fighter that has
        // the sign keeps it, but one without it gets none.
        const bool has = !hasOne && !IsSignNear(fighter, sign, hadIt ? kTooNear : kApart);
        if (has && !hadIt)
            fighter.ef.ShowEf(sign);
        else if (!has && hadIt)
            fighter.HideEf(sign);
        hasOne |= has;
    }
}

} // namespace

CC CC::Of(CrowdControl type, CrowdControl source, float duration, float value)
{
    return {.type = type, .id = static_cast<int>(source), .duration = duration, .value = value};
}

// The source stays 0, so all stuns on a fighter share one record.
CC CC::Stun(float duration)
{
    return {.type = CrowdControl::Stun, .duration = duration};
}

CC CC::KnockBack(Vec2 direction, float duration)
{
    return {.type = CrowdControl::KnockBack, .duration = duration, .vKnock = direction};
}

CC CC::Taunt(float duration, BattleEntity& target)
{
    // The life counter is stored with the target, so that GetTarget can tell when the same object
    // has begun another life.
    return {.type = CrowdControl::Taunt, .duration = duration, .target = target, .life = target.life};
}

CC CC::Poison(CrowdControl source, float duration, float damageTaken, BattleEntity* attacker)
{
    CC cc = Of(CrowdControl::Poison, source, duration, damageTaken);
    cc.attacker = attacker;
    return cc;
}

// Strengths are compared without their sign: -50 replaces -30. Poison takes the newest attacker
// even when the older, larger value stays.
void CC::Add(const CC& other)
{
    if (type == CrowdControl::Poison) {
        value = std::max(value, other.value);
        attacker = other.attacker;
    } else if (std::abs(value) <= std::abs(other.value))
        value = other.value;
    ++stack;
    duration = std::max(duration, other.duration);
}

bool CC::Flow(float deltaTime)
{
    // Checked before the duration, so that a taunt without a time limit also ends with its target.
    if (type == CrowdControl::Taunt && !GetTarget())
        return true;
    if (duration <= 0) // stays
        return false;
    duration -= deltaTime;
    // A record that has just run out has a duration of 0 or less, which the next call would read
    // as one that stays. It must therefore be removed as soon as this returns true, as UpdateCC
    // does.
    return duration <= 0;
}

// A negative value marks harm by itself, such as a slow of -30. The listed kinds harm with a value
// of zero or above, so they are named.
bool CC::IsHarm() const
{
    constexpr CrowdControl kHarms[] = {CrowdControl::Stun, CrowdControl::Poison, CrowdControl::Bleed,
                                       CrowdControl::KnockBack, CrowdControl::Taunt};
    return value < 0 || Contains(kHarms, type);
}

BattleEntity* CC::GetTarget() const
{
    return target && target->life == life ? target.Get() : nullptr;
}

// Returns false if the fighter resists, and then no record or effect is left. Immunity is checked
// before the roll, so an immune fighter shows no evade text.
bool BattleEntity::AddCC(const CC& cc)
{
    const UnitRow& row = UnitManager::GetData(unitType);
    if (cc.type == CrowdControl::KnockBack && row.Sort == UnitSort::Boss)
        return false;
    if (cc.type == CrowdControl::Stun) {
        if (row.StunImmune)
            return false;
        if (MainUiHelper::Is_Lotto(OwnStat(StatType::Stun_Per_Down))) {
            ShowText("Str_Stun_Evade");
            return false;
        }
    }
    auto* existing = FindIf(records, [&](const CC& other) { return other.type == cc.type && other.id == cc.id; });
    if (!existing)
        records.push_back(cc);
    else if (cc.type == CrowdControl::Taunt && !existing->GetTarget())
        *existing = cc;
    else
        existing->Add(cc);

    if (const auto effect = EffectOf(cc.type, cc.id); effect && !IsEf(*effect))
        ShowEf(*effect);
    if (cc.type == CrowdControl::Aspd)
        AspdChanged();
    else if (cc.type == CrowdControl::Poison)
        SetHpBarPoisoned(true);
    if (TurnsIcy(cc.id))
        Tint(kIcy);
    return true;
}

// Drops the record along with what AddCC switched on for it. Returns false and touches nothing if
// there is no such record.
bool BattleEntity::RemoveCC(CrowdControl type, int source)
{
    if (std::erase_if(records, [&](const CC& cc) { return cc.type == type && cc.id == source; }) == 0)
        return false;
    if (const auto effect = EffectOf(type, source))
        HideEf(*effect);
    if (type == CrowdControl::Aspd)
        AspdChanged();
    else if (type == CrowdControl::Poison)
        SetHpBarPoisoned(false);
    if (TurnsIcy(source))
        Tint({});
    return true;
}

void BattleEntity::UpdateCC()
{
    aggregatedTime += Time::Delta();
    if (aggregatedTime < kStep)
        return;
    // Hands on the whole time gathered, not just one step: with frames of 0.016 seconds, the
    // seventh passes 0.112.
    const float passed = std::exchange(aggregatedTime, 0.0f);
    std::vector<std::pair<CrowdControl, int>> over; // removing one may change the others
    for (CC& cc : records)
        if (cc.Flow(passed))
            over.emplace_back(cc.type, cc.id);
    for (const auto& [type, source] : over)
        RemoveCC(type, source);
    if (!records.empty() && ShouldHideEf(Ef_Type::Ef_Stun))
        ShareSigns(*this, records);
}

void BattleEntity::EndHarm()
{
    // Works on a copy, because RemoveCC erases from the records during the loop.
    for (const CC& cc : std::vector(records))
        if (cc.IsHarm())
            RemoveCC(cc.type, cc.id);
}

bool BattleEntity::IsCC(CrowdControl type) const
{
    return Contains(records, type, &CC::type);
}

// The pointer leads into the record list, so it must not be kept across a call that adds or
// removes records.
const CC* BattleEntity::GetCC(CrowdControl type, int source) const
{
    for (const CC& cc : records)
        if (cc.type == type && cc.id == source)
            return &cc;
    return nullptr;
}

// Attack speed yields a factor, the other kinds a sum of percentages. Speeds of 50 and -30 give
// 1.5 times 0.7, or 1.05, while slows of -30 and -20 give -50. Without records the result is 1 for
// speed and 0 otherwise.
float BattleEntity::GetCCValue(CrowdControl type) const
{
    const bool multiplies = type == CrowdControl::Aspd;
    float value = multiplies ? 1 : 0;
    for (const CC& cc : records) {
        if (cc.type != type)
            continue;
        if (!multiplies)
            value += cc.value;
        else if (const float factor = 1 + cc.value / 100; factor > 0)
            value *= factor;
    }
    return value;
}

BattleEntity* BattleEntity::GetTaunter() const
{
    // CC::Taunt sets no source, so 0 finds the only taunt record there can be.
    const CC* taunt = GetCC(CrowdControl::Taunt, 0);
    return taunt ? taunt->GetTarget() : nullptr;
}
