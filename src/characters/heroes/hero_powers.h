// HeroPowers: what the side's stats make the hero do besides fighting. Some powers act again and again, each with a
// timer that survives his death; others surround him for as long as he lives.
#pragma once

#include "battle/fighters/periodic.h"

#include <array>
#include <optional>

enum class StatType : int32_t;

class Hero;

class HeroPowers
{
public:
    explicit HeroPowers(Hero& newHero) : hero(newHero) {}

    void Begin(); // a new life
    void StatChanged(StatType type);
    void Update();

private:
    struct Power
    {
        StatType stat;
        void (HeroPowers::*act)() const;
        int interval = 0;   // which value of the stat is the time between two actions …
        float seconds = 0;  // … unless it is always this
        int firstAfter = 0; // intervals until the first one
    };
    static constexpr size_t kPowerCount = 7;
    static const std::array<Power, kPowerCount> kPowers;

    float Value(StatType type, int index = 0) const;
    float Interval(StatType type, int index = 0) const;
    float Interval(const Power& power) const;
    bool Has(StatType type) const;
    void Refresh(size_t power);

    void Necromancy() const;
    void Earthquake() const;
    void HealOthers() const;
    void BlackHole() const;
    void GiantPunch() const;
    void BeShot() const;
    void SummonMonster() const;

    void TurnClockHands() const;
    void ShowAuras() const;

    Hero& hero;
    std::array<std::optional<Periodic>, kPowerCount> timers; // only for powers that the side has
};
