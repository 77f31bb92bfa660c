// Accounts cost nothing, and each takes some space. So one address founds only so many a minute, and who has never
// fought is forgotten when he stays away.
#pragma once

#include "service/service.h"

namespace Newcomers {

bool MayCome(const Call& call); // counts him

void Note(Database& database, const std::string& userId); // his account is new
void See(Database& database, const std::string& userId);  // he is here again

} // namespace Newcomers
