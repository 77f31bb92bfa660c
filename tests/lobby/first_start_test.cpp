// The whole way of a new player, with his finger: from the logo into a battle, home with its reward, and on from there
// after a restart.
#include "battle/game/game_manager.h"
#include "core/config/remote_config.h"
#include "core/popups/popup_state.h"
#include "field/records/unsent_results.h"
#include "lobby/frame/page_manager.h"
#include "lobby/new_player.h"
#include "lobby/start/loading_scene.h"
#include "rules/save/server_data.h"
#include "session/slow_start.h"

namespace {

class FirstStart : public NewPlayer
{
protected:
    // Wins at once; what a battle is like is tested elsewhere.
    void WinBattle()
    {
        WaitFor(eSceneType::InGame);
        AgeBattle();
        GameManager::GameEnd(EndResult::Win);
        LobbyPlayer::WaitFor([] { return IsOpen(PopUpState::Popup_GameResult); });
        for (int i = 0; i < 120; ++i)
            Loop::Step();
        Tap(PopUpState::Popup_GameResult, "btOkay");
    }
    static int64_t Gold() { return CostData::info().GetReward(RewardType::Gold); }
};

TEST_F(FirstStart, LeadsIntoABattleAndHomeWithItsReward)
{
    StartProgram();
    SignInAsGuest();
    PressStart();
    WinBattle();
    WaitFor(eSceneType::Lobby);
    CloseReward();
    EXPECT_EQ(PageManager::Current(), PageType::Game);
    EXPECT_GT(Gold(), 0);
    EXPECT_FALSE(UnsentResults::Oldest());
    EXPECT_EQ(QuestData::info().p, 1);

    // The next day: no question, and the next lesson waits.
    const int64_t gold = Gold();
    StartProgram();
    PressStart();
    WaitFor(eSceneType::Lobby);
    EXPECT_EQ(Gold(), gold);
    WaitForButton("btStart");
    Tap(OnScreen("btStart"));
    Tap(PopUpState::Popup_Tutorial, "btStart");
    WaitFor(eSceneType::InGame);
    EXPECT_EQ(GameManager::outData().mapStage(), 2);
    EXPECT_EQ(GameManager::mapType(), MapType::Tuto);
}

TEST_F(FirstStart, LoadsUntilTheServiceIsReady)
{
    const auto wait = [](float seconds) {
        for (constexpr float kFrame = 0.1f; seconds > 0; seconds -= kFrame)
            Loop::Step(kFrame);
    };
    service.reset();
    const SlowStart start(folder);
    service = std::make_unique<LocalService>(folder, false);
    service->Serve();
    StartProgram();
    wait(25);
    EXPECT_EQ(OnScreen("guageText").Get<Label>()->text, Lan::Get("Title_Data"));
    EXPECT_FALSE(IsOpen(PopUpState::Popup_Common));
    wait(10);
    Agree(); // to try again
    start.Release();
    SignInAsGuest();
    PressStart();
}

TEST_F(FirstStart, BringsTheRewardOnceWhateverBreaksOnTheWay)
{
    StartProgram();
    SignInAsGuest();
    PressStart();
    WaitFor(eSceneType::InGame);
    AgeBattle();
    service->Kill(); // during the battle: the player sees its result all the same
    GameManager::GameEnd(EndResult::Win);
    LobbyPlayer::WaitFor([] { return IsOpen(PopUpState::Popup_GameResult); });
    ASSERT_TRUE(UnsentResults::Oldest());

    for (int start = 0; start < 2; ++start) { // begun anew with the result unsent, and once more after its reward
        service.reset();
        service = std::make_unique<LocalService>(folder);
        OrvaneConfig::Instance().ServerDomainLocal = service->Address();
        StartProgram();
        PressStart();
        WaitFor(eSceneType::Lobby);
        if (start == 0)
            CloseReward();
        EXPECT_EQ(QuestData::info().p, 1);
        EXPECT_FALSE(UnsentResults::Oldest());
    }
}

} // namespace
