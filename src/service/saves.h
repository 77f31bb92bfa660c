// The players' saves: one JSON text each, as it travels. Only its owner's own calls change a save, and each change
// raises its count, by which a call that was built on an older save is recognised.
#pragma once

#include "rules/save/server_data.h"
#include "service/service.h"

#include <memory>

namespace Saves {

void Forget(const std::string& userId); // after his account was deleted

// Keeps the save as it is now, so that what was just bought isn't lost when it gets damaged before the next daily copy.
void KeepPaid(const Call& call, const ServerData& save);

// Replaces each damaged save by the newest that is left of it: as it was after the player's last purchase, or in a copy
// of the file. `copyDay` is empty when there is none. Returns the day of the one that it took, or "none" when there was
// none and a player has to begin anew; empty when all saves were sound.
std::string Mend(Database& database, const std::filesystem::path& copy, const std::string& copyDay);

int GetHero(Database& database, const std::string& userId); // his hero, without reading his whole save; 0: none

// Players can send each other gifts only once they have won a stage, lessons aside: accounts cost nothing, so a new one
// must bring nobody anything.
bool HasWonStage(Database& database, const std::string& userId);

// The caller's save, which the rules answer from as long as it lives; none for a player without one.
class Open
{
public:
    explicit Open(Call& call);
    Open(const Open&) = delete;
    ~Open();

    explicit operator bool() const { return data != nullptr; }
    ServerData* operator->() const { return data.get(); }
    ServerData& operator*() const { return *data; }

    void Create();       // a new player's
    std::string Write(); // stores the save with its count raised, and returns its text

    // The last game action that changed the save, and its answer, without the save. When that answer was lost, a repeat
    // of the action gets it again.
    struct LastAction
    {
        std::string id, answer;
    };
    LastAction lastAction;

private:
    Call& call;
    std::shared_ptr<ServerData> data;
};

} // namespace Saves
