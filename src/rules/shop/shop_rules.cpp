/*
 * Answers what a shop product costs, contains and is worth, and draws the contents of boxes and
 * random goods. Most of it reads the shop chart, whose Reward_n columns GetRewards turns into
 * goods; GetPackageRewards adds the fighter of a pack, and GetPostRewards builds on that for
 * mailed purchases. Boxes take their level from the number of draws and then their odds from the
 * column of that level. Products and goods may vanish from newer charts, so the code for posts
 * falls back on a worth in Dia.
 */
#include "rules/shop/shop_rules.h"

#include "engine/text/strings.h"
#include "rules/charts/chart_manager.h"
#include "rules/guild/guild_statue_helper.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/pick.h"
#include "rules/save/cost_data.h"
#include "rules/save/hero_data.h"
#include "rules/save/post_data.h"
#include "rules/save/unit_data.h"
#include "rules/text/format.h"
#include "rules/units/unit_helper.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

const ChartRow& ProductRow(ShopID shopID)
{
    return ChartManager::GetChart(Chart::Chart_Shop).Row(static_cast<int>(shopID));
}

// Levels count from 0 in code but from 1 in the chart: lv 0 reads "Lv_1".
std::string_view Odds(ShopID box, int lv)
{
    return ChartManager::GetData(Chart::Chart_BoxPer, box, Format("Lv_{0}", lv + 1));
}

UnitType PickFighter(const std::vector<UnitType>& fighters)
{
    return fighters.empty() ? UnitType::None : PickOne(fighters);
}

// Sorting makes the order independent of how a helper builds its list.
template <class T>
std::vector<int> Sorted(const std::vector<T>& list)
{
    std::vector<int> ids;
    for (const T& entry : list)
        ids.push_back(static_cast<int>(entry));
    std::ranges::sort(ids);
    return ids;
}

} // namespace

// Counts the thresholds that draw has reached. With Exp 10 and 30, a draw of 9 gives 0, 10 gives 1
// and 30 gives 2, which a MaxLv of 2 cuts to 1. The thresholds must rise, since counting stops at
// the first one not reached. Products without a row stay at level 0.
int ShopRules::GetBoxLv(ShopID shopID, int draw)
{
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_BoxPer).Find(shopID);
    if (!row)
        return 0;
    int level = 0;
    while (level < row->PartCount("Exp") && row->Int("Exp", level) <= draw)
        ++level;
    return std::min(level, row->Int("MaxLv") - 1);
}

ItemGrade ShopRules::OpenItemBox(ShopID shopID, int lv)
{
    return static_cast<ItemGrade>(MainUiHelper::Pick_Among_Possibility(ReadWeights(Odds(shopID, lv))));
}

// Draws in three steps: unit or hero, then the grade, then a fighter of that grade. For
// "60/30/10H5" the first step weighs 100 for units against 5 for a hero. Without an H the whole
// text is unit weights and the hero's weight is 0. If the grade has no fighters, the id is
// UnitType::None.
Reward ShopRules::OpenUnitHeroBox(ShopID shopID, int lv)
{
    const std::string_view odds = Odds(shopID, lv); // weights of the unit grades, H, weight of a hero
    const size_t mark = odds.find('H');
    const std::vector<float> units = ReadWeights(odds.substr(0, mark));
    const float weights[] = {std::accumulate(units.begin(), units.end(), 0.0f),
                             mark == odds.npos ? 0 : ParseFloat(odds.substr(mark + 1)).value_or(0)};
    const bool isHero = MainUiHelper::Pick_Among_Possibility(weights) == 1;
    const int grade = isHero ? MainUiHelper::Pick_Among_Possibility(HeroHelper::HERO_GRADE_GACHA_PER)
                             : MainUiHelper::Pick_Among_Possibility(units);
    const UnitType fighter = PickFighter(isHero ? HeroHelper::GetGradeHeroes(static_cast<HeroGrade>(grade))
                                                : UnitHelper::GetGradeUnits(static_cast<UnitGrade>(grade)));
    return {.t = isHero ? RewardType::Hero : RewardType::Unit, .id = static_cast<int>(fighter), .e = grade, .c = 1};
}

// The hero's weight becomes the last entry: "60/30/10H5" yields 60, 30, 10 and 5.
std::vector<float> ShopRules::GetBoxWeights(ShopID shopID, int lv)
{
    std::string odds(Odds(shopID, lv));
    std::ranges::replace(odds, 'H', '/');
    return ReadWeights(odds);
}

// Compares whole entries, so 200 is not found in "2001, 2002"; blanks around an entry don't
// matter.
bool ShopRules::IsListed(std::string_view ids, int shopID)
{
    const std::string id = std::to_string(shopID);
    return std::ranges::any_of(Split(ids, ','), [&](std::string_view entry) { return Trim(entry) == id; });
}

// The Price column may hold several parts, and the purchases so far select one through the box
// level. Products that are no boxes are at level 0 and use the first.
int ShopRules::GetPrice(ShopID shopID)
{
    return ProductRow(shopID).Int("Price", GetBoxLv(shopID, CostData::info().GetShopBuyCount(shopID)));
}

ShopRules::InAppType ShopRules::GetInAppType(ShopID shopID)
{
    return static_cast<InAppType>(ProductRow(shopID).Int("InAppType"));
}

ShopRules::PackageType ShopRules::GetPackageType(ShopID shopID)
{
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_Shop).Find(shopID);
    return row ? static_cast<PackageType>(row->Int("Pack_Type")) : PackageType::None; // bought before it was withdrawn
}

// An InApp product is handed on as one reward that names the product itself. For a fighter pack
// etc is the fighter's id, while the Etc column holds the amount; the fighter comes before the
// goods of the chart.
std::vector<Reward> ShopRules::GetPackageRewards(ShopID shopID, int etc)
{
    using enum PackageType;
    const PackageType type = GetPackageType(shopID);
    if (type == InApp)
        return {Reward::GetReward(RewardType::InApp, 1, static_cast<int>(shopID), 0, 0, 0)};
    std::vector<Reward> rewards = GetRewards(Chart::Chart_Shop, static_cast<int>(shopID));
    const bool isUnit = type == UnitL || type == UnitG || type == UnitLv;
    if (isUnit || type == HeroL || type == HeroLv)
        rewards.insert(rewards.begin(), Reward::GetReward(isUnit ? RewardType::Unit : RewardType::Hero,
                                                          ProductRow(shopID).Int("Etc"), etc, 0, 0, 0));
    return rewards;
}

bool ShopRules::IsGone(ShopID shopID, int etc)
{
    return std::ranges::any_of(GetPackageRewards(shopID, etc), &Reward::IsGone);
}

// The post's own rewards come first, then, for an older post without any, those of its product. If
// there are none or one of them is gone, the worth in Dia replaces them all. Doubling comes last,
// so that it also covers this substitute: a worth of 500 becomes 1000.
std::vector<Reward> ShopRules::GetPostRewards(const PrivatePost& post)
{
    if (post.IsInvite())
        return {Reward::GetReward(RewardType::InviteFriend, 1, 0, 0, 0, 0)};
    Reward worth{.t = RewardType::Dia, .c = post.worth};
    std::vector<Reward> rewards = post.rewards;
    if (rewards.empty() && ChartManager::IsIDExist(Chart::Chart_Shop, post.shopID)) { // an older post
        rewards = GetPackageRewards(post.shopID, post.etc);
        worth = GetWorth(post.shopID);
    }
    if (rewards.empty() || std::ranges::any_of(rewards, &Reward::IsGone)) // withdrawn since, but paid
        rewards = {worth};
    for (Reward& reward : rewards)
        reward.c *= post.diaDoubled ? 2 : 1;
    return rewards;
}

// Converts the price at the rate of the largest Dia pack that costs no more. With packs of 60 for
// 1, 330 for 5 and 700 for 10, a price of 7 gives 420, then 330 * 7 / 5 = 462, and the third is
// passed over. A price below the first pack still uses that pack's rate. The packs must rise in
// cost and need a USD price and a first reward.
Reward ShopRules::GetWorth(ShopID shopID)
{
    const float price = ProductRow(shopID).Float("USD");
    Reward worth{.t = RewardType::Dia};
    for (int pack = static_cast<int>(ShopID::Shop_Dia_1); pack <= static_cast<int>(ShopID::Shop_Dia_6); ++pack) {
        const float cost = ProductRow(static_cast<ShopID>(pack)).Float("USD");
        if (worth.c == 0 || cost <= price) // large packs hold more for the money
            worth.c = std::llround(static_cast<double>(GetRewards(Chart::Chart_Shop, pack).front().c) * price / cost);
    }
    return worth;
}

// True when the pieces in hand already pay for the levels that are left. With needs of 20 and 50
// up to the top, 70 pieces suffice and 69 do not. A fighter at the top level is needless too, one
// that the player lacks is not.
bool ShopRules::IsNeedless(const Reward& reward)
{
    const auto hasAll = [](const auto* fighter, int maxLv, const auto& getNeed) {
        if (!fighter)
            return false;
        int left = fighter->c;
        for (int lv = fighter->l; lv < maxLv; ++lv)
            left -= getNeed(lv);
        return left >= 0;
    };
    const auto type = static_cast<UnitType>(reward.id);
    if (reward.t == RewardType::Hero)
        return hasAll(HeroData::info().GetHero(type), HeroHelper::HERO_MAX_LV, &HeroHelper::GetNeedPiece);
    return reward.t == RewardType::Unit &&
           hasAll(UnitData::info().GetUnit(type), UnitHelper::GetMaxLv(),
                  [type](int lv) { return UnitHelper::GetNeedPiece(lv, UnitHelper::GetUnitInGrade(type)); });
}

std::vector<int> ShopRules::GetCandidates(RewardType kind, int grade)
{
    switch (kind) {
    case RewardType::ItemScroll:
        return Sorted(ItemHelper::GetAllItemSorts());
    case RewardType::Item:
        return Sorted(ItemHelper::GetCandidates(ItemAcquisition::All, static_cast<ItemGrade>(grade)));
    case RewardType::Unit:
        return Sorted(UnitHelper::GetGradeUnits(static_cast<UnitGrade>(grade)));
    case RewardType::Hero:
        return Sorted(HeroHelper::GetGradeHeroes(static_cast<HeroGrade>(grade)));
    // Sorted within each sort, not across the three.
    case RewardType::Kelmir: {
        std::vector<int> parts;
        for (const KelmirSort sort : {KelmirSort::Kelmir, KelmirSort::Creature, KelmirSort::Pipe})
            std::ranges::copy(Sorted(KelmirHelper::GetAllKelmirForDraw(sort, grade)), std::back_inserter(parts));
        return parts;
    }
    case RewardType::GuildCollection:
        // The grade holds two numbers: 23 means sort 2 and 3 as the second argument.
        return Sorted(GuildStatueHelper::GetParserIDs(static_cast<GuildCollectionSort>(grade / 10), grade % 10));
    default:
        return {};
    }
}

// A number in RewardID fixes the good, and anything else there means a draw by grade. An id of -1
// tells that nothing could be drawn. The count stays 0, so the caller has to set it.
Reward ShopRules::DrawGood(const ChartRow& row)
{
    const auto kind = static_cast<RewardType>(row.Int("Reward"));
    if (const std::optional<int> fixed = ParseInt(row.Text("RewardID")))
        return {.t = kind, .id = *fixed};
    const int grade = row.Int("Grade");
    const std::vector<int> candidates = GetCandidates(kind, grade);
    if (candidates.empty())
        return {.t = kind, .id = -1, .e = grade};
    return {.t = kind, .id = PickOne(candidates), .e = grade, .e2 = kind == RewardType::Item ? 1 : 0};
}

// Reads Reward_1, Reward_2 and so on up to the first column that is absent or empty. A gap hides
// what follows: with Reward_2 empty, Reward_3 is never read. A malformed text throws.
std::vector<Reward> ShopRules::GetRewards(Chart chart, int parserID)
{
    const ChartRow& row = ChartManager::GetChart(chart).Row(parserID);
    std::vector<Reward> rewards;
    for (int n = 1;; ++n) {
        const std::string column = Format("Reward_{0}", n);
        if (!row.HasKey(column) || !row.HasValue(column))
            return rewards;
        rewards.push_back(Reward::GetReward(row.Text(column)));
    }
}
