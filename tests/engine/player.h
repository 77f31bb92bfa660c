// A player for tests: what he does goes through the input queue, a frame for each step.
#pragma once

#include "engine/input/input.h"
#include "engine/time/loop.h"

namespace Player {

using Kind = InputEvent::Kind;

// Queues the event and runs one frame at once, so its effects can be checked as soon as this
// returns.
inline void Do(InputEvent event)
{
    Input::Send(std::move(event));
    Loop::Step();
}
inline void Press(Vec2 place, int finger = 0)
{
    Do({.kind = Kind::Down, .finger = finger, .place = place});
}
inline void Move(Vec2 place, int finger = 0)
{
    Do({.kind = Kind::Move, .finger = finger, .place = place});
}
inline void Release(Vec2 place, int finger = 0)
{
    Do({.kind = Kind::Up, .finger = finger, .place = place});
}
// Takes two frames, so a test can't see the press and the release in the same one.
inline void Click(Vec2 place, int finger = 0)
{
    Press(place, finger);
    Release(place, finger);
}
inline void Drag(Vec2 from, Vec2 to, int steps = 5)
{
    Press(from);
    // Counts from 1 because Press was already at the start: with 2 steps the moves go to the
    // middle and to the end, in 4 frames with press and release.
    for (int i = 1; i <= steps; ++i)
        Move(Lerp(from, to, static_cast<float>(i) / static_cast<float>(steps)));
    Release(to);
}
inline void Type(std::string text)
{
    Do({.kind = Kind::Text, .text = std::move(text)});
}
inline void Strike(Key key, bool shift = false)
{
    Do({.kind = Kind::KeyDown, .key = key, .shift = shift});
    Do({.kind = Kind::KeyUp, .key = key});
}

} // namespace Player
