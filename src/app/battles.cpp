#include "app/battles.h"

#include "battle/roster/unit_manager.h"
#include "battle/session/game_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/ads/app_lovin.h"
#include "core/config/remote_config.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_manager.h"
#include "core/scenes/scene_manager.h"
#include "engine/assets/text_asset.h"
#include "engine/objects/world.h"
#include "engine/time/loop.h"
#include "engine/time/timer.h"
#include "rules/maps/map_helper.h"

#include <fmt/format.h>

#include <ctime>
#include <iostream>

namespace {

// What happened, taken when the battle ends: the scene's counts go with it.
struct Battle
{
    int map = 0;
    uint32_t seed = 0;
    std::string result; // empty while it goes on
    double seconds = 0;
    int waves = 0;
    int kills = 0;

    void Note(const std::string& endResult)
    {
        result = endResult;
        seconds = Time::SceneTime();
        waves = WaveManager::GetWave();
        if (const UnitManager* units = UnitManager::instance)
            kills = units->monKillCnt;
    }
};
Battle battle;
bool playsAlone = false;

std::string_view Name(EndResult result)
{
    constexpr std::string_view kNames[] = {"Win",          "Defeat",        "DefeatByBossTimer",
                                           "MonNumExceed", "AllyAllDead",   "UserExit",
                                           "HeroDead",     "DefeatByOther", "DefeatByOtherPlayerExit"};
    return kNames[static_cast<size_t>(result)];
}

void Begin()
{
    GameManager::SetOutData({});
    OutGameData& loadout = GameManager::outData();
    loadout.mapId = battle.map;
    loadout._autoPack = playsAlone; // offers are taken by themselves
    loadout.Check();
    SceneManager::ChangeScene_Sync(eSceneType::InGame);
}

struct ResultWatcher
{
    void OnGameStateChanged(const EventArgs& args)
    {
        battle.Note(std::string(Name(args.Get<EndResult>(0))));
        if (playsAlone) // when the result has had time to appear
            After(&World::PersistentRoot(), 1, Clock::Real, Loop::Quit);
    }
};
ResultWatcher watcher;

Task<RemoteConfig::Reply> ShippedConfiguration()
{
    co_return RemoteConfig::Reply{200, ReadTextAsset("texts/RemoteConfig.json").value_or("")};
}

} // namespace

void StartBattles(const BattleSetting& setting)
{
    battle.map = setting.map;
    battle.seed = setting.seed;
    playsAlone = setting.withoutPlayer;
    if (!MapHelper::FindData(battle.map))
        throw std::runtime_error("there is no map " + std::to_string(battle.map));

    UserOption& option = LocalSaving::GetOption(); // not saved: the player's own choice stays
    option = setting.option;
    if (playsAlone) {
        option.heroSelf = false;
        option.autoBuff = true;
    }
    RemoteConfig::SetSource(ShippedConfiguration);
    AppLovin::instance().Init();
    Scene::Loaded.Add([](const std::string& scene) {
        if (scene == SceneManager::GetSceneName(eSceneType::Lobby)) {
            Begin();
            return;
        }
        // Each change of scenes empties the bus.
        EventManager::Add_Event(UEventType::GameStateChanged, &watcher, &ResultWatcher::OnGameStateChanged);
        if (playsAlone)
            GameManager::Indata()._revive_left = 0; // nobody would answer the offer
    });
    Begin();
}

void OpenPopup(PopUpState state)
{
    constexpr int kBattle = 600, kOpening = 20; // frames
    for (int i = 0; i < kBattle; ++i)
        Loop::Step();
    LocalSaving::GetOption().autoBuff = false; // an offer would be taken at once
    PopUpManager::HideAll();
    UIPopUp* popup = PopUpManager::ShowPopUp(state);
    if (!popup)
        throw std::runtime_error(std::string(EnumName(state)) + " has no template");
    popup->ShowExample();
    for (int i = 0; i < kOpening; ++i)
        Loop::Step();
}

void PrintBattle()
{
    if (battle.result.empty())
        battle.Note("");
    const double cpu = 1000.0 * static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
    std::cout << fmt::format(
                     R"({{"map":{},"seed":{},"result":"{}","seconds":{:.1f},"waves":{},"kills":{},"cpuMs":{:.0f}}})",
                     battle.map, battle.seed, battle.result, battle.seconds, battle.waves, battle.kills, cpu)
              << std::endl;
}
