// The developers' panel of a battle.
#include "battle/fighters/battle_entity.h"
#include "battle/hud/battle_scene.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/popups/toast_manager.h"
#include "engine/device/application.h"
#include "engine/lists.h"
#include "hud/cheats/cheat_panel.h"
#include "modes/defense.h"
#include "rules/stats/stat_type.h"

namespace {

// Drives the panel by the captions of its controls. Effects on the battle that need time show only
// once the popups are hidden, since an open popup holds the clock.
class Cheats : public BattleScene
{
protected:
    Cheats() { Application::isTest = true; }
    // The flag is global and would otherwise stay set for the tests that follow.
    ~Cheats() override { Application::isTest = false; }

    // A failed assertion here leaves only this helper; the calling test goes on.
    static void Open()
    {
        Player::Strike(Key::Space);
        Run(0.4f);
        ASSERT_TRUE(IsOpen(PopUpState::Popup_Cheat));
    }
    static std::vector<UiCheat*> Controls()
    {
        // The panel is also found while it is hidden, which LeaveTheBattleWhole relies on when it
        // uses one control after another without opening it again.
        return PopUpManager::GetPopup(PopUpState::Popup_Cheat)->object->AllBelow<UiCheat>();
    }
    // The text goes in before the click, and a control used without one gets its input emptied.
    // The button is clicked directly and not by a tap at its place, so it needn't be in view.
    static void Use(std::string_view caption, const std::string& text = {})
    {
        const auto controls = Controls();
        const auto control = std::ranges::find(controls, caption, [](UiCheat* one) { return one->caption->text; });
        ASSERT_NE(control, controls.end()) << caption;
        (*control)->input->Set(text);
        (*control)->button->Click();
        Run(0.1f);
    }
    static void Fill(std::string_view field, const std::string& text)
    {
        In(PopUpState::Popup_Cheat, field).GetBelow<TextInput>()->Set(text);
    }
    static std::string Toast() { return ToastManager::instance().object->GetBelow<Label>()->text; }
};

TEST_F(Cheats, AreForDevelopersOnly)
{
    // Takes back what the fixture's constructor has set, before the battle starts.
    Application::isTest = false;
    Begin();
    TakeOffers();
    Player::Strike(Key::Space);
    EXPECT_FALSE(IsOpen(PopUpState::Popup_Cheat));
    EXPECT_FALSE(World::SceneRoot().FindBelow("fps"));
}

TEST_F(Cheats, ChangeStats)
{
    constexpr StatType kStat = StatType::Hero_Atk_Hp_Up;
    Begin();
    TakeOffers();
    Open();
    // Blanks around the name and the lower case must not keep the stat from being recognised.
    Fill("statType", " hero_atk_hp_up ");
    Fill("statValue", "5");
    const float before = StatManager::GetStatValue(kStat, Team::A);
    Use("Add stat");
    Use("Add stat");
    // Two presses add up, 5 and 5, instead of the second replacing the first.
    EXPECT_EQ(StatManager::GetStatValue(kStat, Team::A), before + 10);
    EXPECT_EQ(Toast(), "치트 스탯 적용: Hero_Atk_Hp_Up = 5");
    // The same stat given by its number; one clearing takes back both additions.
    Fill("statType", "102");
    Use("Clear stat");
    EXPECT_EQ(StatManager::GetStatValue(kStat, Team::A), before);
    Fill("statType", "Nonsense");
    Use("Add stat");
    EXPECT_EQ(Toast(), "StatType 파싱 실패: Nonsense");
}

TEST_F(Cheats, SummonTheNextUnitEachTime)
{
    Begin();
    TakeOffers();
    Open();
    // Starts from an empty hand, so that the counts below come from the cheat alone.
    Use("Remove all cards");
    EXPECT_TRUE(UnitManager::GetMyCards().empty());
    // Three presses must yield three different units, 100 cards of each, beginning with the first.
    for (int i = 0; i < 3; ++i)
        Use("100 cards of next unit");
    for (const UnitType type : {UnitType::Unit_01, UnitType::Unit_02, UnitType::Unit_03})
        EXPECT_EQ(std::ranges::count(UnitManager::GetMyCards(), type, [](const auto& card) { return card->t; }), 100);
}

TEST_F(Cheats, HelpTheHeroInHisWay)
{
    constexpr size_t kMost = 3;
    Begin([](OutGameData& loadout) { loadout._hero.t = UnitType::Hero_313; });
    TakeOffers();
    Open();
    // Five presses, two more than may lie on the field at once; the surplus must add nothing.
    for (size_t i = 0; i < kMost + 2; ++i)
        Use("Help the hero");
    EXPECT_EQ(MapObjManager::GetMapObjs(MapObjType::Cost_Hero_313_Meat).size(), kMost);
}

TEST_F(Cheats, ShowWhatRoomsMayHave)
{
    Begin([](OutGameData& loadout) { loadout.Check(); }, 32);
    TakeOffers();
    Open();
    Use("Room curse", "1");
    PopUpManager::HideAll();
    Run(2); // they have a way to go
    EXPECT_EQ(UnitManager::GetUnits(kEnemy, UnitType::Token_RedRoom_2).size(), 3u);
    Open();
    // The room may already have barrels, so the six new ones are counted on top of these.
    const size_t before = MapObjManager::GetMapObjs(MapObjType::OakBarrel).size();
    Use("Room reward", "0");
    EXPECT_EQ(MapObjManager::GetMapObjs(MapObjType::OakBarrel).size(), before + 6);
    Use("Room map", "Kelmir_9_1");
    EXPECT_TRUE(IsOpen(PopUpState::Popup_Map));
    Use("Room event", "1");
    EXPECT_TRUE(IsOpen(PopUpState::Popup_Warning));
}

TEST_F(Cheats, MoveTheClockThatCounts)
{
    Begin();
    TakeOffers();
    Open();
    const int before = WaveManager::GetTimer();
    Use("Time +10 s");
    // The difference is exactly 10 because the open panel keeps the clock from running on
    // meanwhile.
    EXPECT_EQ(WaveManager::GetTimer(), before + 10);
    Use("Go to wave", "3");
    // The wave changes only as the battle runs, so the panel has to go first.
    PopUpManager::HideAll();
    Run(0.1f);
    EXPECT_EQ(WaveManager::GetWave(), 3);
}

// The defense has a clock of its own beside that of the waves.
TEST_F(Cheats, MoveTheClockOfTheDefense)
{
    Begin({}, 106);
    TakeOffers();
    Open();
    // The cast to a reference throws if map 106 isn't a defense, so the test can't go on with the
    // wrong map.
    const auto& defense = dynamic_cast<const Map_Defense&>(*MapManager::GetMap());
    const int before = defense.GetCheatTimer(), waves = WaveManager::GetTimer();
    Use("Time +10 s");
    EXPECT_EQ(defense.GetCheatTimer(), before + 10);
    // The cheat must move the one clock that counts on this map and leave the other alone.
    EXPECT_EQ(WaveManager::GetTimer(), waves);
}

// Whatever is pressed and typed, the battle goes on.
TEST_F(Cheats, LeaveTheBattleWhole)
{
    // Nothing, no number, a negative one, zero, small numbers, larger ones of several sizes, and
    // one far beyond them.
    const std::vector<std::string> texts{"",    "x",   "-1",  "0",    "1",    "7",    "101",
                                         "201", "501", "601", "1101", "2601", "99999"};
    for (const int map : {11, 22, 106}) {
        SCOPED_TRACE(map);
        Begin([](OutGameData& loadout) { loadout.kelmirChart = Chart::Kelmir_5_1; }, map);
        TakeOffers();
        Open();
        // The controls are gathered once for each map and used through all the hiding below, so
        // the panel must outlive being hidden.
        for (UiCheat* control : Controls()) {
            const std::string caption = control->caption->text;
            SCOPED_TRACE(caption);
            if (caption == "Win" || caption.ends_with(" kills")) // these end the battle or call the service
                continue;
            // Controls whose field is hidden take no text, so a single press is enough for them;
            // the others get all 13 texts.
            for (const std::string& text : control->field->ActiveSelf() ? texts : std::vector<std::string>{""}) {
                Use(caption, text);
                // A cheat may have opened a popup, which would hold the battle; hidden, it leaves
                // the next 0.3 seconds to show whether the battle survives.
                PopUpManager::HideAll();
                Run(0.3f);
            }
        }
        EXPECT_TRUE(MapManager::GetMap());
    }
}

TEST_F(Cheats, KillNobodyWhoIsStillOnHisWay)
{
    Begin();
    TakeOffers();
    WaveManager::instance->GoToWave(WaveManager::finalWave);
    // Asks the units on the field, so a boss whose place is merely marked doesn't count yet.
    const auto hasBoss = [] {
        return Contains(UnitManager::GetUnits(Team::B), UnitSort::Boss, &BattleEntity::GetSort);
    };
    Run(1.1f); // his place is marked
    ASSERT_FALSE(hasBoss());
    Open();
    // Pressed between the marking and the arrival. Were the coming boss struck as well, no one
    // would be left whose fall ends the battle.
    Use("Kill enemies");
    PopUpManager::HideAll();
    Run(3);
    EXPECT_TRUE(hasBoss()) << "nobody is left whose fall would win";
}

TEST_F(Cheats, WinTheBattle)
{
    Begin();
    TakeOffers();
    Open();
    Use("Win");
    Run(3);
    EXPECT_TRUE(IsOpen(PopUpState::Popup_GameResult));
}

} // namespace
