// Tables that the service publishes take the shipped ones' place, in the service and in the games alike.
#pragma once

#include "rules/charts/chart_table.h"

// Rows may leave out empty cells. A row that the table lacks is withdrawn, unless the game itself names it. Throws when
// it has no rows or any can't be read, and then the table in use stays: half a table would lack what saves name.
ChartTable ReadPublishedTable(const std::string& name, std::string_view rows);
void TakePublishedTable(const std::string& name, std::string_view rows);
