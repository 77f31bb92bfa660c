// A player who is signed in to the real service and uses the lobby's popups with his finger.
#pragma once

#include "core/core.h"
#include "core/player_files.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/scenes/scene_manager.h"
#include "engine/json/json.h"
#include "engine/objects/world.h"
#include "engine/player.h"
#include "engine/storage/database.h"
#include "engine/templates/template.h"
#include "engine/widgets/rect_transform.h"
#include "lobby/frame/page_manager.h"
#include "lobby/options/popup_notice.h"
#include "rules/maps/map_helper.h"
#include "rules/save/counter_types.h"
#include "rules/shop/reward.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/account/sign_in.h"
#include "session/backend/orvane_config.h"
#include "session/clock/server_manager.h"
#include "session/cloud/cloud_manager.h"
#include "session/local_service.h"
#include "session/user/user.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <thread>

class LobbyPlayer : public testing::Test
{
protected:
    LobbyPlayer() { OrvaneConfig::Instance().ServerDomainLocal = service->Address(); }
    ~LobbyPlayer() override;

    template <class T>
    static T Wait(Task<T> task)
    {
        std::optional<T> result;
        const auto take = [](Task<T> from, std::optional<T>* to) -> Task<> { *to = co_await from; };
        const Task<> taking = take(task, &result);
        while (!taking.IsDone())
            Loop::Step();
        return result.value_or(T());
    }
    static void WaitFor(const std::function<bool()>& condition);
    static void WaitForAnswer();

    // Signs in as the title does, with one of its buttons unless the player is known already. Leaves an empty scene,
    // with all that the game needs.
    static void SignIn(std::string_view button = "btGuest");

    // Changes the player's save as a test needs it, here and in the service's file.
    void Change(const std::function<void(ServerData&)>& edit);

    // Signs in as a player who has learned the game and for whom all pages are open, and who owns what `edit` gives
    // him.
    void EnterLobby(const std::function<void(ServerData&)>& edit, std::string_view button = "btGuest");

    static Object& Open(PopUpState popup);
    static bool IsOpen(PopUpState popup) { return PopUpManager::IsPopupShowing(popup); }
    // Waits for the popup of rewards, and taps it away: this one only, as the next popup may follow at once.
    static void CloseReward();
    static bool IsShown(PopUpState popup, std::string_view name) { return In(popup, name).ActiveInHierarchy(); }
    static Object& In(PopUpState popup, std::string_view name);
    static void Tap(const Object& object);
    static void Tap(PopUpState popup, std::string_view name) { Tap(In(popup, name)); }
    static void Agree();                      // says yes to the open question, also when that has just come up
    static bool IsMissing(const Reward& good) // whether he was told that he has too little of it
    {
        return Toast().starts_with(Format(Lan::Get("Str_NotEnough"), good.GetName()));
    }
    static std::string Toast() { return ToastManager::instance().object->GetBelow<Label>()->text; }

    static bool IsAtTitle() { return SceneManager::Current() == eSceneType::Title; }

    PlayerFiles files;
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("lobby-test-" + std::to_string(getpid()));
    std::unique_ptr<LocalService> service = std::make_unique<LocalService>(folder);
};
