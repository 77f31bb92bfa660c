// The players' saves: one JSON text each, as it travels. Only its owner's own calls change a save, and each change
// raises its count, by which a call that was built on an older save is recognised.
#pragma once

#include "rules/save/server_data.h"
#include "service/service.h"

#include <memory>

namespace Saves {

void Forget(const std::string& userId); // after his account was deleted

// Takes damaged saves from a copy of the file. True when there were any in it.
bool Mend(Database& database, const std::filesystem::path& copy);

int GetHero(Database& database, const std::string& userId); // whom he leads, without reading his save; 0: nobody

// Accounts cost nothing, so nobody gains by one that has only been founded: players bring each other gifts once they
// have won a stage, lessons aside.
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
    std::string Write(); // stores it, one count higher, and gives its text; the last change to it

    // The last game action that changed it, and its answer but for the save: who asks again because that was lost gets
    // it again.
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
