// The monthly bingo: tickets turn up the cells of a board, lines bring gifts with the next board, and flowers are
// exchanged for goods. The service draws.
#pragma once

#include "core/shop/ui_reward_element.h"
#include "engine/animation/animator.h"
#include "lobby/events/event_popup.h"

class BingoCell_Grid final : public Component // face down until something was drawn into it
{
public:
    static void Describe(TypeBuilder<BingoCell_Grid>& type);

    void SetUi(int row); // of the bingo chart, 0 for none
    void ShowEf();       // turns it up

private:
    Ref<UiRewardElement> uiReward;
    Ref<Animator> animator;
};

class BingoCell_Reward final : public Component // of a line
{
public:
    static void Describe(TypeBuilder<BingoCell_Reward>& type);

    void SetUi(int row);
    void SetUnLock(bool isComplete);

private:
    Ref<UiRewardElement> uiReward;
    Ref<Object> oLock;
};

class BingoTap_MainGame final : public EventTap
{
public:
    static void Describe(TypeBuilder<BingoTap_MainGame>& type);

    void UpdateUi() override;

    void OnClick_Draw(bool all); // or the next board, when this one is complete
    void OnClick_GetSuperReward();
    void OnClick_GetTicket();
    void OnClick_Info();

private:
    Task<> Draw(bool all);
    Task<> TurnUp(std::vector<int> before);

    Ref<Label> tTicketCnt, tResetCnt, tBtnDraw, tLeftTime;
    Ref<OnOff> onOff; // on: the button draws; off: it takes the next board
    Ref<Object> oDrawAll, trPreview, oBoxReady;
    std::vector<Ref<BingoCell_Grid>> listGrids;     // row by row
    std::vector<Ref<BingoCell_Reward>> listRewards; // rows, columns, diagonals
    Ref<Image> gauge;
    Ref<UiTimeFlow> uiTimeFlow;
    Task<> drawing;
};

class UiBingoShopElement final : public Component
{
public:
    static void Describe(TypeBuilder<UiBingoShopElement>& type);

    void SetUi(int newRow, std::function<void(int row)> newOnClicked);
    void OnClick_Exchange();

private:
    int Price() const;

    Ref<UiRewardElement> uiReward;
    Ref<Label> tPrice, tLeftCnt;
    Ref<Object> oExchange, oComplete;
    int row = 0; // of the bingo chart
    std::function<void(int)> onClicked;
};

class BingoTap_Shop final : public EventTap
{
public:
    static void Describe(TypeBuilder<BingoTap_Shop>& type);

    void UpdateUi() override;

private:
    std::vector<Ref<UiBingoShopElement>> listElements;
    Ref<Label> tSeed, tLeftTime;
};

class Popup_Bingo final : public EventPopup
{
};

class Popup_BingoShopExchange final : public UIPopUp // the flower shop alone
{
public:
    static void Describe(TypeBuilder<Popup_BingoShopExchange>& type);

    void OnShown() override;

private:
    Ref<BingoTap_Shop> tapShop;
};
