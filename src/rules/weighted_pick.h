// A draw from a table of values, each with its weight.
#pragma once

#include "rules/main_ui_helper.h"

template <class Table>
auto PickByWeight(const Table& table)
{
    std::vector<float> weights;
    for (const auto& [value, weight] : table)
        weights.push_back(static_cast<float>(weight));
    return table[static_cast<size_t>(MainUiHelper::Pick_Among_Possibility(weights))].first;
}
