// Input: one queue for all that the player does. The window, a recording or a test sends events; once a frame, before
// everything else, they become pointer and key states and reach the widgets.
#pragma once

#include "engine/math/vec2.h"

#include <cstdint>
#include <string>

enum class Key : uint8_t
{
    None,
    W, // these have a state of their own, below
    A,
    S,
    D,
    Space,
    Escape, // the back key
    Enter,
    Backspace, // these only edit texts
    Delete,
    Left,
    Right,
    Home,
    End,
    SelectAll,
    Copy,
    Cut
};

struct InputEvent
{
    enum class Kind : uint8_t
    {
        Down,
        Move,
        Up,
        Wheel,
        KeyDown,
        KeyUp,
        Text,     // typed or pasted
        Composing // what an input method shows before it is committed; "" when it is done
    };

    Kind kind = Kind::Move;
    int finger = 0; // which one, or 0 for the mouse
    int button = 0; // 0 is the left one
    Vec2 place{};   // in UI units from the lower left corner; the notches of a wheel; from which to which character of
                    // what is composed the part reaches that changes now
    Key key = Key::None;
    bool repeated = false; // a key that is held down
    bool shift = false;
    std::string text{};

    bool operator==(const InputEvent&) const = default;
};

namespace Input {

void Send(InputEvent event);
void Process(); // the loop's input stage

} // namespace Input

// While a text is being edited, no key is down here.
namespace Keys {

bool Held(Key key);
bool WentDown(Key key); // in this frame

} // namespace Keys

// The first finger, or the left mouse button. Another one becomes the first when it comes after that was lifted.
namespace Pointer {

Vec2 Position();
int Finger();
bool Pressed();       // in this frame
Vec2 PressPosition(); // of the last press; it may have moved since, even in the same frame
bool Held();
bool Released(); // in this frame
int Touches();   // those that ended in this frame included
bool OverUi();   // there is a touch, and the first one is over the UI

// Ends the running drag at once, with its OnEndDrag; the UI hears no more of this press.
void EndDrag();

} // namespace Pointer

// Any finger, by its number.
namespace Fingers {

Vec2 Position(int finger); // of one that lies on the screen or was lifted in this frame, else that of the pointer
bool Released(int finger); // in this frame

} // namespace Fingers
