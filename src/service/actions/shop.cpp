// Goods for diamonds and for watching ads: tickets, level-up goods, the boxes and the daily shop.
#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/items/item_helper.h"
#include "rules/shop/shop_rules.h"
#include "rules/units/unit_helper.h"
#include "service/actions/action.h"
#include "service/settings.h"

namespace {

int ShopCell(ShopID shopId, std::string_view column)
{
    return ChartManager::GetDataInt(Chart::Chart_Shop, shopId, column);
}

// ---- For an ad

void WatchShopAd(Player& player, ShopID shopId, TimerType timer)
{
    // Each offer is tied to its own timer. The client sends both, and a pair that isn't listed
    // here is refused, so an offer can't be taken on the timer of another.
    constexpr std::pair<ShopID, TimerType> kForAds[] = {
        {ShopID::Shop_Dia_AD, TimerType::AD_Dia},
        {ShopID::Shop_Ticket_AD, TimerType::AD_Ticket},
        {ShopID::Shop_Account_LvUp, TimerType::AD_Account_LvUp},
        {ShopID::Pack_Event_AD, TimerType::EventShopAD},
        {ShopID::Pack_Event_AD2, TimerType::EventShopAD2},
    };
    player.Require(Contains(kForAds, std::pair(shopId, timer)));
    player.UseTimer(timer, ShopCell(shopId, "AD"));
    player.Grant(ShopRules::GetPackageRewards(shopId, 0));
    player.Count(Act::WatchAd);
    constexpr int kMissionsOfEventAd = 10;
    // This offer adds 10 to a second counter besides the one for the ad; the other offers count
    // the ad alone.
    if (shopId == ShopID::Pack_Event_AD2)
        player.Count(Act::KillBossWithRobots, kMissionsOfEventAd);
}
const Action shopAd{"shopad", &WatchShopAd, "shopId", "timerType"};

// ---- For diamonds

void BuyTicket(Player& player, ShopID shopId)
{
    const auto isIn = [shopId](ShopID first, ShopID last) { return shopId >= first && shopId <= last; };
    // The ranges compare enum values, so a ShopID that is later numbered between the first and the
    // last of a range can be bought here without further change.
    player.Require(isIn(ShopID::Shop_Ticket_1, ShopID::Shop_Ticket_3) ||
                   isIn(ShopID::Shop_Account_LvUp_1, ShopID::Shop_Account_LvUp_3));
    player.Charge(static_cast<RewardType>(ShopCell(shopId, "PriceType")), ShopRules::GetPrice(shopId));
    player.Grant(ShopRules::GetPackageRewards(shopId, 0));
}
const Action buyTicket{"buyticket", &BuyTicket, "shopId"};

// ---- Boxes

struct Draws
{
    // The body of both box requests. A request that leaves out the count has 0, which PayDraws
    // refuses.
    ShopID shopId{};
    RewardType costType{};
    bool isAd = false;
    int count = 0;
    RECORD(shopId, costType, isAd, count);
};

// What sets one box apart from the other, so that PayDraws can serve both: its shop row, its key,
// its ad timer and the act that is counted.
struct Box
{
    ShopID id;
    RewardType key;
    TimerType adTimer;
    MissionType act;
};
constexpr Box kItemBox{ShopID::Box_Item, RewardType::ItemKeyA, TimerType::ItemBox_AD, Act::OpenItemBox};
constexpr Box kUnitBox{ShopID::Box_HeroUnit, RewardType::HeroUnitKeyA, TimerType::HeroUnitBox_AD, Act::OpenUnitBox};

// Pays for the draws and returns how many were made before. Each draw costs and brings what it would alone, as the box
// may rise a level between two of them.
int PayDraws(Player& player, const Draws& body, const Box& box)
{
    constexpr int kBattlesBeforeAds = 4;
    player.Require(body.shopId == box.id && body.count > 0 && body.count <= ShopRules::kMostDraws);
    CostData& goods = player.save.CostData;
    const int before = goods.GetShopBuyCount(box.id);
    int64_t price = 0;
    for (int draw = 0; draw < body.count; ++draw) {
        price += ShopRules::GetPrice(box.id);
        // The count has to rise inside the loop, because the next GetPrice goes by the state that
        // this leaves. It rises for draws paid with keys or an ad, too, although the summed price
        // is then unused.
        goods.AddShop(box.id, 1);
    }
    const auto currency = static_cast<RewardType>(ShopCell(box.id, "PriceType"));
    if (body.isAd) {
        // One ad pays for one draw, and only once the saved value is above 4, so 5 is the first
        // that passes.
        player.Require(body.count == 1 && player.save.QuestData.p > kBattlesBeforeAds);
        player.UseTimer(box.adTimer, ShopCell(box.id, "AD"));
        player.Count(Act::WatchAd);
    } else if (body.costType == box.key)
        player.Charge(box.key, body.count);
    else {
        // The client has to name the currency that the table sets. Any other type is refused, not
        // silently replaced.
        player.Require(body.costType == currency);
        player.Charge(currency, price);
    }
    player.Count(box.act, body.count);
    return before;
}

void OpenBoxItem(Player& player, const Draws& body)
{
    player.Require(body.isAd || body.count <= player.save.ItemData.GetStorageLeft()); // an ad has been watched already
    const int before = PayDraws(player, body, kItemBox);
    // Draws are numbered over the player's whole history. With 9 made before and 3 paid now they
    // are 10, 11 and 12, and draw 10 uses the level that belongs to 9 earlier draws.
    for (int draw = before + 1; draw <= before + body.count; ++draw) {
        const int level = ShopRules::GetBoxLv(kItemBox.id, draw - 1);
        ItemGrade grade = ShopRules::OpenItemBox(kItemBox.id, level);
        // Both ceilings work through max, so they can raise a lucky draw but never lower it. On a
        // number that both divide, the higher grade stands.
        if (draw % ItemHelper::ITEM_ELITE_CEIL == 0)
            grade = std::max(grade, ItemHelper::LV_CEIL_1(level));
        if (draw % ItemHelper::ITEM_MYSTERY_CEIL == 0)
            grade = std::max(grade, ItemHelper::LV_CEIL_2(level));
        player.Grant({.t = RewardType::RandItem, .id = static_cast<int>(grade), .c = 1});
    }
}
const Action openBoxItem{"openboxitem", &OpenBoxItem};

void OpenBoxHeroUnit(Player& player, const Draws& body)
{
    const int before = PayDraws(player, body, kUnitBox);
    for (int draw = before + 1; draw <= before + body.count; ++draw)
        player.Grant(draw % UnitHelper::HERO_UNIT_CEIL == 0
                         ? Reward{.t = RewardType::RandUnit, .id = static_cast<int>(UnitGrade::Legend), .c = 1}
                         : ShopRules::OpenUnitHeroBox(kUnitBox.id, ShopRules::GetBoxLv(kUnitBox.id, draw - 1)));
}
const Action openBoxHeroUnit{"openboxherounit", &OpenBoxHeroUnit};

// ---- Daily shop

void ResetDailyShop(Player& player, bool isForAd)
{
    CostData::DailyShop& shop = player.save.CostData.dailyShop;
    const bool isDue = shop.IsDue(player.now) || (!isForAd && Settings::isDeveloper);
    // Without an ad the shop is reset only when that is due. With an ad it must hold goods, and
    // either be due or have rerolls left for the day.
    player.Require(isForAd ? !shop.IsEmpty() && (isDue || shop.r_c < shop.GetRerollMax()) : isDue);
    if (!isDue) // else the day ended during the ad, and new goods were due anyway
        player.Count(Act::WatchAd);
    shop.ResetShop(player.now, !isDue, player.save.HeroData.GetAccountLv());
}
const Action resetDailyShop{"resetdailyshop", &ResetDailyShop, "isAds"};

// `drawn` is the shop's `i` when the player chose.
void BuyDailyShop(Player& player, std::optional<int> slot, std::optional<int> drawn)
{
    CostData& goods = player.save.CostData;
    // A client that doesn't send the value is compared with the current one and so passes. With an
    // outdated value the purchase would hit other goods than the player saw.
    if (drawn.value_or(goods.dailyShop.i) != goods.dailyShop.i)
        throw Refusal{Shared::OVErrors::DailyShopDayOver};
    // An empty slot compares as less than 0, so it is refused here before it is dereferenced.
    player.Require(slot >= 0 && slot < std::ssize(goods.dailyShop.l_p) && !goods.IsDailyShopLocked(*slot));
    // A copy, because the purchase below changes the goods while price and reward must still be
    // those of the chosen product.
    const CostData::DailyShop::Product product = goods.dailyShop.l_p[static_cast<size_t>(*slot)];
    player.Require(product.b == 0);
    if (product.IsFree())
        player.Count(Act::WatchAd);
    else
        player.Charge(product.GetPriceType(), product.GetPrice());
    goods.BuyDailyShop(*slot);
    player.Grant(product.GetReward());
    player.Count(Act::BuyDailyGood);
}
const Action buyDailyShop{"buydailyshop", &BuyDailyShop, "idx", "drawn"};

} // namespace
