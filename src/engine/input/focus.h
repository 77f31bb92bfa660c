// Which component gets the keys: the text input that is being edited.
#pragma once

#include "engine/input/input.h"
#include "engine/objects/component.h"

class KeyboardUser
{
public:
    virtual void OnKeyboard(const InputEvent& event) = 0; // KeyDown, Text and Composing
    virtual void OnFocusLost() = 0;

protected:
    ~KeyboardUser() = default;
};

namespace Focus {

// The one before loses it. A press anywhere else takes it away again.
void Set(KeyboardUser* user);
bool IsOn(const KeyboardUser* user);

} // namespace Focus
