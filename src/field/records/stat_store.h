// StatStore: the stats of both sides by type, and the sums that fighters ask for.
//
// Fighters ask many times a frame, stats change a few times a minute. So finding a type is one look into a table, and
// each type remembers its last answers until one of its stats changes.
#pragma once

#include "field/records/team.h"
#include "rules/stats/stat.h"

#include <array>
#include <cstddef>
#include <deque>
#include <vector>

struct StatQuestion
{
    int index = 0; // which value
    float defaultValue = 0;
    bool multiply = false;
};

class StatStore
{
public:
    bool IsStat(StatType type, Team team) const;
    bool IsStat(StatType type, Team team, int id) const;
    const std::vector<Stat>& GetStats(StatType type, Team team) const;

    // The sum (or product) of value `index` over the stats of a type: of all, or of those for `id` and for everybody.
    // `defaultValue` when the side never had a stat of this type. A value that a stat lacks counts as nothing.
    float GetStatValue(StatType type, Team team, const StatQuestion& question = {}) const;
    float GetStatValueWithID(StatType type, Team team, int id, const StatQuestion& question = {}) const;

    // What happens to a second stat of the same type and id: it is added to the first one, or kept apart.
    enum class Merge
    {
        SameId,
        Never
    };
    void Add(Team team, Stat stat, Merge merge = Merge::SameId);
    void Set(Team team, Stat stat);                // in place of the one with its id
    bool Remove(StatType type, Team team, int id); // false when the side never had a stat of this type

private:
    static constexpr size_t kTypeEnd = 43144; // above every stat's number
    static constexpr size_t kTeams = 2;       // sides that hold stats

    class Entry
    {
    public:
        std::vector<Stat> stats;

        float Value(uint32_t whom, const StatQuestion& question) const;
        void Changed() { answers.fill({}); }

    private:
        float Calculate(uint32_t whom, const StatQuestion& question) const;

        struct Answer
        {
            uint32_t question = 0;
            float value = 0;
        };
        // Questions share places, and the newer one stays. Types of fighters differ in their last eight bits.
        mutable std::array<Answer, 256> answers;
    };
    const Entry* Find(StatType type, Team team) const;
    Entry& Make(StatType type, Team team);

    std::array<std::vector<uint16_t>, kTeams> places; // by type: 1 + its place in `entries`, 0 for none
    std::array<std::deque<Entry>, kTeams> entries;    // never moved, as callers walk them while types are added
};
