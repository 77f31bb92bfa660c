// Turns text resources into tables. The rules are those of the files, not of CSV at large: a comma separates where the
// rest of the line holds an even number of quotes; a cell loses its outer quotes and every backslash, "<br>" is a line
// feed, doubled quotes stay; the first line with an empty first cell ends a table.
#pragma once

#include "rules/charts/chart_table.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

using ChartSheet = std::vector<std::vector<int>>;
using LanguageTable = std::unordered_map<std::string, ChartRow>; // text key → row with one column a language

class CSVReader
{
public:
    // Bad lines are logged and skipped. A missing resource throws ChartError.
    static ChartTable ReadFile(std::string_view fileID);
    static LanguageTable ReadLanguage(const std::vector<std::string>& fileIDs);
    // Integers only, no header; one bad field throws ChartError.
    static ChartSheet ReadMap(std::string_view fileID);

    // Where texts come from; at first the files charts/<name>.csv of the asset root.
    using TextSource = std::function<std::optional<std::string>(std::string_view name)>;
    static std::optional<std::string> ReadText(std::string_view name);
    static void SetTextSource(TextSource source);

    static std::vector<std::string_view> SplitLines(std::string_view text);
    static std::vector<std::string_view> SplitFields(std::string_view line);
};
