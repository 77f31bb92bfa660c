// The page of mercenaries, used with a finger against the real service.
#include "core/badges/ui_ticker.h"
#include "core/local/local_saving.h"
#include "core/readable.h"
#include "engine/objects/world.h"
#include "engine/widgets/scroll_view.h"
#include "lobby/frame/page_manager.h"
#include "lobby/lobby_player.h"
#include "lobby/shop/ui_shop_package.h"
#include "lobby/units/page_unit.h"
#include "rules/text/format.h"
#include "rules/units/unit_helper.h"

#include <set>

namespace {

using enum PopUpState;

// Begin saves all four as owned; the first three also go into the deck, so kSpare is owned but has
// no place there.
constexpr auto kOwned = static_cast<UnitType>(201), kSecond = static_cast<UnitType>(202),
               kThird = static_cast<UnitType>(203), kSpare = static_cast<UnitType>(208);
constexpr auto kLegend = static_cast<UnitType>(601), kMissing = static_cast<UnitType>(209);

// Begin enters the lobby with a known save and deck and opens the page. TapUnit then opens a
// unit's popup through its cell in the list, and the tests compare what the popup shows with what
// Deck and LevelOf read from the local data.
class Units : public LobbyPlayer
{
protected:
    void Begin()
    {
        EnterLobby([](ServerData& save) {
            save.UnitData.v2 = true;
            // Type, level and copies: kOwned is at level 3 with 5 copies, which the popup shows as
            // "5 / " and the number needed.
            save.UnitData.units = {{kOwned, 3, 5}, {kSecond, 1, 1}, {kThird, 25, 9}, {kSpare, 2, 0}, {kLegend, 1, 0}};
        });
        // The deck is set before the page opens, so that the page is built with it. Places 3 to 6
        // stay empty.
        LocalSaving::GetEquipped().GetPreset().units = {kOwned, kSecond, kThird, {}, {}, {}, {}};
        PageManager::GoTo(PageType::Unit, LobbyPage::kSameSort);
        Pause();
    }
    static void Pause()
    {
        for (int i = 0; i < 30; ++i)
            Loop::Step();
    }

    static Page_Unit& Page() { return dynamic_cast<Page_Unit&>(*PageManager::GetPage(PageType::Unit)); }
    static UiUnitElement& Cell(UnitType type)
    {
        for (UiUnitElement* cell : Page().object->AllBelow<UiUnitElement>())
            if (cell->t == type)
                return *cell;
        throw std::runtime_error("no such cell");
    }
    static void TapUnit(UnitType type)
    {
        // Brought into view as the player would, but without the wait for the list to rest.
        auto* list = Page().object->Find("list")->Get<ScrollView>();
        const RectTransform& cell = *Cell(type).object->Get<RectTransform>();
        // Scrolls from 1 towards 0 and gives each position a frame before measuring. Both corners
        // of the cell must lie in the view, as a cell that is half cut off could be tapped outside
        // of it. If no position fits, the tap still goes to the cell where the last one left it.
        for (float at = 1; at >= 0; at -= 0.05f) {
            list->SetVertical(at);
            Loop::Step();
            const Rect view = list->object->Get<RectTransform>()->WorldBounds();
            if (view.Contains(cell.WorldBounds().min) && view.Contains(cell.WorldBounds().max))
                break;
        }
        Tap(*Cell(type).object);
    }
    // Begin writes seven places, but for a hero with six units this gives six.
    static std::vector<UnitType> Deck() { return LocalSaving::GetEquipped().GetEquippedUnits(PageManager::heroType()); }
    static int LevelOf(UnitType type) { return UnitData::info().GetUnit(type)->l; }
    static std::string TextOf(std::string_view name) { return In(Popup_UnitInfoLobby, name).Get<Label>()->text; }
};

TEST_F(Units, AUnitIsLevelledWithItsCopies)
{
    Begin();
    TapUnit(kOwned);
    ASSERT_TRUE(IsOpen(Popup_UnitInfoLobby));
    EXPECT_EQ(TextOf("tExp"), Format("5 / {0}", UnitHelper::GetNeedPiece(3, UnitGrade::Normal)));
    Tap(Popup_UnitInfoLobby, "oBtnNext"); // to what it merges into
    const std::string name = TextOf("title"), attack = TextOf("tAtt");
    Tap(Popup_UnitInfoLobby, "oLvUp");
    // The popup shows the next unit of the merge line by now, yet the level is that of kOwned: it
    // rises from 3 to 4 while the title stays.
    WaitFor([] { return LevelOf(kOwned) == 4; });
    WaitForAnswer();
    EXPECT_EQ(TextOf("title"), name);
    EXPECT_NE(TextOf("tAtt"), attack);
    EXPECT_TRUE(IsShown(Popup_UnitInfoLobby, "oLvUpEf"));
    // The popup has two labels of this name: searching below the band finds the one that tells the
    // gain, while TextOf gives the plain attack.
    const std::string& gain = In(Popup_UnitInfoLobby, "band").FindBelow("tAtt")->Get<Label>()->text;
    // The spaces keep a part of a longer number from matching, as 12 would in 112.
    EXPECT_TRUE(gain.find(" " + TextOf("tAtt") + " ") != std::string::npos) << gain;
    EXPECT_EQ(IsShown(Popup_UnitInfoLobby, "oLvUp"),
              UnitData::info().GetUnit(kOwned)->c >= UnitHelper::GetNeedPiece(4, UnitGrade::Normal));

    // On to the next unit of the same merge line, and back.
    Tap(Popup_UnitInfoLobby, "oBtnNext");
    EXPECT_NE(TextOf("title"), name);
    EXPECT_FALSE(IsShown(Popup_UnitInfoLobby, "oLvUpEf")) << "told what the other one has gained";
    Tap(Popup_UnitInfoLobby, "oBtnPrev");
    EXPECT_EQ(TextOf("title"), name);
}

TEST_F(Units, OffersOfQuickLevelsComeOneAfterTheOther)
{
    EnterLobby([](ServerData& save) {
        save.UnitData.v2 = true;
        save.UnitData.units = {{kOwned, 1, 0}, {kLegend, 4, 99'999}};
    });
    PageManager::GoTo(PageType::Unit, LobbyPage::kSameSort);
    Pause();
    TapUnit(kLegend);
    std::set<ShopID> offered;
    const auto read = [&offered] {
        Pause();
        offered.insert(In(Popup_NewPackage, "trPack").GetBelow<UiShopPackage>()->shopID);
        PopUpManager::HidePopup(Popup_NewPackage);
    };
    for (int level = 5; level <= 10; ++level) {
        if (IsOpen(Popup_NewPackage)) // the answers came slowly
            read();
        Tap(Popup_UnitInfoLobby, "oLvUp");
        WaitFor([level] { return LevelOf(kLegend) == level; });
        WaitForAnswer();
    }
    // Offers that came during the loop are noted already, so this waits only for those still
    // lacking: with one noted it waits once, with both not at all.
    for (int i = 0; i < 2 && offered.size() < 2; ++i) {
        WaitFor([] { return IsOpen(Popup_NewPackage); });
        read();
    }
    EXPECT_EQ(offered, (std::set{ShopID{21001}, ShopID{21002}}));
}

TEST_F(Units, ARefusedLevelLeavesTheButton)
{
    Begin();
    TapUnit(kOwned);
    // The service goes after the popup is open, so the request for the level is what fails; the
    // local level must then stay at 3.
    service->Kill();
    Tap(Popup_UnitInfoLobby, "oLvUp");
    WaitForAnswer();
    EXPECT_EQ(Toast(), Lan::Get("Network_Error"));
    EXPECT_EQ(LevelOf(kOwned), 3);
    EXPECT_TRUE(IsShown(Popup_UnitInfoLobby, "oLvUp"));
}

TEST_F(Units, AUnitTakesTheChosenPlaceInTheDeck)
{
    Begin();
    const auto place = [](int idx) -> const Object& { return *Page().GetEquipedElement(idx)->object; };
    Tap(place(5)); // empty: there is nothing to tell
    EXPECT_FALSE(PopUpManager::IsAnyPopupShowing());

    TapUnit(kSpare);
    Tap(Popup_UnitInfoLobby, "oBtnEquip");
    ASSERT_TRUE(IsOpen(Popup_EquipUnit));
    // The popup has left kSpare waiting for a place; this tap puts it there, and kSecond drops out
    // of the deck.
    Tap(place(1));
    EXPECT_FALSE(PopUpManager::IsAnyPopupShowing());
    EXPECT_EQ(Deck(), (std::vector<UnitType>{kOwned, kSpare, kThird, {}, {}, {}}));

    Tap(place(1)); // now it tells about the unit again
    EXPECT_TRUE(IsOpen(Popup_UnitInfoLobby));
    Tap(Popup_UnitInfoLobby, "oBtnEquip");
    EXPECT_EQ(Toast(), Lan::Get("Warning_Equip"));
    PopUpManager::HideAll();

    TapUnit(kSecond);
    Tap(Popup_UnitInfoLobby, "oBtnEquip");
    // Cancelling must forget kSecond, or the next tap would put it in place 0 instead of opening
    // the popup of kOwned.
    Tap(Popup_EquipUnit, "btCancel");
    Tap(place(0)); // nothing waits for a place any more
    EXPECT_TRUE(IsOpen(Popup_UnitInfoLobby));
    EXPECT_EQ(Deck()[0], kOwned);
    PopUpManager::HideAll();

    TapUnit(kMissing);
    EXPECT_FALSE(IsShown(Popup_UnitInfoLobby, "oLvUp"));
    Tap(Popup_UnitInfoLobby, "oBtnEquip");
    EXPECT_TRUE(Toast().starts_with(Lan::Get("Warning_NoPossess")));
}

TEST_F(Units, ArrowsSpareWhatTheDeckCombines)
{
    EnterLobby([](ServerData& save) { save.UnitData.units.push_back({static_cast<UnitType>(207), 1, 0}); });
    PageManager::GoTo(PageType::Unit, LobbyPage::kSameSort);
    Pause();
    // Calls the page directly, without the popup, to let unit 207 wait for a place.
    Page().OnClick_Equip(static_cast<UnitType>(207));
    std::string arrows;
    for (int i = 0; i < 6; ++i)
        arrows += Page().GetEquipedElement(i)->object->Find("oEtc")->ActiveSelf() ? 'v' : '-';
    EXPECT_EQ(arrows, "---vvv") << "the first three make a beginner's only legend";
}

TEST_F(Units, HeroesBringSixUnitsOrSeven)
{
    Begin();
    // The seventh place is made only when a hero needs it. Going back to six hides it instead of
    // removing it, so the last check can still reach it.
    EXPECT_FALSE(Page().GetEquipedElement(0)->object->Parent()->Child(6));
    LocalSaving::GetEquipped().EquipHero(UnitType::Hero_205);
    EXPECT_TRUE(Page().GetEquipedElement(6)->object->ActiveInHierarchy());
    LocalSaving::GetEquipped().EquipHero(UnitType::Hero_101);
    EXPECT_FALSE(Page().GetEquipedElement(6)->object->ActiveInHierarchy());
}

TEST_F(Units, NewUnitsAreMarkedUntilTheyAreSeen)
{
    Begin();
    // The mark arrives while the page is open, so the page must pick it up without being opened
    // again.
    LocalSaving::GetBrandNew().AddUnit(kSpare);
    Pause();
    EXPECT_TRUE(UiTicker::GetTicker(TickerType::NewUnit));
    ASSERT_EQ(Page().GetTickerActiveElement(), &Cell(kSpare));
    TapUnit(kSpare);
    EXPECT_FALSE(UiTicker::GetTicker(TickerType::NewUnit));
    EXPECT_FALSE(Page().GetTickerActiveElement());
}

class UnitsIn : public Units, public testing::WithParamInterface<SystemLanguage>
{
};

TEST_P(UnitsIn, TextsHaveRoom)
{
    if (std::getenv("GALLERY"))
        Screen::Open(1080, 1920, false);
    // Set before Begin, so that the lobby is built in this language.
    LocalSaving::GetOption().lan = GetParam();
    Begin();
    ExpectReadable("Page_Unit", GetParam(), &World::SceneRoot());
    for (const UnitType type : UnitHelper::GetAllUnitsBySort(UnitSort::Unit, true)) {
        Page().OnClick_Unit(type);
        Loop::Step();
        ExpectReadable("Unit_" + std::to_string(static_cast<int>(type)), GetParam());
    }
    Screen::Close();
}

INSTANTIATE_TEST_SUITE_P(Languages, UnitsIn,
                         testing::Values(SystemLanguage::Korean, SystemLanguage::English, SystemLanguage::Japanese),
                         [](const auto& language) { return std::string(SystemLanguageName(language.param)); });

} // namespace
