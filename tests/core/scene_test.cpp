/*
 * Tests changes between scenes: what a change resets, how the lobby waits for the remote
 * configuration, and how the back key is shared between popups and the scene. The fixture stands
 * in empty templates for the real scenes and a source for the configuration that replies with a
 * chosen status after a chosen number of frames. A change takes effect as frames are stepped, so
 * the tests step the loop before they look at the current scene. The last test covers labels that
 * fill themselves with translated text.
 */
#include "core/config/remote_config.h"
#include "core/core.h"
#include "core/events/event_manager.h"
#include "core/player_files.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/scenes/scene_manager.h"
#include "core/scenes/scene_parent.h"
#include "engine/assets/asset_root.h"
#include "engine/engine.h"
#include "engine/input/input.h"
#include "engine/objects/world.h"
#include "engine/templates/template.h"
#include "engine/text/label.h"
#include "engine/time/loop.h"
#include "paths.h"
#include "rules/text/lan.h"

#include <gtest/gtest.h>

namespace {

class Scenes : public testing::Test
{
protected:
    std::string raised;

    PlayerFiles files;

    Scenes()
    {
        SetAssetRoot(GAME_ASSETS);
        StartCore();
        RegisterEngineTypes();
        // Empty scenes under their real names, so that a change loads nothing more than an object.
        for (const eSceneType scene : {eSceneType::Title, eSceneType::Lobby, eSceneType::InGame})
            Templates::Define(SceneManager::GetSceneName(scene), "<Object/>");
        EventManager::Add_Event(UEventType::SceneChanged, this, &Scenes::OnChanged);
    }
    ~Scenes() override
    {
        EventManager::Initialize();
        Loop::Reset();
    }
    void OnChanged(eSceneType scene) { raised += SceneManager::GetSceneName(scene) + " "; }
    static void Configuration(int status, int frames)
    {
        // The numbers are passed on as arguments, which the coroutine keeps in its own frame. They
        // are therefore still there when it resumes some frames later.
        RemoteConfig::SetSource([status, frames]() { return Reply(status, frames); });
    }
    static Task<RemoteConfig::Reply> Reply(int status, int frames)
    {
        co_await NextFrame(frames);
        RemoteConfig::Reply reply;
        reply.status = status;
        reply.text = "{}";
        co_return reply;
    }
    static void Frames(int count)
    {
        for (int i = 0; i < count; ++i)
            Loop::Step();
    }
};

TEST_F(Scenes, AChangeClearsWhatMustNotLeak)
{
    Time::SetSpeed(2);
    // Asks for another scene while the change to InGame is under way. The first request must win,
    // and the listener is stopped so that it doesn't interfere with the next change.
    Subscription popup = SceneManager::Leaving.Add([] { SceneManager::ChangeScene_Sync(eSceneType::Title); });
    SceneManager::ChangeScene_Sync(eSceneType::InGame);
    popup.Stop();
    // The speed is back to 1 at once, before a frame has passed.
    EXPECT_EQ(Time::Scale(), 1);
    Frames(1);
    EXPECT_EQ(Scene::Current(), "10.MainGame");
    EXPECT_EQ(SceneManager::Current(), eSceneType::InGame);
    SceneManager::ChangeScene_Sync(eSceneType::Title);
    EXPECT_EQ(raised, "10.MainGame "); // a change ends all subscriptions, so the second one isn't heard
}

TEST_F(Scenes, TheLobbyWaitsForItsConfiguration)
{
    SceneManager::ChangeScene_Sync(eSceneType::Title);
    Frames(1);
    // The configuration fails after one frame, so the title stays and a dialog tells of the error.
    // The back key can't close that dialog.
    Configuration(503, 1);
    SceneManager::ChangeScene_Sync(eSceneType::Lobby);
    Frames(3);
    EXPECT_EQ(Scene::Current(), "01.Title");
    auto* dialog = dynamic_cast<Popup_Common*>(PopUpManager::GetFrontPopup());
    ASSERT_TRUE(dialog);
    EXPECT_NE(dialog->object->FindBelow("text")->Get<Label>()->text.find("Error: RemoteConfig 503\nUID: unknown"),
              std::string::npos);
    EXPECT_FALSE(dialog->Is_CloseByEsc());

    dialog->OnClick_No();
    Frames(1);
    EXPECT_EQ(SceneManager::Current(), eSceneType::Title);
    // The source still fails, so the same dialog asks again; its pointer stays usable because
    // there is one object for each kind of popup.
    SceneManager::ChangeScene_Sync(eSceneType::Lobby);
    Frames(3);

    Configuration(200, 3);
    // Yes tries again, now with a source that succeeds after 3 frames: after one frame the title
    // is still there, after five the lobby has come.
    dialog->OnClick_Yes();
    Frames(1);
    EXPECT_EQ(Scene::Current(), "01.Title");
    Frames(4);
    EXPECT_EQ(Scene::Current(), "03.Lobby");

    SceneManager::ChangeScene_Sync(eSceneType::Lobby);
    SceneManager::ChangeScene_Sync(eSceneType::Title); // signed out meanwhile
    // Longer than the 3 frames of a reply, so a lobby that came late would be seen here.
    Frames(6);
    EXPECT_EQ(Scene::Current(), "01.Title");
}

class Root : public SceneParent
{
public:
    // Counts the key presses that no popup has used up.
    int asked = 0;
    void EscPopup() override { ++asked; }
};

TEST_F(Scenes, TheBackKeyClosesPopupsFirst)
{
    auto& root = NewObject("root").Add<Root>();
    const auto press = [] {
        Input::Send({.kind = InputEvent::Kind::KeyDown, .key = Key::Escape});
        Input::Send({.kind = InputEvent::Kind::KeyUp, .key = Key::Escape});
        // Lets each press take effect before the next is sent.
        Frames(2);
    };
    PopUpManager::ShowPopUp(PopUpState::Popup_Common);
    press();
    EXPECT_FALSE(PopUpManager::IsAnyPopupShowing());
    EXPECT_EQ(root.asked, 0);
    press();
    EXPECT_EQ(root.asked, 1);
}

TEST(UiLanTest, FillsTheLabelByKeyOrName)
{
    SetAssetRoot(GAME_ASSETS);
    // Comes before StartCore, so that the core starts with an empty store. This test has no
    // fixture, hence also the reset of the loop at its end.
    const PlayerFiles files;
    StartCore();
    RegisterEngineTypes();
    // Without a key the object's name serves as one, as with Str_Yes; the second object's name is
    // no key, so it gives Str_No itself.
    const Object* texts =
        Templates::Define("Texts", "<Object><Object name='Str_Yes'><Label/><UiLan/></Object>"
                                   "<Object name='no'><Label/><UiLan key='Str_No'/></Object></Object>");
    const Ref<Object> shown = Instantiate(*texts);
    EXPECT_EQ(shown->Find("Str_Yes")->Get<Label>()->text, Lan::Get("Str_Yes"));
    EXPECT_EQ(shown->Find("no")->Get<Label>()->text, Lan::Get("Str_No"));
    EXPECT_TRUE(Templates::Check("Texts").empty());
    // Neither a key nor a name that is one: the check reports exactly this one problem.
    Templates::Define("Wrong", "<Object name='no such key'><Label/><UiLan/></Object>");
    EXPECT_EQ(Templates::Check("Wrong").size(), 1u);
    Loop::Reset();
}

} // namespace
