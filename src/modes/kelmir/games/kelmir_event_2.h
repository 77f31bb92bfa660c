// Kelmir_Event_2, the memory game: cards in two halves, each with every picture once. The hero turns a card by standing
// on it; two turned cards with the same picture stay open.
#pragma once

#include "modes/kelmir/games/event_object.h"
#include "modes/kelmir/games/kelmir_event.h"

class Collider;
class Sprite;

class Event_2_Object final : public Event_Object
{
public:
    static void Describe(TypeBuilder<Event_2_Object>& type);

    void SetType(int newType); // its picture, 1 to 8
    int GetType() const { return type; }
    void Success(bool pair); // with another one; else it is turned back
    bool IsSuccess() const { return isSuccess; }
    void EnableCollider(bool enable); // whether it can be stepped on
    bool IsEnabled() const;

    void OnTriggerEnter(Collider& own, Collider& other) override;
    void OnTriggerExit(Collider& own, Collider& other) override;

private:
    Ref<Sprite> icon;
    Ref<Collider> _collider2D;
    int type = 0;
    bool isSuccess = false;
};

class Kelmir_Event_2 final : public Kelmir_Event
{
public:
    static void Describe(TypeBuilder<Kelmir_Event_2>& type);

    void Show() override;
    void Start() override { Flip(); }
    bool IsJudging() const override { return _successList.size() >= 2; }
    float GetCurse(bool won) const override;
    int FailCount() const; // pairs that are still to be found

    void OnCreated() override;

private:
    using Cards = std::vector<Ref<Event_2_Object>>;

    static void Deal(const Cards& half);
    void Flip();
    void OnTimerEnd(Event_2_Object& card);
    void Judge();
    void Check_Hero_Auto();

    Cards l_object_up, l_object_down;
    Cards all;          // the upper half, then the lower one
    Cards _successList; // turned and not judged yet
    int _successCnt = 0;
};
