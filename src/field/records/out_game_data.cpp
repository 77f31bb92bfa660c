/*
 * Answers questions about the current map and fills gaps in the player's data. The accessors look
 * things up by mapId and cache nothing, so they follow it when it changes. Check takes a missing
 * hero, items, units and map from the settings or fixed defaults, then sizes the arena lists that
 * SetArenaData writes into.
 */
#include "field/records/out_game_data.h"

#include "core/assets/asset_manager.h"
#include "rules/items/item_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

namespace {

constexpr size_t kArenaTeams = 3;
constexpr int kDevelopmentDeck[] = {231, 232, 233, 234, 235, 236};

ItemData::Item NewItem(ItemType type)
{
    ItemData::Item item;
    item.t = type;
    item.l = 1;
    return item;
}

template <class List>
auto FindType(List& list, UnitType type)
{
    return std::ranges::find(list, type, &UnitData::Unit::t);
}

// Every released unit at level 1; some of them at the levels of the settings.
std::vector<UnitData::Unit> DevelopmentUnits()
{
    std::vector<UnitData::Unit> units;
    for (const UnitType type : UnitHelper::GetAllUnitsBySort(UnitSort::Unit, false))
        units.push_back({type, 1, 1});
    // The settings override the level of a listed unit and append one that the list lacks.
    for (const AssetManager::Unit& unit : AssetManager::Get().l_units) {
        const auto known = FindType(units, unit.unitType);
        if (known != units.end())
            known->l = unit.lv;
        else
            units.push_back({unit.unitType, unit.lv, 1});
    }
    return units;
}

} // namespace

MapType OutGameData::mapType() const
{
    return MapHelper::GetData(mapId).Type;
}

const ModeRules& OutGameData::mode() const
{
    return MapHelper::GetData(mapId).mode();
}

int OutGameData::mapStage() const
{
    return MapHelper::GetData(mapId).Stage;
}

TutoType OutGameData::tutoType() const
{
    // A lesson's stage number is used directly as the TutoType value, so the two must stay in
    // step.
    return mode().isLesson ? static_cast<TutoType>(mapStage()) : TutoType::None;
}

void OutGameData::Check()
{
    const AssetManager& settings = AssetManager::Get();
    if (_hero.t == UnitType::None) {
        _hero.t = settings.heroType;
        _hero.l = settings.heroLv;
        skinID = settings.skinID;
        if (l_items.empty())
            for (const int weapon : settings.weapons)
                l_items.push_back(NewItem(static_cast<ItemType>(weapon)));
    }
    // Items of no known sort go first, so that the weapon test below sees only what stays.
    std::erase_if(l_items,
                  [](const ItemData::Item& item) { return ItemHelper::GetItemSort(item.t) == ItemSort::None; });
    const auto isWeapon = [](const ItemData::Item& item) {
        return ItemHelper::GetItemSort(item.t) == ItemSort::MainWeapon;
    };
    if (std::ranges::none_of(l_items, isWeapon))
        l_items.push_back(NewItem(ItemType::Weapon_Basic));

    if (l_units.empty()) {
        std::vector<UnitType> deck;
        for (const int type : kDevelopmentDeck)
            deck.push_back(static_cast<UnitType>(type));
        SetUnits(DevelopmentUnits(), std::move(deck));
    }
    // An id of 0 means that no map is chosen. This has to precede mode() below, which reads mapId.
    if (mapId == 0) {
        mapId = settings.mapId;
        level = settings.level;
    }
    const auto& [layout, count] = mode().layouts;
    // A mode without layouts uses the map's own chart; otherwise each Check draws one at random.
    kelmirChart = layout == Chart::None ? MapHelper::GetData(mapId).Kelmir : layout + MainUiHelper::GetRandom(0, count);
    // The lists only grow: one team becomes three, five stay five.
    l_def.resize(std::max(l_def.size(), kArenaTeams));
    l_atk.resize(std::max(l_atk.size(), kArenaTeams));
}

void OutGameData::SetArenaData(ArenaData data, ArenaType type, int idx)
{
    std::vector<ArenaData>& teams = type == ArenaType::Attack ? l_atk : l_def;
    // After Check the indexes 0 to 2 are valid; at() throws for one outside the list, and a
    // negative one turns into a huge one.
    teams.at(static_cast<size_t>(idx)) = std::move(data);
}
