// Brings what the window reports into the input queue.
#pragma once

#include "engine/math/vec2.h"

void ReadWindowInput(); // once it is open

// While a text is edited: typed characters are reported, and input methods show their list near the given place.
void SetTyping(bool on);
void SetTypingPlace(Vec2 place);
