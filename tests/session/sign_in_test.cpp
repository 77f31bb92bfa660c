// The client's way from the first start to a paid battle, against the real service.
#include "core/events/event_manager.h"
#include "core/player_files.h"
#include "engine/time/loop.h"
#include "rules/maps/map_helper.h"
#include "session/account/sign_in.h"
#include "session/api/battle_actions.h"
#include "session/clock/server_manager.h"
#include "session/cloud/cloud_manager.h"
#include "session/cloud/orvane_config.h"
#include "session/local_service.h"
#include "session/user/user.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace {

namespace fs = std::filesystem;

constexpr int kFirstStage = 11;

class SessionTest : public testing::Test
{
protected:
    SessionTest() { Connect(); }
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
        OrvaneConfig::Instance().ServerDomainLocal = service->Address();
    }
    template <class T>
    static T Wait(Task<T> task)
    {
        std::optional<T> result;
        const auto take = [](Task<T> from, std::optional<T>* to) -> Task<> { *to = co_await from; };
        const Task<> taking = take(task, &result);
        while (!taking.IsDone())
            Loop::Step();
        return result.value_or(T());
    }
    static bool SignIn()
    {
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
    service->Kill();
    Connect();
    Orvane::Account.reset();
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
    Preferences::Set("BackendToken", token);
    EXPECT_EQ(Wait(API::GameStart(kFirstStage)).errorName, "DuplicatedLogin");
    EXPECT_EQ(told, 1);
    Subscription(listener).Stop();
}

} // namespace
