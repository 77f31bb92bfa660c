/*
 * Shows a question, a notice or a sheet of lines on objects that are reused from showing to
 * showing. For Popup_Common, ShowUI decides whether a showing takes the dialog at once or waits
 * behind one that must be answered. The setters chained after it ask Later: for a waiting showing
 * they are kept as steps, otherwise they act now. When the dialog closes, OnHidden posts ShowNext,
 * which opens the oldest waiting showing and replays its steps. So ShowUI has to come before the
 * setters.
 */
#include "core/popups/popup_common.h"

#include "core/popups/popup_manager.h"
#include "core/scenes/scene_manager.h"
#include "core/widgets/fit_panel.h"
#include "core/widgets/show_rows.h"
#include "engine/input/first_look.h"
#include "engine/storage/preferences.h"
#include "engine/time/async.h"
#include "engine/time/loop.h"
#include "engine/widgets/parts.h"
#include "rules/main_ui_helper.h"
#include "rules/text/lan.h"

const AtStart popupCommon{[] { Types::Add<Popup_Common, Popup_Common_NeverShown, Popup_Info>(); }};

// ---- Popup_Common

void Popup_Common::Describe(TypeBuilder<Popup_Common>& type)
{
    FIELDS(type, text, btYes, btNo);
    OPERATIONS(type, OnClick_Yes, OnClick_No);
}

void Popup_Common::Ask(std::string question, std::function<void()> yes)
{
    PopUpManager::ShowPopUp<Popup_Common>()->SetText(std::move(question))->SetCallBack_Common(std::move(yes));
}

Popup_Common* Popup_Common::Tell(std::string message)
{
    return PopUpManager::ShowPopUp<Popup_Common>()->SetText(std::move(message))->SetBtn(true, false);
}

void Popup_Common::OnCreated()
{
    SceneManager::Leaving.Add(this, [this] { waiting.clear(); });
}

void Popup_Common::ShowUI()
{
    // Read before _closeByBackKey is reset below, while it still describes the showing on screen.
    // With others already waiting a new one joins the end, even if the open one could be closed,
    // so the order of asking holds.
    fillsWaiting = IsActive() && (!_closeByBackKey || !waiting.empty());
    if (fillsWaiting) {
        waiting.emplace_back();
        object->SetAsLast(); // what has to be answered first
        return;
    }
    ++showing;
    onClickYes = onClickNo = {};
    _closeByBackKey = true;
    SetText("")->SetBtn(true, true)->SetButtonText(Lan::Get("Str_Yes"), Lan::Get("Str_No"));
    UIPopUp::ShowUI();
}

void Popup_Common::OnHidden()
{
    // Answer has already taken the chosen action out, so clearing here drops just what was not
    // chosen.
    onClickYes = onClickNo = {};
    if (!waiting.empty()) // after the answer's action, which may ask anew
        Post(IfAlive(this, [this] { ShowNext(); }));
}

void Popup_Common::ShowNext()
{
    // The answer's action may have opened the dialog again; the queue then stays until that
    // showing is hidden, which posts this anew.
    if (IsActive() || waiting.empty())
        return;
    const Steps steps = std::move(waiting.front());
    waiting.pop_front();
    // The dialog is hidden, so ShowUI sets fillsWaiting to false and the steps act instead of
    // being queued again.
    ShowUI();
    for (const auto& step : steps)
        step();
}

// Keeps a step of filling for a showing that waits; false when it can be taken now.
bool Popup_Common::Later(std::function<void()> step)
{
    // A scene change may have emptied the queue: the step is then dropped, and true still keeps it
    // off the dialog on screen.
    if (fillsWaiting && !waiting.empty())
        waiting.back().push_back(std::move(step));
    return fillsWaiting;
}

UIPopUp* Popup_Common::AddCallBack(std::function<void()> action)
{
    if (!Later([=, this] { AddCallBack(action); }))
        UIPopUp::AddCallBack(std::move(action));
    return this;
}

void Popup_Common::ShowExample()
{
    SetText(Lan::Get("Str_ExitConfirm"));
}

Popup_Common* Popup_Common::SetText(std::string message)
{
    if (!Later([=, this] { SetText(message); }))
        text->text = std::move(message);
    return this;
}

Popup_Common* Popup_Common::SetButtonText(const std::string& yes, const std::string& no)
{
    if (Later([=, this] { SetButtonText(yes, no); }))
        return this;
    btYes->object->GetBelow<Label>()->text = yes;
    btNo->object->GetBelow<Label>()->text = no;
    return this;
}

Popup_Common* Popup_Common::SetCallBack_Common(std::function<void()> yes, std::function<void()> no)
{
    if (Later([=, this] { SetCallBack_Common(yes, no); }))
        return this;
    onClickYes = std::move(yes);
    onClickNo = std::move(no);
    FirstLook::Begin(*object, FirstLook::kToRead); // an answer may cost something
    return this;
}

Task<bool> Popup_Common::Answer()
{
    const Completion<bool> answer;
    SetCallBack_Common([answer] { answer.Complete(true); }, [answer] { answer.Complete(false); });
    // Close runs this callback before the button's action, so the false is posted to come after a
    // button's answer. It also stays when another showing takes over and drops the two actions, so
    // the task still ends at the next closing.
    AddCallBack([answer] { Post([answer] { answer.Complete(false); }); }); // closed without a button's word
    return answer;
}

Popup_Common* Popup_Common::SetBtn(bool yes, bool no)
{
    if (Later([=, this] { SetBtn(yes, no); }))
        return this;
    btYes->object->SetActive(yes);
    btNo->object->SetActive(no);
    // This replaces the label, so a caller who wants its own text on a single button calls
    // SetButtonText afterwards.
    if (yes && !no) // nothing is asked
        btYes->object->GetBelow<Label>()->text = Lan::Get("Str_Okay");
    return this;
}

Popup_Common* Popup_Common::MustAnswer()
{
    if (!Later([this] { MustAnswer(); }))
        _closeByBackKey = false;
    return this;
}

// Hidden first: the action may fill this dialog anew, as a retry that fails at once does.
void Popup_Common::Answer(std::function<void()>& action)
{
    // Moved out first because HideUI leads to OnHidden, which empties the very member that action
    // refers to.
    const auto chosen = std::exchange(action, {});
    HideUI();
    if (chosen)
        chosen();
}

// ---- Popup_Common_NeverShown

void Popup_Common_NeverShown::Describe(TypeBuilder<Popup_Common_NeverShown>& type)
{
    type.Base<Popup_Common>();
    FIELDS(type, oCheck);
    OPERATIONS(type, OnClick_Check);
}

std::string Popup_Common_NeverShown::GetKey(NeverShown shown)
{
    // BingoExchange, for example, is kept under NeverShown_BingoExchange.
    return "NeverShown_" + std::string(EnumName(shown));
}

void Popup_Common_NeverShown::Store() const
{
    if (!remembered)
        return;
    if (oCheck->ActiveSelf())
        Preferences::Set(GetKey(*remembered), 1);
    else
        Preferences::Delete(GetKey(*remembered));
    Preferences::FlushSoon();
}

void Popup_Common_NeverShown::OnShown()
{
    // Runs inside ShowUI, so Set has to follow the showing; a choice made before it would be wiped
    // here.
    remembered.reset();
    oCheck->SetActive(false);
}

void Popup_Common_NeverShown::OnClick_Check()
{
    oCheck->SetActive(!oCheck->ActiveSelf());
    Store();
}

void Popup_Common_NeverShown::OnClick_No()
{
    // Before the base hides the dialog and runs the action, which may show it again and so reset
    // what is remembered.
    Store();
    Popup_Common::OnClick_No();
}

// ---- Popup_Info

void Popup_Info::Describe(TypeBuilder<Popup_Info>& type)
{
    FIELDS(type, panel, list, content, tTitle, tSubTitle, tExplain);
}

void Popup_Info::SetUi(std::string title, std::string subTitle, const std::vector<std::string>& l_explain, bool noColor)
{
    tTitle->text = std::move(title);
    Show(tSubTitle, !subTitle.empty());
    tSubTitle->text = std::move(subTitle);
    ShowRows(listElements, l_explain, [noColor](Label& row, const std::string& line) {
        row.text = noColor ? line : MainUiHelper::ConvertDigitToColor(line);
    });
    constexpr float kMost = 1400; // of the panel's height
    FitPanel(*panel, *content, kMost);
    list->SetVertical(1);
}

void Popup_Info::Tell(std::string_view title, const std::vector<std::string>& lines)
{
    PopUpManager::ShowPopUp<Popup_Info>()->SetUi(Lan::Get(title), "", lines);
}

void Popup_Info::Explain(std::string_view title, const std::vector<const char*>& lines)
{
    std::vector<std::string> texts;
    for (const char* line : lines)
        texts.push_back(Lan::Get(line));
    // The title stays a key, since Tell looks it up itself; the lines go in as finished texts.
    Tell(title, texts);
}

void Popup_Info::ShowExample()
{
    SetUi(Lan::Get("Str_NoticeFeatures"), Lan::Get("Str_NoticeFeatureSummary"),
          {Lan::Get("Reward_Explain_ItemCubeSelect"), Lan::Get("Str_NoticeContent"), Lan::Get("Str_NoticeStages")});
}
