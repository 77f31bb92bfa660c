// Popup_UnitInfo: what there is to know about one fighter: a kind at the player's level, or one on the field as it is
// now, with what its level gives and what came on top.
#pragma once

#include "core/popups/ui_popup.h"
#include "engine/text/label.h"
#include "hud/unit_preview.h"
#include "hud/unit_relations.h"

class BattleEntity;
class Hero;
class Unit;

class Popup_UnitInfo final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_UnitInfo>& type);

    void SetUnit(UnitType unitType, bool fromCard); // from a card of the tray
    void SetUnit(Unit& unit);
    void SetHero(Hero& hero);

    void ShowExample() override;
    void OnClick_Consume(); // the hero who eats units gets one of these cards

private:
    void SetBasicInfo(UnitType unitType);
    void OfferMeal(UnitType unitType);
    struct Base // what its level gives, for a hero with his weapon
    {
        float hp, att, attackSeconds;
    };
    void ShowFighter(const BattleEntity& fighter, const Base& base);

    Ref<Label> tName, tExplain, tGrade, tHp, tAtt, tAspd, tSpeed, tCri, tCriDmg;
    Ref<UnitPreview> preview;
    Ref<UnitRelations> relations;
    Ref<Object> oConsumeBtn;
    UnitType _consumeUnitType{}; // None while it can't be eaten
};
