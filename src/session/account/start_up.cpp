/*
 * Puts the questions of a start to the outside services and turns the replies into plain answers,
 * where false, nullopt or -1 stands for a service that gave nothing usable. InitializeBackEnd is
 * the step that prepares shared state: the cloud session, the account, the clock and the sources
 * of configuration and charts. The version and maintenance checks only read, while the notice ties
 * the end of the game to its dialog.
 */
#include "session/account/start_up.h"

#include "core/account/account.h"
#include "core/config/remote_config.h"
#include "core/popups/popup_common.h"
#include "core/sdk/identity_sdk.h"
#include "engine/device/application.h"
#include "engine/device/log.h"
#include "engine/text/strings.h"
#include "engine/time/loop.h"
#include "rules/shared/edition.h"
#include "rules/text/version_number.h"
#include "session/backend/backend.h"
#include "session/clock/server_manager.h"
#include "session/cloud/chart_content.h"
#include "session/cloud/cloud_manager.h"

Task<bool> Orvane::Firebase()
{
    try {
        co_return co_await Sdk::identity->IsAvailable();
    } catch (const std::exception& failure) {
        Log::Warning("The identity service cannot be asked: {}", failure.what());
        co_return false;
    }
}

Task<bool> Orvane::InitializeBackEnd()
{
    // Counts the attempts across calls. If the first still waits when a second begins, newest is
    // 2, and the first reply finds 1 != 2. It then gives up even if it succeeded, and so can't
    // replace the account that the second has set up.
    static int newest = 0;
    const int attempt = ++newest;
    const Backend::Reply reply = co_await Backend::Call("start");
    if (!reply.IsSuccess() || attempt != newest) // a later attempt may have signed the player in
        co_return false;
    CloudManager::ClearSession(); // until the player is known, nobody may use it
    Account.emplace();
    ServerManager::Start();
    RemoteConfig::SetSource(CloudManager::RemoteConfig);
    ChartContent_Orvane::Use();
    co_return true;
}

Task<std::optional<Orvane::VersionAnswer>> Orvane::CheckVersion()
{
    if (Application::isEditor)
        co_return VersionAnswer{.isLatest = true, .type = "0"};
    const Backend::Reply reply = co_await Backend::Call("version");
    const auto installed = VersionNumber::Parse(Application::kVersion);
    const auto latest = VersionNumber::Parse(reply.json["version"].ToText());
    // A version that can't be parsed, on either side, counts as no answer, since the comparisons
    // below need both.
    if (!reply.IsSuccess() || !installed || !latest)
        co_return std::nullopt;
    if (!Edition::IsServed(Edition::Own(), reply.json["edition"].Text())) // services before 1.6.8 name none
        co_return VersionAnswer{.isServed = false};
    // The service turns this version away, so the update can't be put off.
    const auto least = VersionNumber::Parse(reply.json["minVersion"].ToText());
    // This overrules the type in the reply. A missing or unreadable minimum skips the check, and
    // the service's own type holds.
    if (least && *installed < *least)
        co_return VersionAnswer{.isLatest = false, .type = "2"};
    co_return VersionAnswer{.isLatest = *installed >= *latest, .type = reply.json["type"].ToText()};
}

Task<int> Orvane::CheckMaintenance()
{
    const Backend::Reply reply = co_await Backend::Call("status");
    // A failed call and a status that is no number both give -1, which can't be mistaken for
    // kMaintenance.
    co_return reply.IsSuccess() ? ParseInt(reply.json["serverStatus"].ToText()).value_or(-1) : -1;
}

Task<bool> Orvane::ShowTempNotice()
{
    const Backend::Reply reply = co_await Backend::Call("tempnotice");
    const std::string notice(reply.json["contents"].Text());
    // Without a text, or if no dialog comes up, the answer is false and nothing is set to quit the
    // game.
    auto* dialog = notice.empty() ? nullptr : Popup_Common::Tell(notice);
    if (!dialog)
        co_return false;
    dialog->AddCallBack(Loop::Quit);
    co_return true;
}
