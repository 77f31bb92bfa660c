// Popup_RewardBuy: how many. With the buttons, by drawing over the gauge, or typed.
//
//     PopUpManager::ShowPopUp<Popup_RewardBuy>()
//         ->SetUi(name, explain, icon)
//         ->SetUi(max, price, 1, RewardType::Dia, [this](int count) { Buy(count); });
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_parts.h"
#include "engine/widgets/text_input.h"
#include "rules/shop/reward_type.h"

#include <functional>

class Popup_RewardBuy : public UIPopUp
{
public:
    using Formatter = std::function<std::string(int count)>;
    using Clicked = std::function<void(int count)>;

    static void Describe(TypeBuilder<Popup_RewardBuy>& type);

    Popup_RewardBuy* SetUi(std::string name, std::string explain, SpriteRef sprite);
    // Begins with `defaultCur`, or else with the most; the buttons go by `tick`.
    void SetUi(int newMax, int newPrice, int newTick, RewardType priceType, Clicked action, int defaultCur = 0);
    // With a price that isn't the same for each.
    void SetUi(int newMax, int newTick, RewardType priceType, Formatter newCostFormatter, Clicked action,
               int defaultCur = 0);
    void SetExplainFormatter(Formatter formatter); // what the count means, in place of the explanation

    void OnCreated() override;
    void ShowExample() override;

    void OnClick_Plus();
    void OnClick_Minus();
    void OnClick_Purchase();

private:
    void OnTyped(const std::string& text);
    void HandleFillAmountChanged(float fill);
    void Refresh();
    void ShowCount(bool isPossible); // everywhere but in the field

    Ref<Label> tTitle, tExplain, tCost;
    Ref<Image> iconReward, iconPrice, gauge;
    Ref<TextInput> _inputField;
    Ref<FillAmountController> _fillAmountController;
    Ref<RectTransform> knob;
    Ref<Button> btBuy;
    int max = 0, price = 0, cur = 0, tick = 1;
    Clicked onClicked;
    Formatter costFormatter, explainFormatter;
};
