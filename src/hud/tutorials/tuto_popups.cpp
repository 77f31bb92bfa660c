/*
 * Turns the pages of the comic and of the talks, and moves the pointer of the control hint. Comic
 * and talk keep one page active and hide themselves after the last. The hint closes when the
 * player does what it shows, by pad or by keys.
 */
#include "hud/tutorials/tuto_popups.h"

#include "core/events/event_manager.h"
#include "engine/input/first_look.h"
#include "engine/templates/type_builder.h"
#include "engine/time/time.h"
#include "hud/move_pad.h"

#include <algorithm>
#include <cmath>
#include <numbers>

const AtStart tutoPopups{[] { Types::Add<Popup_ComicTuto, Popup_Talk_Tuto, Popup_Tuto>(); }};

namespace {

void ShowOnly(const std::vector<Ref<Object>>& list, size_t shown)
{
    for (size_t i = 0; i < list.size(); ++i)
        list[i]->SetActive(i == shown);
}

} // namespace

// ---- Popup_ComicTuto

void Popup_ComicTuto::Describe(TypeBuilder<Popup_ComicTuto>& type)
{
    FIELDS(type, l_comics);
    OPERATIONS(type, OnClick_Next);
}

void Popup_ComicTuto::OnShown()
{
    ShowOnly(l_comics, 0);
}

void Popup_ComicTuto::OnClick_Next()
{
    // The page is not stored but found as the active object. With three comics and the last one
    // active, `next` is 3 and the popup closes.
    const auto page = std::ranges::find_if(l_comics, [](const Ref<Object>& comic) { return comic->ActiveSelf(); });
    if (page == l_comics.end())
        return;
    const auto next = static_cast<size_t>(page - l_comics.begin()) + 1;
    if (next == l_comics.size())
        HideUI();
    else {
        ShowOnly(l_comics, next);
        FirstLook::Begin(*object, FirstLook::kToRead);
    }
}

// ---- Popup_Tuto

void Popup_Tuto::Describe(TypeBuilder<Popup_Tuto>& type)
{
    FIELDS(type, trTutoMove, oMovePad, oUnitBatch, speed, size);
}

Popup_Tuto* Popup_Tuto::SetState(InGameTutoType type)
{
    _tutoType = type;
    oMovePad->SetActive(type == InGameTutoType::MovePad);
    oUnitBatch->SetActive(type == InGameTutoType::UnitBatch);
    return this;
}

void Popup_Tuto::OnEnabled()
{
    EventManager::Listen(UEventType::PadBeginDrag, this, &Popup_Tuto::PadBeginDrag);
}

void Popup_Tuto::PadBeginDrag()
{
    if (_tutoType == InGameTutoType::MovePad)
        HideUI();
}

void Popup_Tuto::OnFrame()
{
    // Real time keeps the pointer moving while the battle stands still. Wrapping at a full turn
    // keeps the number small without a jump, as sine and cosine repeat there.
    timeCounter = std::fmod(timeCounter + Time::RealDelta() * speed, 2 * std::numbers::pi_v<float>);
    const float x = std::sin(timeCounter);
    // With a size of 100, an angle of 0 gives the middle, a quarter turn (100, 0) and half a turn
    // the middle again, from where the other loop begins.
    trTutoMove->SetLocalPosition(Vec2{x, x * std::cos(timeCounter)} * size);
    if (_tutoType == InGameTutoType::MovePad && MovePad::KeysWay() != Vec2{}) // the pad ignores keys while time stands
        HideUI();
}

// ---- Popup_Talk_Tuto

void Popup_Talk_Tuto::Describe(TypeBuilder<Popup_Talk_Tuto>& type)
{
    FIELDS(type, l_talks);
    OPERATIONS(type, OnClick_Next);
}

void Popup_Talk_Tuto::OnShown()
{
    SetTalk(0);
}

Popup_Talk_Tuto* Popup_Talk_Tuto::SetTalk(int newIdx)
{
    // Must be a valid index into `l_talks`, as ShowPage reads it with `at`. Each talk starts at
    // its first page.
    idx = newIdx;
    current = 0;
    ShowOnly(l_talks, static_cast<size_t>(idx));
    ShowPage();
    return this;
}

void Popup_Talk_Tuto::ShowPage()
{
    const std::vector<Object*>& pages = l_talks.at(static_cast<size_t>(idx))->Children();
    for (size_t i = 0; i < pages.size(); ++i)
        pages[i]->SetActive(static_cast<int>(i) == current);
    FirstLook::LookOnly(*object); // it opens while he fights
}

void Popup_Talk_Tuto::OnClick_Next()
{
    // In a talk of two pages the first click shows page 1, and the second reaches 2 and closes.
    ++current;
    if (current >= static_cast<int>(l_talks.at(static_cast<size_t>(idx))->Children().size()))
        HideUI();
    else
        ShowPage();
}
