// A template that cannot be read costs the player what it shows, not the battle.
#include "battle/hud/battle_scene.h"
#include "engine/device/log.h"
#include "engine/templates/template.h"

namespace {

class BrokenTemplate : public BattleScene, public testing::WithParamInterface<const char*>
{
};

TEST_P(BrokenTemplate, LeavesTheBattleRunning)
{
    const auto fail = std::exchange(Log::onMistake, [](const std::string&) {}); // they are expected
    Templates::Define(GetParam(), "");
    Begin();
    for (int i = 0; i < 5; ++i) {
        TakeOffers();
        Run(2);
    }
    Log::onMistake = fail;
    Templates::ForgetDefined();
    EXPECT_EQ(SceneManager::Current(), eSceneType::InGame);
}

INSTANTIATE_TEST_SUITE_P(Emptied, BrokenTemplate, testing::Values("HeroFigure", "TrayCard"),
                         [](const auto& name) { return std::string(name.param); });

} // namespace
