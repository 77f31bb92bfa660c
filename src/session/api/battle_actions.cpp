/*
 * Begins battles, sends their results, and keeps this device's record of paid entries in step with
 * both. GameStart sends the map with the options and presets and keeps an entry when the service
 * agrees; PlayMap uses that entry up when the result is taken. In between, HasPaid finds it, and
 * the next GameStart for that map reports it as paid. KeepUnusedEntry and the subscription to late
 * answers record entries for starts that led to no battle here. All of them share the record in
 * LocalSaving::GetEtc().
 */
#include "session/api/battle_actions.h"

#include "core/account/account.h"
#include "core/diagnostics/level_up_diagnostics.h"
#include "core/local/local_saving.h"
#include "core/platform/server_clock.h"
#include "rules/maps/map_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "session/cloud/cloud_manager.h"
#include "session/cloud/special_action.h"

#include <algorithm>

namespace {

std::string SaveSummary()
{
    // Null stands for no save, so that a start can be logged before the first save has come.
    return LevelUpDiagnostics::ServerDataSummary(ServerData::HasCurrent() ? &ServerData::Current() : nullptr);
}

const SpecialAction gameStart{"gamestart", {.tellsReason = true}};
// The lobby sends the results of battles. It submits the week's score itself, and repeats a result until it is paid.
const SpecialAction playMap{"playmap",
                            {.tellsReason = true, .submitsScore = false, .isShownLate = false, .area = "PlayMap"}};

std::string NameOrNone(const ApiCallBack& done)
{
    return done.errorName.empty() ? "(empty)" : done.errorName;
}

// The player has paid for a battle that he never saw, as the answer came after he had given up waiting for it.
const Subscription late =
    CloudManager::AnsweredLate.Add([](const std::string& path, const JsonValue& body, const GameActionReply&) {
        // Late answers to other actions are passed over. The map's id is read from the request's
        // body, where GameStart put it.
        if (path == gameStart)
            LocalSaving::GetEtc().KeepEntry(body["mapId"].ToInt());
    });

} // namespace

void API::KeepUnusedEntry()
{
    const ServerData& save = ServerData::Current();
    // Zero ticks mean that the save holds no start. A map that has no data here is passed over as
    // well, so the entry is kept only for a known map whose mode is not for two.
    const MapHelper::Data* map = save.GameStartTicks != 0 ? MapHelper::FindData(save.GameStartMapId) : nullptr;
    if (map && !map->mode().isForTwo) // a match's entry is used when it begins
        LocalSaving::GetEtc().KeepEntry(map->id);
}

bool API::HasPaid(int mapId)
{
    return LocalSaving::GetEtc().HasEntry(mapId);
}

Task<ApiCallBack> API::GameStart(int mapId)
{
    constexpr const char* kArea = "GameStart";
    RunToEnd();
    LevelUpDiagnostics::Log(kArea, "request mapId={0} serverTime={1:o} {2} {3}", mapId, ServerClock::Now(),
                            LevelUpDiagnostics::AccountSummary(), SaveSummary());
    // Must come before the copies are taken, so that the presets sent are the ones already fitted
    // to the current save.
    if (ServerData::HasCurrent())
        LocalSaving::SanitizeEquippedForServerData(ServerData::Current());
    // Copies: what the player changes while this is under way stays unsent.
    const UserOption option = DeepCopy<UserOption>(LocalSaving::GetOption());
    const UserEquipped equipped = DeepCopy<UserEquipped>(LocalSaving::GetEquipped());
    const Account::AccountType accountType = Account::SavedAccountType();
    LevelUpDiagnostics::Log(kArea, "send mapId={0} accountType={1} optionDirty={2} equippedDirty={3}", mapId,
                            static_cast<int>(accountType), LocalSaving::IsOptionDirty(),
                            LocalSaving::IsEquippedDirty());
    // isPaid is read at this moment: if an entry for this map was kept after an earlier start, the
    // service hears of it with this one.
    const JsonObject body{{"mapId", mapId},
                          {"isPaid", HasPaid(mapId)},
                          {"userOption", ToJson(option)},
                          {"userEquipped", ToJson(equipped)},
                          {"accountType", accountType}};
    const ApiCallBack done = co_await TryRunOrvaneGameAction(gameStart, body);
    LevelUpDiagnostics::Log(kArea, "result mapId={0} success={1} error={2} {3}", mapId, done.success, NameOrNone(done),
                            SaveSummary());
    // Three outcomes for the entry: a success keeps it, the errors listed below remove it, and any
    // other failure, such as a lost connection, leaves it as it was. A repeated start then sends
    // the same isPaid as before.
    if (done.success) {
        // The copies that went out are handed over, not the live objects, so that an option
        // changed during the wait can still count as unsent.
        LocalSaving::ClearDirty(option);
        LocalSaving::ClearDirty(equipped);
        LevelUpDiagnostics::Log(kArea, "dirty flags cleared mapId={0}", mapId);
        LocalSaving::GetEtc().KeepEntry(mapId); // until the battle begins
    } else if (done.errorName == Shared::OVErrors::NotEnoughItem ||
               done.errorName == Shared::OVErrors::InvalidRequest ||
               done.errorName == Shared::OVErrors::ChartsChanged) {
        // The entry is gone: the battle that it paid for has begun without him, or on another device.
        LocalSaving::GetEtc().UseEntry(mapId);
    }
    co_return done;
}

Task<ApiCallBack> API::PlayMap(GameResult result)
{
    constexpr const char* kArea = "PlayMap";
    RunToEnd();
    LevelUpDiagnostics::Log(kArea, "request serverTime={0:o} {1} {2}", ServerClock::Now(),
                            LevelUpDiagnostics::AccountSummary(), LevelUpDiagnostics::GameResultSummary(&result));
    const JsonObject body{{"result", ToJson(result)}};
    ApiCallBack done = co_await TryRunOrvaneGameAction(playMap, body);
    // Only a success uses up the entry. After a failure it stays, and the same result can be sent
    // again.
    if (done.success) {
        LocalSaving::GetEtc().UseEntry(result.mapID); // as the service has
        // A result of {"mapPackList": [3, 7], "isModeGone": true} gives a list of 3 and 7 and an
        // etc of 1. If the text can't be parsed, both keep what the call returned, and the action
        // still counts as done.
        if (const std::optional<JsonValue> paid = Json::Parse<JsonValue>(done.result)) {
            for (const JsonValue& pack : (*paid)["mapPackList"].List())
                done.list.push_back(pack.ToInt());
            done.etc = (*paid)["isModeGone"].ToBool();
        }
        LevelUpDiagnostics::Log(kArea, "parsed result rewards={0} mapPackList={1}", done.listRewards.size(),
                                done.list.size());
        // A success may carry an errorName, when the guild's part is still to come; this line then
        // logs false although the result was paid.
        LevelUpDiagnostics::Log(kArea, "sideEffects success={0}", done.errorName.empty());
    } else {
        LevelUpDiagnostics::Warning(kArea, "failed error={0} {1}", NameOrNone(done),
                                    LevelUpDiagnostics::GameResultSummary(&result));
    }
    co_return done;
}

std::string API::GetGameResultLog(const GameResult& result)
{
    // A map without data here still gets its line, with "Unknown" for the type. Rewards and etc
    // are given as counts, to keep the line short.
    const MapHelper::Data* map = MapHelper::FindData(result.mapID);
    return Format("mapID={0}, mapType={1}, level={2}, clear={3}, ", result.mapID, map ? EnumName(map->Type) : "Unknown",
                  result.level, result.clear) +
           Format("wave={0}, room={1}, time={2}, record={3}, ", result.wave, result.room, result.time, result.record) +
           Format("ads={0}, hero={1}, rewards={2}, ", result.ads, static_cast<int>(result.heroType),
                  result.found.size()) +
           Format("missions={0}[{1}], etc={2}", result.listMission.size(), GetMissionLog(result.listMission),
                  result.listEtc.size());
}

std::string API::GetMissionLog(const std::vector<GameResult::Mission>& missions)
{
    // Two missions give "4:1|5:3", type before count. Of 30, the first 24 are written and "|+6"
    // tells how many were left out.
    constexpr size_t kMost = 24;
    std::string log;
    for (size_t i = 0; i < std::min(missions.size(), kMost); ++i)
        log += Format(i == 0 ? "{0}:{1}" : "|{0}:{1}", static_cast<int>(missions[i].t), missions[i].c);
    return missions.size() > kMost ? log + Format("|+{0}", missions.size() - kMost) : log;
}
