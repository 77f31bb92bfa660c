/*
 * Lets a finger lift a whole group of fighters off the grid, carry it about and set it down again.
 * The group, its finger and its origin are static, so all draggers share them, while isDragging
 * tells for each fighter whether it is still held. BeginDrag records every member's offset from
 * the middle, OnFrame moves the group and colours its previews, and EndDrag decides between the
 * spot below, the closest free corner, the origin and removal. Positions can only be changed while
 * members are held, so every move has to come before Hold(false).
 */
#include "battle/fighters/unit_dragger.h"

#include "battle/fighters/aura.h"
#include "battle/fighters/unit.h"
#include "battle/roster/tower_preview.h"
#include "battle/roster/unit_manager.h"
#include "core/events/event_manager.h"
#include "core/popups/toast_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/widgets/canvas.h"
#include "field/camera/main_camera.h"
#include "field/effects/touch_hands.h"
#include "field/ground/trigger_2d.h"

#include <algorithm>
#include <cmath>

const AtStart unitDragger{[] { Types::Add<UnitDragger>(); }};

namespace {

constexpr Vec2 vOffset{0, 2}; // held above the finger, which would hide them

bool IsOverTray(Vec2 screen)
{
    return std::ranges::any_of(UiUnder(screen), [](const Object* part) { return part->tag == "ShopArea"; });
}

} // namespace

void UnitDragger::Describe(TypeBuilder<UnitDragger>& type)
{
    FIELDS(type, towerPreview);
}

BattleEntity* UnitDragger::Member::Held() const
{
    // A member counts as held only while its reference is alive and its own dragger is dragging,
    // so the shared list may keep entries for fighters that are already let go.
    return fighter && fighter->GetUnitDragger()->isDragging ? fighter.Get() : nullptr;
}

std::vector<BattleEntity*> UnitDragger::GetUnits()
{
    std::vector<BattleEntity*> held;
    for (const Member& member : units)
        if (BattleEntity* fighter = member.Held())
            held.push_back(fighter);
    return held;
}

bool UnitDragger::IsAbleToBuild() const
{
    return towerPreview->IsAbleToBuild();
}

// Held fighters cover no tile and touch nobody.
void UnitDragger::Hold(bool hold)
{
    // GetUnits and IsAnyHeld go by this flag, so a fighter drops out of the group as soon as it is
    // cleared.
    isDragging = hold;
    towerPreview->ShowGrid(hold);
    object->SetLayer(Layers::Find(hold ? "Default" : "Tile_Unit"));
    for (Trigger2D* trigger : object->Parent()->AllBelow<Trigger2D>())
        trigger->SetEnabled(!hold);
    for (Aura* aura : object->Parent()->AllBelow<Aura>()) // an aura doesn't work while its unit is held over the field
        aura->SetEnabled(!hold);
}

void UnitDragger::Drop()
{
    if (IsAnyHeld())
        GetUnits().front()->GetUnitDragger()->EndDrag();
}

// The tile is beside the hero: there the camera shows it in a window of any shape.
bool UnitDragger::ShowHow()
{
    return Ef_TouchHand_InGame::ShowDragging([] {
        const Vec2 hero = UnitManager::GetHeroPosition();
        return TileManager::GetClosestCorner(hero).value_or(hero);
    });
}

void UnitDragger::BeginDrag(BattleEntity& fighter, int newFinger)
{
    if (IsAnyHeld()) // by another finger
        return;
    finger = newFinger;
    units.clear();
    // The origin first serves as a running sum of positions, so it has to start from zero.
    vOrigin = {};
    const auto card = UnitManager::GetMyCard(fighter.GetId());
    // A fighter without a card is dragged alone. Members that are inactive or have no dragger are
    // left out.
    for (BattleEntity* member : card ? UnitManager::GetMembers(*card) : std::vector{&fighter})
        if (member->GetUnitDragger() && member->IsActive()) {
            units.push_back({member, member->GetPos()});
            vOrigin += member->GetPos();
        }
    if (units.empty())
        return;
    // The early return above keeps this from dividing by zero. Members at (1, 2) and (3, 2) add up
    // to (4, 4), which gives the middle (2, 2).
    vOrigin = vOrigin / static_cast<float>(units.size());
    for (Member& member : units) {
        // Until now the offset held the member's position. Taking the middle away turns (1, 2) and
        // (3, 2) into (-1, 0) and (1, 0).
        member.offset -= vOrigin;
        member.fighter->EnableCollider(false);
        member.fighter->GetUnitDragger()->Hold(true);
    }
    EventManager::Invoke_Event(UEventType::UnitDrag, true);
}

void UnitDragger::MoveTo(Vec2 point)
{
    for (const Member& member : units)
        if (BattleEntity* fighter = member.Held())
            fighter->SetPos(point + member.offset);
}

void UnitDragger::OnFrame()
{
    if (!isDragging)
        return;
    const Vec2 pointer = MainCamera::ScreenToWorld(Fingers::Position(finger));
    // The pointer snaps to whole coordinates before the lift is added: (3.4, 5.7) becomes (3, 6),
    // and the group's middle goes to (3, 8).
    MoveTo(Vec2{std::nearbyint(pointer.x), std::nearbyint(pointer.y)} + vOffset);
    for (const BattleEntity* member : GetUnits()) {
        UnitDragger& dragger = *member->GetUnitDragger();
        dragger.towerPreview->CheckRoute(dragger.object->Position());
        // A group that fits around one corner overrules what CheckRoute found for the single
        // member, so this has to follow that call.
        if (units.size() > 1 && FitsAsOne())
            dragger.towerPreview->SetState(TowerPreview::State::AbleToBuild);
    }
}

Vec2 UnitDragger::GetMiddle()
{
    // Any held member will do, since all share one middle: one at (5, 8) with the offset (-1, 0)
    // puts it at (6, 8).
    for (const Member& member : units)
        if (const BattleEntity* fighter = member.Held())
            return fighter->GetPos() - member.offset;
    return vOrigin;
}

// Members that stand close share the four tiles around the corner in their middle.
bool UnitDragger::FitsAsOne()
{
    constexpr float kTile = 0.5f, kTolerance = 0.1f;
    const Vec2 middle = GetMiddle();
    // The larger of the two distances counts and must stay below 0.6. An offset of (0.5, -0.5)
    // passes, but (1, 0) doesn't.
    const bool isClose = std::ranges::all_of(units, [](const Member& member) {
        return std::max(std::abs(member.offset.x), std::abs(member.offset.y)) < kTile + kTolerance;
    });
    constexpr Vec2 kAround[] = {{kTile, kTile}, {-kTile, kTile}, {kTile, -kTile}, {-kTile, -kTile}};
    // For a middle at (6, 8) these are the tiles at 5.5 and 6.5 across and 7.5 and 8.5 up. All
    // four must be empty and open to building.
    return isClose && std::ranges::all_of(kAround, [middle](Vec2 way) {
               const TileWalk* tile = TileManager::GetEmptyTile(middle + way);
               return tile && !tile->CannotBuild;
           });
}

void UnitDragger::OnLateFrame()
{
    // EndDrag clears isDragging for every held member, so the other draggers of the group fail
    // this test afterwards and the drop is settled once.
    if (isDragging && Fingers::Released(finger))
        EndDrag();
}

// The fighter has left the field while it was held. The drag is over when the last one of the group has left.
void UnitDragger::OnDisabled()
{
    if (!isDragging)
        return;
    // Letting go comes first; otherwise this fighter would still count as held and the end of the
    // drag would go unannounced.
    Hold(false);
    if (!IsAnyHeld())
        EventManager::Invoke_Event(UEventType::UnitDrag, false);
}

void UnitDragger::EndDrag()
{
    // The list is taken before anyone is let go, as GetUnits would come back empty afterwards. At
    // least one member must be held here, because front() is read without a test.
    const std::vector<BattleEntity*> members = GetUnits();
    BattleEntity* unit = members.front();
    const bool isUnit = unit->GetSort() == UnitSort::Unit;
    const auto card = UnitManager::GetMyCard(unit->GetId());
    // Only units can be removed this way. Other fighters dropped on the trash area or the tray are
    // placed like anywhere else.
    bool isRemoved =
        isUnit && (TileManager::RayCastTrashArea(object->Position()) || IsOverTray(Fingers::Position(finger)));
    // One blocked member is enough to move the whole group, which keeps its formation.
    const bool isBlocked = std::ranges::any_of(
        members, [](const BattleEntity* member) { return !member->GetUnitDragger()->IsAbleToBuild(); });
    if (!isRemoved && isBlocked) {
        const auto place = TileManager::GetClosestCorner(GetMiddle()); // asked while the held units cover no tile
        isRemoved = !place && card && !card->onStage;                  // the grid is full: it stays in the tray
        if (isRemoved)
            Toast("Str_Tiles_Full");
        // Without a free corner the group returns to where it was taken up. MoveTo skips members
        // that aren't held, so it has to run before the loop below.
        MoveTo(place.value_or(vOrigin));
    }

    unit->ShowRange(false);
    if (card)
        card->onStage = !isRemoved;
    for (BattleEntity* member : members) {
        member->EnableCollider(true);
        // The fighter is let go before it may be switched off, so that OnDisabled finds nothing
        // left to do and doesn't announce the end of the drag early.
        member->GetUnitDragger()->Hold(false);
        if (isRemoved) {
            member->SetActivate(false);
        } else if (auto* placed = isUnit ? dynamic_cast<Unit*>(member) : nullptr) {
            placed->Settle();
            Sound_Manager::Play_Sound(UnitManager::GetData(placed->unitType).Sound_Put);
        }
    }
    EventManager::Invoke_Event(UEventType::UnitCountChanged, unit->unitType, unit->team, false);
    EventManager::Invoke_Event(UEventType::UnitDrag, false);
}
