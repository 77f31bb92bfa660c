// The shared tables that lie among the program's own files.
#pragma once

#include "rules/shared/data_tables.h"

DataTable::Texts ReadShippedTables(); // empty when there are none
