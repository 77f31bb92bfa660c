// The client's way from the first start to a paid battle, against the real service.
#include "core/core.h"
#include "core/events/event_manager.h"
#include "core/local/pending_ranks.h"
#include "core/player_files.h"
#include "engine/engine.h"
#include "engine/time/loop.h"
#include "rules/maps/map_helper.h"
#include "session/account/sign_in.h"
#include "session/account/start_up.h"
#include "session/api/battle_actions.h"
#include "session/api/leaderboards.h"
#include "session/clock/server_manager.h"
#include "session/cloud/cloud_manager.h"
#include "session/cloud/orvane_config.h"
#include "session/local_service.h"
#include "session/user/user.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

namespace {

namespace fs = std::filesystem;

// Takes a guest from the first sign-in through a battle to its reward, and also tries restarts, an
// outdated save, a second login, the queries of a start and the leaderboards. Each test has its
// own local service in a temporary folder, and Connect writes its address into the configuration,
// which the client's calls use. Nothing moves by itself: Wait steps the game loop until a task is
// done. Account, key and save are shared state that SignIn fills in a fixed order and the
// destructor clears.
constexpr int kFirstStage = 11;

class SessionTest : public testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        RegisterEngineTypes();
        StartCore();
    }
    SessionTest() { Connect(); }
    // The service ends before its folder is removed. The session, the account and the loop are
    // static and would otherwise reach into the next test.
    ~SessionTest() override
    {
        service.reset();
        CloudManager::ClearSession();
        Orvane::User.reset();
        Orvane::Account.reset();
        Loop::Reset();
        fs::remove_all(folder);
    }

    void Connect()
    {
        service = std::make_unique<LocalService>(folder);
        // A new service may listen at another address, so the client is told each time.
        OrvaneConfig::Instance().ServerDomainLocal = service->Address();
    }
    template <class T>
    static T Wait(Task<T> task)
    {
        std::optional<T> result;
        // The task and the pointer are parameters because a coroutine keeps its parameters in its
        // own frame, which it does not do with a lambda's captures. `result` outlives the
        // coroutine, as the loop below runs until that is done.
        const auto take = [](Task<T> from, std::optional<T>* to) -> Task<> { *to = co_await from; };
        const Task<> taking = take(task, &result);
        while (!taking.IsDone())
            Loop::Step();
        // A task that ended without a value gives a default T, so a failed call reads as false or
        // empty.
        return result.value_or(T());
    }
    static void Wait(const Task<>& task)
    {
        while (!task.IsDone())
            Loop::Step();
    }
    static bool SignIn()
    {
        // Each step needs the one before it, and the chain stops at the first that fails.
        return Wait(SignIn::Login(Account::AccountType::Guest)) && Wait(SignIn::GetUserInfo()) &&
               Wait(SignIn::SetNickname()) && Wait(CloudManager::GetKey()) &&
               Wait(Orvane::GetUserData(ServerManager::GetServerTime()));
    }
    static GameResult Won()
    {
        GameResult result;
        result.clear = true;
        result.mapID = kFirstStage;
        result.wave = 20;
        result.battleId = "first";
        return result;
    }

    PlayerFiles files;
    // The process id keeps runs at the same time apart. Tests of one process share the name, so
    // each has to leave the folder removed.
    const fs::path folder = fs::temp_directory_path() / ("session-test-" + std::to_string(getpid()));
    std::unique_ptr<LocalService> service;
};

TEST_F(SessionTest, PaysABattleAndFindsItAgainAfterARestart)
{
    ASSERT_TRUE(SignIn());
    ASSERT_TRUE(Wait(API::GameStart(kFirstStage)).success);
    const ApiCallBack paid = Wait(API::PlayMap(Won()));
    ASSERT_TRUE(paid.success) << paid.errorName;
    EXPECT_FALSE(paid.listRewards.empty());
    const int64_t gold = CostData::info().GetReward(RewardType::Gold);
    EXPECT_GT(gold, 0);

    const std::string id = Orvane::Account->UserId;
    // Only what the service had stored by now can be found again.
    service->Kill();
    Connect();
    Orvane::Account.reset();
    // The token takes the place of the login, and the nickname is already set. The remaining steps
    // are those of SignIn in the same order.
    ASSERT_TRUE(Wait(SignIn::WithToken()));
    ASSERT_TRUE(Wait(SignIn::GetUserInfo()));
    ASSERT_TRUE(Wait(CloudManager::GetKey()));
    ASSERT_TRUE(Wait(Orvane::GetUserData(ServerManager::GetServerTime())));
    EXPECT_EQ(Orvane::Account->UserId, id);
    EXPECT_EQ(CostData::info().GetReward(RewardType::Gold), gold);
}

TEST_F(SessionTest, GoesOnAfterALostAnswer)
{
    ASSERT_TRUE(SignIn());
    ASSERT_TRUE(Wait(API::GameStart(kFirstStage)).success);
    // The service takes the result, but its answer never arrives: this device's save is older from then on.
    ServerData::Current().updateCount -= 1;
    // The client sends a count one lower than the service's and is refused. It must have caught up
    // by the time of the second call, as nothing is loaded in between.
    EXPECT_TRUE(API::IsUpdateCountMismatch(Wait(API::PlayMap(Won())).errorName));
    EXPECT_TRUE(Wait(API::PlayMap(Won())).success);
}

TEST_F(SessionTest, TellsWhenThePlayerSignsInElsewhere)
{
    ASSERT_TRUE(SignIn());
    const std::string key = CloudManager::AccessKey();
    int told = 0;
    const Subscription listener = User::UserDuplicated.Add([&told] { ++told; });
    // Another device with the same guest: the login of this one ends.
    const std::string token = Preferences::GetText("BackendToken");
    ASSERT_TRUE(Wait(SignIn::Login(Account::AccountType::Guest)));
    // The second login has stored its own token. With the first one put back, this device is the
    // one that was replaced.
    Preferences::Set("BackendToken", token);
    EXPECT_EQ(Wait(API::GameStart(kFirstStage)).errorName, "DuplicatedLogin");
    EXPECT_EQ(told, 1);
    // The listener refers to `told` and has to stop before that goes out of scope. As `listener`
    // is const, a copy does the stopping.
    Subscription(listener).Stop();
}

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
    };
    // The service reads its settings anew for each query, so no restart is needed. Writing
    // replaces the whole file, and nothing of the row before remains.
    for (const auto& [settings, isLatest, type] : versions) {
        std::ofstream(folder / "service.json") << settings;
        const auto answer = Wait(Orvane::CheckVersion());
        ASSERT_TRUE(answer);
        EXPECT_EQ(answer->isLatest, isLatest) << settings;
        EXPECT_EQ(answer->type, type) << settings;
    }
    // A version that cannot be read gives no answer at all, unlike one that is merely older.
    std::ofstream(folder / "service.json") << R"({"version": "soon"})";
    EXPECT_FALSE(Wait(Orvane::CheckVersion()));
    std::ofstream(folder / "service.json") << R"({"serverStatus": "2"})";
    EXPECT_EQ(Wait(Orvane::CheckMaintenance()), Orvane::kMaintenance);

    service->Kill();
    EXPECT_FALSE(Wait(Orvane::CheckVersion()));
    // Three outcomes are told apart: 0 for open, kMaintenance for closed and -1 for no answer.
    EXPECT_EQ(Wait(Orvane::CheckMaintenance()), -1);
    EXPECT_FALSE(Wait(Orvane::InitializeBackEnd()));
}

TEST_F(SessionTest, DownloadsTheRemoteConfiguration)
{
    ASSERT_TRUE(Wait(Orvane::InitializeBackEnd()));
    ASSERT_TRUE(SignIn());
    EXPECT_TRUE(Wait(RemoteConfig::Download())) << RemoteConfig::LastError();
    EXPECT_FALSE(RemoteConfig::GetString("EvPassEnd").empty());
    service->Kill();
    EXPECT_FALSE(Wait(RemoteConfig::Download()));
    EXPECT_EQ(RemoteConfig::LastError(), "RemoteConfig 503");
}

TEST_F(SessionTest, EntersLeaderboards)
{
    constexpr RankType kBoard = RankType::Stage_Normal_1;
    constexpr RankTier kTier = RankTier::Bronze; // of a new player
    ASSERT_TRUE(SignIn());
    EXPECT_TRUE(Wait(API::GetMyRank(kBoard, kTier)).empty());
    // With nobody on the board there is no lowest score, and 0 stands for that.
    EXPECT_EQ(Wait(API::GetTop10MinScore(kBoard, kTier)), 0);

    ASSERT_TRUE(Wait(API::GameStart(kFirstStage)).success);
    RankData run;
    run.r = 12;
    run.uid = Orvane::Account->UserId;
    // The result is the HTTP status, and 204 is a success without content.
    EXPECT_EQ(Wait(API::UpdateRank(kBoard, kTier, run)), 204);
    const std::vector<API::RankEntry> own = Wait(API::GetMyRank(kBoard, kTier));
    ASSERT_EQ(own.size(), 1u);
    EXPECT_EQ(own[0].score, "12");
    EXPECT_EQ(own[0].gamerInDate, Orvane::Account->Indate);
    EXPECT_EQ(Wait(API::GetRank(kBoard, kTier, 0, 10))->size(), 1u);  // with him
    EXPECT_EQ(Wait(API::GetRank(kBoard, kTier, 50, 60))->size(), 1u); // he is added
    EXPECT_FALSE(Wait(API::GetRankReward(kBoard))->empty());

    // What waited on the device goes out once, and only when it arrives.
    run.r = 30;
    PendingRanks::Store({kBoard, kTier, run});
    // Nobody listens at this address, so the upload fails. The real one is kept for the second
    // try.
    const std::string address = std::exchange(OrvaneConfig::Instance().ServerDomainLocal, "http://127.0.0.1:1");
    Wait(API::UploadPendingRank());
    // A failed upload must leave the rank on the device, or the score would be lost.
    EXPECT_EQ(PendingRanks::Of(run.uid).size(), 1u);
    OrvaneConfig::Instance().ServerDomainLocal = address;
    Wait(API::UploadPendingRank());
    EXPECT_TRUE(PendingRanks::Of(run.uid).empty());
    EXPECT_EQ(Wait(API::GetMyRank(kBoard, kTier))[0].score, "30");

    run.t = MapType::Multi;
    // Values from 1 to 36 are valid, both ends included. 0 and 37 lie just outside.
    for (const auto& [rooms, isValid] : {std::pair(0, false), {1, true}, {36, true}, {37, false}}) {
        run.r = rooms;
        EXPECT_EQ(API::IsValidRankData(RankType::Rank_Multi, run), isValid) << rooms;
    }
    // The loop has left 37 in `run`. The refusal is a negative number, which cannot be confused
    // with an HTTP status.
    EXPECT_LT(Wait(API::UpdateRank(RankType::Rank_Multi, kTier, run)), 0);
}

} // namespace
