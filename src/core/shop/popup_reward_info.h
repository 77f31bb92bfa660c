// Popup_RewardInfo: what a reward is, what it is good for and where to get it. A tap on any reward cell opens it.
#pragma once

#include "core/shop/shop_popups.h"
#include "engine/text/label.h"
#include "engine/widgets/image.h"

class Popup_RewardInfo : public RewardPopup
{
public:
    static void Describe(TypeBuilder<Popup_RewardInfo>& type);

    void SetReward(const Reward& newReward) override;
    void OnClick_ItemList(); // what may come out of a box
    void ShowExample() override;

private:
    Ref<RectTransform> panel, rows;
    Ref<Image> icon, grade;
    Ref<Label> tName, tExplain, tTag, tGet;
    Ref<Object> oItemList;
    Reward reward;
};
