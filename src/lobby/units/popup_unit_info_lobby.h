// Popup_UnitInfoLobby: one unit of the player's collection: what it can do, how far its next level is, and the way into
// the deck. Units of a merge line are read about here too; levels and deck belong to the first of the line.
#pragma once

#include "core/popups/ui_popup.h"
#include "engine/time/task.h"
#include "hud/unit_preview.h"
#include "hud/unit_relations.h"
#include "lobby/units/level_up_effect.h"
#include "rules/save/unit_data.h"

class Popup_UnitInfoLobby final : public UIPopUp
{
public:
    std::function<void(UnitType)> onClickEquip; // set by the deck's page, which asks for the place

    static void Describe(TypeBuilder<Popup_UnitInfoLobby>& type);

    void SetUnit(UnitType newUnitType, const UnitData::Unit* unit); // null: not owned
    void ShowExample() override;

    void OnClick_Next() { Browse(1); }
    void OnClick_Prev() { Browse(-1); }
    void OnClick_Equip();
    void OnClick_LvUp();

private:
    void UpdateUi(const UnitData::Unit* unit);
    void ShowGradeUnit(UnitType shown);
    void Browse(int step);
    Task<> LevelUp();

    UnitType unitType{};
    UnitType now{}; // the shown member of its merge line
    Ref<Label> tName, tExplain, tGrade, tHp, tAtt, tAspd, tSpeed, tEquipped, tLevel, tExp, tGet;
    Ref<Image> imgExpFill;
    Ref<UnitPreview> preview;
    Ref<UnitRelations> relations;
    Ref<Object> oBtnNext, oBtnPrev, oBtnEquip, oLvUp, exp;
    Ref<Object> oCanEquip; // what the lesson points at
    Ref<Label> tMerged;    // tells, in place of the way into the deck, how he gets this unit
    Ref<LevelUpEffect> oLvUpEf;
    std::vector<Ref<UiSimple>> listAbilities;
};
