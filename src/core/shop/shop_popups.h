// Popups of the shop that are opened from below the layer they live in. Their kinds derive from these.
#pragma once

#include "core/popups/ui_popup.h"
#include "rules/shop/reward.h"
#include "rules/shop/shop_id.h"

class RewardPopup : public UIPopUp // tells about a reward
{
public:
    virtual void SetReward(const Reward& reward) = 0;
};

class ProductPopup : public UIPopUp // offers a product; `etc` is the unit or hero that it is for
{
public:
    virtual void SetUi(ShopID shopID, int etc) = 0;
};
