// The made-up players whom a player meets in the arena. They stand on its board like everybody else.
#pragma once

#include "engine/storage/database.h"

#include <cstdint>
#include <vector>

namespace Opponents {

std::vector<int64_t> MadeUpScores(Database& database);

} // namespace Opponents
