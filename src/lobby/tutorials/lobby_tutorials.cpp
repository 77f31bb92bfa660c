// What each tutorial of the lobby shows, step by step. Pages exist once they have been shown, so what stands on them is
// looked for after the player has gone there.
#include "core/analytics/analytics_manager.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/sdk/review_sdk.h"
#include "core/tutorials/tr_tuto.h"
#include "core/widgets/ui_button.h"
#include "core/widgets/ui_parts.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/widgets/rect_transform.h"
#include "engine/widgets/scroll_view.h"
#include "lobby/frame/page_manager.h"
#include "lobby/items/popup_item_info.h"
#include "lobby/items/ui_item.h"
#include "lobby/kelmir/page_kelmir.h"
#include "lobby/kelmir/popup_info_kelmir.h"
#include "lobby/tutorials/lobby_tuto_manager.h"
#include "lobby/units/page_unit.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/save/server_data.h"

#include <algorithm>
#include <array>

namespace {

// ---- Waiting, without limit, for what the player does

Task<> UntilShown(TutoType place, bool isShown = true)
{
    // A place that doesn't exist counts as not shown, so waiting for it to disappear ends at once,
    // while waiting for it to appear goes on. The condition holds copies, because this plain
    // function has returned long before the condition comes true.
    return Until([place, isShown] { return LobbyTutoManager::TrActive(place) == isShown; });
}

Task<> UntilShown(PopUpState popup, bool isShown = true)
{
    return Until([popup, isShown] { return PopUpManager::IsPopupShowing(popup) == isShown; });
}

// A frame more than the layout needs to place what has just appeared.
ClockAwaiter Settled()
{
    return NextFrame(2);
}

// ---- Finding

template <class Cell, class Is>
Cell* FindCell(const Object* list, Is is)
{
    // Callers pass in what TryGetTr gave them, so a missing list simply finds nothing.
    if (!list)
        return nullptr;
    const std::vector<Cell*> cells = list->AllBelow<Cell>(true);
    // FindIf gives a pointer into the local vector. What is returned is the cell pointer read from
    // it, which outlives the vector; the first match wins.
    const auto* found = FindIf(cells, [&is](const Cell* cell) { return is(*cell); });
    return found ? *found : nullptr;
}

template <class Page>
Page* GetPage(PageType page)
{
    // Null both when there is no such page yet and when it is of another class, so the result
    // needs a test before use.
    return dynamic_cast<Page*>(PageManager::GetPage(page));
}

// The hand can't point at what a list has scrolled away.
void BringIntoView(const Object& cell)
{
    const auto* list = cell.GetAbove<ScrollView>();
    if (!list)
        return;
    // Gap kept between the cell and the edge of the view.
    constexpr float kMargin = 30;
    const Rect view = list->object->Get<RectTransform>()->WorldBounds(), own = cell.Get<RectTransform>()->WorldBounds();
    // How far the cell, margin included, sticks out at either end; zero or less means it fits
    // there. With a view from 0 to 500, a cell whose lower edge is at -50 gives below = 0 + 30 +
    // 50 = 80, and the content moves up by 80. A cell whose upper edge is at 520 gives above = 520
    // - 500 + 30 = 50, and the content moves down by 50. A cell too tall for both is aligned by
    // its lower edge.
    const float below = view.min.y + kMargin - own.min.y, above = own.max.y - view.max.y + kMargin;
    const float up = below > 0 ? below : above > 0 ? -above : 0;
    Object& content = *list->content->object;
    content.SetPosition(content.Position() + Vec2{0, up});
}

// The text that recommends an item: a weapon that strikes less hard than the worn one may reach farther.
const char* PraiseOf(const ItemData::Item& item)
{
    const ItemSort sort = ItemHelper::GetItemSort(item.t);
    // Sorts count from 1 but the places of a preset from 0, so sort 1 is looked up at place 0.
    const auto place = static_cast<size_t>(sort) - 1;
    const ItemData::Item* worn = ItemData::info().GetItem(LocalSaving::GetEquipped().GetPreset().items.at(place));
    // Attack and range are compared for main weapons alone, and just when one is worn already.
    if (sort != ItemSort::MainWeapon || !worn)
        return "Tuto_Item_Equip";
    // The level belongs to the sort, not to the weapon, so both weapons are compared at the same
    // one, each capped by what its grade allows: at sort level 40, a weapon whose grade ends at 30
    // is reckoned at 30.
    const auto attack = [lv = ItemData::info().GetSortLv(sort)](const ItemData::Item& weapon) {
        return ItemHelper::GetMainWeaponAtk(weapon.t, weapon.g, std::min(lv, ItemHelper::GetMaxLv(weapon.g)),
                                            weapon.awakening);
    };
    // Attack decides first and must be strictly higher. With equal or lower attack a longer range
    // is praised, and with neither the player is merely invited to try it.
    return attack(item) > attack(*worn)                                             ? "Tuto_Item_Equip"
           : ItemHelper::GetData(item.t).Range > ItemHelper::GetData(worn->t).Range ? "Tuto_Item_Reach"
                                                                                    : "Tuto_Item_Try";
}

// Steps 1 to 4 come from NewUnit, 5 and 6 from Units. As NewUnit may be left out or end early, 5
// can follow without the ones before it.
void ReportProgress(const char* step)
{
    AnalyticsManager::SendEvent("Tuto_Lobby_Unit", {{"Progress", step}});
}

} // namespace

// ---- New mercenaries, and on to the next battle

Task<> LobbyTutoManager::NewUnit()
{
    // Each early return here ends just the part about the new unit; Units goes on to the battle
    // all the same.
    if (!Point(TutoType::Lobby_Unit, "Tuto_Unit_New"))
        co_return;
    // The page may not exist until the player has gone there, so it is asked for again at each
    // check instead of being kept from the start.
    const std::function<bool()> isThere = [] {
        const LobbyPage* page = PageManager::GetPage(PageType::Unit);
        return page && page->object->ActiveInHierarchy();
    };
    co_await Until(isThere);
    hand->Hide();
    ReportProgress("1");
    co_await Settled();
    const Ref<Page_Unit> page = GetPage<Page_Unit>(PageType::Unit);
    const Ref<UiUnitElement> unit = page ? page->GetTickerActiveElement() : nullptr;
    if (!unit)
        co_return;
    BringIntoView(*unit->object);
    Point(unit);
    co_await UntilShown(TutoType::Lobby_Unit_Exchange);
    hand->Hide();
    ReportProgress("2");

    Point(TutoType::Lobby_Unit_Exchange, "Tuto_Unit_Equip");
    // The button vanishing is the sign that the player has moved on, whether he pressed it or
    // turned to something else.
    co_await UntilShown(TutoType::Lobby_Unit_Exchange, false);
    hand->Hide();
    ReportProgress("3");

    constexpr int kPlace = 4; // in the deck
    // The player has had time to go elsewhere during the waits above, so the page is tested again.
    if (!page || !Point(page->GetEquipedElement(kPlace), "Tuto_Unit_Place"))
        co_return;
    co_await UntilShown(PopUpState::Popup_EquipUnit, false);
    hand->Hide();
    ReportProgress("4");
    co_await NextFrame();
}

Task<> LobbyTutoManager::Units()
{
    if (!LocalSaving::GetBrandNew().l_newUnit.empty()) // else he has seen it before the lobby began anew
        co_await NewUnit();
    if (!Point(TutoType::Dungeon_1, "Tuto_Unit_Battle"))
        co_return;
    co_await UntilShown(TutoType::Dungeon_2);
    hand->Hide();
    ReportProgress("5");
    co_await NextFrame();
    Point(TutoType::Dungeon_2);
    co_await UntilShown(TutoType::Dungeon_3);
    hand->Hide();
    ReportProgress("6");
    co_await NextFrame();
    // The task ends with the hand still showing. Play then clears `playing`, so a lobby that
    // begins anew after this doesn't repeat the lesson.
    Point(TutoType::Dungeon_3); // until he leaves for the battle
}

// ---- New equipment

Task<> LobbyTutoManager::Items()
{
    const bool isAnyNew = !LocalSaving::GetBrandNew().l_newItem.empty();
    if (!Point(TutoType::Item_1, isAnyNew ? "Tuto_Item_New" : "Tuto_Item_Open"))
        co_return;
    co_await UntilShown(TutoType::Item_2);
    hand->Hide();
    co_await Settled();
    const auto isNew = [](const UiItemElement& cell) { return cell.IsTicker(); };
    const auto* item = FindCell<UiItemElement>(TrTuto::TryGetTr(TutoType::Item_2), isNew);
    if (!item)
        co_return;
    BringIntoView(*item->object);
    // Remembers the item's id and not its cell, as the cell may show another item by the next
    // frame.
    const std::function<const Component*()> find = [itemId = item->GetItem().id] {
        return FindCell<UiItemElement>(TrTuto::TryGetTr(TutoType::Item_2),
                                       [itemId](const UiItemElement& cell) { return cell.GetItem().id == itemId; });
    };
    const std::function<bool()> isOver = [itemId = item->GetItem().id] {
        return TrActive(TutoType::Item_3) || !ItemData::info().GetItem(itemId);
    };
    co_await PointInList(find, isOver);
    co_await NextFrame();
    // PointInList doesn't tell which of the two conditions ended it, so the place is tested again
    // before it is used below.
    if (!TrActive(TutoType::Item_3)) // the item was sold or merged
        co_return;
    const auto* info = TrTuto::TryGetTr(TutoType::Item_3)->GetAbove<Popup_ItemInfo>();
    Point(TutoType::Item_3, PraiseOf(info->GetItem())); // he may have chosen another one
    co_await UntilShown(TutoType::Item_3, false);
    hand->Hide();
}

// ---- The first box

Task<> LobbyTutoManager::Boxes()
{
    if (!Point(TutoType::Page_Shop, "Tuto_Shop_New"))
        co_return;
    co_await UntilShown(TutoType::Shop_Box_Item);
    hand->Hide();
    co_await Settled();
    const bool hasKey = CostData::info().GetReward(RewardType::ItemKeyA) > 0; // nobody is led to spend his gold
    // Nothing waits here: the lesson is over, and the hand goes by itself at the next click.
    if (hasKey && Point(TutoType::Shop_Box_Item, "Tuto_Shop_Box"))
        hand->HideOnAnyButtonClick();
}

// ---- The Kelmir village: draw a part, then use it

Task<bool> LobbyTutoManager::OpenPart(int64_t partId, int64_t drawn, const char* say)
{
    const std::function<bool()> isGone = [drawn] { return !KelmirData::info().GetKelmir(drawn); };
    // Must come before the sort is read below, which dereferences the drawn part. Nothing is
    // awaited in between, so the part can't disappear before that.
    if (isGone())
        co_return false;
    const Ref<Page_Kelmir> page = GetPage<Page_Kelmir>(PageType::Kelmir);
    const std::function<const Component*()> find = [page, partId] {
        return FindCell<UiKelmirElement>(page ? page->object : nullptr,
                                         [partId](const UiKelmirElement& cell) { return cell.Id() == partId; });
    };
    // Scrolls once, before the wait, so that the player can scroll freely afterwards without the
    // list being pulled back.
    if (const Component* cell = find())
        BringIntoView(*cell->object);
    // The popup must be in front and show this very part; information about another part doesn't
    // count.
    const std::function<bool()> isOpen = [partId] {
        const auto* info = dynamic_cast<Popup_InfoKelmir*>(PopUpManager::GetFrontPopup());
        return info && info->Id() == partId;
    };
    const KelmirSort sort = KelmirHelper::GetSort(KelmirData::info().GetKelmir(drawn)->t);
    // Compares with the state at the start, so a change either way ends the wait. If no place was
    // free and the player frees one, false becomes true and the hand lets go.
    const std::function<bool()> isOver = [isOpen, isGone, sort, hadPlace = Popup_InfoKelmir::HasFreePlace(sort)] {
        return isOpen() || isGone() || Popup_InfoKelmir::HasFreePlace(sort) != hadPlace;
    };
    co_await PointInList(find, isOver, say);
    // The wait may have ended for any of three reasons; just the opened popup counts as success.
    co_return isOpen();
}

Task<> LobbyTutoManager::Village()
{
    if (!Point(TutoType::Lobby_Kelmir, "Tuto_Kelmir_New"))
        co_return;
    co_await UntilShown(TutoType::Kelmir_Btn_Buy);
    hand->Hide();
    // Led to draw only while a draw costs nothing. Otherwise the lesson goes straight to a part
    // that is already there.
    if (KelmirHelper::GetDrawCost(KelmirData::info().seq, 1) == 0) {
        Point(TutoType::Kelmir_Btn_Buy, "Tuto_Kelmir_Draw");
        co_await UntilShown(PopUpState::Popup_AcquiredItem);
        hand->Hide();
    }

    const Ref<Page_Kelmir> page = GetPage<Page_Kelmir>(PageType::Kelmir);
    if (!page || !Point(page->GetTickerTab()))
        co_return;
    // A page that is gone ends the wait too, or it would never end; the line that looks for the
    // part then gives null.
    const std::function<bool()> isThere = [page] { return !page || page->GetCollection().object->ActiveSelf(); };
    co_await Until(isThere);
    hand->Hide();
    co_await Settled();
    const UiKelmirElement* part = page ? page->GetCollection().FindTicker() : nullptr;
    if (!part)
        co_return;
    // Keeps the id, since the cell may be reused during the waits below.
    const int64_t drawn = part->Id();
    // The part that every player has from the start occupies the only place for parts of its sort.
    if (const UiKelmirElement* worn = page->GetCollection().FindInTheWay()) {
        const bool isOpen = co_await OpenPart(worn->Id(), drawn, "Tuto_Kelmir_Room");
        if (isOpen)
            Point(TutoType::Kelmir_Btn_Creature_Equip);
        // Also passes at once when no such popup is open, as after the player has freed the place
        // in another way.
        co_await UntilShown(PopUpState::Popup_InfoKelmir, false);
        hand->Hide();
        co_await Settled();
        if (!page || page->GetCollection().FindInTheWay())
            co_return; // he would rather keep it
    }
    // Here the part to tap and the part drawn are the same, so selling it ends the wait as well.
    const bool isOpen = co_await OpenPart(drawn, drawn);
    if (isOpen && Point(TutoType::Kelmir_Btn_Creature_Equip, "Tuto_Kelmir_Equip"))
        hand->HideOnAnyButtonClick();
}

// ---- The first new hero

Task<> LobbyTutoManager::Heroes()
{
    // ShowTuto starts this lesson without waiting for popups, unlike CheckTuto and PlayNext, so it
    // waits here itself.
    co_await PopUpManager::UntilIdle();
    if (!Point(TutoType::Hero_1, "Tuto_Hero_New"))
        co_return;
    hand->HideOnAnyButtonClick(); // covers goods of who shops on; it comes back beside his gear
    co_await UntilShown(TutoType::Hero_2);
    Point(TutoType::Hero_2);
    co_await UntilShown(TutoType::Hero_3);
    hand->Hide();
    co_await Settled();
    // Not every cell need have this mark, hence the test for null first.
    const auto isNew = [](const UiSimple& cell) { return cell.oEtc2 && cell.oEtc2->ActiveSelf(); };
    const Ref<UiSimple> hero = FindCell<UiSimple>(TrTuto::TryGetTr(TutoType::Hero_3), isNew);
    if (!hero)
        co_return;
    BringIntoView(*hero->object);
    Point(hero);
    co_await UntilShown(TutoType::Hero_4);
    hand->Hide();
    co_await NextFrame();
    Point(TutoType::Hero_4, "Tuto_Hero_Equip");
    co_await UntilShown(TutoType::Hero_4, false);
    hand->Hide();
}

// ---- Buttons of the game page

Task<> LobbyTutoManager::Button(TutoType place, PopUpState opens, const char* say)
{
    // CheckTuto puts off a hidden button before it gets here, but ShowTuto doesn't, so the test is
    // repeated. A missing place isn't hidden; Point refuses that one.
    if (IsHidden(place) || !Point(place, say))
        co_return;
    co_await UntilShown(opens);
    hand->Hide();
}

Task<> LobbyTutoManager::Invitation()
{
    return Button(TutoType::InviteFriend, PopUpState::Popup_InviteFriend, "Tuto_InviteFriend");
}

Task<> LobbyTutoManager::SeasonPass()
{
    return Button(TutoType::SeasonPass, PopUpState::Popup_SeasonPass, "Tuto_SeasonPass");
}

Task<> LobbyTutoManager::GuideMission()
{
    // Stricter than IsHidden: the place must exist, and everything above it must be shown as well.
    if (!TrActive(TutoType::GuideMission) || !Point(TutoType::GuideMission, "Tuto_GuideMission"))
        co_return;
    co_await UntilShown(TutoType::GuideMission, false);
    hand->Hide();
}

Task<> LobbyTutoManager::MonthlyEvent()
{
    if (IsHidden(TutoType::Event_1) || !Point(TutoType::Event_1, "Tuto_Event_New"))
        co_return;
    co_await UntilShown(TutoType::Event_2);
    hand->Hide();
    co_await Settled();
    const Object* menu = TrTuto::TryGetTr(TutoType::Event_2);
    // Takes the first button of the menu. If there is none, Point gets null and shows nothing, and
    // the wait below still applies.
    Point(FindCell<UiButton>(menu, [](const UiButton&) { return true; })); // a tap between two entries closes the menu
    const std::function<bool()> isChosen = [] {
        return !TrActive(TutoType::Event_2) || PopUpManager::IsAnyPopupShowing();
    };
    co_await Until(isChosen); // or the menu was closed, to see the events later
    hand->Hide();
}

// ---- Modes

// Whoever presses another button than that of the modes has read that there is a new one, and is left alone.
Task<> LobbyTutoManager::Mode(TutoType mode)
{
    using enum TutoType;
    // Button of the modes, then the tab of the records, then the mode itself. Dungeon_Rank_Ghost
    // takes all three. For Dungeon_Tarkov, whose tab shows once the modes are open, the middle one
    // is skipped. Dungeon_Rank_1 is both second and third, and the same skip keeps it from being
    // pointed at twice.
    const std::array way{Dungeon_2, Dungeon_Rank_1, mode};
    for (size_t step = 0; step < way.size(); ++step) {
        co_await Settled();
        if (step == 1 && TrActive(mode)) // the mode has a tab of its own
            continue;
        const TutoType place = way[step];
        // This is also how the lesson stops when the player went elsewhere: the next place on the
        // way isn't shown then.
        if (!TrActive(place) || !Point(place, place == Dungeon_2 ? "Tuto_Dungeon_New" : nullptr))
            break;
        hand->HideOnClick(place != Dungeon_2);
        // The hand loses its target when a click hides it; the place may also vanish without one,
        // as when the page changes.
        const std::function<bool()> isOver = [this, place] { return !hand->Target() || !TrActive(place); };
        co_await Until(isOver);
    }
    hand->Hide();
}

// ---- The store's own question

Task<> LobbyTutoManager::Review()
{
    co_await NextFrame();
    // A failure ends here, so that Play and CheckTuto still clear their flags and go on to the
    // next lesson. CheckTuto has marked this one as played beforehand, so it isn't tried again.
    try {
        const bool isReady = co_await Sdk::review->Request();
        if (isReady)
            co_await Sdk::review->Launch();
    } catch (const std::runtime_error& failure) {
        Log::Warning("The store can't ask for a review: {}", failure.what());
    }
}

// ---- All others. Each is played when its feature opens (frame/unlocks.cpp)

const std::vector<LobbyTutoManager::Tutorial>& LobbyTutoManager::Tutorials()
{
    using enum TutoType;
    using Me = LobbyTutoManager;
    // The order here doesn't matter, as CheckTuto goes by the enum. A type without an entry is
    // merely marked as played there, while Play takes it for a mode. The false keeps the review
    // out of ShowTuto and Callable. Being static, the table is built once, and the pointers that
    // Find gives into it stay valid.
    static const std::vector<Tutorial> tutorials{
        {TutoType::GuideMission, &Me::GuideMission},
        {InviteFriend, &Me::Invitation},
        {Event_1, &Me::MonthlyEvent},
        {TutoType::SeasonPass, &Me::SeasonPass},
        {Item_1, &Me::Items},
        {Hero_1, &Me::Heroes},
        {Lobby_Unit, &Me::Units},
        {Shop_Box_Item, &Me::Boxes},
        {Lobby_Kelmir, &Me::Village},
        {InApp_Review, &Me::Review, false},
    };
    return tutorials;
}
