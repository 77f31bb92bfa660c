// What the shop, the inventory and the arena remember of this player on this device.
#pragma once

#include "engine/json/record.h"
#include "engine/lists.h"
#include "rules/shop/shop_id.h"
#include "rules/text/date_time.h"

#include <algorithm>
#include <string>
#include <vector>

enum class ItemFilter : int32_t // of the inventory page
{
    None,
    Type,
    Grade,
    Max
};

struct UserEtc
{
    struct InApp // a purchase that was started and is not finished
    {
        ShopID shopID{};
        int etc = 0; // the unit or hero that a package is for
        RECORD(shopID, etc);
    };
    struct Pack_Hour // an offer that runs for some hours
    {
        ShopID shopID{};
        int etc = 0;
        std::string f_o; // server time at its start
        int hour = 0;
        RECORD(shopID, etc, f_o, hour);

        TimeSpan GetLeftTime(DateTime serverTime) const;
    };
    struct LocalShop
    {
        std::vector<Pack_Hour> l_p2; // newest first
        RECORD(l_p2);
    };
    struct ArenaUser // fought already
    {
        std::string userId;
        DateTime serverTime;
        RECORD(userId, serverTime);
    };

    ItemFilter itemFilter{};
    std::vector<InApp> l_inApp;
    int purchaseCount = 0;
    LocalShop localShop;
    std::vector<InApp> l_limitPack; // every offer ever made, with repeats
    std::vector<ArenaUser> l_arenaUsers;
    std::vector<int> l_matchEntries; // maps that he has paid for without a battle: the next one there is free
    RECORD(itemFilter, l_inApp, purchaseCount, localShop, l_limitPack, l_arenaUsers, l_matchEntries);

    void Check() { itemFilter = std::clamp(itemFilter, ItemFilter::None, ItemFilter::Grade); }
    void Save() const;

    ItemFilter ChangeItemFilter();

    void AddInApp(ShopID shopID, int etc);
    int GetInApp(ShopID shopID) const; // the `etc` of a started purchase, 0 when there is none
    void RemoveInApp(ShopID shopID, int etc);
    void RemoveInApp();

    void AddP2(ShopID shopID, DateTime serverTime, int hour, int etc); // a second offer of a pack keeps the first clock
    void BuyP2(ShopID shopID, int etc);
    const Pack_Hour* GetP2(ShopID shopID, int etc) const;
    // The running ones. What has ended or is not for players of this level any more goes first.
    const std::vector<Pack_Hour>& GetPackHours(DateTime serverTime, int accountLv);
    bool IsAlreadyShown(ShopID shopID, int etc) const;

    void AddArenaUser(const std::string& userId, DateTime serverTime);
    void RemoveAllArenaUsers();

    void KeepEntry(int mapId);
    void UseEntry(int mapId);
    bool HasEntry(int mapId) const { return Contains(l_matchEntries, mapId); }

private:
    void LocalShopChanged() const;
};
