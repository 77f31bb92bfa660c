#include "fight.h"

#include "battle/session/unsent_results.h"
#include "core/core.h"
#include "core/local/local_saving.h"
#include "core/scenes/scene_manager.h"
#include "engine/engine.h"
#include "engine/objects/world.h"
#include "engine/time/loop.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"

void PrepareFights()
{
    RegisterEngineTypes();
    StartCore();
    UserOption& option = LocalSaving::GetOption();
    option.heroSelf = false;
    option.autoBuff = option.autoKelmir = option.autoMerge = true;
}

static void Equip(OutGameData& loadout, ServerData& save, UserEquipped& equipped)
{
    const UserEquipped::Preset& preset = equipped.GetPreset();
    loadout._hero = *save.HeroData.GetHero(preset.heroType);
    loadout.SetUnits(save.UnitData.units, equipped.GetEquippedUnits(preset.heroType));
    for (const ItemData::Item* item : ItemHelper::GetEquippedItems(equipped))
        loadout.l_items.push_back(*item);
    loadout.l_sortLevels = save.ItemData.l_sortLevels;
    loadout.l_ab = save.HeroData.l_ab2;
    for (const KelmirSort sort : {KelmirSort::Kelmir, KelmirSort::Creature, KelmirSort::Pipe})
        for (const int64_t id : *preset.GetEquippedIds(sort))
            if (const KelmirData::Kelmir* part = save.KelmirData.GetKelmir(id))
                loadout.l_kelmir.push_back(*part);
}

std::optional<Fought> Fight(ServerData& save, UserEquipped& equipped, int mapId)
{
    constexpr int kLongest = 30 * 60 * 60; // frames
    GameManager::SetOutData({});
    OutGameData& loadout = GameManager::outData();
    loadout.mapId = mapId;
    Equip(loadout, save, equipped);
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
    if (fought)
        UnsentResults::Delete(fought->result.battleId);
    Loop::Reset();
    return fought;
}
