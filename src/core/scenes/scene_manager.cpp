/*
 * Carries out a change of scenes in two steps: Init settles what the old scene leaves behind, then
 * the target loads at once or, for the lobby, after a coroutine has fetched configuration and
 * charts. Two variables guard this: isChanging refuses a change asked for from inside Init, and
 * changes lets a waiting EnterLobby notice that a later change has overtaken it.
 */
#include "core/scenes/scene_manager.h"

#include "core/config/remote_config.h"
#include "core/config/server_chart_loader.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/shop/shop_helper.h"
#include "engine/device/log.h"
#include "engine/objects/world.h"

#include <optional>

namespace {

bool isChanging = false;
int changes = 0;

// Bound to a scope, so the flag also falls when a subscriber throws out of Init.
struct Changing
{
    Changing() { isChanging = true; }
    ~Changing() { isChanging = false; }
};

Task<> EnterLobby()
{
    // Taken before the first wait. If it is 4 here and the player goes to the title during the
    // download, changes is 5 afterwards and the lobby isn't loaded over the title.
    const int own = changes;
    std::optional<NetworkWait> cover; // a battle that is over answers nobody, nor does a lobby with old prices
    if (Scene::Current() == SceneManager::GetSceneName(eSceneType::InGame) ||
        Scene::Current() == SceneManager::GetSceneName(eSceneType::Lobby))
        cover.emplace();
    const bool isConfigured = co_await RemoteConfig::Download();
    if (isConfigured)
        co_await ServerChartLoader::LoadServerCharts();
    cover.reset();
    if (own != changes) // another change of scenes has begun meanwhile, as back to the title
        co_return;
    if (isConfigured) {
        Scene::Load(SceneManager::GetSceneName(eSceneType::Lobby));
        co_return;
    }
    // The old scene has lost its subscriptions and can't go on.
    const std::function<void()> tryAgain = [] { SceneManager::ChangeScene_Sync(eSceneType::Lobby); };
    const std::function<void()> toTitle = [] { SceneManager::ChangeScene_Sync(eSceneType::Title); };
    ShopHelper::NetworkError(tryAgain, toTitle, {}, RemoteConfig::LastError())->MustAnswer();
}

} // namespace

bool SceneManager::Init(eSceneType target)
{
    if (isChanging) {
        Log::Warning("No way to {} from inside a change of scenes", GetSceneName(target));
        return false;
    }
    const Changing changing;
    ++changes;
    // Set before anybody is told, so a subscriber that asks Current() already gets the target.
    current = target;
    Time::SetSpeed(1);
    // Must come before Initialize, which drops the subscriptions: the old scene's listeners hear
    // of the change as their last event.
    EventManager::Invoke_Event(UEventType::SceneChanged, target);
    EventManager::Initialize();
    Leaving.Raise();
    return true;
}

void SceneManager::ChangeScene_Sync(eSceneType target)
{
    if (!Init(target))
        return;
    if (target == eSceneType::Lobby && insteadOfLobby)
        insteadOfLobby();
    else if (target == eSceneType::Lobby)
        EnterLobby();
    else
        Scene::Load(GetSceneName(target));
}

std::string SceneManager::GetSceneName(eSceneType scene)
{
    switch (scene) {
    case eSceneType::Title:
        return "01.Title";
    case eSceneType::Loading:
        return "02.Loading";
    case eSceneType::Lobby:
        return "03.Lobby";
    case eSceneType::InGame:
        return "10.MainGame";
    case eSceneType::Loading_PvP:
        return "05.Loading_PvP";
    case eSceneType::None:
        break;
    }
    return "None";
}
