/*
 * Lets balls fly for ten seconds, counts their hits on each target and then has the hero pick one.
 * The hits gather in the targets' own counters through OnBumped. StartFind ends the flight, opens
 * the targets and takes the balls away, so the counts stand still while he chooses. From then on
 * entering a target's trigger starts its timer, leaving stops it, and OnTimerEnd compares the
 * counts.
 */
#include "modes/kelmir/games/kelmir_event_3.h"

#include "core/sound/sound_manager.h"
#include "engine/physics/body.h"
#include "engine/random/random.h"
#include "engine/time/timer.h"
#include "field/effects/ef_damaged.h"
#include "field/effects/effect_manager.h"
#include "field/ground/trigger_2d.h"
#include "rules/pick.h"

const AtStart kelmirEvent3{[] { Types::Add<Event_3_Object, Event_3_Object_Ball, Kelmir_Event_3>(); }};

namespace {

constexpr float kFlight = 10; // seconds
constexpr float kImpulse = 10, kSpread = 30;
constexpr Vec2 kOverTarget{0, 1};

bool IsHero(const Collider& collider)
{
    return collider.object->tag == "Hero";
}

} // namespace

// ---- A target

void Event_3_Object::Describe(TypeBuilder<Event_3_Object>& type)
{
    type.Base<Event_Object>();
    FIELDS(type, trigger2DWithHero, trHeroAuto);
}

void Event_3_Object::OnCreated()
{
    // Builds both callbacks: hero(true) for coming, hero(false) for leaving. isOpen is read when
    // the callback runs, so coming before Open starts no timer.
    const auto hero = [this](bool comes) {
        return [this, comes](const Collider& other) {
            if (IsHero(other))
                StartTimer(comes && isOpen);
        };
    };
    trigger2DWithHero->SetCallBack(hero(true), hero(false));
}

bool Event_3_Object::IsHeroIn() const
{
    return std::ranges::any_of(trigger2DWithHero->GetContacts(), [](const Collider* other) { return IsHero(*other); });
}

void Event_3_Object::OnBumped(Collider&, Collider& other, const std::vector<BumpPoint>&)
{
    if (other.object->tag != "Ball")
        return;
    ++collisionCount;
    PlayAnim("On");
    Sound_Manager::Play_Sound("Bounce");
    if (auto* text = EffectManager::CreateAt<Ef_Damaged>(Ef_Type::Ef_Text, object->Position() + kOverTarget))
        text->SetText("+1", false);
}

// ---- A ball

void Event_3_Object_Ball::Describe(TypeBuilder<Event_3_Object_Ball>& type)
{
    type.Field("body", &Event_3_Object_Ball::rb);
}

void Event_3_Object_Ball::Shoot()
{
    object->SetActive(true);
    rb->Teleport({});
    // Clears what is left of earlier motion, so that the impulse alone sets the speed.
    rb->SetVelocity({});
    rb->AddImpulse(Rotate({0, kImpulse}, Random::Float(-kSpread, kSpread)));
}

// ---- The game

void Kelmir_Event_3::Describe(TypeBuilder<Kelmir_Event_3>& type)
{
    FIELDS(type, l_ball, l_object);
}

void Kelmir_Event_3::OnCreated()
{
    for (const Ref<Event_3_Object>& target : l_object)
        target->SetOnTimerEnd([this, target] { OnTimerEnd(*target); });
}

void Kelmir_Event_3::Shoot()
{
    for (const Ref<Event_3_Object_Ball>& ball : l_ball)
        ball->Shoot();
    After(this, kFlight, [this] { StartFind(); });
}

void Kelmir_Event_3::StartFind()
{
    for (const Ref<Event_3_Object>& target : l_object)
        target->Open();
    for (const Ref<Event_3_Object_Ball>& ball : l_ball)
        ball->object->SetActive(false);
    onReady();
    std::vector<Ref<Event_3_Object>> others = l_object; // that he can walk into
    // The entry of a hero who already stands in a target came before Open and started nothing; he
    // would have to leave and come back.
    std::erase_if(others, [](const Ref<Event_3_Object>& target) { return target->IsHeroIn(); });
    WalkTo(PickOne(others)->GetHeroAuto());
}

void Kelmir_Event_3::OnTimerEnd(const Event_3_Object& chosen)
{
    const auto isHitMore = [&chosen](const Ref<Event_3_Object>& target) {
        return target->GetCollisionCount() > chosen.GetCollisionCount();
    };
    // With hits of 4, 7 and 7, either 7 wins and the 4 loses.
    onEnd(std::ranges::none_of(l_object, isHitMore)); // a tie wins
}
