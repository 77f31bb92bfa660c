/*
 * Guild proofs are stored on the device before they go over the bridge, and leave the list once
 * their outcome is final. QueueBackndProofAndDrain stores a proof, then starts a drain or joins
 * the running one. The drain sends the oldest entry and judges the answer: it either removes the
 * entry and goes on, or keeps it and stops. The stored list is the state that queueing and
 * draining share, so changes load it anew and write it back whole.
 */
#include "session/api/pending_proofs.h"

#include "core/account/account.h"
#include "core/local/stored_list.h"
#include "engine/device/log.h"
#include "session/backend/bridge.h"
#include "session/guild/guild_cache.h"

#include <algorithm>

using API::PendingBackndProof;

namespace {

constexpr std::string_view kPrefix = "[Orvane:BackndProofQueue]";
constexpr const char* kContribution = "ApplyGuildContribution";
constexpr const char* kCollection = "ApplyGuildCollectionRewards";

using Queue = StoredList<PendingBackndProof>;

// Each player's own: another one on this device never sends it.
Queue Stored()
{
    const std::string user = Orvane::Account ? Orvane::Account->UserId : "";
    return Queue("PendingBackndProofQueue_" + (user.empty() ? "unknown" : user));
}

// Makes the same id for the same proof, which is how a repeated one is recognised. With the nonce
// "a1", a contribution becomes "ApplyGuildContribution:a1"; a proof that can't be parsed or has no
// nonce stands in the id as a whole.
std::string GetBackndProofId(const std::string& action, const std::string& proof)
{
    const std::optional<JsonValue> content = Json::Parse<JsonValue>(proof);
    const std::string nonce = content ? (*content)["nonce"].ToText() : "";
    return action + ":" + (nonce.empty() ? proof : nonce);
}

void Remove(const Queue& queue, const std::string& id)
{
    std::vector<PendingBackndProof> list = queue.Load();
    std::erase_if(list, [&id](const PendingBackndProof& proof) { return proof.id == id; });
    queue.Save(list);
}

// Overwrites only an entry that is still listed. One that was pushed out meanwhile, as the oldest
// of too many, is not put back.
void Note(const Queue& queue, const PendingBackndProof& changed)
{
    std::vector<PendingBackndProof> list = queue.Load();
    for (PendingBackndProof& proof : list)
        if (proof.id == changed.id)
            proof = changed;
    queue.Save(list);
}

enum class Outcome
{
    Taken,
    Refused, // for good
    Later
};

Outcome Judge(const PendingBackndProof& proof, const Bridge::Answer& answer)
{
    if (!answer.refusal.empty()) {
        // An earlier attempt may have got through although its answer was lost. The proof then
        // counts as done, and the guild cache is left as it is.
        if (answer.refusal == "ProofAlreadyUsed")
            return Outcome::Taken;
        const bool isFinal = answer.refusal == "InvalidProof" || answer.refusal == "InvalidUser" ||
                             answer.refusal == "ProofExpired" || answer.refusal == "UnknownAction";
        return isFinal ? Outcome::Refused : Outcome::Later;
    }
    if (answer.payload.empty())
        return Outcome::Later;
    // The payload goes to the cache that fits the action. An action that is neither of the two
    // can't be applied by a repeat, so its proof is dropped; statue data that the cache doesn't
    // accept is asked for again later.
    if (proof.action == kContribution)
        GuildCache::ApplyContribution(answer.payload);
    else if (proof.action != kCollection)
        return Outcome::Refused;
    else if (!GuildCache::ApplyStatueData(answer.payload))
        return Outcome::Later;
    return Outcome::Taken;
}

// Ends when the list is empty or at the first proof that must wait. That proof also holds up the
// younger ones, and the next drain begins with it again.
Task<> Drain(Queue queue)
{
    RunToEnd();
    for (;;) {
        const std::vector<PendingBackndProof> list = queue.Load(); // anew each time: more may have come
        const auto next = std::ranges::min_element(list, {}, &PendingBackndProof::createdAtUnixMs);
        if (next == list.end())
            co_return;
        PendingBackndProof proof = *next;
        ++proof.attempts;
        proof.lastError.clear();
        Note(queue, proof); // before the call, which may be the last thing that this program does
        const JsonObject parameters{{"proof", proof.proof}};
        const Bridge::Answer answer = co_await Bridge::Call(proof.action, parameters);
        switch (Judge(proof, answer)) {
        case Outcome::Refused:
            Log::Warning("{} drop proof id={}, error={}", kPrefix, proof.id, answer.refusal);
            [[fallthrough]];
        case Outcome::Taken:
            Remove(queue, proof.id);
            break;
        case Outcome::Later:
            proof.lastError = answer.refusal.empty() ? "NoAnswer" : answer.refusal;
            Note(queue, proof);
            Log::Warning("{} keep proof id={}, attempts={}, error={}", kPrefix, proof.id, proof.attempts,
                         proof.lastError);
            co_return;
        }
    }
}

} // namespace

std::vector<PendingBackndProof> API::LoadPendingBackndProofs()
{
    return Stored().Load();
}

Task<> API::DrainPendingBackndProofs()
{
    static Task<> running; // several callers wait for the same one
    if (running.IsDone())
        running = Drain(Stored());
    return running;
}

Task<bool> API::QueueBackndProofAndDrain(std::string action, std::string proof)
{
    if (proof.empty())
        co_return true;
    const Queue queue = Stored();
    const std::string id = GetBackndProofId(action, proof);
    std::vector<PendingBackndProof> list = queue.Load();
    // A proof that is already listed keeps its first time and its count of attempts, but the drain
    // below still runs for it.
    if (std::ranges::find(list, id, &PendingBackndProof::id) == list.end()) {
        list.push_back({.id = id, .action = action, .proof = proof, .createdAtUnixMs = Time::UtcMilliseconds()});
        // New entries go to the back, so the front is the one that was queued first.
        while (list.size() > MaxPendingBackndProofCount) {
            Log::Error("{} lost the oldest proof: {}", kPrefix, list.front().id);
            list.erase(list.begin());
        }
        queue.Save(list);
    }
    co_await DrainPendingBackndProofs();
    // A drain that was nearly over may have missed it.
    const auto isWaiting = [&] {
        const std::vector<PendingBackndProof> left = queue.Load();
        return std::ranges::find(left, id, &PendingBackndProof::id) != left.end();
    };
    // True means that the proof is no longer listed, which includes one that was refused for good.
    co_return !isWaiting();
}

Task<bool> API::ApplyGuildContributionProof(std::string proof)
{
    return QueueBackndProofAndDrain(kContribution, std::move(proof));
}

Task<> API::ApplyGuildCollectionRewardsProof(std::string proof)
{
    co_await QueueBackndProofAndDrain(kCollection, std::move(proof));
}
