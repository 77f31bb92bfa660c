/*
 * Runs the life of things dropped on the field: they appear, lie, fly to the hero, report
 * themselves through EatMapObj and hide. The circle collider serves as the mark for lying, as it
 * is off while a drop appears or flies, and the timed kind reads it before it vanishes. The other
 * kinds let the base show them, then roll what they contain and colour their sprites by its grade,
 * so each Show makes a new roll.
 */
#include "battle/objects/map_drop_obj.h"

#include "battle/fighters/battle_entity.h"
#include "battle/game/game_manager.h"
#include "battle/stats/stat_manager.h"
#include "core/assets/atlas_loader.h"
#include "core/events/event_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/physics/collider.h"
#include "engine/random/random.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/loot.h"
#include "rules/maps/map_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/units/unit_helper.h"

const AtStart mapDropObj{[] {
    Types::Add<MapDropObj, MapDropObj_Duration, MapObj_RandItem, MapObj_RandKelmir, MapObj_RandUnit, Object_Box_Item>();
}};

namespace {

using Sprites = std::vector<Ref<Sprite>>;

void Tint(const Sprites& sprites, Color color)
{
    for (Sprite* sprite : sprites) {
        // The colour is a copy, and its alpha is replaced for each sprite, so shadows and glows
        // keep their own transparency.
        color.a = sprite->color.a;
        sprite->color = color;
    }
}

int DropStat(StatType type)
{
    // The cast drops fractions, so a chance of 2.9 counts as 2.
    return static_cast<int>(StatManager::GetStatValue(type, Team::A));
}

ItemGrade RollItemGrade()
{
    const OutGameData& loadout = GameManager::outData();
    return ItemHelper::GetRandItemGrade(loadout.mapId, loadout.level);
}

} // namespace

void MapDropObj::Describe(TypeBuilder<MapDropObj>& type)
{
    type.Base<MapObj>();
    FIELDS(type, circleCollider2D);
}

void MapDropObj::Show(MapObjType type, const Appearance& appearance)
{
    MapObj::Show(type, appearance);
    const auto lie = [this] { circleCollider2D->SetEnabled(true); };
    // This has to come before the switch: with ShowType::None the collider is enabled at once, and
    // a later switch-off would leave it disabled.
    circleCollider2D->SetEnabled(false);
    switch (appearance.type) {
    case ShowType::Up:
        return ShowUp(appearance, {.minRadius = 0.7f, .maxRadius = 1.6f, .height = 2.2f, .duration = 0.6f}, lie);
    case ShowType::Scale:
        return ShowScale(lie);
    case ShowType::None:
        return lie();
    }
}

void MapDropObj::Hide()
{
    Sound_Manager::Play_Sound("Exp");
    MapObj::Hide();
}

void MapDropObj::Fly(BattleEntity& hero, bool realTime)
{
    // A drop already on its way keeps its first target, and is reported once.
    if (flight.Running())
        return;
    static constexpr Vec2 kBody{0, 0.5f}; // above his feet
    circleCollider2D->SetEnabled(false);
    const Vec2 start = GetPos();
    // A tenth of a second for each unit, but at least 0.25: 4 units take 0.4 s, 1 unit takes 0.25
    // s. The random extra of up to 0.1 s lets drops taken together arrive one after another.
    const float shortest = std::max(0.1f * Distance(start, hero.GetPos() + kBody), 0.25f);
    const float seconds = Random::Float(shortest, shortest + 0.1f);
    const Ref<BattleEntity> target = hero;
    // The start is fixed, but the hero's position is read anew at each step, so the drop still
    // meets him when he walks. If he is gone it stays where it is, and the completion reports a
    // null hero.
    flight = Tween::Value(this, 0, 1, seconds, [this, start, target](float way) {
        if (target)
            SetPos(Lerp(start, target->GetPos() + kBody, way));
    });
    flight.Ease(Ease::InBack).On(realTime ? Clock::Real : Clock::Scaled).OnComplete([this, target] {
        // The report precedes Hide, so listeners find the drop still shown with what it holds.
        BroadCast(target);
        Hide();
    });
}

void MapDropObj::Arrive()
{
    flight.Complete();
}

void MapDropObj::BroadCast(BattleEntity* hero)
{
    EventManager::Invoke_Event(UEventType::EatMapObj, this, hero);
}

// ---- Kinds

void MapDropObj_Duration::Describe(TypeBuilder<MapDropObj_Duration>& type)
{
    type.Base<MapDropObj>();
    FIELDS(type, duration);
}

void MapDropObj_Duration::Show(MapObjType type, const Appearance& appearance)
{
    left = duration;
    MapDropObj::Show(type, appearance);
}

void MapDropObj_Duration::OnFrame()
{
    left -= Time::Delta();
    // The time runs on while the collider is off. A drop that lasts 0.5 s but needs 0.6 s to land
    // therefore hides as soon as it lies.
    if (left <= 0 && circleCollider2D->Enabled()) // not while it appears or flies
        Hide();
}

void MapObj_RandUnit::Describe(TypeBuilder<MapObj_RandUnit>& type)
{
    type.Base<MapDropObj>();
    FIELDS(type, spriteRenderers);
}

void MapObj_RandUnit::Show(MapObjType type, const Appearance& appearance)
{
    MapDropObj::Show(type, appearance);
    const int rare = DropStat(StatType::Monster_Drop_Unit_Grade_Rare_Per) + 4;
    const int unique = DropStat(StatType::Monster_Drop_Unit_Grade_Unique_Per);
    const int epic = DropStat(StatType::Monster_Drop_Unit_Grade_Epic_Per);
    // The first grade gets what the others leave of 100: stats of 6, 3 and 1 give the weights 86,
    // 10, 3 and 1. If the others exceed 100 it gets 0. The picked index is cast to UnitGrade, so
    // the order must be that of the enum.
    const int weights[] = {std::max(100 - rare - unique - epic, 0), rare, unique, epic};
    SetGrade(static_cast<UnitGrade>(MainUiHelper::Pick_Among_Possibility(weights)));
}

void MapObj_RandUnit::SetGrade(UnitGrade newGrade)
{
    grade = newGrade;
    for (Sprite* sprite : spriteRenderers)
        sprite->color = UnitHelper::GetInGradeColor(grade);
}

void MapObj_RandItem::Describe(TypeBuilder<MapObj_RandItem>& type)
{
    type.Base<MapDropObj>();
    FIELDS(type, spr, grades);
}

void MapObj_RandItem::Show(MapObjType type, const Appearance& appearance)
{
    MapDropObj::Show(type, appearance);
    itemGrade = RollItemGrade();
    const ItemAcquisition source = MapHelper::GetData(GameManager::outData().mapId).Acquisition;
    // The type depends on the grade, so the grade is rolled first.
    itemType = ItemHelper::GetRandItemType(source, itemGrade, false);
    spr->sprite = AtlasLoader::GetSprite(ItemHelper::GetIcon(itemType));
    Tint(grades, ItemHelper::GetGradeColor(itemGrade));
}

void Object_Box_Item::Describe(TypeBuilder<Object_Box_Item>& type)
{
    type.Base<MapDropObj>();
    FIELDS(type, grades);
}

void Object_Box_Item::Show(MapObjType type, const Appearance& appearance)
{
    MapDropObj::Show(type, appearance);
    // The sum is made as a number and may pass the highest grade, hence the cap at Divine.
    itemGrade =
        std::min(static_cast<ItemGrade>(static_cast<int>(RollItemGrade()) + Loot::kBoxGrades), ItemGrade::Divine);
    // The source is fixed here, whatever map is played, unlike that of MapObj_RandItem.
    itemType = ItemHelper::GetRandItemType(ItemAcquisition::Stage_Normal, itemGrade, false);
    Tint(grades, ItemHelper::GetGradeColor(itemGrade));
}

void MapObj_RandKelmir::Describe(TypeBuilder<MapObj_RandKelmir>& type)
{
    type.Base<MapDropObj>();
    FIELDS(type, spr, grades);
}

void MapObj_RandKelmir::Show(MapObjType type, const Appearance& appearance)
{
    MapDropObj::Show(type, appearance);
    // The sort with value 0 has no weight and isn't drawn, and the others share 15 to 10, which is
    // 60 and 40 percent.
    constexpr int kSortWeights[] = {0, 15, 10}; // by KelmirSort
    const auto sort = static_cast<KelmirSort>(MainUiHelper::Pick_Among_Possibility(kSortWeights));
    kelmirGrade = KelmirHelper::GetRandomGrade();
    std::vector<KelmirType> candidates = KelmirHelper::GetAllKelmir(sort);
    // What stays can be acquired through Multi and exists at the rolled grade or below, so the
    // grade must be known before this.
    std::erase_if(candidates, [this](KelmirType candidate) {
        return !KelmirHelper::IsAcqusition(candidate, KelmirAcquisition::Multi) ||
               KelmirHelper::GetMinimumGrade(candidate) > kelmirGrade;
    });
    const int count = static_cast<int>(candidates.size());
    // If the filter leaves nothing, the drop holds None, and the index is never drawn from an
    // empty range.
    kelmirType = count > 0 ? candidates[static_cast<size_t>(MainUiHelper::GetRandom(0, count))] : KelmirType::None;
    spr->sprite = AtlasLoader::GetSprite(KelmirHelper::GetIcon(kelmirType));
    Tint(grades, KelmirHelper::GetGradeColor(kelmirGrade));
}
