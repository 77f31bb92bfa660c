/*
 * Shows the attendance gifts track by track and claims the gift of the day. Each UiAttendTap puts
 * its gifts into the cells once, when created, and UpdateUi later changes only the marks, the
 * buttons and the time left. The popup updates a track when its tab is selected, and a claim
 * updates it again.
 */
#include "lobby/quests/popup_daily_check.h"

#include "core/popups/popup_manager.h"
#include "core/shop/shop_helper.h"
#include "engine/templates/type_builder.h"
#include "rules/quests/attendance.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/event_actions.h"

#include <algorithm>

const AtStart attendance{[] { Types::Add<Popup_DailyCheck, UiAttendTap, UiDailyRewardElement>(); }};

// ---- One day

void UiDailyRewardElement::Describe(TypeBuilder<UiDailyRewardElement>& type)
{
    FIELDS(type, tDay, uiReward, oNext);
}

void UiDailyRewardElement::SetUi(const Reward& reward, int day)
{
    // Days count from 0 here and from 1 for the player.
    tDay->text = Format(Lan::Get("Str_AttendDay"), day + 1);
    uiReward->SetReward(reward);
}

void UiDailyRewardElement::SetUi(bool complete, bool isNext)
{
    uiReward->ShowEf(complete);
    oNext->SetActive(isNext);
}

// ---- One track

void UiAttendTap::Describe(TypeBuilder<UiAttendTap>& type)
{
    FIELDS(type, sort, listElements, uiTimeFlow, oAlreadyGet, oBtnGet);
    OPERATIONS(type, OnClick_Attend);
}

void UiAttendTap::OnCreated()
{
    const std::vector<Reward> gifts = GetAttendanceGifts(sort);
    for (size_t day = 0; day < listElements.size(); ++day) {
        // Cells beyond the gifts are hidden: with 7 cells and 5 gifts the last two go.
        listElements[day]->object->SetActive(day < gifts.size());
        if (day < gifts.size())
            listElements[day]->SetUi(gifts[day], static_cast<int>(day));
    }
}

void UiAttendTap::UpdateUi()
{
    const DateTime now = ServerClock::Now();
    const QuestData::Attendance& record = QuestData::info().GetAttendance(sort);
    const bool isOpen = record.IsAbleToGet(now);
    for (int day = 0; const Ref<UiDailyRewardElement>& cell : listElements) {
        // If GetDay gives 3, days 0 to 2 are complete, and day 3 is marked as next only while the
        // gift can be claimed.
        cell->SetUi(day < record.GetDay(now), isOpen && day == record.GetDay(now));
        ++day;
    }
    oAlreadyGet->SetActive(!isOpen);
    oBtnGet->SetActive(isOpen);
    // Draws the track again through the same method when the time has run out, so an open popup
    // offers the next gift by itself.
    uiTimeFlow->ShowLeft(record.GetLeftTime(now), [this] { UpdateUi(); });
}

void UiAttendTap::OnClick_Attend()
{
    // Asked again at the tap, because the button shows only how things stood at the last update.
    if (QuestData::info().GetAttendance(sort).IsAbleToGet(ServerClock::Now()))
        Run(Attend(), Alive);
}

Task<> UiAttendTap::Attend()
{
    constexpr float kStamping = 0.4f;
    const ApiCallBack done = co_await Waiting(API::Attend(sort));
    // Comes before the check for failure, so the marks are redrawn either way. After a success the
    // new one can be seen for 0.4 seconds before the rewards cover it.
    UpdateUi();
    if (API::TellFailure(done))
        co_return;
    co_await Delay(kStamping, Clock::Real);
    ShopHelper::ShowRewardPopup(std::move(done.listRewards));
}

// ---- Both

void Popup_DailyCheck::Describe(TypeBuilder<Popup_DailyCheck>& type)
{
    FIELDS(type, tabs, listAttends);
}

void Popup_DailyCheck::OnCreated()
{
    // The tab's number is the index of its track, so listAttends must have an entry for every tab,
    // in the same order.
    tabs->Selected.Add(this, [this](int tab) { listAttends[static_cast<size_t>(tab)]->UpdateUi(); });
}
