// Kelmir_Event_1, the shuffle game: one of some cups hides a treasure, and they change places. The hero chooses the cup
// beside which he stays.
#pragma once

#include "modes/kelmir/games/event_object.h"
#include "modes/kelmir/games/kelmir_event.h"

class Event_1_Object final : public Event_Object
{
public:
    static void Describe(TypeBuilder<Event_1_Object>& type);

    void ShowCorrect(bool correct); // whether it hides the treasure
    bool IsCorrect() const { return isCorrect; }
    void SetHero(bool isHere);
    void Check(); // lifts it
    Vec2 GetHeroAuto() const { return trHeroAuto->Position(); }

private:
    Ref<Object> imageCorrect, trHeroAuto;
    bool isCorrect = false;
};

class Kelmir_Event_1 final : public Kelmir_Event
{
public:
    static void Describe(TypeBuilder<Kelmir_Event_1>& type);

    void Start() override { Shuffle(); }
    bool IsJudging() const override { return isChosen; }

    void OnCreated() override;
    void OnFrame() override;

private:
    void Shuffle();
    void Swap(int times);
    void MoveCups(float seconds);
    void OnTimerEnd(Event_1_Object& cup);

    std::vector<Ref<Event_1_Object>> l_object;
    std::vector<Vec2> places; // of the cups, by their order in the list
    bool isChoosing = false, isChosen = false;
};
