// Finds what the game's data files say wrongly: cells of a wrong form, references to nothing, and rules that hold
// between tables. A clean list means that no rule of the game meets a table it cannot work with.
//
// The tables are those ChartManager answers, so tables of a server can be checked too.
#pragma once

#include "engine/templates/template.h"
#include "rules/charts/chart.h"
#include "rules/sprite_name.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

class ChartTable;

// Where art is looked up; without one, the names of that kind are not checked.
struct ArtLookup
{
    std::function<bool(std::string_view name)> hasTemplate;
    std::function<bool(const SpriteName& sprite)> hasSprite;
};

std::vector<Problem> CheckData(const ArtLookup& art = {});

// Of one table, before it counts for anybody.
bool IsNamedByCode(Chart chart, int id);       // rules ask for the row by its number
void RequireReadable(const ChartTable& table); // throws for the first cell that the code would fail at
