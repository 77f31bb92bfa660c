/*
 * Opens the popups around the options as a player would and checks what they show, keep or send.
 * Most tests need only the popup itself; those that depend on the service sign in first, and one
 * enters the lobby. The links, the local options and the push device are shared by the whole
 * process, so a test sets them before it opens the popup that reads them.
 */
#include "core/local/local_saving.h"
#include "core/platform/links.h"
#include "core/sdk/push_sdk.h"
#include "core/widgets/ui_parts.h"
#include "engine/objects/world.h"
#include "lobby/frame/popup_storage_chuck.h"
#include "lobby/lobby_player.h"
#include "lobby/options/popup_notice.h"
#include "lobby/start/push_token_manager.h"

#include <fstream>

namespace {

using enum PopUpState;

class Options : public LobbyPlayer
{
protected:
    // Lets go of popups from earlier tests, so that each test builds its own with the settings it
    // has made.
    Options() { PopUpManager::Release_Resource(); }
};

TEST_F(Options, HidesWhatLeadsNowhere)
{
    const Links links = Links::Get();
    for (const bool has : {true, false}) {
        // The popups are opened after this change in both rounds, first with all links and then
        // with none. The copy made above goes back at the end.
        Links::Get() = has ? links : Links();
        Open(Popup_OptionCategory);
        EXPECT_EQ(IsShown(Popup_OptionCategory, "btDiscord"), has);
        Open(Popup_LobbyOption);
        EXPECT_EQ(IsShown(Popup_LobbyOption, "btTerms"), has);
        Open(Popup_Notice);
        EXPECT_EQ(IsShown(Popup_Notice, "videoCard"), has);
        Open(Popup_Account);
        EXPECT_EQ(IsShown(Popup_Account, "btMail"), has);
    }
    Links::Get() = links;
}

// The entries move in when the menu opens. After thirty steps each must rest at zero within its
// own place, also at the second opening, when the popup has been used before.
TEST_F(Options, MenuEntriesComeToRestInTheirPlacesEachTime)
{
    for (int i = 0; i < 2; ++i) {
        Open(Popup_OptionCategory);
        for (int frame = 0; frame < 30; ++frame)
            Loop::Step();
        EXPECT_EQ(In(Popup_OptionCategory, "btQuit").Find("entry")->LocalPosition(), Vec2());
        PopUpManager::HideAll();
    }
    Open(Popup_OptionCategory);
    Tap(Popup_OptionCategory, "btOption");
    EXPECT_TRUE(IsOpen(Popup_LobbyOption));
}

TEST_F(Options, TheLobbyClosesUpWithoutAChat)
{
    EnterLobby([](ServerData&) {});
    // Two steps let the layout settle before the upper edge is measured.
    const auto top = [] {
        Loop::Step();
        Loop::Step();
        return World::SceneRoot().FindBelow("company")->Get<RectTransform>()->WorldBounds().max.y;
    };
    const float withChat = top();
    LocalSaving::GetOption().ChangeChat();
    // Without the chat the part moves up by exactly 108 units.
    EXPECT_EQ(top() - withChat, 108);
}

TEST_F(Options, ALanguageIsConfirmedInItselfAndBeginsAtTheTitle)
{
    for (const SystemLanguage language :
         {SystemLanguage::German, SystemLanguage::English}) { // nobody has written German
        LocalSaving::GetOption().SetLan(language);
        Open(Popup_LobbyOption);
        EXPECT_EQ(In(Popup_LobbyOption, "tLanguage").Get<Label>()->text, "English");
    }
    Tap(Popup_LobbyOption, "language");
    // The third row is Japanese. The question already comes in that language, while the option
    // stays English until he agrees.
    Tap(*In(Popup_CountryText, "rows").Children().at(2));
    EXPECT_EQ(In(Popup_Common, "text").Get<Label>()->text, Lan::Get("Str_LanguageConfirm", SystemLanguage::Japanese));
    EXPECT_EQ(LocalSaving::GetOption().lan, SystemLanguage::English);
    Agree();
    EXPECT_EQ(LocalSaving::GetOption().lan, SystemLanguage::Japanese);
    EXPECT_TRUE(IsAtTitle());
}

TEST_F(Options, NotificationsFollowTheDevice)
{
    auto push = std::make_unique<LocalPush>();
    // Sdk::push takes over ownership below, so this reference is good only until another device
    // replaces it in the last line.
    LocalPush& device = *push;
    device.hasSettings = true;
    Sdk::push = std::move(push);
    Open(Popup_LobbyOption);
    const auto isOn = [] { return In(Popup_LobbyOption, "push").Get<OnOff>()->IsOn(); };
    EXPECT_TRUE(isOn());
    Tap(Popup_LobbyOption, "push");
    Agree();
    // Agreeing leads to the device's settings and changes nothing by itself; the switch shows what
    // the device allows.
    EXPECT_TRUE(isOn());
    device.isAllowed = false;
    // Pausing and going on is what happens when he returns from the settings, and the switch then
    // asks the device again.
    Loop::SetPaused(true);
    Loop::SetPaused(false);
    EXPECT_FALSE(isOn());
    Sdk::push = std::make_unique<LocalPush>();
}

TEST_F(Options, TheBackendLearnsWhereTheDeviceIsReached)
{
    SignIn();
    PushTokenManager::GetPushToken();
    const auto count = [this] {
        return std::get<0>(*Database(folder / "service.db").First<int>("SELECT count(*) FROM device"));
    };
    // The token reaches the service some time after the call, so the row is waited for.
    WaitFor([&] { return count() == 1; });
}

TEST_F(Options, TheNoticeIsSeenOnceAndShownPlainlyWhenItHasOtherParts)
{
    // The update counts as seen as soon as the popup opens, without any further touch.
    EXPECT_FALSE(::Popup_Notice::HasSeenCurrentUpdate());
    Open(Popup_Notice);
    EXPECT_TRUE(::Popup_Notice::HasSeenCurrentUpdate());
    EXPECT_TRUE(IsShown(Popup_Notice, "sectionBody"));
    EXPECT_FALSE(IsShown(Popup_Notice, "text"));
}

TEST_F(Options, TheMakersWordsStandAboveTheNews)
{
    std::ofstream(folder / "service.json") << R"({"notices": [{"Contents": [
        {"Language": "Korean", "Content": "안녕"}, {"Language": "en", "Content": "Hello"}]}]})";
    SignIn();
    // Japanese has no entry in the file, so the English text stands in for it.
    for (const auto& [language, text] :
         {std::pair(SystemLanguage::Korean, "안녕"), {SystemLanguage::Japanese, "Hello"}}) {
        LocalSaving::GetOption().lan = language;
        Open(Popup_Notice);
        WaitFor([text] { return In(Popup_Notice, "tNews").Get<Label>()->text == text; });
        EXPECT_TRUE(IsShown(Popup_Notice, "tNews"));
        PopUpManager::HideAll();
    }
}

TEST_F(Options, ThePickerGoesRoundItsGrades)
{
    auto& picker = *PopUpManager::ShowPopUp<::Popup_StorageChuck>();
    // No grade is -1, so a callback that wasn't called would be noticed.
    int shown = -1, confirmed = -1;
    const auto open = [&](int max, int first) {
        picker.SetUi(
            "", max, [&](int grade) { shown = grade; }, [&](int grade) { confirmed = grade; }, first);
        for (int i = 0; i < 20; ++i)
            Loop::Step();
    };
    // The grades run from 0 to the given maximum: after 6 comes 0, and back from 0 is 6.
    open(6, 6);
    Tap(Popup_StorageChuck, "btNext");
    EXPECT_EQ(shown, 0);
    Tap(Popup_StorageChuck, "btPrev");
    EXPECT_EQ(shown, 6);
    // A first grade of -1 means no choice yet, and the picker begins at the highest, here 5.
    open(5, -1);
    EXPECT_EQ(shown, 5);
    Tap(Popup_StorageChuck, "btConfirm");
    EXPECT_EQ(confirmed, 5);
}

} // namespace
