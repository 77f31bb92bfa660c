// Title: signs the player in, step by step, and leads him on: a new one into his first battle, others into the lobby.
// Each step that fails asks whether to try again, and nothing is skipped.
#pragma once

#include "core/account/account.h"
#include "core/scenes/scene_parent.h"
#include "engine/text/label.h"
#include "engine/time/async.h"
#include "engine/time/tween.h"
#include "engine/widgets/image.h"
#include "session/backend/backend.h"

class Title final : public SceneParent
{
public:
    static void Describe(TypeBuilder<Title>& type);

    static std::string AppendSupportUid(const std::string& message);

    void OnCreated() override;
    void OnFirstFrame() override;

    void OnClick_Start();
    void OnClick_Guest();
    void OnClick_Google() { Run(Choose(Account::AccountType::Google), Alive); }
    void OnClick_Apple() { Run(Choose(Account::AccountType::Apple), Alive); }

private:
    using Step = Task<bool> (*)();

    Task<> Begin();
    // Repeats the step until it succeeds. An empty text leaves the gauge as it is.
    Task<> Try(Step step, const char* error, const char* text = "", float fill = 0);
    Task<> CheckVersion();
    Task<bool> IsMaintained(); // says so, and the title begins again when the player has read it
    Task<> LogIn();
    Task<> Choose(Account::AccountType provider);
    Task<bool> ShowFailure(Account::AccountType type, Backend::Reply reply); // true: try the same way again
    Task<> LoadNextScene();

    Task<> AskAgain(std::string error);
    void ShowLoading(const std::string& message, float fill);

    Ref<Object> oLoading, oStart, oButtons;
    Ref<Image> guageBar;
    Ref<Label> guageText, tVersion;
    Tween filling;
    Completion<Account::AccountType> choice;
    bool hasStarted = false;
};
