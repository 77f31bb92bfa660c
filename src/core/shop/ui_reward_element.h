// UiRewardElement: the cell that shows one reward in any list of them.
#pragma once

#include "engine/text/label.h"
#include "engine/widgets/image.h"
#include "rules/shop/reward.h"

class UiRewardElement : public Component
{
public:
    static void Describe(TypeBuilder<UiRewardElement>& type);

    virtual void SetReward(const Reward& reward);

private:
    Ref<Image> icon, grade;
    Ref<Label> tCount;
};
