#include "core/scenes/scene_parent.h"

#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "engine/input/input.h"
#include "engine/time/loop.h"
#include "rules/text/lan.h"

void SceneParent::EscPopup()
{
    Popup_Common::Ask(Lan::Get("Str_ExitConfirm"), Loop::Quit);
}

void SceneParent::OnFrame()
{
    if (!Keys::WentDown(Key::Escape) || PopUpManager::ClosePopUp())
        return;
    UiButton::Play_Sound(Sound_UI::Close);
    EscPopup();
}
