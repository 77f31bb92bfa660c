// The passes that last a month: that of the season and that of the event. Missions bring them forward, missing points
// are for sale, and so are two more tracks.
#pragma once

#include "core/widgets/ui_time_flow.h"
#include "lobby/passes/pass_popup.h"

class MonthPass : public PassPopup
{
public:
    static void Describe(TypeBuilder<MonthPass>& type);

    void OnCreated() override;
    void OnShown() override;

    void OnClick_Super() { Run(Buy(What().battle, 0), Alive); }
    void OnClick_Hyper() { Run(Buy(What().dark, 0), Alive); }
    void OnClick_Mission();

protected:
    struct Offer
    {
        PassKind kind;
        ShopID battle, dark;
        PopUpState missions, points;
    };
    virtual const Offer& What() const = 0;
    virtual DateTime End(DateTime now) const = 0;

    void UpdateUi() override;

private:
    static constexpr int kPerLevel = 50;

    PassKind Kind() const override { return What().kind; }
    int Score() const override { return Pass().score; }
    int Grade(int place) const override;
    int CountsFrom(int next) const override { return next - kPerLevel; }
    void BuyPoints();

    Ref<UiTimeFlow> uiTimeFlow;
    Ref<UiRewardElement> extraReward; // comes with the first level of the dark track
};

class Popup_SeasonPass final : public MonthPass
{
public:
    static void Describe(TypeBuilder<Popup_SeasonPass>& type);

    void OnClick_GetExtraBox(); // shows what is in it as long as it cannot be claimed
    void OnClick_Info();

private:
    const Offer& What() const override;
    DateTime End(DateTime now) const override;
    void UpdateUi() override;

    Ref<Object> trExtra, oExtraBoxTicker;
    Ref<Image> extraGauge;
    Ref<Label> tExtraExp;
};

class Popup_EventPass final : public MonthPass
{
private:
    const Offer& What() const override;
    DateTime End(DateTime now) const override;
};

// Sells the points that are missing to the next level; each pass has one.
class Popup_SPassBuyScore final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_SPassBuyScore>& type);

    void SetUi(PassKind passKind, int newScore, int next);
    void ShowExample() override { SetUi(PassKind::Season, 20, 50); }

    void OnClick_Buy();

private:
    Task<> Buy();

    Ref<Label> tExplain;
    Ref<class UiPrice> price;
    PassKind kind{};
    int score = 0, needDia = 0;
};
