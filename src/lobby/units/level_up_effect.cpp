/*
 * Fills four labels with what a level-up or an awakening has changed, and plays the effect by
 * switching its object on. Both Show methods only build the texts and hand them to Begin. Over is
 * for callers that wait for the end, so it has to follow Show: before that the object is inactive
 * and there is nothing to wait for.
 */
#include "lobby/units/level_up_effect.h"

#include "engine/templates/type_builder.h"
#include "rules/items/item_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

const AtStart levelUpEffect{[] { Types::Add<LevelUpEffect>(); }};

namespace {

// The new value comes first, then the gain: from 100 to 120 passes on 120 and 20.
std::string Gain(const char* name, float from, float to)
{
    return Format("{0} {1} <color=#8DF06E>+{2}</color>", Lan::Get(name), MainUiHelper::GetFighterNumber(to),
                  MainUiHelper::GetFighterNumber(to - from));
}

} // namespace

void LevelUpEffect::Describe(TypeBuilder<LevelUpEffect>& type)
{
    FIELDS(type, done, tLv, tHp, tAtt);
}

void LevelUpEffect::Show(UnitType type, int before, int now)
{
    Begin(Lan::Get("Str_LvUpDone"), Format("Lv.{0} → {1}", before, now),
          Gain("Str_Hp", UnitHelper::GetUnitHp(type, before), UnitHelper::GetUnitHp(type, now)),
          Gain("Str_Atk", UnitHelper::GetUnitAtk(type, before), UnitHelper::GetUnitAtk(type, now)));
}

void LevelUpEffect::Show(const ItemData::Item& weapon)
{
    // Both attack values use this one level, so their difference comes from the star alone. A sort
    // level of 50 with a maximum of 40 gives 40.
    const int lv = std::min(ItemData::info().GetSortLv(ItemSort::MainWeapon), ItemHelper::GetMaxLv(weapon.g));
    const auto attack = [&](int stars) { return ItemHelper::GetMainWeaponAtk(weapon.t, weapon.g, lv, stars); };
    // The weapon must already carry its new star: an awakening of 3 shows ★2 → ★3.
    Begin(Lan::Get("Awaken_Success"), Format("★{0} → ★{1}", weapon.awakening - 1, weapon.awakening),
          Gain("Str_Atk", attack(weapon.awakening - 1), attack(weapon.awakening)), "");
}

void LevelUpEffect::Begin(const std::string& title, const std::string& level, const std::string& first,
                          const std::string& second)
{
    done->text = title;
    tLv->text = level;
    tHp->text = first;
    tAtt->text = second;
    object->SetActive(false); // restarts the animation if it still runs
    object->SetActive(true);
}

Task<> LevelUpEffect::Over() const
{
    // The Ref is tested before it is used, so the wait also ends when the component is gone.
    return While([self = Ref(this)] { return self && self->object->ActiveInHierarchy(); });
}
