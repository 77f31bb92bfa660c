// Products for real money. The service answers this machine only, whose store takes no money, so there is no receipt to
// verify: a service that others can reach must ask the store about each purchase first.
//
// The store repeats a purchase until it hears that the goods were granted, so each is remembered for good, with the
// account that it belongs to. It may come long after it was paid, when the offer is over or another device has bought
// the same. The player has paid: what he can't be given any more is paid out in diamonds. A purchase is refused only
// when it is another's, when it was never offered to him, or when he can take it later (kLater).
#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/quests/quest_helper.h"
#include "rules/shop/shop_rules.h"
#include "rules/units/unit_helper.h"
#include "service/account/newcomers.h"
#include "service/actions/month.h"
#include "service/actions/passes.h"
#include "service/guilds/guilds.h"
#include "service/remote_config.h"
#include "service/saves.h"

namespace {

using PackageType = ShopRules::PackageType;

const Schema schema{"purchases", R"(
    CREATE TABLE IF NOT EXISTS purchase (
        user TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        id TEXT NOT NULL,     -- the store's
        answer TEXT NOT NULL, -- the rewards it brought
        PRIMARY KEY (user, id)
    ))",
                    R"(
    CREATE TABLE receipt (
        id TEXT PRIMARY KEY, -- the store's
        user TEXT NOT NULL,  -- whose it stays, also when his account is gone
        answer TEXT NOT NULL -- the rewards it brought
    );
    INSERT OR IGNORE INTO receipt SELECT id, user, answer FROM purchase ORDER BY rowid;
    DROP TABLE purchase;
    ALTER TABLE receipt RENAME TO purchase)"};

const ChartRow* FindProduct(ShopID shopId)
{
    return ChartManager::GetChart(Chart::Chart_Shop).Find(shopId);
}

bool IsForMoney(ShopID shopId)
{
    const ChartRow* row = FindProduct(shopId);
    return row && row->HasValue("pID");
}

struct Purchase
{
    ShopID shopId{};
    int etc = 0; // the unit, hero or mode that the product is for
    std::string purchaseId;
    int month = 0; // in which it was paid, as 202610
    RECORD(shopId, etc, purchaseId, month);
};

// ---- Whether the player can have the product

// Packs of copies are offered for a fighter whom the player has got, or has brought to a level.
void CheckFighter(Player& player, const ChartRow& row, UnitType fighter)
{
    const bool isGone = ShopRules::IsGone(static_cast<ShopID>(row.id), static_cast<int>(fighter));
    const auto check = [&](const auto* owned, auto getGrade, auto neededGrade) {
        player.Require(owned && (isGone || (getGrade(fighter) == neededGrade && owned->l >= row.Int("Etc2"))));
    };
    const auto checkUnit = [&](UnitGrade grade) {
        check(player.save.UnitData.GetUnit(fighter), &UnitHelper::GetUnitInGrade, grade);
    };
    const auto checkHero = [&](HeroGrade grade) {
        check(player.save.HeroData.GetHero(fighter), &HeroHelper::GetHeroGrade, grade);
    };
    switch (static_cast<PackageType>(row.Int("Pack_Type"))) {
    case PackageType::UnitL:
        return checkUnit(UnitGrade::Legend);
    case PackageType::UnitG:
        return checkUnit(UnitGrade::Mystic);
    case PackageType::UnitLv:
        return checkUnit(static_cast<UnitGrade>(row.Int("Etc3")));
    case PackageType::HeroL:
        return checkHero(HeroGrade::Legend);
    case PackageType::HeroLv:
        return checkHero(static_cast<HeroGrade>(row.Int("Etc3")));
    default:
        return;
    }
}

constexpr const char* kLater = "BuyProduct.Later"; // refused only for now

void UseTimer(Player& player, TimerType timer, int most)
{
    player.Require(player.save.CostData.GetTimerCount(timer, player.now) < most, kLater);
    player.UseTimer(timer, most);
}

bool IsSoldOnce(ShopID shopId)
{
    using enum ShopID;
    constexpr ShopID kOnce[] = {NoAds, AddSpeed, Starter, DailyShop_UnLock_1, DailyShop_UnLock_2, DailyShop_UnLock_3};
    return Contains(kOnce, shopId);
}

bool IsAvailable(Player& player, const Purchase& body, const ChartRow& row)
{
    const CostData& goods = player.save.CostData;
    CheckFighter(player, row, static_cast<UnitType>(body.etc));
    if (ShopRules::GetInAppType(body.shopId) == ShopRules::InAppType::Post_Single)
        player.Require(!player.save.PostData.IsExist(body.shopId, body.etc), kLater);
    if (IsSoldOnce(body.shopId) && goods.IsPackage(body.shopId))
        return false;
    const auto pack = static_cast<PackageType>(row.Int("Pack_Type"));
    if ((pack == PackageType::Event || pack == PackageType::Event_2) &&
        goods.GetShopBuyCount(body.shopId) >= row.Int("Etc"))
        return false;
    if (const int timer = row.Int("TimerType"); timer != 0)
        UseTimer(player, static_cast<TimerType>(timer), row.Int("Etc"));
    return true;
}

// ---- What products do beside their rewards

void BuyPiggyBank(Player& player, int stage)
{
    CostData& goods = player.save.CostData;
    goods.CheckPiggyTime(player.now);
    if (stage < goods.piggy.v) // this bank's sale is over: it pays out, and the next one goes on filling
        return;
    player.Require(goods.piggy.v == stage && goods.GetPiggyKillMon() >= goods.GetPiggyMaxMon());
    goods.BuyPiggyBank();
}

// False when the product has no effect for this player.
bool TakeEffect(Player& player, const Purchase& body)
{
    using enum ShopID;
    switch (body.shopId) {
    case SeasonPass_1:
        return Passes::Buy(player, PassKind::Season, PassSort::Battle, body.month);
    case SeasonPass_2:
        return Passes::Buy(player, PassKind::Season, PassSort::Dark, body.month);
    case EventPass_1:
        return Passes::Buy(player, PassKind::Event, PassSort::Battle, body.month);
    case EventPass_2:
        return Passes::Buy(player, PassKind::Event, PassSort::Dark, body.month);
    case HeroPass:
        player.Require(QuestHelper::IsHeroPassKind(static_cast<PassKind>(body.etc)));
        return Passes::Buy(player, static_cast<PassKind>(body.etc), PassSort::Dark, body.month);
    case AutoPack:
        UseTimer(player, TimerType::AutoPack, 1);
        return true;
    case PiggyBank_1:
    case PiggyBank_2:
    case PiggyBank_3:
    case PiggyBank_4:
        BuyPiggyBank(player, static_cast<int>(body.shopId) - static_cast<int>(PiggyBank_1));
        return true;
    case GuildPack_1:
    case GuildPack_2:
    case GuildPack_3:
    case GuildPack_4:
        if (Guilds::Of(player.call.database, player.call.userId).empty()) // he has left it since
            return false;
        Guilds::SendGifts(player, static_cast<int>(body.shopId) - static_cast<int>(GuildPack_1));
        return true;
    default:
        return true;
    }
}

void DoubleDiamonds(std::vector<Reward>& rewards)
{
    for (Reward& reward : rewards)
        if (reward.t == RewardType::Dia)
            reward.c *= 2;
}

std::vector<Reward> RewardsOf(Player& player, const Purchase& body)
{
    std::vector<Reward> rewards = ShopRules::GetPackageRewards(body.shopId, body.etc);
    if (body.shopId >= ShopID::Shop_Dia_1 && body.shopId <= ShopID::Shop_Dia_6) {
        const int size = static_cast<int>(body.shopId) - static_cast<int>(ShopID::Shop_Dia_1);
        const auto doubled = static_cast<EtcType>(static_cast<int>(EtcType::DiaDoubled_1) + size);
        if (player.save.CostData.GetEtc(doubled) == 0)
            DoubleDiamonds(rewards);
        player.save.CostData.SetEtc(doubled, 1);
    }
    return rewards;
}

void BuyProduct(Player& player, const Purchase& body)
{
    Database& database = player.call.database;
    player.Require(!body.purchaseId.empty() && body.purchaseId.size() <= 128);
    if (const auto known = database.First<std::string, std::string>("SELECT user, answer FROM purchase WHERE id = ?",
                                                                    body.purchaseId)) {
        const auto& [owner, answer] = *known;
        player.Require(owner == player.call.userId);
        player.result = answer;
        return;
    }
    player.Require(IsForMoney(body.shopId));
    player.Require(!ServiceConfig::IsBlockedShop(static_cast<int>(body.shopId)), kLater);
    player.Require(player.save.PostData.privatePosts.size() < PostData::MaxPrivatePosts, kLater);
    const bool isGiven = IsAvailable(player, body, *FindProduct(body.shopId)) && TakeEffect(player, body);
    player.save.CostData.AddShop(body.shopId, 1);
    player.save.CostData.AddShopTimer(body.shopId, player.now);
    if (isGiven && ShopRules::GetInAppType(body.shopId) != ShopRules::InAppType::Direct)
        player.save.PostData.AddPrivatePost({.postType = PostType::InApp,
                                             .shopID = body.shopId,
                                             .etc = body.etc,
                                             .inDate = "InApp_" + body.purchaseId,
                                             .worth = static_cast<int>(ShopRules::GetWorth(body.shopId).c),
                                             .rewards = RewardsOf(player, body)});
    else
        player.Grant(isGiven ? RewardsOf(player, body) : std::vector{ShopRules::GetWorth(body.shopId)});
    database.Do("INSERT INTO purchase (user, id, answer) VALUES (?, ?, ?)", player.call.userId, body.purchaseId,
                player.granted.empty() ? std::string() : Json::Write(player.granted));
    Saves::KeepPaid(player.call, player.save);
    Newcomers::Keep(database, player.call.userId);
}
const Action buyProduct{"buyproduct", &BuyProduct};

// ---- Products that came by mail

void ReceivePrivatePost(Player& player, const std::string& inDate, const std::vector<Reward>& chosen)
{
    std::vector<PrivatePost>& posts = player.save.PostData.privatePosts;
    const auto post = std::ranges::find(posts, inDate, &PrivatePost::inDate);
    if (post == posts.end())
        throw Refusal{Shared::OVErrors::MailNotFound};
    const std::vector<Reward> rewards = ShopRules::GetPostRewards(*post);
    posts.erase(post);
    player.GrantChosen(rewards, chosen);
}
const Action receivePrivatePost{"receiveprivatepost", &ReceivePrivatePost, "inDate", "rewards"};

// ---- Thanks for a first purchase: a gift on each of three days

void FirstBuyPackage(Player& player)
{
    CostData& goods = player.save.CostData;
    const std::vector<Reward> gifts = ShopRules::GetPackageRewards(ShopID::FirstBuy, 0);
    const auto taken = static_cast<size_t>(goods.GetEtc(EtcType::FirstPurchase));
    player.Require(taken < gifts.size() && goods.HasPaid());
    player.UseTimer(TimerType::FirstBuy);
    goods.DoEtc(EtcType::FirstPurchase, 1);
    player.Grant(gifts[taken]);
}
const Action firstBuyPackage{"firstbuypackage", &FirstBuyPackage};

// Packs of the month's events can be bought again in the next one.
std::vector<Reward> ForgetEventPacks(ServerData& save)
{
    std::erase_if(save.CostData.l_Shop, [](const Shop& bought) {
        const PackageType type = ShopRules::GetPackageType(bought.t);
        return type == PackageType::Event || type == PackageType::Event_2;
    });
    return {};
}
const Monthly eventPacks{"", &ForgetEventPacks};

} // namespace
