/*
 * Switches the lobby between its pages. A tap on a bar button or a call of GoTo becomes an
 * OnClick_PageBtn event, and OnPageBtn answers it: it makes the page if needed, hides the previous
 * one, marks the button, shows the new page and then raises PageChanged. Pages are made once and
 * kept in `shown`. The locks on the buttons are read anew from Unlocks whenever server data
 * changes.
 */
#include "lobby/frame/page_manager.h"

#include "core/analytics/error_report.h"
#include "core/config/remote_config.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/popups/toast_manager.h"
#include "engine/input/first_look.h"
#include "engine/lists.h"
#include "engine/objects/world.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/unlocks.h"
#include "lobby/modes/battle_entry.h"
#include "rules/text/lan.h"

const AtStart pageManager{[] {
    Types::Add<LobbyBtn, PageManager>();
    // Asked when an error is reported, which may be outside the lobby, hence the test for an
    // instance.
    ErrorLog::page = [] { return std::string(PageManager::instance ? EnumName(PageManager::Current()) : "None"); };
}};

namespace {

std::string TemplateOf(PageType page)
{
    return "Page_" + std::string(EnumName(page));
}

} // namespace

// ---- Buttons

void LobbyBtn::Describe(TypeBuilder<LobbyBtn>& type)
{
    type.Field("page", &LobbyBtn::pageType);
    FIELDS(type, lock, current, label);
    OPERATIONS(type, OnClick_Btn);
}

void LobbyBtn::SetBtnType(PageType type)
{
    pageType = type;
    const bool isOpen = Unlocks::IsOpen(type);
    lock->Set(isOpen);
    label->text = Lan::Get(isOpen ? "Str_" + TemplateOf(type) : "Str_Lock");
}

void LobbyBtn::OnClick_Btn()
{
    if (!Unlocks::IsOpen(pageType))
        Toast(BattleEntry::IsTutorialFinished() ? "Str_NeedMorePlay" : "Str_NeedLessonWin",
              Unlocks::GetNeedPlay(pageType));
    else
        EventManager::Invoke_Event(UEventType::OnClick_PageBtn, pageType, LobbyPage::kSameSort, false);
}

// ---- Pages

void PageManager::Describe(TypeBuilder<PageManager>& type)
{
    FIELDS(type, pages, buttons);
}

UnitType PageManager::heroType()
{
    return LocalSaving::GetEquipped().GetPreset().heroType;
}

void PageManager::GoTo(PageType page, int sort)
{
    EventManager::Invoke_Event(UEventType::OnClick_PageBtn, page, sort, true);
}

LobbyPage* PageManager::GetPage(PageType page)
{
    if (!instance)
        return nullptr;
    const auto* found = FindValue(instance->shown, page);
    return found ? found->Get() : nullptr;
}

void PageManager::OnCreated()
{
    instance.Set(this);
    // The field is static and outlives this component. Without the reset, OnFirstFrame would take
    // the page of an earlier lobby for an open one and show nothing.
    pageType = PageType::Max;
    EventManager::Add_Event(UEventType::ServerDataChanged, this, &PageManager::RefreshButtons);
    EventManager::Add_Event(UEventType::OnClick_PageBtn, this, &PageManager::OnPageBtn);
}

void PageManager::OnFirstFrame()
{
    RefreshButtons();
    if (pageType == PageType::Max) // nothing has opened another page yet
        EventManager::Invoke_Event(UEventType::OnClick_PageBtn, PageType::Game, LobbyPage::kSameSort, false);
}

void PageManager::RefreshButtons()
{
    for (const Ref<LobbyBtn>& button : buttons)
        button->SetBtnType(button->Page());
}

LobbyPage* PageManager::Make(PageType page)
{
    // The entry stays empty when the page has no template, so GetPage must cope with an empty Ref,
    // and the next call tries again. The copy starts inactive; ShowPage activates it after the
    // previous page is hidden.
    Ref<LobbyPage>& made = shown[page];
    if (!made && page != PageType::Max)
        if (const Ref<Object> copy = Instantiate(TemplateOf(page), pages.Get(), {.active = false}))
            made = copy->Get<LobbyPage>();
    return made.Get();
}

void PageManager::OnPageBtn(PageType next, int sort, bool isForced)
{
    if (next == PageType::Guild && !RemoteConfig::Guild())
        return Toast("Warning_Fix");
    // A second tap on the open page ends here, while a forced call goes on, so that GoTo can
    // change the tab. A page that can't be made also ends here, before the present one is hidden.
    LobbyPage* page = next == pageType && !isForced ? nullptr : Make(next);
    if (!page)
        return;
    if (LobbyPage* previous = GetPage(pageType))
        previous->HidePage();
    pageType = next;
    FirstLook::Begin(*object); // the button stays, but a second tap on it hasn't seen the page
    for (const Ref<LobbyBtn>& button : buttons)
        button->Choose(button->Page() == next);
    page->ShowPage(sort, LobbyPage::kSameScroll);
    EventManager::Invoke_Event(UEventType::PageChanged, next);
}
