/*
 * Starts battles from a setting, lets them play by themselves if wanted, and reports how they
 * went. StartBattles checks the setting, stores it for the whole file and calls Begin, which fills
 * the loadout and changes to the battle scene. When that scene has loaded, BattleBegins hooks the
 * watcher to the event bus and adds whatever plays in place of a player. The watcher copies the
 * outcome into `battle`, from which PrintBattle writes its line. The setting is read again at each
 * of these points, so changing it during a battle changes how the battle goes on.
 */
#include "app/battles.h"

#include "app/arena_player.h"
#include "app/strategy_player.h"
#include "battle/game/battle_meter.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/ads/app_lovin.h"
#include "core/assets/asset_manager.h"
#include "core/config/remote_config.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/scenes/scene_manager.h"
#include "engine/assets/text_asset.h"
#include "engine/lists.h"
#include "engine/objects/world.h"
#include "engine/time/loop.h"
#include "engine/time/timer.h"
#include "field/records/statistics_manager.h"
#include "field/records/team.h"
#include "modes/defense_placer.h"
#include "modes/kelmir/kelmir_complexity.h"
#include "rules/heroes/hero_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/save/server_data.h"
#include "session/guild/guild_cache.h"

#include <fmt/format.h>

#include <ctime>
#include <iostream>

namespace {

// What happened in the battle. It is copied when the battle ends, as the counts in the scene are lost with the scene.
struct Battle
{
    std::string result; // empty while it goes on
    double seconds = 0;
    int waves = 0;
    int kills = 0;
    int64_t record = 0; // of modes that keep one
    int hero = 0;
    float heroShare = 0; // of all damage on his side
    BattleFeel feel;

    // Also called with an empty result for a battle that still goes on, where `end` keeps its
    // default. The share stays 0 while no damage has been counted, which avoids a division by
    // zero; 300 of 1200 gives 0.25.
    void Note(const std::string& endResult, EndResult end = {})
    {
        result = endResult;
        record = MapManager::GetMapRecord(end);
        seconds = Time::SceneTime();
        waves = WaveManager::GetWave();
        if (const UnitManager* units = UnitManager::instance)
            kills = units->monKillCnt;
        const UnitType type = GameManager::outData()._hero.t;
        const float sum = StatisticsManager::GetSum(kPlayer);
        hero = static_cast<int>(type);
        heroShare = sum > 0 ? StatisticsManager::GetStatistics(kPlayer, type) / sum : 0;
        if (const BattleMeter* meter = BattleMeter::instance)
            feel = meter->Get();
    }
};
Battle battle;
BattleSetting setting;
// PlayByItself replaces this, so that the program can go on after a battle.
std::function<void()> whenOver = Loop::Quit; // after a battle that nobody plays

void SetLevels(OutGameData& loadout)
{
    loadout._hero.l = setting.fighterLevel;
    // The units are changed in a copy and go back through SetUnits, together with the enemy list
    // as it was.
    std::vector<UnitData::Unit> units = loadout.l_units;
    for (UnitData::Unit& unit : units)
        unit.l = setting.fighterLevel;
    loadout.SetUnits(std::move(units), loadout.e_units);
}

// Begins the event as soon as the first offers have been taken.
void AwaitEvent()
{
    constexpr double kOffers = 1; // seconds until the first one is there
    if (!Kelmir_Complexity::instance)
        throw std::runtime_error(fmt::format("map {} has no rooms in which an event could happen", setting.map));
    // Static, as the callback runs long after this function has returned and has to stop its own
    // timer.
    static Timer waiting;
    waiting = EveryFrame(Kelmir_Complexity::instance, [] {
        // The time is needed besides the popup check: before the first offer appears no popup is
        // showing either, and the event would begin too early.
        if (Time::SceneTime() < kOffers || PopUpManager::IsAnyPopupShowing())
            return;
        waiting.Stop();
        Kelmir_Complexity::instance->Enter_EventRoom(setting.event);
    });
}

void Begin()
{
    // Starts from an empty loadout, so nothing of the last battle is carried into the next.
    GameManager::SetOutData({});
    OutGameData& loadout = GameManager::outData();
    loadout.mapId = setting.map;
    // The setting counts levels from 1 and the loadout from 0, so level 3 becomes 2.
    loadout.level = setting.level - 1;
    loadout._hero = {static_cast<UnitType>(setting.hero), 1};
    loadout.skinID = setting.skin;
    // In a duel this field holds the kind of arena fight, so the level of the setting is dropped.
    if (loadout.mode().isDuel)
        loadout.level = static_cast<int>(ArenaType::Attack);
    loadout.Check();
    // Comes after Check, so that nothing Check fills in can replace these levels.
    if (setting.fighterLevel > 0)
        SetLevels(loadout);
    SceneManager::ChangeScene_Sync(eSceneType::InGame);
}

struct ResultWatcher
{
    void OnGameStateChanged(EndResult result)
    {
        battle.Note(std::string(EnumName(result)), result);
        // The timer hangs on the persistent root, not on the scene, so that it does not go away
        // with the battle.
        if (setting.withoutPlayer) // when the result has had time to appear
            After(&World::PersistentRoot(), 1, Clock::Real, whenOver);
    }
    // A battle that plays itself closes rules and lessons, and takes the first way out of an extraction run.
    void OnShowPopup(PopUpState popup, bool isShown)
    {
        constexpr PopUpState kTeach[] = {PopUpState::Popup_DungeonTip, PopUpState::Popup_ComicTuto,
                                         PopUpState::Popup_Tuto, PopUpState::Popup_Talk_Tuto};
        // Stays None when a popup closes or somebody plays, and then neither of the cases below
        // applies.
        const PopUpState opened = isShown && setting.withoutPlayer ? popup : PopUpState::None;
        if (Contains(kTeach, opened))
            After(&World::PersistentRoot(), 0, Clock::Real, [opened] { PopUpManager::HidePopup(opened); });
        if (opened == PopUpState::Popup_WantExit)
            After(&World::PersistentRoot(), 1, Clock::Real, [] {
                // The popup is looked up again after the second has passed, as it may be gone by
                // then; the cast then gives null and nothing is clicked.
                if (auto* question = dynamic_cast<Popup_Common*>(PopUpManager::GetPopup(PopUpState::Popup_WantExit)))
                    question->OnClick_Yes();
            });
    }
};
// Lives as long as the program, since the event bus is given its address.
ResultWatcher watcher;

void BattleBegins(const std::string&)
{
    // This is called for every loaded scene, and those without a game manager have no battle to
    // watch.
    if (!GameManager::instance)
        return;
    // Each change of scenes removes all listeners of the event bus.
    EventManager::Add_Event(UEventType::GameStateChanged, &watcher, &ResultWatcher::OnGameStateChanged);
    if (setting.withoutPlayer) {
        EventManager::Add_Event(UEventType::ShowPopup, &watcher, &ResultWatcher::OnShowPopup);
        GameManager::outData()._autoPack = true; // offers are taken by themselves
        GameManager::Indata()._revive_left = 0;  // nobody would answer the offer to revive
        World::SceneRoot().Add<BattleMeter>();
        // The placer is added just for modes that allow placing at any time. PlayArena needs no
        // such check, as it returns at once where there is no arena.
        if (GameManager::mode().placing == ModeRules::Placing::Anytime)
            World::SceneRoot().Add<DefensePlacer>();
        PlayStrategy();
        PlayArena();
        if (setting.thumb == Thumb::Clever)
            World::SceneRoot().Add<CleverThumb>();
        if (setting.thumb == Thumb::Clumsy)
            World::SceneRoot().Add<ClumsyThumb>();
    }
    if (setting.event > 0)
        AwaitEvent();
}

void LeaveToItself(UserOption& option)
{
    // The hero leads himself unless the clever thumb does it. With the clumsy thumb both are on.
    option.heroSelf = setting.thumb != Thumb::Clever;
    option.autoBuff = option.autoKelmir = option.autoMerge = true;
}

// What popups show of a player who has signed in.
void MakeExample()
{
    ServerData::Current().Check(ServerClock::Now());
    GuildInfo guild;
    guild.guildName = "Oak Lodge";
    guild.memberCount = 1;
    guild.statueData = GuildStatueData{.s = {{1001, 1, 4}}, .p = {{2001, 1, 0}}, .a = {{3001, 10, 0}}};
    GuildCache::Set(guild);
}

Task<RemoteConfig::Reply> ShippedConfiguration()
{
    // Answers like a server, with status 200 and the shipped file as the body. The status is 200
    // even if the file is missing, and the body is then empty.
    co_return RemoteConfig::Reply{200, ReadTextAsset("texts/RemoteConfig.json").value_or("")};
}

} // namespace

void StartBattles(const BattleSetting& newSetting)
{
    setting = newSetting;
    const auto hero = static_cast<UnitType>(setting.hero);
    // The checks run before any scene is changed, so a wrong setting ends in a message that names
    // it. This one comes first because the next ones read the data of the map.
    if (!MapHelper::FindData(setting.map))
        throw std::runtime_error("there is no map " + std::to_string(setting.map));
    if (const std::string prefab = MapHelper::GetData(setting.map).Prefab; !MapManager::Exists(setting.map))
        throw std::runtime_error(fmt::format("map {} has no template {}", setting.map, prefab));
    const MapType mode = MapHelper::GetData(setting.map).Type;
    // Levels are looked up for phased modes alone; for other modes the number is not checked here.
    if (ModeRules::Of(mode).isPhased && !AssetManager::LoadMapData(AssetManager::FileName(mode, setting.level)))
        throw std::runtime_error(fmt::format("map {} has no level {}", setting.map, setting.level));
    // Hero and skin are optional, and 0 skips the check of either.
    if (setting.hero != 0 && !Contains(HeroHelper::GetAllHeroes(), hero))
        throw std::runtime_error("there is no hero " + std::to_string(setting.hero));
    if (setting.skin != 0 && HeroHelper::GetHeroTypeFromSkin(setting.skin) != hero)
        throw std::runtime_error("he has no skin " + std::to_string(setting.skin));
    // Can switch this on but not off, so a caller's own choice to play without a player stays.
    setting.withoutPlayer |= mode == MapType::None; // this mode is only made to be filmed

    UserOption& option = LocalSaving::GetOption(); // not saved: the player's own choice stays
    option = setting.option;
    // Has to follow the assignment above, which would overwrite these automatic choices.
    if (setting.withoutPlayer)
        LeaveToItself(option);
    RemoteConfig::SetSource(ShippedConfiguration);
    AppLovin::instance().Init();
    // With a player, the way back to the lobby begins the next battle. Without one it does
    // nothing, and whenOver decides what follows.
    SceneManager::insteadOfLobby = setting.withoutPlayer ? [] {} : Begin;
    // Must be added before Begin, which changes the scene at once; otherwise the first battle
    // would go unwatched.
    Scene::Loaded.Add(BattleBegins);
    Begin();
}

// Begins no battle itself. It changes the stored setting and the options, and BattleBegins applies
// them when the game next loads a battle scene.
void PlayByItself(Thumb thumb, std::function<void()> then)
{
    setting.withoutPlayer = true;
    setting.thumb = thumb;
    whenOver = std::move(then);
    LeaveToItself(LocalSaving::GetOption());
    Scene::Loaded.Add(BattleBegins);
}

void OpenExample(PopUpState popup)
{
    constexpr int kSeen = 20; // frames after which it is, and none has closed itself yet
    UIPopUp* shown = PopUpManager::ShowPopUp(popup);
    if (!shown)
        throw std::runtime_error(std::string(EnumName(popup)) + " has no template");
    shown->ShowExample();
    for (int i = 0; i < kSeen; ++i)
        Loop::Step();
}

void OpenPopup(PopUpState state)
{
    constexpr int kBattle = 600; // frames
    // 600 frames are 10 seconds at 60 frames a second.
    for (int i = 0; i < kBattle; ++i)
        Loop::Step();
    LocalSaving::GetOption().autoBuff = false; // an offer would be taken at once
    // Has to be cleared before the popup opens, as the watcher reads it at that moment. It also
    // keeps the end of the battle from calling whenOver while the popup is looked at.
    setting.withoutPlayer = false;             // … or a lesson would be closed
    PopUpManager::HideAll();
    MakeExample();
    OpenExample(state);
}

void PrintBattle()
{
    // No result means that the battle still goes on, so its figures are taken now and the result
    // is printed as an empty string.
    if (battle.result.empty())
        battle.Note("");
    // Processor time of the whole process, so loading counts as well as the battle.
    const double cpu = 1000.0 * static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
    std::cout
        << fmt::format(
               R"({{"map":{},"seed":{},"result":"{}","seconds":{:.1f},"waves":{},"kills":{},"record":{},"hero":{},"heroShare":{:.2f},"lowestHp":{:.2f},"levels":{},"monsters":{:.1f},"calm":{:.2f},"cpuMs":{:.0f}}})",
               setting.map, setting.seed, battle.result, battle.seconds, battle.waves, battle.kills, battle.record,
               battle.hero, battle.heroShare, battle.feel.lowestHp, battle.feel.levels, battle.feel.monsters,
               battle.feel.calm, cpu)
        << std::endl;
}
