/*
 * Shows the dice board from the saved record: the piece on its cell, the dice left and the
 * milestones that stars reach. A roll goes from OnClick_Dice through TipOnce to Roll, where Use
 * sends it and the answer brings the die's number, the cells to pass and the rewards. For a single
 * die Popup_DiceResult tumbles and Walk moves the piece; Finish then shows the rewards and redraws
 * from the record. The rolling task spans all of this, and clicks on the dice are ignored until it
 * is done.
 */
#include "lobby/events/popup_board.h"

#include "core/assets/atlas_loader.h"
#include "core/local/local_saving.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/shop/popup_acquired_item.h"
#include "core/shop/popup_select_reward.h"
#include "core/shop/shop_helper.h"
#include "core/sound/sound_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/input/first_look.h"
#include "engine/storage/preferences.h"
#include "engine/templates/type_builder.h"
#include "rules/heroes/hero_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/save/server_data.h"
#include "session/api/event_actions.h"

namespace {

using Quests::Board;

constexpr int kManyDice = 10;

const AtStart board{[] { Types::Add<Popup_Board, Popup_DiceResult, BoardTap_MainGame, BoardCell, BoardPlayer>(); }};

Board& Record()
{
    return QuestData::info().board_26_10;
}

} // namespace

// ---- Cells and the piece

void BoardCell::Describe(TypeBuilder<BoardCell>& type)
{
    FIELDS(type, uiReward, start, arrow, way, ef, ground);
}

void BoardCell::SetUi(const ChartRow& row)
{
    constexpr Color kGift{0.55f, 0.47f, 0.78f, 1}, kStart{0.35f, 0.8f, 0.3f, 1}, kArrow{1, 0.76f, 0.18f, 1};
    const auto type = static_cast<BoardCellType>(row.Int("Type"));
    const bool isGift = type == BoardCellType::Reward, isStart = type == BoardCellType::Start;
    dir = static_cast<Dir>(row.Int("Dir"));
    uiReward->object->SetActive(isGift);
    if (isGift)
        uiReward->SetReward(Reward::GetReward(row.Text("Reward")));
    ground->color = isGift ? kGift : isStart ? kStart : kArrow;
    start->SetActive(isStart);
    arrow->SetActive(!isGift && !isStart);
    arrow->SetLocalRotation(type == BoardCellType::GoTo_Right ? -90 : 180); // its picture points up

    // The direction follows from the ids: from 4 to 5 the way leads right, to 3 left, to 11 down,
    // and from 11 to 4 up. A step other than 1 or -1 counts as a change of row.
    const int step = row.Int("Next") - row.id;
    const Vec2 toNext = step == 1 ? Vec2{1, 0} : step == -1 ? Vec2{-1, 0} : step > 0 ? Vec2{0, -1} : Vec2{0, 1};
    way->object->LookAlong(toNext);
    way->SetAnchoredPosition(toNext * way->AnchoredPosition().Length());
}

void BoardCell::ShowEf()
{
    ef->SetActive(false); // from its beginning
    ef->SetActive(true);
}

void BoardPlayer::SetDir(Dir dir)
{
    trImage->object->SetMirrored(dir == Dir::Left || dir == Dir::Up);
}

void BoardPlayer::PutOn(const BoardCell& cell)
{
    const UserEquipped::Preset& preset = LocalSaving::GetEquipped().GetPreset();
    trImage->sprite =
        AtlasLoader::GetSprite(HeroHelper::GetHeroLobbyIcon(preset.heroType, preset.GetSkinID(preset.heroType)));
    // A hop that still runs would go on moving the piece away from the place set next.
    Tween::KillAll(object);
    object->SetPosition(cell.object->Position());
    SetDir(cell.GetDir());
}

void BoardPlayer::GoTo(const BoardCell& cell)
{
    SetDir(cell.GetDir());
    animator->Play("Hop");
    // Half of Walk's step of 0.2 seconds, so a hop has ended before the next begins.
    Tween::Move(object, cell.object->Position(), 0.1f).RealTime();
}

// ---- The board

void BoardTap_MainGame::Describe(TypeBuilder<BoardTap_MainGame>& type)
{
    FIELDS(type, _boardPlayer, listCells, listScoreElements, _scrollRect, _rectGauge, tDice, _tStar, tLeftTime,
           oRollAll, uiTimeFlow);
    OPERATIONS(type, OnClick_Dice, OnClick_BuyTicket, OnClick_Tip);
}

void BoardTap_MainGame::OnCreated()
{
    ShowRows(listCells, ChartManager::GetChart(Chart::Chart_BoardCell), &BoardCell::SetUi);
}

void BoardTap_MainGame::UpdateUi()
{
    LayoutNow(*object); // the piece stands where its cell is
    // Both checks may change the record, so they come before the piece, the dice and the stars are
    // read from it.
    Record().CheckInit(ServerClock::Now());
    Record().CheckTimer(ServerClock::Now());
    _boardPlayer->PutOn(*listCells.at(static_cast<size_t>(Record().idx)));
    tDice->text = std::to_string(Record().d);
    oRollAll->SetActive(Record().d > 1);
    ShowStars();
    CountDown(*uiTimeFlow, *tLeftTime);
}

void BoardTap_MainGame::ShowStars()
{
    constexpr float kCellWidth = 150; // of a milestone
    const ChartTable& milestones = ChartManager::GetChart(Chart::Chart_Board);
    const int stars = Record().s;
    int reached = 0, from = 0, to = 0; // the milestones around the present number
    int claimable = -1;
    ShowRows(listScoreElements, milestones, [&](UiScoreRewardElement& cell, const ChartRow& row) {
        const int need = row.Int("Etc");
        const bool isClaimed = Record().IsAlreadyGet(row.id);
        cell.SetReward(Reward::GetReward(row.Text("Reward")));
        cell.SetUi(row.id, need, stars >= need, isClaimed,
                   [this](UiScoreRewardElement& claimed) { OnClicked_GetReward(claimed.idx); });
        if (stars >= need) {
            ++reached;
            from = need;
        } else if (to == 0)
            to = need;
        if (claimable < 0 && cell.IsGetAble())
            claimable = row.id;
    });
    // Each milestone takes 150 of the gauge, however far apart the needs are; they must come in
    // rising order. With needs of 10, 20 and 40 and 25 stars, reached is 2 and part is (25 - 20) /
    // (40 - 20) = 0.25, which makes a width of 337.5. When all are reached, to stays 0 and part is
    // 0.
    const float part = to > 0 ? static_cast<float>(stars - from) / static_cast<float>(to - from) : 0;
    _tStar->text = std::to_string(stars);
    _rectGauge->SetWidth((static_cast<float>(reached) + part) * kCellWidth);
    if (claimable < 0)
        return;
    LayoutNow(*_scrollRect->object); // the milestones may just have been made
    // Ids count from 0: of 7 milestones, id 3 gives 3 / 6 = 0.5, the middle, and id 6 gives the
    // end.
    _scrollRect->SetPosition({static_cast<float>(claimable) / static_cast<float>(milestones.size() - 1), 0}); // whole
}

void BoardTap_MainGame::OnClicked_GetReward(int milestone)
{
    const std::string_view gift = ChartManager::GetData(Chart::Chart_Board, milestone, "Reward");
    const auto claim = IfAlive(this, [this, milestone](std::vector<Reward> chosen) {
        Run(Claim(API::GetBoardStackReward(milestone, std::move(chosen))), Alive);
    });
    Popup_SelectReward::ResolveSelectRewards({Reward::GetReward(gift)}, claim);
}

// ---- Dice

void BoardTap_MainGame::OnClick_Dice(bool all)
{
    if (!rolling.IsDone() || !CheckRunning(MonthlyEventType::Board))
        return;
    // The dice are counted when this is called, which may be after the tip. Keeping the task in
    // rolling makes request, tumble and walk count as one roll.
    const auto roll = IfAlive(this, [this, all] {
        if (Record().d < 1)
            OnClick_BuyTicket();
        else
            rolling = Run(Roll(all), Alive);
    });
    TipOnce("Str_DiceTip", !all && Record().d >= kManyDice, roll);
}

Task<> BoardTap_MainGame::Roll(bool all)
{
    const std::function<int()> held = [] { return Record().d; };
    const ApiCallBack done = co_await Use(all, held, API::RollDice);
    if (!done.success)
        co_return;
    // For all dice at once there is neither tumble nor walk: UpdateUi in Finish puts the piece on
    // its last cell.
    if (!all) {
        // Just the number for now, since UpdateUi would already set the piece on the cell where
        // the roll ends.
        tDice->text = std::to_string(Record().d);
        auto* result = PopUpManager::ShowPopUp<Popup_DiceResult>();
        result->ShowDice(done.etc);
        co_await PopUpManager::UntilClosed(result);
        // A task of its own, so that if it is cut short, Roll still goes on to Finish and the
        // rewards are shown.
        const Task<> walk = Run(Walk(done.list)); // ends when the player looks elsewhere
        const std::function<bool()> isOver = [walk] { return walk.IsDone(); };
        co_await Until(isOver);
    }
    Finish(done.listRewards);
}

Task<> BoardTap_MainGame::Walk(std::vector<int> path)
{
    // Six cells take 6 * 0.2 + 0.2 = 1.4 seconds; the extra step lets the last hop be seen before
    // the rewards.
    constexpr float kStep = 0.2f; // seconds
    for (const int idx : path) {
        BoardCell& cell = *listCells.at(static_cast<size_t>(idx));
        _boardPlayer->GoTo(cell);
        cell.ShowEf();
        Sound_Manager::Play_Sound("Unit_Put", 0.6f);
        co_await Delay(kStep, Clock::Real);
    }
    co_await Delay(kStep, Clock::Real);
}

void BoardTap_MainGame::Finish(const std::vector<Reward>& rewards)
{
    constexpr const char* kToldNoDice = "NoDice";
    if (!rewards.empty())
        ShopHelper::ShowRewardPopup(Reward::Combine(rewards))->AddCallBack(IfAlive(this, [this] {
            // Dice are offered when the rewards close, while the tab is still shown and no dice
            // are left. The preference is set first, so the offer does not come by itself again.
            if (!ActiveAndEnabled() || Record().d > 0 || Preferences::Has(kToldNoDice))
                return;
            Preferences::Set(kToldNoDice, 1);
            OnClick_BuyTicket();
            if (const UIPopUp* offer = PopUpManager::GetPopup(PopUpState::Popup_RewardBuy))
                FirstLook::LookOnly(*offer->object, FirstLook::kToLetGo); // with its price where he taps
        }));
    UpdateUi();
}

void BoardTap_MainGame::OnClick_BuyTicket()
{
    Record().CheckTimer(ServerClock::Now()); // dice are sold anew since midnight
    if (CheckRunning(MonthlyEventType::Board))
        AskHowMany({.title = "Str_BoardTicketPurchase",
                    .type = RewardType::BoardDice,
                    .left = Board::MAX_TICKET - Record().mission.buyTicket,
                    .price = Board::TICKET_COST},
                   API::BuyBoardTicket);
}

void BoardTap_MainGame::OnClick_Tip()
{
    Popup_Info::Explain(
        "Board_Info", {"Board_Info_1", "Board_Info_2", "Board_Info_3", "Board_Info_4", "Board_Info_5", "Board_Info_6"});
}

// ---- Popup_DiceResult

void Popup_DiceResult::Describe(TypeBuilder<Popup_DiceResult>& type)
{
    FIELDS(type, icon, tDice, animator);
    OPERATIONS(type, OnClick_OutSide);
}

void Popup_DiceResult::OnShown()
{
    constexpr int kFaces = 20;
    // Faces still to show, 0.1 seconds each, so about 2 seconds in all. Tumble counts it down and
    // OnClick_OutSide can cut it short.
    cnt = kFaces;
}

Task<> Popup_DiceResult::Tumble(int dice)
{
    animator->Play("Tumble");
    int last = 0;
    while (cnt-- > 0) { // never the same face twice in a row
        // The upper bound is exclusive: 1 to 6 at first, then 1 to 5, where numbers from last
        // upwards move one higher. After a 3, a draw of 2 stays 2, 3 becomes 4 and 5 becomes 6, so
        // the five other faces share the range evenly.
        const int other = MainUiHelper::GetRandom(1, last == 0 ? 7 : 6);
        last = last != 0 && other >= last ? other + 1 : other;
        ShowFace(last);
        co_await Delay(0.1f, Clock::Real);
    }
    ShowFace(dice);
    animator->Play("Rest");
    Sound_Manager::Play_Sound("UpgradeSuccess");
    co_await Delay(1, Clock::Real);
    // Closing lets Roll go on, as it waits for that before the piece walks.
    HideUI();
}

void Popup_DiceResult::ShowFace(int face)
{
    icon->sprite = AtlasLoader::GetSprite(AtlasType::OutGameUI, Format("Dice_Result_{0}", face));
    tDice->text = std::to_string(face);
}

void Popup_DiceResult::OnClick_OutSide()
{
    // With faces left, a click ends the tumble at the loop's next check, within about 0.1 seconds,
    // and the result follows. With none left it closes the popup. The loop leaves cnt at -1, so
    // the test is for less than 1, not for 0.
    if (cnt < 1)
        HideUI();
    else
        cnt = 0;
}
