// SynergyManager: holding several units that belong together gives the player a stat for as long as he holds them.
//
// Kinds of unit count, not cards or members. The level's stat always goes to the player's side, whose cards are
// counted. Two synergies do more: MultiRace grows with the kinds on the field, and Bird keeps scarecrows among the
// enemies.
#pragma once

#include "battle/fighters/battle_entity.h"
#include "engine/time/timer.h"
#include "field/records/synergy_types.h"
#include "rules/sprite_name.h"
#include "rules/stats/stat.h"

#include <map>

struct FieldUnitData;

class SynergyManager final : public Component
{
public:
    static inline SceneInstance<SynergyManager> instance;
    using Levels = std::map<SynergyType, SynergyLevel>;
    using Counts = std::map<SynergyType, int>;

    // ---- The chart; also outside battles
    static std::vector<SynergyType> GetAllSynergyTypes(); // released ones, in chart order
    static std::vector<UnitType> GetNeedUnits(SynergyType type);
    static Stat GetStat(SynergyType type, SynergyLevel level);
    static SynergyLevel GetMaxLevel(SynergyType type);
    static Color GetColor(SynergyLevel level);
    static SpriteName GetSprite(SynergyType type);

    // ---- This battle
    static int GetCount(SynergyType type);
    static SynergyLevel GetSynergyLv(SynergyType type);  // the level that the count gives
    static void AddSynergy(SynergyType type, int count); // counts on top for the rest of the battle
    static const Levels& dictActiveSynergy();
    static const Counts& dictSynergyBonus();
    static const Counts& everActivatedSynergies(); // how often each became active

    // While an Exchange exists, cards are being replaced, and synergies are counted only at its end. Otherwise one
    // could be over for a moment and begin anew.
    class Exchange
    {
    public:
        Exchange();
        ~Exchange();
        Exchange(const Exchange&) = delete;
        Exchange& operator=(const Exchange&) = delete;
    };

    static float GetBirdAtkStack(); // %
    static void AddBirdAtkStack(float value, float max);

    void OnCreated() override;

private:
    void UnitCountChanged(UnitType unit, Team team, bool isNew);
    void MyUnitCardDataChanged(const std::shared_ptr<FieldUnitData>& card);
    void KelmirRoomChanged();
    void CheckAll();
    void CheckSynergiesOf(UnitType unit);
    void CheckAddSynergy(SynergyType type);
    void UpdateMultiRaceSynergy();
    void SpawnScarecrows(int count);
    void DespawnAllScarecrows();
    void OnScarecrowDead();
    bool IsActive(SynergyType type) const { return active.contains(type); }

    Levels active;
    Counts bonus;
    Counts everActivated;
    std::vector<FighterRef> scarecrows;
    Timer scarecrowRespawn;
    float birdAtkStack = 0;
    bool isExchanging = false;
};
