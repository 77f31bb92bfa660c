/*
 * Works out what a box or a draw can give, with the chances where they are shown, and fills the
 * popup's rows with it. Each way in builds a list of entries, a reward with its chance as text,
 * and passes it to Fill, either directly or through ShowBestFirst. For boxes the helpers below
 * first make shares: a grade has a percentage, and ShareOut splits it evenly among the rewards of
 * that grade. The popup has to be shown before it is filled, because OnShown hides the explanation
 * that SetSkin turns on.
 */
#include "lobby/shop/popup_item_list.h"

#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "rules/charts/chart_manager.h"
#include "rules/guild/guild_statue_helper.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

#include <algorithm>
#include <numeric>

const AtStart popupItemList{[] { Types::Add<Popup_ItemList>(); }};

namespace {

// `percent` is the chance within the whole box, from 0 to 100, not within the grade.
struct Share
{
    Reward reward;
    float percent;
};
using Shares = std::vector<Share>;

Reward One(RewardType type, int id, int grade = 0)
{
    return Reward::GetReward(type, 1, id, grade, 0, 0);
}
Reward OneItem(ItemType item, ItemGrade grade)
{
    return One(RewardType::Item, static_cast<int>(item), static_cast<int>(grade));
}

// 20 percent over 4 rewards adds 4 shares of 5. An empty list adds nothing and never reaches the
// division.
void ShareOut(Shares& shares, const std::vector<Reward>& rewards, float percent)
{
    for (const Reward& reward : rewards)
        shares.push_back({reward, percent / static_cast<float>(rewards.size())});
}

// Takes the table of grades from its end. An item gets a share of its own in each grade from its
// lowest on, so it can fill several rows.
Shares EquipmentOf(const std::vector<ItemType>& items)
{
    Shares shares;
    for (auto grade = ItemHelper::ItemBoxGradePer.rbegin(); grade != ItemHelper::ItemBoxGradePer.rend(); ++grade) {
        std::vector<Reward> rewards;
        for (const ItemType item : items)
            if (ItemHelper::GetMinimumItemGrade(item) <= grade->first)
                rewards.push_back(OneItem(item, grade->first));
        ShareOut(shares, rewards, static_cast<float>(grade->second));
    }
    return shares;
}

// The box fixes the grade, so the full 100 percent is split among the items that exist in it: with
// 40 of them, 2.5 each.
Shares BoxedItems(ItemGrade grade)
{
    std::vector<Reward> rewards;
    for (const ItemType item : ItemHelper::GetAllItems(ItemAcquisition::Box))
        if (ItemHelper::GetMinimumItemGrade(item) <= grade)
            rewards.push_back(OneItem(item, grade));
    Shares shares;
    ShareOut(shares, rewards, 100);
    return shares;
}

// All sorts go into one pool per grade, so a sort with more parts comes up more often. If a grade
// has 40 percent and the sorts have 10, 5 and 5 parts, each part gets 2, and the sorts 20, 10 and
// 10.
Shares KelmirParts(int boxGrade, std::initializer_list<KelmirSort> sorts)
{
    Shares shares;
    for (const auto& [grade, percent] : KelmirHelper::GetKelmirRandBoxPer(boxGrade)) {
        std::vector<Reward> rewards;
        for (const KelmirSort sort : sorts)
            for (const KelmirType part : KelmirHelper::GetAllKelmirForDraw(sort, static_cast<int>(grade)))
                rewards.push_back(One(RewardType::Kelmir, static_cast<int>(part), static_cast<int>(grade)));
        ShareOut(shares, rewards, percent);
    }
    return shares;
}

// Each pair is a grade and its percentage: {2, 80} and {3, 20} split 80 among the pieces of grade
// 2 and 20 among those of grade 3.
Shares Collection(GuildCollectionSort sort, std::initializer_list<std::pair<int, float>> grades)
{
    Shares shares;
    for (const auto& [grade, percent] : grades) {
        std::vector<Reward> rewards;
        for (const int id : GuildStatueHelper::GetParserIDs(sort, grade))
            rewards.push_back(One(RewardType::GuildCollection, id));
        ShareOut(shares, rewards, percent);
    }
    return shares;
}

// What `box.id` means depends on the type: a grade for RandItem, an item sort for ItemBox_Part,
// the box's own grade for the Kelmir boxes. A type that isn't listed gives no shares, and so no
// rows.
Shares ContentsOf(const Reward& box)
{
    using enum RewardType;
    using Sort = GuildCollectionSort;
    switch (box.t) {
    case RandItem:
        return BoxedItems(static_cast<ItemGrade>(box.id));
    case ItemBox_Part:
        return EquipmentOf(ItemHelper::GetAllItems(
            [&box](ItemType item) { return ItemHelper::GetItemSort(item) == static_cast<ItemSort>(box.id); }));
    case ItemBox_All:
        return EquipmentOf(ItemHelper::GetAllItems());
    case RandKelmir:
        return KelmirParts(box.id, {KelmirSort::Kelmir});
    case RandCreature:
        return KelmirParts(box.id, {KelmirSort::Creature});
    case RandPipe:
        return KelmirParts(box.id, {KelmirSort::Pipe});
    case RandKelmirCreaturePipe:
        return KelmirParts(box.id, {KelmirSort::Kelmir, KelmirSort::Creature, KelmirSort::Pipe});
    case GuildStatueBox_1:
        return Collection(Sort::Statue, {{1, 100.0f}});
    case GuildProfileBox_1:
        return Collection(Sort::Profile, {{1, 100.0f}});
    case GuildAzitBox_1:
        return Collection(Sort::Azit, {{1, 100.0f}});
    case GuildStatueBox_2:
        return Collection(Sort::Statue, {{2, 80.0f}, {3, 20.0f}});
    case GuildProfileBox_2:
        return Collection(Sort::Profile, {{2, 80.0f}, {3, 20.0f}});
    case GuildAzitBox_2:
        return Collection(Sort::Azit, {{2, 80.0f}, {3, 20.0f}});
    case GuildStatueBox_3:
        return Collection(Sort::Statue, {{3, 100.0f}});
    case GuildProfileBox_3:
        return Collection(Sort::Profile, {{3, 100.0f}});
    case GuildAzitBox_3:
        return Collection(Sort::Azit, {{3, 100.0f}});
    default:
        return {};
    }
}

// The weights of the grades at the player's level of the box.
std::vector<float> GradeWeights()
{
    const int level = ShopHelper::GetBoxLv(ShopID::Box_Item, CostData::info().GetShopBuyCount(ShopID::Box_Item));
    return ShopHelper::GetBoxWeights(ShopID::Box_Item, level);
}

} // namespace

void Popup_ItemList::Describe(TypeBuilder<Popup_ItemList>& type)
{
    FIELDS(type, list, listRewards, tExplain);
}

void Popup_ItemList::Fill(const std::vector<Entry>& entries)
{
    ShowRows(listRewards, entries, [](UiRewardElement& cell, const Entry& entry) {
        cell.SetReward(entry.reward);
        cell.SetText(entry.chance);
    });
    list->SetVertical(1);
}

void Popup_ItemList::SetReward(const Reward& box)
{
    if (box.t == RewardType::RandSkinAll)
        return SetSkin(HeroData::info().GetMissingSkins(true));
    // Relies on the order of the enum: every type from GuildCollection on gets two decimals, the
    // others five.
    const bool isGuild = box.t >= RewardType::GuildCollection;
    std::vector<Entry> entries;
    for (const Share& share : ContentsOf(box))
        entries.push_back({share.reward, Format(isGuild ? "{0:F2}%" : "{0:F5}%", share.percent)});
    Fill(entries);
}

void Popup_ItemList::SetSkin(const std::vector<int>& listSkins)
{
    std::vector<Entry> entries;
    // With 3 skins each shows 33.3333%. An empty list skips the loop and with it the division by
    // zero.
    for (const int skin : listSkins)
        entries.push_back(
            {One(RewardType::Skin, skin), Format("{0:F4}%", 100.0f / static_cast<float>(listSkins.size()))});
    Fill(entries);
    SetExplainText(Lan::Get("Str_SkinPercentageNote_1") + "\n" + Lan::Get("Str_SkinPercentageNote_2"));
}

void Popup_ItemList::ShowGuildGacha()
{
    constexpr std::pair<GuildCollectionSort, int> kSorts[] = {
        {GuildCollectionSort::Statue, GuildStatueHelper::GACHA_WEIGHT_STATUE},
        {GuildCollectionSort::Profile, GuildStatueHelper::GACHA_WEIGHT_PROFILE},
        {GuildCollectionSort::Azit, GuildStatueHelper::GACHA_WEIGHT_AZIT}};
    std::vector<Entry> entries;
    for (const auto& [sort, percent] : kSorts) {
        const auto weights = GuildStatueHelper::GetGradeWeights(sort);
        // Grades count from 1 and the weights from 0, hence the minus one. A sort with 40 percent
        // whose grade 3 weighs 5 leaves 40 * 5 / 100 = 2 percent for all its pieces of grade 3
        // together.
        for (const int grade : {3, 2, 1})
            for (const Share& share : Collection(
                     sort, {{grade, static_cast<float>(percent) * weights[static_cast<size_t>(grade) - 1] / 100}}))
                entries.push_back({share.reward, Format("{0:F2}%", share.percent)});
    }
    Fill(entries);
    // Has to follow Fill, which sets the rewards in these cells. Cell i belongs to entry i.
    for (size_t i = 0; i < entries.size(); ++i)
        listRewards[i]->SetGrade({});
    ShowExplain(false);
}

// An item can come in each grade from its lowest on. All items that are possible in a grade share the grade's chance.
void Popup_ItemList::SetBox()
{
    const std::vector<float> weights = GradeWeights();
    // The weights need not add up to 100; dividing by their sum turns them into shares.
    const float all = std::accumulate(weights.begin(), weights.end(), 0.0f);
    std::vector<ItemType> items = ItemHelper::GetAllItems(ItemAcquisition::Box);
    // upper_bound below needs this order. Being stable, the sort keeps items with the same lowest
    // grade in their former order.
    std::ranges::stable_sort(items, std::less(), ItemHelper::GetMinimumItemGrade);
    std::map<ItemType, float> percents;
    // The position of a weight is its grade. With weights 3 and 1, two items from grade 0 and two
    // from grade 1, the first two get 75 / 2 + 25 / 4 = 43.75 percent each and the others 6.25,
    // which makes 100.
    for (size_t grade = 0; grade < weights.size(); ++grade) {
        const auto end = std::ranges::upper_bound(items, static_cast<ItemGrade>(grade), std::less(),
                                                  ItemHelper::GetMinimumItemGrade);
        for (auto item = items.begin(); item != end; ++item)
            percents[*item] += weights[grade] / all * 100 / static_cast<float>(end - items.begin());
    }
    std::vector<Entry> entries;
    // Goes through the sorted items, not the map, so that rows begin with the lowest grades. Each
    // item has one row: it shows the lowest grade, but the chance is the sum over all its grades.
    for (const ItemType item : items)
        if (const auto* percent = FindValue(percents, item))
            entries.push_back({OneItem(item, ItemHelper::GetMinimumItemGrade(item)), Format("{0:F4}%", *percent)});
    Fill(entries);
}

void Popup_ItemList::ShowItemList(ItemAcquisition source)
{
    std::vector<Entry> entries;
    for (const ItemType item : ItemHelper::GetFoundItems(source))
        entries.push_back({OneItem(item, ItemHelper::GetMinimumItemGrade(item)), {}});
    ShowBestFirst(std::move(entries));
}

void Popup_ItemList::ShowKelmirList()
{
    std::vector<Entry> entries;
    // A sort without a chance can't come out of the draw, so its parts are left out.
    for (const auto& [sort, chance] : KelmirHelper::dictKelmirSortPer)
        if (chance > 0)
            for (const KelmirType part : KelmirHelper::GetAllKelmir(sort))
                entries.push_back({One(RewardType::Kelmir, static_cast<int>(part),
                                       static_cast<int>(KelmirHelper::GetMinimumGrade(part))),
                                   {}});
    ShowBestFirst(std::move(entries));
}

void Popup_ItemList::ShowBestFirst(std::vector<Entry> entries)
{
    // Highest `e` first; entries with the same value keep the order in which they were added.
    std::ranges::stable_sort(entries, std::greater(), [](const Entry& entry) { return entry.reward.e; });
    Fill(entries);
}

// Also makes the text visible, so a caller that wants it hidden must call ShowExplain afterwards.
void Popup_ItemList::SetExplainText(std::string text)
{
    tExplain->text = std::move(text);
    ShowExplain(true);
}

void Popup_ItemList::ShowExplain(bool isShown)
{
    tExplain->object->SetActive(isShown);
}
