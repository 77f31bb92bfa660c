// The dialogs that the whole game shares. Each showing begins plain: both buttons, "yes" and "no", no actions. It takes
// the place of the one before, unless that must be answered: then it waits, filled by its caller, for the answer.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_button.h"
#include "engine/templates/named_enum.h"
#include "engine/text/label.h"
#include "engine/time/task.h"
#include "engine/widgets/scroll_view.h"

#include <deque>

// A message with two buttons. Closed in any other way, as by the back key, it runs neither action.
class Popup_Common : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_Common>& type);

    static void Ask(std::string question, std::function<void()> yes);
    static Popup_Common* Tell(std::string message); // with one button

    // Codes for the support, in small print: the longest fits on one line.
    static std::string SmallPrint(const std::string& codes) { return "<size=75%>" + codes + "</size>"; }

    Popup_Common* SetText(std::string message);
    Popup_Common* SetButtonText(const std::string& yes, const std::string& no);
    Popup_Common* SetCallBack_Common(std::function<void()> onClickYes, std::function<void()> onClickNo = {});
    Popup_Common* SetBtn(bool yes, bool no);
    Task<bool> Answer();        // waits for it, in place of actions: true for yes
    Popup_Common* MustAnswer(); // this showing cannot be left by the back key, as when the game can't go on without

    int Showing() const { return showing; } // another number when somebody else has taken it over

    void ShowUI() override;
    UIPopUp* AddCallBack(std::function<void()> action) override;
    void OnCreated() override;
    void OnHidden() override;
    void ShowExample() override;

    void OnClick_Yes() { Answer(onClickYes); }
    virtual void OnClick_No() { Answer(onClickNo); }

private:
    using Steps = std::vector<std::function<void()>>;

    bool Later(std::function<void()> step);
    void ShowNext();
    void Answer(std::function<void()>& action);

    std::deque<Steps> waiting; // how each later showing is filled
    bool fillsWaiting = false; // the showing that began last has to wait
    int showing = 0;

    std::function<void()> onClickYes, onClickNo;
    Ref<Label> text;
    Ref<UiButton> btYes, btNo;
};

NAMED_ENUM(NeverShown, BingoExchange, VehicleEnhance);

// The same with a check mark "do not show again", which is remembered.
class Popup_Common_NeverShown : public Popup_Common
{
public:
    static void Describe(TypeBuilder<Popup_Common_NeverShown>& type);

    static std::string GetKey(NeverShown shown); // 1 in the preferences when it is not to be shown
    void Set(NeverShown shown) { remembered = shown; }

    void OnShown() override;
    void OnClick_Check();
    void OnClick_No() override;

private:
    void Store() const;

    Ref<Object> oCheck;
    std::optional<NeverShown> remembered;
};

// A sheet of information, one row a line.
class Popup_Info : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_Info>& type);

    // Numbers are coloured, unless told otherwise.
    void SetUi(std::string title, std::string subTitle, const std::vector<std::string>& l_explain,
               bool noColor = false);

    // Shows lines under a title: its key, then the texts themselves or their keys.
    static void Tell(std::string_view title, const std::vector<std::string>& lines);
    static void Explain(std::string_view title, const std::vector<const char*>& lines);

    void OnCreated() override { listElements = {tExplain}; }
    void ShowExample() override;

private:
    Ref<RectTransform> panel, content;
    Ref<ScrollView> list;
    Ref<Label> tTitle, tSubTitle, tExplain;
    std::vector<Ref<Label>> listElements;
};
