// A player who is signed in to the real service and uses the lobby's popups with his finger.
#pragma once

#include "core/core.h"
#include "core/player_files.h"
#include "core/popups/popup_manager.h"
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
    ~LobbyPlayer() override
    {
        service.reset();
        CloudManager::ClearSession();
        Orvane::User.reset();
        Orvane::Account.reset();
        Loop::Reset();
        std::filesystem::remove_all(folder);
    }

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
    static void WaitFor(const std::function<bool()>& condition)
    {
        // By the clock on the wall, since the service needs its time while the game's runs ahead.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!condition() && std::chrono::steady_clock::now() < end) {
            Loop::Step();
            std::this_thread::sleep_for(std::chrono::microseconds(300));
        }
        EXPECT_TRUE(condition());
    }
    static void WaitForAnswer()
    {
        Loop::Step();
        WaitFor([] { return !PopUpManager::IsPopupShowing(PopUpState::Popup_Network); });
    }

    // At the title, by one of its buttons unless he is known. Then all is ready for the game, and the scene is an empty
    // one.
    static void SignIn(std::string_view button = "btGuest")
    {
        if (Scene::Current() != SceneManager::GetSceneName(eSceneType::Title))
            SceneManager::ChangeScene_Sync(eSceneType::Title);
        const auto isShown = [](std::string_view name) {
            const Object* object = World::SceneRoot().FindBelow(name);
            return object && object->ActiveInHierarchy();
        };
        WaitFor([&] { return isShown(button) || isShown("oStart"); });
        if (isShown(button)) {
            Tap(*World::SceneRoot().FindBelow(button));
            if (button == "btGuest")
                Agree();
        }
        WaitFor([&] { return isShown("oStart"); });
        WaitFor([] { return ServerData::Current().updateCount > 1; }); // the first sign-in is counted in the background
        SceneManager::PrepareExternalSceneTransition(eSceneType::None);
        Templates::Define("Nowhere", "<Object/>");
        Scene::Load("Nowhere");
        Loop::Step();
    }

    // Gives the player what his case needs, behind the service's back.
    template <class Edit>
    void Change(Edit edit)
    {
        edit(ServerData::Current());
        Database(folder / "service.db")
            .Do("UPDATE save SET data = ? WHERE user = ?", Json::Write(ServerData::Current()), Orvane::Account->UserId);
    }

    // Signs in as a player who has learned the game and for whom all pages are open, and who owns what `edit` gives
    // him.
    template <class Edit>
    void EnterLobby(Edit edit, std::string_view button = "btGuest")
    {
        SignIn(button);
        Change([&](ServerData& save) {
            save.QuestData.p = 30;
            edit(save);
            for (const int lesson : MapHelper::GetTutorialMapIds()) {
                MapData::Map& won = save.MapData.l_maps.emplace_back();
                won.id = lesson;
                won.w = 1;
            }
        });
        SceneManager::ChangeScene_Sync(eSceneType::Lobby);
        WaitFor([] { return PageManager::instance && PageManager::Current() != PageType::Max; });
        WaitFor(Popup_Notice::HasSeenCurrentUpdate); // it greets him last, after the service was asked for other news
        for (int i = 0; i < 60; ++i)
            Loop::Step();
        PopUpManager::HideAll();
    }

    static Object& Open(PopUpState popup)
    {
        Object& shown = *PopUpManager::ShowPopUp(popup)->object;
        for (int i = 0; i < 20; ++i)
            Loop::Step();
        return shown;
    }
    static bool IsOpen(PopUpState popup) { return PopUpManager::IsPopupShowing(popup); }
    // Waits for what he has got, and taps it away: this one only, as the next popup may follow at once.
    static void CloseReward()
    {
        constexpr PopUpState kReward = PopUpState::Popup_AcquiredItem;
        WaitFor([] { return IsOpen(kReward); });
        for (int tap = 0; tap < 10 && IsOpen(kReward); ++tap) {
            Player::Click({540, 200});
            for (int frame = 0; frame < 60 && IsOpen(kReward); ++frame)
                Loop::Step();
        }
    }
    static bool IsShown(PopUpState popup, std::string_view name) { return In(popup, name).ActiveInHierarchy(); }
    static Object& In(PopUpState popup, std::string_view name)
    {
        Object* found = PopUpManager::GetPopup(popup)->object->FindBelow(name);
        if (!found)
            throw std::runtime_error("no object " + std::string(name));
        return *found;
    }
    static void Tap(const Object& object)
    {
        Player::Click(object.Get<RectTransform>()->WorldBounds().Center());
        for (int i = 0; i < 20; ++i) // until what it opened stands still
            Loop::Step();
    }
    static void Tap(PopUpState popup, std::string_view name) { Tap(In(popup, name)); }
    static void Agree() { Tap(PopUpState::Popup_Common, "btYes"); }
    static bool IsMissing(const Reward& good) // was refused, and told why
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
