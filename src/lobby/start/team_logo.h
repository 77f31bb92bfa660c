// TeamLogo: the first scene. The title follows when both the picture and the start of the services are over.
#pragma once

#include "core/scenes/scene_parent.h"
#include "engine/templates/type.h"
#include "engine/time/task.h"

class TeamLogo final : public SceneParent
{
public:
    static constexpr const char* kScene = "00.Logo";

    static void Describe(TypeBuilder<TeamLogo>& type);

    void OnCreated() override;
    void OnFirstFrame() override;
    void EndAnimation(); // called by the picture

private:
    Task<> InitializeFirebase();
    void Continue();

    bool firebaseInitialized = false;
    bool animationEnded = false;
};
