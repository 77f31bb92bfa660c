// A look at one page or popup of the lobby, fed by a real service, without a way through the game.
#pragma once

#include "lobby/frame/page_type.h"

enum class PopUpState : int32_t;

// Signs a guest in who has learned the game and owns something, and opens the lobby there. On a service that was not
// started for developers he is a beginner. For screens of a guild he has one.
void ViewLobby(PageType page, PopUpState popup);

// The same for the choice of two players before a match, after that many choices; an example stands in for the partner.
void ViewPicking(int choices);
