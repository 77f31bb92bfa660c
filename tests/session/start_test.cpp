// What a start asks of the services before and after the player is known.
#include "core/config/remote_config.h"
#include "core/popups/popup_manager.h"
#include "engine/random/random.h"
#include "engine/storage/database.h"
#include "engine/storage/preferences.h"
#include "engine/text/label.h"
#include "rules/quests/acts.h"
#include "session/account/apple_auth_handler.h"
#include "session/account/start_up.h"
#include "session/api/event_actions.h"
#include "session/session_fixture.h"
#include "session/slow_start.h"

namespace {

using AccountType = Account::AccountType;

// Runs the queries of a start and the sign-ins, links and departures that follow, and disturbs
// them on their way through the fixture's gateway. `delay` holds a request back before the service
// sees it, `change` spoils an answer after the service has acted, and BeginLate keeps a finished
// answer until `arrival` completes. Which one a test uses decides whether the service has already
// done what was asked. The tests then compare the account, mostly by its user id, to see who is
// signed in. Some reach into the service's folder to damage, copy or read its database.
TEST_F(SessionTest, ChecksTheServicesAtAStart)
{
    EXPECT_TRUE(Wait(Orvane::Firebase()));
    ASSERT_TRUE(Wait(Orvane::InitializeBackEnd()));
    EXPECT_TRUE(Orvane::Account);
    EXPECT_TRUE(Wait(Orvane::CheckVersion())->isLatest);
    EXPECT_EQ(Wait(Orvane::CheckMaintenance()), 0);

    struct
    {
        const char* settings;
        bool isLatest;
        const char* type;
    } const versions[] = {
        {R"({"version": "99.0", "updateType": "1"})", false, "1"},
        {R"({"version": "99.0", "updateType": "2"})", false, "2"},
        {R"({"version": "99.0", "updateType": "1", "minVersion": "98.0"})", false, "2"}, // can't be put off
        {R"({"version": "0.1", "updateType": "2"})", true, "2"},
        {R"({"version": "soon", "updateType": "2"})", true, "2"}, // locks nobody out
    };
    // The service takes up new settings without a restart. In the third row the minimum of 98.0 is
    // above this game's version, so the type rises from 1 to 2. In the fourth, 0.1 is older than
    // the game, which therefore counts as the latest while the type is still passed on.
    for (const auto& [settings, isLatest, type] : versions) {
        Set(settings);
        const auto answer = Wait(Orvane::CheckVersion());
        ASSERT_TRUE(answer);
        EXPECT_EQ(answer->isLatest, isLatest) << settings;
        EXPECT_EQ(answer->type, type) << settings;
    }
    Set(R"({"serverStatus": "2"})");
    EXPECT_EQ(Wait(Orvane::CheckMaintenance()), Orvane::kMaintenance);
    // A closed service without a text has nothing to show, so no popup is reported.
    EXPECT_FALSE(Wait(Orvane::ShowTempNotice()));
    Set(R"({"serverStatus": "2", "tempNotice": "Back at 14:00."})");
    EXPECT_TRUE(Wait(Orvane::ShowTempNotice()));
    const UIPopUp* notice = PopUpManager::GetFrontPopup();
    ASSERT_TRUE(notice);
    EXPECT_EQ(notice->object->FindBelow("text")->Get<Label>()->text, "Back at 14:00.");

    service->Kill();
    EXPECT_FALSE(Wait(Orvane::CheckVersion()));
    // -1 means that there was no answer, which is neither open (0) nor closed (kMaintenance).
    EXPECT_EQ(Wait(Orvane::CheckMaintenance()), -1);
    EXPECT_FALSE(Wait(Orvane::InitializeBackEnd()));
}

TEST_F(SessionTest, AStartThatAnswersTooLateChangesNothing)
{
    const Completion<> released;
    // Each request waits for the same completion, so none reaches the service until the test
    // releases it.
    delay = [&released](const std::string&) -> Task<> { return released; };
    const Task<bool> late = Orvane::InitializeBackEnd();
    // The first request has to be at the gateway before `delay` is cleared, or it would pass
    // without waiting.
    while (passed.empty())
        Step();
    delay = {};
    ASSERT_TRUE(Wait(Orvane::InitializeBackEnd()));
    ASSERT_TRUE(SignIn());
    const std::string user = Orvane::Account->UserId;
    // The old start goes on only now, after another start and a whole sign-in. It has to notice
    // this, report failure and leave the account as it is.
    released.Complete();
    EXPECT_FALSE(Wait(late));
    EXPECT_EQ(Orvane::Account->UserId, user);
}

TEST_F(SessionTest, ALateAnswerDoesNotBringBackTheLastPlayer)
{
    ASSERT_TRUE(SignIn());
    // The service has answered for the first player, but the client does not have the answer yet.
    // It arrives after the next player is in and must be dropped.
    const Task<bool> late = BeginLate("/account/user", SignIn::GetUserInfo);
    ASSERT_TRUE(Wait(SignIn::Login(AccountType::Google)) && Wait(SignIn::GetUserInfo()));
    const std::string next = Orvane::UserId();
    arrival.Complete();
    EXPECT_FALSE(Wait(late));
    EXPECT_EQ(Orvane::UserId(), next);
}

TEST_F(SessionTest, AStartEndsTheSessionBeforeIt)
{
    ASSERT_TRUE(SignIn());
    ASSERT_TRUE(Wait(Orvane::InitializeBackEnd()));
    EXPECT_EQ(CloudManager::ChatSessionUserId_Game(), "") << "nobody is signed in yet";
}

TEST_F(SessionTest, GoesOnUntilItsServiceIsBack)
{
    // From here the service is started again after each kill. The test itself never calls Connect.
    service->Serve();
    const std::string address = service->Address();
    const auto answers = [] { return Wait(Orvane::CheckVersion()).has_value(); };
    ASSERT_TRUE(SignIn());
    for (int i = 0; i < 2; ++i) {
        // This has to be in place before the kill, so that the service which starts next is held
        // up at its settings.
        const SlowStart start(folder);
        service->Kill();
        // Half a second of real time, in which the loop keeps running while the service is held
        // up.
        for (const double end = Time::RealNow() + 0.5; Time::RealNow() < end;)
            Step();
        EXPECT_FALSE(answers());
        start.Release();
        WaitUntil(answers);
        EXPECT_TRUE(Wait(API::LoginMission()).success); // he is still signed in
    }
    // The client was never given a new address, so the restarted service has to be found at the
    // old one.
    EXPECT_EQ(service->Address(), address);
    service->Kill();
    // Cuts the database short while no service is running. The next one has to deal with the
    // damaged file and still answer.
    std::filesystem::resize_file(folder / "service.db", 5000);
    WaitUntil(answers);
    // The text is static, so it is taken out as it is read and does not remain for a later test.
    EXPECT_FALSE(std::exchange(LocalService::mended, {}).empty()) << "it explains the first answers";
}

TEST_F(SessionTest, AServiceThatStillStartsKeepsNobodyFromLeaving)
{
    service.reset();
    const SlowStart start(folder);
    service = std::make_unique<LocalService>(folder, false);
    service->Serve();
    Step();
    // The service is still held up at its settings here, as `start` is not released. The test
    // passes if this returns.
    service.reset();
}

TEST_F(SessionTest, EndsWhenItsServiceCannotStart)
{
    service.reset();
    // One step more than the service knows makes the records look newer than it is. The temporary
    // Database closes at the end of the statement, before the service opens the file.
    Database(folder / "service.db").Do("UPDATE schema SET steps = steps + 1 WHERE subject = 'saves'");
    service = std::make_unique<LocalService>(folder, false);
    service->Serve();
    // A service that cannot start makes the game quit, instead of leaving it to wait for an
    // answer.
    WaitUntil(Loop::IsQuitting);
    EXPECT_TRUE(service->Fault().ends_with(Shared::kNewerRecords)) << service->Fault();
}

TEST_F(SessionTest, LetsADistantServiceBreathe)
{
    // Each call asks for a turn and uses it up, so the loops below count requests.
    const auto isWaiting = [] { return !CloudManager::Wait().IsDone(); };
    for (int i = 0; i < 100; ++i)
        ASSERT_FALSE(isWaiting());
    OrvaneConfig& config = OrvaneConfig::Instance();
    config.ConnectionType = ConnectionType::Custom;
    // A distant service takes 61 requests at once, and the next one waits. 1.9 seconds are not
    // enough for it, 2.1 are. The last step lets the waiting task go on. For the local service
    // above, 100 requests pass freely.
    for (int i = 0; i < 61; ++i)
        ASSERT_FALSE(isWaiting()) << i;
    const Task<> wait = CloudManager::Wait();
    Loop::Step(1.9f);
    EXPECT_FALSE(wait.IsDone());
    Loop::Step(0.2f);
    Loop::Step();
    EXPECT_TRUE(wait.IsDone());
    // The configuration is a single instance, so the connection is put back for the tests that
    // follow.
    config.ConnectionType = ConnectionType::Local;
}

TEST_F(SessionTest, FindsAFreeNameForEveryNewPlayer)
{
    Random::Seed(1);
    ASSERT_TRUE(SignIn());
    const std::string first = Orvane::Account->Nickname;
    Preferences::Delete("BackendGuest"); // another device
    Random::Seed(1);                     // a game that has just started draws the same
    ASSERT_TRUE(SignIn());
    // The same seed proposes the same name, which the first player already has, so another must be
    // found.
    EXPECT_NE(Orvane::Account->Nickname, first);
}

// A change of the account is done once. Without an answer the player tries again, and can go on.
TEST_F(SessionTest, ALostAnswerKeepsNobodyFromHisAccount)
{
    std::string lost;
    // `lost` is read at each answer, so a test names the path to spoil and clears it to let
    // answers through again. An empty one matches no path.
    change = [&lost](HttpReply& reply, const std::string& path) {
        if (path == lost)
            reply = {.status = 502};
    };
    ASSERT_TRUE(Wait(SignIn::Login(AccountType::Guest)) && Wait(SignIn::GetUserInfo()));
    lost = "/account/nickname";
    // Each answer on this path is lost, repeats included, so the client has to learn in another
    // way that the name was accepted.
    EXPECT_TRUE(Wait(SignIn::SetNickname()));
    EXPECT_FALSE(Orvane::Nickname().empty());
    ASSERT_TRUE(LoadSave());

    const std::string user = Orvane::UserId();
    lost = "/account/change-to-federation";
    EXPECT_FALSE(Wait(SignIn::Link(AccountType::Google))->IsSuccess());
    lost.clear();
    // The service linked the account in the first attempt. The second has to succeed all the same,
    // instead of being refused as already linked.
    EXPECT_TRUE(Wait(SignIn::Link(AccountType::Google))->IsSuccess());
    EXPECT_EQ(Account::SavedAccountType(), AccountType::Google);
    EXPECT_TRUE(Wait(API::LoginMission()).success);
    EXPECT_EQ(QuestData::info().GetMissionCount(Act::LinkAccount), 1) << "though the game has not reported it";

    lost = "/account/logout";
    EXPECT_FALSE(Wait(SignIn::Logout()));
    lost.clear();
    EXPECT_TRUE(Wait(SignIn::Logout()));
    EXPECT_EQ(Account::SavedAccountType(), AccountType::None);
    ASSERT_TRUE(Wait(SignIn::Login(AccountType::Google)) && Wait(SignIn::GetUserInfo()));
    // The link was made on the guest's account, so signing in with it leads to the same player.
    EXPECT_EQ(Orvane::UserId(), user);

    EXPECT_EQ(Wait(SignIn::Login(AccountType::Guest))->statusCode, 401) << "he is told that no guest's game is here";
    // The first attempt only told him, and this second one begins a new guest.
    ASSERT_TRUE(Wait(SignIn::Login(AccountType::Guest)) && Wait(SignIn::GetUserInfo()));
    lost = "/account/withdraw";
    EXPECT_FALSE(Wait(SignIn::DeleteAccount()));
    lost.clear();
    EXPECT_TRUE(Wait(SignIn::DeleteAccount()));
}

TEST_F(SessionTest, WhoDeletesHisLinkedAccountBeginsAnewAtOnce)
{
    ASSERT_TRUE(SignIn());
    ASSERT_TRUE(Wait(SignIn::Link(AccountType::Google))->IsSuccess());
    EXPECT_TRUE(Wait(SignIn::DeleteAccount()));
    // The guest login works at the first attempt here, unlike after a logout, where he is told
    // first with a 401.
    EXPECT_TRUE(Wait(SignIn::Login(AccountType::Guest))->IsSuccess());
}

TEST_F(SessionTest, AGuestComesBackToEachFolderOfTheService)
{
    // The gateway's address stays the same, so the client cannot tell by it that other records now
    // answer.
    const auto serve = [this](const std::filesystem::path& from) {
        service.reset();
        service = std::make_unique<LocalService>(from);
    };
    ASSERT_TRUE(SignIn());
    const std::string first = Orvane::UserId();
    serve(folder / "other");
    EXPECT_EQ(Wait(SignIn::Login(AccountType::Guest))->statusCode, 401) << "he is told before he begins anew";
    ASSERT_TRUE(SignIn());
    const std::string second = Orvane::UserId();
    EXPECT_NE(second, first);
    // Two rounds show that going back to one folder does not make the client forget its guest in
    // the other.
    for (int i = 0; i < 2; ++i) {
        serve(folder);
        ASSERT_TRUE(SignIn());
        EXPECT_EQ(Orvane::UserId(), first);
        serve(folder / "other");
        ASSERT_TRUE(SignIn());
        EXPECT_EQ(Orvane::UserId(), second);
    }
}

// As his link is lost with the rest of the day, another sign-in would make a new player of him.
TEST_F(SessionTest, WhoHasLinkedIsAGuestAgainWhenTheServiceTakesItsCopy)
{
    const auto copy = folder / "copy", file = folder / "service.db";
    ASSERT_TRUE(SignIn());
    const std::string user = Orvane::UserId();
    // The service is stopped before each copy or exchange of its file, so that no half-written
    // database is taken or overwritten.
    service.reset();
    std::filesystem::copy(file, copy);
    Connect();
    ASSERT_TRUE(Wait(SignIn::Link(AccountType::Google))->IsSuccess());
    service.reset();
    // Puts the file from before the link in place of the present one. The player is still in it,
    // but the link is not.
    std::filesystem::rename(copy, file);
    Connect();
    ASSERT_TRUE(Wait(SignIn::WithToken()).IsSuccess());
    // The device had saved Google as the type. It has to take over what the service says, or the
    // next login would go by a link that no longer exists.
    EXPECT_EQ(Account::SavedAccountType(), AccountType::Guest);
    ASSERT_TRUE(Wait(SignIn::Logout()) && SignIn());
    EXPECT_EQ(Orvane::UserId(), user);
}

TEST_F(SessionTest, WhoLeavesHasLeftThoughOneAnswerIsLost)
{
    bool isLost = false;
    change = [&isLost](HttpReply& reply, const std::string&) {
        // The flag clears itself, so exactly one answer is lost and the client's own repeat gets
        // through. The repeat has to count as success though the first request has already done
        // the work.
        if (std::exchange(isLost, false))
            reply = {.status = 502};
    };
    for (const auto leave : {&SignIn::Logout, &SignIn::DeleteAccount}) {
        ASSERT_TRUE(Wait(SignIn::Login(AccountType::Google)) && Wait(SignIn::GetUserInfo()));
        isLost = true;
        EXPECT_TRUE(Wait(leave()));
    }
}

TEST_F(SessionTest, ANewPlayerIsFromWhereHisDeviceIs)
{
    for (const SystemLanguage language : {SystemLanguage::Korean, SystemLanguage::Afrikaans}) {
        ServerData::deviceLanguage = language;
        ASSERT_TRUE(SignIn());
        // Read from the service's database, not from the client, to see what was stored for the
        // new player.
        const auto [save] = *Database(folder / "service.db")
                                 .First<std::string>("SELECT data FROM save WHERE user = ?", Orvane::Account->UserId);
        EXPECT_EQ(Json::Parse<JsonValue>(save)->Find("lan")->ToInt(), static_cast<int>(language));
        // Without this the next round would sign in the same guest, whose save already has a
        // language.
        ASSERT_TRUE(Wait(SignIn::DeleteAccount()));
    }
    // The language is static and would carry over into other tests.
    ServerData::deviceLanguage = SystemLanguage::English;
}

TEST_F(SessionTest, DownloadsTheRemoteConfiguration)
{
    ASSERT_TRUE(Wait(Orvane::InitializeBackEnd()));
    ASSERT_TRUE(SignIn());
    EXPECT_TRUE(Wait(RemoteConfig::Download())) << RemoteConfig::LastError();
    EXPECT_FALSE(RemoteConfig::GetString("EvPassEnd").empty());
    // The fixture's constructor writes the gateway's address again, so this does not reach the
    // next test.
    OrvaneConfig::Instance().ServerDomainLocal = "http://127.0.0.1:1"; // nobody there
    EXPECT_FALSE(Wait(RemoteConfig::Download()));
    EXPECT_EQ(RemoteConfig::LastError(), "RemoteConfig 503");
}

TEST_F(SessionTest, ProvesEachSignInWithApplesWindow)
{
    EXPECT_FALSE(Wait(AppleAuthHandler::SignIn())); // not on this device
    std::vector<std::string> hashes;
    const auto answer = [](std::string token) -> Task<std::string> { co_return token; };
    // The quick attempt gets an empty token, as if nothing had come of it, so the handler has to
    // open the window a second time.
    AppleAuthHandler::SetWindow([&](const std::string& hash, bool quick) {
        hashes.push_back(hash);
        return answer(quick ? "" : "token");
    });
    const auto signIn = Wait(AppleAuthHandler::SignIn());
    // The window refers to the local `hashes` and must be gone before they are.
    AppleAuthHandler::SetWindow({});
    ASSERT_TRUE(signIn);
    EXPECT_EQ(signIn->token, "token");
    EXPECT_EQ(signIn->rawNonce.size(), 32u);
    ASSERT_EQ(hashes.size(), 2u);
    EXPECT_NE(hashes[0], hashes[1]); // a new nonce for each attempt
    // The window sees only the hash, and the caller gets the raw nonce. The two must belong to the
    // second attempt, as that one brought the token.
    EXPECT_EQ(hashes[1], AppleAuthHandler::GenerateSHA256NonceFromRawNonce(signIn->rawNonce));
}

} // namespace
