#include "session/api/posts.h"

#include "core/account/account.h"
#include "core/local/stored_list.h"
#include "engine/time/async.h"
#include "rules/shared/posts.h"
#include "session/backend/backend.h"
#include "session/cloud/cloud_manager.h"

#include <algorithm>

using API::PendingBackndPostClaim;
using Shared::PostRequest;
using Queue = StoredList<PendingBackndPostClaim>;

namespace {

constexpr std::string_view kPrefix = "[BackndPostDirect]";

// Each player's own: another one on this device never sends it.
Queue OwnQueue()
{
    return Queue("PendingBackndPostClaimQueue_" + (Orvane::Account ? Orvane::Account->UserId : "unknown"));
}

void Remove(const Queue& queue, const std::string& id)
{
    std::vector<PendingBackndPostClaim> list = queue.Load();
    std::erase_if(list, [&id](const PendingBackndPostClaim& claim) { return claim.id == id; });
    queue.Save(list);
}

void Upsert(const Queue& queue, const PendingBackndPostClaim& claim)
{
    std::vector<PendingBackndPostClaim> list = queue.Load();
    const auto found = std::ranges::find(list, claim.id, &PendingBackndPostClaim::id);
    if (found == list.end())
        list.push_back(claim);
    else
        *found = claim;
    std::ranges::stable_sort(list, {}, &PendingBackndPostClaim::createdAtUnixMs);
    while (list.size() > API::MaxPendingBackndPostClaimCount) {
        Log::Error("{} lost the oldest claim: {}", kPrefix, list.front().id);
        list.erase(list.begin());
    }
    queue.Save(list);
}

bool IsPermanentFailure(std::string_view errorName)
{
    return errorName.find("InvalidRequest") != errorName.npos;
}

Task<ApiCallBack> Submit(PendingBackndPostClaim claim)
{
    RunToEnd();
    const Queue queue = OwnQueue();
    ++claim.attempts;
    claim.lastError.clear();
    Upsert(queue, claim); // before the call, which may be the last thing that this program does
    const JsonObject body{{"claimId", claim.id},
                          {"postType", static_cast<int>(claim.postType)},
                          {"rewards", API::ToJson(claim.rewards)},
                          {"rankType", static_cast<int>(claim.rankType)},
                          {"rank", claim.rank}};
    ApiCallBack done = co_await API::TryRunOrvaneGameAction("claimbackndpostdirect", body);
    if (done.success) {
        Remove(queue, claim.id);
        co_return done;
    }
    claim.lastError = done.errorName.empty() ? "Unknown" : done.errorName;
    const bool isDropped = IsPermanentFailure(claim.lastError);
    isDropped ? Remove(queue, claim.id) : Upsert(queue, claim);
    Log::Warning("{} {} claim id={}, attempts={}, error={}", kPrefix, isDropped ? "drop" : "keep", claim.id,
                 claim.attempts, claim.lastError);
    co_return done;
}

} // namespace

Task<std::optional<JsonList>> API::TryListBackndPosts(PostType postType, int limit)
{
    const JsonObject body{{"kind", static_cast<int>(postType)}, {"limit", limit}};
    const Backend::Reply reply = co_await Backend::Call(PostRequest::kList, body);
    co_return reply.IsSuccess() ? std::optional(reply.json["postList"].List()) : std::nullopt;
}

Task<std::optional<bool>> API::TryHasBackndPost()
{
    for (const PostType type : {PostType::Admin, PostType::User, PostType::Rank}) {
        const std::optional<JsonList> posts = co_await TryListBackndPosts(type, 1);
        if (!posts || !posts->empty())
            co_return posts ? std::optional(true) : std::nullopt;
    }
    co_return false;
}

Task<std::optional<std::vector<Shared::Mail>>> API::GetOrvaneMails()
{
    auto reply = co_await CloudManager::OrvanePost<std::vector<Shared::Mail>>("/user/getmails");
    co_return std::move(reply.result);
}

Task<ApiCallBack> API::ReceivePrivatePost(std::string inDate, std::vector<Reward> rewards)
{
    return TryRunOrvaneGameAction("receiveprivatepost", JsonObject{{"inDate", inDate}, {"rewards", ToJson(rewards)}});
}

Task<ApiCallBack> API::ClaimOrvaneGameMail(std::string mailId, std::vector<Reward> rewards)
{
    return TryRunOrvaneGameAction("claimorvanegamemail", JsonObject{{"mailId", mailId}, {"rewards", ToJson(rewards)}});
}

Task<std::optional<ApiCallBack>> API::ReceiveAndClaimBackndPost(PendingBackndPostClaim claim)
{
    RunToEnd();
    const int kind = static_cast<int>(claim.postType);
    claim.id = PostRequest{.kind = kind, .inDate = claim.inDate}.ClaimId();
    claim.createdAtUnixMs = Time::UtcMilliseconds();
    // Stored first: a post that was received and then forgotten would be lost. One that was not received is refused.
    Upsert(OwnQueue(), claim);
    const JsonObject post{{"kind", kind}, {"inDate", claim.inDate}};
    const Backend::Reply received = co_await Backend::Call(PostRequest::kReceive, post);
    if (!received.IsSuccess()) {
        if (received.statusCode != Backend::kNoAnswer) // else nobody knows whether it was
            Remove(OwnQueue(), claim.id);
        co_return std::nullopt;
    }
    if (claim.postType == PostType::User)
        Backend::Call(PostRequest::kDelete, post);
    co_return co_await Submit(std::move(claim));
}

std::vector<PendingBackndPostClaim> API::LoadPendingBackndPostClaims()
{
    return OwnQueue().Load();
}

Task<std::vector<std::vector<Reward>>> API::DrainPendingBackndPostClaims()
{
    RunToEnd();
    static AsyncLock lock;
    const AsyncLock::Guard turn = co_await lock.Enter();
    std::vector<std::vector<Reward>> brought;
    for (const PendingBackndPostClaim& claim : LoadPendingBackndPostClaims()) {
        ApiCallBack done = co_await Submit(claim);
        if (done.success && !done.listRewards.empty())
            brought.push_back(std::move(done.listRewards));
        if (!done.success && !done.isRefused)
            break; // nor would the others get through
    }
    co_return brought;
}
