// A look at one page or popup of the lobby, fed by a real service, without a way through the game.
#pragma once

#include "lobby/frame/page_type.h"

enum class PopUpState : int32_t;

// Signs in a guest who has finished the lessons and owns something, and opens the lobby at that page or popup. On a
// service that was not started for developers he is a beginner. For a guild's screens he also founds one.
void ViewLobby(PageType page, PopUpState popup);

// The same for the choice of two players before a match, after that many choices; an example stands in for the partner.
void ViewPicking(int choices);
