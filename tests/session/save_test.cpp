// Nothing that a player did is lost, or done twice, whatever happens to the service or on the way to it.
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/scenes/scene_manager.h"
#include "engine/device/application.h"
#include "engine/device/log.h"
#include "engine/storage/user_folder.h"
#include "rules/quests/acts.h"
#include "session/api/battle_actions.h"
#include "session/api/cheat_actions.h"
#include "session/api/event_actions.h"
#include "session/api/growth_actions.h"
#include "session/api/shop_actions.h"
#include "session/clock/server_manager.h"
#include "session/friends/friend_calls.h"
#include "session/session_fixture.h"

namespace {

// Plays a signed-in player's actions against a local service while answers are dropped or forged
// or the service is killed, and then checks the save for actions that are missing or were done
// twice. A test sets the fixture's `change` or `intercept`, or kills `service`, then calls the API
// and runs the loop with Wait until the task ends. What it compares is mostly the client's own
// copy of the save. SignIn has to come first, and a battle takes two calls in a fixed order: a
// start, then a result.
class SaveTest : public SessionTest
{
protected:
    // A clear of the first stage. Repeats of one battle pass the same id, and each new battle in a
    // test passes a new one.
    static GameResult Won(const std::string& battle)
    {
        GameResult result;
        result.clear = true;
        result.mapID = kFirstStage;
        result.wave = 20;
        result.battleId = battle;
        return result;
    }
    // Reads the client's copy of the save. The ticks tell that a battle is under way, and the map
    // id that it is the one the tests start.
    static bool HasStarted()
    {
        return ServerData::Current().GameStartTicks != 0 && ServerData::Current().GameStartMapId == kFirstStage;
    }
    void ConnectAsDeveloper()
    {
        // The old service has to end first. Connect builds the new one before its assignment would
        // destroy the old, so two would share the folder for a moment.
        service.reset();
        Application::isTest = true;
        // The flag is set only while the service is built and is off again for the calls that
        // follow.
        Connect();
        Application::isTest = false;
    }
    static int64_t Tickets() { return CostData::info().GetReward(RewardType::Ticket); }

    // Tries once more after a failure, as the game does.
    static bool Start()
    {
        // A try without an answer may still have started the battle. The next one then fails with
        // a mismatch of the update count, which is taken as success only if the save now shows the
        // start. Any other error uses up one of the four tries.
        for (int i = 0; i < 4; ++i) {
            const ApiCallBack done = Wait(API::GameStart(kFirstStage));
            if (done.success || (API::IsUpdateCountMismatch(done.errorName) && HasStarted()))
                return true;
        }
        return false;
    }
    static ApiCallBack Finish(const std::string& battle)
    {
        // The loop needs a fresh ApiCallBack not to count as a success, or nothing would be sent.
        // The last answer is returned even if it failed, so that a test can print its errorName.
        ApiCallBack done;
        for (int i = 0; i < 4 && !done.success; ++i)
            done = Wait(API::PlayMap(Won(battle)));
        return done;
    }
};

TEST_F(SaveTest, PaysABattleAndFindsItAgainAfterARestart)
{
    ASSERT_TRUE(SignIn());
    ASSERT_TRUE(Start());
    const ApiCallBack paid = Finish("first");
    ASSERT_TRUE(paid.success) << paid.errorName;
    EXPECT_FALSE(paid.listRewards.empty());
    const int64_t gold = CostData::info().GetReward(RewardType::Gold);
    EXPECT_GT(gold, 0);

    const std::string id = Orvane::Account->UserId;
    // The service gets no chance to finish its work, so what is found afterwards must have been
    // stored before the reward was answered.
    service->Kill();
    Connect();
    // Without the account in memory, the id checked below has to come from the sign-in with the
    // token.
    Orvane::Account.reset();
    ASSERT_TRUE(Wait(SignIn::WithToken()).IsSuccess());
    ASSERT_TRUE(LoadSave());
    EXPECT_EQ(Orvane::Account->UserId, id);
    EXPECT_EQ(CostData::info().GetReward(RewardType::Gold), gold);
}

TEST_F(SaveTest, LeavesItsStepsInTheLog)
{
    ASSERT_TRUE(SignIn());
    std::string log;
    // The hook writes into a local string by reference, so it has to be taken away before the test
    // returns.
    Log::SetHook([&log](Log::Kind, const std::string& line) { log += line + "\n"; });
    EXPECT_TRUE(Start());
    EXPECT_TRUE(Finish("logged").success);
    EXPECT_TRUE(Wait(API::RefreshOrvaneUserData()));
    Log::SetHook(nullptr);
    size_t at = 0;
    for (const char* step :
         {"[GameStart] request mapId=11 serverTime=20", "[GameStart] send mapId=11 accountType=",
          "[GameStart] result mapId=11 success=True error=(empty) serverData ",
          "[GameStart] dirty flags cleared mapId=11", "[PlayMap] request serverTime=20",
          "[PlayMap] response code=OK error=(empty) dataLength=", "[PlayMap] server data applied serverData ",
          "[PlayMap] parsed result rewards=", "[PlayMap] sideEffects success=True", "[CloudSave] runtime appId=",
          "[CloudSave] EnsureOrvaneUserData result code=OK errorName=none detail=none dataLength=",
          "[CloudSave] EnsureOrvaneUserData complete success=true"}) {
        // Each search begins where the last step was found. The steps must therefore appear in
        // this order, while other lines may stand between them.
        at = log.find(step, at);
        ASSERT_NE(at, std::string::npos) << step;
    }
}

TEST_F(SaveTest, LosesNothingWithAnAnswer)
{
    ASSERT_TRUE(SignIn());
    const int64_t tickets = Tickets();
    // Spoils the next `answers` replies on one path. The fixture calls `change` after the service
    // has replied, so the action is done and only the news of it is lost. The count lives in the
    // stored closure and goes down from call to call: with 2, both tries of one GameStart fail and
    // the answer to the next call arrives.
    const auto lose = [this](const char* path, int answers) {
        change = [=](HttpReply& reply, const std::string& answered) mutable {
            if (answered == path && answers-- > 0)
                reply = {.status = 502};
        };
    };
    lose("/user/gamestart", 2);
    EXPECT_FALSE(Wait(API::GameStart(kFirstStage)).success);
    EXPECT_TRUE(Wait(API::ChangeCountry(SystemLanguage::Korean)).success); // another action, as in the lobby
    EXPECT_TRUE(Wait(API::GameStart(kFirstStage)).success);
    EXPECT_TRUE(HasStarted());
    // What all tries of this start have cost together. The same sum is expected again after the
    // result, so finishing a battle takes no further ticket.
    const int64_t paid = tickets - Tickets();
    EXPECT_GT(paid, 0);

    lose("/user/playmap", 1);
    const ApiCallBack won = Wait(API::PlayMap(Won("first"))); // it asks again by itself
    EXPECT_TRUE(won.success) << won.errorName;
    EXPECT_FALSE(won.listRewards.empty()); // he sees what he got
    EXPECT_EQ(ServerData::Current().QuestData.p, 1);
    EXPECT_EQ(Tickets(), tickets - paid);

    ASSERT_TRUE(Start());
    // One lost answer is made good within the call, as above. Two make the call itself fail.
    lose("/user/playmap", 2);
    EXPECT_FALSE(Wait(API::PlayMap(Won("second"))).success);
    EXPECT_TRUE(Wait(API::ChangeCountry(SystemLanguage::English)).success);
    // The same battle id once more. The rewards must be shown although the service has already
    // paid them in the call that failed.
    EXPECT_FALSE(Wait(API::PlayMap(Won("second"))).listRewards.empty());
    EXPECT_EQ(ServerData::Current().QuestData.p, 2);
}

TEST_F(SaveTest, HisOtherDeviceKnowsWhatHeWearsAndHasLocked)
{
    ConnectAsDeveloper();
    ASSERT_TRUE(SignIn());
    ASSERT_TRUE(Wait(API::Cheat_GrantRewards({Reward::GetReward("20/2/111/0")})).success);
    const int64_t axe = ItemData::info().l_items2[0].id, spare = ItemData::info().l_items2[1].id;
    // The preferences are closed before the folder is copied. From here on two folders stand for
    // two devices with the same player and the same past.
    Preferences::Close();
    const std::filesystem::path first = UserFolder(), second = first / "second";
    std::filesystem::copy(first, second);
    // Switches devices. The preferences are closed before the folder changes, and what is held in
    // memory is dropped, so that LoadSave starts from the files of that device and the save of the
    // service.
    const auto takeUp = [](const std::filesystem::path& device) {
        Preferences::Close();
        SetUserFolder(device);
        LocalSaving::SetNull();
        return LoadSave();
    };
    // This reference is used across all switches, so the test relies on SetNull leaving the object
    // in its place.
    UserEquipped& equipped = LocalSaving::GetEquipped();

    ASSERT_TRUE(takeUp(second));
    equipped.SetPreset(1);                                // is never sent
    LocalSaving::GetBrandNew().l_lockItem = {spare, 999}; // by an earlier version
    LocalSaving::GetBrandNew().Save();
    ASSERT_TRUE(takeUp(first));
    equipped.EquipItem(ItemSort::MainWeapon, axe);
    // The start carries the axe to the service, which is how the second device can learn of it.
    ASSERT_TRUE(Start());

    ASSERT_TRUE(takeUp(second));
    EXPECT_TRUE(equipped.IsItemEquipped(axe));
    EXPECT_FALSE(Wait(API::SellItem({axe})).success);
    // Loading has made a lock on the item itself out of the old list, and has emptied the list,
    // the 999 included.
    EXPECT_TRUE(ItemData::info().IsLocked(spare));
    EXPECT_TRUE(LocalSaving::GetBrandNew().l_lockItem.empty());
    equipped.SetPreset(2);
    ASSERT_TRUE(takeUp(second));
    EXPECT_EQ(equipped.preset, 2) << "the first device has sent nothing since";

    change = [](HttpReply& reply, const std::string& path) {
        if (path == "/user/gamestart")
            reply = {.status = 502};
    };
    // The service takes this start while preset 2 is chosen, and only the answer is lost. Its save
    // is then ahead of the one here, but it came from this same device, so the later choice of
    // preset 1 has to survive the reload.
    EXPECT_FALSE(Wait(API::GameStart(kFirstStage)).success);
    equipped.SetPreset(1);
    ASSERT_TRUE(takeUp(second));
    EXPECT_EQ(equipped.preset, 1) << "what the service has is his own, too";
}

TEST_F(SaveTest, NoAnswerTakesBackWhatHeHasJustChosen)
{
    ASSERT_TRUE(SignIn());
    UserOption& option = LocalSaving::GetOption();
    option.SetSfx(0.5f);
    ASSERT_TRUE(Start()); // the service keeps it
    // The service still has 0.5 when this is set. The save that comes back with the result must
    // not put 0.5 over 0.25.
    option.SetSfx(0.25f);
    ASSERT_TRUE(Finish("first").success);
    EXPECT_EQ(option.sfx, 0.25f);
}

// The body of each call has a new id, but a second tap still has to repeat the first action.
TEST_F(SaveTest, AsksForTheSameGiftAgain)
{
    ASSERT_TRUE(SignIn());
    std::vector<std::string> ids;
    // The gift never reaches the service, as the gateway answers for it. Other paths return
    // nothing here and pass.
    intercept = [&](const HttpRequest& request) -> std::optional<HttpReply> {
        if (request.path != "/user/sendfriendgift")
            return std::nullopt;
        ids.push_back(*FindHeader(request.headers, Shared::kActionId));
        return HttpReply{.status = 502};
    };
    for (int tap = 0; tap < 2; ++tap)
        EXPECT_FALSE(Wait(API::SendFriendGift("somebody")).result);
    // Two taps with at least two requests each, as a call asks again by itself. All of them must
    // carry the id of the first.
    EXPECT_GE(ids.size(), 4u);
    EXPECT_EQ(std::ranges::count(ids, ids.front()), std::ssize(ids));
}

TEST_F(SaveTest, ShowsWhatALostAnswerBroughtBeforeAnythingElseIsDone)
{
    ConnectAsDeveloper();
    ASSERT_TRUE(SignIn());
    ASSERT_TRUE(Wait(API::Cheat_GrantRewards({Reward::GetReward("1/90000")})).success);
    const auto gold = [] { return CostData::info().GetReward(RewardType::Gold); };
    const auto openFive = [] { return Wait(API::OpenBox_Item(ShopID::Box_Item, RewardType::Gold, false, 5)); };
    const auto isShown = [] { return PopUpManager::IsPopupShowing(PopUpState::Popup_AcquiredItem); };
    const int64_t before = gold();
    // From here each answer is lost, whatever its path, while the service still carries out what
    // it is asked.
    change = [](HttpReply& reply, const std::string&) { reply = {.status = 502}; };
    EXPECT_FALSE(openFive().success);
    // A failure of another action must not make the client forget the opening whose outcome it
    // does not know.
    EXPECT_FALSE(Wait(API::ChangeCountry(SystemLanguage::Korean)).success); // something else on a broken line
    change = nullptr;
    EXPECT_TRUE(Wait(API::ChangeCountry(SystemLanguage::English)).success);
    // The gold falls only now: the first call that gets through also brings the outcome of the
    // lost opening.
    const int64_t price = before - gold();
    EXPECT_GT(price, 0);
    // Ten steps give the popup time to appear if it were not held back until the lobby.
    for (int i = 0; i < 10; ++i)
        Step();
    EXPECT_FALSE(isShown()) << "he is in a battle";
    SceneManager::PrepareExternalSceneTransition(eSceneType::Lobby);
    WaitUntil(isShown);
    PopUpManager::HideAll();

    EXPECT_TRUE(openFive().success); // a new wish
    // The lost opening is settled, so the same call with the same arguments counts as a new one.
    // Two openings, two prices.
    EXPECT_EQ(before - gold(), 2 * price);
}

TEST_F(SaveTest, RemembersALostAnswerWhileTheServiceIsClosed)
{
    ConnectAsDeveloper();
    ASSERT_TRUE(SignIn());
    ASSERT_TRUE(Wait(API::Cheat_GrantRewards({Reward::GetReward("1/90000")})).success);
    const auto openFive = [] { return Wait(API::OpenBox_Item(ShopID::Box_Item, RewardType::Gold, false, 5)); };
    // The first answer is lost and the service is closed in the same moment, so a repeat meets a
    // closed service instead of the outcome. Clearing `change` comes last because it destroys the
    // closure that is running.
    change = [this](HttpReply& reply, const std::string&) {
        reply = {.status = 502};
        Set(R"({"serverStatus":"2"})");
        change = nullptr;
    };
    EXPECT_FALSE(openFive().success);
    Set("{}");
    // The client's save is still from before the purchase. The second call must bring the first
    // opening: 5000 gold less and a count of 5. Opening anew would make it 10000 and 10.
    const int64_t gold = CostData::info().GetReward(RewardType::Gold);
    EXPECT_EQ(openFive().listRewards.size(), 5u);
    EXPECT_EQ(gold - CostData::info().GetReward(RewardType::Gold), 5000);
    EXPECT_EQ(CostData::info().GetShopBuyCount(ShopID::Box_Item), 5);
}

// A gift that can be given every day is given anew on the next one.
TEST_F(SaveTest, WhatWasLostYesterdayIsNotTodaysAnswer)
{
    ASSERT_TRUE(SignIn());
    change = [](HttpReply& reply, const std::string& path) {
        if (path == "/user/attend")
            reply = {.status = 502};
    };
    EXPECT_FALSE(Wait(API::Attend(0)).success);
    change = nullptr;
    // The service and the client's clock both have to move on by a day, or the two would disagree
    // about what today is.
    Set(R"({"days":1})");
    ServerClock::SetSource([] { return ServerZone::FromUtc(DateTime::UtcNow()).AddDays(1); });
    // Yesterday's call has the same argument and no known outcome, yet it must not be repeated in
    // place of this one.
    EXPECT_TRUE(Wait(API::Attend(0)).success);
    EXPECT_EQ(QuestData::info()._n.d, 2);
    // The source is shared by all tests. Only EXPECT is used since it was changed, so a failed
    // check cannot skip this line.
    ServerClock::SetSource(ServerManager::GetServerTime);
}

TEST_F(SaveTest, OutlivesAServiceThatIsKilledAtAnyMoment)
{
    ASSERT_TRUE(SignIn());
    const int64_t tickets = Tickets();
    ASSERT_TRUE(Start() && Finish("0").success);
    // One undisturbed battle gives the price against which the disturbed ones are measured.
    const int64_t price = tickets - Tickets();
    constexpr int kBattles = 5;
    for (int battle = 1; battle <= kBattles; ++battle) {
        // The task has already begun when it is passed in. It runs for 2 ms in battle 1 and up to
        // 10 ms in battle 5 before the service is killed, so the cut falls at different points of
        // the call. Connect comes after the wait, so the call ends without a service.
        const auto kill = [&](auto task) {
            const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(2 * battle);
            while (std::chrono::steady_clock::now() < end)
                Step();
            service->Kill();
            const bool isAnswered = Wait(task).success;
            Connect();
            return isAnswered;
        };
        // Odd battles lose the service during the start, even ones during the result. If the start
        // was answered, no second one is sent.
        const bool hasBegun = battle % 2 && kill(API::GameStart(kFirstStage)); // if not, he tries again
        ASSERT_TRUE(hasBegun || Start()) << battle;
        // Whether this was answered does not matter: Finish sends the same battle id again in
        // either case.
        if (battle % 2 == 0)
            kill(API::PlayMap(Won(std::to_string(battle))));
        ASSERT_TRUE(Finish(std::to_string(battle)).success) << battle;
    }
    EXPECT_EQ(ServerData::Current().QuestData.p, kBattles + 1);
    EXPECT_EQ(ServerData::Current().QuestData.l, kBattles + 1); // lost, as nobody wins in no time
    // The battle "0" is the one beyond kBattles, so six prices are gone however often a start was
    // repeated.
    EXPECT_EQ(Tickets(), tickets - price * (kBattles + 1));
}

TEST_F(SaveTest, RenewsAnOldKeyAndSendsActionsInTurn)
{
    ASSERT_TRUE(SignIn());
    ASSERT_TRUE(Wait(Backend::Function(Shared::CloudFunction::kGetKey))); // the first key is invalid from here on
    // Both calls are begun before either is awaited, so the result has to queue behind the start.
    const Task<ApiCallBack> start = API::GameStart(kFirstStage), finish = API::PlayMap(Won("first"));
    EXPECT_TRUE(Wait(start).success);
    EXPECT_TRUE(Wait(finish).success); // it went out with the save that the start brought
}

TEST_F(SaveTest, CallsThatMeetAnOldKeyTogetherShareTheNewOne)
{
    ASSERT_TRUE(SignIn());
    ASSERT_TRUE(Wait(Backend::Function(Shared::CloudFunction::kGetKey)));
    // Both calls set out with the outdated key. If each fetched its own, the later key would make
    // the earlier one invalid, and one call could fail again.
    const Task<ApiCallBack> start = API::GameStart(kFirstStage);
    const auto opponents = CloudManager::GetUsersByScore(0, 100, true);
    EXPECT_TRUE(Wait(start).success);
    EXPECT_TRUE(Wait(opponents));
}

TEST_F(SaveTest, NobodyActsForWhoSignedInAfterHim)
{
    ASSERT_TRUE(SignIn());
    passed.clear();
    const Task<ApiCallBack> start = API::GameStart(kFirstStage), finish = API::PlayMap(Won("first"));
    // The account changes while the start is under way and the result still waits behind it. The
    // start must not be applied for the other player, and the result must not even be sent.
    Orvane::Account->UserId = "another";
    EXPECT_FALSE(Wait(start).success);
    EXPECT_FALSE(Wait(finish).success);
    EXPECT_FALSE(HasStarted());
    EXPECT_EQ(std::ranges::count(passed, "/user/playmap"), 0);
}

TEST_F(SaveTest, KeepsTheSaveWhenANewOneCannotBeRead)
{
    ASSERT_TRUE(SignIn());
    // The pointer is kept, not a copy: a failed read must leave the very same object in use.
    const ServerData* before = Orvane::User->Data();
    // The reply itself is valid JSON. Only the text in Data is wrong, with a number for CostData,
    // so the failure comes when the save is read and not when the answer is.
    change = [](HttpReply& reply, const std::string&) {
        reply.body = R"({"Result":{"UpdateCount":9,"Data":"{\"CostData\":7}","Result":""}})";
    };
    EXPECT_FALSE(Wait(API::GameStart(kFirstStage)).success);
    EXPECT_FALSE(Wait(API::RefreshOrvaneUserData()));
    EXPECT_TRUE(Orvane::User->LastError.starts_with("Support: OV-USER-500-APPLYSERVERDATA")) << Orvane::User->LastError;
    EXPECT_EQ(Orvane::User->Data(), before);
}

TEST_F(SaveTest, DevelopersChangeTheirOwn)
{
    ConnectAsDeveloper();
    ASSERT_TRUE(SignIn());
    EXPECT_TRUE(Wait(API::Cheat_GrantRewards({Reward::GetReward("1/500")})).success);
    EXPECT_TRUE(Wait(API::Cheat_ClearMap(kFirstStage)).success);
    EXPECT_TRUE(Wait(API::Cheat_OpenContents(3)).success);
    EXPECT_TRUE(Wait(API::Cheat_AchieveMission(Act::KillMonster, 7)).success);
    EXPECT_TRUE(Wait(API::Cheat_PiggyFill()).success);
    const ServerData& save = ServerData::Current();
    EXPECT_EQ(save.CostData.GetReward(RewardType::Gold), 500);
    EXPECT_TRUE(save.MapData.IsStageClear(MapType::Normal, 1));
    EXPECT_EQ(save.QuestData.p, 3);
    EXPECT_EQ(save.QuestData.GetMissionCount(Act::KillMonster), 7);
}

TEST(BattleLog, ShowsWhatARefusedResultReported)
{
    GameResult result;
    result.mapID = 11;
    result.wave = 7;
    result.listMission.assign(30, {Act::KillMonster, 5});
    const std::string known = API::GetGameResultLog(result);
    EXPECT_TRUE(known.starts_with("mapID=11, mapType=Normal, level=0, clear=")) << known;
    EXPECT_NE(known.find("missions=30[1:5|1:5|"), known.npos) << known;
    // Of the 30 missions, 24 are written out and the other 6 appear only as a number, which keeps
    // the line short.
    EXPECT_NE(known.find("1:5|+6], etc=0"), known.npos) << known;
    // A map that is not in the tables must still give a line of log.
    result.mapID = 999'999;
    EXPECT_NE(API::GetGameResultLog(result).find("mapType=Unknown"), known.npos);
}

} // namespace
