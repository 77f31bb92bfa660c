/*
 * Hides the treasure under a random cup, shuffles the cups and turns the hero's stay beside one of
 * them into the result. Swap calls itself through After until the swaps are used up, then opens
 * the choice that OnFrame watches. OnFrame starts and stops the cups' timers, and a timer that
 * runs out comes back through OnTimerEnd to onEnd. The flags isChoosing and isChosen keep these
 * phases apart.
 */
#include "modes/kelmir/games/kelmir_event_1.h"

#include "battle/roster/unit_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/animation/animator.h"
#include "engine/random/random.h"
#include "engine/time/timer.h"
#include "engine/time/tween.h"
#include "rules/pick.h"

const AtStart kelmirEvent1{[] { Types::Add<Event_1_Object, Kelmir_Event_1>(); }};

namespace {

constexpr int kSwaps = 10;
constexpr float kCovering = 0.3f, kInterval = 0.5f; // seconds
constexpr float kReach = 3;                         // from the hero to a cup
constexpr float kReveal = 0.5f;                     // from the choice to the result

} // namespace

// ---- A cup

void Event_1_Object::Describe(TypeBuilder<Event_1_Object>& type)
{
    type.Base<Event_Object>();
    FIELDS(type, imageCorrect, trHeroAuto);
}

void Event_1_Object::ShowCorrect(bool correct)
{
    isCorrect = correct;
    imageCorrect->SetActive(correct);
}

void Event_1_Object::SetHero(bool isHere)
{
    // OnFrame calls this each frame, so the timer is touched only when the wanted state differs
    // from the running one.
    if (isHere != IsTimerRunning())
        StartTimer(isHere);
}

void Event_1_Object::Check()
{
    animator->SetBool("Success", isCorrect);
    PlayAnim("Check");
}

// ---- The game

void Kelmir_Event_1::Describe(TypeBuilder<Kelmir_Event_1>& type)
{
    FIELDS(type, l_object);
}

void Kelmir_Event_1::OnCreated()
{
    const int right = Random::Int(0, static_cast<int>(l_object.size()));
    for (int i = 0; i < static_cast<int>(l_object.size()); ++i) {
        Event_1_Object& cup = *l_object[i];
        cup.ShowCorrect(i == right);
        cup.SetOnTimerEnd([this, &cup] { OnTimerEnd(cup); });
    }
}

void Kelmir_Event_1::Shuffle()
{
    places.clear();
    for (const Ref<Event_1_Object>& cup : l_object) {
        places.push_back(cup->object->LocalPosition());
        cup->PlayAnim("Muffle");
    }
    After(this, kCovering, [this] { Swap(kSwaps); });
}

void Kelmir_Event_1::Swap(int times)
{
    if (times == 0) {
        MoveCups(kCovering);
        isChoosing = true;
        onReady();
        WalkTo(PickOne(l_object)->GetHeroAuto());
        return;
    }
    const int cups = static_cast<int>(places.size());
    const int one = Random::Int(0, cups);
    int other = one;
    // Drawn again until it differs, which takes a list of at least two cups.
    while (other == one)
        other = Random::Int(0, cups);
    // Only the places trade owners: l_object[i] still goes to places[i], and the treasure stays
    // with its cup.
    std::swap(places[one], places[other]);
    // 0.5 * 0.8 = 0.4 seconds of movement leave 0.1 seconds of rest before the next swap.
    MoveCups(kInterval * 0.8f);
    Sound_Manager::Play_Sound("Weapon_Throw");
    After(this, kInterval, [this, times] { Swap(times - 1); });
}

void Kelmir_Event_1::MoveCups(float seconds)
{
    for (size_t i = 0; i < places.size(); ++i)
        Tween::MoveLocal(l_object[i]->object, places[i], seconds).Ease(Ease::InOutQuad);
}

// Only the nearest cup in reach is being chosen.
void Kelmir_Event_1::OnFrame()
{
    if (!isChoosing)
        return;
    const Vec2 hero = UnitManager::GetHeroPosition();
    const auto distance = [hero](const Ref<Event_1_Object>& cup) { return Distance(cup->object->Position(), hero); };
    const Ref<Event_1_Object> nearest = *std::ranges::min_element(l_object, {}, distance);
    for (const Ref<Event_1_Object>& cup : l_object)
        cup->SetHero(cup.Get() == nearest.Get() && distance(cup) <= kReach);
}

void Kelmir_Event_1::OnTimerEnd(Event_1_Object& cup)
{
    cup.Check();
    // Ends the choice at once, so that OnFrame starts no other timer during the reveal; isChosen
    // stops the map's countdown for that time.
    isChoosing = false;
    isChosen = true;
    After(this, kReveal, [this, correct = cup.IsCorrect()] { onEnd(correct); });
}
