// Popup_ItemList: what a box, a draw or a mode can give, with the chances where there are any. Open it first, then fill
// it.
#pragma once

#include "core/shop/shop_popups.h"
#include "core/shop/ui_reward_element.h"
#include "engine/widgets/scroll_view.h"
#include "rules/items/item_types.h"

class Popup_ItemList final : public RewardPopup
{
public:
    static void Describe(TypeBuilder<Popup_ItemList>& type);

    void SetReward(const Reward& box) override;
    void SetSkin(const std::vector<int>& listSkins); // equally likely
    void ShowGuildGacha();
    void SetBox();                             // the box of equipment at the player's level
    void ShowItemList(ItemAcquisition source); // what battles can give
    void ShowKelmirList();                     // what the Kelmir draw can give

    void SetExplainText(std::string text);
    void ShowExplain(bool isShown);

    void OnShown() override { ShowExplain(false); }
    void ShowExample() override { SetBox(); }

private:
    struct Entry
    {
        Reward reward;
        std::string chance;
    };
    void Fill(const std::vector<Entry>& entries);
    void ShowBestFirst(std::vector<Entry> entries);

    Ref<ScrollView> list;
    std::vector<Ref<UiRewardElement>> listRewards;
    Ref<Label> tExplain;
};
