/*
 * Watches the battle's events and starts the lesson that fits the current tutorial map. OnCreated
 * subscribes only if there is a tutorial, so the handlers stay silent elsewhere. The lessons are
 * coroutines that wait, speak through Talk and may set a hand with Point, which ButtonClicked
 * removes once the pressed button satisfies `answer`. The battle can end or the player move on
 * during a wait, so conditions are checked again after it. Flags keep the merge, return and red
 * room lessons from being given twice.
 */
#include "hud/tutorials/tuto_manager.h"

#include "battle/fighters/battle_entity.h"
#include "battle/game/game_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/analytics/analytics_manager.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/sound/sound_manager.h"
#include "core/tutorials/tr_tuto.h"
#include "core/widgets/ui_button.h"
#include "engine/lists.h"
#include "engine/time/async.h"
#include "engine/widgets/canvas.h"
#include "field/effects/effect_manager.h"
#include "field/effects/touch_hands.h"
#include "field/records/team.h"
#include "hud/hud_buttons.h"
#include "hud/tray/shop_area_manager.h"
#include "hud/tutorials/tuto_popups.h"
#include "modes/kelmir/kelmir_complexity.h"
#include "modes/kelmir/map_kelmir.h"
#include "rules/text/format.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

const AtStart tutoManager{[] { Types::Add<TutoManager>(); }};

namespace {

constexpr UnitType kFirstLegend{617};
constexpr int kOverPopups = 1000;

// The values are indices into the talks of Popup_Talk_Tuto, so their order must match the order
// there: RedRoom, for example, opens the talk at index 2.
enum Talks
{
    Combine,
    Doors,
    RedRoom,
    Returns
};

bool IsMix(const UiButton& pressed)
{
    return pressed.btnType == BtnType::Mix;
}

bool IsRecipes(const UiButton& pressed)
{
    return pressed.object->GetAbove<Bt_Merge>();
}

// A step that was still waiting when the battle ended must not cover the result.
bool IsOver()
{
    return GameManager::Indata().state == GameState::GameEnd;
}

} // namespace

void TutoManager::OnCreated()
{
    tutoType = GameManager::tutoType();
    if (tutoType == TutoType::None)
        return;
    EventManager::Add_Event(UEventType::WaveChanged, this, &TutoManager::WaveChanged);
    EventManager::Add_Event(UEventType::PadDrag, this, &TutoManager::PadDrag);
    EventManager::Add_Event(UEventType::PadEndDrag, this, &TutoManager::PadEndDrag);
    EventManager::Add_Event(UEventType::KelmirOpen, this, &TutoManager::KelmirOpen);
    EventManager::Add_Event(UEventType::KelmirRoomChanged, this, &TutoManager::KelmirRoomChanged);
    EventManager::Add_Event(UEventType::UnitCreated, this, &TutoManager::UnitCreated);
    EventManager::Add_Event(UEventType::UnitReturned, this, &TutoManager::UnitReturned);
    EventManager::Add_Event(UEventType::ButtonClicked, this, &TutoManager::ButtonClicked);
}

void TutoManager::OnFirstFrame()
{
    if (tutoType == TutoType::Tuto_1)
        Run(Welcome());
}

void TutoManager::WaveChanged(int wave, int finalWave)
{
    // Sent on each tutorial map, while the lesson belongs to the first one. Waves report only
    // their start, so their score is 0.
    SendEvent(ProgressionStatus::Start, Format("Wave_{0}", wave));
    if (tutoType == TutoType::Tuto_1 && wave == finalWave)
        Run(TeachCombining());
}

// ---- The first map: moving, merging, combining

Task<> TutoManager::Welcome()
{
    constexpr const char* kStep = "ComicTuto";
    constexpr float kToMusic = 1, kToHint = 4;
    // The same key is sent again with Complete below, which is how the time spent on the comic is
    // measured.
    SendEvent(ProgressionStatus::Start, kStep);
    co_await NextFrame(2); // the map has begun its own music by then, and offers the first unit
    if (IsOver())
        co_return;
    Sound_Manager::Play_BGM("Etc");
    co_await PopUpManager::UntilClosed(PopUpManager::ShowPopUp(PopUpState::Popup_ComicTuto));
    SendEvent(ProgressionStatus::Complete, kStep);
    // Holds the next popup back while the player is still choosing a buff.
    const std::function<bool()> isChoosing = [] { return PopUpManager::IsPopupShowing(PopUpState::Popup_Buff); };
    co_await While(isChoosing);
    if (IsOver())
        co_return;
    PopUpManager::ShowPopUp(PopUpState::Popup_TimeCharge);
    Sound_Manager::Stop_Sound(Sound_Type::Bgm);
    Sound_Manager::Play_Sound("FirstBattle_Horn");
    co_await Delay(kToMusic);
    GameManager::Play_BGM();
    // The first second is already spent, so this waits three more and the hint comes four seconds
    // after the horn.
    co_await Delay(kToHint - kToMusic);
    // `isPadDrag` is true only while the pad is held, so somebody who moved earlier and let go
    // still gets the hint.
    if (isPadDrag || !LocalSaving::GetOption().heroSelf || IsOver())
        co_return;
    if (auto* hint = PopUpManager::ShowPopUp<Popup_Tuto>())
        hint->SetState(InGameTutoType::MovePad);
}

void TutoManager::UnitCreated(const BattleEntity* unit)
{
    if (tutoType == TutoType::Tuto_1 && unit && unit->team == kPlayer)
        NextFrame(this, 1, [this] { HintMerge(); }); // the tray shows the unit by then
}

// Points at the first card that can be merged, in the order in which the kinds came.
void TutoManager::HintMerge()
{
    // Leaves `_mixTuto` alone when it can't point yet, so the next unit created tries again.
    if (_mixTuto || !GameManager::Indata()._merge.empty() || !ShopAreaManager::instance)
        return;
    const std::vector<Ref<ShopUnitCard>>& tray = ShopAreaManager::instance->listShopUnitCards;
    // Goes through the roster and not the tray, because the tray shows the newest kind first. The
    // tray is only asked whether that kind's merge button is on show.
    for (const UnitManager::Card& card : UnitManager::GetMyCards()) {
        const auto* shown =
            FindIf(tray, [&card](const auto& one) { return one->unitType == card->t && one->IsAvailableToMerge(); });
        if (!shown)
            continue;
        // Set once a card has been found, so that later units don't move the hand.
        _mixTuto = true;
        Point(*(*shown)->GetMergeTr(), IsMix);
        return;
    }
}

Task<> TutoManager::TeachCombining()
{
    constexpr float kBefore = 3, kAfter = 1;
    co_await Delay(kBefore);
    co_await Talk(Talks::Combine);
    co_await Delay(kAfter);
    // Talk returns at once if the battle is over, so this must be checked again before cards are
    // given away.
    if (IsOver())
        co_return;
    _mixTuto = true; // the new cards may make a pair, which must not draw the hand away
    // Gives the full set whatever the player already holds. ButtonClicked later replaces only what
    // is lacking.
    for (const UnitType material : UnitHelper::GetMergeUnits(kFirstLegend))
        UnitManager::AddMyUnitCard(material);
    if (Object* recipes = TrTuto::TryGetTr(TutoType::Bt_Merge))
        Point(*recipes, IsRecipes);
}

// ---- The second map: doors, and how the fallen come back

void TutoManager::KelmirOpen(RoomType type, bool wasCleared)
{
    // A start room that was cleared before doesn't teach again.
    if (tutoType == TutoType::Tuto_2 && type == RoomType::Start && !wasCleared)
        Run(TeachDoors());
}

Task<> TutoManager::TeachDoors()
{
    co_await Talk(Talks::Doors);
    if (Object* map = TrTuto::TryGetTr(TutoType::InGame_Option))
        Point(*map, IsMix);
    // Needed only for the ways to the doors. The hand above is shown without them too.
    if (!Kelmir_Complexity::instance || !MapObjManager::instance)
        co_return;
    for (const Kelmir* door : Kelmir_Complexity::instance->GetKelmirOpens())
        MapObjManager::instance->CreateWay(door->GetOpenEfPosition());
}

void TutoManager::UnitReturned(const BattleEntity* unit)
{
    const bool isOwn = unit && unit->team == kPlayer && unit->GetSort() == UnitSort::Unit;
    const auto waits = [](const UnitManager::Card& card) { return card->reviveTimer > 0; };
    if (tutoType != TutoType::Tuto_2 || _reviveTuto || !isOwn || std::ranges::none_of(UnitManager::GetMyCards(), waits))
        return;
    // Set before the coroutine starts, since that waits first: a second unit that returns during
    // the wait would otherwise start the lesson again.
    _reviveTuto = true;
    Run(TeachReturns());
}

// The card of a fallen unit is shown above the talk, and its time runs on while the battle stands still.
Task<> TutoManager::TeachReturns()
{
    constexpr float kBefore = 2;
    co_await Delay(kBefore);
    if (!ShopAreaManager::instance)
        co_return;
    const std::vector<Ref<ShopUnitCard>> tray = ShopAreaManager::instance->listShopUnitCards;
    // A gauge below 1 means that a card of this kind is coming back, as ShopUnitCard::OnFrame
    // fills it otherwise. Hidden cards can't be pointed out and are passed over.
    const auto* shown = FindIf(
        tray, [](const auto& card) { return card->object->ActiveInHierarchy() && card->GetGauge()->amount < 1; });
    if (!shown)
        co_return;
    // Kept as a Ref across the talk and tested afterwards, before its order is cleared.
    const Ref<Object> card = (*shown)->object;
    const auto& own = UnitManager::GetMyCards();
    const auto* fallen = FindIf(own, [type = (*shown)->unitType](const UnitManager::Card& one) {
        return one->t == type && one->reviveTimer > 0;
    });
    // From here until the talk closes, OnLateFrame runs this card's timer. The shared pointer
    // keeps its data alive even if the roster drops the card.
    returning = fallen ? *fallen : nullptr;
    SetOrder(*card, kOverPopups);
    co_await Talk(Talks::Returns);
    returning = nullptr;
    if (card)
        ClearOrder(*card);
}

void TutoManager::OnLateFrame()
{
    // Works only while the time scale is 0, which is why it counts with real time. The check for a
    // timer at or below 0 makes the revival happen once: 0.01 left minus a frame of 0.016 revives
    // now, and the next frame stops here.
    if (!returning || returning->reviveTimer <= 0 || Time::Scale() > 0)
        return;
    returning->reviveTimer -= Time::RealDelta();
    if (returning->reviveTimer <= 0 && Contains(UnitManager::GetMyCards(), returning)) // he may have merged it
        UnitManager::ReviveUnit(returning, true);
}

// ---- The third map: red rooms

void TutoManager::KelmirRoomChanged(const Room* room)
{
    if (answer) // a player who walks on no longer needs the hand
        Ef_TouchHand_InGame::Delete();
    // Without this, a later press of that button would still be taken as the answer to a hand that
    // is gone.
    answer = nullptr;
    if (tutoType == TutoType::Tuto_3 && !_redTuto && room && room->roomType == RoomType::Red)
        Run(TeachRedRoom(room->id));
}

// Says nothing if the player has left the room meanwhile, or has won it.
Task<> TutoManager::TeachRedRoom(int room)
{
    constexpr float kBefore = 2;
    co_await Delay(kBefore);
    const KelmirWorldData& run = Kelmir_Complexity::kelmir;
    // The order matters: the flag is set only if the player is still in the uncleared room, so
    // leaving early keeps the lesson for another red room. Somebody who leaves and returns within
    // the delay has two of these waiting; the first sets the flag, and the second finds it set and
    // ends.
    if (run.roomID != room || run.IsCleared(room) || std::exchange(_redTuto, true))
        co_return;
    co_await Talk(Talks::RedRoom);
}

// ---- Means

Task<> TutoManager::Talk(int idx)
{
    // Without a popup the caller goes on at once, so waiting for Talk doesn't prove that anything
    // was shown.
    auto* popup = IsOver() ? nullptr : PopUpManager::ShowPopUp<Popup_Talk_Tuto>();
    if (!popup)
        co_return;
    popup->SetTalk(idx);
    co_await PopUpManager::UntilClosed(popup);
}

void TutoManager::Point(Object& target, IsAnswer newAnswer)
{
    Ef_TouchHand_InGame::Delete(); // only one hand at a time
    // Replaces the answer of an earlier step, whose button then no longer counts.
    answer = newAnswer;
    if (auto* hand = EffectManager::Create<Ef_TouchHand_InGame>(Ef_Type::Ef_TouchHand_InGame, &target))
        hand->PointAt(target);
}

void TutoManager::ButtonClicked(Component* button)
{
    const auto* pressed = dynamic_cast<UiButton*>(button);
    if (!answer || !pressed || !answer(*pressed))
        return;
    // The function pointer tells which step is waiting, so this has to come before `answer` is
    // cleared.
    if (answer == IsRecipes) // parts of the promised legend that were merged in the tray instead are given again
        for (const UnitType material : UnitManager::GetNeedForMix(kFirstLegend))
            UnitManager::AddMyUnitCard(material);
    answer = nullptr;
    Ef_TouchHand_InGame::Delete();
}

void TutoManager::SendEvent(ProgressionStatus status, const std::string& key)
{
    const OutGameData& loadout = GameManager::outData();
    const double now = Time::RealNow();
    // `emplace` keeps an existing entry, so the first event of a key sets its start. Start at 10.0
    // sends a time of 0; Complete at 12.5 finds 10.0 and sends a score of 2500 and a time of 2.5.
    const double since = _dictTimer.emplace(key, now).first->second;
    const int score = status == ProgressionStatus::Complete ? static_cast<int>((now - since) * 1000) : 0;
    AnalyticsManager::ProgressionEvent(status, Format("Map_{0}", loadout.mapId),
                                       Format("Stage_{0}", loadout.mapStage()), key, score);
    AnalyticsManager::SendEvent(std::string(EnumName(tutoType)),
                                {{"ParamValue", key},
                                 {"Status", status == ProgressionStatus::Complete ? "Complete" : "Start"},
                                 {"Time", static_cast<float>(now - since)}});
}
