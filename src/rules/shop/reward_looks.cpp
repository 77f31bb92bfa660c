// What a player sees of a reward: its picture and texts. Where the reward chart's text is a form, the kind says what is
// written into it.
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/charts/chart_manager.h"
#include "rules/guild/guild_statue_helper.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/shop/shop_rules.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

namespace {

using enum RewardType;

// Two lookups: the chart row of the reward's kind gives a text key, and Lan turns the key into the
// text.
std::string ChartText(RewardType t, std::string_view column)
{
    return Lan::Get(ChartManager::GetData(Chart::Chart_Reward, t, column));
}

// The form for two texts is applied again and again: A, B and C become the form of (A and B) and
// C. Empty texts are passed over, so callers may hand in names that players aren't told.
std::string Join(const std::vector<std::string>& texts)
{
    std::string joined;
    for (const std::string& text : texts)
        if (!text.empty())
            joined = joined.empty() ? text : Format(Lan::Get("Str_Listed"), joined, text);
    return joined;
}

// Of random boxes for heroes and units, whose better kinds look better.
SpriteName BoxIcon(const char* name, int grade, int second, int third)
{
    return {AtlasType::Reward, std::string(name) + (grade == second ? "_2" : grade == third ? "_3" : "")};
}

// A grade of -1 means that the reward's text named none, and then there are no odds to show.
// Grades that the box's list lacks keep 0 percent. The grade serves as index, and the form reads
// five of them, so KelmirGrade::Max must not fall below 5.
std::string KelmirOdds(int boxGrade)
{
    if (boxGrade == -1)
        return "";
    float percent[static_cast<size_t>(KelmirGrade::Max)] = {};
    for (const auto& [grade, chance] : KelmirHelper::GetKelmirRandBoxPer(boxGrade))
        percent[static_cast<size_t>(grade)] = chance;
    return Format(Lan::Get("Str_Kelmir_Grade_Text"), percent[0], percent[1], percent[2], percent[3], percent[4]);
}

// Starts with a line break because it is appended to an explanation. The chances are taken by
// position, so the first three entries of the table must stay in the order that the form expects.
std::string ItemPackOdds()
{
    constexpr auto& kChances = ItemHelper::ItemBoxGradePer;
    return "\n" + Format(Lan::Get("Str_ItemPack_Per"), kChances[0].second, kChances[1].second, kChances[2].second);
}

// Box is handled first because its name is a text of its own; what remains after the untold
// sources is looked up as a map.
std::string SourceName(ItemAcquisition source) // empty for those that players aren't told
{
    using enum ItemAcquisition;
    constexpr ItemAcquisition kUntold[] = {Crocodile, PillBug, Rank_Defense, None};
    if (source == Box)
        return Lan::Get("Str_Box");
    return Contains(kUntold, source) ? "" : MapHelper::GetName(MapHelper::GetMapID(source));
}

} // namespace

// A kind without a row in the reward chart gets the general small icon instead of failing.
SpriteName ShopRules::GetRewardIcon(RewardType rewardType)
{
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_Reward).Find(rewardType);
    return {AtlasType::Reward, std::string(row ? row->Text("Resource") : "Reward_MiniIcon")};
}

// What id means depends on the kind: a grade for random and choice rewards, an item sort for
// scrolls and part boxes, otherwise the type of the good itself. Kinds not named here show the
// picture of their chart row.
SpriteName Reward::GetIcon() const
{
    switch (t) {
    case RandHero:
    case SelectHero:
        // Grade 1 gives "Puzzle_Hero_Random_2", grade 2 gives "Puzzle_Hero_Random_3", and other
        // grades the plain name. Units reach their better pictures at grades 3 and 4.
        return BoxIcon("Puzzle_Hero_Random", id, 1, 2);
    case RandUnit:
    case SelectUnit:
        return BoxIcon("Puzzle_Unit_Random", id, 3, 4);
    case ItemScroll:
        return ItemHelper::GetScrollIcon(static_cast<ItemSort>(id));
    case RandKelmir:
    case RandCreature:
    case RandPipe:
    case RandKelmirCreaturePipe:
    case SelectKelmir:
    case SelectCreature:
    case SelectKelmirAll:
        return KelmirHelper::GetRewardIcon(t, id);
    case RewardType::Item:
        return ItemHelper::GetIcon(static_cast<ItemType>(id));
    case ItemBox_Part:
        return {AtlasType::Reward, Format("Box_Item_Pack_{0}", id)};
    case ItemBox_All:
        return {AtlasType::Reward, "Box_Item_Pack_R"};
    case Unit:
    case Hero:
        return UnitHelper::GetRewardIcon(static_cast<UnitType>(id));
    case Skin:
        return HeroHelper::GetSkinIcon(id);
    case Kelmir:
        return KelmirHelper::GetIcon(static_cast<KelmirType>(id));
    case GuildCollection:
        return {AtlasType::Guild, GuildStatueHelper::GetSpriteName(id)};
    default:
        return ShopRules::GetRewardIcon(t);
    }
}

// ReadMailRewards takes an empty name as the sign of an unknown reward and then refuses the whole
// mail, so a new kind needs a name here or in the chart.
std::string Reward::GetName() const
{
    switch (t) {
    case ItemScroll:
    case ItemBox_Part:
        return Format(ChartText(t, "Name"), ItemHelper::GetSortString(static_cast<ItemSort>(id)));
    case RandKelmir:
    case RandCreature:
    case RandPipe:
    case RandKelmirCreaturePipe:
        // Without a grade, id -1, the form gets an empty text. The space belongs to the grade's
        // name, so that none is left over when there is no grade.
        return Format(ChartText(t, "Name"),
                      id == -1 ? "" : KelmirHelper::GetGradeNameWithColor(static_cast<KelmirGrade>(id)) + " ");
    case RewardType::Item:
        return ItemHelper::GetName(static_cast<ItemType>(id), static_cast<ItemGrade>(e));
    case Unit:
    case Hero:
        return UnitHelper::GetUnitName(static_cast<UnitType>(id));
    case Kelmir:
        return KelmirHelper::GetKelmirName(static_cast<KelmirType>(id), static_cast<KelmirGrade>(e));
    case GuildCollection:
        return GuildStatueHelper::GetName(id);
    // The id is a product of the shop. No fighter is known at this point, hence the 0.
    case InApp:
        return ShopRules::GetName(static_cast<ShopID>(id), 0);
    default:
        return ChartText(t, "Name");
    }
}

std::string Reward::GetTag() const
{
    return ChartText(t, "Tag");
}

// Mostly the chart's text is a form and the kind decides what fills it, usually a name made from
// id. Goods with a type of their own, such as items, units and parts, get the whole text from
// their helper.
std::string Reward::GetExplain() const
{
    switch (t) {
    case RandItem:
    case SelectItem:
    case SelectItemAll:
        return Format(ChartText(t, "Explain"), ItemHelper::GetItemGradeNameWithColor(static_cast<ItemGrade>(id)));
    case RandHero:
    case SelectHero:
        return Format(ChartText(t, "Explain"), HeroHelper::GetHeroGradeNameWithColor(static_cast<HeroGrade>(id)));
    case RandUnit:
    case SelectUnit:
        return Format(ChartText(t, "Explain"), UnitHelper::GetUnitGradeNameWithColor(static_cast<UnitGrade>(id)));
    case ItemScroll:
        return Format(ChartText(t, "Explain"), ItemHelper::GetSortString(static_cast<ItemSort>(id)));
    case RandKelmir:
    case RandCreature:
    case RandPipe:
    case RandKelmirCreaturePipe:
        return Format(ChartText(t, "Explain"), KelmirOdds(id));
    case RewardType::Item:
        return ItemHelper::GetExplain(static_cast<ItemType>(id), static_cast<ItemGrade>(e), 0);
    case ItemBox_Part:
        return Format(ChartText(t, "Explain"), ItemHelper::GetSortString(static_cast<ItemSort>(id))) + ItemPackOdds();
    case ItemBox_All:
        return ChartText(t, "Explain") + ItemPackOdds();
    case Unit:
    case Hero:
        return UnitHelper::GetUnitExplain(static_cast<UnitType>(id));
    case Skin:
        // The chart's text is shared by the skins, so the hero that the skin belongs to is added
        // in brackets.
        return ChartText(t, "Explain") + " [" + UnitHelper::GetUnitName(HeroHelper::GetHeroTypeFromSkin(id)) + "]";
    case Kelmir:
        return KelmirHelper::GetExplain(static_cast<KelmirType>(id), e3);
    case SelectKelmir:
    case SelectCreature:
    case SelectKelmirAll:
        return Format(ChartText(t, "Explain"), KelmirHelper::GetGradeNameWithColor(static_cast<KelmirGrade>(id)));
    case GuildCollection:
        return GuildStatueHelper::GetBuffDescription(id, 1);
    case GuildProfileBox_2:
    case GuildStatueBox_2:
    case GuildAzitBox_2:
        // The texts of these boxes have two places to fill, those of the group below one. The
        // numbers are fixed here and not read from a chart, so a change of the odds has to be made
        // here too.
        return Format(ChartText(t, "Explain"), 80, 20);
    case GuildProfileBox_3:
    case GuildProfileBox_1:
    case GuildStatueBox_1:
    case GuildStatueBox_3:
    case GuildAzitBox_1:
    case GuildAzitBox_3:
        return Format(ChartText(t, "Explain"), 100);
    case InApp:
        return ShopRules::GetExplain(static_cast<ShopID>(id), 0);
    default:
        return ChartText(t, "Explain");
    }
}

// An item names its own sources, unless they include All. Such items, like the other kinds, use
// the keys in the chart's Get column, which are separated by slashes.
std::string Reward::GetGetString() const
{
    std::vector<std::string> names;
    const auto* sources = t == RewardType::Item ? &ItemHelper::GetItemAcquisitions(static_cast<ItemType>(id)) : nullptr;
    if (sources && !Contains(*sources, ItemAcquisition::All))
        for (const ItemAcquisition source : *sources)
            names.push_back(SourceName(source));
    else
        for (const std::string_view key : Split(ChartManager::GetData(Chart::Chart_Reward, t, "Get"), '/'))
            names.push_back(Lan::Get(key));
    const std::string places = Join(names);
    // With no place to name, the result is empty rather than a sentence without its end.
    return places.empty() ? "" : Format(Lan::Get("Str_WhereToGEt"), places);
}
