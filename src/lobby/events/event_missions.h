// The missions of the monthly events, of which one is done by watching an ad.
#pragma once

#include "core/shop/prices.h"
#include "lobby/events/event_popup.h"
#include "lobby/quests/ui_mission_element.h"
#include "rules/shop/ad_type.h"

class UiEventMissionElement final : public UiMissionElement // the one with the ad
{
public:
    static void Describe(TypeBuilder<UiEventMissionElement>& type);

    void SetAD(Quests::Quest& quest, const Quests::QuestElement& element, TimerType timer, std::function<void()> watch);

private:
    Ref<UiShopAd> uiShopAd;
};

class EventTap_Mission : public EventTap
{
public:
    static void Describe(TypeBuilder<EventTap_Mission>& type);

    void UpdateUi() override;
    void OnClick_GetAllReward();

protected:
    struct Constants
    {
        QuestSort qSort;
        QuestType adMission; // outside the list, so that nobody claims it with the others
        TimerType timer;
        AdType ad;
    };
    virtual Constants Own() const = 0;

private:
    Task<> GetAD();

    Ref<UiEventMissionElement> uiElement_AD;
    std::vector<Ref<UiMissionElement>> listElements;
    Ref<UiTimeFlow> uiTimeFlow; // to the end of the missions: the event itself goes on
    Ref<Object> oBtnGetAll;
};

class BingoTap_Mission final : public EventTap_Mission
{
public:
    Constants Own() const override
    {
        return {QuestSort::BingoMission, QuestType{606}, TimerType::BingoMission, AdType::BingoMission};
    }
};

class BoardTap_Mission final : public EventTap_Mission
{
public:
    Constants Own() const override
    {
        return {QuestSort::BoardMission, QuestType{632}, TimerType::BoardMission, AdType::BoardMission};
    }
};
