// The developers' panel of the lobby, on a service of their own.
#include "core/shop/popup_acquired_item.h"
#include "engine/device/application.h"
#include "engine/widgets/drop_down.h"
#include "hud/cheats/cheat_panel.h"
#include "lobby/lobby_player.h"
#include "rules/quests/acts.h"
#include "session/api/guilds.h"

namespace {

// Holds the global test flag up for the life of the object. The destructor sets false, not the
// earlier value, so two of these must not overlap.
struct DeveloperMode
{
    DeveloperMode() { Application::isTest = true; }
    ~DeveloperMode() { Application::isTest = false; }
};

class LobbyCheats : private DeveloperMode, public LobbyPlayer // in this order: the service needs the mode at its start
{
protected:
    static constexpr PopUpState kPanel = PopUpState::Popup_CheatOutGame;

    // Finds a control by its visible caption, overwrites its input even when the text is empty,
    // presses the button and waits for the answer. The panel must have been opened before. A
    // caption that isn't found fails the test without stopping it.
    static void Use(std::string_view caption, const std::string& text = {})
    {
        for (const UiCheat* control : PopUpManager::GetPopup(kPanel)->object->AllBelow<UiCheat>())
            if (control->caption->text == caption) {
                control->input->Set(text);
                control->button->Click();
                WaitForAnswer();
                return;
            }
        ADD_FAILURE() << "no control " << caption;
    }
    static void Fill(std::string_view field, const std::string& text)
    {
        In(kPanel, field).GetBelow<TextInput>()->Set(text);
    }
    static int64_t Dia() { return CostData::info().GetReward(RewardType::Dia); }
};

TEST_F(LobbyCheats, ChangeTheAccount)
{
    EnterLobby([](ServerData&) {});
    Player::Strike(Key::Space);
    ASSERT_TRUE(IsOpen(kPanel));

    const int64_t before = Dia();
    Fill("type", "2");
    Use("Get reward"); // without a count
    EXPECT_EQ(Dia(), before);
    Fill("count", "70");
    Use("Get reward");
    // The kind comes from "type" and the amount from "count": type 2 pays diamonds, so 70 typed
    // gives exactly 70 more.
    EXPECT_EQ(Dia(), before + 70);
    EXPECT_TRUE(IsOpen(PopUpState::Popup_AcquiredItem));

    Use("Mission +50000", "1");
    EXPECT_EQ(Toast(), "미션 _1 +50000");
    EXPECT_GE(QuestData::info().GetMissionCount(Act::KillMonster), 50'000);
    // The order matters. A skip is refused until the bank is full, the first one after that takes
    // 12 hours off, the second finds the timer expired, and the next fill reports step 1 instead
    // of 0.
    Use("Piggy bank +12 h");
    EXPECT_EQ(Toast(), "저금통이 가득 차지 않아 타이머 없음");
    Use("Fill piggy bank");
    EXPECT_EQ(Toast(), "저금통 가득 참 (단계 0)");
    Use("Piggy bank +12 h");
    EXPECT_TRUE(Toast().starts_with("12시간 스킵 완료")) << Toast();
    Use("Piggy bank +12 h");
    EXPECT_TRUE(Toast().starts_with("타이머 만료")) << Toast();
    Use("Fill piggy bank");
    EXPECT_EQ(Toast(), "저금통 가득 참 (단계 1)");
    Use("Win map", "21");
    EXPECT_EQ(Toast(), "스테이지 클리어 완료");
    const int drawn = CostData::info().dailyShop.i;
    Use("New daily shop");
    Use("New daily shop");
    EXPECT_EQ(CostData::info().dailyShop.i, drawn + 2);
}

TEST_F(LobbyCheats, BringGoodsToTheGuild)
{
    EnterLobby([](ServerData& save) { save.CostData.AddReward({.t = RewardType::Dia, .c = 50'000}); });
    Player::Strike(Key::Space);
    Use("Guild runes +10000");
    EXPECT_EQ(Toast(), "길드 없음");

    // Made through the API rather than in a window, so the panel stays as it was and the same
    // control can be pressed again.
    ASSERT_TRUE(Wait(API::CreateGuild("Testers")).success);
    Use("Guild runes +10000");
    EXPECT_EQ(Toast(), "룬 포인트(goods3) +10000");
    WaitFor([] { return GuildCache::Get()->totalGoods3 == 10'000; });
    Use("Guild exp +10000");
    WaitFor([] { return GuildCache::Get()->totalContribution == 10'000; });
    Use("Guild quest +100");
    EXPECT_EQ(Toast(), "길드 퀘스트 포인트 +100 (총 100)");
}

// Whatever is pressed and typed, the lobby goes on.
TEST_F(LobbyCheats, LeaveTheLobbyWhole)
{
    EnterLobby([](ServerData&) {});
    Player::Strike(Key::Space);
    // The controls are collected once and used again after HideAll, so the panel's objects must
    // survive being hidden.
    for (UiCheat* control : PopUpManager::GetPopup(kPanel)->object->AllBelow<UiCheat>()) {
        const std::string caption = control->caption->text;
        SCOPED_TRACE(caption);
        // No number, a negative one, zero, a small and a large one. A control whose field is
        // hidden gets only the first round.
        for (const std::string text : {"x", "-1", "0", "3", "99999"}) {
            if (text != "x" && !control->field->ActiveSelf())
                continue;
            Fill("userId", text);
            Use(caption, text);
            PopUpManager::HideAll();
        }
    }
    EXPECT_EQ(SceneManager::Current(), eSceneType::Lobby);
}

} // namespace
