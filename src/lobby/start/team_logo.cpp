/*
 * Starts the services while the logo is shown, then moves on to the title. The start and the
 * animation can end in either order: each sets its flag and calls Continue, and the later one
 * finds both set.
 */
#include "lobby/start/team_logo.h"

#include "core/local/global.h"
#include "core/popups/popup_common.h"
#include "core/scenes/scene_manager.h"
#include "engine/templates/type_builder.h"
#include "rules/text/lan.h"
#include "session/account/start_up.h"

const AtStart teamLogo{[] { Types::Add<TeamLogo>(); }};

void TeamLogo::Describe(TypeBuilder<TeamLogo>& type)
{
    OPERATIONS(type, EndAnimation);
}

void TeamLogo::OnCreated()
{
    Global::Init();
}

void TeamLogo::OnFirstFrame()
{
    Run(InitializeFirebase());
}

// A failed start is repeated after the player has answered the message, as often as needed.
// IfAlive ties the answer to this scene.
Task<> TeamLogo::InitializeFirebase()
{
    firebaseInitialized = co_await Orvane::Firebase();
    if (firebaseInitialized)
        Continue();
    else
        Popup_Common::Tell(Lan::Get("Str_ServiceInitFailed"))->MustAnswer()->SetCallBack_Common(IfAlive(this, [this] {
            Run(InitializeFirebase());
        }));
}

void TeamLogo::EndAnimation()
{
    animationEnded = true;
    Continue();
}

void TeamLogo::Continue()
{
    if (firebaseInitialized && animationEnded)
        SceneManager::ChangeScene_Sync(eSceneType::Title);
}
