// Whole battles, from the first offer to the lobby, by what a player does on the screen.
#include "battle/fighters/battle_entity.h"
#include "battle/hud/battle_scene.h"
#include "battle/maps/map_manager.h"
#include "battle/waves/wave_manager.h"
#include "characters/heroes/hero.h"
#include "core/assets/asset_manager.h"
#include "core/local/local_saving.h"
#include "core/sound/sound_manager.h"
#include "engine/sound/sound.h"
#include "rules/maps/map_helper.h"

#include <set>

namespace {

// Fights battles on single maps through the screen, from the offers to the result. Play begins one
// and sets the listener for its end, PlayOn answers offers until a given popup opens, and Leave
// goes from the result to the lobby; they are called in this order. The shared listener end keeps
// the last result and how often one came. Tests of a single moment skip the long fight by jumping
// to the final wave and placing their own enemies.
class Stage : public BattleScene
{
protected:
    Heard<void(EndResult)> end{UEventType::GameStateChanged};

    // Strong enough to win on any seed.
    static void BringVeterans(OutGameData& loadout)
    {
        // Runs before the levels are set, so that they are written over the loadout as Check
        // leaves it.
        loadout.Check();
        loadout._hero.l = 10;
        for (UnitData::Unit& unit : loadout.l_units)
            unit.l = 5;
    }

    // Begins a battle in which the hero leads himself.
    void Play(int map, const std::function<void(OutGameData&)>& change = {})
    {
        LocalSaving::GetOption().SetHeroSelf(false);
        Begin(change, map);
        TakeOffers();
        Tap(Find("speed")); // twice as fast
        EventManager::Add_Event(UEventType::GameStateChanged, &end,
                                &Heard<void(EndResult)>::Take); // the scene has emptied the bus
    }
    // Answers offers until the battle asks for something else or ends.
    void PlayOn(PopUpState until)
    {
        constexpr int kTenMinutes = 1200; // of half seconds
        // Looks for the popup before each step, so one that is already open is not waited for and
        // the time stops where it appeared.
        for (int i = 0; i < kTenMinutes && !IsOpen(until); ++i) {
            TakeOffers();
            Run(0.5f);
        }
        // A failure here leaves PlayOn alone; the test goes on to its own checks.
        ASSERT_TRUE(IsOpen(until)) << "in wave " << WaveManager::GetWave();
    }
    static void Leave()
    {
        Run(1.1f); // he looks at the result first
        Tap(In(PopUpState::Popup_GameResult, "btOkay"));
        EXPECT_EQ(SceneManager::Current(), eSceneType::Lobby);
        Player::Strike(Key::Escape);
        EXPECT_FALSE(IsOpen(PopUpState::Popup_InGameOption)) << "there is no battle left";
        EXPECT_EQ(Time::Scale(), 0);
        // The result still waits to be sent, which lets the tests look into Oldest() after
        // leaving.
        EXPECT_TRUE(UnsentResults::Oldest());
    }
};

TEST_F(Stage, TheFirstIsWon)
{
    Play(11, BringVeterans);
    PlayOn(PopUpState::Popup_GameResult);
    EXPECT_EQ(std::get<0>(end.last), EndResult::Win);
    EXPECT_EQ(WaveManager::wave, WaveManager::finalWave);
    Leave();
    EXPECT_TRUE(UnsentResults::Oldest()->clear);
}

TEST_F(Stage, TheLastIsLostByABeginnerWhoGivesUp)
{
    Play(30);
    PlayOn(PopUpState::Popup_Revive);
    // Being asked about a revival is not yet an end: the result comes after he has declined.
    EXPECT_EQ(end.count, 0);
    Run(1.1f);
    Tap(In(PopUpState::Popup_Revive, "btClose"));
    PlayOn(PopUpState::Popup_GameResult);
    EXPECT_EQ(std::get<0>(end.last), EndResult::HeroDead);
    Leave();
    EXPECT_FALSE(UnsentResults::Oldest()->clear);
}

TEST_F(Stage, IsWonByTheFallOfTheLastWavesBoss)
{
    Play(11);
    WaveManager::instance->GoToWave(WaveManager::finalWave);
    const auto typeOf = [](const char* key) { return MapHelper::GetData(11).GetMonFromKey(key); };
    const auto callLate = [&] {
        // Health that no fighter can bring down in time, so these two fall when the test says so
        // or not at all.
        return UnitManager::Create({.t = typeOf("MidBoss"), .m = Team::B, .p = {0, 4}}, {.hp = 1e30f, .att = 1});
    };
    BattleEntity* late = callLate();
    // The win may not wait for an empty field: this one still stands when the battle is decided.
    callLate(); // stays to the end
    late->Dead();
    // A lesser boss that falls in the final wave ends nothing, even before the wave's own boss has
    // come.
    EXPECT_FALSE(MapManager::GetMap()->_isGameEnd());
    Run(5);
    const std::vector<BattleEntity*> last = UnitManager::GetUnits(Team::B, typeOf("Boss"));
    ASSERT_EQ(last.size(), 1);
    EXPECT_FALSE(MapManager::GetMap()->IsDecided());
    last.front()->GetDamage({nullptr, 1e30f});
    // Two steps: the deadly blow decides the battle at once, and it ends after the fall, within
    // the next three seconds.
    EXPECT_TRUE(MapManager::GetMap()->IsDecided());
    Run(3);
    EXPECT_TRUE(MapManager::GetMap()->_isGameEnd());
}

TEST_F(Stage, IsDecidedWhenTheLastBossBeginsToFall)
{
    const auto killHero = [] {
        BattleEntity& hero = *UnitManager::GetHero();
        // A thousand times his full health, so that no defence saves him.
        hero.GetDamage({nullptr, hero.GetFullHp() * 1000});
        ASSERT_TRUE(hero.IsDead());
    };
    // What may still happen between the last boss's deadly blow and the end of his fall. Each
    // would lose the battle at any other time, and none may change the win.
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"a last arrow", killHero},
        {"the boss's time", [] { GameManager::GameEnd(EndResult::DefeatByBossTimer); }},
        {"a player who leaves", [] { GameManager::GameEnd(EndResult::UserExit); }},
    };
    for (const auto& [name, happen] : cases) {
        SCOPED_TRACE(name);
        Play(11);
        Run(3); // he is safe at first
        // Without this the dead hero could be offered a revival instead of losing.
        GameManager::Indata().life = GameManager::Indata()._revive_left = 0;
        WaveManager::instance->GoToWave(WaveManager::finalWave);
        BattleEntity* boss = UnitManager::Create(
            {.t = MapHelper::GetData(11).GetMonFromKey("Boss"), .m = Team::B, .p = {0, 4}}, {.hp = 1e6f, .att = 1});
        Run(2);
        // Clears the field down to the boss placed above, so that the battle hangs on him alone;
        // until he is hit it must stay undecided.
        for (BattleEntity* enemy : UnitManager::GetUnits(Team::B))
            if (enemy != boss)
                enemy->Dead(); // the wave's own boss among them
        EXPECT_FALSE(MapManager::GetMap()->IsDecided());
        boss->GetDamage({nullptr, 1e30f});
        ASSERT_TRUE(boss->IsDead());
        EXPECT_FALSE(MapManager::GetMap()->_isGameEnd()) << "he still falls";
        happen();
        PlayOn(PopUpState::Popup_GameResult);
        EXPECT_EQ(std::get<0>(end.last), EndResult::Win);
    }
}

TEST_F(Stage, AsksForNoChoiceAfterTheLastBoss)
{
    Play(11);
    WaveManager::instance->GoToWave(WaveManager::finalWave);
    const auto call = [](const char* key) {
        // With drop set, the fallen leave their experience behind.
        return UnitManager::Create({.t = MapHelper::GetData(11).GetMonFromKey(key), .m = Team::B, .p = {0, 4}},
                                   {.drop = true, .hp = 1e6f, .att = 1});
    };
    BattleEntity* boss = call("Boss");
    for (int i = 0; i < 50; ++i) // enough for some levels
        call("A");
    boss->Dead();
    // The test kills nobody but the boss and lets no time pass, so the experience of the others
    // must come in with his fall. It is enough for new levels, yet no offer may open.
    EXPECT_GT(GameManager::Indata().exp, 50);
    EXPECT_FALSE(IsOpen(PopUpState::Popup_Buff));
    Run(2);
    EXPECT_EQ(std::get<0>(end.last), EndResult::Win);
}

TEST_F(Stage, EachModeHasItsMusicUntilTheResultSounds)
{
    std::set<std::string> modes;
    for (const MapHelper::Data& map : MapHelper::GetAll()) {
        // insert tells whether the name was new, so one map stands for each mode.
        if (!modes.insert(map.Prefab).second)
            continue;
        // Silences what the last battle left, so that music heard below was started by this one.
        Sound_Manager::Stop_Sound(Sound_Type::Bgm);
        Begin([](OutGameData& loadout) { loadout.Check(); }, map.id);
        EXPECT_TRUE(Music::IsPlaying()) << map.id;
        GameManager::GameEnd(EndResult::UserExit);
        EXPECT_EQ(Music::IsPlaying(), map.Type == MapType::Arena) << map.id; // that one has no result
        Loop::Reset();
    }
}

TEST_F(Stage, NobodyWalksOffAField)
{
    for (const int map : {11, 16, 21, 26}) { // one of each look
        Play(map, BringVeterans);
        BattleEntity& hero = *UnitManager::GetHero();
        for (const Key side : {Key::A, Key::D})
            for (const Key along : {Key::W, Key::S}) { // the corners are free of walls
                const Vec2 corner{side == Key::A ? -5.0f : 5.0f, along == Key::S ? -6.0f : 6.0f};
                // Two walks from each of four corners, eight to a map. He is put back before the
                // second, so both start from the same place.
                for (const Key key : {side, along}) {
                    hero.Teleport(corner);
                    Player::Do({.kind = InputEvent::Kind::KeyDown, .key = key});
                    Run(1.5f);
                    Player::Do({.kind = InputEvent::Kind::KeyUp, .key = key});
                    const Vec2 place = hero.GetPos();
                    EXPECT_TRUE(std::abs(place.x) < 6.1f && std::abs(place.y) < 7.4f)
                        << "map " << map << " at " << place.x << ", " << place.y;
                    // Proves that he walked at all: one who was stuck in the corner would also
                    // stay inside the limits.
                    EXPECT_GT(Distance(place, corner), 0.3f);
                    TakeOffers();
                }
            }
        Loop::Reset();
    }
}

TEST_F(Stage, ObstaclesHoldNoBossUp)
{
    // A switch on the shared manager, set back in the last line. The checks in between are
    // EXPECTs, since a failed ASSERT would leave the test before that.
    AssetManager::Get().noBuff = true;
    for (const int map : {13, 17, 19}) { // where the way along the edges is narrow
        Play(map);
        WaveManager::Hold();
        BattleEntity& hero = *UnitManager::GetHero();
        LocalSaving::GetOption().SetHeroSelf(true); // nobody moves him
        // Tells the running battle of the option, which was changed after Play had begun it.
        EventManager::Invoke_Event(UEventType::OptionChanged, OptionType::HeroSelf, true);
        for (const float side : {-1.0f, 1.0f})
            for (const Vec2 entry : {Vec2{side * 5.9f, 0}, Vec2{-side * 5.9f, 0}, Vec2{0, -6.9f}}) {
                hero.Teleport({side * 5.8f, 6.8f});
                BattleEntity* boss = UnitManager::Create(
                    {.t = MapHelper::GetData(map).GetMonFromKey("MidBoss"), .m = Team::B, .p = entry},
                    {.hp = 1e9f, .att = 1});
                float seconds = 0;
                // Arriving means beginning to strike. A boss who is held up uses all sixty half
                // seconds and leaves seconds at 30. The hero is healed before each step so that he
                // lives to be found.
                for (; seconds < 30 && boss->GetState() != BattleEntity::State::Atk; seconds += 0.5f) {
                    hero.SetHp(hero.GetFullHp());
                    Run(0.5f);
                }
                EXPECT_LT(seconds, 30) << "map " << map << ", from " << entry.x << ", " << entry.y << " to "
                                       << boss->GetPos().x << ", " << boss->GetPos().y;
                boss->Dead();
                Run(0.5f);
            }
        Loop::Reset();
    }
    AssetManager::Get().noBuff = false;
}

TEST_F(Stage, IsLeftThroughTheOptions)
{
    Play(12);
    Run(5);
    TakeOffers();
    Tap(Find("option"));
    Run(0.5f);
    const float stopped = WaveManager::GetTimer();
    Run(3);
    // Compared exactly, since a stopped clock may not move at all.
    EXPECT_EQ(WaveManager::GetTimer(), stopped); // the battle waits
    Tap(In(PopUpState::Popup_InGameOption, "btExit"));
    Run(0.5f);
    Tap(In(PopUpState::Popup_Common, "btYes"));
    PlayOn(PopUpState::Popup_GameResult);
    EXPECT_EQ(std::get<0>(end.last), EndResult::UserExit);
    Leave();
}

} // namespace
