// Tables that take the place of the shipped ones without a new version of the game: each is a JSON list of row objects
// in the service's data folder, such as charts/Chart_Shop.json. It has to hold all rows, as one that it lacks is
// withdrawn. This makes it of the changed table:
//     python3 -c 'import csv, json, sys; json.dump(list(csv.DictReader(sys.stdin)), sys.stdout)' < Chart_Shop.csv
// They are read once, when the service starts, so that its own rules and those of the games that load them agree: start
// it anew. Those of passes and events also settle what is left of the month in which they come: a new month's have to
// wait for its first day.
#pragma once

#include "engine/storage/database.h"

#include <string>

namespace ServiceCharts {

void Load();
// Maps that the tables have lost since an earlier start are closed for the service, not gone: it still pays the battles
// that were begun there.
void KeepLostMaps(Database& database);
std::string List(); // as the remote configuration names them: "name:file,name:file"
// Whether a game's prices are this service's, by the digest of the list that it uses and its edition; empty: it has
// shown none yet.
bool AreShown(std::string_view shown);

} // namespace ServiceCharts
