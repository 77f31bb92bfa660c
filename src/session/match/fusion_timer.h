// FusionTimer: the clock of a match, in whole seconds. The first player's game runs it, and both show the same.
#pragma once

class FusionTimer final : public Component
{
public:
    static void Describe(TypeBuilder<FusionTimer>&) {}

    static inline SceneInstance<FusionTimer> instance;

    static int GetTimer() { return instance->timer; } // below 0 the match is about to begin
    void Set(int seconds);                            // raises the event FusionTimer from 0 on

    void OnCreated() override { instance.Set(this); }
    void OnFrame() override;

private:
    int timer = -5;
    float second = 1; // what is left of the running one
};
