/*
 * Keeps two running totals, for attack and for hit points, and feeds them from eaten units and
 * eaten meat. Both events end in ApplyBuff, which picks a total, cuts the gain to the room left
 * and has UpdateBuffStat pass the sums on as stats and icons. Meat is laid down on a timer or
 * where a monster falls, and counts only once this hero eats it. The handlers that start all this
 * are registered in OnCreated.
 */
#include "characters/heroes/hero_313.h"

#include "battle/maps/map_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/events/event_manager.h"
#include "core/popups/toast_manager.h"
#include "engine/random/random.h"
#include "field/records/team.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

namespace {

constexpr MapObjType kMeat = MapObjType::Cost_Hero_313_Meat;

// What eating a unit of each grade adds, in percent: `least`, or with his first ability a random value of the range.
struct Meal
{
    float least, most;
};
constexpr Meal kMeals[] = {{2, 4}, {4, 8}, {8, 16}, {25, 60}, {80, 200}};

void SpawnMeat(Vec2 point)
{
    MapObjManager::CreateMapObj(kMeat, point, {ShowType::Scale});
}

} // namespace

float Hero_313::StatOr(StatType type, int index, float otherwise) const
{
    return HasTeamStat(type) ? TeamStat(type, index) : otherwise;
}

void Hero_313::SpawnMeatSomewhere() const
{
    constexpr float kPlain = 3;
    const auto most = static_cast<size_t>(StatOr(StatType::Hero_313_2, 1, kPlain));
    // Meat still lying about counts: with the plain limit of 3, a fourth piece is not laid.
    if (MapObjManager::GetMapObjs(kMeat).size() < most)
        SpawnMeat(MapManager::GetMap()->GetMapRandPositionInMap());
}

void Hero_313::OnCreated()
{
    Hero::OnCreated();
    EventManager::Add_Event(UEventType::ConsumeUnit, this, &Hero_313::ConsumeUnit);
    EventManager::Add_Event(UEventType::EatMapObj, this, &Hero_313::EatMapObj);
}

bool Hero_313::IsConsumeMaxed() const
{
    // Both must be full, since ApplyBuff turns to the other one when its first pick has no room.
    // Meat is left out, as it doesn't use up the units' limit.
    return _atk.fromUnits >= Value(1) && _hp.fromUnits >= Value(1);
}

void Hero_313::ConsumeUnit(UnitType type)
{
    const int grade = static_cast<int>(UnitManager::GetData(type).InGrade);
    // A grade beyond the table takes the nearest row, so 7 would give 80 to 200.
    const Meal& meal = kMeals[std::clamp(grade, 0, static_cast<int>(std::size(kMeals)) - 1)];
    ApplyBuff(HasTeamStat(StatType::Hero_313_1) ? Random::Float(meal.least, meal.most) : meal.least, false);
}

void Hero_313::EatMapObj(const MapObj* eaten, const BattleEntity* eater)
{
    constexpr float kPlain = 3;
    if (eaten && eaten->GetMapObjType() == kMeat && eater == this)
        ApplyBuff(StatOr(StatType::Hero_313_2, 0, kPlain), true);
}

// Raises either attack or hit points, by chance; the other one if the first has reached its limit.
void Hero_313::ApplyBuff(float value, bool fromMeat)
{
    const auto part = [fromMeat](Buff& buff) -> float& { return fromMeat ? buff.fromMeat : buff.fromUnits; };
    const auto room = [&](Buff& buff) {
        const float most = Value(1);
        // Meat fills what units have left of its cap: with a cap of 150, 80 from units and 50 from
        // meat, 20 remain. Units eaten later can push this below zero, hence the max.
        const float cap = fromMeat ? StatOr(StatType::Hero_313_3, 1, most) - buff.fromUnits : most;
        return std::max(cap - part(buff), 0.0f);
    };
    bool isAtk = Random::Float(0, 1) < 0.5f;
    if (room(isAtk ? _atk : _hp) <= 0)
        isAtk = !isAtk;
    Buff& buff = isAtk ? _atk : _hp;
    if (const float gain = std::min(value, room(buff)); gain > 0) {
        part(buff) += gain;
        if (team == kPlayer)
            ToastManager::SetText(Format("{0} +{1:F1}%", Lan::Get(isAtk ? "Str_Atk" : "Str_Hp"), gain));
    }
    // The sums are handed over whole, not the gain, so a call without gain changes no total.
    UpdateBuffStat();
}

void Hero_313::UpdateBuffStat() const
{
    const auto set = [this](StatType type, const Buff& buff, BuffIconType icon) {
        const float percent = buff.fromUnits + buff.fromMeat;
        GiveStat(type, {percent});
        ShowBuff(icon, Format("{0:F1}%", percent));
    };
    set(StatType::Hero_313_Atk_Mul, _atk, BuffIconType::RedRoomDebuff_1_Hero313);
    set(StatType::Hero_313_Hp_Mul, _hp, BuffIconType::RedRoomDebuff_1_Hero313_2);
}

void Hero_313::HasFallen(BattleEntity& fighter)
{
    if (fighter.GetSort() == UnitSort::Monster && MainUiHelper::Is_Lotto(TeamStat(StatType::Hero_313_3)))
        SpawnMeat(fighter.GetPos());
}

void Hero_313::PassTime()
{
    constexpr StatType kStat = StatType::Hero_313_2;
    Hero::PassTime();
    // Returning before the time is added halts the timer, which later goes on from where it stood.
    if (!MapManager::GetMap() || !HasTeamStat(kStat) || WaveManager::_stopSummoning())
        return;
    _meatTimer += Time::Delta();
    if (_meatTimer < TeamStat(kStat, 2))
        return;
    // Starts over even if enough meat lies there, so the next try comes a full interval later.
    _meatTimer = 0;
    SpawnMeatSomewhere();
}

void Hero_313::Cheat()
{
    SpawnMeatSomewhere();
}
