// One level of a pass: a gift for everybody and one on each track that is bought (templates/lobby/PassRow.xml). It asks
// the service for nothing: the pass that owns it hears what is tapped.
#pragma once

#include "core/shop/ui_reward_element.h"
#include "engine/call.h"
#include "rules/save/passes.h"

#include <array>

class UiPassReward final : public UiRewardElement
{
public:
    static void Describe(TypeBuilder<UiPassReward>& type);

    void SetPassGrade(int importance); // 0 to 2
    void SetUi(bool isReached, bool isBought, bool isClaimed, std::function<void()> claim);
    bool IsAbleToGet() const { return oBtnGet->ActiveSelf(); }

    void OnClick_Reward() { onClickGet(); }

private:
    Ref<Object> oBtnGet, oComplete, oLock;
    Ref<Object> oBuy; // a padlock, until its track is bought
    Ref<Image> bgLv;
    std::function<void()> onClickGet;
};

class UiPassElement final : public Component
{
public:
    using Claim = std::function<void(PassSort track, int passID)>;

    int id = 0; // row of the pass chart

    static void Describe(TypeBuilder<UiPassElement>& type);

    void SetPass(int passID, int grade);
    void SetPass(const Quests::Pass& pass, int score, const Claim& claim);
    void SetScoreText(std::string text) { tPassScore->text = std::move(text); }
    void SetUnLock(std::function<void()> buyPoints) { onClick = std::move(buyPoints); } // empty: not for sale
    bool IsAbleToGet() const;
    bool IsReached() const { return isReached; }

    void UnLockSeasonPass() { Call(onClick); }

private:
    std::array<Ref<UiPassReward>, 3> Cells() const { return {normal, battle, dark}; } // as PassSort counts them

    Ref<UiPassReward> normal, battle, dark;
    Ref<Image> lockLv; // the way to the next level
    Ref<Label> tPassLv, tPassScore;
    Ref<Object> oBtnUnLock;
    bool isReached = false;
    std::function<void()> onClick;
};
