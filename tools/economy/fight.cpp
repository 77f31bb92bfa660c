/*
 * Plays a single battle without a player by stepping the engine's loop until a result turns up
 * among the unsent ones. PrepareFights sets up the engine and has to run before the first Fight;
 * each Fight then loads the in-game scene and resets the loop at its end.
 */
#include "fight.h"

#include "core/core.h"
#include "core/local/local_saving.h"
#include "core/scenes/scene_manager.h"
#include "engine/engine.h"
#include "engine/objects/world.h"
#include "engine/time/loop.h"
#include "field/records/unsent_results.h"

void PrepareFights()
{
    RegisterEngineTypes();
    StartCore();
    UserOption& option = LocalSaving::GetOption();
    option.heroSelf = false;
    option.autoBuff = option.autoKelmir = option.autoMerge = true;
}

std::optional<Fought> Fight(ServerData& save, UserEquipped& equipped, int mapId)
{
    // Makes 108000 frames; a battle still undecided by then gives an empty result.
    constexpr int kLongest = 30 * 60 * 60; // frames
    GameManager::SetOutData({});
    OutGameData& loadout = GameManager::outData();
    loadout.mapId = mapId;
    static_cast<Loadout&>(loadout) = Loadout::Equipped(equipped, loadout.mapType());
    loadout._playCnt = save.QuestData.p;
    loadout._autoPack = true; // takes offers by itself
    loadout.Check();
    SceneManager::ChangeScene_Sync(eSceneType::InGame);
    Loop::Step();
    GameManager::Indata()._revive_left = 0;
    const Ref<BattleMeter> meter(&World::SceneRoot().Add<BattleMeter>());

    std::optional<Fought> fought;
    for (int frame = 0; frame < kLongest && !fought; ++frame) {
        Loop::Step();
        if (const std::optional<GameResult> result = UnsentResults::Oldest())
            fought = {*result, meter->Get()};
    }
    // If it stayed, the next battle would find it as the oldest one and end at its first frame.
    if (fought)
        UnsentResults::Delete(fought->result.battleId);
    Loop::Reset();
    return fought;
}
