// Offers that come up when the player gets something for the first time.
#include "core/analytics/analytics_manager.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/shop/shop_helper.h"
#include "core/shop/shop_popups.h"
#include "engine/call.h"
#include "engine/lists.h"
#include "engine/templates/template.h"
#include "rules/charts/chart_manager.h"
#include "rules/save/hero_data.h"
#include "rules/save/quest_data.h"
#include "rules/save/unit_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

#include <deque>

namespace {

// A shop entry together with the unit or hero that it came up for; compared as a whole to keep
// duplicates out.
struct Offer
{
    ShopID shopID;
    int etc;
    bool operator==(const Offer&) const = default;
};

struct Occasion // the first fighter of a grade
{
    RewardType kind;
    // A UnitGrade or a HeroGrade as a number, so that one type serves both tables.
    int inGrade;
    ShopID shopID;
};
constexpr Occasion kUnitOccasions[] = {
    {RewardType::Unit, static_cast<int>(UnitGrade::Legend), ShopID::Unit_Legend_First},
    {RewardType::Unit, static_cast<int>(UnitGrade::Mystic), ShopID::Unit_Mystic_First}};
constexpr Occasion kHeroOccasions[] = {
    {RewardType::Hero, static_cast<int>(HeroGrade::Legend), ShopID::Hero_Legend_First}};

// Looks for rewards that match an occasion, are new to the player and whose offer wasn't shown
// before. The offers keep the order of the rewards.
std::deque<Offer> FindOffers(std::span<const Occasion> occasions, const std::vector<Reward>& rewards)
{
    std::deque<Offer> offers;
    for (const Reward& reward : rewards)
        for (const Occasion& occasion : occasions) {
            const Offer offer{occasion.shopID, reward.id};
            // The kind is checked first, because the id only names a unit or hero for those kinds.
            // The same unit twice in the rewards gives one offer; two units of one grade give two,
            // as their etc differs.
            if (reward.t == occasion.kind && ShopHelper::IsNew(reward) &&
                static_cast<int>(UnitHelper::GetUnitInGrade(static_cast<UnitType>(reward.id))) == occasion.inGrade &&
                !Contains(offers, offer) && !LocalSaving::GetEtc().IsAlreadyShown(offer.shopID, offer.etc))
                offers.push_back(offer);
        }
    return offers;
}

// One after another.
void ShowOffers(std::deque<Offer> offers, std::function<void()> callBack)
{
    // Goes on until a popup opens, then leaves the rest to that popup's closing. With offers A and
    // B, closing A calls this with B alone, and closing B calls it with none, which runs callBack.
    // An offer without a popup is passed over at once, so callBack isn't lost.
    while (!offers.empty()) {
        const Offer offer = offers.front();
        offers.pop_front();
        if (UIPopUp* popup =
                ShopHelper::AddHotDealAndShowPackagePopup(offer.shopID, ServerClock::Now(), false, offer.etc)) {
            popup->AddCallBack([offers, callBack] { ShowOffers(offers, callBack); });
            return;
        }
    }
    Call(callBack);
}

} // namespace

// Notes the deal with its hours from the chart before any popup opens, and also when noPopup is
// set. Null means that no popup is there to wait for.
UIPopUp* ShopHelper::AddHotDealAndShowPackagePopup(ShopID shopID, DateTime serverTime, bool noPopup, int etc)
{
    const int hours = ChartManager::GetDataInt(Chart::Chart_Shop, shopID, "Pack_Limit");
    LocalSaving::GetEtc().AddP2(shopID, serverTime, hours, etc);
    return noPopup ? nullptr : ShowPackagePopup(shopID, etc);
}

UIPopUp* ShopHelper::ShowPackagePopup(ShopID shopID, int etc)
{
    AnalyticsManager::SendAirbridgeEvent(
        "ShopProductView",
        {{"shopId", NameOrNumber(shopID)}, {"etc", etc}, {"accountLv", QuestData::info().p}, {"source", "HotDeal"}});
    // The cast gives null when no ProductPopup came up; ShowOffers then goes on to its next offer.
    // The event above is sent either way.
    auto* popup = dynamic_cast<ProductPopup*>(PopUpManager::ShowPopUp(PopUpState::Popup_NewPackage));
    if (popup)
        popup->SetUi(shopID, etc);
    return popup;
}

// Null when the chart's prefab has no template: the player gets a message, and the caller must do
// without the object.
Object* ShopHelper::InstantiatePack(ShopID shopID, Object* trParent)
{
    const std::string prefab(ChartManager::GetData(Chart::Chart_Shop, shopID, "Prefab"));
    if (Templates::Has(prefab))
        return Instantiate(prefab, trParent);
    Popup_Common::Tell(Format(Lan::Get("No Package : {0}"), EnumName(shopID)));
    return nullptr;
}

bool ShopHelper::IsNew(const Reward& reward)
{
    const auto type = static_cast<UnitType>(reward.id);
    // Holds once the reward is in the save: the first piece is the unit itself and the others are
    // counted in c. A first reward of 3 leaves level 1 and c at 2, so it is new; with pieces from
    // before, c would be higher. A level-up or further pieces end it, so it must be asked soon
    // after the gain.
    const auto isFirst = [&reward](const auto* owned) { return owned && owned->l == 1 && owned->c == reward.c - 1; };
    return (reward.t == RewardType::Unit && isFirst(UnitData::info().GetUnit(type))) ||
           (reward.t == RewardType::Hero && isFirst(HeroData::info().GetHero(type)));
}

void ShopHelper::CheckUnitGet(const std::vector<Reward>& listRewards, std::function<void()> callBack)
{
    // The offers are chosen now, all at once; what changes while their popups are open no longer
    // alters the list.
    ShowOffers(FindOffers(kUnitOccasions, listRewards), std::move(callBack));
}

void ShopHelper::CheckHeroGet(const std::vector<Reward>& listRewards, std::function<void()> callBack)
{
    ShowOffers(FindOffers(kHeroOccasions, listRewards), std::move(callBack));
}

void ShopHelper::CheckHeroTuto(const std::vector<Reward>& listRewards)
{
    std::vector<Reward> heroes;
    std::ranges::copy_if(listRewards, std::back_inserter(heroes),
                         [](const Reward& reward) { return reward.t == RewardType::Hero; });
    // At most one hero may be owned besides those just received: after getting 1, owning 2 still
    // counts and owning 3 doesn't. One hero that isn't new is enough to call it off, and heroTuto
    // may be unset.
    if (!heroes.empty() && HeroData::info().l_h.size() <= heroes.size() + 1 && std::ranges::all_of(heroes, IsNew) &&
        heroTuto)
        heroTuto();
}
