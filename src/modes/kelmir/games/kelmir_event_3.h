// Kelmir_Event_3, the ball game: balls bounce among some targets for a while. The hero chooses the target that was hit
// most by staying beside it.
#pragma once

#include "modes/kelmir/games/event_object.h"
#include "modes/kelmir/games/kelmir_event.h"

class Body;
class Trigger2D;

class Event_3_Object final : public Event_Object // a target
{
public:
    static void Describe(TypeBuilder<Event_3_Object>& type);

    int GetCollisionCount() const { return collisionCount; }
    void Open() { isOpen = true; } // to whoever comes from now on
    bool IsHeroIn() const;
    Vec2 GetHeroAuto() const { return trHeroAuto->Position(); }

    void OnCreated() override;
    void OnBumped(Collider& own, Collider& other, const std::vector<BumpPoint>& points) override;

private:
    Ref<Trigger2D> trigger2DWithHero;
    Ref<Object> trHeroAuto;
    int collisionCount = 0;
    bool isOpen = false;
};

class Event_3_Object_Ball final : public Component
{
public:
    static void Describe(TypeBuilder<Event_3_Object_Ball>& type);

    void Shoot();

private:
    Ref<Body> rb;
};

class Kelmir_Event_3 final : public Kelmir_Event
{
public:
    static void Describe(TypeBuilder<Kelmir_Event_3>& type);

    void Start() override { Shoot(); }

    void OnCreated() override;

private:
    void Shoot();
    void StartFind();
    void OnTimerEnd(const Event_3_Object& target);

    std::vector<Ref<Event_3_Object_Ball>> l_ball;
    std::vector<Ref<Event_3_Object>> l_object;
};
