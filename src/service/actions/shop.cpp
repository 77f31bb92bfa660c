// Goods for diamonds and for watching ads: tickets, level-up goods, the boxes and the daily shop.
#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/items/item_helper.h"
#include "rules/shop/shop_rules.h"
#include "rules/units/unit_helper.h"
#include "service/actions/action.h"

namespace {

int ShopCell(ShopID shopId, std::string_view column)
{
    return ChartManager::GetDataInt(Chart::Chart_Shop, shopId, column);
}

// ---- For an ad

struct ShopAd
{
    ShopID shopId{};
    TimerType timerType{};
    MissionType missionType{};
    int missionCount = 0;
    RECORD(shopId, timerType, missionType, missionCount);
};

void WatchShopAd(Player& player, const ShopAd& body)
{
    constexpr std::pair<ShopID, TimerType> kForAds[] = {
        {ShopID::Shop_Dia_AD, TimerType::AD_Dia},
        {ShopID::Shop_Ticket_AD, TimerType::AD_Ticket},
        {ShopID::Shop_Account_LvUp, TimerType::AD_Account_LvUp},
        {ShopID::Pack_Event_AD, TimerType::EventShopAD},
        {ShopID::Pack_Event_AD2, TimerType::EventShopAD2},
    };
    player.Require(Contains(kForAds, std::pair(body.shopId, body.timerType)));
    player.UseTimer(body.timerType, ShopCell(body.shopId, "AD"));
    player.Grant(ShopRules::GetPackageRewards(body.shopId, 0));
    player.Count(Act::WatchAd);
    constexpr int kMissionsOfEventAd = 10;
    if (body.shopId == ShopID::Pack_Event_AD2)
        player.Count(Act::KillBossWithRobots, kMissionsOfEventAd);
}
const Action shopAd{"shopad", &WatchShopAd};

// ---- For diamonds

struct Product
{
    ShopID shopId{};
    RECORD(shopId);
};

void BuyTicket(Player& player, const Product& body)
{
    const auto isIn = [id = body.shopId](ShopID first, ShopID last) { return id >= first && id <= last; };
    player.Require(isIn(ShopID::Shop_Ticket_1, ShopID::Shop_Ticket_3) ||
                   isIn(ShopID::Shop_Account_LvUp_1, ShopID::Shop_Account_LvUp_3));
    player.Charge(static_cast<RewardType>(ShopCell(body.shopId, "PriceType")), ShopRules::GetPrice(body.shopId));
    player.Grant(ShopRules::GetPackageRewards(body.shopId, 0));
}
const Action buyTicket{"buyticket", &BuyTicket};

// ---- Boxes

struct Draws
{
    ShopID shopId{};
    RewardType costType{};
    bool isAd = false;
    int count = 0;
    TimerType timerType{};
    RECORD(shopId, costType, isAd, count, timerType);
};

struct Box
{
    ShopID id;
    RewardType key;
    TimerType adTimer;
    MissionType act;
};
constexpr Box kItemBox{ShopID::Box_Item, RewardType::ItemKeyA, TimerType::ItemBox_AD, Act::OpenItemBox};
constexpr Box kUnitBox{ShopID::Box_HeroUnit, RewardType::HeroUnitKeyA, TimerType::HeroUnitBox_AD, Act::OpenUnitBox};

// Pays for the draws and gives how many were made before. Each costs and brings what it would alone: the box may rise
// on the way, as when a player opens all his keys.
int PayDraws(Player& player, const Draws& body, const Box& box)
{
    constexpr int kBattlesBeforeAds = 4;
    player.Require(body.shopId == box.id && body.count > 0 && body.count <= ShopRules::kMostDraws);
    CostData& goods = player.save.CostData;
    const int before = goods.GetShopBuyCount(box.id);
    int64_t price = 0;
    for (int draw = 0; draw < body.count; ++draw) {
        price += ShopRules::GetPrice(box.id);
        goods.AddShop(box.id, 1);
    }
    const auto currency = static_cast<RewardType>(ShopCell(box.id, "PriceType"));
    if (body.isAd) {
        player.Require(body.count == 1 && player.save.QuestData.p > kBattlesBeforeAds);
        player.UseTimer(box.adTimer, ShopCell(box.id, "AD"));
        player.Count(Act::WatchAd);
    } else if (body.costType == box.key)
        player.Charge(box.key, body.count);
    else {
        player.Require(body.costType == currency);
        player.Charge(currency, price);
    }
    player.Count(box.act, body.count);
    return before;
}

void OpenBoxItem(Player& player, const Draws& body)
{
    player.Require(body.isAd || body.count <= player.save.ItemData.GetStorageLeft()); // he has seen the ad already
    const int before = PayDraws(player, body, kItemBox);
    for (int draw = before + 1; draw <= before + body.count; ++draw) {
        const int level = ShopRules::GetBoxLv(kItemBox.id, draw - 1);
        ItemGrade grade = ShopRules::OpenItemBox(kItemBox.id, level);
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

using DailyShop = CostData::DailyShop;

struct Reset
{
    bool isAds = false;
    RECORD(isAds);
};

void ResetDailyShop(Player& player, const Reset& body)
{
    DailyShop& shop = player.save.CostData.dailyShop;
    const bool isDue = shop.i == 0 || shop.l_p.size() < DailyShop::P_MAX || shop.CheckReset(player.now);
    player.Require(body.isAds ? !shop.IsEmpty() && (isDue || shop.r_c < shop.GetRerollMax()) : isDue);
    if (!isDue) // else the day ended during the ad, which then pays for the next draw
        player.Count(Act::WatchAd);
    shop.ResetShop(player.now, !isDue, player.save.HeroData.GetAccountLv());
}
const Action resetDailyShop{"resetdailyshop", &ResetDailyShop};

struct Good
{
    int idx = -1;
    std::optional<int> drawn; // the shop's `i` when the player chose
    RECORD(idx, drawn);
};

void BuyDailyShop(Player& player, const Good& body)
{
    CostData& goods = player.save.CostData;
    if (body.drawn.value_or(goods.dailyShop.i) != goods.dailyShop.i)
        throw Refusal{Shared::OVErrors::DailyShopDayOver};
    player.Require(body.idx >= 0 && body.idx < static_cast<int>(goods.dailyShop.l_p.size()));
    constexpr int kFreeSlots = 6; // each further one is a product of its own
    if (body.idx >= kFreeSlots)
        player.Require(
            goods.IsPackage(static_cast<ShopID>(static_cast<int>(ShopID::DailyShop_UnLock_1) + body.idx - kFreeSlots)));
    const DailyShop::Product product = goods.dailyShop.l_p[static_cast<size_t>(body.idx)];
    player.Require(product.b == 0);
    if (product.IsFree())
        player.Count(Act::WatchAd);
    else
        player.Charge(product.GetPriceType(), product.GetPrice());
    goods.BuyDailyShop(body.idx);
    player.Grant(product.GetReward());
    player.Count(Act::BuyDailyGood);
}
const Action buyDailyShop{"buydailyshop", &BuyDailyShop};

} // namespace
