/*
 * Keeps proofs in a list on the device and sends them one after another, until each is taken or
 * refused for good. A new proof is saved first; then DrainOnce starts or joins the single run of
 * Drain, which calls the backend, lets Judge turn the answer into an Outcome and pass its payload
 * to GuildCache, and updates the list. Note, Trim and the adding of a proof load the list afresh
 * and save it whole with no await between, since others may add proofs while a call is under way.
 */
#include "session/guild/pending_proofs.h"

#include "core/account/account.h"
#include "core/local/stored_list.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "session/backend/bridge.h"
#include "session/guild/guild_cache.h"

#include <algorithm>
#include <set>

using API::PendingBackndProof;

namespace {

constexpr std::string_view kPrefix = "[Orvane:BackndProofQueue]";
constexpr const char* kContribution = "ApplyGuildContribution";
constexpr const char* kCollection = "ApplyGuildCollectionRewards";

using Queue = StoredList<PendingBackndProof>;

// Each player has a queue of his own, so that another one on this device never sends his proofs.
Queue QueueOf(const std::string& user)
{
    return Queue("PendingBackndProofQueue_" + user);
}

// The action is part of the id, so nonce 7 gives "ApplyGuildContribution:7", which differs from a
// collection proof with the same nonce. A proof that isn't JSON or has no nonce is identified by
// its whole text.
std::string GetBackndProofId(const std::string& action, const std::string& proof)
{
    const std::optional<JsonValue> content = Json::Parse<JsonValue>(proof);
    const std::string nonce = content ? (*content)["nonce"].ToText() : "";
    return action + ":" + (nonce.empty() ? proof : nonce);
}

// Replaces the entry with the same id. When it is gone from the list, nothing is added back.
void Note(const Queue& queue, const PendingBackndProof& changed)
{
    std::vector<PendingBackndProof> list = queue.Load();
    for (PendingBackndProof& proof : list)
        if (proof.id == changed.id)
            proof = changed;
    queue.Save(list);
}

// New proofs are appended, so the front is the oldest: of 102 proofs, the first two go.
void Trim(const Queue& queue)
{
    std::vector<PendingBackndProof> list = queue.Load();
    if (list.size() <= API::MaxPendingBackndProofCount)
        return;
    while (list.size() > API::MaxPendingBackndProofCount) {
        Log::Error("{} lost the oldest proof: {}", kPrefix, list.front().id);
        list.erase(list.begin());
    }
    queue.Save(list);
}

enum class Outcome
{
    Taken,
    Refused,    // for good
    Later,      // not now
    Unreachable // nothing can be sent
};

Outcome Judge(const PendingBackndProof& proof, const Bridge::Answer& answer)
{
    if (answer.refusal == Bridge::kNoAnswer)
        return Outcome::Unreachable;
    // An earlier attempt may have reached the backend although its answer was lost, so this counts
    // as success. Nothing is applied to the cache, as there is no payload to use.
    if (answer.refusal == Shared::OVErrors::ProofAlreadyUsed)
        return Outcome::Taken;
    if (answer.refusal == Shared::OVErrors::InvalidProof || answer.refusal == Shared::OVErrors::InvalidUser ||
        answer.refusal == Shared::OVErrors::ProofExpired || answer.refusal == Shared::OVErrors::NotGuildMember ||
        answer.refusal == Shared::OVErrors::UnknownAction)
        return Outcome::Refused;
    // Any other refusal may pass, so the proof is kept.
    if (!answer)
        return Outcome::Later;
    if (proof.action == kContribution)
        GuildCache::ApplyContribution(answer.payload);
    else if (!GuildCache::ApplyStatueData(answer.payload))
        return Outcome::Later;
    return Outcome::Taken;
}

using Ids = std::set<std::string>;

Task<Ids> Drain(std::string user) // gives the ids of those that were taken
{
    RunToEnd();
    const Queue queue = QueueOf(user);
    Ids tried, taken;
    for (;;) {
        std::vector<PendingBackndProof> list = queue.Load(); // each time, as more may have come
        std::erase_if(list, [&tried](const PendingBackndProof& proof) { return tried.contains(proof.id); });
        const auto next = std::ranges::min_element(list, {}, &PendingBackndProof::createdAtUnixMs);
        // The player can change during an await, so this is checked before each call and not just
        // at the start.
        if (next == list.end() ||
            user != Orvane::UserId("unknown")) // the backend would refuse another player's for good
            co_return taken;
        PendingBackndProof proof = *next;
        // A proof that is kept stays in the list; without this mark the loop would pick it again
        // at once and never end.
        tried.insert(proof.id);
        ++proof.attempts;
        proof.lastError.clear();
        Note(queue, proof); // before the call, which may be the last thing that this program does
        const JsonObject parameters{{"proof", proof.proof}};
        const Bridge::Answer answer = co_await Bridge::Call(proof.action, parameters);
        const Outcome outcome = Judge(proof, answer);
        if (outcome == Outcome::Taken)
            taken.insert(proof.id);
        if (outcome == Outcome::Taken || outcome == Outcome::Refused) {
            queue.Remove([&proof](const PendingBackndProof& sent) { return sent.id == proof.id; });
        } else {
            // Without a refusal, the proof is here because its payload held no usable statue data.
            proof.lastError = answer.refusal.empty() ? "Unusable" : answer.refusal;
            Note(queue, proof);
        }
        if (outcome != Outcome::Taken)
            Log::Warning("{} {} proof id={}, attempts={}, error={}", kPrefix,
                         outcome == Outcome::Refused ? "drop" : "keep", proof.id, proof.attempts, answer.refusal);
        // The remaining proofs would fail as well; they stay untouched, with their attempts not
        // counted up.
        if (outcome == Outcome::Unreachable)
            co_return taken;
    }
}

// Callers at the same time share one run, which also sends what is added meanwhile.
Task<Ids> DrainOnce()
{
    static Task<Ids> running;
    static std::string user;
    // A run for another player must end first. It is a loop because several callers may wake: the
    // first starts a new run, and the next finds that one going, for the right player, and joins
    // it.
    while (!running.IsDone() && user != Orvane::UserId("unknown"))
        co_await running;
    if (running.IsDone()) {
        user = Orvane::UserId("unknown");
        running = Drain(user);
    }
    co_return co_await running;
}

} // namespace

std::vector<PendingBackndProof> API::LoadPendingBackndProofs()
{
    return QueueOf(Orvane::UserId("unknown")).Load();
}

Task<> API::DrainPendingBackndProofs()
{
    co_await DrainOnce();
}

Task<bool> API::QueueBackndProofAndDrain(std::string action, std::string proof)
{
    if (proof.empty())
        co_return true;
    const Queue queue = QueueOf(Orvane::UserId("unknown"));
    const std::string id = GetBackndProofId(action, proof);
    std::vector<PendingBackndProof> list = queue.Load();
    // A proof that is queued already keeps its first time, and with it its place in the order.
    if (!Contains(list, id, &PendingBackndProof::id)) {
        list.push_back({.id = id, .action = action, .proof = proof, .createdAtUnixMs = Time::UtcMilliseconds()});
        queue.Save(list);
    }
    const Ids taken = co_await DrainOnce();
    // Trimmed only after the run, so that a proof is lost for lack of room only when it couldn't
    // be sent.
    Trim(queue);
    // False doesn't mean lost: the proof may have been refused, or may still wait in the queue.
    co_return taken.contains(id);
}

Task<bool> API::ApplyGuildContributionProof(std::string proof)
{
    return QueueBackndProofAndDrain(kContribution, std::move(proof));
}

Task<> API::ApplyGuildCollectionRewardsProof(std::string proof)
{
    co_await QueueBackndProofAndDrain(kCollection, std::move(proof));
}
