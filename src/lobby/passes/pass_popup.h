// PassPopup: the base of all passes. It lists the levels with their gifts, has them claimed one by one or all at once,
// and opens at what can be claimed. A kind says whose points count and what is for sale.
#pragma once

#include "core/popups/ui_popup.h"
#include "engine/time/task.h"
#include "engine/widgets/group.h"
#include "engine/widgets/scroll_view.h"
#include "lobby/passes/ui_pass_element.h"
#include "rules/shop/shop_id.h"
#include "session/api/api.h"

class PassPopup : public UIPopUp
{
public:
    static void Describe(TypeBuilder<PassPopup>& type);

    void OnEnabled() override;
    void OnFrame() override; // fades out the buttons that lie over the end of the list

    void OnClick_GetAllReward();

protected:
    virtual PassKind Kind() const = 0;
    virtual int Score() const = 0;
    virtual int Grade(int place) const = 0;                  // of a level, by its place from 1
    virtual int CountsFrom(int /*next*/) const { return 0; } // the points at which the gauge to the next level is empty
    virtual void UpdateUi();

    const Quests::Pass& Pass() const;
    void MakeRows();
    void ShowClaimable(); // scrolls to the first reward to claim, or else to the next level
    Task<> Buy(ShopID pass, int etc);

    std::vector<Ref<UiPassElement>> listElements;

private:
    using Action = std::function<Task<ApiCallBack>(std::vector<Reward>)>;
    void Claim(std::vector<Reward> rewards, const Action& action); // lets the player choose first, if he may

    Ref<ScrollView> list;
    Ref<Label> tPassLv, tPassExp;
    Ref<Image> lvGauge;
    Ref<Object> oBtnGetAll;
    Ref<Group> oBtnBuyBattle, oBtnBuyDark;
};
