/*
 * Lets the player take one offered buff at a time. Showing the popup fetches the current choice
 * from BuffManager, and AddBuff resets the state, refreshes the surroundings and fills the rows
 * with the given offers or freshly drawn ones. The rows report back through the callbacks set in
 * BindRow: a selection or a sent buff first has to pass Choose, whose flag isTaken lets a single
 * one through per choice. OnEnd then either loads the next waiting choice into the same popup or
 * hides it. A timer for two players and the automatic pick both end in SelectRand, which takes the
 * same path as a press.
 */
#include "hud/popup_buff.h"

#include "battle/buffs/buff_manager.h"
#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/sound/sound_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/input/first_look.h"
#include "engine/lists.h"
#include "hud/hud_buttons.h"
#include "modes/kelmir/two_players/ui_multi_player2_unit.h"
#include "rules/maps/map_helper.h"
#include "rules/pick.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

const AtStart popupBuff{[] { Types::Add<Popup_Buff>(); }};

namespace {

constexpr int kOffers = 3;
constexpr float kMoment = 0.5f;   // seconds until a new choice takes presses, or is made by itself
constexpr float kTimeForTwo = 15; // seconds for each choice of a match

// Units that may be offered: the lines of the equipped ones, and the strong ones that the player owns.
std::vector<UnitType> Candidates()
{
    // The two sources can overlap, so a strong unit that is already equipped isn't added twice.
    // The grade must lie above Unique; Unique itself doesn't count.
    std::vector<UnitType> units = UnitManager::GetAllEquippedNormalMergeUnits();
    for (const UnitType type : UnitManager::e_units)
        if (UnitHelper::GetUnitInGrade(type) > UnitGrade::Unique && !Contains(units, type))
            units.push_back(type);
    return units;
}

} // namespace

void Popup_Buff::Describe(TypeBuilder<Popup_Buff>& type)
{
    FIELDS(type, listElements, listPers, tReason, tTimer, oBlock, oWaveBuff, oPers, oMixBtn, canvasGroup,
           uiMultiPlayer2Unit);
    OPERATIONS(type, OnClick_Merge_Preview, OnPointerDown_Eye, OnPointerUp_Eye, OnPointerUp_Field);
}

void Popup_Buff::BindRow(UiBuffElement& row)
{
    // The callbacks keep a bare pointer to this popup, so a row must not call them once the popup
    // is gone.
    row.Bind({.onClicked = [this](UiBuffElement& clicked) { OnSelectBuff(clicked); },
              .onSend = [this](UiBuffElement& sent) { OnSendBuff(sent); },
              .onReroll = [this](UiBuffElement& old) { ReRoll(old); },
              .onEnd = [this] { OnEnd(); }});
}

void Popup_Buff::OnPointerDown_Eye()
{
    // Read before ShowOffers sets alpha to 0; afterwards it would be true on each press.
    wasSeeThrough = canvasGroup->alpha == 0;
    eyeHeld = 0;
    ShowOffers(false);
}

void Popup_Buff::OnPointerUp_Eye()
{
    constexpr float kTap = 0.3f; // seconds
    const bool isTap = eyeHeld < kTap;
    // Held for 0.5 s, the offers return on release. A tap of 0.2 s toggles them: they stay hidden
    // if they were visible before the press, and come back if they were hidden.
    ShowOffers(!isTap || wasSeeThrough);
}

void Popup_Buff::OnPointerUp_Field()
{
    if (canvasGroup->hits) // he has only missed them, or was too early
        return;
    FirstLook::Begin(*canvasGroup->object, FirstLook::kToRead);
    ShowOffers(true);
}

void Popup_Buff::ShowOffers(bool show)
{
    canvasGroup->alpha = show ? 1 : 0;
    canvasGroup->hits = show; // hidden offers can't be taken
}

void Popup_Buff::OnShown()
{
    oMixBtn->SetActive(GameManager::tutoType() != TutoType::Tuto_1);
    Sound_Manager::Play_Sound("Popup_BuffSelect");
    ShowChoice();
}

void Popup_Buff::OnClick_Merge_Preview()
{
    Bt_Merge::OnClick_Merge_Preview();
}

// ---- Filling

void Popup_Buff::ShowChoice()
{
    // Without an open choice the popup keeps what it shows.
    if (const auto* choice = BuffManager::GetChoice())
        AddBuff(choice->reason, choice->rands, choice->isWave);
}

Popup_Buff& Popup_Buff::AddBuff(const std::string& reason, const std::vector<Buff_Select>& rands, bool newIsWave)
{
    isWave = newIsWave;
    isTaken = false;
    tReason->text = reason;
    oWaveBuff->SetActive(isWave);
    // Must come after isWave is set, as the chances depend on it, and before the branch below,
    // which may hide oPers again.
    UpdateUi();
    if (rands.empty())
        ReRoll();
    else {
        SetBuff(rands);
        oPers->SetActive(false); // these are the chances of mercenaries, and a prize isn't one
    }
    // Needs both the option and the pack, the same pair that the option popup tests for its mark.
    if (LocalSaving::GetOption().autoBuff && GameManager::outData()._autoPack)
        autoPick = After(this, kMoment, Clock::Real, [this] { SelectRand(); });
    return *this;
}

void Popup_Buff::UpdateUi()
{
    oBlock->SetActive(true);
    // isTaken is read when the timer fires, not now. The automatic pick is due after the same half
    // second, and in either order the block ends up active once a choice is taken.
    unblock = After(this, kMoment, Clock::Real, [this] { oBlock->SetActive(isTaken); });
    ShowOffers(true);
    oPers->SetActive(!BuffManager::isStartBuffType());
    const std::vector<UnitType> candidates = Candidates();
    // The index is used as the grade, so the labels must stand in the order of UnitGrade.
    for (size_t i = 0; i < listPers.size(); ++i) {
        const auto grade = static_cast<UnitGrade>(i);
        listPers[i]->text = Format("<size=75%>{0}</size>\n{1:0.#}%", UnitHelper::GetUnitInGradeName(grade),
                                   BuffManager::GetUnitChance(candidates, isWave, grade));
    }
    // Set in solo battles too, but it runs down only while the label's object is active.
    timer = kTimeForTwo;
    const bool hasPartner = GameManager::mode().isForTwo;
    tTimer->object->SetActive(hasPartner);
    uiMultiPlayer2Unit->object->SetActive(hasPartner);
    if (hasPartner)
        uiMultiPlayer2Unit->Show();
}

void Popup_Buff::ReRoll()
{
    const std::vector<Buff_Select> offers = BuffManager::GetRandBuff(Candidates(), kOffers, isWave);
    SetBuff(offers);
    if (offers.empty())
        HideUI();
}

void Popup_Buff::ReRoll(UiBuffElement& row)
{
    // Holds the buffs of all rows, the one to be replaced included, for the draw to take into
    // account. If nothing comes back, the row keeps its old offer.
    std::vector<Buff_Select> shown;
    for (const Ref<UiBuffElement>& element : listElements)
        shown.push_back(element->GetBuff());
    const auto offers = BuffManager::GetRandBuff(Candidates(), 1, isWave, shown);
    if (!offers.empty())
        row.SetUi(offers.front());
}

void Popup_Buff::SetBuff(const std::vector<Buff_Select>& buffs)
{
    ShowRows(listElements, buffs, [this](UiBuffElement& row, const Buff_Select& buff) {
        BindRow(row);
        row.SetUi(buff);
        row.ShowButtons();
    });
}

// ---- Choosing

bool Popup_Buff::Choose()
{
    // The exchange gives the old value and sets true: the first call gets false and goes on, a
    // second one gets true and is turned away until AddBuff clears the flag.
    if (std::exchange(isTaken, true))
        return false;
    oBlock->SetActive(true);
    return true;
}

void Popup_Buff::OnSelectBuff(UiBuffElement& row)
{
    if (!Choose())
        return;
    Sound_Manager::Play_Sound("Buff_Select");
    for (const Ref<UiBuffElement>& element : listElements)
        element->SetSelect(element == &row);
    // Doesn't move on to the next choice by itself; that is left to the row's onEnd callback.
    EventManager::Invoke_Event(UEventType::BuffAdded, row.GetBuff());
}

void Popup_Buff::OnSendBuff(UiBuffElement& row)
{
    if (!Choose())
        return;
    const Buff_Select sent = row.GetBuff(); // the row is about to show the next offer
    // With another choice waiting, this runs through AddBuff, so isTaken is false again and the
    // rows are refilled before the event goes out.
    OnEnd();
    EventManager::Invoke_Event(UEventType::BuffSend, sent);
}

void Popup_Buff::OnEnd()
{
    if (BuffManager::CheckLeft())
        ShowChoice();
    else
        HideUI();
}

// Of prizes, which are gear, the one of the best grade.
void Popup_Buff::SelectRand()
{
    // Inactive rows hold no current offer and must not be picked.
    std::vector<UiBuffElement*> shown;
    for (const Ref<UiBuffElement>& row : listElements)
        if (row->object->ActiveSelf())
            shown.push_back(row);
    if (shown.empty())
        return;
    const auto* choice = BuffManager::GetChoice();
    // A choice that came with its own offers is a prize; one whose offers were drawn here has none
    // stored.
    const bool isPrize = choice && !choice->rands.empty();
    const auto grade = [](const UiBuffElement* row) { return row->GetBuff().etc2; };
    // Of equal grades the first row wins: with 2, 4, 4 it is the second row. If the player has
    // chosen already, Choose drops this call.
    OnSelectBuff(isPrize ? **std::ranges::max_element(shown, {}, grade) : *PickOne(shown));
}

void Popup_Buff::OnFrame()
{
    // Counts on even when the eye isn't held, which does no harm, since pressing it starts from 0.
    eyeHeld += Time::RealDelta();
    if (!tTimer->object->ActiveSelf() || timer <= 0)
        return;
    // Stops at exactly 0, so the text never goes negative. The frame that gets there selects, and
    // later ones return above: chance chooses once per countdown.
    timer = std::max(timer - Time::RealDelta(), 0.0f);
    const int seconds = static_cast<int>(timer);
    tTimer->text = Format("{0:00}:{1:00}", seconds / 60, seconds % 60);
    if (timer <= 0)
        SelectRand();
}

void Popup_Buff::ShowExample()
{
    AddBuff(Lan::Get("Buff_HeroLvUp"), {}, false);
}

void Popup_Buff::OnPaused(bool paused)
{
    if (!paused && PopUpManager::GetFrontPopup() == this) // a question stays in front
        PopUpManager::ShowPopUp(PopUpState::Popup_InGameOption);
}
