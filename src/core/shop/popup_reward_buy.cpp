/*
 * Lets the player choose a count up to max and hands it to the caller's action. Buttons and gauge
 * set cur and call Refresh, which also rewrites the field; OnTyped calls ShowCount alone, so that
 * the text stays as it is being typed. The SetUi with texts clears explainFormatter and so must
 * come before SetExplainFormatter. The SetUi with amounts has to come before anything that shows a
 * price, as it brings costFormatter.
 */
#include "core/shop/popup_reward_buy.h"

#include "core/assets/atlas_loader.h"
#include "core/shop/shop_helper.h"
#include "engine/text/strings.h"
#include "rules/main_ui_helper.h"
#include "rules/text/lan.h"

#include <cmath>

const AtStart popupRewardBuy{[] { Types::Add<Popup_RewardBuy>(); }};

void Popup_RewardBuy::Describe(TypeBuilder<Popup_RewardBuy>& type)
{
    FIELDS(type, tTitle, tExplain, tCost, iconReward, iconPrice, gauge, knob, btBuy);
    // The layout knows these two by other names than the members', so they can't go into FIELDS.
    type.Field("input", &Popup_RewardBuy::_inputField);
    type.Field("gaugeArea", &Popup_RewardBuy::_fillAmountController);
    OPERATIONS(type, OnClick_Plus, OnClick_Minus, OnClick_Purchase);
}

void Popup_RewardBuy::OnCreated()
{
    _inputField->AddFilter([](const std::string&, size_t, char32_t character) {
        const char32_t digit = PlainDigit(character);
        return digit >= '0' && digit <= '9' ? digit : 0;
    });
    _inputField->Changed.Add(this, [this](const std::string& text) { OnTyped(text); });
    _fillAmountController->OnFillAmountChanged.Add(this, [this](float fill) { HandleFillAmountChanged(fill); });
}

Popup_RewardBuy* Popup_RewardBuy::SetUi(std::string name, std::string explain, SpriteRef sprite)
{
    tTitle->text = std::move(name);
    tExplain->text = std::move(explain);
    iconReward->sprite = sprite;
    explainFormatter = {};
    return this;
}

void Popup_RewardBuy::SetUi(int newMax, int newPrice, int newTick, RewardType priceType, Clicked action, int defaultCur)
{
    price = newPrice;
    SetUi(
        newMax, newTick, priceType,
        [this](int count) { return MainUiHelper::FormatNumberWithCommas(static_cast<int64_t>(count) * price); },
        std::move(action), defaultCur);
}

void Popup_RewardBuy::SetUi(int newMax, int newTick, RewardType priceType, Formatter newCostFormatter, Clicked action,
                            int defaultCur)
{
    max = newMax;
    tick = newTick;
    // With a max of 20, a default of 5 is kept, while 0 or 25 gives 20.
    cur = defaultCur > 0 && defaultCur < max ? defaultCur : max;
    costFormatter = std::move(newCostFormatter);
    onClicked = std::move(action);
    iconPrice->sprite = AtlasLoader::GetSprite(ShopHelper::GetRewardIcon(priceType));
    Refresh();
}

void Popup_RewardBuy::SetExplainFormatter(Formatter formatter)
{
    explainFormatter = std::move(formatter);
    // Called at once with the present count, so the amounts should be set by then. An empty
    // formatter leaves the text as it stands.
    if (explainFormatter)
        tExplain->text = explainFormatter(cur);
}

void Popup_RewardBuy::Refresh()
{
    // Set silently, so that OnTyped doesn't take it for typing.
    _inputField->SetSilently(max == 0 ? "-" : std::to_string(cur));
    ShowCount(max > 0);
}

void Popup_RewardBuy::ShowCount(bool isPossible)
{
    tCost->text = isPossible ? costFormatter(cur) : "-";
    // A max of 0 would divide by zero. 7 of 20 fills 0.35, which puts the knob at 140 on a gauge
    // 400 wide.
    gauge->amount = max == 0 ? 0 : static_cast<float>(cur) / static_cast<float>(max);
    knob->SetAnchoredPosition({gauge->amount * LocalRect(*gauge->object).Size().x, 0});
    btBuy->interactable = isPossible && cur > 0;
    if (explainFormatter)
        tExplain->text = explainFormatter(cur);
}

void Popup_RewardBuy::OnClick_Plus()
{
    // A step that would pass the max isn't taken, not even in part: at 15 of 20 with a tick of 10
    // it stays at 15.
    if (cur + tick <= max)
        cur += tick;
    Refresh();
}

void Popup_RewardBuy::OnClick_Minus()
{
    if (cur - tick >= 0)
        cur -= tick;
    Refresh();
}

// The tap that ends the typing may be the one on the price: it must buy what stands in the field, or nothing.
void Popup_RewardBuy::OnTyped(const std::string& text)
{
    // An empty field counts as 0, which can't be bought. With a max of 20, typing 25 shows "-" and
    // locks the button, while cur keeps the last valid count for the plus and minus buttons to go
    // on from.
    const int typed = ParseInt(text).value_or(0);
    const bool isPossible = typed >= 1 && typed <= max;
    if (isPossible)
        cur = typed;
    ShowCount(isPossible);
}

void Popup_RewardBuy::HandleFillAmountChanged(float fill)
{
    // Rounds to the nearest count, and halves to the even one in the usual rounding mode: half of
    // 5 gives 2.
    cur = static_cast<int>(std::nearbyint(static_cast<float>(max) * fill));
    Refresh();
}

void Popup_RewardBuy::OnClick_Purchase()
{
    if (cur <= 0)
        return;
    // A new SetUi during the call replaces onClicked; the copy keeps the running function alive
    // until it returns.
    const Clicked action = onClicked; // it may open this popup for the next purchase
    HideUI();
    action(cur);
}

void Popup_RewardBuy::ShowExample()
{
    const Reward ticket = Reward::GetReward("206/1");
    SetUi(ticket.GetName(), ticket.GetExplain(), AtlasLoader::GetSprite(ticket.GetIcon()))
        ->SetUi(20, 150, 1, RewardType::Dia, [](int) {});
    // 0.35 of 20 gives 7 tickets, at 150 each a cost of 1050.
    HandleFillAmountChanged(0.35f);
}
