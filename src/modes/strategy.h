// Kelmir_Strategy: the strategy mode. A level is a layout of waves, each played in phases. Before a phase everybody
// stands still: its monsters are on the field, and the player puts his cards on the grid. When the last monster has
// fallen the next phase is prepared; after the last one he chooses an item and has won.
#pragma once

#include "core/assets/asset_manager.h"
#include "engine/text/label.h"
#include "engine/time/timer.h"
#include "modes/placed_fights.h"

#include <map>

class Map;
enum class PopUpState : int32_t;

class Kelmir_Strategy final : public PlacedFights
{
public:
    static inline SceneInstance<Kelmir_Strategy> instance;

    static void Describe(TypeBuilder<Kelmir_Strategy>& type);

    static std::optional<Vec2> GetEmptyPosition(); // the place on the grid nearest to the enemy; none when it is full
    bool IsPreparing() const { return oBattleStart->ActiveSelf(); }

    void OnClick_BattleStart();

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    void Ready(int newWave, int newPhase);
    void LayWave();
    void SummonPhase();
    void OfferBuffs();
    void RestTeam() const;
    void PlaceTeam();
    void BeginFight();
    void Fight() override;
    void Hide(BattleEntity& waiting) override;
    bool IsLastPhase() const;
    void OpenNextPhase();
    void Win();
    void ShowTimer() const;
    void Advise();
    bool IsHandNeeded() const;

    void UnitReturned(const BattleEntity* fallen);
    void UnitDrag(bool isDragged);
    void ShowPopup(PopUpState popup);

    AssetManager::MapData mapData;
    Ref<Map> map;
    std::map<int, int> dictWavePhase; // the last phase of each wave
    int wave = 0, phase = 0;          // both from 0
    float timer = 0;                  // seconds of this fight
    Timer offers;                     // until the choices of this preparation come
    std::map<int, Vec2> dictUnitPos;  // where each fighter stood when the last fight began, by id
    bool tuto_drag = false;           // the hand has been shown

    Ref<Object> oBattleStart; // what the player sees while he prepares, with the button
    Ref<Label> tAdvice;
};
