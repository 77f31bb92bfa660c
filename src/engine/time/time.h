// The game's clocks and the speed of its time. All values stand still within a frame; only the main loop moves them.
#pragma once

#include <cstdint>

enum class Clock : uint8_t
{
    Scaled,  // the game's time: slowed and stopped by requests, below
    Real,    // what popups and toasts run on; like Scaled it counts at most 0.1 s a frame
    Physics, // moves in whole physics steps of scaled time
    Frames   // counts frames, also those in which time stands still
};

namespace Time {

constexpr double kPhysicsStep = 1.0 / 60;

float Delta();          // scaled seconds since the last frame; inside a physics step, the length of the step
float RealDelta();      // the same without the time scale
uint64_t FrameNumber(); // the first frame is 1
double SceneTime();     // scaled seconds since the scene began

// Seconds since the process started. Never goes back and counts what passed in the background.
double RealNow();
int64_t UtcMilliseconds();

// ---- The time scale has many who want it changed and one result: 0 while anybody asks for a stop, else the slowest of
// the slow motions, else the chosen speed. A scene change drops all requests and sets the speed to 1.

// Lasts until its holder ends or drops it.
class Request
{
public:
    Request() = default;
    Request(Request&& other) noexcept : id(other.id) { other.id = 0; }
    Request& operator=(Request&& other) noexcept;
    ~Request() { End(); }

    void End();

private:
    friend Request Slow(float scale);
    explicit Request(uint64_t newId) : id(newId) {}

    uint64_t id = 0;
};
[[nodiscard]] Request Slow(float scale);
[[nodiscard]] inline Request Stop()
{
    return Slow(0);
}
void SetSpeed(float speed); // 1, 1.5 or 2, as the player chose

float Scale(); // answers at once, unlike Delta

} // namespace Time
