// What the service signs with: a key that it makes when it first needs one, and keeps in its file.
#pragma once

#include "engine/storage/database.h"

namespace Secrets {

std::string Sign(Database& database, std::string_view text); // in Base64
bool IsSigned(Database& database, std::string_view text, std::string_view signature);

} // namespace Secrets
