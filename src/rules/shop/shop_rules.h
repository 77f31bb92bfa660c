// The part of ShopHelper that the service computes with too.
#pragma once

#include "rules/charts/chart.h"
#include "rules/items/item_types.h"
#include "rules/shop/reward.h"
#include "rules/shop/shop_id.h"

#include <string_view>
#include <vector>

class ChartRow;
struct PrivatePost;

class ShopRules
{
public:
    static constexpr int TICKET_FULL = 40; // tickets come back up to here,
    static constexpr int TICKET_Min = 15;  // one in so many minutes
    static constexpr int SOTANG_FULL = 10;
    static constexpr int SOTANG_Min = 60;
    static constexpr int kMostDraws = 1000; // of a box at once

    // How a product gets to its buyer.
    enum class InAppType : int32_t
    {
        Direct,
        Post_Single, // by mail; no second one while it waits there
        Post_Multi
    };
    enum class PackageType : int32_t
    {
        None,
        UnitL,
        UnitG,
        HeroL,
        UnitLv = 8,
        HeroLv,
        NewHero = 11,
        Event = 16,
        Event_2,
        MapPack = 20,
        InApp = 1000
    };

    // Boxes get better with every so many draws. Levels count from 0.
    static int GetBoxLv(ShopID shopID, int draw);
    static ItemGrade OpenItemBox(ShopID shopID, int lv);
    static Reward OpenUnitHeroBox(ShopID shopID, int lv); // a unit or a hero, and its grade

    // The weights of its grades; in the box of mercenaries the last one is that of a hero.
    static std::vector<float> GetBoxWeights(ShopID shopID, int lv);

    static bool IsListed(std::string_view ids, int shopID); // as the remote configuration names blocked products
    static int GetPrice(ShopID shopID);                     // for the signed-in player's next one
    static InAppType GetInAppType(ShopID shopID);
    static PackageType GetPackageType(ShopID shopID);
    // What a product holds; `etc` is the unit or hero that a pack of copies is for.
    static std::vector<Reward> GetPackageRewards(ShopID shopID, int etc);
    static bool IsGone(ShopID shopID, int etc); // something that it holds
    static std::vector<Reward> GetPostRewards(const PrivatePost& post);
    static Reward GetWorth(ShopID shopID);        // as many diamonds as its price buys
    static bool IsNeedless(const Reward& reward); // copies of a fighter who has enough for all his levels

    static std::vector<ShopID> GetPackageTypes(PackageType packageType); // in the chart's order
    static std::string GetName(ShopID shopID, int etc);
    static std::string GetExplain(ShopID shopID, int etc);

    static SpriteName GetRewardIcon(RewardType rewardType); // of the kind alone, as on prices

    // What a good may turn out to be, of which a shop names only the kind and grade: ids, the lowest first.
    static std::vector<int> GetCandidates(RewardType kind, int grade);
    // What the row of a shop whose goods change every day sells now, without its count: the id that it names, or one by
    // chance, which is -1 when nothing can be drawn.
    static Reward DrawGood(const ChartRow& row);

    // The columns Reward_1, Reward_2 … up to the first that is missing or empty.
    static std::vector<Reward> GetRewards(Chart chart, int parserID);
    static std::vector<Reward> GetContentsReward(int id) { return GetRewards(Chart::Chart_ContentsReward, id); }
};
