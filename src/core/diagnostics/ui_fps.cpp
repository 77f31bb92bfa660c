/*
 * Counts frames against real time and shows the rate twice a second, and opens the cheat panel
 * that belongs to the current scene. The space key takes the same path as a tap.
 */
#include "core/diagnostics/ui_fps.h"

#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/scenes/scene_manager.h"
#include "engine/device/application.h"
#include "engine/input/input.h"
#include "engine/text/label.h"

const AtStart uiFps{[] { Types::Add<UiFPS>(); }};

void UiFPS::Describe(TypeBuilder<UiFPS>& type)
{
    FIELDS(type, text);
    OPERATIONS(type, OnClick_FPS);
}

void UiFPS::OnCreated()
{
    // Outside test builds the whole object goes, and the key with it.
    if (!Application::isTest)
        Destroy(object);
}

void UiFPS::OnFrame()
{
    constexpr double kPeriod = 0.5; // seconds between two readings
    ++frames;
    if (const double passed = Time::RealNow() - since; passed >= kPeriod) {
        // Divided by the time that really passed: 33 frames in 0.55 seconds show 60.
        text->text = std::to_string(std::lround(frames / passed));
        frames = 0;
        since = Time::RealNow();
    }
    if (Keys::WentDown(Key::Space))
        OnClick_FPS();
}

void UiFPS::OnClick_FPS()
{
    const eSceneType scene = SceneManager::Current();
    if (scene != eSceneType::Lobby && scene != eSceneType::InGame)
        return;
    const PopUpState panel = scene == eSceneType::Lobby ? PopUpState::Popup_CheatOutGame : PopUpState::Popup_Cheat;
    // Repeated taps don't stack the panel.
    if (!PopUpManager::IsPopupShowing(panel))
        PopUpManager::ShowPopUp(panel);
}
