/*
 * Translates between charts and their names in both directions. CHART_LIST is expanded into one
 * table of families, from which AllCharts makes the full list and FindChart its index by name.
 */
#include "rules/charts/chart.h"

#include "engine/lists.h"

#include <unordered_map>

namespace {

struct Family
{
    std::string_view name;
    int first; // number in the name; 0: the name has none
    int count;
    int value;

    // A family that starts at 3 gives its third member, i = 2, the number 5.
    std::string Name(int i) const { return std::string(name) + (first ? std::to_string(first + i) : ""); }
};

#define CHART_ONE(name, value) {#name, 0, 1, value},
#define CHART_FAMILY(prefix, first, count, value) {#prefix, first, count, value},
constexpr Family kFamilies[] = {CHART_LIST(CHART_ONE, CHART_FAMILY)};
#undef CHART_ONE
#undef CHART_FAMILY

} // namespace

std::string ChartName(Chart chart)
{
    const int value = static_cast<int>(chart);
    // Values of a family are consecutive, so the distance from its first is the member's index. A
    // value outside all families gets an empty name.
    const auto* family =
        FindIf(kFamilies, [value](const Family& f) { return value >= f.value && value < f.value + f.count; });
    return family ? family->Name(value - family->value) : "";
}

std::optional<Chart> FindChart(std::string_view name)
{
    // Built at the first call and kept. If two charts had the same name, the earlier one would
    // stay.
    static const auto charts = [] {
        std::unordered_map<std::string, Chart> all;
        for (const Chart chart : AllCharts())
            all.emplace(ChartName(chart), chart);
        return all;
    }();
    const auto* found = FindValue(charts, std::string(name));
    return found ? std::optional(*found) : std::nullopt;
}

const std::vector<Chart>& AllCharts()
{
    static const auto charts = [] {
        std::vector<Chart> all;
        for (const Family& family : kFamilies)
            for (int i = 0; i < family.count; ++i)
                all.push_back(static_cast<Chart>(family.value + i));
        return all;
    }();
    return charts;
}
