#include "session/cloud/cloud_manager.h"

#include "core/account/account.h"
#include "core/analytics/error_report.h"
#include "core/config/server_chart_loader.h"
#include "core/local/stored_list.h"
#include "core/platform/server_clock.h"
#include "engine/crypto/crypto.h"
#include "engine/device/application.h"
#include "engine/device/device.h"
#include "engine/device/log.h"
#include "engine/json/json.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "engine/text/type_name.h"
#include "rules/save/server_data.h"
#include "rules/shared/data_tables.h"
#include "rules/shared/edition.h"
#include "rules/text/format.h"
#include "session/backend/backend.h"
#include "session/backend/orvane_config.h"
#include "session/cloud/special_action.h"
#include "session/user/user.h"

#include <deque>

namespace {

constexpr std::string_view kPrefix = "[CloudManager:Orvane]";
constexpr size_t kLongestDetail = 512;
constexpr size_t kCallsAMinute = 60;
constexpr float kThrottle = 2;

// Seconds: a lost action is repeated at once only when the player has not waited longer than this, and after a pause.
constexpr double kQuickLoss = 3;
constexpr float kPause = 1;

constexpr int kConflict = 409, kNobodyWaits = 0, kOldVersion = 426, kUnusable = 500, kUnavailable = 503;

bool IsSuccess(int status)
{
    return status >= 200 && status < 300;
}

bool IsClosed(const std::string& errorName)
{
    return errorName == Shared::OVErrors::ServerMaintenance.ToString();
}

// Raises the troubles that no caller can do anything about. The game's service and the backend close together.
void TellTrouble(int status, const std::string& errorName)
{
    if (status == kOldVersion)
        Backend::Troubled.Raise(Backend::Trouble::OldVersion);
    else if (IsClosed(errorName))
        Backend::Troubled.Raise(Backend::Trouble::Maintenance);
}

struct OrvaneFailureReport : FailureReport
{
    std::string path;
    int status = 0;
    std::string tableVersion = CloudManager::GetTableVersionHeader();
    std::string connectionType{EnumName(OrvaneConfig::Instance().ConnectionType)};
    RECORD(type, path, status, errorName, detail, userId, updateCount, version, tableVersion, connectionType, platform);
};

// Game actions and all other calls have names and statuses of their own for the same failures.
struct Manner
{
    const char* label;
    const char* noServer;
    const char* httpFailure; // a pattern for the status and its name
    int unreadable;          // the status in reports
    int refused;
    bool needsResult;
    std::string (*describe)(const std::exception&);
};
constexpr Manner kAction{.label = "GameAction",
                         .noServer = "ServiceUnavailable",
                         .httpFailure = "{1}",
                         .unreadable = kUnusable,
                         .refused = 200,
                         .needsResult = true,
                         .describe = [](const std::exception& exception) { return std::string(exception.what()); }};
constexpr Manner kCall{.label = "Post",
                       .noServer = "ServerDomainEmpty",
                       .httpFailure = "HTTP_{0}_{1}",
                       .unreadable = 200,
                       .refused = kUnusable,
                       .needsResult = false,
                       .describe = &CloudManager::DescribeException};

// Whether the answer was lost: the service may or may not have done what was asked.
bool IsLost(int status)
{
    return status >= kUnusable;
}

AsyncLock gameActionQueue;

// The last game action, if it got no answer. There is one at most, as the next action waits until it is known what
// became of this one.
struct SentAction
{
    std::string path, body, id;
    DateTime time;
    RECORD(path, body, id, time);

    // The same action asked for again is taken for a repeat, unless it was lost on an earlier day: then the player
    // wants today's. In the minutes after midnight it is still a repeat.
    bool IsWantedAgain(const SentAction& now) const
    {
        constexpr double kStillTrying = 10; // minutes
        return path == now.path && body == now.body &&
               (time.Date() == now.time.Date() || (now.time - time).TotalMinutes() < kStillTrying);
    }
};

// The unanswered action, asked for again and waiting for its turn. If another one has to settle it before, the answer
// goes here: sent anew, the action would be done twice.
struct Repeat
{
    SentAction action;
    std::function<void(const GameActionReply&)> use;
    std::optional<GameActionReply> answer{};
};
std::weak_ptr<Repeat> waitingRepeat;

// Stored on the device, since many players end the game when their connection breaks.
StoredList<SentAction> UnansweredOf(const std::string& user)
{
    return StoredList<SentAction>("UnansweredAction_" + user);
}

// Whether something is only in the way for now, so that the question has to be repeated. Any other answer settles it,
// readable or not, or the player could do nothing else until the service has a readable one.
bool IsToBeAskedAgain(const CloudReply& reply)
{
    const bool isSilent = reply.status > kUnusable && reply.errorName != TypeName(typeid(JsonError));
    return isSilent || reply.status == kNobodyWaits || reply.status == kConflict || reply.status == kOldVersion ||
           IsClosed(reply.errorName);
}

// Asks what became of the unanswered action, without repeating it.
Task<CloudReply> Settle()
{
    const std::string user = Orvane::UserId();
    const StoredList<SentAction> unanswered = UnansweredOf(user);
    const std::vector<SentAction> sent = unanswered.Load();
    if (sent.empty())
        co_return CloudReply{.status = 200};
    const JsonObject question{{"actionId", sent[0].id}};
    const GameActionReply reply = co_await CloudManager::OrvanePost<Shared::GameActionResult>("getanswer", question);
    if (IsToBeAskedAgain(reply) || user != Orvane::UserId())
        co_return reply;
    unanswered.SaveQuickly({});
    const bool isDone = reply.result && !reply.result->Data.empty();
    const std::shared_ptr<Repeat> repeat = waitingRepeat.lock();
    if (isDone && repeat && sent[0].IsWantedAgain(repeat->action)) {
        repeat->answer = reply;
        repeat->use(reply);
    } else if (isDone)
        CloudManager::AnsweredLate.Raise(sent[0].path, Json::Parse<JsonValue>(sent[0].body).value_or(JsonValue()),
                                         reply);
    co_return CloudReply{.status = 200};
}

} // namespace

// ---- Requests

HttpHeaders CloudManager::DefaultHeaders()
{
    HttpHeaders headers{
        {Shared::kAccessKey, accessKey}, {"UserId", Orvane::UserId()}, {"Version", Application::kVersion}};
    if (const std::string version = GetTableVersionHeader(); !version.empty())
        headers.push_back({"TableVersion", version});
    if (std::string charts = ServerChartLoader::Shown(); !charts.empty())
        headers.push_back({"Charts", std::move(charts)});
    if (ServerData::HasCurrent())
        headers.push_back({"UpdateCount", std::to_string(ServerData::Current().updateCount)});
    return headers;
}

std::string CloudManager::GetTableVersionHeader()
{
    return OrvaneConfig::Instance().ConnectionType == ConnectionType::Local ? "Local"
                                                                            : DataTable::Tables::DefaultVersion;
}

Task<> CloudManager::Wait()
{
    if (OrvaneConfig::Instance().ConnectionType == ConnectionType::Local) // that service has no other players
        co_return;
    static std::deque<double> callHistory;
    const auto forget = [] { std::erase_if(callHistory, [](double t) { return Time::RealNow() - t > 60; }); };
    forget();
    if (callHistory.size() > kCallsAMinute) {
        Log::Warning("{} throttling request, recentCalls={}", kPrefix, callHistory.size());
        co_await Delay(kThrottle, Clock::Real);
        forget();
    }
    callHistory.push_back(Time::RealNow());
}

Task<HttpReply> CloudManager::SendOrvaneRequest(std::string url, std::string body, std::string label,
                                                std::string actionId)
{
    const double start = Time::RealNow();
    HttpHeaders headers = DefaultHeaders(); // of whoever asks: after the wait another player may be here
    if (!actionId.empty())
        headers.push_back({Shared::kActionId, actionId});
    co_await Wait();
    Log::Info("{} {} -> {}", kPrefix, label, url);
    HttpReply reply = co_await Http::Post(url, std::move(headers), std::move(body), Backend::kPatience);
    Log::Info("{} {} <- {} {} in {:.0f}ms", kPrefix, label, reply.status, Http::StatusName(reply.status),
              (Time::RealNow() - start) * 1000);
    co_return reply;
}

Task<HttpReply> CloudManager::SendWithKey(std::string url, std::string body, std::string label, std::string actionId)
{
    const Backend::Login login;
    const std::string uid = Orvane::UserId(), key = accessKey;
    HttpReply reply = co_await SendOrvaneRequest(url, body, label, actionId);
    if (reply.status == kConflict && !login.HasEnded()) {
        const bool isRenewed = co_await TryRefreshAccessKeyForNonLive(uid, key);
        if (isRenewed && !login.HasEnded()) // or it would be sent as the next player
            reply = co_await SendOrvaneRequest(url, body, label + " retry", actionId);
    }
    if (reply.status == kConflict && login.HasEnded()) // by the player himself: no other device has signed in
        reply.status = kNobodyWaits;
    co_return reply;
}

Task<CloudReply> CloudManager::Ask(std::string path, JsonValue body, Reader read, std::string actionId)
{
    const Manner& manner = actionId.empty() ? kCall : kAction;
    const auto failed = [&path](int status, int reported, std::string name, std::string_view detail) {
        ReportOrvaneFailure(path, reported, name, detail);
        TellTrouble(status, name);
        return CloudReply{
            .status = status, .errorName = std::move(name), .detail = std::string(Cut16(detail, kLongestDetail))};
    };
    std::string domain;
    if (!OrvaneConfig::TryGetDomain(domain))
        co_return failed(kUnavailable, kUnavailable, manner.noServer, "ServerDomainEmpty");
    try {
        const std::string url = domain + (path.starts_with('/') ? "" : "/user/") + path;
        const HttpReply reply = co_await SendWithKey(url, Json::Write(body), manner.label, std::move(actionId));
        if (!IsSuccess(reply.status))
            co_return failed(reply.status, reply.status,
                             Format(manner.httpFailure, reply.status, Http::StatusName(reply.status)), reply.body);
        Shared::RemoteResponse<JsonValue> response;
        std::string fault;
        const JsonRead outcome = Json::Read(reply.body, response, &fault);
        if (outcome == JsonRead::Failed)
            throw JsonError(fault);
        if (outcome == JsonRead::Nothing)
            co_return failed(kUnusable, manner.unreadable, "InvalidResponse", reply.body);
        if (response.Code != Shared::OVErrors::None) {
            CloudReply refusal = failed(manner.refused, 200, response.Code.ToString(), response.Message.ToText());
            refusal.isRefused = true;
            co_return refusal;
        }
        if (manner.needsResult && !response.Result)
            co_return failed(kUnusable, kUnusable, "EmptyResult", reply.body);
        read(response.Result.value_or(JsonValue()));
        co_return CloudReply{.status = 200};
    } catch (const std::exception& exception) {
        co_return failed(kUnavailable, kUnavailable, TypeName(typeid(exception)), manner.describe(exception));
    }
}

// ---- Game actions

Task<GameActionReply> CloudManager::GameAction(std::string path, JsonValue body,
                                               std::function<void(const GameActionReply&)> use)
{
    RunToEnd(); // if the service does the action, its save must be applied
    const std::string user = Orvane::UserId();
    const Backend::Login login;
    const auto isHere = [&] { return user == Orvane::UserId() && !login.HasEnded(); };
    const JsonValue sent = body;
    body.Remove("actionId"); // some calls make a new one for each repeat
    body.Remove("rewards");  // the player may choose others in a repeat
    SentAction action{path, Json::Write(body), Crypto::NewGuid(), ServerClock::Now()};
    const StoredList<SentAction> unanswered = UnansweredOf(user);
    const auto findLost = [&] {
        const std::vector<SentAction> lost = unanswered.Load();
        return !lost.empty() && lost[0].IsWantedAgain(action) ? lost[0].id : std::string();
    };
    const auto repeat = std::make_shared<Repeat>(action, use);
    if (!findLost().empty())
        waitingRepeat = repeat;
    const AsyncLock::Guard turn = co_await gameActionQueue.Enter();
    if (repeat->answer)
        co_return *repeat->answer;
    if (!isHere())
        co_return GameActionReply();
    if (const std::string lost = findLost(); !lost.empty())
        action.id = lost;
    else {
        const CloudReply settled = co_await Settle();
        if (settled.status != 200 || !isHere()) {
            const GameActionReply notSent{settled};
            if (use && isHere())
                use(notSent);
            co_return notSent;
        }
    }

    unanswered.SaveQuickly({action});
    const double start = Time::RealNow();
    GameActionReply reply = co_await OrvanePost<Shared::GameActionResult>(path, sent, action.id);
    if (IsLost(reply.status) && Time::RealNow() - start < kQuickLoss) {
        co_await Delay(kPause, Clock::Real); // a service that has ended is back by then
        if (isHere())
            reply = co_await OrvanePost<Shared::GameActionResult>(path, sent, action.id);
    }
    if (user != Orvane::UserId()) // the player has left, and hears of it when he is back
        co_return GameActionReply();
    if (reply.status == 200 && !IsClosed(reply.errorName)) // a closed service says so even if it did it
        unanswered.SaveQuickly({});
    if (reply.status == 200 && SpecialAction::Of(path).tellsReason && !reply.detail.empty())
        reply.errorName += ":" + reply.detail;
    if (use)
        use(reply);
    co_return reply;
}

Task<AsyncLock::Guard> CloudManager::Turn()
{
    AsyncLock::Guard turn = co_await gameActionQueue.Enter();
    co_await Settle();
    co_return turn;
}

// ---- Configuration

Task<::RemoteConfig::Reply> CloudManager::RemoteConfig()
{
    const JsonObject body{{"version", Application::kVersion}};
    const auto reply = co_await OrvanePost<JsonValue>("/remoteconfig", body);
    if (reply.status == kConflict) // outside the lobby he wouldn't learn it otherwise
        Backend::Troubled.Raise(Backend::Trouble::OtherDevice);
    if (reply.status == 200 && !reply.result)
        co_return ::RemoteConfig::Reply{kUnusable, {}};
    if (reply.result && !Edition::IsServed(Edition::Own(), (*reply.result)["edition"].Text())) {
        Backend::Troubled.Raise(Backend::Trouble::OtherEdition); // the service has been replaced since the title
        co_return ::RemoteConfig::Reply{kOldVersion, {}};
    }
    co_return ::RemoteConfig::Reply{reply.status, reply.result ? Json::Write(*reply.result) : ""};
}

// ---- Session

Task<bool> CloudManager::GetKey()
{
    ClearSession();
    const std::string uid = Orvane::UserId();
    const std::optional<std::string> key = co_await Backend::Function(Shared::CloudFunction::kGetKey);
    if (!key || key->empty() || uid != Orvane::UserId())
        co_return false;
    accessKey = *key;
    co_return co_await SignInBacknd();
}

Task<bool> CloudManager::SignInBacknd()
{
    const std::string session = accessKey;
    const JsonObject body{{"userId", Orvane::UserId()},
                          {"accessKey", accessKey},
                          {"nickname", Orvane::Nickname()},
                          {"device", Device::Model()},
                          {"language", SystemLanguageName(ServerData::deviceLanguage)},
                          {"version", Application::kVersion},
                          {"isEditor", Application::isEditor}};
    const auto reply = co_await OrvanePost<Shared::BackndSignInResult>("/user/signinbacknd", body);
    if (session != accessKey) // ended or replaced meanwhile
        co_return false;
    if (reply.result)
        LogLogin();
    else
        ClearSession();
    co_return reply.result.has_value();
}

Task<> CloudManager::LogLogin()
{
    const JsonObject body{{"userId", Orvane::UserId()},
                          {"DeviceId", Device::UniqueId()},
                          {"DeviceName", Device::Model()},
                          {"DeviceModel", Device::Model()},
                          {"Language", SystemLanguageName(ServerData::deviceLanguage)},
                          {"Version", Application::kVersion},
                          {"Platform", Application::kPlatform}};
    std::string domain;
    if (!OrvaneConfig::TryGetDomain(domain))
        co_return;
    try {
        co_await SendOrvaneRequest(domain + "/user/loglogin", Json::Write(JsonValue(body)), "LogLogin");
    } catch (const std::exception& failure) {
        Log::Warning("{} LogLogin failed: {}", kPrefix, failure.what());
    }
}

Task<bool> CloudManager::TryRefreshAccessKeyForNonLive(std::string uid, std::string old)
{
    static AsyncLock queue; // each new key ends the one before it, and several calls may be refused at once
    if (OrvaneConfig::Instance().ConnectionType == ConnectionType::Live)
        co_return false;
    const AsyncLock::Guard turn = co_await queue.Enter();
    if (IsCurrentOrvaneSession(uid, old)) {
        Log::Info("{} refresh access key", kPrefix);
        const std::optional<std::string> key = co_await Backend::Function(Shared::CloudFunction::kGetKey);
        if (key && !key->empty() && IsCurrentOrvaneSession(uid, old)) {
            accessKey = *key;
            LogLogin();
        }
    }
    co_return !accessKey.empty() && accessKey != old && uid == Orvane::UserId();
}

void CloudManager::ClearSession()
{
    accessKey.clear();
    SessionCleared.Raise();
}

bool CloudManager::IsCurrentOrvaneSession(std::string_view uid, std::string_view session)
{
    return !session.empty() && session == accessKey && uid == Orvane::UserId();
}

// ---- Reports

std::string CloudManager::DescribeException(const std::exception& exception)
{
    return std::string(Cut16(TypeName(typeid(exception)) + ": " + exception.what(), kLongestDetail));
}

void CloudManager::ReportOrvaneFailure(const std::string& path, int status, const std::string& errorName,
                                       std::string_view detail)
{
    if (errorName.starts_with("Friend")) // a full list or a gift sent twice is no fault
        return;
    const OrvaneFailureReport report{{"OrvaneFailure", errorName, detail}, path, status};
    FailureReport::Send(kPrefix, Json::Write(report));
}
