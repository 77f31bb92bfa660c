// Draws from lists.
#pragma once

#include "engine/text/strings.h"
#include "rules/main_ui_helper.h"

// Each is as likely as the others. Throws when there is none.
template <class List>
auto& PickOne(List&& list)
{
    return list.at(static_cast<size_t>(MainUiHelper::GetRandom(0, static_cast<int>(list.size()))));
}

// Weights as tables write them: numbers joined by '/'.
inline std::vector<float> ReadWeights(std::string_view text)
{
    std::vector<float> weights;
    for (const std::string_view part : Split(text, '/'))
        weights.push_back(ParseFloat(part).value_or(0));
    return weights;
}

template <class Table>
auto PickByWeight(const Table& table)
{
    std::vector<float> weights;
    for (const auto& [value, weight] : table)
        weights.push_back(static_cast<float>(weight));
    return table[static_cast<size_t>(MainUiHelper::Pick_Among_Possibility(weights))].first;
}
