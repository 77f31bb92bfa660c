/*
 * Gathers what a player was doing when something went wrong and hands it to AnalyticsManager.
 * ErrorLog covers errors from the log: ReportFirstError hooks it, and the first matching line goes
 * through Post to Send, which adds scene, page, popup and account. FailureReport covers failures
 * that the game has handled: its constructor fills the shared fields, the caller writes the JSON,
 * and Send passes it on.
 */
#include "core/analytics/error_report.h"

#include "core/account/account.h"
#include "core/analytics/analytics_manager.h"
#include "core/local/global.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/scenes/scene_manager.h"
#include "engine/device/application.h"
#include "engine/device/log.h"
#include "engine/json/json.h"
#include "engine/text/strings.h"
#include "engine/time/loop.h"
#include "rules/save/server_data.h"

#include <atomic>

std::string ErrorLog::FrontPopup()
{
    const UIPopUp* popup = PopUpManager::GetFrontPopup();
    return popup ? std::string(EnumName(popup->State())) : "no";
}

void ErrorLog::Send(const std::string& stacktrace, const std::string& condition)
{
    ErrorLog report;
    report.log = stacktrace;
    report.con = condition;
    report.v = Application::kVersion;
    report.platform = Application::kPlatform;
    report.lan = SystemLanguageName(Global::GetLanguage());
    report.UID = Orvane::UserId("unknown");
    report.Nick = Orvane::Nickname("unknown");
    report.Scene = SceneManager::GetSceneName(SceneManager::Current());
    report.Page = FrontPage();
    report.popup = FrontPopup();
    AnalyticsManager::ErrorEvents(Json::Write(report));
    AnalyticsManager::SendEvent("Error", {{"log", report.log},
                                          {"con", report.con},
                                          {"v", report.v},
                                          {"platform", report.platform},
                                          {"lan", report.lan},
                                          {"UID", report.UID},
                                          {"Nick", report.Nick},
                                          {"Scene", report.Scene},
                                          {"popup", report.popup}});
}

void ErrorLog::ReportFirstError()
{
    // Shared by all threads that log: exchange returns true to exactly one caller, so two errors
    // at the same moment still give one report, and an error logged during Send can't start
    // another.
    static std::atomic<bool> isWaiting = true;
    ::Log::SetHook([](::Log::Kind kind, const std::string& text) {
        // Tested before the exchange, so that an ignored line doesn't use up the single report.
        if (kind != ::Log::Kind::Error || Application::isEditor || text.find("RenderTexture") != std::string::npos)
            return;
        if (isWaiting.exchange(false)) // any thread may log
            Post([text] { Send("", text); });
    });
}

FailureReport::FailureReport(std::string newType, std::string newErrorName, std::string_view newDetail)
    : type(std::move(newType)), errorName(std::move(newErrorName)), version(Application::kVersion),
      platform(Application::kPlatform)
{
    constexpr size_t kLongestDetail = 512;
    detail = Cut16(newDetail, kLongestDetail);
    // Without an account both stay empty optionals, and without a save updateCount stays -1.
    if (Orvane::Account) {
        userId = Orvane::Account->UserId;
        nickname = Orvane::Account->Nickname;
    }
    if (ServerData::HasCurrent())
        updateCount = ServerData::Current().updateCount;
}

// Logs a warning, not an error, so the hook of ReportFirstError passes over it.
void FailureReport::Send(std::string_view source, const std::string& report)
{
    ::Log::Warning("{} Failure {}", source, report);
    AnalyticsManager::ErrorEvents(report);
}
