/*
 * Turns a row of a wave table into a Wave and answers questions about its monsters. The
 * constructor reads the plain cells first, then the numbered groups of monster cells, for which
 * ReadMonster resolves numbers and the map's keys. A malformed cell throws ChartError, so no
 * half-read wave comes into being.
 */
#include "battle/waves/wave.h"

#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/charts/chart_table.h"
#include "rules/maps/map_helper.h"
#include "rules/units/unit_helper.h"

#include <fmt/format.h>

#include <algorithm>

namespace {

UnitType ReadMonster(std::string_view cell, const MapHelper::Data& map)
{
    // A number is tried first, so a key made only of digits would not be looked up.
    if (const auto number = ParseInt(cell))
        return static_cast<UnitType>(*number);
    if (const UnitType monster = map.GetMonFromKey(cell); monster != UnitType::None)
        return monster;
    throw ChartError(fmt::format("map {} has no monster \"{}\"", map.id, cell));
}

} // namespace

Wave::Wave(const ChartRow& row, int mapId)
    : parserID(row.id), wave(row.Int("Wave")), kind(static_cast<Kind>(row.Int("Kind"))), time(row.Int("Time")),
      duration(row.Int("Duration")), room(row.HasKey("Room") ? row.Int("Room") : 0), moveSpeed(row.Float("MoveSpeed")),
      crowd(row.HasKey("Crowd") && row.HasValue("Crowd") ? row.Float("Crowd") : 1)
{
    const MapHelper::Data& map = MapHelper::GetData(mapId);
    for (int n = 1;; ++n) {
        const std::string monster = fmt::format("Mon_{}", n), count = fmt::format("Count_{}", n);
        // The first missing or empty Mon_n ends the list: with Mon_1 and Mon_3 but no Mon_2, Mon_3
        // is not read.
        if (!row.HasKey(monster) || !row.HasValue(monster))
            return;
        const auto parts = Split(row.Text(count), '/');
        const auto period = ParseInt(parts[0]), number = ParseInt(parts.back());
        // "5/3" means three monsters every 5 seconds. A lone "5" would pass as both numbers, hence
        // the check of the parts.
        if (parts.size() != 2 || !period || !number)
            throw ChartError(count + " is not period/count");
        l_mon.push_back({ReadMonster(row.Text(monster), map), *number, *period, row.Float(fmt::format("Hp_{}", n)),
                         row.Float(fmt::format("Atk_{}", n))});
    }
}

const Wave::Mon* Wave::GetBoss() const
{
    return FindEntry(l_mon, UnitSort::Boss, [](const Mon& mon) { return UnitHelper::GetData(mon.t).Sort; });
}

float Wave::GetAverage(float Mon::*value, float times) const
{
    float sum = 0;
    // With a crowd of 4, a monster of 10 and a boss of 100 give (10 * 4 + 100) / 2 = 70. How many
    // of each come plays no part.
    for (const Mon& mon : l_mon)
        sum += mon.*value * (UnitHelper::GetData(mon.t).IsBoss ? std::min(times, 1.f) : times * crowd);
    return l_mon.empty() ? 0 : sum / static_cast<float>(l_mon.size());
}
