// The monthly dice board: dice lead a piece from gift to gift, and stars open more. The service rolls.
#pragma once

#include "core/shop/ui_reward_element.h"
#include "engine/animation/animator.h"
#include "engine/widgets/scroll_view.h"
#include "lobby/events/event_popup.h"
#include "lobby/quests/ui_score_reward_element.h"
#include "rules/charts/chart_manager.h"
#include "rules/dir.h"

enum class BoardCellType : int32_t
{
    Reward,
    Start,
    GoTo_Bottom,
    GoTo_Right
};

class BoardCell final : public Component
{
public:
    static void Describe(TypeBuilder<BoardCell>& type);

    void SetUi(const ChartRow& row);
    void ShowEf();
    Dir GetDir() const { return dir; }

private:
    Ref<UiRewardElement> uiReward;
    Ref<Object> start, arrow, ef;
    Ref<RectTransform> way; // to the next cell
    Ref<Image> ground;
    Dir dir{};
};

class BoardPlayer final : public Component // the piece
{
public:
    static void Describe(TypeBuilder<BoardPlayer>& type) { FIELDS(type, trImage, animator); }

    void SetDir(Dir dir);
    void PutOn(const BoardCell& cell);
    void GoTo(const BoardCell& cell);

private:
    Ref<Image> trImage;
    Ref<Animator> animator;
};

class BoardTap_MainGame final : public EventTap
{
public:
    static void Describe(TypeBuilder<BoardTap_MainGame>& type);

    void OnCreated() override;
    void UpdateUi() override;

    void OnClick_Dice(bool all);
    void OnClick_BuyTicket();
    void OnClick_Tip();

private:
    Task<> Roll(bool all);
    Task<> Walk(std::vector<int> path);
    void Finish(const std::vector<Reward>& rewards);
    void ShowStars();
    void OnClicked_GetReward(int milestone);

    Ref<BoardPlayer> _boardPlayer;
    std::vector<Ref<BoardCell>> listCells; // row by row, as the service counts them
    std::vector<Ref<UiScoreRewardElement>> listScoreElements;
    Ref<ScrollView> _scrollRect;
    Ref<RectTransform> _rectGauge;
    Ref<Label> tDice, _tStar, tLeftTime;
    Ref<Object> oRollAll;
    Ref<UiTimeFlow> uiTimeFlow;
    Task<> rolling;
};

class Popup_Board final : public EventPopup
{
};

class Popup_DiceResult final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_DiceResult>& type);

    void OnShown() override;
    void ShowDice(int dice) { Run(Tumble(dice)); } // after some other faces
    void OnClick_OutSide();                        // shows the result at once, then closes
    void ShowExample() override { ShowDice(5); }

private:
    Task<> Tumble(int dice);
    void ShowFace(int face);

    Ref<Image> icon;
    Ref<Label> tDice;
    Ref<Animator> animator;
    int cnt = 0; // faces to come before the result
};
