// UiRewardElement: the cell that shows one reward, in every list of them (templates/ui/RewardCell.xml). A tap tells
// more about the reward, unless the list's owner takes the taps.
#pragma once

#include "engine/call.h"
#include "engine/text/label.h"
#include "engine/widgets/parts.h"
#include "rules/shop/reward.h"

#include <functional>

class UiRewardElement : public Component
{
public:
    using Clicked = std::function<void(UiRewardElement&)>;

    static void Describe(TypeBuilder<UiRewardElement>& type);

    static bool IsSelectReward(RewardType t); // the player chooses what it becomes
    static std::string GetCountText(const Reward& reward);

    virtual void SetReward(const Reward& newReward);
    void SetGood(const Reward& good); // that is sold: tells, too, when the player has no use for it
    virtual void OnClick_Element();
    void OnClick_Info();

    const Reward& GetReward() const { return reward; }
    void SetCallBack(Clicked action) { onClicked = std::move(action); } // none: the tap tells about the reward again

    void SetIcon(SpriteRef sprite) { SetSprite(icon, sprite); }
    void SetGrade(SpriteRef sprite);
    void SetText(std::string text) { ::SetText(tCount, std::move(text)); }
    void SetAlpha(float alpha) { icon->color.a = alpha; } // of the icon
    void SetNativeSize() { icon->SetNativeSize(); }
    void ShowCheck(bool show) { Show(oCheck, show); } // it has been claimed
    void ShowNew(bool show) { Show(oNew, show); }
    void ShowEf(bool show) { Show(oEf, show); } // a light behind it
    bool IsEf() const { return oEf && oEf->ActiveSelf(); }

private:
    Ref<Image> icon, grade;
    Ref<Label> tCount;
    Ref<Object> oEf, oCheck, oPick, oNew, oNotNeeded;
    Reward reward;
    Clicked onClicked;
};

// The reward of a room on the card of a normal map: to be claimed, or claimed already.
class UiDungenRewardElement final : public UiRewardElement
{
public:
    static void Describe(TypeBuilder<UiDungenRewardElement>& type);

    void SetUi(int mapId, int newIdx, std::function<void(int)> newOnGet); // the reward itself is set apart
    void OnClick_Get() { Call(onGet, idx); }

private:
    Ref<Object> oBtnGet, oClear;
    Ref<Label> tExplain;
    std::function<void(int)> onGet;
    int idx = 0;
};
