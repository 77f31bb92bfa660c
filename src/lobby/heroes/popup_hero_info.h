// Popup_HeroInfo: one hero: what he can do, how far his next level is, and the choice to play with him.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_parts.h"
#include "engine/time/task.h"
#include "engine/widgets/scroll_view.h"
#include "hud/unit_preview.h"
#include "lobby/units/level_up_effect.h"
#include "rules/save/hero_data.h"

class Popup_HeroInfo final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_HeroInfo>& type);

    void SetUnit(UnitType newUnitType, const HeroData::Hero* hero); // null: not owned
    void ShowExample() override;

    void OnClick_Next() { Browse(1); }
    void OnClick_Prev() { Browse(-1); }
    void OnClick_LvUp();
    void OnClick_Equip();

private:
    void SetHero(UnitType newUnitType);        // what doesn't depend on the player
    void UpdateUi(const HeroData::Hero* hero); // what depends on the hero's level
    void Browse(int step);
    Task<> LevelUp();

    UnitType unitType{};
    Ref<Label> tName, tExplain, tGrade, tHp, tAtt, tAspd, tSpeed, tCri, tCriDmg, tLevel, tExp, tGet;
    Ref<Image> imgExpFill;
    Ref<ScrollView> explainScroll;
    Ref<UnitPreview> preview;
    Ref<Object> oEquip, oEquipped, oLvUp, exp;
    Ref<LevelUpEffect> oLvUpEf;
    std::vector<Ref<UiSimple>> listAbilities;
    std::vector<Ref<Image>> l_life;
};
