// Map_Defense: the ranked defense of a nexus in the middle of a grid. The record is how many seconds it stands.
//
// Units wait in the card tray until the player drags them onto the grid, at any time, and hold their ground there.
// Monsters come from all four edges by a clock of whole seconds that starts with the horn. The table of waves is the
// one that the wave manager has loaded; when it is over, its last wave goes on without its boss, who returns every
// three minutes. With each full minute all that comes is stronger.
#pragma once

#include "battle/maps/map.h"
#include "battle/roster/extra_data.h"
#include "battle/waves/wave.h"
#include "engine/text/label.h"
#include "engine/time/time.h"

class Animator;
class BattleEntity;
class DateTime;
class Object_Nexus;

class Map_Defense final : public Map
{
public:
    static constexpr int MIN_GRID = 20;
    static constexpr std::string_view TUTO_PREF_KEY = "Defense_Tuto_Drag";

    static void Describe(TypeBuilder<Map_Defense>& type);

    Object_Nexus* Nexus() const { return nexus; }
    static uint32_t GetSeed(const DateTime& now);           // of the walls: the same for everybody during half a day
    static bool IsAutoDeployUnit(const BattleEntity& unit); // acts without being placed

    int GetCheatTimer() const { return waveTimer; }
    void CheatAddTimer(int seconds); // back with a negative number

    int64_t GetRecord(EndResult) override { return static_cast<int64_t>(survivalTime); }
    bool IsUnitReviveUpdate() override { return true; }
    bool IsHeroFollowed() const override { return true; }
    Vec2 GetSummonPosition() override;
    std::optional<Vec2> GetNexusPos() const override;

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    // ---- The field
    Vec2 GetCenter() const; // the nexus, or the origin without one
    void BuildGrid();
    void LayRandomWalls();
    void HeroArrived(); // with what the player begins with

    // ---- The waves
    void StartWaves();
    void TickWaves();
    ExtraData GetStrength(const Wave::Mon& monster, const Wave& wave) const; // by the minutes that have passed
    void Summon(Wave& wave, bool withBosses);
    void SummonEndlessBoss(const Wave& wave, int second);
    void UpdateSurvivalText();
    void UpdateNexusHpText();
    void NexusDestroyed();

    // ---- Placing units
    void UnitCreated(BattleEntity* unit);
    void UpdateHint();
    void UnitDrag(bool isDragging);
    void TryShowDragTutorial();

    // From the template
    Ref<Object_Nexus> nexus;
    Ref<Label> tSurvivalTime, tNexusHp;
    Ref<Animator> alarm; // shown when the nexus is hurt
    Ref<Object> oHint;   // tells what to do with cards, until one is placed
    float waveStartDelay = 5;
    int gridWidth = MIN_GRID, gridHeight = MIN_GRID;
    float nexusBlockRadius = 1.5f;
    int startingCardsPerUnit = 0;
    int wallCount = 10;
    int wallAreaSize = 18;

    float survivalTime = 0;
    int waveTimer = 0;
    float waveSecond = 1; // until the clock moves
    bool isWaveStarted = false;
    bool tutoShown = false;
    Time::Request slowWhileDragging;
};
