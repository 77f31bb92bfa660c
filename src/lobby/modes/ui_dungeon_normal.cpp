/*
 * Shows one normal stage at a time, with its costs, its rewards and arrows to its neighbours. Show
 * begins at the lowest stage with a reward to claim, or else at the default one; UpdateUi draws a
 * stage and stores its id in `mapId`, on which the buttons then act. Neighbouring stages are taken
 * to have neighbouring ids. A claim that succeeds draws the stage again, so its rewards and the
 * arrows' hints follow the new records.
 */
#include "lobby/modes/ui_dungeon_normal.h"

#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/ask.h"
#include "lobby/modes/battle_entry.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/battle_actions.h"

const AtStart uiDungeonNormal{[] { Types::Add<UiDungeon_Normal>(); }};

namespace {

constexpr int kStagesAhead = 9; // that may be looked at beyond the highest one played
constexpr int kFirstSweep = 11; // earlier stages pay too little to be worth a charge

int HighestPlayedStage()
{
    // Stays 0 for a player without normal stages, who can then look as far as stage 9.
    int highest = 0;
    for (const MapData::Map& played : MapData::info().l_maps)
        if (const MapHelper::Data* map = MapHelper::FindData(played.id); map && map->Type == MapType::Normal)
            highest = std::max(highest, map->Stage);
    return highest;
}

bool HasClaimable(const MapData::Map& record)
{
    // A reward's place in this list is also the index by which the record is asked about it.
    const int rewards = static_cast<int>(ShopHelper::GetRewards(Chart::Chart_MapManager, record.id).size());
    for (int i = 0; i < rewards; ++i)
        if (record.IsRewardReceiveable(i))
            return true;
    return false;
}

} // namespace

void UiDungeon_Normal::Describe(TypeBuilder<UiDungeon_Normal>& type)
{
    FIELDS(type, tStage, tName, tNeeds, tEnterCost, tSotangCost, tSotangCost2, oEnterBtn, oSotangBtn, oPrevBtn,
           oNextBtn, oLock, oTicker_Prev, oTicker_Next, listRewards);
    OPERATIONS(type, OnClick_Prev, OnClick_Next, OnClick_Start, OnClick_Sotang, OnClick_AvailableItem);
}

int UiDungeon_Normal::StageMapWithReward()
{
    // 0 stands for none. The lowest id is kept, whatever the order of the records.
    int first = 0;
    for (const MapData::Map& played : MapData::info().l_maps)
        if (const MapHelper::Data* map = MapHelper::FindData(played.id);
            map && map->Type == MapType::Normal && HasClaimable(played) && (first == 0 || played.id < first))
            first = played.id;
    return first;
}

void UiDungeon_Normal::Show()
{
    ModePanel::Show();
    const int rewarded = StageMapWithReward();
    UpdateUi(rewarded != 0 ? rewarded : BattleEntry::DefaultStageMap());
}

void UiDungeon_Normal::UpdateUi(int newMapId)
{
    // An id that the tables lack falls back by one: 31 without a map shows 30. `mapId` is
    // therefore taken from the map found, not from the argument.
    const MapHelper::Data& map = MapHelper::GetData(MapHelper::FindData(newMapId) ? newMapId : newMapId - 1);
    mapId = map.id;
    tStage->text = Format(Lan::Get("Str_Stage"), Format("{0:D3}", map.Stage));
    tName->text = MapHelper::GetName(mapId);
    tEnterCost->text = std::to_string(BattleEntry::GetTicket(mapId));
    tSotangCost->text = std::to_string(map.Sotang);
    tSotangCost2->text = std::to_string(map.Sotang2);
    // Stage 1 has no stage before it to win.
    const bool isOpen = map.Stage == 1 || BattleEntry::IsWon(mapId - 1);
    oEnterBtn->SetActive(isOpen);
    tNeeds->text = isOpen ? "" : Format(Lan::Get("Str_Mode_NeedsStage"), map.Stage - 1);
    oSotangBtn->SetActive(map.Stage >= kFirstSweep && BattleEntry::IsWon(mapId));
    oLock->SetActive(map.NotOpen);
    oPrevBtn->SetActive(map.Stage > 1);
    // With stage 20 the highest played, the arrow is there up to stage 28, so 29 is the last that
    // can be looked at.
    oNextBtn->SetActive(!map.NotOpen && map.Stage < MapHelper::GetMaxStage() &&
                        map.Stage < HighestPlayedStage() + kStagesAhead);

    // The lambda counts the rows in its own `i`, hence `mutable`. The count is the reward's index,
    // so rows must be filled in the order of the list.
    ShowRows(listRewards, ShopHelper::GetRewards(Chart::Chart_MapManager, mapId),
             [this, i = 0](UiDungenRewardElement& row, const Reward& reward) mutable {
                 row.SetReward(reward);
                 // The row's number is ignored, because Claim asks for the whole stage.
                 row.SetUi(mapId, i++, [this](int) { Run(Claim(), Alive); });
             });
    ShowTicker(*oPrevBtn, *oTicker_Prev, -1);
    ShowTicker(*oNextBtn, *oTicker_Next, 1);
}

void UiDungeon_Normal::ShowTicker(Object& arrow, Object& marker, int step)
{
    constexpr int kEndless = -1;
    // The tween below has no end. Without this reset it would go on after a change to a stage with
    // nothing to hint at, or leave the arrow enlarged.
    Tween::KillAll(&arrow);
    arrow.SetLocalScale(1);
    bool isAny = false;
    // Looks past the direct neighbour: from id 5, with records for 6 and 7 and a reward on 7, the
    // next arrow pulses. The first id without a record ends the search, which keeps it finite.
    for (int other = mapId + step; !isAny; other += step) {
        const MapData::Map* record = MapData::info().GetMap(other);
        if (!record)
            break;
        isAny = HasClaimable(*record);
    }
    marker.SetActive(isAny);
    if (isAny)
        Tween::Scale(&arrow, 1.2f, 0.3f).Ease(Ease::OutQuad).RealTime().Yoyo(kEndless);
}

void UiDungeon_Normal::OnClick_Start()
{
    BattleEntry::Start(mapId, 0);
}

void UiDungeon_Normal::OnClick_Sotang()
{
    // A sweep needs a charge and the stage's tickets as well. HasTickets tells the player itself
    // when it refuses.
    if (CostData::info().GetSotang(ServerClock::Now()) < 1)
        ShopHelper::NoCost({.t = RewardType::Sotang});
    else if (BattleEntry::HasTickets(mapId))
        Ask::ForRewards(API::Sotang(mapId));
}

Task<> UiDungeon_Normal::Claim() // the service pays all that can be claimed
{
    const bool isDone = co_await Ask::ForRewards(API::GetNormalMapReward(mapId));
    if (isDone)
        UpdateUi(mapId);
}

void UiDungeon_Normal::OnClick_AvailableItem()
{
    BattleEntry::ShowItems(mapId);
}
