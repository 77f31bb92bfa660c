// The draw: new Kelmir parts for diamonds, the first ones for nothing, and one a day for an ad.
#pragma once

#include "core/shop/prices.h"
#include "engine/time/task.h"
#include "rules/shop/reward.h"

class UiKelmirSub_Gatch final : public Component
{
public:
    static void Describe(TypeBuilder<UiKelmirSub_Gatch>& type);

    void Refresh();

    void OnCreated() override;

    void OnClick_Purchase(int count);
    void OnClick_List();
    void OnClick_Info();
    void OnClick_Per();

private:
    Task<> API_DrawKelmir(int count, bool isAd);
    Task<> DrawForAd();

    Ref<UiPrice> cost, cost5;
    Ref<Object> oCost_5;
    Ref<UiShopAd> ad;
};
