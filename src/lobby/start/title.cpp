/*
 * Leads from the start of the program to the lobby or, for a new player, into the first battle.
 * Begin runs its steps one after another: services, version, maintenance, login, then the player's
 * data. Most of them go through Try, which repeats a step until it succeeds and shows the error in
 * between. LogIn first tries a token and otherwise waits for choice, which the login buttons
 * complete. At the end LoadNextScene shows the start button and presses it itself after a while.
 */
#include "lobby/start/title.h"

#include "core/ads/app_lovin.h"
#include "core/analytics/analytics_manager.h"
#include "core/analytics/error_report.h"
#include "core/badges/ui_ticker.h"
#include "core/games/play_games_manager.h"
#include "core/local/global.h"
#include "core/platform/links.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/scenes/scene_manager.h"
#include "core/sdk/identity_sdk.h"
#include "core/sound/sound_manager.h"
#include "engine/device/application.h"
#include "engine/device/device.h"
#include "engine/storage/user_folder.h"
#include "engine/templates/type_builder.h"
#include "field/records/unsent_results.h"
#include "lobby/start/loading_scene.h"
#include "lobby/start/push_token_manager.h"
#include "rules/quests/acts.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/account/sign_in.h"
#include "session/account/start_up.h"
#include "session/api/event_actions.h"
#include "session/backend/backend.h"
#include "session/backend/bridge.h"
#include "session/backend/orvane_config.h"
#include "session/chat/chat_manager.h"
#include "session/clock/server_manager.h"
#include "session/cloud/cloud_manager.h"
#include "session/local_service.h"
#include "session/ov/ov.h"
#include "session/user/user.h"

const AtStart title{[] { Types::Add<Title>(); }};

namespace {

constexpr float BackendInitializeTimeoutSeconds = 30, kServiceStart = 30;
constexpr float kAutoStart = 10; // seconds
constexpr int kFirstMap = 1;

constexpr int kUnknown = 401, kBanned = 403, kWithdrawn = 410;

// The game's own service has no address until it is ready, which takes long on a slow disk.
Task<bool> AwaitService()
{
    // Held by reference, so that the loop sees the address once it is written; a copy would stay
    // empty until the time is up. The wait is measured in real time, so a slowed game clock can't
    // stretch it.
    const std::string& address = OrvaneConfig::Instance().ServerDomainLocal;
    for (float waited = 0; address.empty() && waited < kServiceStart; waited += Time::RealDelta())
        co_await NextFrame();
    co_return !address.empty();
}

Task<bool> CheckNetwork()
{
    co_return OrvaneConfig::IsReachable();
}

Task<bool> InitializeBackend()
{
    try {
        const Task<bool> start = Orvane::InitializeBackEnd();
        co_return co_await WithTimeout(start, BackendInitializeTimeoutSeconds);
    } catch (const TaskTimedOut&) {
        // Running out of time counts as an ordinary failure, which Try reports and repeats. Other
        // exceptions pass through.
        co_return false;
    }
}

// Try takes steps without arguments, so this supplies the time.
Task<bool> GetUser()
{
    return Orvane::GetUserData(ServerClock::Now());
}

// Shows a dialog and waits for the answer.
Task<bool> Ask(std::string text, bool hasNo)
{
    return PopUpManager::ShowPopUp<Popup_Common>()
        ->SetText(std::move(text))
        ->SetBtn(true, hasNo)
        ->MustAnswer()
        ->Answer();
}

bool IsLost(const Backend::Reply& reply) // a fault of line or service, which says nothing about the account
{
    const Backend::Trouble trouble = Backend::TroubleOf(reply);
    return trouble == Backend::Trouble::NoConnection || trouble == Backend::Trouble::ServerError;
}

Task<> TellOfMendedSave()
{
    // Empties the note while reading it, so the player is told only once even if the title comes
    // up again. "none" means that nothing could be restored; other text is put into the message as
    // the day of the restored save.
    const std::string day = std::exchange(LocalService::mended, {});
    if (day.empty())
        co_return;
    const std::string text = day == "none" ? Lan::Get("Str_SaveLost") : Format(Lan::Get("Str_SaveRestored"), day);
    co_await Ask(text, false);
}

} // namespace

void Title::Describe(TypeBuilder<Title>& type)
{
    FIELDS(type, oLoading, oStart, oButtons, guageBar, guageText, tVersion);
    OPERATIONS(type, OnClick_Start, OnClick_Guest, OnClick_Google, OnClick_Apple);
}

void Title::OnCreated()
{
    Global::Init();
    PopUpManager::Release_Resource();
    UiTicker::Clear();
    oLoading->SetActive(true);
    oStart->SetActive(false);
    oButtons->SetActive(false);
    guageBar->amount = 0;
    guageText->text.clear();
    tVersion->text = "v" + Application::kVersion;
    Sound_Manager::Play_BGM("Title");
}

void Title::OnFirstFrame()
{
    ErrorLog::ReportFirstError();
    Run(Begin(), Alive);
}

Task<> Title::Begin()
{
    co_await Try(AwaitService, "Service Start Failed", "Title_Data", 0.1f);
    co_await TellOfMendedSave();
    co_await Try(CheckNetwork, "Check Network Failed", "Title_Network", 0.1f);
    AppLovin::instance().Init();
    co_await Try(InitializeBackend, "Backend Initialize Failed", "Title_Server", 0.3f);
    PlayGamesManager::Authenticate(); // nothing waits for it
    co_await CheckVersion();
    const bool isMaintained = co_await IsMaintained();
    // The whole start ends here, without login or start button. IsMaintained has already brought
    // up a message.
    if (isMaintained)
        co_return;
    co_await LogIn();
    co_await Try(SignIn::GetUserInfo, "Backend GetUserInfo Failed");
    // Account is filled in by the step before, so this can't move up. A player who already has a
    // name skips the step.
    if (Orvane::Account->Nickname.empty())
        co_await Try(SignIn::SetNickname, "Set Nickname Failed");
    co_await Try(CloudManager::GetKey, "GetKey Failed");
    Bridge::Warm();
    co_await Try(GetUser, "GetUser Failed", "Title_Data", 0.7f);
    co_await LoadNextScene();
}

// There is no way out but success. LastError is cleared before each attempt, so that the message
// can't show what an earlier one left behind. User is checked both times because the first steps
// may run before it exists. Without a text, the loading line and the bar stay as they are.
Task<> Title::Try(Step step, const char* error, const char* text, float fill)
{
    for (;;) {
        if (*text)
            ShowLoading(Lan::Get(text), fill);
        if (Orvane::User)
            Orvane::User->LastError.clear();
        const bool isDone = co_await step();
        if (isDone)
            co_return;
        const std::string more = Orvane::User ? Orvane::User->LastError : "";
        const std::string message = more.empty() ? error : std::string(error) + "\n" + more;
        co_await AskAgain(message);
    }
}

// Ends only when the version is the latest or the player declines an optional update. A forced
// one, type "2", offers no second button. Opening the store doesn't end the loop: whoever comes
// back without the update is asked again.
Task<> Title::CheckVersion()
{
    ShowLoading(Lan::Get("Title_Version"), 0.5f);
    constexpr std::string_view kForced = "2";
    for (;;) {
        const std::optional<Orvane::VersionAnswer> answer = co_await Orvane::CheckVersion();
        if (!answer) {
            co_await AskAgain("Check Version Failed");
            continue;
        }
        if (!answer->isServed) {
            co_await Ask(Lan::Get("Str_OtherEdition"), false);
            continue;
        }
        if (answer->isLatest)
            co_return;
        const bool isForced = answer->type == kForced;
        const bool updates = co_await Ask(Lan::Get(isForced ? "ForceUpdate" : "NewUpdate"), !isForced);
        if (!updates)
            co_return;
        Links::Open(Links::Get().storePage);
    }
}

Task<bool> Title::IsMaintained()
{
    const int status = co_await Orvane::CheckMaintenance();
    // Only the maintenance status stops the start. With any other one, the start goes on to the
    // login.
    if (status != Orvane::kMaintenance)
        co_return false;
    const bool isTold = co_await Orvane::ShowTempNotice();
    // The general message is used only if the notice couldn't be shown.
    if (!isTold)
        ServerManager::MessageAndTitle(Lan::Get("Str_ServerMaintenance"));
    co_return true;
}

// ---- Login

Task<> Title::LogIn()
{
    for (;;) { // who has an account must not begin anew because the service didn't answer
        const Backend::Reply known = co_await SignIn::WithToken();
        if (known.IsSuccess())
            co_return;
        // Only faults of the line or the service are repeated. A real refusal of the token leads
        // on to the login buttons.
        if (!IsLost(known))
            break;
        co_await AskAgain("Backend Login Failed");
    }
    auto type = Account::AccountType::None;
    // again repeats the login with the type already chosen, without showing the buttons. It begins
    // as false, because nothing has been chosen yet.
    for (bool again = false;;) {
        if (!again) {
            // Renewed before each wait, since the round before has completed the old one.
            choice = {};
            oLoading->SetActive(false);
            oButtons->SetActive(true);
            type = co_await choice;
            oButtons->SetActive(false);
            oLoading->SetActive(true);
        }
        again = false;
        const std::optional<Backend::Reply> reply = co_await SignIn::Login(type);
        if (reply && reply->IsSuccess())
            co_return;
        // Without a reply there is nothing to report, and the buttons simply come back.
        if (reply)
            again = co_await ShowFailure(type, *reply);
    }
}

// Tells LogIn whether to repeat the same login at once. That is so only for a guest whose request
// was lost: a guest with status 401 gets false, and so does another provider without a connection.
// False brings the buttons back, so the player can choose differently.
Task<bool> Title::ShowFailure(Account::AccountType type, Backend::Reply reply)
{
    if (reply.statusCode == kBanned) {
        co_await Ask(Lan::Get("Str_AccountBanned"), false);
        co_return false;
    }
    if (type == Account::AccountType::Guest && reply.statusCode == kUnknown) {
        co_await Ask(Lan::Get("Str_GuestUnknown"), false);
        co_return false;
    }
    // Comes in addition to the dialog below, not instead of it.
    if (reply.statusCode == kWithdrawn)
        Toast("Warning_Now_Withdraw");
    co_await AskAgain("Backend Login Failed : " + reply.message + " " + reply.errorCode);
    co_return type == Account::AccountType::Guest&& IsLost(reply);
}

void Title::OnClick_Guest()
{
    // Until the warning is confirmed, choice stays open and LogIn goes on waiting with the buttons
    // shown.
    Popup_Common::Ask(Lan::Get("Warning_Guest"),
                      IfAlive(this, [this] { choice.Complete(Account::AccountType::Guest); }));
}

Task<> Title::Choose(Account::AccountType provider)
{
    const bool isWanted = co_await Sdk::providers->Ask();
    // If the player declines, nothing is completed, and another button can still be pressed.
    if (isWanted)
        choice.Complete(provider);
}

// ---- Ready

Task<> Title::LoadNextScene()
{
    PushTokenManager::GetPushToken(); // nothing waits for these
    OV::InitPush();
    ChatManager::instance().Init();
    ShowLoading(Lan::Get("Title_Lobby"), 1);
    API::AchieveMission({{Act::LogIn, 1}});
    oStart->SetActive(true);
    // The button can be pressed during this wait. The call at the end then finds hasStarted set
    // and does nothing.
    co_await Delay(kAutoStart, Clock::Real);
    co_await PopUpManager::UntilIdle(); // he may be asked whether to quit
    OnClick_Start();
}

void Title::OnClick_Start()
{
    // Both the button and the timer of LoadNextScene come here. Only the first call gets through,
    // or the scene would be changed twice.
    if (std::exchange(hasStarted, true))
        return;
    oStart->SetActive(false);
    const int played = QuestData::info().p;
    AnalyticsManager::SendAirbridgeEvent("Login", {{"accountLv", played}});
    // A new player skips the lobby and goes straight to the first map. If a result is still unsent
    // he goes to the lobby all the same, since LoadingScene would turn him back there anyway.
    if (played != 0 || UnsentResults::Oldest()) {
        SceneManager::ChangeScene_Sync(eSceneType::Lobby);
        return;
    }
    LoadingScene::SetMapId(kFirstMap, 0);
    SceneManager::ChangeScene_Sync(eSceneType::Loading);
    AnalyticsManager::ProgressionEvent(ProgressionStatus::Complete, "Map_" + std::to_string(kFirstMap), "Stage_0",
                                       "Patch", 0);
}

// ---- Messages

std::string Title::AppendSupportUid(const std::string& message)
{
    return message + "\nUID: " + Orvane::UserId("unknown");
}

// An unreadable save is named before a full disk, and both before the general advice to retry. The
// error itself stands below in small print, with the player's id. The dialog has a single button,
// so the caller tries again as soon as this returns.
Task<> Title::AskAgain(std::string error)
{
    const std::string codes = Popup_Common::SmallPrint(AppendSupportUid(error));
    const bool isUnreadable = error.find(Shared::OVErrors::InvalidUserData.ToString()) != std::string::npos;
    const std::string text = Lan::Get(isUnreadable   ? "Str_SaveUnreadable"
                                      : IsDiskFull() ? "Str_NoRoom"
                                                     : "Str_RetryExplain");
    co_await Ask(text + "\n\n" + codes, false);
}

void Title::ShowLoading(const std::string& message, float fill)
{
    guageText->text = message;
    // The steps can follow each other faster than the half second of the animation. Without this,
    // two of them would move the bar at once.
    filling.Kill();
    filling = Tween::Value(guageBar, &Image::amount, fill, 0.5f).RealTime();
}
