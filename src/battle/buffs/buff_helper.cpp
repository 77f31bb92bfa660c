/*
 * Turns a buff into its values and its text, and remembers which units the player already knows.
 * Texts for offers and for taken buffs come from the same function, which fills the chart's text
 * with the raised values and branches by the kind of buff; mystery and rune offers show only a
 * name. A unit's hint is shown until SetExplained stores its key in the preferences, where the
 * next explanation finds it.
 */
#include "battle/buffs/buff_helper.h"

#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "engine/storage/preferences.h"
#include "field/records/team.h"
#include "rules/charts/chart_manager.h"
#include "rules/items/item_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

namespace {

// Stats that raise the first value of some offers.
struct Raise
{
    BuffType buff;
    StatType by;
};
// One stat may stand behind several buffs: Buff_Unit_Atk_Hp_Up raises both the health and the
// attack offer by the same amount.
constexpr Raise kRaises[] = {
    {BuffType::All_Unit_Hp, StatType::Buff_Unit_Atk_Hp_Up},
    {BuffType::All_Unit_Atk, StatType::Buff_Unit_Atk_Hp_Up},
    {BuffType::Hero_Atk, StatType::Buff_HeroAtk_HeroHp_Up},
    {BuffType::Hero_Hp, StatType::Buff_HeroAtk_HeroHp_Up},
};

std::string ColoredGrade(UnitGrade grade)
{
    return "<color=" + UnitHelper::GetInGradeColorString(grade) + ">" + UnitHelper::GetUnitInGradeName(grade) +
           "</color>";
}

// SetExplained and ExplainUnit must use the same key. As it is stored, changing its form would
// bring back hints that the player has already had.
std::string ExplainedKey(UnitType type)
{
    return Format("Explain_{0}", static_cast<int>(type));
}

// A hint in plain words, until the player has taken the unit once.
std::string ExplainUnit(const BuffManager::Buff& buff, const std::string& form)
{
    const std::string grade = ColoredGrade(UnitHelper::GetUnitInGrade(buff.unitType));
    const std::string name = UnitHelper::GetUnitName(buff.unitType);
    const std::string hint = BuffHelper::GetHint(buff.unitType);
    const int fighters = buff.etc * UnitManager::GetUnitSummonCount(buff.unitType); // a card may bring several
    if (hint.empty() || Preferences::Has(ExplainedKey(buff.unitType)))
        return Format(form, grade, name, fighters);
    return Format(Lan::Get("Unit_Simple"), grade, name, fighters, hint);
}

} // namespace

std::string BuffHelper::GetHint(UnitType type)
{
    const std::string_view key = ChartManager::GetData(Chart::Chart_Unit, type, "SimpleEx");
    return key.empty() ? "" : Lan::Get(key);
}

void BuffHelper::SetExplained(UnitType type)
{
    // A known unit causes no further write to the preferences.
    if (Preferences::Has(ExplainedKey(type)))
        return;
    Preferences::Set(ExplainedKey(type), 1);
    Preferences::FlushSoon();
}

// Of a card with four ids, one to three must be alive; at none or four there is nothing to refill.
// The limit counts all units of the card's type on its side, not just this card.
bool BuffHelper::CanRefill(const FieldUnitData& card)
{
    const size_t living = UnitManager::GetMembers(card).size();
    const bool hasRoom = UnitManager::GetUnitCnt(card.t, card.m) < UnitManager::UNIT_MAX();
    return living > 0 && living < card.l_id.size() && hasRoom;
}

// Works on a copy, so the chart row stays as it is. Only the first value is raised: 10 in the
// chart and 5 from the stat give 15.
std::vector<float> BuffHelper::GetBuffValues(BuffType type)
{
    const BuffManager::Data& data = BuffManager::GetData(type);
    std::vector<float> values(data.l_Normal.begin(), data.l_Normal.end());
    for (const Raise& raise : kRaises)
        if (raise.buff == type)
            values[0] += StatManager::GetStatValue(raise.by, kPlayer);
    return values;
}

// An index outside the values throws std::out_of_range.
float BuffHelper::GetBuffValue(BuffType type, int idx)
{
    return GetBuffValues(type).at(static_cast<size_t>(idx));
}

std::string BuffHelper::GetBuffExplain(const BuffManager::Buff& buff)
{
    const BuffManager::Data& data = BuffManager::GetData(buff.buffType);
    const std::string form = Lan::Get(data.Explain);
    const std::vector<float> values = GetBuffValues(buff.buffType);
    if (BuffManager::IsUnitAdd(buff.buffType))
        return ExplainUnit(buff, form);
    if (buff.buffType == BuffType::Get_Item)
        return Format(form, ItemHelper::GetName(static_cast<ItemType>(buff.etc), static_cast<ItemGrade>(buff.etc2)));
    // For these stats etc is a grade and takes the first place in the text, so the value moves to
    // the second.
    if (IsInGradeUnitStat(data.StatType))
        return Format(form, ColoredGrade(static_cast<UnitGrade>(buff.etc)), values[0]);
    const std::string text = Format(form, values[0], values[1], values[2]);
    const bool isForOneUnit =
        buff.unitType != UnitType::None && UnitHelper::GetUnitSort(buff.unitType) == UnitSort::Unit;
    return isForOneUnit ? UnitHelper::GetUnitName(buff.unitType) + "\n" + text : text;
}

std::string BuffHelper::GetBuffExplain(const Buff_Select& offer)
{
    if (offer.mystery || offer.rune)
        return UnitHelper::GetUnitName(offer.GetUnit());
    // The count of 0 doesn't matter, as no explanation reads it.
    return GetBuffExplain(BuffManager::Buff{offer.buffType, offer.unitType, 0, offer.etc, offer.etc2});
}
