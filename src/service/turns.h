// Whose request is answered next. Each player's wait for one another, and the players take turns: who sends hundreds at
// once holds up nobody but himself. Strangers are one player.
#pragma once

#include "engine/http/http_server.h"

namespace Turns {

Task<> Wait(const HttpRequest& request);

}
