// Ability_Growth: the map of abilities. The player starts in its middle and learns his way outward, for points of his
// level and gold. After the first reset he may choose several at once.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_parts.h"
#include "engine/call.h"
#include "engine/time/task.h"
#include "engine/widgets/scroll_view.h"

// One cell of the map.
class UiAbility final : public Component
{
public:
    enum class State
    {
        Closed,
        Reachable,
        Chosen, // to be learned with others
        Learned
    };

    int cell = 0; // of the grid
    int kind = 0; // row of the ability chart

    static void Describe(TypeBuilder<UiAbility>& type);

    void SetUi(int newKind);
    void SetState(State state);
    void ShowEf(); // it was learned
    void SetCallBack(std::function<void()> action) { onClicked = std::move(action); }

    void OnClick_Icon() { Call(onClicked); }

private:
    std::function<void()> onClicked;
    Ref<Image> ground, icon;
    Ref<Object> oRare, oSelect, oChosen;
};

class Ability_Growth final : public Component
{
public:
    static void Describe(TypeBuilder<Ability_Growth>& type);

    void Show();

    void OnCreated() override;
    void OnEnabled() override;

    void OnClick_QuickLearn();
    void OnClick_LearnAll();
    void OnClick_Reset();

private:
    void ResetUi(); // lays the grid out by the save's seed
    void UpdateUi();
    void Tap(int cell);
    bool IsReachable(int cell) const; // from what is learned or chosen
    Task<> Learn(std::vector<int> list);

    std::vector<Ref<UiAbility>> cells;
    std::vector<int> chosen; // in quick learning
    bool isQuick = false;
    int seed = 0;

    Ref<ScrollView> map;
    Ref<UiAbility> uiElement;
    Ref<Label> tAbilityLeft, tResetGold, tQuickLearn_Gold, tQuickLearn_Point;
    Ref<Object> oBtnReset, oQuickLearn, oCheck, oQuickLearnUI;
};

// What an ability gives, and its price.
class Popup_AbilityInfo final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_AbilityInfo>& type);

    void SetUi(int kind, bool canLearn, bool isLearned, std::function<void()> learn);
    void ShowExample() override { SetUi(1, true, false, {}); }

    void OnClick_Learn();

private:
    std::function<void()> onClickLearn;
    Ref<Image> icon;
    Ref<Label> tExplain, tPoint, tGold, tState;
    Ref<Object> oBtnLearn, oCost;
};
