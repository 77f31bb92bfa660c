/*
 * Lists the backend's posts and turns them into claims that outlast the program. A claim comes
 * either from a post received directly or from a proof that the bridge signed, and both ways end
 * in Submit, which stores it, sends it as a game action, and then removes or keeps it.
 * DrainPendingBackndPostClaims sends again what was kept. The stored queue of the signed-in player
 * links these steps, and the claim's id ties each update to its entry.
 */
#include "session/api/posts.h"

#include "core/account/account.h"
#include "core/analytics/error_report.h"
#include "core/local/stored_list.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "engine/time/async.h"
#include "rules/save/server_data.h"
#include "rules/shared/posts.h"
#include "rules/shop/reward_choices.h"
#include "rules/shop/shop_rules.h"
#include "session/backend/bridge.h"
#include "session/cloud/cloud_manager.h"
#include "session/cloud/special_action.h"

#include <algorithm>

using API::PendingBackndPostClaim;
using Shared::PostProof;
using Shared::PostRequest;
using Queue = StoredList<PendingBackndPostClaim>;

namespace {

const SpecialAction claimPostReward{"claimbackndpostreward", {.tellsReason = true}};

constexpr std::string_view kPrefix = "[BackndPost]", kDirectPrefix = "[BackndPostDirect]";
constexpr int kNotFound = 404;

// Each player has a queue of his own, so that another one on this device never sends his claims.
Queue OwnQueue()
{
    return Queue("PendingBackndPostClaimQueue_" + Orvane::UserId("unknown"));
}

void Remove(const Queue& queue, const std::string& id)
{
    queue.Remove([&id](const PendingBackndPostClaim& claim) { return claim.id == id; });
}

// Replaces the claim with the same id or adds a new one, so sending again never makes a second
// entry. Sorting by time puts the oldest in front, where the surplus is cut: a 51st claim pushes
// out the one that was created first.
void Upsert(const Queue& queue, const PendingBackndPostClaim& claim)
{
    std::vector<PendingBackndPostClaim> list = queue.Load();
    auto* found = FindEntry(list, claim.id, &PendingBackndPostClaim::id);
    if (!found)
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

// Looks for the names anywhere in the error, so one with a detail behind it, such as
// "InvalidRequest:PlayMap.NoStart", counts as well.
bool IsPermanentFailure(std::string_view errorName)
{
    return std::ranges::any_of(std::initializer_list<std::string_view>{"InvalidRequest", PostProof::kInvalid,
                                                                       PostProof::kJsonInvalid,
                                                                       PostProof::kMissingField, PostProof::kExpired},
                               [errorName](std::string_view name) { return errorName.find(name) != errorName.npos; });
}

// Only a signature mismatch runs out of attempts. The count is raised before sending, so with a
// limit of 3 the claim is kept after the first and second mismatch and dropped after the third.
// Other errors that aren't permanent keep it however often it was sent.
bool IsRetryExhausted(std::string_view errorName, int attempts)
{
    return attempts >= API::MaxPendingBackndPostClaimAttempts &&
           errorName.find(PostProof::kSignatureMismatch) != errorName.npos;
}

// Sends one claim and settles its place in the queue. `claim` is a copy of its own, since its
// attempts and last error change here before they are written back.
Task<ApiCallBack> Submit(PendingBackndPostClaim claim)
{
    RunToEnd();
    // Taken once, before the wait, so that the outcome is written to the queue the claim was
    // stored in, even if another player has signed in meanwhile.
    const Queue queue = OwnQueue();
    ++claim.attempts;
    claim.lastError.clear();
    Upsert(queue, claim); // before the call, which may be the last thing that this program does
    // An empty proof marks a post that was received directly. The service then gets the claim's id
    // and the post's details in place of the proof.
    const bool isDirect = claim.proof.empty();
    JsonObject body{{"rewards", API::ToJson(claim.rewards)}};
    if (isDirect) {
        body.push_back({"claimId", claim.id});
        body.push_back({"postType", claim.postType});
        body.push_back({"rankType", claim.rankType});
        body.push_back({"rank", claim.rank});
    } else {
        body.push_back({"proof", claim.proof});
    }
    const std::string action = isDirect ? "claimbackndpostdirect" : std::string(claimPostReward);
    ApiCallBack done = co_await API::TryRunOrvaneGameAction(action, body);
    if (done.success) {
        Remove(queue, claim.id);
        co_return done;
    }
    // An error without a name still leaves a trace in the stored claim. "Unknown" matches neither
    // rule for dropping, so such a claim is kept.
    claim.lastError = done.errorName.empty() ? "Unknown" : done.errorName;
    const bool isDropped = IsPermanentFailure(claim.lastError) || IsRetryExhausted(claim.lastError, claim.attempts);
    isDropped ? Remove(queue, claim.id) : Upsert(queue, claim);
    Log::Warning("{} {} claim id={}, attempts={}, error={}", isDirect ? kDirectPrefix : kPrefix,
                 isDropped ? "drop" : "keep", claim.id, claim.attempts, claim.lastError);
    co_return done;
}

// RECORD names fields of the base next to those declared here, so that both are written into one
// flat report.
struct BackndPostFailureReport : FailureReport
{
    std::string stage, postType;
    int postTypeValue = 0;
    std::string inDate;
    RECORD(type, stage, errorName, detail, postType, postTypeValue, inDate, userId, updateCount, version, platform);
};

// Tells the makers that a post could not be proven.
ApiCallBack Fail(PostType type, const std::string& inDate, const std::string& stage, const std::string& errorName,
                 std::string_view detail)
{
    const char* name = type == PostType::Admin ? "Admin" : type == PostType::User ? "User" : "Rank";
    // The inner braces fill the base; the values after them follow the order in which the fields
    // are declared, so a new field must keep to that order.
    const BackndPostFailureReport report{
        {"BackndPostBridgeFailure", errorName, detail}, stage, name, static_cast<int>(type), inDate};
    FailureReport::Send(kPrefix, Json::Write(report));
    return {.errorName = errorName};
}

bool HasChoice(Chart chart, int row)
{
    return std::ranges::any_of(ShopRules::GetRewards(chart, row),
                               [](const Reward& reward) { return !RewardChoices::Of(reward).empty(); });
}

// An item without "_t" is a row of the contents table, named by "ParserID". Otherwise the reward
// itself may offer a choice, or, for an InApp reward, one of the rewards in its shop row may.
bool HasChoice(const JsonValue& item)
{
    if (!item.Has("_t"))
        return HasChoice(Chart::Chart_ContentsReward, item["ParserID"].ToInt());
    const auto type = static_cast<RewardType>(item["_t"].ToInt());
    return !RewardChoices::Of({.t = type, .c = 1}).empty() ||
           (type == RewardType::InApp && HasChoice(Chart::Chart_Shop, item["_id"].ToInt()));
}

} // namespace

Task<std::optional<JsonList>> API::TryListBackndPosts(PostType postType, int limit)
{
    const JsonObject body{{"kind", postType}, {"limit", limit}};
    const Backend::Reply reply = co_await Backend::Call(PostRequest::kList, body);
    co_return reply.IsSuccess() ? std::optional(reply.json["postList"].List()) : std::nullopt;
}

// Stops at the first kind that has a post, for which a limit of 1 is enough. A kind that can't be
// listed ends the search with none, because "no posts" would then be a guess.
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

// The order is store, receive, claim. If the backend gives no clear answer to the receiving, the
// stored claim stays and a later drain settles it.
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
    // The backend doesn't have this post, so there is nothing to claim, and keeping the entry
    // would only bring refusals.
    if (received.statusCode == kNotFound) {
        Remove(OwnQueue(), claim.id);
        co_return ApiCallBack{.isRefused = true, .errorName = "MailNotFound"};
    }
    if (!received.IsSuccess())
        co_return std::nullopt;
    // Nobody waits for the deletion: the claim goes on whether or not it works.
    if (claim.postType == PostType::User)
        Backend::Call(PostRequest::kDelete, post);
    co_return co_await Submit(std::move(claim));
}

// Decides whether the player's choice must go along with the proof. A user's post names a table
// row in its content: "ContentsReward_12" gives row 12, while other text gives 0 and so no choice.
// Other posts are searched item by item, and an entry without "item" counts as a choice.
bool API::BackndPostProofContainsSelectReward(std::string_view text)
try {
    constexpr std::string_view kContentsReward = "ContentsReward_";
    PostProof proof;
    const std::optional<JsonValue> post =
        proof.Read(text).empty() ? Json::Parse<JsonValue>(proof.postJson) : std::nullopt;
    if (!post)
        return true;
    if (proof.postType == static_cast<int>(PostType::User)) {
        const std::string_view content = (*post)["content"].Text();
        const int row =
            content.starts_with(kContentsReward) ? ParseInt(content.substr(kContentsReward.size())).value_or(0) : 0;
        return row > 0 && HasChoice(Chart::Chart_ContentsReward, row);
    }
    return std::ranges::any_of((*post)["items"].List(),
                               [](const JsonValue& entry) { return !entry.Has("item") || HasChoice(entry["item"]); });
} catch (const std::exception&) { // unknown, so the player's choice is sent along
    return true;
}

// Until the proof has been read without a fault, each failure is reported and returned with
// nothing stored. Only a readable proof becomes a claim.
Task<ApiCallBack> API::ClaimBackndPostReward(PostType postType, std::string inDate, std::vector<Reward> rewards)
{
    RunToEnd();
    const int kind = static_cast<int>(postType);
    const JsonObject parameters{{"postType", kind}, {"inDate", inDate}};
    const Bridge::Answer answer = co_await Bridge::Call("ClaimBackndPost", parameters);
    if (answer.refusal == Bridge::kNoAnswer)
        co_return Fail(postType, inDate, "BridgeCall", "BackndPostBridgeCallFailed", "");
    const std::string fault = answer.refusal.empty() ? PostProof().Read(answer.payload) : answer.refusal;
    if (!fault.empty())
        co_return Fail(postType, inDate, "ProofRead", fault, answer.payload);
    // Rewards that the caller passed for a post without a choice are not sent.
    if (!BackndPostProofContainsSelectReward(answer.payload))
        rewards.clear();
    PendingBackndPostClaim claim{.id = std::to_string(kind) + ":" + inDate,
                                 .postType = postType,
                                 .inDate = inDate,
                                 .rewards = std::move(rewards),
                                 .createdAtUnixMs = Time::UtcMilliseconds(),
                                 .proof = answer.payload};
    co_return co_await Submit(std::move(claim)); // which stores it first
}

std::vector<PendingBackndPostClaim> API::LoadPendingBackndPostClaims()
{
    return OwnQueue().Load();
}

// Callers take turns, and each loads the queue only when its turn has come, so it doesn't send
// again what the one before has settled. Claims that are stored during the loop wait for the next
// drain.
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
            break; // the service can't be reached, so the others would fail, too
    }
    co_return brought;
}
