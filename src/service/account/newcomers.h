// New accounts. They cost nothing, but each takes some space: so one address may make only so many a minute, and of
// those that have never fought and whose players stay away, only the newest thousand are kept.
#pragma once

#include "service/service.h"

namespace Newcomers {

bool MayCome(const Call& call); // and counts this newcomer

void Note(Database& database, const std::string& userId); // his account was just made
void See(Database& database, const std::string& userId);  // he has come back
void Keep(Database& database, const std::string& userId); // he has fought or paid, and is never forgotten

} // namespace Newcomers
