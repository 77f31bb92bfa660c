/*
 * Changes what the shop, inventory page and arena remember, and stores the whole record after each
 * change. An offer enters two lists in AddP2: the running ones, which BuyP2 and GetPackHours
 * shorten, and l_limitPack, which nothing here shortens. Changes to offers go through
 * LocalShopChanged, which saves before it raises the event, so listeners meet a stored state.
 */
#include "core/local/user_etc.h"

#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "engine/lists.h"
#include "engine/storage/preferences.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/save/post_data.h"
#include "rules/shop/shop_rules.h"

#include <algorithm>

namespace {

template <class T>
auto Matches(ShopID shopID, int etc)
{
    return [=](const T& entry) { return entry.shopID == shopID && entry.etc == etc; };
}

// Limit_Lv is the highest level served: with 10, level 10 passes and 11 doesn't. A pack without a
// row or without that column fails.
bool IsForLevel(ShopID shopID, int accountLv)
{
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_Shop).Find(shopID);
    return row && row->HasKey("Limit_Lv") && row->Int("Limit_Lv") >= accountLv;
}

} // namespace

TimeSpan UserEtc::Pack_Hour::GetLeftTime(DateTime serverTime) const
{
    // An offer of 3 hours begun at 10:00 has 30 minutes left at 12:30 and a negative time after
    // 13:00.
    return MainUiHelper::StringToDateTime(f_o).AddHours(hour) - serverTime;
}

void UserEtc::Save() const
{
    LocalSaving::Store(*this);
}

ItemFilter UserEtc::ChangeItemFilter()
{
    // Max is 3, so Grade, which is 2, steps to 3 % 3 = 0 and the round starts again at None.
    itemFilter = static_cast<ItemFilter>((static_cast<int>(itemFilter) + 1) % static_cast<int>(ItemFilter::Max));
    Save();
    return itemFilter;
}

void UserEtc::AddInApp(ShopID shopID, int etc)
{
    if (std::ranges::any_of(l_inApp, Matches<InApp>(shopID, etc)))
        return;
    l_inApp.push_back({shopID, etc});
    Save();
    Preferences::FlushToDisk(); // the player is about to pay
}

int UserEtc::GetInApp(ShopID shopID) const
{
    // Looks by shopID alone. A result of 0 can also be a started purchase whose etc is 0.
    const auto* entry = FindEntry(l_inApp, shopID, &InApp::shopID);
    return entry ? entry->etc : 0;
}

void UserEtc::RemoveInApp(ShopID shopID, int etc)
{
    std::erase_if(l_inApp, Matches<InApp>(shopID, etc));
    Save();
}

void UserEtc::RemoveInApp()
{
    l_inApp.clear();
    Save();
}

void UserEtc::AddP2(ShopID shopID, DateTime serverTime, int hour, int etc)
{
    std::vector<Pack_Hour>& packs = localShop.l_p2;
    if (shopID != ShopID::None && !GetP2(shopID, etc))
        packs.insert(packs.begin(), {shopID, etc, MainUiHelper::DateTimeToString(serverTime), hour});
    // Added even when the pack is None or already running; IsAlreadyShown relies on this list.
    l_limitPack.push_back({shopID, etc});
    LocalShopChanged();
}

void UserEtc::BuyP2(ShopID shopID, int etc)
{
    // l_limitPack keeps its entry, so a bought offer still counts as shown.
    std::erase_if(localShop.l_p2, Matches<Pack_Hour>(shopID, etc));
    LocalShopChanged();
}

const UserEtc::Pack_Hour* UserEtc::GetP2(ShopID shopID, int etc) const
{
    // The pointer leads into the list and is good only until an offer is added or removed.
    return FindIf(localShop.l_p2, Matches<Pack_Hour>(shopID, etc));
}

const std::vector<UserEtc::Pack_Hour>& UserEtc::GetPackHours(DateTime serverTime, int accountLv)
{
    const auto isOver = [&](const Pack_Hour& pack) {
        // At exactly zero time left the offer still runs.
        return pack.GetLeftTime(serverTime).ticks < 0 || !IsForLevel(pack.shopID, accountLv) ||
               ShopRules::IsGone(pack.shopID, pack.etc);
    };
    if (std::erase_if(localShop.l_p2, isOver) > 0)
        LocalShopChanged();
    return localShop.l_p2;
}

bool UserEtc::IsAlreadyShown(ShopID shopID, int etc) const
{
    return std::ranges::any_of(l_limitPack, Matches<InApp>(shopID, etc)) || PostData::info().IsExist(shopID, etc);
}

void UserEtc::AddArenaUser(const std::string& userId, DateTime serverTime)
{
    // A second meeting keeps the first time.
    if (Contains(l_arenaUsers, userId, &ArenaUser::userId))
        return;
    l_arenaUsers.push_back({userId, serverTime});
    Save();
}

void UserEtc::RemoveAllArenaUsers()
{
    l_arenaUsers.clear();
    Save();
}

void UserEtc::KeepEntry(int mapId)
{
    if (HasEntry(mapId))
        return;
    l_matchEntries.push_back(mapId);
    Save();
}

void UserEtc::UseEntry(int mapId)
{
    if (std::erase(l_matchEntries, mapId) == 0)
        return;
    Save();
    Preferences::FlushToDisk(); // the game may end in the middle of this battle
}

void UserEtc::LocalShopChanged() const
{
    Save();
    EventManager::Invoke_Event(UEventType::LocalShopChanged);
}
