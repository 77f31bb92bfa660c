/*
 * Bt_Merge follows the unit cards by event and recounts on each change, while Bt_Recall runs its
 * own cooldown frame by frame. The recall starts in OnClick_Recall, which shows oTimer and sets
 * second; OnFrame counts down and hides oTimer again. That object's active state is the only sign
 * of cooling down, so hiding it elsewhere would free the button early.
 */
#include "hud/hud_buttons.h"

#include "battle/fighters/unit.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/widgets/parts.h"
#include "field/records/team.h"
#include "hud/popup_mix_new.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

#include <algorithm>
#include <cmath>

const AtStart hudButtons{[] { Types::Add<Bt_Merge, Bt_Option, Bt_Recall>(); }};

// ---- Bt_Merge

void Bt_Merge::Describe(TypeBuilder<Bt_Merge>& type)
{
    FIELDS(type, oImage, oTicker, tCount);
}

void Bt_Merge::OnCreated()
{
    oTicker->SetActive(false);
    tCount->text = Lan::Get("Str_Merge");
    EventManager::Add_Event(UEventType::MyUnitCardDataChanged, this, &Bt_Merge::UpdateUi);
}

void Bt_Merge::OnFirstFrame()
{
    oImage->SetActive(GameManager::tutoType() != TutoType::Tuto_1 && !GameManager::mode().isDuel);
}

void Bt_Merge::UpdateUi()
{
    const auto ready = std::ranges::count_if(UnitManager::e_units, [](UnitType type) {
        // A unit counts when its grade is Legend or higher and it can be mixed now; lower units
        // never light the ticker.
        return UnitHelper::GetUnitInGrade(type) >= UnitGrade::Legend && UnitManager::IsMixAble(type);
    });
    // The number appears from two on: one ready unit shows the plain text with the ticker, three
    // show the text with the count.
    tCount->text = ready < 2 ? Lan::Get("Str_Merge") : Format(Lan::Get("Str_Merge_Count"), ready);
    oTicker->SetActive(ready > 0);
    if (ready > 0 && !GameManager::mode().isDuel) // the first tutorial hides it until a merge is possible
        oImage->SetActive(true);
}

void Bt_Merge::OnClick_Merge_Preview()
{
    if (auto* recipes = PopUpManager::ShowPopUp<Popup_MixNew>())
        recipes->HideMixBtn();
}

// ---- Bt_Recall

void Bt_Recall::Describe(TypeBuilder<Bt_Recall>& type)
{
    FIELDS(type, oImage, oTimer, tSecond);
    OPERATIONS(type, OnClick_Recall);
}

void Bt_Recall::OnFirstFrame()
{
    const TutoType tutorial = GameManager::tutoType();
    oImage->SetActive(tutorial != TutoType::Tuto_1 && tutorial != TutoType::Tuto_2 && !GameManager::mode().isDuel);
}

void Bt_Recall::OnClick_Recall()
{
    constexpr float kCoolTime = 10;
    if (oTimer->ActiveSelf())
        return;
    if (!MapManager::battle()) {
        Toast("Warning_Recall_Placing");
        return;
    }
    const BattleEntity* hero = UnitManager::GetHero();
    if (!hero || hero->IsNeedToRevive()) { // not IsDead: some heroes fight on for a while after they fell
        Toast("Warning_Recall");
        return;
    }
    // Where units can be placed at any time they stay where they are, yet the cooldown, the sound
    // and the event follow as usual.
    const bool mayMove = GameManager::mode().placing != ModeRules::Placing::Anytime;
    const auto fighters = UnitManager::GetUnits(kPlayer);
    for (BattleEntity* fighter : fighters)
        if (auto* unit = dynamic_cast<Unit*>(fighter); unit && mayMove)
            unit->RecallToHero();
    // With nobody on the field no cooldown starts, so the player can press again at once; the
    // sound and the event still come.
    if (!fighters.empty()) {
        oTimer->SetActive(true);
        second = kCoolTime;
    }
    Sound_Manager::Play_Sound("FirstBattle_Horn");
    EventManager::Invoke_Event(UEventType::RecallBtnPressed);
}

void Bt_Recall::OnFrame()
{
    if (!oTimer->ActiveSelf())
        return;
    second -= Time::Delta();
    // Rounded to the nearest second and written only on a change: 9.7 shows "10s", 9.4 shows "9s"
    // and 0.4 shows "0s".
    if (const int shown = static_cast<int>(std::nearbyint(second)); shown != _shownSecond) {
        _shownSecond = shown;
        tSecond->text = Format("{0}s", shown);
    }
    // Hiding the timer also lets OnClick_Recall accept presses again.
    if (second <= 0)
        oTimer->SetActive(false);
}

// ---- Bt_Option

void Bt_Option::Describe(TypeBuilder<Bt_Option>& type)
{
    OPERATIONS(type, OnClick);
}

void Bt_Option::OnClick()
{
    PopUpManager::ShowPopUp(PopUpState::Popup_InGameOption);
}
