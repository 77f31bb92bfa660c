// Popup_HeroPass: a pass for each legendary hero that the player owns. Each battle with the hero is a point.
#pragma once

#include "core/widgets/ui_parts.h"
#include "lobby/passes/pass_popup.h"
#include "rules/units/unit_types.h"

class Popup_HeroPass final : public PassPopup
{
public:
    static void Describe(TypeBuilder<Popup_HeroPass>& type);

    void OnShown() override; // with a hero who has something to claim, if there is one
    void ShowExample() override;

    void OnClick_BuyDark();

private:
    PassKind Kind() const override;
    int Score() const override;
    int Grade(int place) const override;
    void UpdateUi() override;
    void ShowChoice(bool isShown);
    void SelectHero(UnitType hero);

    Ref<RectTransform> panel, heroes;
    std::vector<Ref<UiSimple>> tabs;
    Ref<Image> imgHeroIcon;
    Ref<Label> tHeroName;
    UnitType selectedHero{}; // None while the player owns no legendary hero
};
