// Currencies, purchase counts, counters with a period, the piggy bank and the daily shop.
// Counts fall back to zero lazily: when somebody looks at them after their period has ended.
#pragma once

#include "engine/json/record.h"
#include "engine/lists.h"
#include "rules/shop/reward.h"
#include "rules/shop/shop_id.h"
#include "rules/text/date_time.h"

#include <string>
#include <string_view>
#include <vector>

enum class EtcType : int32_t; // counter_types.h names them
enum class TimerType : int32_t;

struct Shop
{
    ShopID t{};
    int c = 0;
    RECORD(t, c);
};

struct Etc
{
    EtcType t{};
    int c = 0;
    RECORD(t, c);
};

struct GuildBoxClaim
{
    std::string guildInDate; // the guild's id
    std::string sender;
    int idx = 0;
    std::string time; // as the guild lists it
    RECORD(guildInDate, sender, idx, time);
};

struct CostData
{
    struct Timer // a limited action
    {
        TimerType t{};
        std::string l; // last use
        int c = 0;     // uses in its period
        RECORD(t, l, c);

        TimeSpan GetLeftTimeToNextDay(DateTime now) const; // to the end of the period
        void CheckTimer(DateTime now);
        int GetCount(DateTime now);
    };
    struct ShopTimer // purchases of a product in its period
    {
        enum Date
        {
            Day = 1,
            Week = 7,
            Month = 30
        };

        ShopID t{};
        std::string l;
        int c = 0;
        RECORD(t, l, c);

        TimeSpan GetLeftTime(DateTime now) const;
        int CheckDay(DateTime now);
        void Buy(DateTime now);
    };
    // Fills with slain monsters. Once full it is on sale for a day; then, bought or not, the next stage begins.
    struct PiggyBank
    {
        static constexpr int COUNT = 4; // stages

        std::string l_p; // end of the sale; empty while not full
        int k = 0;       // monsters counted
        int v = 0;       // stage
        RECORD(l_p, k, v);

        int GetMax() const;
        void CheckPiggyTime(DateTime now);
        void KillMon(int cnt, DateTime now);
        void Buy();
    };
    struct DailyShop
    {
        static constexpr int P_MAX = 9; // products

        struct Product
        {
            int p_id = 0; // row of the daily-shop chart
            int id = 0;   // -1 for none
            int id2 = 0;
            int id3 = 0;
            int c = 0;
            int e = 0; // grade
            int b = 0; // 1 once bought
            RECORD(p_id, id, id2, id3, c, e, b);

            static Product Roll(int pID);
            bool IsFree() const;
            int GetPrice() const;
            RewardType GetPriceType() const;
            Reward GetReward() const; // what it is
        };

        int i = 0; // generations so far
        std::vector<Product> l_p;
        std::string l; // last daily generation
        int r_c = 0;   // rerolls since then
        RECORD(i, l_p, l, r_c);

        TimeSpan GetLeftTime(DateTime now) const; // to ten past midnight of the next day
        bool CheckReset(DateTime now) const { return GetLeftTime(now).ticks <= 0; }
        bool IsDue(DateTime now) const { return i == 0 || l_p.size() < P_MAX || CheckReset(now); }
        void ResetShop(DateTime now, bool isAds, int accountLv);
        bool IsEmpty() const { return l_p.empty(); }
        int GetRerollMax() const { return 2; }
    };

    static constexpr int64_t MAX_DIA_PER_REWARD = 100000;
    static constexpr int64_t MAX_DIA_TOTAL = 9999999;
    static constexpr int64_t MAX_DIA_PER_GAME = 10000;

    std::vector<Reward> rewards; // held currencies
    std::vector<Shop> l_Shop;
    std::vector<Etc> l_Etc;
    std::vector<Timer> l_timer;
    std::vector<ShopTimer> l_period;
    std::vector<GuildBoxClaim> l_guildBox;
    std::vector<ShopID> l_shownPack;
    PiggyBank piggy;
    DailyShop dailyShop;
    RECORD(rewards, l_Shop, l_Etc, l_timer, l_period, l_guildBox, l_shownPack, piggy, dailyShop);

    static CostData& info();

    void Check();

    int64_t GetReward(RewardType t) const;
    bool IsCost(RewardType t, int64_t cost) const { return GetReward(t) >= cost; }
    int64_t AddReward(const Reward& reward); // the amount that was really added: diamonds have limits
    void SetReward(const Reward& reward);
    // Takes also what is not there: ask IsCost before.
    void UseCost(RewardType t, int64_t cost) { AddReward(Reward::GetReward(t, -cost, 0, 0, 0, 0)); }
    int GetTicket(DateTime now) const; // with what came back since the last use
    int GetSotang(DateTime now) const;

    int GetShopBuyCount(ShopID t) const;
    bool IsPackage(ShopID t) const { return GetShopBuyCount(t) > 0; }
    bool HasPaid() const; // real money, for anything at any time
    bool IsNoAds() const { return IsPackage(ShopID::NoAds); }
    void AddShop(ShopID t, int count) { FindOrAdd(l_Shop, t, &Shop::t).c += count; }
    bool IsPackShown(ShopID t) const { return Contains(l_shownPack, t); }
    void AddShownPack(ShopID t);

    int GetEtc(EtcType t) const;
    void DoEtc(EtcType t, int count) { FindOrAdd(l_Etc, t, &Etc::t).c += count; }
    void SetEtc(EtcType t, int value) { FindOrAdd(l_Etc, t, &Etc::t).c = value; }

    Timer* GetTimer(TimerType t) { return FindEntry(l_timer, t, &Timer::t); }
    const Timer* GetTimer(TimerType t) const { return FindEntry(l_timer, t, &Timer::t); }
    int GetTimerCount(TimerType t, DateTime now);
    void DoTimer(TimerType t, DateTime now, int count);
    void ResetTimer(TimerType t);
    // Where the running interval of so many minutes began, counted from the timer's last use.
    DateTime GetAdjustedTime(DateTime now, TimerType t, int minutes) const;
    void AddShopTimer(ShopID shopID, DateTime now) { FindOrAdd(l_period, shopID, &ShopTimer::t).Buy(now); }

    bool HasClaimedGuildBox(std::string_view guildInDate, std::string_view time) const;
    void ClaimGuildBox(std::string_view guildInDate, std::string_view sender, int idx, std::string_view time);

    int GetPiggyKillMon() const { return piggy.k; }
    int GetPiggyMaxMon() const { return piggy.GetMax(); }
    bool IsPiggyEnd() const { return piggy.v >= PiggyBank::COUNT; }
    TimeSpan GetPiggyLeftTime(DateTime now) const;
    void KillMon(int cnt, DateTime now) { piggy.KillMon(cnt, now); }
    void CheckPiggyTime(DateTime now) { piggy.CheckPiggyTime(now); }
    void BuyPiggyBank() { piggy.Buy(); }

    void ResetDailyShop(DateTime now, bool isAds, int heroLv) { dailyShop.ResetShop(now, isAds, heroLv); }
    void BuyDailyShop(int idx);                 // nothing for a product that isn't there
    static ShopID GetDailyShopUnlock(int slot); // what opens it; none for those that are always open
    bool IsDailyShopLocked(int slot) const
    {
        return GetDailyShopUnlock(slot) != ShopID::None && !IsPackage(GetDailyShopUnlock(slot));
    }
    bool IsDailyShopTicker() const { return dailyShop.IsEmpty() || dailyShop.i == 0 || dailyShop.l_p[0].b == 0; }

private:
    int Regenerated(RewardType t, TimerType timer, int full, int minutes, DateTime now) const;
};
