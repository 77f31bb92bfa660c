// How OV starts: which server, if any, is for this version, and the shared tables.
#include "core/sdk/identity_sdk.h"
#include "engine/device/application.h"
#include "engine/device/log.h"
#include "engine/http/http.h"
#include "rules/shared/shipped_tables.h"
#include "rules/text/version_number.h"
#include "session/ov/ov.h"

using Shared::OVError;
namespace OVErrors = Shared::OVErrors;

namespace {

// Reads "1.5" as 1.5.0, too, as the service may write either.
VersionNumber ReadVersion(const std::string& text)
{
    // A text that is no version throws; Init catches it and reports it as a failed bootstrap.
    std::optional<VersionNumber> version = VersionNumber::Parse(text);
    if (!version)
        throw std::runtime_error("bad version " + text);
    // A part left out is below zero until here. Without this, an app at 1.5 would count as older
    // than a minimum of 1.5.0 and be turned away.
    for (int& part : version->parts)
        part = std::max(part, 0);
    return *version;
}

} // namespace

Task<OVError> OV::Init()
{
    // Starts out as a failure: only a clear yes empties it, a no leaves "Unavailable", and an
    // exception puts its own text here.
    std::string problem = "Unavailable";
    try {
        const bool isAvailable = co_await Sdk::identity->IsAvailable();
        if (isAvailable)
            problem.clear();
    } catch (const std::exception& failure) {
        problem = failure.what();
    }
    if (!problem.empty()) {
        Log::Error("Error : {}", problem);
        co_return Fail(OVErrors::FirebaseError, problem);
    }
    // Comes after the identity check, and its outcome isn't looked at: a failed push subscription
    // is logged but doesn't keep the game from starting.
    co_await InitPush();

    try {
        const std::optional<BootstrapInfo> info = co_await GetBootstrap();
        if (!info)
            co_return Fail(OVErrors::NetworkError, "Bootstrap empty");
        const VersionNumber own = ReadVersion(Application::kVersion);
        // An empty limit means no limit. With a minimum of 1.4.0, an app at 1.3.9 is refused and
        // one at 1.4.0 may go on.
        if (!info->minVersion.empty() && own < ReadVersion(info->minVersion)) {
            const std::string detail = "min=" + info->minVersion + ", app=" + Application::kVersion;
            Log::Error("VersionMismatch (min): {}", detail);
            co_return Fail(OVErrors::VersionMismatch, detail);
        }
        // Only an app above the maximum is ahead: with a maximum of 1.4.0, version 1.5.0 goes to
        // Dev and 1.4.0 to Live. Custom in the config wins over both.
        const bool isAhead = !info->maxVersion.empty() && ReadVersion(info->maxVersion) < own;
        const bool isCustom = OrvaneConfig::Instance().ConnectionType == ConnectionType::Custom;
        connectionType = isCustom ? ConnectionType::Custom : isAhead ? ConnectionType::Dev : ConnectionType::Live;
        co_return OVErrors::None;
    } catch (const std::exception& failure) {
        Log::Error("Bootstrap failed: {}", failure.what());
        co_return Fail(OVErrors::NetworkError, failure.what());
    }
}

// Fails in two ways that Init tells apart: a status outside 200 to 299 gives nothing, while a body
// that can't be read throws with the reader's message.
Task<std::optional<OV::BootstrapInfo>> OV::GetBootstrap()
{
    const OrvaneConfig& config = OrvaneConfig::Instance();
    const std::string& domain = config.BootstrapDomain.empty() ? config.ServerDomainLocal : config.BootstrapDomain;
    const HttpReply reply = co_await Http::Get(domain + "/Project/Bootstrap?projectId=" + config.FirebaseProject);
    Log::Info("Bootstrap StatusCode : {}, body : {}", Http::StatusName(reply.status), reply.body);
    if (reply.status < 200 || reply.status >= 300)
        co_return std::nullopt;
    std::optional<BootstrapInfo> info;
    std::string fault;
    if (Json::Read(reply.body, info, &fault) == JsonRead::Failed)
        throw std::runtime_error(fault);
    co_return info;
}

Task<OVError> OV::Start()
{
    const OVError error = co_await Connect();
    if (error != OVErrors::None)
        co_return error;
    // Has to be set before the lines below, which use it as the default version and load both sets
    // of tables under it.
    tableVersion = "Server";
    Log::Info("tableVersion : {}", tableVersion);
    DataTable::Tables::DefaultVersion = tableVersion;
    // The shipped tables go in first, then the service's under the same version. If GetTables
    // fails, the shipped ones stay loaded, but Start still returns the problem.
    LoadLocalTables(tableVersion);
    const auto [tables, problem] = co_await GetTables();
    if (problem == OVErrors::None && tables)
        DataTable::Tables::Load({tables->begin(), tables->end()}, tableVersion);
    co_return problem;
}

Task<OV::Answer<std::map<std::string, std::string>>> OV::GetTables()
{
    return RemoteUser<std::map<std::string, std::string>>("GetTables");
}

void OV::LoadLocalTables(const std::string& version)
{
    // Without shipped tables nothing is loaded, and what is there stays.
    if (const DataTable::Texts texts = ReadShippedTables(); !texts.empty())
        DataTable::Tables::Load(texts, version);
}
