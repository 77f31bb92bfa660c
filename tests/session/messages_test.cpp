// Messages that lead back to the title.
#include "core/config/remote_config.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/scenes/scene_manager.h"
#include "engine/objects/world.h"
#include "engine/templates/template.h"
#include "engine/text/label.h"
#include "rules/text/lan.h"
#include "session/account/start_up.h"
#include "session/api/battle_actions.h"
#include "session/clock/server_manager.h"
#include "session/session_fixture.h"

#include <thread>

namespace {

// Checks how trouble with the backend, an ended login and a clock that jumps reach the player: as
// a popup, as a toast, as a return to the title, or not at all. The tests steer the service
// through the fixture: `intercept` answers a request in its place, `delay` holds one back, and
// `passed` keeps the paths that were asked for. A test for a message sets `cause` and lets `Reads`
// run it, close the popup and look for the title. A test for the clock calls `FakeTime` and then
// changes `utc` and `failures`, which are read anew at each request for the time.
class MessageTest : public SessionTest
{
protected:
    MessageTest()
    {
        // The tests really change to these two scenes, so each needs a template under its name; a
        // bare object is enough.
        for (const eSceneType scene : {eSceneType::Title, eSceneType::Loading})
            Templates::Define(SceneManager::GetSceneName(scene), "<Object/>");
    }
    // Whether the message with that text is open; closes it.
    bool Reads(const char* key)
    {
        // Each look starts in Loading, so that standing at the title in the end proves that
        // something led there.
        SceneManager::ChangeScene_Sync(eSceneType::Loading);
        Loop::Step();
        cause();
        // The cast gives null when nothing is open as well as when the front popup is of another
        // type, so the next check covers both before it reads the label.
        auto* dialog = dynamic_cast<Popup_Common*>(PopUpManager::GetFrontPopup());
        if (!dialog || dialog->object->FindBelow("text")->Get<Label>()->text != Lan::Get(key))
            return false;
        dialog->OnClick_Yes();
        Loop::Step();
        Loop::Step();
        // Both must hold: a cause that leaves a second popup open behind the first one fails here,
        // even though the title was reached.
        return Scene::Current() == "01.Title" && !PopUpManager::IsAnyPopupShowing();
    }
    // What brings the message about. `Reads` runs it on each call, so it must be set before the
    // first one; an empty std::function would throw.
    std::function<void()> cause;

    // Answers with `utc` in place of the service's clock, after some failures.
    void FakeTime()
    {
        // Only the path of the time is answered here; nullopt lets any other request go on to the
        // service.
        intercept = [this](const HttpRequest& request) -> std::optional<HttpReply> {
            if (request.path != "/account/time")
                return std::nullopt;
            if (failures > 0) {
                --failures;
                return HttpReply{.status = 502};
            }
            return HttpReply{.body = R"({"statusCode":200,"json":{"utcTime":")" + utc + R"("}})"};
        };
    }
    // The service's time is nine hours ahead of UTC, so this is midnight: 15:00 on 2 March becomes
    // 00:00 on 3 March.
    std::string utc = "2026-03-02T15:00:00.000Z";
    // How many of the next requests for the time get 502 before `utc` is told. Each one counts it
    // down, so a test can also wait for 0.
    int failures = 0;
};

TEST_F(MessageTest, TellsWhatNoCallerCanHelp)
{
    ASSERT_TRUE(Wait(Orvane::InitializeBackEnd()));
    ASSERT_TRUE(SignIn());
    cause = [] { Wait(API::GameStart(kFirstStage)); };
    Set(R"({"serverStatus": "2"})");
    EXPECT_TRUE(Reads("Str_ServerMaintenance"));
    Set(R"({"minVersion": "99.0"})");
    EXPECT_TRUE(Reads("ForceUpdate"));
    // Without this the older settings could still be the reason for a refusal, and the checks
    // below are about the login alone.
    Set("{}");

    // Another device with the same guest: the login of this one ends.
    const std::string token = Preferences::GetText("BackendToken");
    ASSERT_TRUE(Wait(SignIn::Login(Account::AccountType::Guest)));
    // The second login has stored a token of its own. Writing the old one back turns this program
    // into the device that was replaced.
    Preferences::Set("BackendToken", token);
    EXPECT_TRUE(Reads("Str_OtherDeviceLogin"));
    cause = [] { Wait(RemoteConfig::Download()); };
    EXPECT_TRUE(Reads("Str_OtherDeviceLogin"));
    // When something else leads to the title first, later messages still come.
    cause = [] {
        // The first refusal opens the message, and the scene changes without a click on it. The
        // second refusal must open it anew: if it were held back as already told, `Reads` would
        // find no popup.
        Wait(API::GameStart(kFirstStage));
        SceneManager::ChangeScene_Sync(eSceneType::Loading);
        Wait(API::GameStart(kFirstStage));
    };
    EXPECT_TRUE(Reads("Str_OtherDeviceLogin"));
}

TEST_F(MessageTest, WhatAPlayerHasBegunIsNotDoneByTheNext)
{
    ASSERT_TRUE(SignIn());
    const std::string path = "/user/gamestart";
    const Completion<> released;
    delay = [path, &released](const std::string& asked) -> Task<> {
        if (asked == path)
            co_await released;
    };
    // Not waited for: the call hangs in `delay` while the player changes, and goes on only after
    // `released` is completed.
    const Task<ApiCallBack> action = API::GameStart(kFirstStage);
    ASSERT_TRUE(Wait(SignIn::Logout()));
    ASSERT_TRUE(Wait(SignIn::Login(Account::AccountType::Google)) && Wait(SignIn::GetUserInfo()));
    // The next player is signed in completely before the held call goes on, so that the call
    // doesn't fail merely because nobody is there.
    ASSERT_TRUE(Wait(CloudManager::GetKey()));
    released.Complete();
    EXPECT_FALSE(Wait(action).success);
    // One request is the held one itself. A second would mean that it was repeated in the name of
    // the next player.
    EXPECT_EQ(std::ranges::count(passed, path), 1);
}

TEST_F(MessageTest, WhatWasLostIsNotRepeatedInTheNextLogin)
{
    ASSERT_TRUE(SignIn());
    const std::string path = "/user/gamestart";
    intercept = [path](const HttpRequest& request) {
        return request.path == path ? std::optional(HttpReply{.status = 502}) : std::nullopt;
    };
    const Task<ApiCallBack> action = API::GameStart(kFirstStage);
    // The logout must fall between the lost answer and a repetition, so the test first makes sure
    // that the request has gone out.
    WaitUntil([&] { return std::ranges::count(passed, path) > 0; });
    ASSERT_TRUE(Wait(SignIn::Logout()) && Wait(SignIn::Login(Account::AccountType::Google)));
    EXPECT_FALSE(Wait(action).success); // before it is known who the next player is
    EXPECT_EQ(std::ranges::count(passed, path), 1);
}

TEST_F(MessageTest, WhoSignsOutIsNotToldOfAnotherDevice)
{
    ASSERT_TRUE(Wait(Orvane::InitializeBackEnd()));
    ASSERT_TRUE(SignIn());
    // Calls that reach the service after the logout, and others whose refusals come back before its answer does.
    for (const std::string held : {"/user/", "/account/logout"}) {
        ASSERT_TRUE(Wait(SignIn::Login(Account::AccountType::Guest)) && LoadSave());
        // Loading is a scene in which messages are shown, so one that comes wrongly would be seen
        // at the end of the round.
        SceneManager::PrepareExternalSceneTransition(eSceneType::Loading);
        const Completion<> released;
        // The prefix decides who is late: "/user/" holds the player's calls until the logout is
        // through, "/account/logout" holds the logout until the calls are refused.
        delay = [held, &released](const std::string& path) -> Task<> {
            if (path.starts_with(held))
                co_await released;
        };
        if (held == "/account/logout")
            intercept = [](const HttpRequest& request) -> std::optional<HttpReply> {
                if (request.path.starts_with("/user/"))
                    return HttpReply{.status = 409};
                if (request.path == "/account/function")
                    return HttpReply{.body = R"({"statusCode":401,"errorCode":"BadUnauthorizedException"})"};
                return std::nullopt;
            };
        const Task<ApiCallBack> action = API::GameStart(kFirstStage);
        // Declarators are initialized from left to right, so both calls are under way when the
        // logout begins.
        const Task<bool> load = API::RefreshOrvaneUserData(), logout = SignIn::Logout();
        // Wait here only for the side that isn't held. The other one needs `released`, which is
        // completed further down, so waiting for it now would never end.
        if (held == "/account/logout")
            Wait(action);
        else
            Wait(logout);
        released.Complete();
        EXPECT_TRUE(Wait(logout));
        EXPECT_FALSE(Wait(action).success || Wait(load));
        Loop::Step();
        EXPECT_FALSE(PopUpManager::IsAnyPopupShowing()) << held;
        // The hook refers to `released`, which ends with this round, and the login of the next
        // round asks the service again. Left in place, it would use a dead object.
        delay = {};
        intercept = {};
    }
}

TEST_F(MessageTest, ALongAbsenceEndsAtTheTitle)
{
    FakeTime();
    // The first three requests for the time fail, and the clock must still be right at the check
    // below.
    failures = 3;
    ASSERT_TRUE(Wait(Orvane::InitializeBackEnd()));
    Wait(ServerManager::CalculateServerTime());
    EXPECT_EQ(ServerClock::Now().ToText("MM/dd HH:mm"), "03/03 00:00"); // the service's day begins at 15:00 UTC

    // Counted from 15:00:00, an absence of 29:50 is let pass and one of 30:30 leads to the title.
    // So does a clock that is 30:30 behind, as the distance counts in both directions. A battle
    // goes on even after three hours.
    struct
    {
        const char* utc;
        eSceneType from, to;
    } const returns[] = {
        {"2026-03-02T15:29:50.000Z", eSceneType::Loading, eSceneType::Loading},
        {"2026-03-02T15:30:30.000Z", eSceneType::Loading, eSceneType::Title},
        {"2026-03-02T14:29:30.000Z", eSceneType::Loading, eSceneType::Title}, // the clock was wrong before
        {"2026-03-02T18:00:00.000Z", eSceneType::InGame, eSceneType::InGame},
    };
    for (const auto& [now, from, to] : returns) {
        // Every row starts from the same moment, so that its distance doesn't depend on the row
        // before.
        utc = "2026-03-02T15:00:00.000Z";
        Wait(ServerManager::CalculateServerTime());
        SceneManager::PrepareExternalSceneTransition(from);
        ServerManager::instance().OnPaused(true);
        utc = now;
        ServerManager::instance().OnPaused(false);
        // `OnPaused` gives nothing to wait for, so the loop runs until the clock has jumped. Ten
        // minutes lie well above the time the steps take and below the smallest jump in the table,
        // 29:50.
        const DateTime left = ServerClock::Now();
        while (std::abs((ServerClock::Now() - left).TotalMinutes()) < 10)
            Step();
        EXPECT_EQ(SceneManager::Current(), to) << now;
    }
    intercept = {}; // the next tests go by the right time
    Wait(ServerManager::CalculateServerTime());
}

TEST_F(MessageTest, TheClockFollowsTheServices)
{
    // Seconds by which a single step moves the loop on, enough for the clock to ask the service by
    // itself.
    constexpr float kBetweenLooks = 600;
    FakeTime();
    ASSERT_TRUE(Wait(Orvane::InitializeBackEnd()));
    for (const eSceneType scene : {eSceneType::InGame, eSceneType::Lobby}) {
        utc = "2026-03-02T15:00:00.000Z";
        Wait(ServerManager::CalculateServerTime());
        SceneManager::PrepareExternalSceneTransition(scene);
        utc = "2026-03-02T12:00:00.000Z";
        Loop::Step(kBetweenLooks);
        // 12:00 UTC is 21:00 for the service. The clock stood shortly after midnight, so the hour
        // 21 can come only from the new answer.
        WaitUntil([] { return ServerClock::Now().Hour() == 21; });
        EXPECT_EQ(SceneManager::Current(), scene == eSceneType::InGame ? scene : eSceneType::Title);
    }
    const DateTime last = ServerClock::Now();
    // A mark: if it still stands after the failures, no toast was shown for them.
    ToastManager::SetText("before");
    failures = 4;
    Loop::Step(kBetweenLooks);
    WaitUntil([this] { return failures == 0; });
    Wait(Backend::Ask("status")); // by then the last failure has arrived, too
    EXPECT_EQ(ToastManager::instance().object->GetBelow<Label>()->text, "before");
    // Without an answer the clock isn't reset or stopped; it has moved on by about the 600 seconds
    // of the step.
    EXPECT_NEAR((ServerClock::Now() - last).TotalSeconds(), kBetweenLooks, 60) << "it runs on";
    intercept = {}; // the next tests go by the right time
    Wait(ServerManager::CalculateServerTime());
}

TEST_F(MessageTest, ALateAnswerSetsTheClockToTheMiddleOfTheWait)
{
    FakeTime();
    delay = [this](const std::string&) -> Task<> { co_await arrival; };
    const double asked = Time::RealNow();
    const Task<> late = ServerManager::CalculateServerTime();
    Loop::Step(10);
    arrival.Complete();
    Wait(late);
    // The service may have read its clock at any moment between question and answer, so the middle
    // is the best guess. After a wait of 10 seconds the clock should stand 5 seconds past the time
    // that was told.
    const DateTime answer = ServerManager::ConvertToKr(*DateTime::Parse(utc));
    EXPECT_NEAR((ServerManager::GetServerTime() - answer).TotalSeconds(), (Time::RealNow() - asked) / 2, 0.1);
    intercept = {}; // the next tests go by the right time
    Wait(ServerManager::CalculateServerTime());
}

TEST_F(MessageTest, WhatCanWaitDoesNotDisturbABattle)
{
    using enum Backend::Trouble;
    ASSERT_TRUE(Wait(Orvane::InitializeBackEnd()));
    for (const auto& [scene, isTold] : {std::pair(eSceneType::InGame, false), std::pair(eSceneType::Loading, true)}) {
        SceneManager::PrepareExternalSceneTransition(scene);
        ToastManager::SetText("before");
        // Raised directly, without a request, so that only the reaction to the trouble is tested.
        Backend::Troubled.Raise(NoConnection);
        const std::string& toast = ToastManager::instance().object->GetBelow<Label>()->text;
        EXPECT_EQ(toast, isTold ? Lan::Get("Str_NetworkUnstable") : "before");
        Backend::Troubled.Raise(Maintenance);
        EXPECT_EQ(PopUpManager::IsAnyPopupShowing(), isTold);
    }
    // The round in Loading left its popup open. It has to go, or the last check would hold without
    // a new message.
    PopUpManager::HideAll();
    SceneManager::PrepareExternalSceneTransition(eSceneType::InGame);
    // A login that was replaced can't wait for the end of the battle, unlike the two troubles
    // above.
    Backend::Troubled.Raise(OtherDevice);
    EXPECT_TRUE(PopUpManager::IsAnyPopupShowing());
    PopUpManager::HideAll();
}

// Not those of the chat, which asks again every few seconds.
TEST_F(MessageTest, ALostAnswerIsToldToWhoeverAskedForIt)
{
    ASSERT_TRUE(SignIn());
    int told = 0;
    // The handler refers to the local `told`, so it is stopped before the test returns.
    Subscription count = Backend::Troubled.Add([&told](Backend::Trouble) { ++told; });
    intercept = [](const HttpRequest&) { return HttpReply{.status = 502}; };
    EXPECT_FALSE(Wait(CloudManager::EnsureChatIdentity_Game()));
    EXPECT_EQ(told, 0);
    // One message for the whole call, however often it was tried.
    Wait(SignIn::GetUserInfo());
    EXPECT_EQ(told, 1);
    count.Stop();
}

// Status and code decide together. 403 and 429 appear twice because the same status is trouble for
// every call with one code and a plain refusal of a single call with another.
TEST(Trouble, IsWhatConcernsEveryCall)
{
    using enum Backend::Trouble;
    struct
    {
        int status;
        const char* code;
        Backend::Trouble trouble;
    } const cases[] = {
        {403, Shared::kBlocked, Blocked},
        {403, "ForbiddenException", None}, // he isn't the guild's master
        {429, Shared::kTooMany, TooManyRequests},
        {429, "GuildFull", None},
        {401, Shared::kBadToken, OtherDevice},
        {503, Shared::kMaintenance, Maintenance},
        {500, "UnreadableAnswer", ServerError},
        {Backend::kNoAnswer, "NoAnswer", NoConnection},
        {200, "", None},
    };
    for (const auto& [status, code, trouble] : cases)
        EXPECT_EQ(Backend::TroubleOf({.statusCode = status, .errorCode = code}), trouble) << status << code;
}

} // namespace
