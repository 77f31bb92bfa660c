// Entries to battles of two. Each player pays his before he knows that the other one stays, so an entry that has led to
// no battle pays for the next one.
#pragma once

#include "engine/storage/database.h"

#include <string>

namespace MatchEntries {

void Keep(Database& database, const std::string& userId, int mapId); // paid, for a battle to come
bool Has(Database& database, const std::string& userId, int mapId);
void Use(Database& database, const std::string& userId, int mapId); // the battle begins

} // namespace MatchEntries
