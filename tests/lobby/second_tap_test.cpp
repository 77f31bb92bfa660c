// A quick second tap must not press what the first one has brought up.
#include "battle/buffs/buff_manager.h"
#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "core/ads/app_lovin.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_common.h"
#include "core/shop/popup_acquired_item.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/ui_button.h"
#include "engine/time/clocks.h"
#include "engine/widgets/canvas.h"
#include "hud/tray/shop_area_manager.h"
#include "lobby/heroes/popup_hero_info.h"
#include "lobby/items/popup_item_info.h"
#include "lobby/kelmir/page_kelmir.h"
#include "lobby/lobby_player.h"
#include "lobby/modes/popup_dungeon.h"
#include "lobby/shop/page_shop.h"
#include "lobby/units/page_unit.h"
#include "rules/items/item_helper.h"
#include "rules/save/server_data.h"
#include "session/chat/game_chat_session.h"
#include "session/ov/ov.h"

#include <set>

namespace {

// From a double tap to one just short of the pause of 0.45 seconds after which the tests expect a
// tap to count again.
constexpr float kGaps[] = {0.05f, 0.1f, 0.16f, 0.25f, 0.33f, 0.4f}; // seconds between two taps

// Taps a place twice and looks at which buttons were clicked, heard through the ButtonClicked
// event. `taps` runs through the gaps from call to call, so a test that taps often enough tries
// them all.
class SecondTap : public LobbyPlayer
{
protected:
    // Plenty of each good, so that a purchase by mistake would succeed and be seen. `edit` runs
    // last and may change these amounts too.
    void Enter(const std::function<void(ServerData&)>& edit = [](ServerData&) {})
    {
        EnterLobby([&](ServerData& save) {
            for (const RewardType good : {RewardType::Gold, RewardType::Dia, RewardType::Ticket})
                save.CostData.SetReward({.t = good, .c = 100000});
            edit(save);
        });
        EventManager::Add_Event(UEventType::ButtonClicked, this, &SecondTap::Clicked);
    }
    // A set, so a button that is clicked twice counts once. More than one entry means that the
    // second tap has reached something else.
    void Clicked(Component* button) { clicked.insert(button); }

    static void Pass(float seconds)
    {
        // Counts 60 frames for a second and drops what is left over: 0.5 gives 30 frames, and less
        // than one frame gives none.
        for (int i = 0; i < static_cast<int>(seconds * 60); ++i)
            Loop::Step();
    }
    static void GoTo(PageType page, int tab = 0)
    {
        // An answer that is still on its way could open a popup after HideAll, so it is awaited
        // first.
        WaitForAnswer();
        PopUpManager::HideAll();
        PageManager::GoTo(page, tab);
        // Longer than all of kGaps, so the page's own opening no longer holds back the first tap
        // of the test.
        Pass(0.45f);
    }
    void TapTwice(Vec2 place)
    {
        clicked.clear();
        Player::Click(place);
        // The gap runs from tap to tap, so the two frames of the first tap are taken off: 0.25
        // seconds are 15 frames, and about 13 of them are waited here.
        Pass(kGaps[taps++ % std::size(kGaps)] - 2.0f / 60); // a tap takes two frames
        // `taps` has been raised already, so this is each second call, and with six gaps it falls
        // on 0.1, 0.25 and 0.4. The real clock jumps by a second while the game has drawn only
        // these few frames, so the time alone can't tell that the player has seen anything.
        if (taps % 2 == 0)
            Clocks::SetRealNow(Time::RealNow() + 1); // it was made while a frame took long
        Player::Click(place);
        Pass(0.45f);
    }
    static Vec2 PlaceOf(const Object& object) { return object.Get<RectTransform>()->WorldBounds().Center(); }

    // The places of a part's buttons. Of rows that are alike, only the first ones count.
    static std::vector<Vec2> Buttons(Object& part)
    {
        std::vector<Vec2> places;
        // Counts buttons of the same name under the same parent.
        std::map<std::pair<std::string, const Object*>, int> alike;
        for (const UiButton* button : part.AllBelow<UiButton>()) {
            if (button->object->name == "btStart") // begins a battle at the first tap
                continue;
            const Vec2 place = PlaceOf(*button->object);
            const std::vector<Object*> under = UiUnder(place);
            // A button counts only if the first thing under its centre belongs to it, which leaves
            // out what is covered. The counter comes last in the condition, so covered buttons
            // don't use up the two places.
            if (!under.empty() && under.front()->IsBelow(*button->object) &&
                ++alike[{button->object->name, button->object->Parent()}] <= 2)
                places.push_back(place);
        }
        return places;
    }

    // Nobody waits for this task: it goes on while the test steps the game, and shows the reward
    // once the ad has been seen to its end.
    static Task<> GoodsForAd()
    {
        const bool isEarned = co_await AppLovin::instance().ShowRewarded();
        if (isEarned)
            ShopHelper::ShowRewardPopup({{.t = RewardType::Dia, .c = 20}});
    }

    // The place of a partner in the list of whispers, other than the one whose conversation is open. Both have written
    // enough to fill the window.
    Vec2 PlaceOfPartner()
    {
        constexpr PopUpState kChat = PopUpState::Popup_Chatting;
        Database stored(folder / "service.db");
        // There are two partners, as the one whose conversation is open can't be tapped. The cases
        // call this again for each gap, so accounts that exist are left alone, twelve more lines
        // are added, and the side is replaced to point to the newest of them.
        for (const std::string partner : {"0-ant", "0-bee"}) { // the lesser of two ids comes first
            stored.Do(
                "INSERT OR IGNORE INTO account (id, kind, identity, nickname, created) VALUES (?1, 1, ?1, ?1, '')",
                partner);
            for (int line = 0; line < 12; ++line)
                stored.Do("INSERT INTO whisper (low, high, sender, text, time, language, hero) "
                          "VALUES (?1, ?2, ?1, 'line', ?3, '', 0)",
                          partner, OV::UserId(), line);
            stored.Do("INSERT OR REPLACE INTO whisper_side (owner, partner, last, through) "
                      "SELECT ?2, ?1, MAX(id), MAX(id) FROM whisper WHERE low = ?1",
                      partner, OV::UserId());
        }
        Open(kChat);
        WaitFor(GameChatSession::IsReady);
        Tap(kChat, "귓속말_Category");
        // Finds the first visible row that can be tapped. It gives nullptr as long as there is
        // none, so WaitFor can use it as its condition.
        const auto partner = [] {
            const auto rows = In(kChat, "ChannelPickerPanel").AllBelow<UiSimple>();
            const auto found = std::ranges::find_if(rows, [](const UiSimple* row) {
                return row->object->ActiveInHierarchy() && row->object->Get<UiButton>()->interactable;
            });
            return found == rows.end() ? nullptr : (*found)->object;
        };
        Tap(kChat, "PartyChannel");
        WaitFor(partner);
        // The row's place is read only after the list has come to rest.
        Pass(0.6f);
        const Rect row = partner()->Get<RectTransform>()->WorldBounds();
        return {row.min.x + 40, row.Center().y}; // where the conversation will show pictures that can be tapped
    }

    std::set<Component*> clicked;
    size_t taps = 0;
};

TEST_F(SecondTap, ReachesNothingThatHasJustOpenedOrClosed)
{
    Enter([](ServerData& save) {
        for (int i = 0; i < 40; ++i)
            save.ItemData.AddItem(ItemType::Axe, ItemGrade::Rare, 1);
        save.ItemData.AddItemScroll(ItemSort::MainWeapon, 1000);
    });
    for (const PageType page :
         {PageType::Game, PageType::Inventory, PageType::Unit, PageType::Shop, PageType::Growth, PageType::Kelmir}) {
        GoTo(page);
        // The places are collected once, as plain points. The page is opened anew before each of
        // them, since the tap before may have changed it.
        for (const Vec2 place : Buttons(World::SceneRoot())) {
            GoTo(page);
            TapTwice(place);
            // Ends the test if a tap has left the lobby, as the places that follow would mean
            // nothing in a battle.
            ASSERT_EQ(SceneManager::Current(), eSceneType::Lobby);
            EXPECT_LE(clicked.size(), 1) << EnumName(page) << " " << place.x << " " << place.y;
            // If the taps have opened a popup, its X is tapped twice as well: closing must not
            // press what lies below it.
            if (UIPopUp* front = PopUpManager::GetFrontPopup())
                if (const Object* close = front->object->FindBelow("btClose"); close && close->ActiveInHierarchy()) {
                    TapTwice(PlaceOf(*close));
                    EXPECT_LE(clicked.size(), 1) << EnumName(front->State()) << " closes";
                }
        }
    }
}

// Every way puts the first tap where something costly will be, or lie bare, a moment later. The
// goods are compared after each pair of taps.
TEST_F(SecondTap, SpendsNothing)
{
    Enter([](ServerData& save) {
        for (int i = 0; i < 40; ++i)
            save.ItemData.AddItem(ItemType::Axe, ItemGrade::Rare, 1);
        save.ItemData.AddItemScroll(ItemSort::MainWeapon, 1000);
        for (int i = 0; i < 40; ++i)
            save.KelmirData.AddKelmir(KelmirType{201}, KelmirGrade::Rare, 1);
    });
    // Opens the popup only to learn where its button stands, and closes it again. The same place
    // on the page is tapped later, so the button appears right under the finger.
    const auto placeIn = [](PopUpState popup, const char* button) {
        Open(popup);
        const Vec2 place = PlaceOf(In(popup, button));
        PopUpManager::HideAll();
        return place;
    };
    struct Way
    {
        const char* on;
        PageType page;
        int tab;
        // Called after GoTo has shown the page; it prepares the rest and returns the place to tap.
        std::function<Vec2()> open;
    };
    const Way ways[] = {
        {"a weapon, where its upgrades will be", PageType::Inventory, 0,
         [&] { return placeIn(PopUpState::Popup_ItemInfo, "btUpgrade5x"); }},
        {"a Kelmir part, where its upgrade will be", PageType::Kelmir, Page_Kelmir::Kelmir,
         [&] { return placeIn(PopUpState::Popup_InfoKelmir, "btUpgrade"); }},
        {"the X of what explains some goods, over the price of others", PageType::Shop, static_cast<int>(ShopSub::Etc),
         [&] {
             Object& goods = *World::SceneRoot().FindBelow("p2203");
             const Object& price = *goods.FindBelow("price");
             const auto openSheet = [&goods] {
                 goods.GetAbove<ScrollView>()->Reveal(*goods.Get<RectTransform>());
                 Player::Click(PlaceOf(goods));
                 Pass(0.45f);
                 return PlaceOf(In(PopUpState::Popup_RewardInfo, "btClose"));
             };
             // The sheet is opened a first time to learn where its X is. Then the list is moved
             // until the price lies at that height, and the sheet is opened again over it.
             const Vec2 place = openSheet();
             PopUpManager::HideAll();
             goods.GetAbove<ScrollView>()->Shift({0, place.y - PlaceOf(price).y});
             Pass(0.45f);
             // Makes sure that the price really lies under the X; otherwise the second tap would
             // hit nothing and the way would prove nothing.
             EXPECT_TRUE(UiUnder(place).front()->IsBelow(price));
             return openSheet();
         }},
        {"\"Modes\", whose second tab was open last", PageType::Game, 0,
         [] {
             // The popup remembers its second tab, so the next tap on "btModes" opens it with that
             // tab's content under the finger.
             Open(PopUpState::Popup_Dungeon).Get<Popup_Dungeon>()->OnClickSort(1);
             PopUpManager::HideAll();
             return PlaceOf(*World::SceneRoot().FindBelow("btModes"));
         }},
    };
    const auto goods = [] {
        const CostData& held = CostData::info();
        return std::tuple(held.GetReward(RewardType::Gold), held.GetReward(RewardType::Dia),
                          held.GetReward(RewardType::Ticket));
    };
    // Taken once before all the ways, so a loss in any of them shows, and it goes on showing in
    // those that follow.
    const auto before = goods();
    for (const Way& way : ways)
        for (size_t i = 0; i < std::size(kGaps); ++i) {
            SCOPED_TRACE(way.on);
            GoTo(way.page, way.tab);
            const Vec2 place = way.open();
            Pass(0.45f);
            TapTwice(place);
            // Exactly one: the first tap has to work, and the second has to reach no other button.
            EXPECT_EQ(clicked.size(), 1);
            EXPECT_EQ(SceneManager::Current(), eSceneType::Lobby);
            EXPECT_EQ(goods(), before);
        }
}

// What one tap leaves behind, two taps leave behind as well.
TEST_F(SecondTap, DoesNoMoreThanTheFirst)
{
    constexpr UnitType kOther{102}, kPair{201}, kOtherPair{203};
    int64_t axe = 0;
    Enter([&axe](ServerData& save) {
        // `axe` ends up as the last of three; the others are there for the awakening to use up.
        for (int i = 0; i < 3; ++i)
            axe = save.ItemData.AddItem(ItemType::Axe, ItemGrade::Divine, 1).id;
        save.ItemData.SetSortLv(ItemSort::MainWeapon, ItemHelper::GetMaxLv(ItemGrade::Divine));
        save.HeroData.AddHero(kOther, 1);
    });
    const auto isOpen = [](PopUpState popup) {
        return [popup] { return std::string(IsOpen(popup) ? "open" : "closed"); };
    };
    // Writes 1 for each child that is shown and 0 for the others, so "010" means the second of
    // three pages. Skipping a page changes the text.
    const auto page = [](PopUpState popup, const char* list) {
        return [popup, list] {
            std::string shown = IsOpen(popup) ? "" : "closed";
            for (const Object* one : In(popup, list).Children())
                shown += one->ActiveSelf() ? '1' : '0';
            return shown;
        };
    };
    const auto offers = [] { return std::to_string(BuffManager::GetTaken().size()); };
    const auto has = [](RewardType good) {
        return [good] { return std::to_string(CostData::info().GetReward(good)); };
    };
    // Goes straight into a battle on map 11 as a player without ads, and waits until offers are on
    // the screen.
    const auto fight = [] {
        GameManager::SetOutData({});
        GameManager::outData().mapId = 11;
        GameManager::outData()._noAds = true;
        SceneManager::ChangeScene_Sync(eSceneType::InGame);
        Pass(1.2f); // the first offers are there, and can be taken
    };
    // The battle's own popups are closed first, so that the page to read is alone under the
    // finger.
    const auto read = [&](PopUpState popup) {
        return [&fight, popup] {
            fight();
            PopUpManager::HideAll();
            PopUpManager::ShowPopUp(popup);
            Pass(0.6f);
            return Vec2{540, 900};
        };
    };
    struct Case
    {
        const char* first;
        // Runs again before each pair of taps, so it must bring back the same situation even after
        // the taps of the round before.
        std::function<Vec2()> place; // found after the preparations
        std::function<std::string()> left;
        // Left empty, the second tap just follows after the gap. Otherwise the gap begins when
        // this is true, so the second tap meets the new content.
        std::function<bool()> isAnswered = {}; // by the service, before the second tap
        // Shorter for cases where a second tap after that time may rightly count.
        float longest = 0.58f;                 // seconds to the second tap
    };
    const Case cases[] = {
        {"the X of \"Weapon awakening\"",
         [&] {
             GoTo(PageType::Inventory);
             auto* info = PopUpManager::ShowPopUp<Popup_ItemInfo>();
             info->SetUi(*ItemData::info().GetItem(axe));
             info->OnClick_Awaken();
             Pass(0.6f);
             return PlaceOf(*In(PopUpState::Popup_ItemInfo, "awakening").FindBelow("btClose"));
         },
         isOpen(PopUpState::Popup_ItemInfo), nullptr, 0.35f},
        {"\"Choose\", above what starts a battle",
         [&] {
             GoTo(PageType::Game);
             // The case before this round has chosen the other hero. With the first one equipped
             // again, "Choose" has something to do each time.
             LocalSaving::GetEquipped().EquipHero(UnitType::Hero_101);
             PopUpManager::ShowPopUp<Popup_HeroInfo>()->SetUnit(kOther, HeroData::info().GetHero(kOther));
             Pass(0.6f);
             return PlaceOf(In(PopUpState::Popup_HeroInfo, "oEquip"));
         },
         has(RewardType::Ticket)},
        {"a price of many diamonds, where the question about it has its \"Yes\"",
         [&] {
             GoTo(PageType::Shop, static_cast<int>(ShopSub::Etc));
             // The question is opened only to learn where its "Yes" will be. The price is then
             // moved to that height, so a tap on it brings the "Yes" under the finger.
             Popup_Common::Ask("", {});
             Pass(0.45f);
             const Rect yes = In(PopUpState::Popup_Common, "btYes").Get<RectTransform>()->WorldBounds();
             PopUpManager::HideAll();
             const Object& price = *World::SceneRoot().FindBelow("p2303")->FindBelow("price");
             price.GetAbove<ScrollView>()->Shift({0, yes.Center().y - PlaceOf(price).y});
             Pass(0.6f);
             return Vec2{yes.max.x - 30, yes.Center().y};
         },
         has(RewardType::Dia)},
        {"the X of an advertisement, over the rewards for it",
         [&] {
             GoTo(PageType::Shop);
             GoodsForAd();
             // The advertisement plays for these 8 seconds, until its X can be tapped.
             Pass(8);
             return PlaceOf(*World::PersistentRoot().FindBelow("AdScreen")->FindBelow("btClose"));
         },
         isOpen(PopUpState::Popup_AcquiredItem)},
        {"a whisper partner in the list, over the lines of his conversation",
         [&] {
             GoTo(PageType::Game);
             return PlaceOfPartner();
         },
         isOpen(PopUpState::Popup_ChatUser),
         [] { return !In(PopUpState::Popup_Chatting, "ChannelPickerPanel").ActiveInHierarchy(); }, 0.35f},
        {"a new mercenary's place in the deck",
         [&] {
             GoTo(PageType::Unit);
             auto& units = dynamic_cast<Page_Unit&>(*PageManager::GetPage(PageType::Unit));
             // The mercenary waits for a place, and the first tap puts him there. A second one on
             // the same place would open his info popup.
             units.OnClick_Equip(kPair);
             Pass(0.6f);
             return PlaceOf(*units.GetEquipedElement(0)->object);
         },
         isOpen(PopUpState::Popup_UnitInfoLobby), nullptr, 0.35f},
        {"\"Merge\" on a card of the tray, where another pair slides to",
         [&] {
             fight();
             PopUpManager::HideAll();
             // Two pairs: when the tapped one has merged, the other slides into its place. A
             // second merge would leave fewer cards than the single tap does.
             for (const UnitType type : {kPair, kPair, kOtherPair, kOtherPair})
                 UnitManager::AddMyUnitCard(type);
             Pass(0.6f);
             return PlaceOf(*ShopAreaManager::instance->listShopUnitCards.at(1)->object->FindBelow("oMerge"));
         },
         [] { return std::to_string(UnitManager::GetMyCards().size()); }},
        {"the round arrow of an offer",
         [&] {
             fight();
             return PlaceOf(*In(PopUpState::Popup_Buff, "row1").FindBelow("oReroll"));
         },
         offers},
        {"the field, to bring the hidden offers back",
         [&] {
             fight();
             // Hides the offers with the eye. The first tap on the field brings them back, and the
             // second would take the one in this row.
             Player::Click(PlaceOf(In(PopUpState::Popup_Buff, "eye")));
             Pass(0.6f);
             return PlaceOf(In(PopUpState::Popup_Buff, "row1"));
         },
         offers},
        {"\"Double rewards\" without advertisements",
         [&] {
             fight();
             GameManager::GameEnd(EndResult::HeroDead);
             Pass(2);
             const Rect button = In(PopUpState::Popup_GameResult, "oDoubleAd").Get<RectTransform>()->WorldBounds();
             // A point near the right edge of the button and not its centre, 50 in from the side.
             return Vec2{button.max.x - 50, button.Center().y};
         },
         isOpen(PopUpState::Popup_GameResult)},
        {"a page of a talk", read(PopUpState::Popup_Talk_Tuto), page(PopUpState::Popup_Talk_Tuto, "combine")},
        {"a page of a comic", read(PopUpState::Popup_ComicTuto), page(PopUpState::Popup_ComicTuto, "l_comics")},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.first);
        const auto tap = [&one](Vec2 place) {
            Player::Click(place);
            if (one.isAnswered)
                WaitFor(one.isAnswered);
        };
        tap(one.place());
        Pass(1.5f);
        // What one tap leaves behind is the measure for the pairs below; it is read after 1.5
        // seconds, when all has come to rest.
        const std::string single = one.left();
        for (const float gap : {0.05f, 0.2f, one.longest}) {
            // The place is asked for anew, as the preparations run again and may put it elsewhere.
            const Vec2 place = one.place();
            tap(place);
            Pass(gap - 2.0f / 60);
            Player::Click(place);
            Pass(1.5f);
            ASSERT_EQ(one.left(), single) << gap;
        }
    }

    // A talk opens by itself, while he reaches for something else.
    fight();
    PopUpManager::HideAll();
    PopUpManager::ShowPopUp(PopUpState::Popup_Talk_Tuto);
    const auto talk = page(PopUpState::Popup_Talk_Tuto, "combine");
    const std::string first = talk();
    // The first tap comes 0.45 seconds after the talk has opened and must not turn the page. The
    // second comes after another 0.45 seconds and does.
    for (const bool hasRead : {false, true}) {
        Pass(0.45f);
        Player::Click({900, 200});
        EXPECT_EQ(talk() != first, hasRead);
    }
}

TEST_F(SecondTap, AndAllThatFollowOnlyCloseWhatHeHasWon)
{
    Enter();
    for (const float gap : {0.2f, 0.35f, 0.42f}) {
        GoTo(PageType::Shop, static_cast<int>(ShopSub::Box));
        const Rect button = World::SceneRoot().FindBelow("_btn_10")->Get<RectTransform>()->WorldBounds();
        const Vec2 place{button.min.x + 30, button.Center().y};
        // Taps on in the same rhythm until the reward popup is open, or closed, as asked. It gives
        // up after 50 taps, and the checks after it then fail.
        const auto tapUntil = [&](bool isOpen) {
            for (int i = 0; i < 50 && IsOpen(PopUpState::Popup_AcquiredItem) != isOpen; ++i) {
                Pass(gap - 2.0f / 60);
                Player::Click(place);
            }
        };
        Pass(0.7f); // after the taps of the gap before
        Player::Click(place);
        WaitForAnswer();
        tapUntil(true);
        Pass(0.05f);
        // The finger must lie on one of the won pieces, so that taps on them are tried and not
        // taps on the empty ground.
        EXPECT_TRUE(UiUnder(place).front()->GetAbove<UiRewardElement>()) << "he taps beside the pieces";
        tapUntil(false);
        // The tap that closes the rewards must be the last to do anything: the button for the next
        // box lies at the same place.
        EXPECT_FALSE(PopUpManager::IsAnyPopupShowing()) << gap;
    }
}

TEST_F(SecondTap, AndAllThatFollowPayNothingInAnyRhythm)
{
    constexpr float kUneven[] = {0.16f, 0.41f, 0.22f, 0.43f}; // seconds, as a thumb taps on
    Enter();
    GoTo(PageType::Shop);
    WaitForAnswer();
    int answers = 0;
    const auto ask = [&answers] { Popup_Common::Ask("Pay for it?", [&answers] { ++answers; }); };
    // Opened once to learn where "Yes" stands. The questions below are the same popup, so its
    // place holds for them too.
    ask();
    Pass(0.7f);
    const Vec2 yes = PlaceOf(In(PopUpState::Popup_Common, "btYes"));
    const auto tapOn = [&] {
        for (const float gap : kUneven) {
            Player::Click(yes);
            Pass(gap - 2.0f / 60);
        }
    };
    PopUpManager::HideAll();
    // The first tap answers this question and brings up the one about paying, with its "Yes" under
    // the thumb. The last tap comes 0.16 + 0.41 + 0.22 = 0.79 seconds after the first and still
    // must not count, although a pause of 0.7 is enough elsewhere: what matters is the quiet since
    // the last tap.
    Popup_Common::Ask("Open the gate?", ask);
    Pass(0.7f);
    tapOn();
    EXPECT_EQ(answers, 0);
    PopUpManager::HideAll();
    Pass(0.7f);

    Popup_Common::Ask("Ask the guard?", [] { PopUpManager::ShowPopUp(PopUpState::Popup_Network); });
    Pass(0.7f);
    tapOn(); // while he is being asked
    PopUpManager::HideAll();
    // The question opens in the middle of his tapping, right after the other popup has gone, and
    // must not take the taps for an answer.
    ask();
    tapOn();
    EXPECT_EQ(answers, 0);
    // After 0.7 seconds without a tap the same place works at once.
    Pass(0.7f);
    Player::Click(yes);
    EXPECT_EQ(answers, 1) << "he has read it";
}

// A list closes up while the finger is on its way to the next row.
TEST_F(SecondTap, MeansTheRowThatItsPlayerHasRead)
{
    Enter([](ServerData& save) {
        // Only the three missions below can be claimed, so three buttons are on the list.
        save.QuestData.daily.l_q.clear();
        for (const int mission : {102, 104, 107})
            save.QuestData.daily.GetElement(static_cast<QuestType>(mission)).c = 1'000'000;
        save.QuestData.daily.GetElement(QuestType{101}).g = true; // which leads nowhere
        for (const char* id : {"InApp_1", "InApp_2", "InApp_3", "InApp_4", "InApp_5"})
            save.PostData.AddPrivatePost({.postType = PostType::InApp, .shopID = ShopID::PiggyBank_1, .inDate = id});
    });
    // Opens the popup only if it is closed, so a second call reads the list as it stands. Only the
    // visible buttons count, from top to bottom.
    const auto rowsOf = [](PopUpState popup) {
        return [popup] {
            if (!IsOpen(popup))
                Open(popup);
            WaitForAnswer();
            std::vector<Vec2> places;
            for (Object* row : In(popup, "list").FindBelow("content")->Children())
                if (const Object* button = row->FindBelow("oBtnGet"); button && button->ActiveInHierarchy())
                    places.push_back(PlaceOf(*button));
            return places;
        };
    };
    const auto cards = [] {
        std::vector<Vec2> places;
        for (const char* card : {"_uiStarterPack", "p2001"})
            if (Object* shown = World::SceneRoot().FindBelow(card); shown->ActiveInHierarchy())
                places.push_back(PlaceOf(*shown->FindBelow("price")));
        return places;
    };
    struct Case
    {
        const char* list;
        std::function<std::vector<Vec2>()> buttons; // those that bring something
        bool hasReward;
    };
    for (const Case& one : {Case{"missions", rowsOf(PopUpState::Popup_Quest), true},
                            {"mail", rowsOf(PopUpState::Popup_Post), true},
                            {"goods", cards, false}}) {
        SCOPED_TRACE(one.list);
        GoTo(PageType::Shop, static_cast<int>(ShopSub::Etc));
        const std::vector<Vec2> before = one.buttons();
        // The test taps the place after `first`, so there must be at least two.
        ASSERT_GE(before.size(), 2);
        // With three or more rows the second is claimed: the one above it stays where it is, and
        // those below move up. With two, the first is taken, and there is none above to try.
        const size_t first = before.size() > 2 ? 1 : 0;
        const auto tap = [this](Vec2 place) {
            clicked.clear();
            Player::Click(place);
            return clicked.size();
        };
        Pass(0.5f);
        EXPECT_EQ(tap(before[first]), 1);
        WaitForAnswer();
        if (one.hasReward)
            CloseReward();
        Pass(0.2f);
        // Another row may have moved to this place since he aimed, so within 0.2 seconds the tap
        // must press nothing.
        EXPECT_EQ(tap(before[first + 1]), 0) << "aimed at what has moved away";
        if (first > 0) {
            // The row above hasn't moved, so it answers without a pause: the guard holds for what
            // has changed and not for the whole list.
            EXPECT_EQ(tap(before.front()), 1) << "this one has stayed";
            WaitForAnswer();
            CloseReward();
        }
        Pass(0.5f);
        // The same place counts after half a second of quiet.
        EXPECT_EQ(tap(before[first + 1]), 1) << "he has read it";
    }
}

TEST_F(SecondTap, TakesNoButtonAwayThatStays)
{
    int64_t axe = 0;
    Enter([&axe](ServerData& save) {
        axe = save.ItemData.AddItem(ItemType::Axe, ItemGrade::Legendary, 1).id;
        save.ItemData.AddItemScroll(ItemSort::MainWeapon, 1000);
    });
    GoTo(PageType::Inventory);
    PopUpManager::ShowPopUp<Popup_ItemInfo>()->SetUi(*ItemData::info().GetItem(axe));
    Pass(0.45f);
    WaitForAnswer();
    // Ten upgrades from level 1 to 11, each tapped as soon as the one before is answered. The
    // button stays where it was, so every tap must count, and the level shows that none was
    // swallowed or doubled.
    for (int level = 2; level <= 11; ++level) { // as fast as the service answers
        clicked.clear();
        Player::Click(PlaceOf(In(PopUpState::Popup_ItemInfo, "btUpgrade")));
        EXPECT_EQ(clicked.size(), 1);
        WaitForAnswer(); // the sign of waiting comes and goes
        EXPECT_EQ(ItemData::info().GetSortLv(ItemSort::MainWeapon), level);
    }
}

} // namespace
