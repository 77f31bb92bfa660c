/*
 * Drives the tabs whose mode is one map with many levels. Show picks the level to begin with, and
 * the virtual UpdateUi stores and draws it, with the Strategy and Special tabs adding their own
 * parts. The start button trusts the lock drawn by that update and then asks the tab's CanStart.
 * Strategy also claims the rewards of won levels in a coroutine, whose closing UpdateUi begins the
 * next claim.
 */
#include "lobby/modes/level_panels.h"

#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/shop/popup_acquired_item.h"
#include "core/shop/shop_helper.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_locks.h"
#include "rules/save/counter_types.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"
#include "session/api/battle_actions.h"

#include <algorithm>

const AtStart levelPanels{[] { Types::Add<UiDungeon_Special, UiDungeon_Strategy>(); }};

void LevelPanel::Describe(TypeBuilder<LevelPanel>& type)
{
    FIELDS(type, tStage, tEnterCost, tLock, oEnterBtn, oPrevBtn, oNextBtn, oLock);
    OPERATIONS(type, OnClick_Prev, OnClick_Next, OnClick_Start, OnClick_AvailableItem);
}

void LevelPanel::Show()
{
    // The panel must be active before UpdateUi, because Strategy's CheckReward claims nothing
    // while its object is hidden.
    ModePanel::Show();
    UpdateUi(DefaultLevel());
}

// The next one to win, unless the player went back to an earlier one in his last battle.
int LevelPanel::DefaultLevel() const
{
    const MapData& progress = MapData::info();
    const MapData::Map* highest = nullptr;
    for (const MapData::Map& played : progress.l_maps)
        if (played.id == mapId() && (!highest || played.level > highest->level))
            highest = &played;
    // Without a record the current level stays, which is 0 on a new panel.
    if (!highest)
        return level;
    // If 7 is the highest level played, a last battle at 1 to 5 is returned to, while 6 leads on
    // to the newest.
    if (progress.p_s == mapId() && progress.p_s_level >= 1 && progress.p_s_level < highest->level - 1)
        return progress.p_s_level;
    // With STAGE 30 and level 29 won, this gives 29, but 30 for Strategy, whose LastLevel is one
    // higher.
    return std::min(highest->w > 0 ? highest->level + 1 : highest->level, LastLevel());
}

void LevelPanel::UpdateUi(int newLevel)
{
    level = newLevel;
    // Levels count from 0 and are shown from 1: level 4 reads 005.
    tStage->text = Format(Lan::Get("Str_Stage"), Format("{0:D3}", level + 1));
    tEnterCost->text = std::to_string(BattleEntry::GetTicket(mapId()));
    const bool isOpen = MapLocks::IsLevelOpen(mapId(), level, MapData::info());
    oEnterBtn->SetActive(isOpen);
    oPrevBtn->SetActive(level > 0);
    oNextBtn->SetActive(level < STAGE - 1);
    // ShowLock sets the lock either way, so the level's own lock has to come after it. `level`
    // counts from 0, which makes it the shown number of the level before.
    if (!BattleEntry::ShowLock(mapType, *oLock, *tLock) && !isOpen) {
        oLock->SetActive(true);
        tLock->text = Format(Lan::Get("Str_Mode_NeedsStage"), level);
    }
}

void LevelPanel::OnClick_Start()
{
    // `oLock` stands for both the mode's lock and the level's. It is tested first, so CanStart
    // shows no message on a locked tab.
    if (!oLock->ActiveSelf() && CanStart())
        BattleEntry::Start(mapId(), level);
}

// ---- Strategy

void UiDungeon_Strategy::Describe(TypeBuilder<UiDungeon_Strategy>& type)
{
    type.Base<LevelPanel>();
    FIELDS(type, tReward, levels, oReadyLock);
    OPERATIONS(type, OnClick_Info);
}

void UiDungeon_Strategy::UpdateUi(int newLevel)
{
    constexpr int kGoldALevel = 500;
    // This tab stays on offer without its map, so `levels` is hidden and the rest, which needs the
    // map's data, is skipped.
    const bool isOffered = MapHelper::FindData(mapId());
    levels->SetActive(isOffered);
    if (!isOffered)
        return;
    LevelPanel::UpdateUi(newLevel);
    oReadyLock->SetActive(level >= STAGE);
    const MapData::Map* record = MapData::info().GetMap(mapId(), level);
    // An empty `l_r` marks a level as unpaid; level 4 then shows 500 * 5 = 2500.
    const bool isPaid = record && !record->l_r.empty();
    tReward->text = isPaid ? Lan::Get("Str_Completed") : Format("+{0:N0}", kGoldALevel * (level + 1));
    CheckReward();
}

// Static, because Popup_Dungeon asks too, for its badge and for the tab to open.
std::optional<int> UiDungeon_Strategy::WonAndUnpaid()
{
    const auto* won =
        FindIf(MapData::info().l_maps, [id = MapHelper::GetMapID(MapType::Strategy)](const MapData::Map& map) {
            return map.id == id && map.w > 0 && map.l_r.empty();
        });
    return won ? std::optional(won->level) : std::nullopt;
}

// Won levels are paid here, one after the other.
void UiDungeon_Strategy::CheckReward()
{
    // UpdateUi comes here at each change of level, so a claim may still be under way.
    if (isClaiming || !object->ActiveInHierarchy())
        return;
    if (const std::optional<int> won = WonAndUnpaid())
        Run(Claim(*won), Alive);
}

Task<> UiDungeon_Strategy::Claim(int wonLevel)
{
    // Set before the first co_await, or paging through the levels during the request would ask for
    // the same reward again.
    isClaiming = true;
    const ApiCallBack done = co_await Waiting(API::GetStrategyMapReward(wonLevel));
    if (done.success) {
        const Ref<UIPopUp> reveal = ShopHelper::ShowRewardPopup(done.listRewards, false);
        const std::function<bool()> isShown = [reveal] { return reveal && reveal->IsActive(); };
        co_await While(isShown);
    }
    // Cleared before UpdateUi, whose CheckReward would otherwise return at once and not go on to
    // the next won level.
    isClaiming = false;
    if (done.success) // else the next look at this tab tries again
        UpdateUi(level);
}

void UiDungeon_Strategy::OnClick_Info()
{
    Popup_Info::Explain("Str_Strategy", {"Str_Explain_Strategy_201"});
}

// ---- Escape with treasure

void UiDungeon_Special::Describe(TypeBuilder<UiDungeon_Special>& type)
{
    type.Base<LevelPanel>();
    FIELDS(type, tName, tLeftCount);
    OPERATIONS(type, OnClick_Info);
}

int UiDungeon_Special::GetLeftCount() const
{
    const int used = CostData::info().GetTimerCount(TimerType::TimerType_Tarkov, ServerClock::Now());
    const int most = MapHelper::GetData(mapId()).Day;
    // An entry already paid for is given back: with 3 a day, 3 used and one paid, 3 - 3 + 1 leaves
    // 1. The clamp keeps the result between 0 and the day's limit.
    return std::clamp(most - used + API::HasPaid(mapId()), 0, most);
}

void UiDungeon_Special::UpdateUi(int newLevel)
{
    LevelPanel::UpdateUi(newLevel);
    tName->text = MapHelper::GetName(mapId());
    ShowLeftCount();
}

// Separate from UpdateUi, so that Popup_Dungeon can renew the count without redrawing the tab.
void UiDungeon_Special::ShowLeftCount()
{
    tLeftCount->text = Format("{0} / {1}", GetLeftCount(), MapHelper::GetData(mapId()).Day);
}

bool UiDungeon_Special::CanStart() const
{
    const bool isAnyLeft = GetLeftCount() > 0;
    if (!isAnyLeft)
        Toast("Str_NoDay");
    return isAnyLeft;
}

void UiDungeon_Special::OnClick_Info()
{
    Popup_Info::Explain("Map_Tarkov",
                        {"Str_Explain_Special_201", "Str_Explain_Special_202", "Str_Explain_Special_203"});
}
