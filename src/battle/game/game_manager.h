// GameManager: the root of the battle scene. It owns the battle's two records and ends the battle exactly once.
#pragma once

#include "battle/game/in_game_data.h"
#include "core/scenes/scene_parent.h"
#include "engine/time/task.h"
#include "engine/time/time.h"
#include "field/records/out_game_data.h"
#include "rules/save/game_result.h"
#include "rules/shop/ad_type.h"

class MapObj;

class GameManager final : public SceneParent
{
public:
    static inline SceneInstance<GameManager> instance;

    static OutGameData& outData();               // the loadout; without one, that of the settings asset
    static InGameData& Indata();                 // what has happened so far
    static void SetOutData(OutGameData loadout); // completes it, and forgets the battle before
    static MapType mapType();
    static const ModeRules& mode();
    static TutoType tutoType();

    // In the arena the player prepares for each fight, and may go home meanwhile: there is no battle then to give up.
    static bool IsPreparing();

    static void GameEnd(EndResult result); // only the first call of a battle counts
    static GameResult GetResult(EndResult result);
    // How long the battle took; modes without waves fall back on real time.
    static int ResolveResultSeconds(MapType type, int waveSeconds, int64_t record);
    static void AddLife(int lives);
    static int CalculateLife(const std::vector<ItemType>& items, UnitType hero,
                             const std::vector<OutGameData::Union>& unions);
    static Task<bool> ShowRewardedAds(AdType purpose); // true when the reward is earned; without ads it always is
    static void Play_BGM();
    static void Vibrate();

    void EscPopup() override;
    bool IsAtStake() const override;
    std::string LeaveQuestion() const override;
    void OnCreated() override;
    void OnFirstFrame() override;
    void OnPaused(bool paused) override;
    void OnQuit() override { BreakOff(); }
    void OnRemoved() override;

private:
    void EatMapObj(const MapObj* eaten);
    void OnMerged(UnitType result);
    void BreakOff();
    void KeepResult();
    void KeepNews();
    static void ToLobby();

    Time::Request standstill; // from the end of the battle until its scene is gone
    struct News
    {
        bool isDecided = false;
        size_t found = 0, prizes = 0;
        bool operator==(const News&) const = default;
    } kept; // when the result was last stored
};
