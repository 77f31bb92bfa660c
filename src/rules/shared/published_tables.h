// Tables that the service publishes while it runs take the shipped ones' place, in the service and in the games alike.
#pragma once

#include <string>
#include <string_view>

// Throws when any row of it can't be read, and then the table in use stays: half a table would lack what saves name.
void TakePublishedTable(const std::string& name, std::string_view rows);
