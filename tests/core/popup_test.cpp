/*
 * Drives the popups, toasts and dialogs of the running core as a player would: frames are stepped
 * by hand, buttons are clicked at their place on the screen, and the results are read back from
 * the managers. The Popups fixture gives each test an empty store, a stub popup and a log of the
 * open and close events. Gallery builds on it and goes through the dialogs and widgets once per
 * language, checking that the texts fit. The managers are shared by the whole process, so the
 * fixture resets events and loop after each test.
 */
#include "core/badges/ui_ticker.h"
#include "core/core.h"
#include "core/events/event_manager.h"
#include "core/player_files.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/readable.h"
#include "core/scenes/scene_manager.h"
#include "core/scenes/scene_parent.h"
#include "engine/assets/asset_root.h"
#include "engine/device/screen.h"
#include "engine/engine.h"
#include "engine/input/input.h"
#include "engine/player.h"
#include "engine/templates/template.h"
#include "engine/widgets/parts.h"
#include "engine/widgets/text_input.h"
#include "paths.h"
#include "rules/charts/chart_manager.h"
#include "rules/text/lan.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

namespace {

// Closes itself as soon as it opens, or refuses to close.
class Popup_Stubborn : public UIPopUp
{
public:
    // Static, so that a test can set them before the popup exists; the fixture clears both for
    // each test.
    static inline bool isEmpty, isBusy;

    void OnEnabled() override
    {
        // Hides the popup in the middle of its own opening.
        if (isEmpty)
            HideUI();
    }
    void HideUI() override
    {
        // While busy, an ordinary hide does nothing, so only a way around HideUI can close this
        // popup.
        if (!isBusy)
            UIPopUp::HideUI();
    }
    void OnHidden() override { ++cleaned; }

    int cleaned = 0;
};

class Popups : public testing::Test
{
protected:
    std::vector<std::string> events;

    // Runs once per test suite, so Gallery, which inherits it, gets its own run.
    static void SetUpTestSuite()
    {
        SetAssetRoot(GAME_ASSETS);
        RegisterEngineTypes();
        StartCore();
        Types::Add<Popup_Stubborn>();
    }
    Popups()
    {
        // Puts the stub in the place of Popup_Quest, so that tests can open it by that state.
        Templates::Define("Popup_Quest", "<Object rect='stretch'><Popup_Stubborn/></Object>");
        Popup_Stubborn::isEmpty = Popup_Stubborn::isBusy = false;
        // The language is read anew at each call, so Gallery can still change it after this
        // constructor has run.
        Lan::SetLanguageSource([] { return language; });
        language = SystemLanguage::English;
        Listen();
    }
    ~Popups() override
    {
        // Listen has registered a pointer to this fixture, so the events are reset before the
        // fixture goes.
        EventManager::Initialize();
        Loop::Reset();
    }

    void Listen() { EventManager::Add_Event(UEventType::ShowPopup, this, &Popups::OnShowPopup); }
    void OnShowPopup(PopUpState popup, bool isShown)
    {
        // Gives entries such as "Popup_Common opens", in the order in which they happen.
        events.push_back(std::string(EnumName(popup)) + (isShown ? " opens" : " closes"));
    }

    static Popup_Common* ShowDialog() { return PopUpManager::ShowPopUp<Popup_Common>(); }
    static void Frames(int count)
    {
        for (int i = 0; i < count; ++i)
            Loop::Step();
    }
    static void Press(const char* name) // a button of the dialog, as the player does
    {
        Frames(37); // until the dialog has opened, and a player has seen it
        Tap(name);
    }
    // Clicks the middle of the named object in the front popup without waiting, unlike Press. A
    // popup must be open and contain that object.
    static void Tap(const char* name)
    {
        const Object* button = PopUpManager::GetFrontPopup()->object->FindBelow(name);
        Player::Click(button->Get<RectTransform>()->WorldBounds().Center());
    }

    // Static, because the function given to Lan captures nothing and may be called when no fixture
    // exists.
    static inline SystemLanguage language{};
    // As a member it is constructed before the fixture's constructor body, which therefore starts
    // with an empty store.
    PlayerFiles files;
};

using Lines = std::vector<std::string>;

// The lists of a popup come from the tables with which it was made.
TEST_F(Popups, AreMadeAnewForNewerTables)
{
    // Both popups are made with the old tables. New tables replace the hidden one at its next
    // showing, while the open one stays as it is.
    const Ref<UIPopUp> open(ShowDialog()), old(PopUpManager::ShowPopUp(PopUpState::Popup_WantExit));
    old->HideUI();
    ChartManager::SetServerChart(ChartTable("Chart_Relics", {"ParserID"}));
    EXPECT_TRUE(PopUpManager::ShowPopUp(PopUpState::Popup_WantExit));
    EXPECT_FALSE(old);
    EXPECT_TRUE(open);
}

TEST_F(Popups, DarkenWhatIsBehindThemOnce)
{
    // A popup counts as dark when its own background image is more than half opaque.
    const auto isDark = [](PopUpState state) {
        return PopUpManager::GetPopup(state)->object->Get<Image>()->color.a > 0.5f;
    };
    using enum PopUpState;
    PopUpManager::ShowPopUp(Popup_Common);
    PopUpManager::ShowPopUp(Popup_WantExit);
    // The darkness moves to the front popup, so two layers never add up here; it returns to the
    // dialog when the front one closes.
    EXPECT_FALSE(isDark(Popup_Common));
    EXPECT_TRUE(isDark(Popup_WantExit));
    PopUpManager::Network(true); // its faint veil comes and goes
    EXPECT_TRUE(isDark(Popup_WantExit));
    PopUpManager::Network(false);
    PopUpManager::HidePopup(Popup_WantExit);
    EXPECT_TRUE(isDark(Popup_Common));
}

TEST_F(Popups, OneObjectAKindAndTheLastShownIsInFront)
{
    // Asking for a popup doesn't make it: before the first showing there is none.
    EXPECT_FALSE(PopUpManager::GetPopup(PopUpState::Popup_Common));
    UIPopUp* dialog = ShowDialog();
    UIPopUp* info = PopUpManager::ShowPopUp(PopUpState::Popup_Info);
    EXPECT_EQ(PopUpManager::GetFrontPopup(), info);
    // Showing an open popup again gives the same object, brings it to the front and announces an
    // opening once more, without a close in between.
    EXPECT_EQ(ShowDialog(), dialog);
    EXPECT_EQ(PopUpManager::GetFrontPopup(), dialog);
    EXPECT_EQ(PopUpManager::GetActivePopups(), (std::vector{PopUpState::Popup_Common, PopUpState::Popup_Info}));
    EXPECT_EQ(events, (Lines{"Popup_Common opens", "Popup_Info opens", "Popup_Common opens"}));

    // Drops the popups that are still open too; the next showing has to work after that.
    PopUpManager::Release_Resource();
    EXPECT_FALSE(PopUpManager::IsAnyPopupShowing());
    EXPECT_TRUE(ShowDialog());
}

TEST_F(Popups, OpensInRealTimeAlsoWhileTheBattleStands)
{
    // Time stands still as long as this object lives. The panel still grows from under 0.1 to its
    // full size within 14 frames, so its animation doesn't depend on game time.
    const Time::Request stop = Time::Stop();
    const Object& panel = *ShowDialog()->object->Find("panel");
    EXPECT_LT(panel.Scale().x, 0.1f);
    Frames(14);
    EXPECT_EQ(panel.Scale().x, 1);
}

TEST_F(Popups, ActionsOfTheHideRunOnceAndMayShowItAgain)
{
    Lines calls;
    UIPopUp* dialog = ShowDialog();
    // The second action shows the dialog again while its hide is still running, and adds an action
    // to the new showing. That one must wait for the next hide, so the first hide leaves only
    // "first" in calls.
    dialog->AddCallBack([&] { calls.emplace_back("first"); })->AddCallBack([&] {
        ShowDialog()->SetText("again")->AddCallBack([&] { calls.emplace_back("later"); });
    });
    events.clear();
    dialog->HideUI();
    EXPECT_TRUE(dialog->IsActive());
    EXPECT_EQ(calls, Lines{"first"});
    // The close is announced before the actions run, since the opening they cause comes after it.
    EXPECT_EQ(events, (Lines{"Popup_Common closes", "Popup_Common opens"}));
    dialog->HideUI();
    // The dialog is hidden already, so this second hide must not run "later" again.
    dialog->HideUI();
    EXPECT_EQ(calls, (Lines{"first", "later"}));
}

TEST_F(Popups, OneThatHasNothingToShowStaysHidden)
{
    Popup_Stubborn::isEmpty = true;
    PopUpManager::ShowPopUp(PopUpState::Popup_Quest);
    EXPECT_FALSE(PopUpManager::IsAnyPopupShowing());
    // The popup hid itself in OnEnabled, so a close is heard but no opening.
    EXPECT_EQ(events, Lines{"Popup_Quest closes"});
}

TEST_F(Popups, AChangeOfScenesClosesEvenThoseThatRefuse)
{
    Templates::Define("01.Title", "<Object/>");
    auto* popup = static_cast<Popup_Stubborn*>(PopUpManager::ShowPopUp(PopUpState::Popup_Quest));
    ToastManager::SetText("Hello");
    Popup_Stubborn::isBusy = true;
    PopUpManager::HidePopup(PopUpState::Popup_Quest);
    EXPECT_TRUE(popup->IsActive());
    // Two rounds, because a popup opened again after a forced close has to be closed and cleaned
    // up again: cleaned goes to 1, then to 2. The popup stays busy throughout.
    for (int change = 1; change <= 2; ++change) {
        SceneManager::ChangeScene_Sync(eSceneType::Title);
        Frames(1);
        EXPECT_FALSE(popup->IsActive());
        EXPECT_EQ(popup->cleaned, change);
        EXPECT_TRUE(ToastManager::instance().object->AllBelow<Label>(true).empty());
        PopUpManager::ShowPopUp(PopUpState::Popup_Quest);
        ToastManager::SetText("Hello");
    }
}

TEST_F(Popups, TheBackKeyClosesTheFrontOneOrSaysThatItStays)
{
    // The result says whether the key was used up: false with nothing open, but true further down
    // even when the dialog refuses to close.
    EXPECT_FALSE(PopUpManager::ClosePopUp());
    int answers = 0;
    // One action for each button. The back key runs neither of them, and the next showing has
    // forgotten both, so answers stays at 0.
    ShowDialog()->SetCallBack_Common([&] { ++answers; }, [&] { ++answers; });
    PopUpManager::ShowPopUp(PopUpState::Popup_Info);
    EXPECT_TRUE(PopUpManager::ClosePopUp());
    EXPECT_EQ(PopUpManager::GetActivePopups(), std::vector{PopUpState::Popup_Common});
    EXPECT_TRUE(PopUpManager::ClosePopUp());
    EXPECT_FALSE(PopUpManager::IsAnyPopupShowing());
    ShowDialog();
    Press("btYes"); // nothing is left of the last showing
    EXPECT_EQ(answers, 0);

    // Now the key leaves the dialog open and a toast gives the reason; only a button closes it.
    ShowDialog()->MustAnswer();
    EXPECT_TRUE(PopUpManager::ClosePopUp());
    EXPECT_TRUE(PopUpManager::IsPopupShowing(PopUpState::Popup_Common));
    EXPECT_EQ(ToastManager::instance().object->GetBelow<Label>()->text, Lan::Get("Str_CannotClose"));
    Press("btYes");
    EXPECT_FALSE(PopUpManager::IsAnyPopupShowing());
}

// A retry that fails at once asks again, in the dialog whose button is being pressed.
TEST_F(Popups, ADialogsAnswerMayFillItAnew)
{
    int tries = 0;
    // Captured by reference, so that the function can hand itself to the dialog again. The direct
    // call makes tries 1 and the press makes it 2, and both times the dialog is filled anew.
    std::function<void()> retry = [&] {
        if (++tries < 3)
            ShowDialog()->SetText("Try " + std::to_string(tries))->SetBtn(true, false)->SetCallBack_Common(retry);
    };
    retry();
    Press("btYes");
    EXPECT_EQ(ShowDialog()->object->FindBelow("btNo")->ActiveSelf(), true); // a new showing begins plain
    retry = {};
    // The first answer replaces the actions of the dialog that is just being answered. Its new Yes
    // would set tries to 10 and its new No to 20.
    ShowDialog()->SetCallBack_Common(
        [&] { ShowDialog()->SetCallBack_Common([&] { tries = 10; }, [&] { tries = 20; }); });
    Press("btYes");
    // Six frames are too few for the refilled dialog to accept a tap, so this one must have no
    // effect; tries is still 2.
    Frames(6);
    Tap("btYes");
    ASSERT_LT(tries, 10) << "answered by the second tap on the button that asked";
    Press("btNo");
    EXPECT_EQ(tries, 20);
}

TEST_F(Popups, WhatMustBeAnsweredKeepsItsPlaceAndLaterDialogsWait)
{
    Lines answers;
    const auto ask = [&](const std::string& text) {
        // The text is copied into the action, which runs long after ask has returned; answers is a
        // local of the test and can be referred to.
        return ShowDialog()->SetText(text)->SetCallBack_Common([&answers, text] { answers.push_back(text); });
    };
    const auto text = [] { return PopUpManager::GetFrontPopup()->object->FindBelow("text")->Get<Label>()->text; };
    // This one must be answered, so the two later dialogs queue up behind it instead of replacing
    // its text, and Popup_Info doesn't get in front of it either.
    ask("Retry")->SetBtn(true, false)->MustAnswer();
    ask("Later")->AddCallBack([&] { answers.emplace_back("closed"); });
    PopUpManager::ShowPopUp(PopUpState::Popup_Info);
    ask("Last")->MustAnswer();
    EXPECT_EQ(text(), "Retry");
    Press("btYes");
    EXPECT_EQ(answers, Lines{"Retry"});
    // The next waiting dialog appears one frame after the answer.
    Frames(1);
    EXPECT_EQ(text(), "Later");
    Press("btYes");
    // The action of the hide runs before that of the button, hence "closed" before "Later".
    EXPECT_EQ(answers, (Lines{"Retry", "closed", "Later"}));
    Frames(1);
    EXPECT_EQ(text(), "Last");
    EXPECT_TRUE(PopUpManager::ClosePopUp());
    EXPECT_EQ(text(), "Last");

    // Waits behind "Last", which is still open. The change of scenes must drop both, or the
    // waiting one would appear in the frames that follow.
    ask("Of this scene");
    PopUpManager::GetPopup(PopUpState::Popup_Common)->AddCallBack([] {});
    Templates::Define("01.Title", "<Object/>");
    SceneManager::ChangeScene_Sync(eSceneType::Title);
    Frames(2);
    EXPECT_FALSE(PopUpManager::IsAnyPopupShowing());
}

TEST_F(Popups, TheScreenIsCoveredUntilTheLastWaitHasEnded)
{
    const auto isCovered = [] { return PopUpManager::IsPopupShowing(PopUpState::Popup_Network); };
    // Waits are counted: two starts need two ends. The count goes 1, 2, 1 and the screen stays
    // covered, then 0; the extra end leaves it at 0.
    PopUpManager::Network(true);
    PopUpManager::Network(true);
    PopUpManager::Network(false);
    EXPECT_TRUE(isCovered());
    PopUpManager::Network(false);
    PopUpManager::Network(false); // one too many doesn't end the next one early
    EXPECT_FALSE(isCovered());

    Templates::Define("01.Title", "<Object/>");
    auto old = std::make_unique<NetworkWait>();
    SceneManager::ChangeScene_Sync(eSceneType::Title);
    EXPECT_FALSE(isCovered());
    const NetworkWait wait;
    // This wait began before the change of scenes, which has already ended its cover. It ends
    // after the new wait has begun and must not take that one's cover away, so the order of these
    // two lines matters.
    old.reset();
    EXPECT_TRUE(isCovered());
}

TEST_F(Popups, TheDialogRemembersNotToBeShown)
{
    const std::string key = Popup_Common_NeverShown::GetKey(NeverShown::BingoExchange);
    EXPECT_EQ(key, "NeverShown_BingoExchange");
    auto* dialog = PopUpManager::ShowPopUp<Popup_Common_NeverShown>();
    dialog->Set(NeverShown::BingoExchange);
    Press("never");
    EXPECT_EQ(Preferences::GetInt(key), 1);
    // The second press removes the key altogether, rather than storing 0.
    Press("never");
    EXPECT_FALSE(Preferences::Has(key));
}

TEST_F(Popups, InfoRowsAreUsedAgain)
{
    auto* info = PopUpManager::ShowPopUp<Popup_Info>();
    const auto shown = [&] {
        Lines lines;
        for (const Label* row : info->object->FindBelow("content")->AllBelow<Label>(true))
            lines.push_back(row->text);
        return lines;
    };
    info->SetUi("Title", "", {"up to 5 in 20 s", "b", "c"});
    // Each number in a row gets its own colour tag, here 5 and 20.
    EXPECT_EQ(shown(), (Lines{"up to <color=#FF7F50>5</color> in <color=#FF7F50>20</color> s", "b", "c"}));
    // With true as the last argument the number stays plain. One row after three also shows that
    // the other two are gone.
    info->SetUi("Title", "", {"5"}, true);
    EXPECT_EQ(shown(), Lines{"5"});
}

TEST_F(Popups, AToastStartsAnewAndFades)
{
    ToastManager::SetText("one");
    // The same toast object serves both texts, so the references stay good after the second
    // SetText.
    const Object& toast = *ToastManager::instance().object->Children()[0];
    const Group& group = *toast.Get<Group>();
    const Time::Request stop = Time::Stop();
    Frames(60);
    EXPECT_EQ(toast.Scale().x, 1);
    ToastManager::SetText("two");
    // A new text starts the animation over from nothing, although the toast was fully open.
    EXPECT_EQ(toast.Scale().x, 0);
    Frames(12 + 90 + 30); // in, held, half faded
    EXPECT_NEAR(group.alpha, 0.5f, 0.05f);
    // That makes 161 frames, still just visible; five more make 166 and it is gone. The fade thus
    // takes about 60 frames after 12 to open and 90 held.
    Frames(29);
    EXPECT_TRUE(toast.ActiveSelf());
    Frames(5);
    EXPECT_FALSE(toast.ActiveSelf());
}

// ---- What a player sees. With GALLERY=folder, each step is saved as a picture.

class Gallery : public Popups, public testing::WithParamInterface<SystemLanguage>
{
protected:
    Gallery()
    {
        // The base constructor has set English by now, so this has to come after it.
        language = GetParam();
        // Gives the Escape key someone to answer it when no popup is open.
        NewObject("scene").Add<SceneParent>();
        if (std::getenv("GALLERY"))
            Screen::Open(1080, 1920, false);
    }
    ~Gallery() override { Screen::Close(); }

    void Look(const std::string& name)
    {
        // More than the 14 frames in which a dialog's panel reaches its full size.
        Frames(20); // it has opened
        ExpectReadable(name, language);
    }
};

TEST_P(Gallery, EveryDialogIsReadableAndAnswers)
{
    Player::Strike(Key::Escape); // nothing is open: the way out of the game
    Look("Confirm");
    Press("btNo");

    ShowDialog()
        ->SetText(Lan::Get("Str_TooManyRequests"))
        ->SetBtn(true, false)
        ->SetButtonText(Lan::Get("Str_Retry"), "")
        ->MustAnswer();
    // The dialog refuses to close, so the picture shows it together with the toast that says so.
    Player::Strike(Key::Escape);
    Look("Notice");
    Press("btYes");

    PopUpManager::ShowPopUp<Popup_Common_NeverShown>()->SetText(Lan::Get("Str_LanguageConfirm"));
    Press("never");
    Look("NeverShown");
    Player::Strike(Key::Escape);

    PopUpManager::ShowPopUp<Popup_Info>()->SetUi(
        Lan::Get("Str_NoticeFeatures"), Lan::Get("Str_NoticeFeatureSummary"),
        {Lan::Get("Reward_Explain_ItemCubeSelect"), Lan::Get("Str_NoticeContent"), Lan::Get("Str_NoticeStages")});
    Look("Info");
    PopUpManager::Network(true);
    Look("Network");
    // Press looks in the front popup, so the network cover has to go before btClose can be found.
    PopUpManager::Network(false);
    Press("btClose");
    EXPECT_FALSE(PopUpManager::IsAnyPopupShowing());
}

TEST_P(Gallery, EveryBuildingBlockWorks)
{
    std::ostringstream kit;
    kit << std::ifstream(std::string(TEST_DATA) + "/Kit.xml").rdbuf();
    // Replaces the fixture's stub, so that Popup_Quest opens the kit of widgets instead.
    Templates::Define("Popup_Quest", kit.str());
    for (const Problem& problem : Templates::Check("Popup_Quest"))
        ADD_FAILURE() << problem.file << ":" << problem.line << ": " << problem.text;
    // Switched on before the popup is shown, so that its badge is lit from the start, and off
    // again at the end so that the next language begins without it.
    UiTicker::SetTicker(TickerType::Post, true);
    Object& window = *PopUpManager::ShowPopUp(PopUpState::Popup_Quest)->object;
    Look("Kit");
    EXPECT_TRUE(window.FindBelow("badge")->Child(0)->ActiveSelf());

    Press("switch");
    EXPECT_TRUE(window.FindBelow("switch")->Get<Toggle>()->IsOn());
    const Rect slider = window.FindBelow("slider")->Get<RectTransform>()->WorldBounds();
    // The drag ends 50 units beyond the right edge, and the value has to stop at 1.
    Player::Drag(slider.Center(), {slider.max.x + 50, slider.Center().y});
    EXPECT_EQ(window.FindBelow("slider")->Get<Slider>()->Value(), 1);
    Player::Click(window.FindBelow("field")->Get<RectTransform>()->WorldBounds().min + Vec2{8, 8}); // on its edge
    Player::Type("용사 Leo");
    Look("KitUsed");
    EXPECT_EQ(window.FindBelow("input")->Get<TextInput>()->Text(), "용사 Leo");
    UiTicker::SetTicker(TickerType::Post, false);
}

// Names each run after its language instead of a number.
INSTANTIATE_TEST_SUITE_P(Languages, Gallery, testing::Values(SystemLanguage::Korean, SystemLanguage::English),
                         [](const auto& language) { return std::string(SystemLanguageName(language.param)); });

} // namespace
