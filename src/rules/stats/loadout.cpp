#include "rules/stats/loadout.h"

#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/guild/guild_statue_helper.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/maps/mode_rules.h"
#include "rules/stats/stat_type.h"
#include "rules/units/unit_helper.h"

namespace {

std::vector<KelmirData::Kelmir> EquippedParts(const UserEquipped::Preset& preset)
{
    std::vector<KelmirData::Kelmir> parts;
    for (const std::vector<int64_t>* slots : {&preset.kelmirs, &preset.creatures, &preset.pipes})
        for (const int64_t id : *slots)
            if (const KelmirData::Kelmir* part = id < 0 ? nullptr : KelmirData::info().GetKelmir(id))
                parts.push_back(*part);
    return parts;
}

std::vector<Loadout::Union> Unions(const UserEquipped::Preset& preset)
{
    std::vector<Loadout::Union> unions;
    for (const UnitType type : preset.GetUnionHeroes())
        if (const HeroData::Hero* hero = HeroData::info().GetHero(type); hero && hero->l >= HeroHelper::UNION_LV)
            unions.push_back({type, HeroHelper::GetUnionGrade(hero->l)});
    return unions;
}

bool IsReleased(const UnitData::Unit& unit)
{
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_Unit).Find(unit.t);
    return row && row->Int("Available") == 1;
}

} // namespace

Loadout Loadout::Equipped(UserEquipped& equipped, MapType mode)
{
    const UserEquipped::Preset preset = equipped.GetPreset();
    const UnitType hero = preset.heroType;
    Loadout loadout;
    if (const HeroData::Hero* owned = HeroData::info().GetHero(hero))
        loadout._hero = *owned;
    loadout.skinID = preset.GetSkinID(hero);
    for (const HeroData::Skin& skin : HeroData::info().l_s)
        loadout.allSkins.push_back(skin.id);
    loadout.SetUnits(OwnedMercenaries(), equipped.GetEquippedUnits(hero));
    for (const ItemData::Item* item : ItemHelper::GetEquippedItems(equipped))
        loadout.l_items.push_back(*item);
    loadout.l_sortLevels = ItemData::info().l_sortLevels;
    if (ModeRules::Of(mode).isDuel)
        return loadout;
    loadout.l_kelmir = EquippedParts(preset);
    loadout.l_ab = HeroData::info().l_ab2;
    loadout.l_union = Unions(preset);
    return loadout;
}

std::vector<UnitData::Unit> Loadout::OwnedMercenaries()
{
    std::vector<UnitData::Unit> units;
    for (const UnitData::Unit& unit : UnitData::info().units)
        if (UnitHelper::GetUnitSort(unit.t) == UnitSort::Unit)
            units.push_back(unit);
    return units;
}

void Loadout::SetUnits(std::vector<UnitData::Unit> units, std::vector<UnitType> equipped)
{
    std::erase_if(equipped, [](UnitType type) { // free places, and units that newer tables no longer have
        return !ChartManager::IsIDExist(Chart::Chart_Unit, type);
    });
    l_units = std::move(units);
    std::erase_if(l_units, [](const UnitData::Unit& unit) { return !IsReleased(unit); });
    for (const UnitType type : equipped) {
        const auto* found = FindEntry(l_units, type, &UnitData::Unit::t);
        if (!found)
            continue;
        const UnitData::Unit owned = *found;
        for (const UnitType member : UnitHelper::GetAllNormalMergeUnits(type))
            if (!FindEntry(l_units, member, &UnitData::Unit::t))
                l_units.push_back({member, owned.l, owned.c});
    }
    dictUnits.clear();
    for (const UnitData::Unit& unit : l_units)
        dictUnits[unit.t] = unit;
    // Some heroes bring owned ones that are not in the deck: merged, they keep their level.
    for (const UnitData::Unit& unit : l_units)
        for (const UnitType member : UnitHelper::GetAllNormalMergeUnits(unit.t))
            dictUnits.try_emplace(member, UnitData::Unit{member, unit.l, unit.c});
    e_units = std::move(equipped);
}

int Loadout::GetUnitLv(UnitType type) const
{
    const auto* unit = FindValue(dictUnits, type);
    return unit ? unit->l : 1;
}

int Loadout::GetSortLv(ItemSort sort) const
{
    const auto* slot = FindEntry(l_sortLevels, sort, &ItemData::SortLevel::sort);
    return slot ? slot->l : 1;
}

void Loadout::SetGuildStatues(const GuildStatueData& collection, MapType mode)
{
    const ModeRules& played = ModeRules::Of(mode);
    const auto add = [&](const GuildCollectionItem& item) {
        const StatType stat = GuildStatueHelper::GetBuff(item.t).first;
        const bool isOfDungeon = stat >= StatType::Guild_Hero_Atk_Per_Up && stat <= StatType::Guild_Point_Per;
        if (item.l > 0 && stat != StatType{} && (isOfDungeon ? played.isForGuild : !played.isForTwo))
            guildStatueBuffs.push_back({stat, GuildStatueHelper::GetBuffValue(item.t, item.l)});
    };
    guildStatueBuffs.clear();
    for (const GuildCollectionItem& statue : collection.s) // only the one on display
        if (statue.t == collection.es)
            add(statue);
    for (const std::vector<GuildCollectionItem>* list : {&collection.p, &collection.a})
        for (const GuildCollectionItem& item : *list)
            add(item);
}
