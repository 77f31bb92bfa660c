/*
 * Carries out what members do for their guild. Most actions take two steps: the bridge does the
 * guild's part and answers with a proof, and a game action then takes that proof to change the
 * save, so the second step can't run before the first has succeeded. AskGuild makes the bridge
 * calls, AskGuildAndReport adds a report of failures, and ChangeCollection puts an answer that
 * needs no second step into GuildCache. Gifts go another way, as letters in the player's mailbox.
 */
#include "session/api/guild_actions.h"

#include "core/account/account.h"
#include "core/analytics/error_report.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/popups/toast_manager.h"
#include "engine/crypto/crypto.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/guild/guild_statue_helper.h"
#include "rules/items/item_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"
#include "session/api/guilds.h"
#include "session/api/posts.h"
#include "session/backend/bridge.h"
#include "session/clock/server_manager.h"
#include "session/guild/guild_cache.h"
#include "session/guild/pending_proofs.h"

#include <map>

namespace {

// Both the action sent to the bridge and the value that AskGuildAndReport compares with to choose
// the shorter name for errors.
constexpr const char* kDraw = "GachaGuildCollection";

struct GuildBridgeFailureReport : FailureReport
{
    std::string action, stage, guildId, guildName, guildMasterNickname;
    RECORD(type, action, stage, errorName, detail, guildId, guildName, guildMasterNickname, userId, nickname,
           updateCount, version, platform);
};

// Tells the makers that the bridge failed to do the guild's part of an action.
void ReportGuildBridgeFailure(const std::string& action, const std::string& stage, const std::string& errorName,
                              std::string_view detail)
{
    // Without a cached guild the report still goes out, with the guild's fields at their defaults.
    const GuildInfo* cached = GuildCache::Get();
    const GuildInfo guild = cached ? *cached : GuildInfo();
    // The inner braces fill the FailureReport base, the rest follows the order in which the struct
    // declares its fields. They are all strings, so a changed order would still compile and mix
    // them up.
    const GuildBridgeFailureReport report{
        {"GuildBridgeFailure", errorName, detail}, action, stage, guild.inDate, guild.guildName, guild.masterNickname};
    FailureReport::Send("[GuildBridge]", Json::Write(report));
}

// Asks the bridge for the guild's part of an action. It answers with a proof, or with what the guild has now. After a
// refusal the guild is read anew, as what the player saw was old.
Task<Bridge::Answer> AskGuild(std::string action, JsonObject parameters)
{
    const Bridge::Answer answer = co_await Bridge::Call(std::move(action), std::move(parameters));
    // A missing answer tells nothing about the guild, so only a real refusal makes the cache
    // reload. The reload is awaited: callers that see a refusal find the cache already read anew.
    if (!answer.refusal.empty() && answer.refusal != Bridge::kNoAnswer)
        co_await API::RefreshGuildCache();
    co_return answer;
}

// The same where the makers want to hear of each failure.
Task<Bridge::Answer> AskGuildAndReport(std::string action, JsonObject parameters)
{
    // The action is copied here, not moved, as the reports below still need it.
    const Bridge::Answer answer = co_await AskGuild(action, std::move(parameters));
    // A draw that nobody answers is reported as GuildCollectionBridgeCallFailed; a shop purchase
    // that fails without a refusal as BuyGuildShopEmptyPayload.
    const std::string name = action == kDraw ? "GuildCollection" : action; // in the names of errors
    if (answer.refusal == Bridge::kNoAnswer)
        ReportGuildBridgeFailure(action, "BridgeCall", name + "BridgeCallFailed", "");
    else if (!answer)
        ReportGuildBridgeFailure(action, "ServerResult",
                                 answer.refusal.empty() ? name + "EmptyPayload" : answer.refusal, answer.payload);
    co_return answer;
}

// An answer that failed without a refusal leaves errorName empty.
ApiCallBack Refused(const Bridge::Answer& answer)
{
    return {.errorName = answer.refusal};
}

// Success means that the bridge agreed and that the cache took the payload. If ApplyStatueData
// turns the payload down, the caller sees a failure without an error name.
Task<ApiCallBack> ChangeCollection(std::string action, JsonObject parameters)
{
    const Bridge::Answer answer = co_await AskGuildAndReport(std::move(action), std::move(parameters));
    if (!answer)
        co_return Refused(answer);
    co_return ApiCallBack{.success = GuildCache::ApplyStatueData(answer.payload)};
}

} // namespace

GuildMemberActivity API::GetMyGuildActivity()
{
    UserEquipped& equipped = LocalSaving::GetEquipped();
    const UserEquipped::Preset& preset = equipped.GetPreset();
    GuildMemberActivity look{.lan = static_cast<int>(LocalSaving::GetOption().lan),
                             .hero = static_cast<int>(preset.heroType),
                             .lv = HeroData::info().GetAccountLv(),
                             .sk = preset.GetSkinID(preset.heroType)};
    // The first weapon of each sort in the list wins, as 0 marks a place that is still open. A
    // sort that isn't worn keeps its 0.
    for (const ItemData::Item* item : ItemHelper::GetEquippedItems(equipped)) {
        const ItemSort sort = ItemHelper::GetItemSort(item->t);
        if (sort == ItemSort::MainWeapon && look.mw == 0)
            look.mw = static_cast<int>(item->t);
        if (sort == ItemSort::SubWeapon && look.sw == 0)
            look.sw = static_cast<int>(item->t);
    }
    return look;
}

Task<bool> API::UpdateMyGuildActivity()
{
    if (!GuildCache::Get() || !Orvane::Account)
        co_return false;
    // Copied before the wait, since the account may be another one, or gone, when the bridge
    // answers.
    const std::string nickname = Orvane::Account->Nickname;
    const JsonObject parameters{{"activity", Json::Write(GetMyGuildActivity())}};
    const Bridge::Answer answer = co_await AskGuild("UpdateGuildActivity", parameters);
    const auto activity = Json::Parse<GuildMemberActivity>(answer.payload); // with the attendance that the guild counts
    // The guild is fetched again because the wait may have replaced or emptied the cache. An
    // answer that can't be parsed changes nothing here, yet the call still returns true, as the
    // bridge has accepted it.
    if (GuildInfo* guild = answer && activity ? GuildCache::Get() : nullptr) {
        guild->memberActivities[nickname] = *activity;
        EventManager::Invoke_Event(UEventType::GuildInfoUpdated);
    }
    co_return static_cast<bool>(answer);
}

Task<ApiCallBack> API::ExpandMaxMember(int currentMax)
{
    RunToEnd();
    const JsonObject parameters{{"currentMax", currentMax}};
    const Bridge::Answer answer = co_await AskGuildAndReport("ExpandGuildMember", parameters);
    if (!answer)
        co_return Refused(answer);
    const JsonObject body{{"cnt", currentMax}, {"proof", answer.payload}};
    ApiCallBack done = co_await TryRunOrvaneGameAction("expandguildmembergame", body);
    // On success etc carries the new limit of members. The else is taken after a failure, and also
    // when no guild is cached any more; the result doesn't wait for that reload.
    if (GuildInfo* guild = done.success ? GuildCache::Get() : nullptr)
        guild->maxMemberCount = done.etc;
    else
        RefreshGuildCache();
    co_return done;
}

Task<ApiCallBack> API::GetGuildQuestScoreReward(int idx)
{
    RunToEnd();
    // Contributions that still wait are sent first, or the guild would judge the claim without
    // them.
    co_await DrainPendingBackndProofs();
    const JsonObject parameters{{"idx", idx}};
    const Bridge::Answer answer = co_await AskGuild("ClaimGuildQuestScoreReward", parameters);
    if (!answer)
        co_return Refused(answer);
    const JsonObject body{{"idx", idx}, {"proof", answer.payload}};
    co_return co_await TryRunOrvaneGameAction("getguildquestscorereward", body);
}

Task<ApiCallBack> API::BuyGuildShop(int slotIdx, DateTime drawn)
{
    RunToEnd();
    // Only the day is sent, without the time, so the hour at which the goods were drawn makes no
    // difference.
    const JsonObject parameters{{"idx", slotIdx}, {"day", drawn.ToText("yyyy-MM-dd")}};
    const Bridge::Answer answer = co_await AskGuildAndReport("BuyGuildShop", parameters);
    // Awaited before the refusal is returned, so that a caller who then draws the shop again
    // already does it with the corrected clock.
    if (answer.refusal == kGuildShopDayOver)
        co_await ServerManager::CalculateServerTime();
    if (!answer)
        co_return Refused(answer);
    const JsonObject body{{"idx", slotIdx}, {"proof", answer.payload}};
    co_return co_await TryRunOrvaneGameAction("buyguildshop", body);
}

// ---- The collection

Task<ApiCallBack> API::SetGuildCollectionEquip(GuildCollectionSort sort, int type)
{
    // Not a coroutine itself: it hands on the task of ChangeCollection, which takes its parameters
    // by value and so keeps them alive through its waits.
    return ChangeCollection("SetGuildCollectionEquip", {{"sort", sort}, {"type", type}});
}

Task<ApiCallBack> API::LvUpGuildCollection(GuildCollectionSort sort, int type)
{
    JsonObject parameters{{"sort", sort}, {"type", type}};
    const GuildInfo* guild = GuildCache::Get();
    // A piece that isn't in the cached list is sent without a level.
    if (guild && guild->statueData) // its present level, so that a repeat doesn't raise it twice
        if (const auto* item = FindEntry(guild->statueData->GetList(sort), type, &GuildCollectionItem::t))
            parameters.push_back({"level", item->l});
    return ChangeCollection("LvUpGuildCollection", std::move(parameters));
}

namespace {

struct GuildCollectionGachaEntry
{
    GuildCollectionSort sort{};
    int type = 0;
    RECORD(sort, type);
};

// The answer to a draw. gs stays raw JSON because ApplyStatueData takes text: it is written out
// again and passed on.
struct GuildCollectionGachaPayload
{
    JsonValue gs;
    std::vector<GuildCollectionGachaEntry> results;
    RECORD(gs, results);
};

} // namespace

Task<std::optional<API::GuildCollectionDraw>> API::GachaGuildStatue(int count)
{
    RunToEnd();
    const GuildInfo* guild = GuildCache::Get();
    // Checked against the cache before anything is sent. The master is known by his account's
    // inDate, not by his nickname.
    if (!guild || !Orvane::Account || guild->masterInDate != Orvane::Account->Indate) {
        Toast("Str_GuildNotMaster");
        co_return std::nullopt;
    }
    // Any count other than 1 gets the price of five.
    const int cost = count == 1 ? GuildStatueHelper::GACHA_COST_X1 : GuildStatueHelper::GACHA_COST_X5;
    if (guild->totalGoods3 < cost) {
        Toast("Str_NotEnough", Lan::Get("Str_GuildRune"));
        co_return std::nullopt;
    }
    static std::map<int, std::string> unanswered; // ids of draws, by which the guild knows what it has drawn already
    // try_emplace keeps an id that is already there. If a draw of 5 gets no answer, the next draw
    // of 5 sends the same id, while a draw of 1 has its own. The ids live in memory and end with
    // the process.
    const std::string id = unanswered.try_emplace(count, Crypto::NewGuid()).first->second;
    const JsonObject parameters{{"count", count}, {"actionId", id}};
    const Bridge::Answer answer = co_await AskGuildAndReport(kDraw, parameters);
    // An answer, even a refusal, settles the draw, so the next one needs a new id. Keeping the old
    // one would make it look like a repeat.
    if (answer.refusal != Bridge::kNoAnswer)
        unanswered.erase(count);
    if (!answer) {
        TellFailure(Refused(answer));
        co_return std::nullopt;
    }
    const std::string& payload = answer.payload;
    const auto drawn = Json::Parse<GuildCollectionGachaPayload>(payload);
    if (!drawn || !GuildCache::ApplyStatueData(Json::Write(drawn->gs))) {
        ReportGuildBridgeFailure(kDraw, "PayloadParse", "GuildCollectionInvalidPayload", payload);
        TellFailure({});
        co_return std::nullopt;
    }
    // Takes the whole payload, not just gs as above.
    GuildCache::ApplyContribution(payload); // the runes that are left
    GuildCollectionDraw results;
    for (const GuildCollectionGachaEntry& entry : drawn->results)
        results.push_back({entry.sort, entry.type});
    co_return results;
}

// ---- Gifts

Task<std::optional<std::vector<GuildBoxMeta>>> API::GetUnclaimedGuildBoxes()
{
    constexpr std::string_view kGift = "GuildBox_";
    constexpr int kMost = 100;
    const std::optional<JsonList> letters = co_await TryListBackndPosts(PostType::User, kMost);
    if (!letters)
        co_return std::nullopt;
    std::vector<GuildBoxMeta> boxes;
    // The index follows the prefix: GuildBox_3 gives 3, and an ending that isn't a number gives 0.
    // The letter's inDate is kept as time, and ClaimGuildBox later uses it to name the letter.
    for (const JsonValue& letter : *letters)
        if (const std::string_view content = letter["content"].Text(); content.starts_with(kGift))
            boxes.push_back({.idx = ParseInt(content.substr(kGift.size())).value_or(0),
                             .sender = letter["title"].ToText(),
                             .senderUid = {},
                             .time = letter["inDate"].ToText()});
    co_return boxes;
}

Task<std::optional<std::vector<Reward>>> API::ClaimGuildBox(GuildBoxMeta box)
{
    RunToEnd();
    PendingBackndPostClaim claim;
    claim.postType = PostType::User;
    claim.inDate = box.time;
    const std::optional<ApiCallBack> done = co_await ReceiveAndClaimBackndPost(claim);
    // None stands for a missing answer as well as for a refusal; an empty list means that the
    // claim went through without rewards.
    co_return done && done->success ? std::optional(done->listRewards) : std::nullopt;
}
