/*
 * Runs the popup in which the player chooses a mode. `_sort` is the state behind the tabs: OnShown
 * and OnClickSort set it, and Update_Map shows the panel that belongs to it and hides the others.
 * Counters and badges take another path: ServerDataChanged redraws them on each full update and
 * whenever its event comes, without calling Show on a tab, so the player keeps his place there.
 */
#include "lobby/modes/popup_dungeon.h"

#include "core/config/remote_config.h"
#include "core/events/event_manager.h"
#include "core/platform/server_clock.h"
#include "core/popups/toast_manager.h"
#include "core/shop/shop_helper.h"
#include "engine/templates/type_builder.h"
#include "lobby/modes/level_panels.h"
#include "lobby/modes/ui_dungeon_normal.h"
#include "rules/save/cost_data.h"
#include "rules/text/format.h"

const AtStart popupDungeon{[] { Types::Add<Popup_Dungeon>(); }};

void Popup_Dungeon::Describe(TypeBuilder<Popup_Dungeon>& type)
{
    FIELDS(type, l_onOffs, stageReward, strategyReward, tTicket, tSotang, uiTimeFlow_Ticket, uiTimeFlow_Sotang, oSotang,
           uiDungeon_Normal, uiDungeon_RankInfinity, uiDungeon_Strategy, uiDungeon_Special, uiDungeon_Multi);
    OPERATIONS(type, OnClickSort);
}

void Popup_Dungeon::OnShown()
{
    // A stage reward goes before a Strategy one. With neither, `_sort` stays as it was.
    if (UiDungeon_Normal::StageMapWithReward() != 0) // the badge on the opening button promised this reward
        _sort = Sort::Normal;
    else if (UiDungeon_Strategy::WonAndUnpaid())
        _sort = Sort::Strategy;
    UpdateUi();
}

void Popup_Dungeon::OnEnabled()
{
    EventManager::Listen(UEventType::ServerDataChanged, this, &Popup_Dungeon::ServerDataChanged);
}

void Popup_Dungeon::OnClickSort(int sort)
{
    const auto newSort = static_cast<Sort>(sort);
    // Tested before `_sort` changes, so a refused choice leaves the current tab as it is.
    if ((newSort == Sort::Multi && !RemoteConfig::MultiMode()) || !PanelOf(newSort).IsOffered()) {
        Toast("Warning_Fix");
        return;
    }
    _sort = newSort;
    UpdateUi();
}

void Popup_Dungeon::UpdateUi()
{
    ServerDataChanged();
    Update_Map();
}

void Popup_Dungeon::ServerDataChanged()
{
    Update_Ticket();
    stageReward->SetActive(UiDungeon_Normal::StageMapWithReward() != 0);
    strategyReward->SetActive(UiDungeon_Strategy::WonAndUnpaid().has_value());
    // The count is read from the mode's map data, which a withdrawn mode doesn't have.
    if (uiDungeon_Special->IsOffered())
        uiDungeon_Special->ShowLeftCount();
}

void Popup_Dungeon::Update_Ticket()
{
    const DateTime now = ServerClock::Now();
    const int tickets = CostData::info().GetTicket(now), sweeps = CostData::info().GetSotang(now);
    tTicket->text = Format("{0}/{1}", tickets, ShopHelper::TICKET_FULL);
    tSotang->text = Format("{0}/{1}", sweeps, ShopHelper::SOTANG_FULL);
    oSotang->SetActive(CostData::info().GetTimer(TimerType::Sotang));
    CountDown(TimerType::Ticket, ShopHelper::TICKET_Min, tickets >= ShopHelper::TICKET_FULL, *uiTimeFlow_Ticket);
    CountDown(TimerType::Sotang, ShopHelper::SOTANG_Min, sweeps >= ShopHelper::SOTANG_FULL, *uiTimeFlow_Sotang);
}

// When the time is over, only the counters are refreshed: a full refresh would take the player away from the stage that
// he is looking at.
void Popup_Dungeon::CountDown(TimerType timer, int minutes, bool isFull, UiTimeFlow& uiTimeFlow)
{
    // A full counter has nothing to wait for, and without a timer there is no time to count from.
    const bool isCounting = !isFull && CostData::info().GetTimer(timer);
    uiTimeFlow.object->SetActive(isCounting);
    if (!isCounting)
        return;
    const DateTime now = ServerClock::Now();
    // If the adjusted time is 12:00 and `minutes` is 10, the next one is due at 12:10, and at
    // 12:04 the display starts from 6 minutes.
    const DateTime next = CostData::info().GetAdjustedTime(now, timer, minutes).AddMinutes(minutes);
    // Update_Ticket calls CountDown again, so the end of one countdown sets up the next until the
    // counter is full.
    uiTimeFlow.ShowLeft(next - now, [this] { Update_Ticket(); });
}

ModePanel& Popup_Dungeon::PanelOf(Sort sort) const
{
    switch (sort) {
    case Sort::Rank:
        return *uiDungeon_RankInfinity;
    case Sort::Strategy:
        return *uiDungeon_Strategy;
    case Sort::Special:
        return *uiDungeon_Special;
    case Sort::Multi:
        return *uiDungeon_Multi;
    // Normal has no case of its own, so a number outside Sort also ends here.
    default:
        return *uiDungeon_Normal;
    }
}

void Popup_Dungeon::Update_Map()
{
    // Panels are hidden by walking the toggles, so a new Sort value needs an entry in `l_onOffs`
    // as well as a case in PanelOf, or its panel stays up beside the next one.
    for (size_t i = 0; i < l_onOffs.size(); ++i) {
        const auto sort = static_cast<Sort>(i);
        l_onOffs[i]->object->SetActive(PanelOf(sort).IsOffered());
        l_onOffs[i]->Set(sort == _sort);
        if (sort != _sort)
            PanelOf(sort).Hide();
    }
    // Comes after the loop, when the other panels are already hidden.
    PanelOf(_sort).Show();
}
