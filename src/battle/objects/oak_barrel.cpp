/*
 * Takes a barrel from whole to broken. The trigger's callbacks tell HeroIn whether the hero is
 * near, OnFrame fills the bar meanwhile, and a full bar calls Break and then Drop, which lays the
 * contents through MapObjManager. Show and Hide reset the state, since the object is used again.
 * The other methods serve automatic play: they tell whether the barrel can still be broken,
 * whether the hero is in range and how he gets there.
 */
#include "battle/objects/oak_barrel.h"

#include "battle/objects/map_obj_manager.h"
#include "core/events/event_manager.h"
#include "core/platform/constant.h"
#include "core/sound/sound_manager.h"
#include "engine/animation/animator.h"
#include "engine/navigation/nav_obstacle.h"
#include "engine/physics/physics.h"
#include "field/ground/trigger_2d.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/loot.h"

const AtStart oakBarrel{[] { Types::Add<OakBarrel>(); }};

namespace {

constexpr float kBreakTime = 0.5f;
constexpr int AutoApproachCandidates = 12;

// Besides experience, and perhaps a unit, each barrel holds one of these, by weight.
struct Content
{
    MapObjType type;
    float weight;
};
constexpr std::array<Content, 6> kContents = {{{MapObjType::Object_Box_Normal, Loot::kBox},
                                               {MapObjType::Exp, Loot::kExp},
                                               {MapObjType::Object_Potion_2, Loot::kPotion},
                                               {MapObjType::Dia, Loot::kDia},
                                               {MapObjType::RandItem, Loot::kItem},
                                               {MapObjType::Gold, Loot::kGold}}};

MapObjType PickContent()
{
    std::array<float, kContents.size()> weights;
    // The pick is used as an index into kContents, so the weights must keep its order.
    std::ranges::transform(kContents, weights.begin(), &Content::weight);
    return kContents[static_cast<size_t>(MainUiHelper::Pick_Among_Possibility(weights))].type;
}

} // namespace

void OakBarrel::Describe(TypeBuilder<OakBarrel>& type)
{
    type.Base<MapObj>();
    FIELDS(type, oTimer, timer, animator, boxCollider2D, navMeshObstacle, trigger2DWithHero);
}

void OakBarrel::OnCreated()
{
    const auto report = [this](bool in) {
        return [this, in](Collider& other) {
            if (other.object->tag == "Hero")
                HeroIn(in);
        };
    };
    trigger2DWithHero->SetCallBack(report(true), report(false));
}

void OakBarrel::Show(MapObjType type, const Appearance& appearance)
{
    isBroken = false;
    HeroIn(false);
    MapObj::Show(type, appearance);
    // Break and its timer may have switched these off in an earlier life.
    boxCollider2D->SetEnabled(true);
    navMeshObstacle->SetEnabled(true);
    trigger2DWithHero->EnableTrigger(true);
}

void OakBarrel::Hide()
{
    // Otherwise the timer of a barrel hidden within a second of breaking could switch off the
    // trigger in its next life.
    disableTriggerAfterBreak.Stop();
    HeroIn(false);
    MapObj::Hide();
    isBroken = false;
}

void OakBarrel::HeroIn(bool in)
{
    // Rubble never counts the hero as in. Entering or leaving empties the bar, so he must stay for
    // the whole time at a stretch.
    isHeroIn = in && !isBroken;
    oTimer->SetActive(isHeroIn);
    SetProgress(0);
}

void OakBarrel::SetProgress(float progress)
{
    currentFillAmount = progress;
    timer->SetLocalScale({progress, 1});
}

void OakBarrel::OnFrame()
{
    if (!isHeroIn || isBroken)
        return;
    // A frame of 0.05 seconds adds 0.1, so ten of them fill the bar; the cap keeps it from growing
    // past its full size.
    SetProgress(std::min(currentFillAmount + Time::Delta() / kBreakTime, 1.0f));
    if (currentFillAmount < 1)
        return;
    Break();
    Drop();
}

void OakBarrel::Break()
{
    // Set before the event is sent, so that its handlers already see this barrel as broken.
    isBroken = true;
    boxCollider2D->SetEnabled(false);
    navMeshObstacle->SetEnabled(false);
    oTimer->SetActive(false);
    // While the trigger is on, the hero stays there by himself: time to see what falls out.
    disableTriggerAfterBreak = After(this, 1, [this] { trigger2DWithHero->EnableTrigger(false); });
    animator->Play("Broken");
    Sound_Manager::Play_Sound("BreakObsturction");
    EventManager::Invoke_Event(UEventType::OakBarrel_Broken, this);
}

void OakBarrel::Drop()
{
    std::vector<MapObjType> drops{MapObjType::Exp};
    if (MainUiHelper::Is_Lotto(50))
        drops.push_back(MapObjType::RandUnit);
    drops.push_back(PickContent());

    const int count = static_cast<int>(drops.size());
    const std::span<const Vec2> places = Constant::dropPos(count);
    const Vec2 center = GetPos();
    for (int i = 0; i < count; ++i)
        MapObjManager::CreateMapObj(drops[i], center + places[i], {ShowType::Up, i, count});
}

bool OakBarrel::CanAutoInteract() const
{
    const Collider* trigger = trigger2DWithHero->GetCollider();
    return ActiveAndEnabled() && !isBroken && trigger && trigger->ActiveAndEnabled();
}

bool OakBarrel::IsInInteractionRange(const Collider* hero) const
{
    if (!hero || !CanAutoInteract())
        return false;
    // Zero or less means that the two colliders touch or overlap; no result counts as out of
    // range.
    const auto distance = Physics::Distance(*trigger2DWithHero->GetCollider(), *hero);
    return distance && *distance <= 0;
}

void OakBarrel::RetriggerHero()
{
    if (CanAutoInteract())
        trigger2DWithHero->OnAndOff();
}

bool OakBarrel::TryGetAutoApproachPath(Vec2 origin, int startIndex, NavPath& path) const
{
    path = {};
    if (!CanAutoInteract())
        return false;
    const Collider& trigger = *trigger2DWithHero->GetCollider();
    const Vec2 center = trigger.WorldCenter();
    const float radius = trigger.WorldRadius();
    if (radius <= 0)
        return false;

    origin = Navigation::Nearest(origin, 1).value_or(origin);
    Vec2 toHero = (origin - center).Normalized();
    if (toHero == Vec2{})
        toHero = {0, -1};
    // Tries places from the hero's side round to the far side, in turn to the right and to the left.
    for (int i = 0; i < AutoApproachCandidates; ++i) {
        // Turns 0, 1, 2 and 3 give 0, -30, 30 and -60 degrees, and turn 11 gives -180. startIndex
        // only changes where the round begins.
        const int turn = (startIndex + i) % AutoApproachCandidates;
        const float angle = 30.0f * static_cast<float>(turn % 2 == 0 ? turn / 2 : -(turn + 1) / 2);
        // Aims at 0.8 of the radius and accepts a nearest place up to 0.95 of it: with radius 2
        // that is 1.6 and 1.9, so the way still ends within the trigger.
        const auto place = Navigation::Nearest(center + Rotate(toHero, angle) * (0.8f * radius), 0.75f);
        if (place && Distance(*place, center) <= 0.95f * radius && Navigation::FindPath(origin, *place, path) &&
            path.complete)
            return true;
    }
    // The last failed try may have left corners in it.
    path = {};
    return false;
}
