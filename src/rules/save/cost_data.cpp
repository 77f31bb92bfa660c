/*
 * Keeps currencies and counters in lists searched by type, where an absent entry reads as zero.
 * Times are stored as text and compared with the now that the caller passes; no clock runs in the
 * background, so a count lapses when a method looks at it. Methods that record a use therefore let
 * the old period lapse before they stamp the new time. A daily product stores its chart row's
 * number and reads price and kind back from that row, which is why Check discards a shop that no
 * longer fits the charts.
 */
#include "rules/save/cost_data.h"

#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/save/counter_types.h"
#include "rules/save/server_data.h"
#include "rules/shop/shop_rules.h"

#include <cmath>
#include <limits>

namespace {

constexpr int64_t kMostPrice = std::numeric_limits<int>::max();
constexpr int kKillTargets[CostData::PiggyBank::COUNT] = {3000, 9000, 27000, 81000};

// The period is counted from the last use, not the first. Types without a case of their own end at
// the next day.
DateTime PeriodEnd(const CostData::Timer& timer)
{
    const DateTime last = MainUiHelper::StringToDateTime(timer.l);
    switch (timer.t) {
    case TimerType::Goblin_Weekly:
    case TimerType::InviteFriend:
    case TimerType::Arena_Score:
        return MainUiHelper::GetNextWeek(last);
    case TimerType::Goblin_Monthly:
        return MainUiHelper::GetEndOfMonthMidnight(last);
    case TimerType::AutoPack:
        return last.AddDays(ChartManager::GetDataInt(Chart::Chart_Shop, ShopID::AutoPack, "Etc"));
    default:
        return MainUiHelper::GetNextDay(last);
    }
}

// The period comes from the product's Date column in the shop chart; values other than 7 and 30
// are treated as daily.
DateTime PeriodEnd(const CostData::ShopTimer& timer)
{
    const DateTime last = MainUiHelper::StringToDateTime(timer.l);
    switch (ChartManager::GetDataInt(Chart::Chart_Shop, timer.t, "Date")) {
    case CostData::ShopTimer::Week:
        return MainUiHelper::GetNextWeek(last);
    case CostData::ShopTimer::Month:
        return MainUiHelper::GetEndOfMonthMidnight(last);
    default:
        return MainUiHelper::GetNextDay(last);
    }
}

const ChartRow& ProductRow(int pID)
{
    return ChartManager::GetChart(Chart::Chart_DailyShop).Row(pID);
}

} // namespace

TimeSpan CostData::Timer::GetLeftTimeToNextDay(DateTime now) const
{
    return PeriodEnd(*this) - now;
}

// Leaves l alone, so an ended period stays ended and later calls clear c again until DoTimer
// stamps a new use.
void CostData::Timer::CheckTimer(DateTime now)
{
    if (GetLeftTimeToNextDay(now).ticks <= 0)
        c = 0;
}

int CostData::Timer::GetCount(DateTime now)
{
    CheckTimer(now);
    return c;
}

TimeSpan CostData::ShopTimer::GetLeftTime(DateTime now) const
{
    return PeriodEnd(*this) - now;
}

int CostData::ShopTimer::CheckDay(DateTime now)
{
    if (GetLeftTime(now).ticks <= 0)
        c = 0;
    return c;
}

// CheckDay must run before l is overwritten, since it judges the period by the previous purchase.
// With two purchases in a period that has ended, c becomes 0 + 1, not 3.
void CostData::ShopTimer::Buy(DateTime now)
{
    c = CheckDay(now) + 1;
    l = MainUiHelper::DateTimeToString(now);
}

// v reaches 4 once the last stage is done, one past the table; the clamp then gives the last
// target, 81000.
int CostData::PiggyBank::GetMax() const
{
    return kKillTargets[std::clamp(v, 0, COUNT - 1)];
}

// An empty l_p means no sale is running. At the very moment of its end the sale still holds; after
// it the count restarts and the stage moves on, up to COUNT.
void CostData::PiggyBank::CheckPiggyTime(DateTime now)
{
    if (l_p.empty() || MainUiHelper::StringToDateTime(l_p) >= now)
        return;
    l_p.clear();
    k = 0;
    v = std::min(v + 1, COUNT);
}

void CostData::PiggyBank::KillMon(int cnt, DateTime now)
{
    const int oldK = k;
    const int oldV = v;
    CheckPiggyTime(now);
    if (k != oldK || v != oldV)
        Log::Info("[PiggyBank] CheckPiggyTime 리셋: k {}→{}, v {}→{}", oldK, k, oldV, v);

    // Read after CheckPiggyTime, because the stage and with it the target may just have changed.
    const int max = GetMax();
    const bool wasFull = k >= max;
    k += cnt;
    Log::Info("[PiggyBank] KillMon: +{} / k={}/{} (v={}, wasFull={})", cnt, k, max, v, wasFull);
    // Only the step that crosses the target starts the day of sale: 2990 + 20 passes 3000 and sets
    // l_p, while later kills raise k without prolonging the sale.
    if (!wasFull && k >= max) {
        l_p = MainUiHelper::DateTimeToString(now.AddDays(1));
        Log::Info("[PiggyBank] 가득 참! 24시간 타이머 시작 → 만료 {}", l_p);
    }
}

void CostData::PiggyBank::Buy()
{
    l_p.clear();
    k = 0;
    ++v;
}

CostData::DailyShop::Product CostData::DailyShop::Product::Roll(int pID)
{
    const ChartRow& row = ProductRow(pID);
    const int count = MainUiHelper::GetRandom(row.Int("Reward_value", 0), row.Int("Reward_value", 1));
    const Reward good = ShopRules::DrawGood(row);
    return {.p_id = pID, .id = good.id, .id2 = good.e2, .c = count, .e = good.e};
}

bool CostData::DailyShop::Product::IsFree() const
{
    return ProductRow(p_id).Int("Price") == 0;
}

// Multiplied in 64 bits and then capped, so the cast back fits: 100000 each times 30000 is
// 3000000000, which becomes 2147483647.
int CostData::DailyShop::Product::GetPrice() const
{
    return static_cast<int>(std::min<int64_t>(int64_t{ProductRow(p_id).Int("Price")} * c, kMostPrice));
}

RewardType CostData::DailyShop::Product::GetPriceType() const
{
    return static_cast<RewardType>(ProductRow(p_id).Int("CostType"));
}

Reward CostData::DailyShop::Product::GetReward() const
{
    const ChartRow& row = ProductRow(p_id);
    return Reward::GetReward(static_cast<RewardType>(row.Int("Reward")), c, id, row.Int("Grade"), id2, id3);
}

// Date() drops the time of day, so a shop drawn at 15:00 lasts until 00:10 the next day.
TimeSpan CostData::DailyShop::GetLeftTime(DateTime now) const
{
    return MainUiHelper::StringToDateTime(l).Date().AddDays(1).AddMinutes(10) - now;
}

// Both lists are filled in step, so an index drawn from weights also names the candidate.
void CostData::DailyShop::ResetShop(DateTime now, bool isAds, int accountLv)
{
    std::vector<int> candidates;
    std::vector<float> weights;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_DailyShop)) {
        if (row.Int("Limit") <= accountLv) {
            candidates.push_back(row.id);
            weights.push_back(row.Float("Per"));
        }
    }
    ++i;
    // The first product is drawn from the lowest row numbers directly, without regard to the Limit
    // and Per columns.
    l_p = {Product::Roll(MainUiHelper::GetRandom(1, 3))};
    while (l_p.size() < P_MAX && !candidates.empty()) {
        const int picked = MainUiHelper::Pick_Among_Possibility(weights);
        const Product product = Product::Roll(candidates[static_cast<size_t>(picked)]);
        // A row that yields nothing leaves both lists, which keeps their indexes matched and lets
        // the loop end when no candidates remain. A row that yields a product stays and can be
        // drawn again.
        if (product.GetReward().IsGone()) { // the tables lack all that it could be
            candidates.erase(candidates.begin() + picked);
            weights.erase(weights.begin() + picked);
        } else
            l_p.push_back(product);
    }
    // A reroll by ad keeps l, so the daily deadline doesn't move; only a daily draw restarts the
    // reroll count.
    if (isAds) {
        ++r_c;
    } else {
        l = MainUiHelper::DateTimeToString(now);
        r_c = 0;
    }
}

CostData& CostData::info()
{
    return ServerData::Current().CostData;
}

void CostData::Check()
{
    piggy.v = std::clamp(piggy.v, 0, PiggyBank::COUNT);
    const auto isGone = [](const DailyShop::Product& product) {
        // The row's existence is tested first, as GetReward reads that row.
        return !ChartManager::IsIDExist(Chart::Chart_DailyShop, product.p_id) || product.GetReward().IsGone();
    };
    if (std::ranges::any_of(dailyShop.l_p, isGone))
        dailyShop.l_p.clear(); // it is drawn anew
    // Given only where no entry exists; a currency spent down to 0 keeps its entry and isn't
    // refilled.
    const std::pair<RewardType, int> starts[] = {{RewardType::Ticket, 2 * ShopRules::TICKET_FULL},
                                                 {RewardType::Sotang, 1}};
    for (const auto& [t, count] : starts)
        if (!FindEntry(rewards, t, &Reward::t))
            SetReward(Reward::GetReward(t, count, 0, 0, 0, 0));
}

int64_t CostData::GetReward(RewardType t) const
{
    const Reward* held = FindEntry(rewards, t, &Reward::t);
    return held ? held->c : 0;
}

// Limits apply to diamonds being added, so negative amounts from UseCost pass through. The cap per
// reward comes before the cap on the total: with 9950000 held, 200000 is first cut to 100000, then
// to 49999, which is also returned.
int64_t CostData::AddReward(const Reward& reward)
{
    int64_t count = reward.c;
    if (reward.t == RewardType::Dia && count > 0) {
        if (count > MAX_DIA_PER_REWARD) {
            Log::Warning("[CostData] {} diamonds in one reward, limit {}", count, MAX_DIA_PER_REWARD);
            count = MAX_DIA_PER_REWARD;
        }
        const int64_t held = GetReward(RewardType::Dia);
        if (held + count > MAX_DIA_TOTAL) {
            Log::Warning("[CostData] {} diamonds held, {} added, limit {}", held, count, MAX_DIA_TOTAL);
            count = MAX_DIA_TOTAL - held;
        }
        if (count < 1)
            return 0;
    }
    // A copy: the list that the reward came from goes on to say what was granted.
    if (Reward* held = FindEntry(rewards, reward.t, &Reward::t))
        held->c += count;
    else
        rewards.emplace_back(reward).c = count;
    return count;
}

void CostData::SetReward(const Reward& reward)
{
    if (Reward* held = FindEntry(rewards, reward.t, &Reward::t))
        held->c = reward.c;
    else
        rewards.push_back(reward);
}

// An amount at or above full is returned untouched, so a surplus isn't cut. Otherwise whole
// intervals are added: 3 held, 95 minutes elapsed at 30 each, gives 6 if full allows. The minimum
// is taken as a double because a very old last use could exceed an int.
int CostData::Regenerated(RewardType t, TimerType timerType, int full, int minutes, DateTime now) const
{
    const auto held = static_cast<int>(GetReward(t));
    const Timer* timer = GetTimer(timerType);
    if (held >= full || !timer)
        return held;
    // A clock that was set back takes nothing away.
    const double elapsed = std::max(0.0, (now - MainUiHelper::StringToDateTime(timer->l)).TotalMinutes());
    return std::clamp(static_cast<int>(std::min<double>(held + std::floor(elapsed / minutes), full)), 0, full);
}

int CostData::GetTicket(DateTime now) const
{
    return Regenerated(RewardType::Ticket, TimerType::Ticket, ShopRules::TICKET_FULL, ShopRules::TICKET_Min, now);
}

int CostData::GetSotang(DateTime now) const
{
    return Regenerated(RewardType::Sotang, TimerType::Sotang, ShopRules::SOTANG_FULL, ShopRules::SOTANG_Min, now);
}

int CostData::GetShopBuyCount(ShopID t) const
{
    const Shop* shop = FindEntry(l_Shop, t, &Shop::t);
    return shop ? shop->c : 0;
}

void CostData::AddShownPack(ShopID t)
{
    if (!IsPackShown(t))
        l_shownPack.push_back(t);
}

int CostData::GetEtc(EtcType t) const
{
    const Etc* etc = FindEntry(l_Etc, t, &Etc::t);
    return etc ? etc->c : 0;
}

int CostData::GetTimerCount(TimerType t, DateTime now)
{
    Timer* timer = GetTimer(t);
    return timer ? timer->GetCount(now) : 0;
}

// The count must lapse before l is stamped, or uses from an ended period would carry over into the
// new one.
void CostData::DoTimer(TimerType t, DateTime now, int count)
{
    Timer& timer = FindOrAdd(l_timer, t, &Timer::t);
    timer.CheckTimer(now);
    timer.l = MainUiHelper::DateTimeToString(now);
    timer.c += count;
}

void CostData::ResetTimer(TimerType t)
{
    if (Timer* timer = GetTimer(t))
        timer->c = 0;
}

// Integer division drops the unfinished interval: last use at 10:00, now 11:10 and 30 minutes give
// 11:00.
DateTime CostData::GetAdjustedTime(DateTime now, TimerType t, int minutes) const
{
    const Timer* timer = GetTimer(t);
    if (!timer)
        return now;
    const DateTime last = MainUiHelper::StringToDateTime(timer->l);
    const int64_t interval = minutes * TimeSpan::kMinute;
    return last + TimeSpan{(now - last).ticks / interval * interval};
}

bool CostData::HasPaid() const
{
    return !l_period.empty(); // only the month's counts in l_Shop begin anew
}

// Guild and time together identify a box; sender and idx are stored but not compared.
bool CostData::HasClaimedGuildBox(std::string_view guildInDate, std::string_view time) const
{
    return std::ranges::any_of(
        l_guildBox, [&](const GuildBoxClaim& box) { return box.guildInDate == guildInDate && box.time == time; });
}

void CostData::ClaimGuildBox(std::string_view guildInDate, std::string_view sender, int idx, std::string_view time)
{
    if (!HasClaimedGuildBox(guildInDate, time))
        l_guildBox.push_back({std::string(guildInDate), std::string(sender), idx, std::string(time)});
}

// While no sale is running, the largest span stands for no deadline.
TimeSpan CostData::GetPiggyLeftTime(DateTime now) const
{
    return piggy.l_p.empty() ? TimeSpan::MaxValue() : MainUiHelper::StringToDateTime(piggy.l_p) - now;
}

// Slots 0 to 5 need no unlock; slot 6 maps to DailyShop_UnLock_1 and slot 7 to the number after
// it, so those ids must stay consecutive.
ShopID CostData::GetDailyShopUnlock(int slot)
{
    constexpr int kFree = 6;
    return slot < kFree ? ShopID::None
                        : static_cast<ShopID>(static_cast<int>(ShopID::DailyShop_UnLock_1) + slot - kFree);
}

void CostData::BuyDailyShop(int idx)
{
    if (idx >= 0 && idx < static_cast<int>(dailyShop.l_p.size()))
        dailyShop.l_p[idx].b = 1;
}
