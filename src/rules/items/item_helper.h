// The rule book of equipment, answered from the item, level, grade and extra-ability charts.
#pragma once

#include "engine/math/color.h"
#include "rules/items/item_types.h"
#include "rules/save/item_data.h"
#include "rules/sprite_name.h"

#include <array>
#include <functional>
#include <span>
#include <string>
#include <utility>
#include <vector>

struct UserEquipped;

class ItemHelper
{
public:
    struct Data // a row of the item chart
    {
        ItemType type;
        std::string Ef;
        std::string Sound;
        int Atk;
        float AttackSpeed;
        float Range;
        int Hp;
        ItemGrade Grade; // the lowest at which it drops
        ItemSort Sort;
        std::string Name;
        std::string Explain;
        std::string Resource;
        std::string Prefab;
        bool Available;
        int Life;
        int GradePer;               // growth for each grade, %
        std::array<float, 4> Value; // Value_1 to Value_4: weapon effects
        StatType MainOption;
        std::vector<ItemAcquisition> Acquisitions;
        bool Box_Rand;
    };

    static constexpr int ITEM_ELITE_CEIL = 30;    // item-box draws for each first guarantee,
    static constexpr int ITEM_MYSTERY_CEIL = 100; // and for each second one
    static constexpr int ITEM_EQUIP_MAX = 6;
    static constexpr std::array First_Items = {ItemType::Weapon_Basic, ItemType::Sub_Basic,  ItemType::Etc_Basic,
                                               ItemType::Helmet_Basic, ItemType::Ring_Basic, ItemType::Glove_Basic};
    static constexpr std::array<std::pair<ItemGrade, int>, 3> ItemBoxGradePer = {
        {{ItemGrade::Unique, 52}, {ItemGrade::Legendary, 45}, {ItemGrade::Mystic, 3}}};
    // Guaranteed grades by the box's level, 0 to 18.
    static ItemGrade LV_CEIL_1(int boxLv);
    static ItemGrade LV_CEIL_2(int boxLv);

    // Look-up and looks.
    static const Data& GetData(ItemType t);  // throws when there is no such type; valid until a chart changes
    static ItemSort GetItemSort(ItemType t); // None also for a type without a row
    static int GetLife(ItemType t) { return GetData(t).Life; }
    static const std::string& GetPrefabPath(ItemType t) { return GetData(t).Prefab; }
    static ItemGrade GetMinimumItemGrade(ItemType t) { return GetData(t).Grade; }
    static SpriteName GetIcon(ItemType t);
    static SpriteName GetScrollIcon(ItemSort sort);
    static SpriteName GetGradeIcon(ItemGrade g);
    static std::string GetItemGradeName(ItemGrade g);
    static std::string GetItemGradeColorString(ItemGrade g);
    static Color GetGradeColor(ItemGrade g);
    static std::string GetItemGradeNameWithColor(ItemGrade g);
    static std::string GetName(ItemType t, ItemGrade g);
    static std::string GetSortString(ItemSort sort);
    static std::vector<ItemSort> GetAllItemSorts();
    static std::string GetExplain(ItemType t, ItemGrade g, int awakening);

    // Prices and levels; sums run from `from` up to, not including, `to`.
    static int GetMaxLv(ItemGrade g);
    static int GetScrollNeedCount(int lv);
    static int GetScrollNeedCount(int from, int to);
    static int GetNeedGold(int lv);
    static int GetNeedGold(int from, int to);
    static int GetRollBackNeedGold(int lv);
    static int GetSellGold(ItemGrade g);    // what an item brings that is given away,
    static int GetSellScrolls(ItemGrade g); // with scrolls of its slot
    static int GetCollectionNeed(int lv);
    static int GetCollectionMax();
    static int GetCollectionLv(int exp);

    // Stats.
    static std::pair<StatType, float> GetMainOption(ItemType t, ItemGrade g, int lv);
    static float GetMainWeaponAtk(ItemType t, ItemGrade g, int lv, int awakening);
    static int GetEffectAwakening(ItemType t, ItemGrade g, int level); // 0 unless the item may be awakened
    static float GetWeaponEffectValue(ItemType t, int index, int awakening);
    static std::vector<Stat> GetSubOptions(ItemType t, int awakening);
    static std::vector<Stat> GetSubOptions(const ItemData::Item& item);

    // Owned items. Pointers are into the list that was passed or into the current save.
    static std::vector<const ItemData::Item*> GetEquippedItems(const UserEquipped& equipped); // by the current preset
    // Three equal items each, for merging; locked and equipped ones stay out.
    static std::vector<std::array<const ItemData::Item*, 3>> GetMixAbleList(std::span<const ItemData::Item> items,
                                                                            ItemGrade grade,
                                                                            std::span<const int64_t> lockedIds,
                                                                            const UserEquipped& equipped);
    static std::vector<ItemData::Item> PickRandItem(int count, ItemSort sort);

    // Rolls.
    static std::vector<ItemType> GetAllItems(const std::function<bool(ItemType)>& condition = nullptr);
    static std::vector<ItemType> GetAllItems(ItemAcquisition acq);
    static const std::vector<ItemAcquisition>& GetItemAcquisitions(ItemType t) { return GetData(t).Acquisitions; }
    static std::vector<ItemType> GetCandidates(ItemAcquisition acq, ItemGrade grade);
    static std::vector<ItemType> GetFoundItems(ItemAcquisition acq);                  // all that battles there can give
    static ItemType GetRandItemType(ItemAcquisition acq, ItemGrade grade, bool rand); // None when nothing qualifies
    static std::vector<float> GetItemGradeWeights(int mapID, int level);              // of what is found there
    static ItemGrade GetRandItemGrade(int mapID, int level);
    static int GetRandExtraAbilityStatType();
    static ItemGrade GetItemBoxGrade();
};
