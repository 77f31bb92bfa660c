// What the checks share: reading tables and noting problems with the place a designer has to look at.
#pragma once

#include "engine/json/json_value.h"
#include "rules/charts/chart_manager.h"
#include "rules/checks/data_check.h"

#include <fmt/format.h>

#include <functional>
#include <string>
#include <string_view>
#include <vector>

enum class StatType : int32_t;

class DataReport
{
public:
    template <class... Args>
    void Expect(bool holds, const ChartRow& row, std::string_view column, fmt::format_string<Args...> form,
                Args&&... args)
    {
        if (!holds)
            Add(row, column, fmt::format(form, std::forward<Args>(args)...));
    }
    template <class... Args>
    void Expect(bool holds, const std::string& file, fmt::format_string<Args...> form, Args&&... args)
    {
        if (!holds)
            problems.push_back({file, 0, fmt::format(form, std::forward<Args>(args)...)});
    }
    void Add(const ChartRow& row, std::string_view column, const std::string& text);

    // A stat's number of values and extras, its text and the text's placeholders.
    void CheckStat(const ChartRow& row, std::string_view column, StatType type, size_t values, size_t extras);
    void CheckText(const ChartRow& row, std::string_view column, std::string_view key, size_t arguments);

    // Runs checks that rely on readable tables. What a table lacks is noted, and ends them.
    void Run(const std::function<void()>& checks);

    JsonValue ReadJson(const std::string& file); // below the asset root

    std::vector<Problem> problems;
};

std::string ChartFile(std::string_view table);
std::string ReadAsset(const std::string& file); // below the asset root; empty when there is none
bool HasChart(Chart chart);                     // whether it is shipped
size_t ArgumentCount(std::string_view text);    // the highest {n} + 1

void CheckForms(DataReport& report, DataReport& missingArt, const ArtLookup& art); // files, columns and single cells
void CheckFighters(DataReport& report);                                            // fighters, equipment, levels
void CheckMaps(DataReport& report);                                                // maps, waves, rooms, layouts
void CheckGoods(DataReport& report); // shop, quests, passes, events, guild
void CheckTexts(DataReport& report); // language table, remote configuration, settings
