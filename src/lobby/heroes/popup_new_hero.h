// Popup_NewHero: the newest hero with his bundles, and the way to the missions that make him grow.
#pragma once

#include "core/popups/ui_popup.h"
#include "engine/widgets/scroll_view.h"
#include "lobby/shop/ui_shop_package.h"

class Popup_NewHero final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_NewHero>& type);

    void OnShown() override;
    void OnAnimFinished() override; // scrolls to the first bundle that isn't bought yet

private:
    Ref<PagedScrollView> snap;
    Ref<Label> tHeroName;
    std::vector<Ref<UiShopPackage>> cards;
};
