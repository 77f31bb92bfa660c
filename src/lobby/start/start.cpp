#include "engine/templates/type.h"
#include "lobby/lobby_types.h"
#include "lobby/start/loading_scene.h"
#include "lobby/start/team_logo.h"
#include "lobby/start/title.h"

void RegisterStart()
{
    Types::Add<LoadingScene>("LoadingScene");
    Types::Add<TeamLogo>("TeamLogo");
    Types::Add<Title>("Title");
}
