/*
 * Keeps one object for each kind that has been shown, made from its template below the manager's
 * canvas and found again by its state. The order of these children is the order on screen: ShowUI
 * moves a popup to the end, and GetFrontPopup reads from there, so no separate stack is kept.
 * Opening goes through ShowPopUp to ShowUI, closing through HideUI to Close; both adjust the
 * shades and then send the ShowPopup event. UntilClosed rests on the callbacks that Close runs.
 */
#include "core/popups/popup_manager.h"

#include "core/events/event_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/device/log.h"
#include "engine/input/first_look.h"
#include "engine/time/async.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/image.h"
#include "rules/charts/chart_manager.h"

#include <ranges>

const AtStart popupManager{[] { Types::Add<UIPopUp>(); }};

namespace {

// What darkens everything behind a popup.
struct Shade final : Component
{
    Ref<Image> image;
    // The alpha the template came with, noted because DarkenOnce overwrites the image's own.
    float darkness = 0;
};

void AddShade(Object& popup)
{
    const Object* own = popup.FindBelow("shade");
    if (Image* image = own ? own->Get<Image>() : popup.Get<Image>()) {
        auto& shade = popup.Add<Shade>();
        shade.image = image;
        shade.darkness = image->color.a;
    }
}

// However many popups lie on each other, the page behind them stays as visible as behind one.
void DarkenOnce(const Object& popups)
{
    constexpr float kFaint = 0.6f; // as behind the sign that a server is asked, which comes and goes
    bool isDark = false;
    // From front to back: with 0.5, 0.8 and 0.7 the first two keep their alpha, as 0.5 is not
    // above kFaint, and the third becomes 0.
    for (const Object* popup : popups.Children() | std::views::reverse)
        if (const Shade* shade = popup->ActiveSelf() ? popup->Get<Shade>() : nullptr; shade && shade->image) {
            shade->image->color.a = isDark ? 0 : shade->darkness;
            isDark |= shade->darkness > kFaint;
        }
}

// Many fill their lists when they are made: what newer tables have changed, they would still show.
void ForgetOlderTables(std::vector<Ref<UIPopUp>>& popups)
{
    static int tables = 0;
    if (std::exchange(tables, ChartManager::Revision()) == ChartManager::Revision())
        return;
    // An open popup stays, since it is in use, and goes only if it is closed when a later revision
    // is seen.
    std::erase_if(popups, [](const Ref<UIPopUp>& popup) {
        const bool isOld = popup && !popup->IsActive();
        if (isOld)
            Destroy(popup->object);
        return isOld;
    });
}

UIPopUp* PopupAbove(const Object& part)
{
    UIPopUp* front = PopUpManager::GetFrontPopup();
    return front && !part.IsBelow(*front->object) ? front : nullptr;
}

// What is covered before it was read is read when the popup above has closed.
Task<> Read(Ref<Object> part)
{
    constexpr float kSeconds = 0.45f; // who reads before he taps takes half a second
    do {
        while (part && PopupAbove(*part))
            co_await PopUpManager::UntilClosed(PopupAbove(*part));
        if (!part)
            co_return;
        FirstLook::LookOnly(*part, kSeconds);
        co_await Delay(kSeconds, Clock::Real);
    } while (part && PopupAbove(*part));
}

} // namespace

// ---- UIPopUp

void UIPopUp::Describe(TypeBuilder<UIPopUp>& type)
{
    type.Field("scales", &UIPopUp::isScaling)
        .Field("closesByBackKey", &UIPopUp::_closeByBackKey)
        .Field("panel", &UIPopUp::trScale)
        .Optional();
    OPERATIONS(type, HideUI);
}

void UIPopUp::ShowUI()
{
    FirstLook::Begin(*object);
    object->SetAsLast();
    if (isScaling) {
        Object* scaled = GetTrScale();
        // An open popup may be shown again, so the running tween ends before a new one starts from
        // 0.01.
        opening.Kill();
        scaled->SetLocalScale(0.01f);
        opening = Tween::Scale(scaled, 1, 0.2f).Ease(Ease::OutBack).RealTime().OnComplete([this] { OnAnimFinished(); });
    }
    object->SetActive(true);
    // After SetAsLast and SetActive, since it goes by the order and the active state of the
    // popups.
    DarkenOnce(*object->Parent());
    if (IsActive()) // what it found when it awoke may have closed it again
        EventManager::Invoke_Event(UEventType::ShowPopup, _PopUpSate, true, this);
    OnShown();
}

// The actions come last: one of them may show this very popup again.
void UIPopUp::Close()
{
    FirstLook::Begin(*object);
    opening.Kill();
    object->SetActive(false);
    DarkenOnce(*object->Parent());
    OnHidden();
    // Emptied before the actions run: what they add, as by showing this popup again, waits for the
    // next closing.
    const auto actions = std::exchange(_callBack, {});
    EventManager::Invoke_Event(UEventType::ShowPopup, _PopUpSate, false, nullptr);
    for (const auto& action : actions)
        action();
}

UIPopUp* UIPopUp::AddCallBack(std::function<void()> action)
{
    _callBack.push_back(std::move(action));
    return this;
}

// ---- PopUpManager

void PopUpManager::OnCreated()
{
    object->Add<Canvas>().order = 500;
}

UIPopUp* PopUpManager::ShowPopUp(PopUpState state)
{
    // Before the lookup, so that a closed popup from older tables is gone and is made afresh
    // below.
    ForgetOlderTables(Popups());
    UIPopUp* popup = GetPopup(state);
    if (!popup) {
        const Ref<Object> created = Instantiate(EnumName(state), instance().object, {.active = false});
        popup = created ? created->Get<UIPopUp>() : nullptr;
        if (!popup) {
            Log::Error("{} can't be shown", EnumName(state));
            Destroy(created);
            return nullptr;
        }
        // State and shade are needed before ShowUI, which sends the state with its event and lets
        // DarkenOnce look for the shade.
        popup->_PopUpSate = state;
        AddShade(*created);
        Popups().push_back(popup);
    }
    popup->ShowUI();
    return popup;
}

UIPopUp& PopUpManager::ShowKind(const TypeInfo& type)
{
    PopUpState state{};
    // The class name is read as the enumerator: Popup_Info gives PopUpState::Popup_Info, so the
    // two must match.
    ValueText<PopUpState>::Read(type.name, state);
    UIPopUp* popup = ShowPopUp(state);
    if (!popup)
        throw std::runtime_error(std::string(type.name) + " has no template");
    return *popup;
}

void PopUpManager::HidePopup(PopUpState state)
{
    if (IsPopupShowing(state))
        GetPopup(state)->HideUI();
}

void PopUpManager::HideAll()
{
    instance().waits = 0;
    // A NetworkWait from before compares this number when it ends, and so doesn't lower the count
    // of waits begun since.
    ++instance().scenes;
    // A copy, because the actions that Close runs may show a new kind and so grow the list.
    const auto all = Popups();
    for (const Ref<UIPopUp>& popup : all)
        if (popup && popup->IsActive())
            popup->Close();
}

void PopUpManager::Network(bool wait)
{
    int& waits = instance().waits;
    // Two begun waits give 2; the first end leaves 1 and the sign stays, the second gives 0 and
    // hides it. An end too many stops at 0.
    waits = std::max(waits + (wait ? 1 : -1), 0);
    if (waits == 0)
        HidePopup(PopUpState::Popup_Network);
    else if (!IsPopupShowing(PopUpState::Popup_Network))
        ShowPopUp(PopUpState::Popup_Network);
}

bool PopUpManager::ClosePopUp()
{
    UIPopUp* front = GetFrontPopup();
    if (!front)
        return false;
    // The key counts as used, though nothing closes yet.
    if (FirstLook::IsLookOnly(*front->object))
        return true;
    if (front->Is_CloseByEsc()) {
        Sound_Manager::Play_Sound("No");
        front->CloseByBackKey();
    } else
        Toast("Str_CannotClose");
    return true;
}

UIPopUp* PopUpManager::GetFrontPopup()
{
    for (const Object* child : instance().object->Children() | std::views::reverse)
        if (child->ActiveSelf())
            return child->Get<UIPopUp>();
    return nullptr;
}

UIPopUp* PopUpManager::GetPopup(PopUpState state)
{
    for (const Ref<UIPopUp>& popup : Popups())
        if (popup && popup->State() == state)
            return popup;
    return nullptr;
}

bool PopUpManager::IsPopupShowing(PopUpState state)
{
    const UIPopUp* popup = GetPopup(state);
    return popup && popup->IsActive();
}

std::vector<PopUpState> PopUpManager::GetActivePopups()
{
    std::vector<PopUpState> active;
    for (const Ref<UIPopUp>& popup : Popups())
        if (popup && popup->IsActive())
            active.push_back(popup->State());
    return active;
}

void PopUpManager::Release_Resource()
{
    // Destroyed without Close, so the added actions are not run from here.
    const auto all = std::exchange(Popups(), {});
    for (const Ref<UIPopUp>& popup : all)
        if (popup)
            Destroy(popup->object);
}

// ---- Waiting

void PopUpManager::LetRead(Object& part)
{
    Read(part);
}

Task<> PopUpManager::UntilIdle()
{
    const std::function<bool()> isBusy = [] { return IsAnyPopupShowing(); };
    co_await NextFrame();
    co_await While(isBusy);
}

Task<> PopUpManager::UntilClosed(UIPopUp* popup)
{
    if (!popup || !popup->IsActive())
        co_return;
    const Completion<> closed;
    // The callback runs once, so this ends at the next closing even if another action opens the
    // popup again.
    popup->AddCallBack([closed] { closed.Complete(); });
    co_await closed;
}
