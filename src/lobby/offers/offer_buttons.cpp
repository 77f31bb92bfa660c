/*
 * Keeps two offer buttons in step with the save and the clock. Each one refreshes when enabled, on
 * its own change event and as time passes: the hot deal through the callback it gives to its
 * countdown, the piggy bank by looking once a second. A refresh first decides whether the button
 * is visible and fills in the texts only if it is.
 */
#include "lobby/offers/offer_buttons.h"

#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/local/user_etc.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/unlocks.h"
#include "lobby/offers/offer_popups.h"
#include "rules/main_ui_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"

#include <algorithm>

const AtStart offerButtons{[] { Types::Add<UiHotDeal, UiPiggyBank>(); }};

// ---- Packages for a few hours

void UiHotDeal::Describe(TypeBuilder<UiHotDeal>& type)
{
    FIELDS(type, marker, tCount, tTime, uiTimeFlow);
}

void UiHotDeal::OnEnabled()
{
    EventManager::Listen(UEventType::LocalShopChanged, this, &UiHotDeal::OnLocalShop);
    UpdateUi(ServerClock::Now());
}

bool UiHotDeal::UpdateUi(DateTime serverTime)
{
    const auto& offers = LocalSaving::GetEtc().GetPackHours(serverTime, HeroData::info().GetAccountLv());
    const bool isAny = !offers.empty();
    marker->SetActive(isAny);
    if (!isAny)
        return false;
    // Starts at the maximum so that any real offer is shorter. The countdown follows the offer
    // that ends first: with 3 hours and 1 hour left it shows 1 hour.
    TimeSpan left = TimeSpan::MaxValue();
    for (const auto& offer : offers)
        left = std::min(left, offer.GetLeftTime(serverTime));
    tCount->text = std::to_string(offers.size());
    uiTimeFlow->ShowLeft(left, [this] { UpdateUi(ServerClock::Now()); });
    return true;
}

// ---- The piggy bank

void UiPiggyBank::Describe(TypeBuilder<UiPiggyBank>& type)
{
    FIELDS(type, button);
    OPTIONAL_FIELDS(type, tTime);
}

void UiPiggyBank::OnEnabled()
{
    EventManager::Listen(UEventType::ServerDataChanged, this, &UiPiggyBank::OnData);
    cooldown = 0;
    UpdateUi(ServerClock::Now());
}

// CheckTicker has to come first: it runs CheckPiggyTime, so the end and the time left are read
// from an updated save.
void UiPiggyBank::UpdateUi(DateTime serverTime)
{
    Popup_PiggyBank::CheckTicker(serverTime); // the sale may have ended
    const CostData& goods = CostData::info();
    const bool isShown = Unlocks::IsOpen(TutoType::PiggyBank) && !goods.IsPiggyEnd();
    button->SetActive(isShown);
    if (!isShown || !tTime)
        return;
    const TimeSpan left = goods.GetPiggyLeftTime(serverTime);
    // With 25 hours left the label still shows the name, with 23 the time, and at zero the name
    // again.
    const bool isSale = left > TimeSpan{} && left <= TimeSpan::FromDays(1);
    tTime->text = isSale ? MainUiHelper::GetLeftDate3(left) : Lan::Get("Str_PiggyBank");
}

void UiPiggyBank::OnFrame()
{
    // A hidden button stops polling; OnData or OnEnabled brings it back.
    if (!button->ActiveSelf())
        return;
    cooldown -= Time::RealDelta();
    if (cooldown > 0)
        return;
    cooldown = 1;
    UpdateUi(ServerClock::Now());
}
