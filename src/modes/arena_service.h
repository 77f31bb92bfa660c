// What the arena asks of the game's service. A battle without an account, such as the command line begins one, is
// practice: nothing is stored, and made-up opponents stand ready.
#pragma once

#include "engine/time/task.h"
#include "rules/save/map_data.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

class ArenaService
{
public:
    virtual ~ArenaService() = default;

    virtual int GetScore() const = 0;
    // False when the service didn't do it; then it may be tried again.
    virtual Task<bool> ChangeScore(int diff) = 0;
    virtual Task<bool> Save(ArenaData lineUp, ArenaType side) = 0;
    // User ids, the next to meet first, never the player's own. None when the service didn't answer.
    virtual Task<std::optional<std::vector<std::string>>> FindOpponents() = 0;
    virtual std::string NameOf(const std::string& userId) const = 0;           // of one who was found
    virtual Task<std::optional<ArenaData>> GetDefence(std::string userId) = 0; // none when he has no usable one

    static std::unique_ptr<ArenaService> Make();
};
