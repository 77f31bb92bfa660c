// Map_Kelmir_Event: the map of a room that has turned into a game. It explains the game, starts it, counts down and
// lays a curse on the rest of the run when it is lost. Until then the room's waves wait.
#pragma once

#include "modes/kelmir/map_kelmir.h"

class Kelmir_Event;
class Label;

class Map_Kelmir_Event final : public Map_Kelmir
{
public:
    static void Describe(TypeBuilder<Map_Kelmir_Event>& type);

    void StartGame(int number) override; // 1 to 3
    std::optional<Vec2> GetErrand(Vec2, bool) const override;

    void OnClick_Start();

    void OnFirstFrame() override { Run(Bake(), Alive); } // without the horn: the fight has begun before the game
    void OnFrame() override;

private:
    Task<> StartByItself(); // in automatic play
    void StartTimer();
    void OnReady();
    void Finish(bool won);
    static void Curse(float up);

    std::vector<Ref<Kelmir_Event>> l_event;
    Ref<Object> oReady, oBtn; // what the game is about, and its button
    Ref<Object> oIng, oTimer; // what to do now, and for how long
    Ref<Label> tTitle, tInfo, tButton, tIng, tTimer;
    int game = 0;
    float timer = 0; // seconds left, 0 while it doesn't run
};
