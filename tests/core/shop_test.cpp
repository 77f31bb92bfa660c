/*
 * Plays the popups for rewards, choices, purchases and errors and the small shop widgets as a
 * player would: with taps, keys and typed text, and frames stepped in between. Results are read
 * back from labels, active flags and callbacks. The tests share a fixture that owns the save and
 * drives the server clock. Some keep the pointer to a popup and use it again after the popup was
 * hidden and shown once more, so they rely on popups being reused. The waits lie close to the
 * timing of the popups, so a slower or faster animation can break a test.
 */
#include "core/core.h"
#include "core/events/event_manager.h"
#include "core/player_files.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/readable.h"
#include "core/scenes/scene_parent.h"
#include "core/shop/item_previews.h"
#include "core/shop/popup_acquired_item.h"
#include "core/shop/popup_reward_buy.h"
#include "core/shop/popup_reward_info.h"
#include "core/shop/popup_select_reward.h"
#include "core/shop/prices.h"
#include "core/shop/shop_helper.h"
#include "core/shop/shop_popups.h"
#include "engine/assets/asset_root.h"
#include "engine/engine.h"
#include "engine/player.h"
#include "engine/templates/template.h"
#include "engine/time/time.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/parts.h"
#include "engine/widgets/text_input.h"
#include "paths.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

#include <gtest/gtest.h>

namespace {

// Takes the place of the real offer popup and only notes what it was asked to offer. The list is
// static because the popup is created from a template and the test has no instance to ask; it
// therefore outlives a test and has to be cleared before use.
class Popup_Offer : public ProductPopup
{
public:
    void SetUi(ShopID shopID, int etc) override { shown.emplace_back(shopID, etc); }

    static inline std::vector<std::pair<ShopID, int>> shown;
};

class ShopParts : public testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        SetAssetRoot(GAME_ASSETS);
        RegisterEngineTypes();
        StartCore();
        // Templates name their components by type, so Popup_Offer has to be registered before a
        // template with it is created.
        Types::Add<Popup_Offer>();
    }
    ShopParts()
    {
        Lan::SetLanguageSource([] { return SystemLanguage::English; });
        // The clock reads the static member whenever it is asked, so a test moves the server time
        // just by assigning to now.
        ServerClock::SetSource([] { return now; });
        now = DateTime(2026, 3, 4, 12);
        ServerData::SetCurrent(&save);
        NewObject("scene").Add<SceneParent>();
    }
    ~ShopParts() override
    {
        // The save is a member of this fixture and is about to go, so the global pointer to it has
        // to be cleared first.
        ServerData::SetCurrent(nullptr);
        EventManager::Initialize();
        Templates::ForgetDefined();
        Loop::Reset();
    }

    static void Run(float seconds)
    {
        // Sixty steps make a second. The added half rounds to the nearest step: 0.25 s gives 15.5,
        // which is cut to 15, and a product that comes out slightly below a whole number doesn't
        // lose a step.
        for (int i = 0; i < static_cast<int>(seconds * 60 + 0.5f); ++i)
            Loop::Step();
    }
    static void Tap(const Component& thing)
    {
        // The click goes to a position on the screen and not to the object, so the layout must be
        // up to date and nothing may lie on top.
        Player::Click(thing.object->Get<RectTransform>()->WorldBounds().Center());
    }
    static void Tap(UIPopUp& popup, std::string_view name)
    {
        Tap(*popup.object->FindBelow(name)->Get<RectTransform>());
    }
    static std::string TextOf(const UIPopUp& popup, std::string_view name)
    {
        return popup.object->FindBelow(name)->Get<Label>()->text;
    }
    static std::vector<UiRewardElement*> Cells(const Object& in) { return in.AllBelow<UiRewardElement>(true); }
    static std::vector<Reward> Read(std::initializer_list<const char*> texts)
    {
        std::vector<Reward> rewards;
        for (const char* text : texts)
            rewards.push_back(Reward::GetReward(text));
        return rewards;
    }

    static inline DateTime now;
    ServerData save;
    PlayerFiles files;
};

// ---- What the player has got

TEST_F(ShopParts, CardsTurnUpOneAfterAnotherAndATapShowsTheRest)
{
    auto* popup = ShopHelper::ShowRewardPopup(Read({"1/12500", "20/1/141/7", "2/300", "3/5"}));
    int closed = 0;
    popup->AddCallBack([&closed] { ++closed; });
    // A card is face up when its "back" is switched off.
    const auto isFaceUp = [](const UiRewardElement* card) { return !card->object->Find("back")->ActiveSelf(); };
    Run(0.25f);
    const auto cards = Cells(*popup->object);
    ASSERT_EQ(cards.size(), 4);
    // After a quarter of a second the first card has turned and the fourth hasn't, which proves
    // that they turn in sequence.
    EXPECT_TRUE(isFaceUp(cards[0]));
    EXPECT_FALSE(isFaceUp(cards[3]));
    // The number is still counting up at this moment, so it must differ from the final one.
    const std::string counting = cards[0]->object->Find("tCount")->Get<Label>()->text;
    EXPECT_NE(counting, "12,500");
    Player::Click({540, 100}); // meant for what was there before
    Player::Strike(Key::Escape);
    Run(0.4f);
    EXPECT_FALSE(isFaceUp(cards[3]));

    Player::Click({540, 100});
    // Without the tap the last card would take longer. Now all of them are open after 0.1 s and
    // the counts stand at their final values.
    Run(0.1f);
    EXPECT_TRUE(std::ranges::all_of(cards, isFaceUp));
    EXPECT_EQ(cards[0]->object->Find("tCount")->Get<Label>()->text, "12,500");
    EXPECT_TRUE(cards[1]->IsEf());
    EXPECT_FALSE(cards[2]->IsEf());
    Player::Click({540, 100}); // too early: he has hardly seen them
    EXPECT_EQ(closed, 0);
    Run(0.3f);

    Tap(*cards[2]); // tells about it
    EXPECT_EQ(PopUpManager::GetFrontPopup()->State(), PopUpState::Popup_RewardInfo);
    // Escape closes only the popup in front, the one about the reward. The click after it reaches
    // the cards and closes them, so the callback has run once.
    Player::Strike(Key::Escape);
    Player::Click({540, 100});
    EXPECT_EQ(closed, 1);
    EXPECT_FALSE(PopUpManager::IsAnyPopupShowing());
}

TEST_F(ShopParts, RewardsCloseThemselvesAlsoWhileTheGameStands)
{
    // Held to the end of the test, so all the waiting below has to work while game time stands
    // still.
    const Time::Request stop = Time::Stop();
    std::vector<Reward> many(60, Reward::GetReward("1/5"));
    auto* popup = ShopHelper::ShowRewardPopup(many, true);
    // Still open after 1.4 s and gone after 1.6 s: the popup closes itself in between, even with
    // 60 cards.
    Run(1.4f);
    EXPECT_TRUE(popup->IsActive());
    EXPECT_EQ(Cells(*popup->object).size(), 60);
    const Object& last = *Cells(*popup->object).back()->object;
    EXPECT_FALSE(last.Find("back")->ActiveSelf());
    const Rect list = popup->object->FindBelow("list")->Get<RectTransform>()->WorldBounds();
    // The lower edge of the last card isn't below that of the list, so the card is in view.
    EXPECT_GE(last.Get<RectTransform>()->WorldBounds().min.y, list.min.y); // the list has followed
    Run(0.2f);
    EXPECT_FALSE(popup->IsActive());

    // The result isn't kept: popup from the first call is used on, as the same object is shown
    // again.
    ShopHelper::ShowRewardPopup(many, true);
    Run(1);
    Tap(*Cells(*popup->object).back()); // reading about a reward keeps the popup open
    // Together two seconds, well past the time at which it closed itself above.
    Run(1);
    EXPECT_TRUE(popup->IsActive());
    PopUpManager::HidePopup(PopUpState::Popup_RewardInfo);
}

TEST_F(ShopParts, RewardsThatComeTogetherAreShownAndClosedOneAfterAnother)
{
    using Counts = std::vector<std::string>;
    Counts seen, closed;
    const auto show = [&closed](const char* count) {
        // The count is captured by value, since the callback runs long after the parameter of show
        // is gone. The list is captured by reference and has to outlive the popups.
        ShopHelper::ShowRewardPopup({Reward::GetReward(std::string("2/") + count)})->AddCallBack([&closed, count] {
            closed.emplace_back(count);
        });
    };
    show("3");
    Run(0.2f);
    for (const char* later : {"4", "5"})
        show(later);
    // The limit of four rounds ends the loop if a popup refuses to close.
    while (PopUpManager::IsAnyPopupShowing() && seen.size() < 4) {
        // Before each round exactly those popups have reported that were seen and tapped away. A
        // waiting one must not report early.
        EXPECT_EQ(closed, seen);
        Run(1);
        seen.push_back(TextOf(*PopUpManager::GetFrontPopup(), "tCount"));
        Player::Click({540, 100});
    }
    EXPECT_EQ(seen, (Counts{"3", "4", "5"}));
    EXPECT_EQ(closed, seen);

    for (const char* count : {"3", "4"})
        show(count);
    // The "4" is still waiting behind the "3" and was not shown yet. Its callback has to run all
    // the same, and in order.
    PopUpManager::HideAll(); // for another scene
    EXPECT_FALSE(PopUpManager::IsAnyPopupShowing());
    EXPECT_EQ(closed, (Counts{"3", "4", "5", "3", "4"})) << "somebody waits for them";
}

TEST_F(ShopParts, NothingGotLeavesNobodyWaiting)
{
    bool goesOn = false;
    // There is no popup whose closing could run the callback later, so it runs as soon as it is
    // added. The result can be used like any other, also for an empty list.
    ShopHelper::ShowRewardPopup({})->AddCallBack([&goesOn] { goesOn = true; });
    EXPECT_TRUE(goesOn);
    EXPECT_FALSE(PopUpManager::IsAnyPopupShowing());
}

TEST_F(ShopParts, FirstFightersOfAHighGradeBringAnOfferEach)
{
    // Puts the noting popup under the template name of the real one, so that the code under test
    // opens it without knowing.
    Templates::Define("Popup_NewPackage", "<Object rect='stretch'><Popup_Offer/></Object>");
    Popup_Offer::shown.clear();
    const auto legends = UnitHelper::GetAllUnitInGrade(UnitGrade::Legend);
    const auto hero = static_cast<UnitType>(106); // the first legend among heroes
    // The third legend differs from the other two in its second number, 3 instead of 1, and is the
    // one that brings no offer below.
    save.UnitData.units = {{legends[0], 1, 4}, {legends[1], 1, 0}, {legends[2], 3, 0}};
    save.HeroData.l_h = {{hero, 1, 0, 0}, {UnitType::Hero_101, 4, 0, 0}, {UnitType::Hero_102, 4, 0, 0}};
    const auto unit = [&](size_t i, int count) {
        return Reward::GetReward(RewardType::Unit, count, static_cast<int>(legends[i]), 0, 0, 0);
    };
    const Reward heroReward = Reward::GetReward(RewardType::Hero, 1, 106, 0, 0, 0);
    // The first legend comes twice but may bring only one offer. The hero stands before the second
    // legend here, yet its offer is expected last: units come first, then heroes.
    const std::vector<Reward> rewards = {unit(0, 5), unit(0, 5), heroReward, unit(1, 1), unit(2, 1)};

    // The second round gives the same rewards again and expects no offer, so the first round must
    // have left a mark that lasts.
    for (const int offers : {3, 0}) { // each once in a lifetime
        Popup_Offer::shown.clear();
        ShopHelper::ShowRewardPopup(rewards)->HideUI();
        for (int i = 1; i <= offers; ++i) {
            // The next offer opens only when the one before is hidden, so the list grows by one a
            // round.
            EXPECT_EQ(Popup_Offer::shown.size(), i); // one after another
            PopUpManager::HidePopup(PopUpState::Popup_NewPackage);
        }
        EXPECT_FALSE(PopUpManager::IsAnyPopupShowing());
        if (offers > 0) {
            EXPECT_EQ(Popup_Offer::shown,
                      (std::vector{std::pair{ShopID::Unit_Legend_First, static_cast<int>(legends[0])},
                                   {ShopID::Unit_Legend_First, static_cast<int>(legends[1])},
                                   {ShopID::Hero_Legend_First, 106}}));
        }
    }
}

// ---- Choosing

TEST_F(ShopParts, PicksTakeThePlacesOfWhatWasToChoose)
{
    std::vector<Reward> resolved;
    const auto ask = [&](std::vector<Reward> rewards) {
        Popup_SelectReward::ResolveSelectRewards(std::move(rewards),
                                                 [&](std::vector<Reward> list) { resolved = list; });
        // Gives a popup time to open and accept taps. Without a choice in the list there is none,
        // and the answer has come already.
        Run(0.4f);
    };
    const std::vector<Reward> plain = Read({"1/100", "30/1/201"});
    ask(plain);
    EXPECT_EQ(resolved, plain);
    EXPECT_FALSE(PopUpManager::IsAnyPopupShowing());

    // Emptied so that the check after leaving the popup can't see the answer of the first call.
    resolved.clear();
    // The second reward lets the player pick two things and the last one lets him pick one, so the
    // popup asks twice.
    ask(Read({"1/100", "42/2/2", "3/5", "52/1/4"}));
    auto& popup = *PopUpManager::GetFrontPopup();
    // Looked up anew on each call, because the cells change with picks and with the next choice.
    const auto cell = [&popup](const char* list, size_t i) { return Cells(*popup.object->FindBelow(list)).at(i); };
    const auto pick = [&](size_t i) {
        // Read before the tap, since the tap may change what the cell holds.
        const Reward picked = cell("pool", i)->GetReward();
        Tap(*cell("pool", i));
        return picked;
    };
    pick(0);
    const Reward second = pick(2);
    Tap(popup, "btOkay");
    Run(0.4f);
    EXPECT_EQ(cell("pool", 0)->GetReward().t, RewardType::Kelmir); // the next choice
    Player::Strike(Key::Escape);
    EXPECT_FALSE(popup.IsActive());
    EXPECT_TRUE(resolved.empty()); // left: nothing is claimed

    ask(Read({"1/100", "42/2/2", "3/5", "52/1/4"}));
    pick(0);
    Tap(popup, "btOkay"); // one is missing
    EXPECT_TRUE(popup.IsActive());
    pick(2);
    pick(3); // one too many
    // Takes back the pick of cell 0. The pick of cell 2 moves up to first place and cell 1 is
    // added behind it, which is why second stands before first in the result.
    Tap(*cell("picked", 0));
    const Reward first = pick(1);
    Tap(popup, "btOkay");
    Run(0.4f);
    const Reward part = pick(1);
    Tap(popup, "btOkay");
    // The two picks stand where the first choice stood, the plain reward between the choices keeps
    // its place, and the last pick takes the place of the second choice. The order within a choice
    // is that of picking.
    EXPECT_EQ(resolved, (std::vector{plain[0], second, first, Reward::GetReward("3/5"), part}));
}

TEST_F(ShopParts, ACountIsSetByButtonsGaugeAndKeyboard)
{
    // Opened once only to get hold of the popup. Hidden again, it is the same object that the
    // opener shows later.
    auto* popup = PopUpManager::ShowPopUp<Popup_RewardBuy>();
    std::vector<int> bought;
    // The opener fills the whole screen, so while the popup is hidden a tap at the place of
    // "btBuy" hits the opener.
    Templates::Define("Opener", "<Object><Canvas/><Object rect='stretch'><Image/><UiButton/></Object></Object>");
    auto& opener = *Instantiate("Opener")->GetBelow<UiButton>();
    Run(0.4f);
    popup->HideUI();
    const auto open = [&](int max, int tick) {
        // The numbers are copied, because the event stays on the button after open has returned;
        // only the list of purchases is shared.
        opener.SetEvent([=, &bought] {
            PopUpManager::ShowPopUp<Popup_RewardBuy>()
                ->SetUi("", "", {})
                ->SetUi(max, 150, tick, RewardType::Dia, [&bought](int count) { bought.push_back(count); });
        });
        Run(0.5f);
        for (int taps = 0; taps < 2; ++taps) { // the first opens the popup; the second comes too soon to buy
            Tap(*popup, "btBuy");
            Run(0.2f);
        }
        Run(0.3f);
    };
    const auto count = [&] { return popup->object->FindBelow("input")->Get<TextInput>()->Text(); };
    const auto type = [&](const char* text) {
        Tap(*popup, "input");
        Player::Type(text); // in place of the old number
        Player::Strike(Key::Enter);
    };
    open(10, 3);
    EXPECT_EQ(count(), "10");
    Tap(*popup, "btPlus");
    EXPECT_EQ(count(), "10");
    // In steps of 3 the count goes 10, 7, 4, 1. The last two taps find it at 1, where it stays.
    for (int i = 0; i < 5; ++i)
        Tap(*popup, "btMinus");
    EXPECT_EQ(count(), "1");
    EXPECT_EQ(TextOf(*popup, "tCost"), "150");

    type("11");
    // Count and cost are joined to check both at once: 11 is more than the maximum of 10, so the
    // typed number stays visible but has no cost, and buying does nothing.
    EXPECT_EQ(count() + TextOf(*popup, "tCost"), "11-");
    Tap(*popup, "btBuy");
    EXPECT_TRUE(bought.empty());
    type("４"); // of a Japanese keyboard
    // The wide digit is read as a plain 4, and 4 times 150 is 600.
    EXPECT_EQ(count() + TextOf(*popup, "tCost"), "4600");
    const Rect gauge = popup->object->FindBelow("area")->Get<RectTransform>()->WorldBounds();
    // Three quarters along a gauge for 10 is 7.5.
    Player::Click({gauge.min.x + gauge.Size().x * 0.75f, gauge.Center().y});
    EXPECT_EQ(count(), "8"); // 7.5, rounded
    Tap(*popup, "btBuy");
    open(51, 1);
    Tap(*popup, "input");
    Player::Type("12");
    Tap(*popup, "btBuy"); // the tap that ends the typing
    // The 12 was typed without Enter. The tap on the button has to take over the number first and
    // then buy, or the old count would be bought.
    EXPECT_EQ(bought, (std::vector{8, 12}));
    EXPECT_FALSE(popup->IsActive());

    open(0, 1);
    // With a maximum of 0 there is nothing to count or to pay, and the button buys nothing: the
    // list keeps its two entries.
    EXPECT_EQ(count() + TextOf(*popup, "tCost"), "--");
    Tap(*popup, "btBuy");
    EXPECT_EQ(bought.size(), 2);
}

TEST_F(ShopParts, EachFailedCallIsAskedAbout)
{
    std::string answers;
    ShopHelper::NetworkError([&] { answers += "first "; }, {}, {}, "GameStart 503");
    // The second failure comes while the first dialog is open. It has to wait for its turn and not
    // replace the question, or the first caller would get no answer.
    ShopHelper::NetworkError([&] { answers += "again "; }, [&] { answers += "second"; });
    auto& dialog = *PopUpManager::GetFrontPopup();
    Run(0.4f);
    ExpectReadable("Retry", SystemLanguage::English);
    EXPECT_NE(TextOf(dialog, "text").find("Error: GameStart 503\nUID: unknown"), std::string::npos);
    ToastManager::SetText("Hello");
    // A call without anybody waiting would normally end in a toast. The old text must still be
    // there, as a dialog is open.
    ShopHelper::NetworkError(); // the dialog says so already
    EXPECT_EQ(ToastManager::instance().object->GetBelow<Label>()->text, "Hello");
    Player::Strike(Key::Escape); // closes nothing: somebody waits for the answer
    Tap(dialog, "btYes");
    Run(0.4f);
    // No text was given with this call, so it is named after the source file and function it came
    // from.
    EXPECT_NE(TextOf(dialog, "text").find("Error: shop_test.TestBody"), std::string::npos);
    Tap(dialog, "btNo");
    // Yes ran the first action of the first call, No the second action of the second. Its "again"
    // must not appear.
    EXPECT_EQ(answers, "first second");
}

// ---- Small parts

TEST_F(ShopParts, AnAdButtonCountsViewsAndWaitsForTheNextDayOnce)
{
    Templates::Define("Ads", "<Object rect='stretch'><Canvas/><Use template='AdButton' name='ad'/></Object>");
    auto& ad = *Instantiate("Ads")->Find("ad")->Get<UiShopAd>();
    const auto text = [&ad](const char* name) { return ad.object->FindBelow(name)->Get<Label>()->text; };
    int views = 0;
    ad.SetCallBack([&views] { ++views; });
    // Three seconds before midnight, so that the change of the day can be played through.
    now = DateTime(2026, 3, 4, 23, 59, 57);
    ad.UpdateAD(TimerType::AD_Dia, now, 5);
    EXPECT_EQ(text("tAdCount"), "5/5");
    Loop::Step();
    Tap(ad);
    EXPECT_EQ(views, 1);

    save.CostData.DoTimer(TimerType::AD_Dia, now, 5);
    ad.UpdateAD(TimerType::AD_Dia, now, 5);
    EXPECT_EQ(text("tAd"), Lan::Get("Str_Ready"));
    // The time left until midnight, 23:59:57 to 00:00:00.
    EXPECT_EQ(text("tAdCount"), "00:03");
    // The frames and the server clock go on together, 0.1 s at a time, to 23:59:59.9.
    for (int tenths = 1; tenths <= 29; ++tenths) {
        Run(0.1f);
        now = now.AddSeconds(0.1);
    }
    Tap(ad);
    EXPECT_EQ(views, 1);
    // A tenth of a second is left and is shown as a full second, so the button doesn't read zero
    // while it still refuses taps.
    EXPECT_EQ(text("tAdCount"), "00:01");
    // Now it is 1.1 s past midnight. The button has opened again by itself, without another
    // UpdateAD.
    now = now.AddSeconds(1.2);
    Run(1.2f);
    EXPECT_EQ(text("tAdCount"), "5/5");
    Tap(ad);
    EXPECT_EQ(views, 2);
}

TEST_F(ShopParts, APriceSaysWhatIsPaidAndPursesFollowTheSave)
{
    Templates::Define("Prices", "<Object rect='stretch'><Canvas/><Use template='PriceButton' name='buy'/>"
                                "<Use template='Purse' name='purse' type='2'/></Object>");
    save.CostData.SetReward(Reward::GetReward("2/1000"));
    Object& scene = *Instantiate("Prices");
    auto& price = *scene.Find("buy")->Get<UiPrice>();
    const auto& label = *scene.FindBelow("tPrice")->Get<Label>();
    const auto& purse = *scene.Find("purse/text")->Get<Label>();
    // One product is paid with a currency of the game and one with money, so the text is a plain
    // number or a price with its currency sign.
    for (const auto& [product, text] : {std::pair{ShopID::Shop_Ticket_3, "880"}, {ShopID::Shop_Dia_2, "$4.99"}}) {
        price.SetProduct(product);
        EXPECT_EQ(label.text, text);
    }
    price.SetPrice(RewardType::Gold, 0);
    EXPECT_EQ(label.text, "Free");
    price.SetPrice(RewardType::Dia, 500);
    // With 1,000 owned a price of 500 is covered. After 700 are spent only 300 are left, and the
    // event alone has to change the color.
    const Color affordable = label.color;
    EXPECT_EQ(purse.text, "1,000");

    save.CostData.UseCost(RewardType::Dia, 700);
    EventManager::Invoke_Event(UEventType::ServerDataChanged);
    EXPECT_NE(label.color, affordable);
    // The purse runs to its new number: after 0.3 s it has left the old one, and after 0.8 s it
    // has arrived.
    Run(0.3f);
    EXPECT_NE(purse.text, "1,000");
    Run(0.5f);
    EXPECT_EQ(purse.text, "300");

    // From ten million on the number is shortened, and cut instead of rounded: 12,590,000 reads
    // 12.5M and not 12.6M, so that a purse doesn't promise more than it holds.
    for (const auto& [owned, text] :
         {std::pair{9'999'999, "9,999,999"}, {10'000'000, "10M"}, {12'590'000, "12.5M"}, {589'999'999, "589M"}}) {
        // SetReward replaces the amount. If it added to the 300 left from above, the first case
        // would come to 10,000,299 and read "10M".
        save.CostData.SetReward(Reward::GetReward(RewardType::Dia, owned, 0, 0, 0, 0));
        EventManager::Invoke_Event(UEventType::ServerDataChanged);
        Run(0.8f);
        EXPECT_EQ(purse.text, text);
    }
}

TEST_F(ShopParts, AllKindsOfRewardsCanBeShown)
{
    auto* info = PopUpManager::ShowPopUp<Popup_RewardInfo>();
    Templates::Define("Cell", "<Object rect='stretch'><Canvas/><Use template='RewardCell' name='cell'/></Object>");
    auto& cell = *Instantiate("Cell")->Find("cell")->Get<UiRewardElement>();
    struct Case
    {
        const char *reward, *name, *count;
        bool hasGrade, toChoose;
    };
    for (const Case& c :
         {Case{"1/12345", "Gold", "12,345", false, false},
          {"20/3/141/3", "<color=#87688E>[Rare]</color> Hunter's Bow", "x3", true, false},
          {"20/1/111/0", nullptr, "x1", true, false}, // has no powers
          {"50/1/108/4/4/1", "<color=#AA6B3C>[Legendary]</color> Fox", "<size=70%>Lv.</size>5", true, false},
          {"30/2/201", nullptr, "2", false, false},
          {"32/1/3", "Mercenary Choice", "1", true, true},
          {"16/1", "Random Kelmir", "1", false, false},
          {"16/1/1", "<color=#789052>[Rare]</color> Random Kelmir", "1", true, false},
          {"16/1/2", "<color=#527290>[Epic]</color> Random Kelmir", "1", false, false},
          {"21/1/4", "Helmet Box", "1", false, false},
          {"1000/1/87001", "Starter Bundle", "1", false, false}}) {
        // Names the reward in each failure message, as all cases run through the same lines.
        SCOPED_TRACE(c.reward);
        const Reward reward = Reward::GetReward(c.reward);
        // A case without a name leaves the name unchecked.
        if (c.name) {
            EXPECT_EQ(reward.GetName(), c.name);
        }
        // One cell takes all the rewards in turn, so anything left over from the one before shows
        // up: "16/1/1" has a grade and "16/1/2" right after it has none.
        cell.SetReward(reward);
        EXPECT_EQ(cell.object->Find("tCount")->Get<Label>()->text, c.count);
        EXPECT_EQ(cell.object->Find("grade")->ActiveSelf(), c.hasGrade);
        EXPECT_EQ(cell.object->Find("oPick")->ActiveSelf(), c.toChoose);
        EXPECT_FALSE(cell.object->Find("Check")->ActiveSelf()) << "nobody would look for it again";
        EXPECT_TRUE(cell.object->Find("icon")->Get<Image>()->sprite);
        info->SetReward(reward);
        EXPECT_FALSE(TextOf(*info, "tExplain").empty());
        const std::string places = TextOf(*info, "tGet");
        // Not all rewards have places to be found at. Where there are some, the text starts with
        // the heading.
        EXPECT_TRUE(places.empty() || places.starts_with("Found in: ")) << places;
    }
}

// What pages are put together from. With GALLERY=folder it is saved as a picture.
TEST_F(ShopParts, PartsOfPagesAreReadable)
{
    if (std::getenv("GALLERY"))
        Screen::Open(1080, 1920, false);
    Templates::Define("Popup_Quest", R"(
<Object rect="stretch"> <UIPopUp/> <Image color="#3A3160"/>
  <Use template="Purse" rect="topleft 270x76 50,-60" type="1"/>
  <Use template="Purse" rect="topright 270x76 -50,-60" type="2"/>
  <Use template="PriceButton" name="goods" rect="topleft 300x116 50,-730"/>
  <Use template="PriceButton" name="free" rect="top 300x116 0,-730"/>
  <Use template="PriceButton" name="money" rect="topright 300x116 -50,-730"/>
  <Use template="AdButton" name="ad" rect="topleft 300x116 50,-880"/>
  <Use template="AdButton" name="adLater" rect="top 300x116 0,-880"/>
  <Use template="Countdown" name="days" rect="topright 300x60 -50,-880"/>
  <Use template="Countdown" name="hours" rect="topright 300x60 -50,-950"/>
  <Use template="EmptyState" rect="top 800x320 0,-1060" text="Reward_Explain_Box_Item" icon="OutGameUI/Icon_Post"/>
</Object>)");
    save.CostData.SetReward(Reward::GetReward("1/1234567"));
    save.CostData.SetReward(Reward::GetReward("2/890"));
    // One of the two ads counts as seen, so the page shows both states of the button: ready and
    // waiting.
    save.CostData.DoTimer(TimerType::AD_Gold, now, 3);
    for (const SystemLanguage lan : {SystemLanguage::Korean, SystemLanguage::English, SystemLanguage::Japanese}) {
        // Static, so that the lambda can read it without a capture and it still exists when the
        // language is asked for after the loop.
        static SystemLanguage language;
        language = lan;
        Lan::SetLanguageSource([] { return language; });
        // Drops the popup of the language before, so that the page is built anew with the texts of
        // this one.
        PopUpManager::Release_Resource();
        Loop::Step();
        Object& page = *PopUpManager::ShowPopUp(PopUpState::Popup_Quest)->object;
        const auto price = [&page](const char* name) { return page.Find(name)->Get<UiPrice>(); };
        // 1200 is more than the 890 owned, so this price appears in the color for what can't be
        // paid.
        price("goods")->SetPrice(RewardType::Dia, 1200);
        price("free")->SetPrice(RewardType::Dia, 0);
        price("money")->SetProduct(ShopID::Shop_Dia_6);
        page.Find("ad")->Get<UiShopAd>()->UpdateAD(TimerType::AD_Dia, now, 3);
        page.Find("adLater")->Get<UiShopAd>()->UpdateAD(TimerType::AD_Gold, now, 3);
        page.Find("days")->Get<UiTimeFlow>()->ShowLeft(TimeSpan::FromDays(12.3), {});
        page.Find("hours")->Get<UiTimeFlow>()->ShowLeft(TimeSpan::FromHours(5.5), {});
        Run(0.4f);
        ExpectReadable("PageParts", language);
    }
    Screen::Close();
}

} // namespace
