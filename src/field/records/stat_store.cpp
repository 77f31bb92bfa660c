/*
 * Keeps one entry per stat type and side, and answers sums or products over its stats, remembering
 * recent answers. Add, Set and Remove change an entry through Make() and then call Changed(),
 * which forgets its answers; queries go through Find(), which creates nothing. An entry stays once
 * it is made, even when its last stat is removed, so from then on a query gives 0 (or 1 for a
 * product) instead of the default value.
 */
#include "field/records/stat_store.h"

#include "engine/device/log.h"
#include "engine/lists.h"

#include <algorithm>
#include <stdexcept>

namespace {

constexpr uint32_t kAll = 0xffffff; // as `whom`, in place of one stat's id: all of them

auto WithId(std::vector<Stat>& stats, int id)
{
    return std::ranges::find(stats, id, &Stat::id);
}

} // namespace

float StatStore::Entry::Value(uint32_t whom, const StatQuestion& question) const
{
    // Bit 0 holds the multiply flag and the six bits above it the index: index 3 with multiply
    // gives 7. In the key this sits above the 24 bits of `whom`, and the top bit keeps a real key
    // from equalling the 0 of an empty answer.
    const uint32_t which = (static_cast<uint32_t>(question.index) & 0x3f) << 1 | question.multiply;
    const uint32_t key = 1u << 31 | which << 24 | whom;
    // Spreads the questions about one fighter: with `which` 7, id 5 lands in place 5 + 112 = 117.
    // Two questions that meet in a place cost a new calculation, as the whole key is compared.
    Answer& answer = answers[(whom + which * 16) % answers.size()];
    if (answer.question != key)
        answer = {key, Calculate(whom, question)};
    return answer.value;
}

float StatStore::Entry::Calculate(uint32_t whom, const StatQuestion& question) const
{
    float result = question.multiply ? 1.0f : 0.0f;
    for (const Stat& stat : stats) {
        if (whom != kAll && stat.id != Stat::STAT_GLOBAL && static_cast<uint32_t>(stat.id) != whom)
            continue;
        if (question.index < 0 || question.index >= static_cast<int>(stat.l_value.size())) {
            Log::Warning("stat {} of {} has no value {}", static_cast<int>(stat.statType), stat.id, question.index);
            continue;
        }
        const float value = stat.l_value[static_cast<size_t>(question.index)];
        result = question.multiply ? result * value : result + value;
    }
    return result;
}

const StatStore::Entry* StatStore::Find(StatType type, Team team) const
{
    const auto side = static_cast<size_t>(team);
    const auto number = static_cast<size_t>(type);
    // A side's table is empty until its first stat, and a negative number turns into a huge one;
    // both end here.
    if (side >= kTeams || number >= places[side].size())
        return nullptr;
    const uint16_t place = places[side][number];
    return place ? &entries[side][place - 1u] : nullptr;
}

StatStore::Entry& StatStore::Make(StatType type, Team team)
{
    const auto side = static_cast<size_t>(team);
    const auto number = static_cast<size_t>(type);
    if (side >= kTeams || number >= kTypeEnd)
        throw std::out_of_range("no store for stat " + std::to_string(number) + " of team " + std::to_string(side));
    // Works on the side's first stat and changes nothing later.
    places[side].resize(kTypeEnd);
    uint16_t& place = places[side][number];
    if (place == 0) {
        entries[side].emplace_back();
        place = static_cast<uint16_t>(entries[side].size());
    }
    return entries[side][place - 1u];
}

bool StatStore::IsStat(StatType type, Team team) const
{
    return !GetStats(type, team).empty();
}

bool StatStore::IsStat(StatType type, Team team, int id) const
{
    const std::vector<Stat>& stats = GetStats(type, team);
    return Contains(stats, id, &Stat::id);
}

const std::vector<Stat>& StatStore::GetStats(StatType type, Team team) const
{
    static const std::vector<Stat> kNone;
    const Entry* entry = Find(type, team);
    return entry ? entry->stats : kNone;
}

float StatStore::GetStatValue(StatType type, Team team, const StatQuestion& question) const
{
    const Entry* entry = Find(type, team);
    return entry ? entry->Value(kAll, question) : question.defaultValue;
}

float StatStore::GetStatValueWithID(StatType type, Team team, int id, const StatQuestion& question) const
{
    const Entry* entry = Find(type, team);
    // Cut to 24 bits, so that an id can't reach into the question's part of the key.
    return entry ? entry->Value(static_cast<uint32_t>(id) & kAll, question) : question.defaultValue;
}

void StatStore::Add(Team team, Stat stat, Merge merge)
{
    Entry& entry = Make(stat.statType, team);
    const auto same = WithId(entry.stats, stat.id);
    if (merge == Merge::SameId && same != entry.stats.end())
        same->AddValue(stat.l_value);
    else
        entry.stats.push_back(std::move(stat));
    entry.Changed();
}

void StatStore::Set(Team team, Stat stat)
{
    Entry& entry = Make(stat.statType, team);
    const auto same = WithId(entry.stats, stat.id);
    // Of several stats with this id, kept apart by Merge::Never, the first is replaced and the
    // others stay.
    if (same != entry.stats.end())
        *same = std::move(stat);
    else
        entry.stats.push_back(std::move(stat));
    entry.Changed();
}

bool StatStore::Remove(StatType type, Team team, int id)
{
    // Make() would create a missing entry, and queries would then stop giving their default value.
    if (!Find(type, team))
        return false;
    Entry& entry = Make(type, team);
    std::erase_if(entry.stats, [id](const Stat& stat) { return stat.id == id; });
    entry.Changed();
    return true;
}
