// LoadingScene: the way into every battle that one player fights. It makes the battle's loadout from the save and the
// presets of this device, and asks the service for leave to begin.
//
//     LoadingScene::SetMapId(map, 0);
//     SceneManager::ChangeScene_Sync(eSceneType::Loading);
#pragma once

#include "core/scenes/scene_parent.h"
#include "engine/time/task.h"
#include "field/records/out_game_data.h"
#include "session/api/api.h"

class Popup_Common;

class LoadingScene final : public SceneParent
{
public:
    static void SetMapId(int mapId, int mapLevel); // of the next battles, until it is set again
    static int MapId() { return _mapId; }

    // Fills in what the player brings besides his fighters; the loadout already names its map.
    static void Setting(OutGameData& data, DateTime serverTime);

    // Asks the service for leave to begin a battle, or finds out that it has given it already.
    static Task<ApiCallBack> GameStart(int mapId);
    static Popup_Common* ShowStartError(const std::string& errorName); // tells why the service refused

    // The service refuses a preset that holds what the player doesn't own, or twice the same; it names the place.
    static std::string GetGameStartErrorMessage(std::string_view errorName);
    static std::string FormatGameStartError(std::string_view errorName); // for the support

    void OnFirstFrame() override { Run(Begin(), Alive); }

private:
    Task<> Begin();
    static Task<std::string> Prepare(); // makes the loadout; what went wrong, or ""
    Task<> Enter();

    static inline int _mapId = 0, _mapLevel = 0;
};
