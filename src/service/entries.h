// Entries to battles, which are paid before they begin. One that has led to no battle, as its answer was lost or the
// partner has left, pays for the next one there.
#pragma once

#include "engine/storage/database.h"

#include <string>

namespace Entries {

void Keep(Database& database, const std::string& userId, int mapId); // paid, for a battle to come
bool Has(Database& database, const std::string& userId, int mapId);
void Use(Database& database, const std::string& userId, int mapId); // the match begins, or the result has come

} // namespace Entries
