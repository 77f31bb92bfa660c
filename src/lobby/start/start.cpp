/*
 * Registers the types of the start scenes when the program starts.
 */
#include "engine/templates/type.h"
#include "lobby/start/loading_scene.h"
#include "lobby/start/team_logo.h"
#include "lobby/start/title.h"

const AtStart start{[] { Types::Add<LoadingScene, TeamLogo, Title>(); }};
