#include "session/clock/server_manager.h"

#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/toast_manager.h"
#include "core/scenes/scene_manager.h"
#include "engine/device/log.h"
#include "rules/text/lan.h"

namespace {

constexpr int kTries = 4;
constexpr double kLongestAbsence = 30; // minutes
// A service beside the game goes by the device's clock, which may be set right at any time.
constexpr float kBetweenLooks = 600; // seconds

Ref<Popup_Common> wayToTitle; // the open message that leads to the title

void ToTitle()
{
    SceneManager::ChangeScene_Sync(eSceneType::Title);
}

} // namespace

void ServerManager::Start()
{
    instance();
    CalculateServerTime();
}

void ServerManager::OnCreated()
{
    ServerClock::SetSource(GetServerTime);
    Backend::Troubled.Add(this, [](Backend::Trouble trouble) {
        // A battle runs without the service, and its result waits. The chat asks often meanwhile, and would disturb it.
        const bool concernsBattles = trouble == Backend::Trouble::OtherDevice || trouble == Backend::Trouble::Blocked;
        if (concernsBattles || SceneManager::Current() != eSceneType::InGame)
            CheckError(trouble);
    });
    SceneManager::Leaving.Add(this, [] { wayToTitle = {}; }); // the message goes with its scene
    Every(this, {.period = kBetweenLooks, .clock = Clock::Real},
          [this] { Adjust(GetServerTime(), Backend::Caller::Background); });
}

DateTime ServerManager::GetServerTime()
{
    if (serverTime == DateTime())
        return ConvertToKr(DateTime::UtcNow());
    return serverTime.AddSeconds(std::max(0.0, Time::RealNow() - pivotRealtime));
}

Task<> ServerManager::CalculateServerTime(Backend::Caller caller)
{
    Backend::Reply reply;
    for (int i = 0; i < kTries; ++i) {
        const double asked = Time::RealNow();
        reply = co_await Backend::Ask("time");
        if (const std::optional<DateTime> utc = DateTime::Parse(reply.json["utcTime"].Text());
            reply.IsSuccess() && utc) {
            serverTime = ConvertToKr(*utc);
            pivotRealtime = (asked + Time::RealNow()) / 2; // the way there takes about as long as the way back
            co_return;
        }
    }
    if (caller == Backend::Caller::Player)
        CheckError(Backend::TroubleOf(reply));
}

void ServerManager::CheckError(Backend::Trouble trouble)
{
    using enum Backend::Trouble;
    switch (trouble) {
    case None:
        break;
    case NoConnection:
        Toast("Str_NetworkUnstable");
        break;
    case ServerError:
        Toast("Str_NetworkError");
        break;
    case Maintenance:
        MessageAndTitle(Lan::Get("Str_ServerMaintenance"));
        break;
    case TooManyRequests:
        MessageAndTitle(Lan::Get("Str_TooManyRequests"));
        break;
    case OldVersion: // the title shows the way to the new one
        MessageAndTitle(Lan::Get("ForceUpdate"));
        break;
    case OtherEdition:
        MessageAndTitle(Lan::Get("Str_OtherEdition"));
        break;
    case OtherDevice:
        MessageAndTitle(Lan::Get("Str_OtherDeviceLogin"));
        break;
    case Blocked:
        MessageAndTitle(Lan::Get("Str_Block"));
        break;
    }
}

void ServerManager::MessageAndTitle(const std::string& text)
{
    if (wayToTitle) // once is enough, whatever else fails meanwhile
        return;
    auto* dialog = Popup_Common::Tell(text);
    if (!dialog)
        return;
    wayToTitle = dialog;
    dialog->MustAnswer()->SetCallBack_Common(ToTitle);
}

void ServerManager::OnPaused(bool paused)
{
    if (paused)
        pauseServerTime = GetServerTime();
    else
        Adjust(pauseServerTime, Backend::Caller::Player);
}

Task<> ServerManager::Adjust(DateTime last, Backend::Caller caller)
{
    co_await CalculateServerTime(caller);
    const double minutes = (GetServerTime() - last).TotalMinutes();
    if (std::abs(minutes) > kLongestAbsence && SceneManager::Current() != eSceneType::InGame)
        SceneManager::ChangeScene_Sync(eSceneType::Title);
}
