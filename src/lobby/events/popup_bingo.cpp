/*
 * Draws the bingo board and its flower shop from the saved record, and sends the player's draws,
 * claims and exchanges to the service. A draw goes from OnClick_Draw through TipOnce to Draw,
 * which sends it by Use, lets TurnUp play the cells that changed and then calls UpdateUi for the
 * rest. The drawing task is shared: OnClick_Draw does nothing while it runs, and UpdateUi stops
 * it. Rows of one chart serve both as rewards on the board and as goods in the shop.
 */
#include "lobby/events/popup_bingo.h"

#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/shop/item_previews.h"
#include "core/shop/prices.h"
#include "core/shop/shop_helper.h"
#include "core/sound/sound_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"
#include "session/api/event_actions.h"

#include <algorithm>

namespace {

using Quests::Bingo;

constexpr size_t kLines = 3; // make a board complete
constexpr int kManyTickets = 10;

const AtStart bingo{[] {
    Types::Add<Popup_Bingo, Popup_BingoShopExchange, BingoTap_MainGame, BingoTap_Shop, BingoCell_Grid, BingoCell_Reward,
               UiBingoShopElement>();
}};

Bingo& Record()
{
    return QuestData::info().bingo_26_10;
}

const ChartRow& RowOf(int id)
{
    return ChartManager::GetChart(Chart::Chart_Bingo).Row(id);
}

} // namespace

// ---- The board

void BingoCell_Grid::Describe(TypeBuilder<BingoCell_Grid>& type)
{
    FIELDS(type, uiReward, animator);
}

void BingoCell_Grid::SetUi(int row)
{
    if (row != 0) {
        uiReward->SetReward(Bingo::GetReward(row));
        uiReward->SetCallBack({});
    } else
        uiReward->SetCallBack([](UiRewardElement&) {}); // face down, the last reward's info must not open
    animator->Play(row != 0 ? "Face" : "Back");
}

void BingoCell_Grid::ShowEf()
{
    animator->Play("Turn");
    Sound_Manager::Play_Sound("Unit_Put");
}

void BingoCell_Reward::Describe(TypeBuilder<BingoCell_Reward>& type)
{
    FIELDS(type, uiReward, oLock);
}

void BingoCell_Reward::SetUi(int row)
{
    if (row != 0)
        uiReward->SetReward(Bingo::GetReward(row));
}

void BingoCell_Reward::SetUnLock(bool isComplete)
{
    oLock->SetActive(!isComplete);
    uiReward->ShowEf(isComplete);
}

void BingoTap_MainGame::Describe(TypeBuilder<BingoTap_MainGame>& type)
{
    FIELDS(type, tTicketCnt, tResetCnt, tBtnDraw, tLeftTime, onOff, oDrawAll, trPreview, oBoxReady, listGrids,
           listRewards, gauge, uiTimeFlow);
    OPERATIONS(type, OnClick_Draw, OnClick_GetSuperReward, OnClick_GetTicket, OnClick_Info);
}

void BingoTap_MainGame::UpdateUi()
{
    // Draw waits on this same task, so stopping it also lets Draw go on to the rewards.
    drawing.Stop(); // all of it is shown now
    const Bingo& bingo = Record();
    ShowRows(listGrids, bingo.l_b, &BingoCell_Grid::SetUi);
    const std::vector<int> complete = bingo.CheckBingo();
    for (size_t line = 0; line < std::min(listRewards.size(), bingo.l_p.size()); ++line) {
        listRewards[line]->SetUi(bingo.l_p[line]);
        listRewards[line]->SetUnLock(Contains(complete, static_cast<int>(line)));
    }
    onOff->Set(complete.size() < kLines);
    tTicketCnt->text = std::to_string(bingo.ticket);
    tBtnDraw->text = Lan::Get(bingo.ticket < 1 ? "BingoTicket_Purchase" : "Str_Draw");
    oDrawAll->SetActive(bingo.ticket > 1);

    // The number of boxes already taken is the index in EXTRA of what the next one needs. With
    // r_cnt at 3 and a need of 10 the label reads 3/10 and the gauge stands at 0.3; when no box is
    // left, the gauge is full.
    const size_t boxes = bingo.l_r.size();
    const bool isLeft = boxes < Bingo::EXTRA.size();
    tResetCnt->text = isLeft ? Format("{0}/{1}", bingo.r_cnt, Bingo::EXTRA[boxes]) : Lan::Get("Str_Max");
    gauge->amount = isLeft ? static_cast<float>(bingo.r_cnt) / static_cast<float>(Bingo::EXTRA[boxes]) : 1;
    oBoxReady->SetActive(bingo.IsAbleToGetExtraBox());
    CountDown(*uiTimeFlow, *tLeftTime);
}

void BingoTap_MainGame::OnClick_Draw(bool all)
{
    if (!drawing.IsDone() || !CheckRunning(MonthlyEventType::Bingo))
        return;
    // A complete board needs no ticket: the click claims the gifts of its lines and brings the
    // next board.
    if (Record().CheckBingo().size() >= kLines) {
        Run(Claim(API::ResetBingo(1)), Alive);
        return;
    }
    // TipOnce may call this later, after its tip, so the tickets are counted here and not before.
    const auto draw = IfAlive(this, [this, all] {
        if (Record().ticket < 1)
            OnClick_GetTicket();
        else
            Run(Draw(all), Alive);
    });
    // With 10 tickets a single draw can bring the tip; with 9, or when all are drawn at once, it
    // does not.
    TipOnce("Str_EventTip", !all && Record().ticket >= kManyTickets, draw);
}

Task<> BingoTap_MainGame::Draw(bool all)
{
    // A copy from before the request: the answer changes l_b, and TurnUp finds the new cells by
    // the difference.
    const std::vector<int> before = Record().l_b;
    const std::function<int()> held = [] { return Record().ticket; };
    const ApiCallBack done = co_await Use(all, held, API::DrawBingo);
    if (!done.success)
        co_return;
    drawing = Run(TurnUp(before)); // ends when the player looks elsewhere
    const std::function<bool()> isOver = [cells = drawing] { return cells.IsDone(); };
    co_await Until(isOver);
    if (all) // a single reward is seen in its cell
        ShopHelper::ShowRewardPopup(Reward::Combine(done.listRewards));
    // TurnUp showed just the cells and the tickets; the lines, the button and the gauge follow
    // here.
    UpdateUi();
}

// Turns up the newly drawn cells, one after another.
Task<> BingoTap_MainGame::TurnUp(std::vector<int> before)
{
    // Five new cells take 5 * 0.12 + 0.6 = 1.2 seconds.
    constexpr float kStep = 0.12f, kLook = 0.6f; // seconds
    const std::vector<int> now = Record().l_b;
    tTicketCnt->text = std::to_string(Record().ticket);
    for (size_t cell = 0; cell < std::min(now.size(), before.size()); ++cell)
        if (now[cell] != before[cell]) {
            listGrids[cell]->SetUi(now[cell]);
            listGrids[cell]->ShowEf();
            co_await Delay(kStep, Clock::Real);
        }
    co_await Delay(kLook, Clock::Real);
}

void BingoTap_MainGame::OnClick_GetSuperReward()
{
    constexpr int kFirst = 5; // grades of the two boxes
    // Grade 5 for the first box, 6 once l_r has an entry. While the box is not ready, a random
    // item of the same grade is previewed instead.
    const int grade = kFirst + (Record().l_r.empty() ? 0 : 1);
    if (Record().IsAbleToGetExtraBox())
        Run(Claim(API::GetExtraBoxReward(static_cast<ItemGrade>(grade))), Alive);
    else {
        auto* preview = PopUpManager::ShowPopUp<Popup_ItemPreview>();
        preview->SetReward({{.t = RewardType::RandItem, .id = grade, .c = 1}});
        preview->PointAt(*trPreview);
    }
}

void BingoTap_MainGame::OnClick_GetTicket()
{
    // Must come before buyTicket is read, or yesterday's purchases would still count against
    // today's limit.
    Record().CheckTimer(ServerClock::Now()); // tickets are sold anew since midnight
    if (CheckRunning(MonthlyEventType::Bingo))
        AskHowMany({.title = "BingoTicket_Purchase",
                    .type = RewardType::BingoTicket,
                    .left = Bingo::MAX_TICKET - Record().mission.buyTicket,
                    .price = Bingo::TICKET_COST},
                   API::BuyBingoTicket);
}

void BingoTap_MainGame::OnClick_Info()
{
    Popup_Info::Explain("Bingo_Info", {"Bingo_Info_1", "Bingo_Info_2", "Bingo_Info_3", "Bingo_Info_4", "Bingo_Info_5",
                                       "Bingo_Info_6", "Bingo_Info_7"});
}

// ---- The flower shop

void UiBingoShopElement::Describe(TypeBuilder<UiBingoShopElement>& type)
{
    FIELDS(type, uiReward, tPrice, tLeftCnt, oExchange, oComplete);
    OPERATIONS(type, OnClick_Exchange);
}

void UiBingoShopElement::SetUi(int newRow, std::function<void(int)> newOnClicked)
{
    // Set first, because Price() reads it.
    row = newRow;
    onClicked = std::move(newOnClicked);
    const int max = RowOf(row).Int("Max");
    const Reward good = Bingo::GetReward(row);
    // A good that the player already owns counts as sold out, whatever was bought here: with a Max
    // of 1 it reads 0 / 1. Otherwise a Max of 5 with 2 bought reads 3 / 5.
    const int left = HeroData::info().HasAll(good) ? 0 : max - Record().shop.GetBuyCount(row);
    uiReward->SetReward(good);
    tPrice->text = std::to_string(Price());
    tPrice->color = UiPrice::ColorOf(Record().seed, Price());
    tLeftCnt->text = Format("{0} / {1}", left, max);
    oExchange->SetActive(left > 0);
    oComplete->SetActive(left <= 0);
}

int UiBingoShopElement::Price() const
{
    return RowOf(row).Int("Price");
}

void UiBingoShopElement::OnClick_Exchange()
{
    // Compared again at the click, with the flowers held by then. Too few of them end it here,
    // without a request.
    if (Record().seed < Price())
        ShopHelper::NoCost({.t = RewardType::BingoFlower});
    else
        onClicked(row);
}

void BingoTap_Shop::Describe(TypeBuilder<BingoTap_Shop>& type)
{
    FIELDS(type, listElements, tSeed, tLeftTime);
}

void BingoTap_Shop::UpdateUi()
{
    constexpr int kGoods = 2; // the "Sort" of rows that are for sale
    std::vector<int> goods;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Bingo))
        if (row.Int("Sort") == kGoods)
            goods.push_back(row.id);
    // The callback gets the chart row, not the place in the list. Claim then redraws the shop with
    // the new counts.
    ShowRows(listElements, goods, [this](UiBingoShopElement& element, int row) {
        element.SetUi(row, [this](int chosen) { Run(Claim(API::BingoShopExchange(chosen)), Alive); });
    });
    tSeed->text = std::to_string(Record().seed);
    const TimeSpan left = QuestHelper::GetEnd(QuestHelper::End::Event) - ServerClock::Now();
    // Hidden from the moment the event ends, so that a negative time is not seen.
    tLeftTime->object->SetActive(left > TimeSpan());
    tLeftTime->text = Format(Lan::Get("Str_EventShopLeft"), left.Days(), left.Hours());
}

void Popup_BingoShopExchange::Describe(TypeBuilder<Popup_BingoShopExchange>& type)
{
    FIELDS(type, tapShop);
}

void Popup_BingoShopExchange::OnShown()
{
    // No EventPopup surrounds the tab here, so the popup itself draws it at each showing.
    tapShop->UpdateUi();
}
