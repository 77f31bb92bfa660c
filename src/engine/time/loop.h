// The main loop. One frame is, in this order:
//
//   Window, Input            window and device events, then the widgets' reactions
//   posted calls
//   as many physics steps as fit: BeforePhysics (places to bodies), OnPhysicsStep, Physics (solver, contacts),
//                            tasks, timers and tweens of the physics clock
//   OnFrame                  then tasks, timers, tweens; then Animation (animators and their events)
//   OnLateFrame              then Layout, Draw
//   tasks that wait for the end of the frame; FrameEnd; OnRemoved and freeing; scene change
//
// The named stages belong to other parts of the engine, which add themselves; so a test runs frames without a window.
#pragma once

#include "engine/time/task.h"

#include <functional>

namespace Loop {

enum class Stage
{
    Window, // also runs while the game is paused in the background
    Input,
    BeforePhysics, // at time scale 0 it runs without the rest of the step
    Physics,
    Animation,
    Layout,
    Draw,
    FrameEnd,
    Count
};
// For the rest of the process; within a stage, in the order of adding. Always true, so that the initialiser of a static
// variable can call it.
bool Add(Stage stage, std::function<void()> run);

// One frame that took `seconds`, with all physics steps that fit. Neither looks at a clock nor waits.
void Step(float seconds = 1.0f / 60);

// Makes a frame's length of what was measured: close to a multiple of 1/60 s it is that multiple, and the rest is
// carried to the next frame. A frame counts at most 0.1 s.
class FramePacer
{
public:
    float Count(double measured);

private:
    double carried = 0;
};

// Frames until Quit. Then every component gets OnQuit, and what AwaitAtQuit was given has two seconds to end.
enum class Pace
{
    RealTime, // 60 a second
    Fastest,  // one after another, for runs that nobody watches
    OnCall    // 60 a second, and one at once when a call is posted: for servers
};
void Run(Pace pace = Pace::RealTime);
void Quit();
bool IsQuitting();
void AwaitAtQuit(Task<> task);

// In the background no frames run and posted calls wait, unless it was asked to go on.
void SetPaused(bool paused);
bool IsPaused();
void SetRunInBackground(bool run);

// Everything goes: tasks, timers, tweens, posted calls, all objects; clocks start anew. The end of a test or program.
void Reset();

} // namespace Loop

// Runs the function on the main thread, never inside the caller: after the input of this frame, or of the next. May be
// called from any thread.
void Post(std::function<void()> call);
