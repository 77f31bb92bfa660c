/*
 * Three events each redraw one part of the top bar, its level, its name or the costs on show, and
 * the first frame draws all three once without waiting for an event.
 */
#include "lobby/frame/lobby_top.h"

#include "core/account/account.h"
#include "core/events/event_manager.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "rules/main_ui_helper.h"
#include "rules/save/server_data.h"

const AtStart lobbyTop{[] { Types::Add<LobbyTop>(); }};

void LobbyTop::Describe(TypeBuilder<LobbyTop>& type)
{
    FIELDS(type, tLevel, tNick, expGauge, oTitle, costs);
}

void LobbyTop::OnCreated()
{
    instance.Set(this);
    EventManager::Add_Event(UEventType::ServerDataChanged, this, &LobbyTop::ShowLevel);
    EventManager::Add_Event(UEventType::EtcChanged, this, &LobbyTop::ShowName);
    EventManager::Add_Event(UEventType::ShowPopup, this, &LobbyTop::OnPopup);
}

void LobbyTop::OnFirstFrame()
{
    SetCostMode({RewardType::Gold, RewardType::Dia});
    ShowLevel();
    ShowName();
}

void LobbyTop::SetCostMode(std::vector<RewardType> types)
{
    // Without a bar in the scene the call does nothing. Costs whose type is not in the list are
    // hidden.
    if (instance)
        for (const Ref<UiLobbyCost>& cost : instance->costs)
            cost->object->SetActive(Contains(types, cost->GetRewardType()));
}

void LobbyTop::OnPopup()
{
    SetCostMode({RewardType::Gold, RewardType::Dia});
}

void LobbyTop::ShowLevel()
{
    const auto [level, needed, gained] = HeroData::info().GetAccountLvTuple();
    tLevel->text = MainUiHelper::GetLvString(level, 80);
    // 30 gained of 120 needed fills a quarter. A need of 0 shows a full gauge and is never divided
    // by.
    expGauge->amount = needed > 0 ? static_cast<float>(gained) / static_cast<float>(needed) : 1;
    oTitle->SetActive(CostData::info().GetReward(RewardType::Title) > 0);
}

void LobbyTop::ShowName()
{
    tNick->text = Orvane::Nickname();
}
