/*
 * Shows prices and the player's currencies, and keeps them in step with the save. ShowsSave
 * listens for changed server data once enabled and calls Refresh, which UiPrice and UiLobbyCost
 * implement; both take the player's amount from Owned. UiShopAd doesn't listen: its owner calls
 * UpdateAD, and the countdown of a used-up button calls it again. UiInAppPrice sets its label
 * once, on the first frame.
 */
#include "core/shop/prices.h"

#include "core/assets/atlas_loader.h"
#include "core/events/event_manager.h"
#include "core/shop/shop_helper.h"
#include "engine/call.h"
#include "engine/widgets/parts.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/save/cost_data.h"
#include "rules/text/lan.h"

const AtStart prices{[] { Types::Add<UiInAppPrice, UiLobbyCost, UiPrice, UiShopAd>(); }};

namespace {

constexpr float kRunning = 0.6f; // seconds to a new amount
constexpr Color kDear{1, 0.55f, 0.55f, 1};

int64_t Owned(RewardType type)
{
    switch (type) {
    case RewardType::Ticket: // these two come back by themselves
        return CostData::info().GetTicket(ServerClock::Now());
    case RewardType::Sotang:
        return CostData::info().GetSotang(ServerClock::Now());
    default:
        return CostData::info().GetReward(type);
    }
}

// Millions from ten on, as nine digits would be too small to read; never more than there is.
std::string PurseText(int64_t amount)
{
    constexpr int64_t kMillion = 1000000;
    if (amount < 10 * kMillion)
        return MainUiHelper::FormatNumberWithCommas(amount);
    // 12,345,678 gives 12 and a tenth of 3, so "12.3M"; 10,050,000 has a tenth of 0 and reads
    // "10M". From 100 million on there is no tenth. Integer division cuts off, so 12,999,999 is
    // "12.9M" and not 13.
    const int64_t tenths = amount < 100 * kMillion ? amount / (kMillion / 10) % 10 : 0;
    return Format("{0:N0}", amount / kMillion) + (tenths > 0 ? "." + std::to_string(tenths) : "") + "M";
}

} // namespace

// ---- ShowsSave

void ShowsSave::OnEnabled()
{
    EventManager::Listen(UEventType::ServerDataChanged, this, &ShowsSave::Refresh);
    Refresh();
}

// ---- UiPrice

void UiPrice::Describe(TypeBuilder<UiPrice>& type)
{
    FIELDS(type, icon, tPrice);
}

void UiPrice::SetPrice(RewardType newPriceType, int64_t newPrice)
{
    priceType = newPriceType;
    price = newPrice;
    // Drops the store's text of an earlier product, which Refresh would otherwise show in place of
    // the number.
    money.clear();
    Refresh();
}

void UiPrice::SetProduct(ShopID shopID)
{
    SetPrice(static_cast<RewardType>(ChartManager::GetDataInt(Chart::Chart_Shop, shopID, "PriceType")),
             ShopHelper::GetPrice(shopID));
    // Comes after SetPrice, which clears money. The label was drawn there without the store's
    // text, so it has to be drawn again.
    if (priceType == RewardType::Money)
        money = ShopHelper::GetInAppPrice(shopID);
    Refresh();
}

void UiPrice::Refresh()
{
    // The store's text goes before the number, so a product sold for money isn't called free even
    // when its price here is 0.
    const bool isFree = money.empty() && price == 0;
    Show(icon, money.empty() && !isFree);
    SetSprite(icon, AtlasLoader::GetSprite(ShopHelper::GetRewardIcon(priceType)));
    SetText(tPrice, !money.empty() ? money
                    : isFree       ? Lan::Get("Str_Free")
                                   : MainUiHelper::FormatNumberWithCommas(price));
    tPrice->color = money.empty() ? ColorOf(priceType, price) : Color{};
}

Color UiPrice::ColorOf(RewardType priceType, int64_t price)
{
    return ColorOf(Owned(priceType), price);
}

Color UiPrice::ColorOf(int64_t owned, int64_t price)
{
    // An equal amount is enough: 100 owned for a price of 100 keeps the default colour, 99
    // doesn't.
    return owned < price ? kDear : Color{};
}

// ---- UiInAppPrice

void UiInAppPrice::OnFirstFrame()
{
    SetText(object->Get<Label>(), ShopHelper::GetInAppPrice(shopID));
}

// ---- UiShopAd

void UiShopAd::Describe(TypeBuilder<UiShopAd>& type)
{
    FIELDS(type, tAdCount, tAd);
    type.Field("flow", &UiShopAd::_uiFlow);
    OPERATIONS(type, OnClick_Ads);
}

void UiShopAd::UpdateAD(TimerType timerType, DateTime serverTime, int max)
{
    CostData::Timer* timer = CostData::info().GetTimer(timerType);
    const int used = timer ? timer->GetCount(serverTime) : 0;
    // Without a timer nothing counts as used and the button is open. So a closed button implies a
    // timer, which the last branch relies on when it uses the pointer.
    available = !timer || used < max;
    tAd->text = Lan::Get(!available ? "Str_Ready" : CostData::info().IsNoAds() ? "Str_Free" : "Str_AD");
    if (auto* button = object->Get<Button>())
        button->interactable = available;
    // An open button shows what is left: 2 used of 5 reads "3/5". A closed one counts down to the
    // timer's next day, then runs this method again with the server time of that moment.
    if (available) {
        _uiFlow->Dispose();
        tAdCount->text = Format("{0}/{1}", max - used, max);
    } else
        _uiFlow->ShowLeft(timer->GetLeftTimeToNextDay(serverTime),
                          [this, timerType, max] { UpdateAD(timerType, ServerClock::Now(), max); });
}

void UiShopAd::OnClick_Ads()
{
    // Stays false until the first UpdateAD, so a tap before that does nothing.
    if (available)
        Call(onClickAD);
}

// ---- UiLobbyCost

void UiLobbyCost::Describe(TypeBuilder<UiLobbyCost>& type)
{
    FIELDS(type, text, icon, rewardType);
}

void UiLobbyCost::SetRewardType(RewardType newType)
{
    rewardType = newType;
    icon->sprite = AtlasLoader::GetSprite(Reward::GetReward(rewardType, 0, 0, 0, 0, 0).GetIcon());
    // Set along with the text, so that the next Refresh doesn't run up from the amount of another
    // currency.
    shown = Owned(rewardType);
    SetText(PurseText(shown));
}

void UiLobbyCost::SetText(std::string newText)
{
    // A run still under way would overwrite the new text at its next step.
    running.Kill();
    text->text = std::move(newText);
}

void UiLobbyCost::OnEnabled()
{
    shown = Owned(rewardType); // what changed while it was hidden isn't counted up
    ShowsSave::OnEnabled();
}

void UiLobbyCost::Refresh()
{
    const int64_t from = shown, to = Owned(rewardType);
    // Moves to the goal at once, while the label still runs. If 100 goes to 200 and then 250
    // arrives halfway, the new run goes from 200 to 250.
    shown = to;
    SetText(PurseText(from));
    if (from == to)
        return;
    running = Tween::Value(this, 0.0f, 1, kRunning, [this, from, to](float part) {
                  // From 100 to 300, a part of 0.5 gives 200. The product is taken in double
                  // because a float can't hold large amounts exactly.
                  const auto amount =
                      from + static_cast<int64_t>(static_cast<double>(to - from) * static_cast<double>(part));
                  // Written to the label directly, as SetText would kill the tween that is
                  // calling.
                  text->text = PurseText(amount);
              }).RealTime();
}
