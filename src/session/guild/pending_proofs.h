// Proofs that wait for the guild. The game's service answers some actions with a signed proof of what they brought to
// the player's guild, which the backend keeps. Each proof stays on the device, by player, until the backend has taken
// it: neither the end of the program nor a broken line loses a contribution. The backend takes each only once.
//
// They are sent in the order in which they came, at each applied save. One that the backend refuses for good is
// dropped; one that it can't take now waits for the next time, and holds up no other.
#pragma once

#include "engine/json/record.h"
#include "engine/time/task.h"

#include <string>
#include <vector>

namespace API {

struct PendingBackndProof
{
    std::string id, action, proof; // the id is the action and the proof's own number
    int64_t createdAtUnixMs = 0;
    int attempts = 0;
    std::string lastError{};
    RECORD(id, action, proof, createdAtUnixMs, attempts, lastError);
};

inline constexpr size_t MaxPendingBackndProofCount = 100; // the oldest are lost first

// True when this proof was taken, whatever became of others.
Task<bool> QueueBackndProofAndDrain(std::string action, std::string proof);
Task<> DrainPendingBackndProofs();
std::vector<PendingBackndProof> LoadPendingBackndProofs();

// Send a proof from an action's answer; an empty one means that there is nothing to send.
Task<bool> ApplyGuildContributionProof(std::string proof);
Task<> ApplyGuildCollectionRewardsProof(std::string proof);

} // namespace API
