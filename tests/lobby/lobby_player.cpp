#include "lobby/lobby_player.h"

namespace {

void Frames(int count)
{
    for (int i = 0; i < count; ++i)
        Loop::Step();
}

} // namespace

LobbyPlayer::~LobbyPlayer()
{
    service.reset();
    CloudManager::ClearSession();
    Orvane::User.reset();
    Orvane::Account.reset();
    Loop::Reset();
    std::filesystem::remove_all(folder);
}

void LobbyPlayer::WaitFor(const std::function<bool()>& condition)
{
    // By the clock on the wall, since the service needs its time while the game's runs ahead; and by the game's own, of
    // which a busy machine gets little done in that time.
    constexpr int kFrames = 10'000;
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    for (int frame = 0; !condition() && (frame < kFrames || std::chrono::steady_clock::now() < end); ++frame) {
        Loop::Step();
        std::this_thread::sleep_for(std::chrono::microseconds(300));
    }
    EXPECT_TRUE(condition());
}

void LobbyPlayer::WaitForAnswer()
{
    Loop::Step();
    WaitFor([] { return !PopUpManager::IsPopupShowing(PopUpState::Popup_Network); });
}

void LobbyPlayer::SignIn(std::string_view button)
{
    if (Scene::Current() != SceneManager::GetSceneName(eSceneType::Title))
        SceneManager::ChangeScene_Sync(eSceneType::Title);
    const auto isShown = [](std::string_view name) {
        const Object* object = World::SceneRoot().FindBelow(name);
        return object && object->ActiveInHierarchy();
    };
    WaitFor([&] { return isShown(button) || isShown("oStart"); });
    if (isShown(button)) {
        Tap(*World::SceneRoot().FindBelow(button));
        if (button == "btGuest")
            Agree();
    }
    WaitFor([&] { return isShown("oStart"); });
    WaitFor([] { return ServerData::Current().updateCount > 1; }); // the first sign-in is counted in the background
    SceneManager::PrepareExternalSceneTransition(eSceneType::None);
    Templates::Define("Nowhere", "<Object/>");
    Scene::Load("Nowhere");
    Loop::Step();
}

Object& LobbyPlayer::Open(PopUpState popup)
{
    Object& shown = *PopUpManager::ShowPopUp(popup)->object;
    Frames(20);
    return shown;
}

void LobbyPlayer::CloseReward()
{
    constexpr PopUpState kReward = PopUpState::Popup_AcquiredItem;
    WaitFor([] { return IsOpen(kReward); });
    for (int tap = 0; tap < 10 && IsOpen(kReward); ++tap) {
        Player::Click({540, 200});
        for (int frame = 0; frame < 60 && IsOpen(kReward); ++frame)
            Loop::Step();
    }
}

Object& LobbyPlayer::In(PopUpState popup, std::string_view name)
{
    WaitFor([popup] { return PopUpManager::GetPopup(popup) != nullptr; });
    Object* found = PopUpManager::GetPopup(popup)->object->FindBelow(name);
    if (!found)
        throw std::runtime_error("no object " + std::string(name));
    return *found;
}

void LobbyPlayer::Tap(const Object& object)
{
    Frames(25); // a quicker tap would be taken for the second of a double tap
    if (const Button* button = object.Get<Button>())
        WaitFor([button] { return button->interactable; }); // not while an answer is awaited
    Player::Click(object.Get<RectTransform>()->WorldBounds().Center());
    Frames(20); // until what it opened stands still
}

void LobbyPlayer::Agree()
{
    Frames(20);
    Tap(PopUpState::Popup_Common, "btYes");
}

void LobbyPlayer::Change(const std::function<void(ServerData&)>& edit)
{
    edit(ServerData::Current());
    Database(folder / "service.db")
        .Do("UPDATE save SET data = ? WHERE user = ?", Json::Write(ServerData::Current()), Orvane::Account->UserId);
}

void LobbyPlayer::EnterLobby(const std::function<void(ServerData&)>& edit, std::string_view button)
{
    SignIn(button);
    Change([&](ServerData& save) {
        save.QuestData.p = 30;
        edit(save);
        for (const int lesson : MapHelper::GetTutorialMapIds()) {
            MapData::Map& won = save.MapData.l_maps.emplace_back();
            won.id = lesson;
            won.w = 1;
        }
    });
    SceneManager::ChangeScene_Sync(eSceneType::Lobby);
    WaitFor([] { return PageManager::instance && PageManager::Current() != PageType::Max; });
    WaitFor(Popup_Notice::HasSeenCurrentUpdate); // greets him last, after the service was asked for other news
    for (int i = 0; i < 60; ++i)
        Loop::Step();
    PopUpManager::HideAll();
}
