// Page_Shop: everything that is for sale, on four tabs. Other screens use it to sell for real money and to show ads.
#pragma once

#include "core/widgets/ui_parts.h"
#include "engine/templates/named_enum.h"
#include "engine/time/task.h"
#include "engine/widgets/scroll_view.h"
#include "lobby/frame/lobby_page.h"
#include "rules/shop/ad_type.h"
#include "rules/shop/shop_id.h"
#include "rules/text/date_time.h"
#include "session/api/api.h"

NAMED_ENUM(ShopSub, DailyShop, Box, Pack, Skin, Etc); // nothing is in Skin

class UiShopSub : public Component // what a tab shows
{
public:
    virtual ShopSub Sub() const = 0;
    virtual void UpdateUi() {}
    virtual void Show(); // switches it off and on, so that countdowns begin anew
    virtual void Hide() { object->SetActive(false); }
};

class Page_Shop final : public LobbyPage
{
public:
    static void Describe(TypeBuilder<Page_Shop>& type);
    static void CheckTicker(DateTime serverTime);

    // ---- For real money, or for watching an ad; purchases.cpp
    // Sells a product; `etc` is the unit, hero or map that the product is for. None when nothing was asked of the
    // store, or it takes too long. A toast tells the player how it went, and whoever listens to InAppCallBack hears it
    // too: late, if the store answers late.
    static Task<std::optional<ApiCallBack>> BuyInApp(ShopID shopID, int etc);
    // Grants what was paid for in an earlier run.
    static Task<> FinishPurchases();
    // True when the ad has earned its reward, and at once for who bought ads away.
    static Task<bool> ShowRewarded(AdType id);

    Page_Shop() { sort = static_cast<int>(ShopSub::Box); }

    void GoSort(int newSort, float scrollPosition) override;
    void ShowPage(int newSort, float scrollPosition) override;
    void UpdateUi() override { GoSort(sort, kSameScroll); }
    void OnClick_Sort(int newSort);

private:
    std::vector<Ref<UiShopSub>> listSubs;
    std::vector<Ref<OnOff>> listOnOffs; // a tab for each
    Ref<ScrollView> _scrollRect;
};
