#include "core/scenes/scene_parent.h"

#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "engine/device/screen.h"
#include "engine/input/first_look.h"
#include "engine/input/input.h"
#include "engine/objects/world.h"
#include "engine/time/loop.h"
#include "rules/text/lan.h"

namespace {

Ref<SceneParent> askedIn; // the scene whose question is open

// The second X closes whatever became of the question: it may be waiting behind another one.
bool AsksBeforeClosing()
{
    SceneParent* scene = World::SceneRoot().GetBelow<SceneParent>();
    if (!scene || !scene->IsAtStake())
        return false;
    if (askedIn == scene)
        return FirstLook::IsLookOnly(*PopUpManager::GetPopup(PopUpState::Popup_Common)->object);
    scene->AskToLeave(Loop::Quit);
    FirstLook::LookOnly(*PopUpManager::GetPopup(PopUpState::Popup_Common)->object); // he may click the X twice
    return true;
}

const AtStart closing{[] { Screen::asksBeforeClosing = AsksBeforeClosing; }};

} // namespace

void SceneParent::EscPopup()
{
    AskToLeave(Loop::Quit);
}

std::string SceneParent::LeaveQuestion() const
{
    return Lan::Get("Str_ExitConfirm");
}

void SceneParent::AskToLeave(std::function<void()> leave)
{
    askedIn = this;
    PopUpManager::ShowPopUp<Popup_Common>()
        ->SetText(LeaveQuestion())
        ->SetCallBack_Common(std::move(leave))
        ->AddCallBack([] { askedIn = {}; });
}

void SceneParent::OnFrame()
{
    if (!Keys::WentDown(Key::Escape) || PopUpManager::ClosePopUp())
        return;
    UiButton::Play_Sound(Sound_UI::Close);
    EscPopup();
}
