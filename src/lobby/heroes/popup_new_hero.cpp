/*
 * Offers the packages for HeroHelper::NEW_HERO, one card each, under his name. OnShown fills the
 * cards, and once the animation is over the view moves to the first one whose package CostData
 * doesn't have yet.
 */
#include "lobby/heroes/popup_new_hero.h"

#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "rules/heroes/hero_helper.h"
#include "rules/save/server_data.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

const AtStart popupNewHero{[] { Types::Add<Popup_NewHero>(); }};

void Popup_NewHero::Describe(TypeBuilder<Popup_NewHero>& type)
{
    FIELDS(type, snap, tHeroName, cards);
}

void Popup_NewHero::OnShown()
{
    tHeroName->text = UnitHelper::GetUnitName(HeroHelper::NEW_HERO);
    ShowRows(cards, ShopHelper::GetPackageTypes(ShopHelper::PackageType::NewHero),
             [](UiShopPackage& card, ShopID product) {
                 card.SetUi(product, static_cast<int>(HeroHelper::NEW_HERO));
                 card.SetEtc(CostData::info().IsPackage(product));
             });
}

void Popup_NewHero::OnAnimFinished()
{
    // Goes by the shopID of the cards, so OnShown must have filled them. If only the first package
    // is there, the view goes to card 1; if none is left, it stays where it is.
    const auto isLeft = [](const Ref<UiShopPackage>& card) { return !CostData::info().IsPackage(card->shopID); };
    if (const auto card = std::ranges::find_if(cards, isLeft); card != cards.end())
        snap->GoTo(static_cast<int>(card - cards.begin()));
}
