// Pages of the lobby, used by the finger of a player who owns a little of everything.
#include "core/badges/ui_ticker.h"
#include "core/config/remote_config.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/local/user_etc.h"
#include "core/platform/server_clock.h"
#include "core/scenes/scene_manager.h"
#include "core/sdk/store_sdk.h"
#include "core/shop/popup_acquired_item.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/long_grid.h"
#include "engine/objects/world.h"
#include "engine/storage/database.h"
#include "lobby/frame/lobby.h"
#include "lobby/frame/lobby_top.h"
#include "lobby/frame/page_manager.h"
#include "lobby/growth/ability_growth.h"
#include "lobby/growth/rerolls.h"
#include "lobby/items/awakening_panel.h"
#include "lobby/lobby_player.h"
#include "lobby/shop/draw_boxes.h"
#include "lobby/shop/page_shop.h"
#include "rules/abilities/ability_grid.h"
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/quests/acts.h"
#include "rules/shop/shop_rules.h"
#include "rules/stats/stat_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

#include <algorithm>
#include <fstream>

namespace {

// Fixture for the lobby's pages. A case edits the save before signing in, opens a page with a real
// tap on its button, and then acts on objects found by name. The helpers look below whichever page
// is current at the time of the call, so the same name can be asked for again after a page or tab
// has changed. Results are read from the client's own data, after the service has answered.
class Pages : public LobbyPlayer
{
protected:
    // Signs in, gives the player what the case needs, and opens the page.
    template <class Edit>
    void Visit(PageType page, Edit edit)
    {
        EnterLobby([&](ServerData& save) {
            // The gold comes before the case's own edit, so a case that needs another amount can
            // simply set it and has the last word.
            save.CostData.AddReward({.t = RewardType::Gold, .c = 100000});
            edit(save);
        });
        Tap(*FindButton(page).object);
        // A failed ASSERT leaves only this function, not the case that called it. It also forces
        // Visit to return void.
        ASSERT_EQ(PageManager::Current(), page);
    }
    // Looks through the direct children of "buttons" and passes over those that carry no LobbyBtn.
    // It throws instead of returning null, so a missing button ends the case with a message rather
    // than a crash.
    static LobbyBtn& FindButton(PageType page)
    {
        for (const Object* button : World::SceneRoot().FindBelow("buttons")->Children())
            if (LobbyBtn* found = button->Get<LobbyBtn>(); found && found->Page() == page)
                return *found;
        throw std::runtime_error("no such page");
    }
    // The search starts at the current page, so an object of the same name on another page isn't
    // found by mistake. Callers may use the result unchecked, because a missing object throws.
    static Object& OnPage(std::string_view name)
    {
        Object* found = PageManager::GetPage(PageManager::Current())->object->FindBelow(name);
        if (!found)
            throw std::runtime_error("no object " + std::string(name));
        return *found;
    }
    // Inactive children are left out: what is counted and tapped is what the player could see. The
    // list is gathered anew on each call, since scrolling gives the cells other items.
    static std::vector<UiItemElement*> Cells()
    {
        std::vector<UiItemElement*> cells;
        for (const Object* child : OnPage("content").Children())
            if (UiItemElement* cell = child->Get<UiItemElement>(); cell && child->ActiveSelf())
                cells.push_back(cell);
        return cells;
    }
    // Finds the cell by the id of its item, not by its place, so the sorting of the list doesn't
    // matter. It works only for items that have an active cell at the moment; one that is scrolled
    // far away has none.
    static void TapItem(int64_t id)
    {
        const std::vector<UiItemElement*> cells = Cells();
        const auto cell = std::ranges::find(cells, id, [](UiItemElement* c) { return c->GetItem().id; });
        // Has to stay ahead of the tap: it returns before the end iterator could be dereferenced.
        ASSERT_NE(cell, cells.end());
        Tap(*(*cell)->object);
    }
    // Lets thirty frames pass, as a player would who reads the new goods. A tap on a price right
    // after the goods have changed is ignored, which AnAdAtTheDaysEndPaysForADrawOfTheNext checks,
    // so cases that go on in the daily shop wait here first.
    static void ReadGoods()
    {
        for (int frame = 0; frame < 30; ++frame)
            Loop::Step();
    }
    static int64_t Gold() { return CostData::info().GetReward(RewardType::Gold); }
};

TEST_F(Pages, WearsUpgradesAndMergesEquipment)
{
    std::vector<int64_t> axes;
    Visit(PageType::Inventory, [&axes](ServerData& save) {
        // Four equal axes: the first is worn and upgraded, the other three are the material for
        // the merge. The ids are kept because the later checks must tell equal axes apart.
        for (int i = 0; i < 4; ++i)
            axes.push_back(save.ItemData.AddItem(ItemType::Axe, ItemGrade::Rare, 1).id);
        save.ItemData.AddItemScroll(ItemSort::MainWeapon, 100);
    });
    TapItem(axes[0]);
    Tap(PopUpState::Popup_ItemInfo, "btEquip");
    EXPECT_TRUE(LocalSaving::GetEquipped().IsItemEquipped(axes[0]));

    TapItem(axes[0]);
    const int64_t gold = Gold();
    Tap(PopUpState::Popup_ItemInfo, "btUpgrade");
    WaitForAnswer();
    // The level belongs to the sort, not to the single axe, so it is asked for by ItemSort. It
    // begins at 1 and one upgrade makes it 2.
    EXPECT_EQ(ItemData::info().GetSortLv(ItemSort::MainWeapon), 2);
    EXPECT_LT(Gold(), gold);
    // The same button is tapped twice: the first tap locks, the second unlocks. Both times the
    // data and the mark on the button have to agree.
    for (const bool isLocked : {true, false}) {
        Tap(PopUpState::Popup_ItemInfo, "oLock");
        WaitForAnswer();
        EXPECT_EQ(ItemData::info().IsLocked(axes[0]), isLocked);
        EXPECT_EQ(In(PopUpState::Popup_ItemInfo, "oLock").FindBelow("oOn")->ActiveSelf(), isLocked);
    }
    PopUpManager::ClosePopUp();

    // The blacksmith is opened and then the menu in the top bar is tapped over it. The blacksmith
    // has to go, and the menu is closed again before the merge itself starts.
    Tap(OnPage("btMerge"));
    Tap(*World::SceneRoot().GetBelow<LobbyTop>()->object->FindBelow("menu"));
    EXPECT_FALSE(IsOpen(PopUpState::Popup_Blacksmith)) << "it would lie below";
    PopUpManager::ClosePopUp();

    Tap(OnPage("btMerge"));
    TapItem(axes[0]); // worn: refused
    // The three axes that aren't worn. Had the tap on the worn one counted, it would have been
    // used up too, and the check that it still exists would fail.
    for (int i = 1; i < 4; ++i)
        TapItem(axes[static_cast<size_t>(i)]);
    Tap(PopUpState::Popup_Blacksmith, "btMerge");
    WaitForAnswer();
    CloseReward();
    EXPECT_FALSE(ItemData::info().GetItem(axes[1]));
    EXPECT_TRUE(ItemData::info().GetItem(axes[0]));
    // The merged axe has an id that the case doesn't know, so it is looked for by what it must be:
    // an axe of a better grade than the four that were given.
    EXPECT_TRUE(std::ranges::any_of(ItemData::info().l_items2, [](const ItemData::Item& item) {
        return item.t == ItemType::Axe && item.g > ItemGrade::Rare;
    }));
}

TEST_F(Pages, FollowsWhatAnotherDeviceHasDone)
{
    int64_t axe = 0;
    Visit(PageType::Inventory, [&axe](ServerData& save) {
        axe = save.ItemData.AddItem(ItemType::Axe, ItemGrade::Rare, 1).id;
        save.ItemData.AddItemScroll(ItemSort::MainWeapon, 100);
    });
    TapItem(axe);
    // A copy that plays the other device's save. It lives through both calls of act, so the second
    // edit builds on the first and its update count goes on rising.
    ServerData other = ServerData::Current();
    const auto act = [&](const auto& edit) {
        edit(other.ItemData);
        ++other.updateCount;
        // Written straight into the service's database, past the client, which therefore still
        // holds the older save. The statement has no WHERE and replaces the data of every row, so
        // it suits only a service with a single player.
        Database(folder / "service.db").Do("UPDATE save SET data = ?", Json::Write(other));
        // The upgrade is just an occasion to speak to the service; its answer is how the client
        // learns of the newer save.
        Tap(PopUpState::Popup_ItemInfo, "btUpgrade");
        WaitForAnswer();
    };
    act([](ItemData& items) { items.SetSortLv(ItemSort::MainWeapon, 7); });
    // 7 and not 8: the popup shows the level that the other device has reached, and the upgrade
    // tapped on the old state isn't added to it.
    EXPECT_EQ(In(PopUpState::Popup_ItemInfo, "tLv").Get<Label>()->text, Format(Lan::Get("Str_Lv"), 7));
    act([axe](ItemData& items) { items.RemoveItem({axe}); });
    // The axe that the popup was about no longer exists, so the popup has to close by itself.
    EXPECT_FALSE(IsOpen(PopUpState::Popup_ItemInfo));
}

TEST_F(Pages, GivesBackWhatLevelsHaveCost)
{
    constexpr ItemSort kSort = ItemSort::MainWeapon;
    constexpr int kLv = 5;
    int64_t axe = 0;
    Visit(PageType::Inventory, [&axe](ServerData& save) {
        axe = save.ItemData.AddItem(ItemType::Axe, ItemGrade::Rare, 1).id;
        // The level is set without paying for it and no scrolls are given, so the scrolls found at
        // the end are exactly those that were handed back.
        save.ItemData.SetSortLv(kSort, kLv);
    });
    TapItem(axe);
    const int64_t gold = Gold();
    // Switched on by hand, so the case doesn't depend on what makes the popup show this button.
    In(PopUpState::Popup_ItemInfo, "btRollBack").SetActive(true);
    Tap(PopUpState::Popup_ItemInfo, "btRollBack");
    Agree();
    WaitForAnswer();
    EXPECT_EQ(ItemData::info().GetSortLv(kSort), 1);
    EXPECT_EQ(ItemData::info().GetItemScroll(kSort)->c, ItemHelper::GetScrollNeedCount(1, kLv));
    // Three parts: the gold held before, plus what the way from level 1 to 5 costs, minus the fee
    // for rolling back from level 5.
    EXPECT_EQ(Gold(), gold + ItemHelper::GetNeedGold(1, kLv) - ItemHelper::GetRollBackNeedGold(kLv));
}

TEST_F(Pages, TellsWhatAnUpgradeLacks)
{
    int64_t axe = 0;
    Visit(PageType::Inventory, [&axe](ServerData& save) {
        axe = save.ItemData.AddItem(ItemType::Axe, ItemGrade::Rare, 1).id;
        // Visit has given gold, but this case adds no scrolls, so the scrolls are what the upgrade
        // must name as missing.
        save.ItemData.SetSortLv(ItemSort::MainWeapon, 2);
    });
    TapItem(axe);
    Tap(PopUpState::Popup_ItemInfo, "btUpgrade");
    // Has no count: it stands for the kind of reward, both for the question of what is missing and
    // for the name expected in the toast.
    const Reward scrolls{.t = RewardType::ItemScroll, .id = static_cast<int>(ItemSort::MainWeapon)};
    EXPECT_TRUE(IsMissing(scrolls));
    EXPECT_NE(Toast().find(scrolls.GetGetString()), std::string::npos);
    EXPECT_EQ(ItemData::info().GetSortLv(ItemSort::MainWeapon), 2);
}

TEST_F(Pages, AwakensAWeaponWithMaterialsThatCanBeLookedAtFirst)
{
    std::vector<int64_t> axes;
    Visit(PageType::Inventory, [&axes](ServerData& save) {
        // One axe to awaken, one to be used up, and one that must come through untouched and
        // serves for comparison at the end.
        for (int i = 0; i < 3; ++i)
            axes.push_back(save.ItemData.AddItem(ItemType::Axe, ItemGrade::Divine, 1).id);
        save.ItemData.SetSortLv(ItemSort::MainWeapon, ItemHelper::GetMaxLv(ItemGrade::Divine));
        save.ItemData.AddItemScroll(ItemSort::MainWeapon, 2500);
    });
    TapItem(axes[0]);
    Tap(PopUpState::Popup_ItemInfo, "btAwaken");
    // This reference and the one to the material are used again after the panel has been closed
    // and reopened. That works because closing only deactivates the panel.
    Object& panel = In(PopUpState::Popup_ItemInfo, "awakening");
    Tap(*panel.FindBelow("btAwaken"));
    EXPECT_FALSE(IsOpen(PopUpState::Popup_Common)); // nothing is chosen

    const AwakeningMaterial& material = *panel.GetBelow<AwakeningMaterial>();
    Tap(*material.object->FindBelow("btDetails"));
    const std::string details = In(PopUpState::Popup_Common, "text").Get<Label>()->text;
    // The abilities of the second axe are expected, so the first material on offer has to be that
    // one. The digits are coloured in the popup, and the expected text goes through the same
    // conversion to match.
    for (const Stat& ability : ItemData::info().GetItem(axes[1])->GetExtraAbilities())
        EXPECT_NE(details.find(MainUiHelper::ConvertDigitToColor(StatHelper::GetStatExplain(ability))),
                  std::string::npos);
    // Answers the popup with the details. Nothing is awakened by it.
    Agree();

    // A tap on a part of the panel must leave it open; only the click beside it may close it.
    Tap(*panel.FindBelow("tAttack"));
    EXPECT_TRUE(panel.ActiveSelf());
    Player::Click({10, 10}); // beside it
    EXPECT_FALSE(panel.ActiveSelf());
    Tap(PopUpState::Popup_ItemInfo, "btAwaken");

    // Now the material is chosen, so the same button that did nothing before leads to a question.
    Tap(*material.object->FindBelow("item"));
    Tap(*panel.FindBelow("btAwaken"));
    Agree();
    WaitForAnswer();
    EXPECT_EQ(ItemData::info().GetItem(axes[0])->awakening, 1);
    // Exactly one material is spent: the second axe is gone and the third, which was never chosen,
    // remains.
    EXPECT_FALSE(ItemData::info().GetItem(axes[1]));
    EXPECT_TRUE(ItemData::info().GetItem(axes[2]));

    EXPECT_TRUE(IsShown(PopUpState::Popup_ItemInfo, "oLvUpEf"));
    // The next item is shown in the same kind of popup, so the effect of the awakened axe must not
    // be carried over to one that has none.
    Tap(PopUpState::Popup_ItemInfo, "btClose");
    TapItem(axes[2]);
    EXPECT_FALSE(IsShown(PopUpState::Popup_ItemInfo, "oLvUpEf")); // this one hasn't awoken
}

TEST_F(Pages, OffersNewAbilitiesUntilTheyAreTaken)
{
    int64_t axe = 0;
    Visit(PageType::Inventory, [&axe](ServerData& save) {
        axe = save.ItemData.AddItem(ItemType::Axe, ItemGrade::Legendary, 1).id;
        // Just one cube, which the first draw uses up. The offer that is left open afterwards is
        // therefore all that the player has for it.
        save.CostData.SetReward({.t = RewardType::ItemCubeSelect, .c = 1});
    });
    TapItem(axe);
    Tap(PopUpState::Popup_ItemInfo, "oReroll_9");
    Tap(PopUpState::Popup_AbilitySelect, "btDraw");
    WaitForAnswer();
    const auto place = [](const char* button) {
        return In(PopUpState::Popup_AbilitySelect, button).Get<RectTransform>()->WorldBounds();
    };
    for (const char* answer : {"btKeep", "btTake"}) // a second tap, right after the first, must not hit an answer
        EXPECT_FALSE(place("btDraw").Touches(place(answer))) << answer;
    PopUpManager::HideAll(); // closed without an answer, though the cube is spent

    int64_t other = 0;
    // A second axe and a new cube, so that another draw could be paid for while the first axe's
    // offer is still unanswered.
    Change([&other](ServerData& save) {
        other = save.ItemData.AddItem(ItemType::Axe, ItemGrade::Unique, 1).id;
        save.CostData.SetReward({.t = RewardType::ItemCubeSelect, .c = 1});
    });
    // Opened directly and pointed at the other axe, without the way through the item's own popup.
    Open(PopUpState::Popup_AbilitySelect).Get<::Popup_AbilitySelect>()->SetItem(other);
    Tap(PopUpState::Popup_AbilitySelect, "btDraw");
    EXPECT_TRUE(IsOpen(PopUpState::Popup_Common)); // asks first: new abilities would replace those that he has paid for
    // The offer still belongs to the first axe, so the question came before anything was replaced.
    // Hiding the popups then leaves it unanswered, and the offer stays.
    EXPECT_EQ(ServerData::Current().PendingItemRerollId, axe);
    PopUpManager::HideAll();

    TapItem(axe);
    Tap(PopUpState::Popup_ItemInfo, "oReroll_9");
    // Turned into text before it is taken, so the comparison below doesn't need the pending offer
    // to exist any longer.
    const auto offered = Json::Write(ServerData::Current().PendingItemReroll->e);
    Tap(PopUpState::Popup_AbilitySelect, "btTake");
    WaitForAnswer();
    EXPECT_EQ(Json::Write(ItemData::info().GetItem(axe)->e), offered);
}

TEST_F(Pages, ShowsThousandsOfItemsWithAFewCells)
{
    Visit(PageType::Inventory, [](ServerData& save) {
        // Even numbers give Sub_Basic and odd ones Axe, so there are 1500 of each. Two types make
        // it visible whether the cells have received other items after the scroll.
        for (int i = 0; i < 3000; ++i)
            save.ItemData.AddItem(i % 2 ? ItemType::Axe : ItemType::Sub_Basic, ItemGrade::Normal, 1);
    });
    EXPECT_LT(Cells().size(), 60);
    LongGrid& list = *OnPage("items").Get<LongGrid>();
    list.ScrollTo(1);
    // One frame for the list to fill its cells at the new position before they are read.
    Loop::Step();
    EXPECT_TRUE(
        std::ranges::any_of(Cells(), [](UiItemElement* cell) { return cell->GetItem().t == ItemType::Sub_Basic; }));
    // Scrolling has to reuse the cells; if it added new ones, the number would grow with the way
    // travelled.
    EXPECT_LT(Cells().size(), 60);
}

TEST_F(Pages, LearnsAnAbilityBesideTheMiddle)
{
    Visit(PageType::Growth, [](ServerData& save) { save.HeroData.exp = 60000; });
    // Goes by the number of the ability's cell, not by its order among the children. Without a
    // match nothing is tapped, and the check of the popup that follows is what fails.
    const auto tapCell = [](int cell) {
        for (const Object* child : OnPage("content").Children())
            if (const UiAbility* ability = child->Get<UiAbility>();
                ability && child->ActiveSelf() && ability->cell == cell)
                Tap(*child);
    };
    // Two cells in a row from the start: the first touches it, the second touches only the first.
    // So the second is out of reach until the first has been learnt.
    constexpr int kBeside = AbilityGrid::kStart + 1, kFar = AbilityGrid::kStart + 2;
    tapCell(kFar);
    EXPECT_FALSE(IsShown(PopUpState::Popup_AbilityInfo, "oBtnLearn"));
    EXPECT_EQ(In(PopUpState::Popup_AbilityInfo, "tState").Get<Label>()->text, Lan::Get("Str_Ability_Far"));
    PopUpManager::ClosePopUp();
    tapCell(kBeside);
    Tap(PopUpState::Popup_AbilityInfo, "oBtnLearn");
    WaitForAnswer();
    EXPECT_TRUE(HeroData::info().IsActive(kBeside));
    tapCell(kFar); // within reach now
    EXPECT_TRUE(IsShown(PopUpState::Popup_AbilityInfo, "oBtnLearn"));
}

TEST_F(Pages, LeadsFromOneMissionToTheNext)
{
    Visit(PageType::Game, [](ServerData& save) {
        // Counts the first mission as done on the server's clock, so its reward is already waiting
        // when the page opens.
        const std::pair<MissionType, int> tutorialWon[] = {{Act::ReachLesson, 1}};
        save.QuestData.AchieveMission(tutorialWon, ServerClock::Now());
    });
    const int64_t before = CostData::info().GetReward(RewardType::Dia);
    Tap(OnPage("oBtnGet"));
    CloseReward();
    EXPECT_EQ(CostData::info().GetReward(RewardType::Dia), before + 50);
    // The next mission has taken the place of the claimed one and isn't fulfilled yet, so there is
    // nothing to claim.
    EXPECT_FALSE(OnPage("oBtnGet").ActiveSelf());
    EXPECT_EQ(OnPage("tExplain").Get<Label>()->text, Format(Lan::Get("Quest_Ex_2"), 1)); // the stage, not its map
}

TEST_F(Pages, TheLastTapForRewardsStartsNoBattle)
{
    Visit(PageType::Game, [](ServerData& save) { save.QuestData.p = 20; });
    // Measured before the popup covers the button. All clicks below go to this one point and hit
    // whatever lies on top there, like a finger that keeps tapping in the same place.
    const Vec2 start = OnPage("btStart").Get<RectTransform>()->WorldBounds().Center();
    const auto pass = [](int frames) {
        for (int i = 0; i < frames; ++i)
            Loop::Step();
    };
    ShopHelper::ShowRewardPopup({{.t = RewardType::Gold, .c = 1}});
    // The popup may need several taps to close. Four is the limit, so a popup that never closes
    // fails the ASSERT below instead of looping forever.
    for (int taps = 0; taps < 4 && IsOpen(PopUpState::Popup_AcquiredItem); ++taps) {
        pass(30);
        Player::Click(start);
    }
    ASSERT_FALSE(IsOpen(PopUpState::Popup_AcquiredItem));
    // Fifteen frames after the popup has gone the click still has to be swallowed. The thirty
    // frames that follow give a battle started by mistake the time to leave the lobby.
    pass(15);
    Player::Click(start);
    pass(30);
    ASSERT_EQ(SceneManager::Current(), eSceneType::Lobby);
    // By now 45 frames have passed since the popup closed, and the button must work again.
    // Otherwise the checks above would also pass with a dead button.
    Tap(OnPage("btStart"));
    WaitFor([] { return SceneManager::Current() != eSceneType::Lobby; });
}

TEST_F(Pages, SellsForMoneyAndOpensBoxes)
{
    Visit(PageType::Shop, [](ServerData&) {});
    const auto diamonds = [] { return CostData::info().GetReward(RewardType::Dia); };
    const int64_t before = diamonds();
    Tap(OnPage("t3"));
    Tap(*OnPage("p2001").FindBelow("price"));
    CloseReward();
    EXPECT_EQ(diamonds(), before + 600); // twice as many at the first time

    Tap(OnPage("t1"));
    const size_t items = ItemData::info().l_items2.size();
    // The currency is read from the chart and the price from the rules, so a change of either
    // doesn't break the case.
    const auto currency =
        static_cast<RewardType>(ChartManager::GetDataInt(Chart::Chart_Shop, int(ShopID::Box_Item), "PriceType"));
    const int64_t held = CostData::info().GetReward(currency);
    const int price = ShopRules::GetPrice(ShopID::Box_Item);
    Tap(*OnPage("uiShopBoxItem").FindBelow("_btn_1"));
    CloseReward();
    EXPECT_EQ(ItemData::info().l_items2.size(), items + 1);
    EXPECT_EQ(CostData::info().GetReward(currency), held - price);
}

// Who taps on there pays for as many boxes as before.
TEST_F(Pages, AThirdButtonOfABoxLeavesTheOthersInTheirPlaces)
{
    Visit(PageType::Shop, [](ServerData&) {});
    Tap(OnPage("t1"));
    // Sets the amount in the client's own data, raises the event that tells the page of new data,
    // and lets one frame lay the buttons out before their positions are taken.
    const auto places = [](RewardType currency, int64_t held, const char* box) {
        ServerData::Current().CostData.SetReward({.t = currency, .c = held});
        EventManager::Invoke_Event(UEventType::ServerDataChanged);
        Loop::Step();
        std::vector<Vec2> found;
        for (const UiBoxPurchaseBtn* button : OnPage(box).AllBelow<UiBoxPurchaseBtn>(true))
            found.push_back(button->object->Position());
        return found;
    };
    // Each box is paired with the currency that brings out its third button. With none of it there
    // are two buttons, with a million there are three.
    for (const auto& [box, currency] :
         {std::pair("uiShopBoxItem", RewardType::Gold), {"uiShopBoxHeroUnit", RewardType::Dia}}) {
        const std::vector<Vec2> two = places(currency, 0, box);
        std::vector<Vec2> three = places(currency, 1'000'000, box);
        ASSERT_EQ(std::pair(two.size(), three.size()), std::pair(size_t{2}, size_t{3})) << box;
        // The extra button is the last in the list. Without it the other two must stand exactly
        // where they stood before; the ASSERT on the sizes makes sure that there is one to remove.
        three.pop_back();
        EXPECT_EQ(three, two) << box;
    }
}

TEST_F(Pages, ABoxWithAPriceInGoldLeavesTheKeys)
{
    constexpr int kKeys = 30, kBeforeNextLevel = 9; // the second button then sells one
    Visit(PageType::Shop, [](ServerData& save) {
        save.CostData.SetReward({.t = RewardType::ItemKeyA, .c = kKeys});
        // Nine boxes are on record, one short of the next level at ten. That is why the button for
        // ten sells a single box here.
        save.CostData.AddShop(ShopID::Box_Item, kBeforeNextLevel);
    });
    const int64_t gold = Gold();
    const int price = ShopRules::GetPrice(ShopID::Box_Item);
    Tap(*OnPage("uiShopBoxItem").FindBelow("_btn_10"));
    CloseReward();
    EXPECT_EQ(CostData::info().GetReward(RewardType::ItemKeyA), kKeys);
    // One price, not ten, and paid in gold although there are thirty keys that could be spent.
    EXPECT_EQ(Gold(), gold - price);
}

TEST_F(Pages, BringsTheDaysGoodsWithoutAnAdWhenTheyAreLate)
{
    Visit(PageType::Shop, [](ServerData& save) {
        save.CostData.AddShop(ShopID::NoAds, 1);
        save.CostData.AddShop(ShopID::AddSpeed, 1);
    });
    Tap(OnPage("t3"));
    EXPECT_FALSE(OnPage("specials").ActiveSelf()); // all bought, or not open yet

    Tap(OnPage("t0"));
    // Fresh means two things: there are goods at all, and by the server's clock they aren't due
    // for a change.
    const auto isFresh = [] {
        const CostData::DailyShop& shop = CostData::info().dailyShop;
        return !shop.IsEmpty() && !shop.CheckReset(ServerClock::Now());
    };
    WaitFor(isFresh);
    ReadGoods();
    Change([](ServerData& save) { save.CostData.dailyShop.l = "01/01/2020 00:00:00"; }); // new products got lost
    ASSERT_FALSE(isFresh());
    Tap(OnPage("btReset"));
    // The button fetches the goods of the new day here, which the player is owed anyway.
    WaitFor(isFresh);
    EXPECT_EQ(CostData::info().dailyShop.r_c, 0);
}

TEST_F(Pages, AnAdAtTheDaysEndPaysForADrawOfTheNext)
{
    Visit(PageType::Shop, [](ServerData& save) {
        // Plenty of both currencies, so a draw or a purchase can't fail for lack of money and hide
        // what the case is about.
        for (const RewardType money : {RewardType::Dia, RewardType::Gold})
            save.CostData.SetReward({.t = money, .c = 10'000'000});
    });
    Tap(OnPage("t0"));
    WaitFor([] { return !CostData::info().dailyShop.IsEmpty(); });
    ReadGoods();
    Tap(OnPage("btReset"));
    // The day ends while the ad is on the screen: the goods are made old, and the event lets the
    // page notice it before the ad is over.
    Change([](ServerData& save) { save.CostData.dailyShop.l = "01/01/2020 00:00:00"; });
    EventManager::Invoke_Event(UEventType::ServerDataChanged); // during the ad
    WaitFor([] { return !CostData::info().dailyShop.CheckReset(ServerClock::Now()); });
    WaitFor([] { return !World::PersistentRoot().FindBelow("AdScreen"); });
    WaitForAnswer();
    EXPECT_EQ(CostData::info().dailyShop.i, 2) << "goods were replaced before he saw them";
    EXPECT_EQ(CostData::info().dailyShop.r_c, 0);

    ReadGoods();
    Tap(OnPage("btReset"));
    // The ad that was watched before still counts, so this draw starts without another.
    EXPECT_FALSE(World::PersistentRoot().FindBelow("AdScreen"));
    WaitFor([] { return CostData::info().dailyShop.r_c == 1; });
    // The price's object is looked up once, when the lambda is made, and clicked at its centre on
    // each call. The result tells whether the tap brought up any popup.
    const auto buys = [price = OnPage("listElements").Children()[1]->FindBelow("oPrice")] {
        Player::Click(price->Get<RectTransform>()->WorldBounds().Center());
        WaitForAnswer();
        return PopUpManager::IsAnyPopupShowing();
    };
    EXPECT_FALSE(buys()) << "another good stood there when he aimed";
    ReadGoods();
    EXPECT_TRUE(buys()) << "he has read its price";
}

TEST_F(Pages, ThePiggyBankGoesOnWithTheNextAndClosesAfterTheLast)
{
    constexpr int kLast = CostData::PiggyBank::COUNT - 1;
    Visit(PageType::Game, [](ServerData&) {});
    Open(PopUpState::Popup_PiggyBank);
    // The first stage has a successor and the last has none, so the two cover both ways in which a
    // sale can end.
    for (const int stage : {0, kLast}) {
        CostData::PiggyBank& bank = ServerData::Current().CostData.piggy;
        bank.v = stage;
        // Lets the popup take in the stage before the bank is filled and its sale is over.
        Loop::Step();
        bank.k = bank.GetMax();
        bank.l_p = "01/01/2020 00:00:00"; // the day of its sale is over
        Loop::Step();
        EXPECT_EQ(bank.v, stage + 1);
        // After stage 0 the popup goes on with the next bank; after the last one nothing is left
        // to show and it closes.
        EXPECT_EQ(IsOpen(PopUpState::Popup_PiggyBank), stage < kLast);
    }
}

TEST_F(Pages, SellsTheGoodThatWasAskedAbout)
{
    constexpr int kDearRow = 11, kPlace = 1; // 800 diamonds for one
    Visit(PageType::Shop, [](ServerData& save) { save.CostData.SetReward({.t = RewardType::Dia, .c = 10'000}); });
    Tap(OnPage("t0"));
    WaitFor([] { return CostData::info().dailyShop.i == 1; });
    EXPECT_TRUE(UiTicker::GetTicker(TickerType::Shop_DailyShop)); // the free one waits
    Change([](ServerData& save) {
        save.CostData.dailyShop.l_p[kPlace] = {.p_id = kDearRow, .id = 141, .id2 = 1, .c = 2, .e = 5};
        save.CostData.dailyShop.l_p[0].b = 1;
    });
    // Leaves the tab and comes back, so that the list is built from the goods that were just put
    // in.
    Tap(OnPage("t1"));
    Tap(OnPage("t0"));
    Tap(*OnPage("listElements").Children()[kPlace]->FindBelow("oPrice"));
    ASSERT_TRUE(IsOpen(PopUpState::Popup_Common));
    Change([](ServerData& save) { ++save.CostData.dailyShop.i; }); // midnight brings others
    Agree();
    WaitForAnswer();
    // The goods changed between the question and the answer, so agreeing must not cost anything.
    // The player is told of the new day instead.
    EXPECT_EQ(CostData::info().GetReward(RewardType::Dia), 10'000);
    EXPECT_EQ(Toast(), Lan::Get("Str_GuildShopNewDay"));
    // Raised by hand, so the ticker is checked at once and not whenever the lobby next does it.
    Lobby::CheckTickers.Raise(ServerClock::Now());
    EXPECT_FALSE(UiTicker::GetTicker(TickerType::Shop_DailyShop));
}

TEST_F(Pages, TheDailyShopTellsWhoNeedsNoMoreCopies)
{
    constexpr int kHeroRow = 17, kPlace = 1, kHero = 106;
    constexpr int kTop = HeroHelper::HERO_MAX_LV;
    Visit(PageType::Shop, [](ServerData& save) { save.HeroData.AddHero(UnitType{kHero}, 1); });
    Tap(OnPage("t0"));
    WaitFor([] { return CostData::info().dailyShop.i == 1; });
    const int last = HeroHelper::GetNeedPiece(kTop - 1);
    // Level, copies held, and whether more are needed. One level below the top it turns on a
    // single copy: with one too few the hero still needs them, with exactly enough he doesn't. At
    // the top none are needed, even with no copies held.
    for (const auto& [lv, copies, isNeeded] :
         {std::tuple{1, 0, true}, {kTop - 1, last - 1, true}, {kTop - 1, last, false}, {kTop, 0, false}}) {
        Change([&](ServerData& save) {
            save.CostData.dailyShop.l_p[kPlace] = {.p_id = kHeroRow, .id = kHero, .c = 2};
            save.HeroData.GetHero(UnitType{kHero})->l = lv;
            save.HeroData.GetHero(UnitType{kHero})->c = copies;
        });
        Tap(OnPage("t1"));
        Tap(OnPage("t0"));
        // The mark has to be the opposite of isNeeded, hence EXPECT_NE.
        EXPECT_NE(OnPage("listElements").Children()[kPlace]->FindBelow("oNotNeeded")->ActiveSelf(), isNeeded)
            << lv << " " << copies;
    }
}

TEST_F(Pages, AnOfferStaysWhenAnotherOfItsKindIsBought)
{
    constexpr int kHeroes[] = {106, 107};
    Visit(PageType::Game, [&](ServerData& save) {
        for (const int hero : kHeroes)
            save.HeroData.AddHero(UnitType{hero}, 1);
    });
    UserEtc& offers = LocalSaving::GetEtc();
    // Both offers have the same ShopID and differ only in the hero, so removing by ShopID alone
    // would take both away.
    for (const int hero : kHeroes)
        offers.AddP2(ShopID::Hero_Legend_First, ServerClock::Now(), 5, hero);
    Open(PopUpState::Popup_HotDeal);
    Tap(*In(PopUpState::Popup_HotDeal, "content").Children()[0]->FindBelow("price"));
    WaitFor([&] { return offers.localShop.l_p2.size() == 1; });
    WaitForAnswer();
    EXPECT_TRUE(IsOpen(PopUpState::Popup_HotDeal));
    // Counts active children only, since the element of the offer that was bought may stay in the
    // list while hidden.
    EXPECT_EQ(std::ranges::count_if(In(PopUpState::Popup_HotDeal, "content").Children(), &Object::ActiveSelf), 1);
}

TEST_F(Pages, AClosedGuildCanNotBeFoundedEither)
{
    Visit(PageType::Game, [](ServerData&) {});
    WaitFor([] { return OnPage("oBtnGuild").ActiveSelf(); });
    // Replaces the source of the remote settings by one that answers with the guild switched off.
    RemoteConfig::SetSource([]() -> Task<RemoteConfig::Reply> {
        co_return RemoteConfig::Reply{200, R"({"Guild": false})"};
    });
    EXPECT_TRUE(Wait(RemoteConfig::Download()));
    Tap(OnPage("oBtnGuild"));
    EXPECT_FALSE(IsOpen(PopUpState::Popup_GuildJoin));
    // The button isn't the only way in; going to the page directly has to be refused as well, with
    // the same page still open and a toast.
    PageManager::GoTo(PageType::Guild, 0);
    EXPECT_EQ(PageManager::Current(), PageType::Game);
    EXPECT_EQ(Toast(), Lan::Get("Warning_Fix"));
    // The source is static and would stay switched off for the cases that run after this one, so
    // it is put back and downloaded again.
    RemoteConfig::SetSource(CloudManager::RemoteConfig);
    EXPECT_TRUE(Wait(RemoteConfig::Download()));
}

TEST_F(Pages, AFullPiggyBankEndsWithItsSale)
{
    // 10 - 24 * 60 is -1430 minutes: the bank was filled ten minutes less than a day ago, so its
    // sale is close to its end but still on.
    Visit(PageType::Game,
          [](ServerData& save) { save.CostData.KillMon(3000, ServerClock::Now().AddMinutes(10 - 24 * 60)); });
    EXPECT_TRUE(UiTicker::GetTicker(TickerType::PiggyBank));
    Open(PopUpState::Popup_PiggyBank);
    // A reference, which follows the label as its text changes, while the copy in the next line
    // keeps the old text. Making both copies, or both references, would defeat the comparison at
    // the end.
    const std::string& offered = In(PopUpState::Popup_PiggyBank, "tDia").Get<Label>()->text;
    const std::string ending = offered;
    CostData::info().piggy.l_p = MainUiHelper::DateTimeToString(ServerClock::Now().AddMinutes(-1));
    WaitFor([] { return !UiTicker::GetTicker(TickerType::PiggyBank); });
    EXPECT_NE(offered, ending);
}

TEST_F(Pages, WhatIsSoldForSomeTimeIsSoldAgainAtItsEnd)
{
    constexpr int kDays = 30, kFifthStage = 15; // the stage that opens the product
    Visit(PageType::Shop, [](ServerData& save) {
        MapData::Map& won = save.MapData.l_maps.emplace_back();
        won.id = kFifthStage;
        won.w = 1;
    });
    // Begun thirty days ago but for ten seconds, so the pack is still running when the page opens
    // and runs out while the case waits.
    CostData::info().DoTimer(TimerType::AutoPack, ServerClock::Now().AddDays(-kDays).AddSeconds(10), 1);
    PageManager::GoTo(PageType::Shop, static_cast<int>(ShopSub::Etc));
    const Object& isRunning = *OnPage("_uiShopAutoPack").FindBelow("oActivated");
    EXPECT_TRUE(isRunning.ActiveInHierarchy());
    const Object& left = *OnPage("_uiShopAutoPack").FindBelow("tDurationLeft");
    EXPECT_TRUE(left.ActiveInHierarchy());
    WaitFor([&] { return !isRunning.ActiveSelf(); });
    EXPECT_FALSE(left.ActiveInHierarchy());
}

TEST_F(Pages, DeliversWhatWasPaidForInAnEarlierRun)
{
    Visit(PageType::Shop, [](ServerData&) {});
    const int64_t before = CostData::info().GetReward(RewardType::Dia);
    // Bought from the store directly, past the shop page. The purchase is paid for but not
    // delivered, as if the game had ended in between.
    const Task<std::optional<StorePurchase>> paid = Sdk::store->Buy("shop_2001", "");
    WaitFor([&paid] { return paid.IsDone(); });
    for (int visits = 0; visits < 2; ++visits) { // the diamonds come only once
        SceneManager::ChangeScene_Sync(eSceneType::Lobby);
        WaitFor([before] { return CostData::info().GetReward(RewardType::Dia) == before + 600; });
        // The wait above is fulfilled at once on the second visit, so these frames give a second
        // delivery the time to arrive and be noticed.
        for (int i = 0; i < 60; ++i)
            Loop::Step();
    }
    EXPECT_EQ(CostData::info().GetReward(RewardType::Dia), before + 600);
    EXPECT_TRUE(Sdk::store->OpenPurchases().empty());
}

TEST_F(Pages, TellsOnceOfAPurchaseThatIsNeverDelivered)
{
    Visit(PageType::Shop, [](ServerData&) {});
    const Task<std::optional<StorePurchase>> paid = Sdk::store->Buy("shop_91001", ""); // needs a full piggy bank
    WaitFor([&paid] { return paid.IsDone(); });
    SceneManager::ChangeScene_Sync(eSceneType::Lobby);
    WaitFor([] { return IsOpen(PopUpState::Popup_Common); });
    const std::string text = In(PopUpState::Popup_Common, "text").Get<Label>()->text;
    // The id in the text lets the player name the purchase when he asks about it.
    EXPECT_NE(text.find(Sdk::store->OpenPurchases().at(0).id), text.npos) << text;
    Tap(PopUpState::Popup_Common, "btNo");

    SceneManager::ChangeScene_Sync(eSceneType::Lobby);
    for (int i = 0; i < 300; ++i) {
        Loop::Step();
        // The service answers in real time, not in frames, so the loop sleeps to give a second
        // message a fair chance to show up.
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        ASSERT_FALSE(IsOpen(PopUpState::Popup_Common));
    }
}

TEST_F(Pages, AWithdrawnProductIsDeliveredWhenItIsBack)
{
    constexpr ShopID kPack{96001};
    // Starts the service again on the same folder, with or without the product in its shop chart,
    // and enters the lobby, which takes up the open purchases.
    const auto enter = [this](bool isSold) {
        // The old service has to be gone before the files change and before a new one opens the
        // same folder.
        service.reset();
        std::filesystem::create_directories(folder / "charts");
        // A chart with another product only, so 96001 is unknown to the service. The stream is a
        // temporary and closes at the end of this line, before the service reads the file.
        std::ofstream(folder / "charts/Chart_Shop.json") << R"([{"ParserID": 96002}])";
        if (isSold)
            std::filesystem::remove_all(folder / "charts");
        service = std::make_unique<LocalService>(folder);
        // The new service has its own address, and the client would go on calling the old one
        // without this.
        OrvaneConfig::Instance().ServerDomainLocal = service->Address();
        SceneManager::ChangeScene_Sync(eSceneType::Lobby);
    };
    Visit(PageType::Shop, [](ServerData&) {});
    const auto pay = [] { return Wait(Sdk::store->Buy("shop_96001", ""))->id; };
    const std::string granted = pay(), open = pay();
    // The game ended before it could tell the store.
    const JsonObject body{{"shopId", kPack}, {"purchaseId", granted}};
    // The first purchase is delivered but the store still lists it as open; the second hasn't been
    // delivered at all.
    EXPECT_TRUE(Wait(API::TryRunOrvaneGameAction("buyproduct", body)).success);

    enter(false);
    CloseReward();
    WaitFor([] { return IsOpen(PopUpState::Popup_Common); });
    const std::string text = In(PopUpState::Popup_Common, "text").Get<Label>()->text;
    EXPECT_NE(text.find(open), text.npos) << text;
    Tap(PopUpState::Popup_Common, "btNo");
    // The purchase that was already granted can be closed even though the product is withdrawn.
    // The other stays open, so it isn't lost.
    EXPECT_EQ(Sdk::store->OpenPurchases().size(), 1u);

    enter(true);
    CloseReward();
    // One for each payment: the delivery made before the restart isn't repeated, and the refused
    // one is made up for.
    EXPECT_EQ(CostData::info().GetShopBuyCount(kPack), 2);
    EXPECT_TRUE(Sdk::store->OpenPurchases().empty());
}

// As for a bank's confirmation.
TEST_F(Pages, AStoreMayAnswerWhenNobodyWaitsForItAnyMore)
{
    // A store whose payment hangs until the case confirms it, and which counts how often it was
    // asked to sell. Once confirmed, later purchases go straight through.
    struct Till : LocalStore
    {
        Task<std::optional<StorePurchase>> Buy(std::string product, std::string note) override
        {
            ++asked;
            co_await confirmed;
            const std::optional<StorePurchase> paid = co_await LocalStore::Buy(product, note);
            co_return paid;
        }
        Task<bool> Ask(std::string) override
        {
            // The question stays unanswered until the open purchase has been delivered or a popup
            // tells of its refusal. So the answer comes after the situation it was asked in has
            // changed.
            while (!OpenPurchases().empty() && !IsOpen(PopUpState::Popup_Common)) // which tells of a refusal
                co_await NextFrame();
            co_return true;
        }
        int asked = 0;
        const Completion<> confirmed;
    };
    auto own = std::make_unique<Till>();
    // Stays valid when the pointer is moved into Sdk::store below, as the object itself doesn't
    // move.
    const Till& till = *own;
    Visit(PageType::Shop, [](ServerData&) {});
    const int64_t before = CostData::info().GetReward(RewardType::Dia);
    std::unique_ptr<StoreSdk> usual = std::exchange(Sdk::store, std::move(own));
    for (int taps = 0; taps < 2; ++taps) {
        const Task<std::optional<ApiCallBack>> buying = Page_Shop::BuyInApp(ShopID::Shop_Dia_1, 0);
        WaitFor([&] { return till.asked > 0; });
        // Up to 130 seconds of game time in steps of one, enough for the purchase to stop waiting
        // although the store hasn't answered.
        for (int seconds = 0; seconds < 130 && !buying.IsDone(); ++seconds)
            Loop::Step(1);
        EXPECT_EQ(Toast(), Lan::Get("Str_InApp_Waiting"));
    }
    Page_Shop::BuyInApp(ShopID::Shop_Dia_1, 0); // as the answer comes
    till.confirmed.Complete();
    CloseReward();
    EXPECT_EQ(CostData::info().GetReward(RewardType::Dia), before + 600);
    // Three calls of BuyInApp, but one request to the store and one delivery: the later calls join
    // the payment that is still open.
    EXPECT_EQ(till.asked, 1);

    // What he has paid for arrives, or is refused, while he thinks about buying it again.
    for (const bool isRefused : {false, true}) {
        const std::string paid = Wait(Sdk::store->Buy("shop_2001", ""))->id;
        // Books the purchase to somebody else, so the service refuses to deliver it to this
        // player.
        if (isRefused)
            Database(folder / "service.db").Do("INSERT INTO purchase VALUES (?, 'another player', '')", paid);
        const Task<std::optional<ApiCallBack>> again = Page_Shop::BuyInApp(ShopID::Shop_Dia_1, 0);
        Page_Shop::FinishPurchases();
        WaitFor([&] { return again.IsDone(); });
        EXPECT_EQ(Toast(), Lan::Get("Str_InApp_Success"));
        // A later purchase brings 300. First round: 600 + 300 = 900, the delivery itself fulfils
        // the wish. Second round: the refused payment brings nothing and the new one 300 more,
        // 1200 in all.
        EXPECT_EQ(CostData::info().GetReward(RewardType::Dia), before + (isRefused ? 1200 : 900));
        // The direct Buy counts too. In the first round it is the second request and no other
        // follows; in the second it is the third, and buying again makes the fourth.
        EXPECT_EQ(till.asked, isRefused ? 4 : 2);
    }
    // The static store must not keep the one made for this case.
    Sdk::store = std::move(usual);
}

} // namespace
