// The Kelmir page, used with the finger: parts are drawn, put into their places, improved and given away.
#include "core/badges/ui_ticker.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "lobby/frame/page_manager.h"
#include "lobby/kelmir/kelmir_parts.h"
#include "lobby/kelmir/page_kelmir.h"
#include "lobby/kelmir/popup_info_kelmir.h"
#include "lobby/lobby_player.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/save/server_data.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"

namespace {

// Puff belongs to the Creature tab and Meadow to the Kelmir tab; tests that need a part outside
// the open tab rely on this.
constexpr auto kPuff = static_cast<KelmirType>(101), kMeadow = static_cast<KelmirType>(201);

// Each test prepares the save in the edit that it gives to Enter, works on the page through Cells
// and On, and then compares the popups and toasts with the data.
class KelmirPage : public LobbyPlayer
{
protected:
    // Removes what is there before adding, so exactly one entry of the type remains and the count
    // is exact. It writes to the current save and not to an argument, which is why some edits
    // leave theirs unused.
    static void SetGoods(RewardType type, int64_t count)
    {
        auto& rewards = ServerData::Current().CostData.rewards;
        std::erase_if(rewards, [type](const Reward& reward) { return reward.t == type; });
        rewards.push_back({.t = type, .c = count});
    }
    // In the village, on one of its tabs; `edit` has given the player what he needs.
    template <class Edit>
    void Enter(int tab, Edit edit)
    {
        EnterLobby(edit);
        PageManager::GoTo(PageType::Kelmir, tab);
        WaitForAnswer();
    }
    // Throws rather than returning null, so a missing object ends the test with its name in the
    // message. The reference holds only as long as the page keeps that object.
    static Object& On(std::string_view name)
    {
        Object* found = PageManager::GetPage(PageType::Kelmir)->object->FindBelow(name);
        if (!found)
            throw std::runtime_error("no object " + std::string(name));
        return *found;
    }
    static std::vector<UiKelmirElement*> Cells() // in the order on the screen: the list reuses its cells in any order
    {
        std::vector<UiKelmirElement*> cells = On("items").AllBelow<UiKelmirElement>(true);
        // Sorts from top to bottom and then from left to right. Up is positive, hence the minus:
        // cells at (0,-10), (50,-10) and (0,-60) get the keys (10,0), (10,50) and (60,0) and stay
        // in that order.
        std::ranges::sort(cells, {}, [](const UiKelmirElement* cell) {
            const Vec2 place = cell->object->Get<RectTransform>()->AnchoredPosition();
            return std::pair(-place.y, place.x);
        });
        return cells;
    }
    static int64_t Owned(RewardType type) { return CostData::info().GetReward(type); }
    static size_t Parts() { return KelmirData::info().l_h3.size(); }
};

TEST_F(KelmirPage, DrawsTheFirstPartsForNothingAndTheNextForDiamonds)
{
    Enter(Page_Kelmir::Main, [](ServerData&) { SetGoods(RewardType::Dia, 700); });
    ASSERT_EQ(KelmirData::info().seq, 1); // the starter
    // Two draws are free, the next two cost 300 each, and the fifth fails with 100 left. Together
    // with the starter, that makes 2, 3, 4 and 5 parts, and no sixth.
    const int64_t expected[] = {700, 700, 400, 100, 100};
    const size_t parts[] = {2, 3, 4, 5, 5};
    for (size_t i = 0; i < std::size(expected); ++i) {
        EXPECT_FALSE(On("oCost_5").ActiveInHierarchy()) << i;
        Tap(On("draw"));
        // The last tap brings no reward to close, only the notice that diamonds are missing, which
        // is checked after the loop.
        if (i < 4)
            CloseReward();
        EXPECT_EQ(Owned(RewardType::Dia), expected[i]) << i;
        EXPECT_EQ(Parts(), parts[i]) << i;
    }
    EXPECT_TRUE(IsMissing({.t = RewardType::Dia}));
}

TEST_F(KelmirPage, DrawsFiveAndMarksThemUntilTheyHaveBeenSeen)
{
    Enter(Page_Kelmir::Main, [](ServerData& data) {
        SetGoods(RewardType::Dia, 1500);
        // Puts the player past the first draws, where five at once are on offer; in the test
        // before, that button stays hidden.
        data.KelmirData.seq = 10;
    });
    Tap(On("oCost_5"));
    EXPECT_EQ(Owned(RewardType::Dia), 1500) << "so many are not spent by one tap";
    Tap(PopUpState::Popup_Common, "btYes");
    WaitForAnswer();
    // The key must neither skip the gift nor close anything: afterwards the reward has to be the
    // one and only popup.
    Player::Strike(Key::Escape); // the back key, while the gift opens
    WaitFor([] { return IsOpen(PopUpState::Popup_AcquiredItem); });
    EXPECT_EQ(PopUpManager::GetActivePopups(), std::vector{PopUpState::Popup_AcquiredItem});
    CloseReward();
    EXPECT_EQ(Owned(RewardType::Dia), 0);
    EXPECT_EQ(Parts(), 6u);
    // What is drawn may be of either sort, so either badge counts. For the same reason both tabs
    // are visited below before the badges must be out.
    const auto isNew = [] {
        return UiTicker::GetTicker(TickerType::NewCreature) || UiTicker::GetTicker(TickerType::NewKelmir);
    };
    EXPECT_TRUE(isNew());
    for (const int tab : {Page_Kelmir::Kelmir, Page_Kelmir::Creature, Page_Kelmir::Main})
        Tap(*On("tabs").Child(tab));
    EXPECT_FALSE(isNew());
}

TEST_F(KelmirPage, WearsAsManyAsThereAreOpenPlaces)
{
    Enter(Page_Kelmir::Creature, [](ServerData& data) {
        for (int i = 0; i < 2; ++i)
            data.KelmirData.AddKelmir(kPuff, KelmirGrade::Rare, 1);
    });
    ASSERT_EQ(Cells().size(), 2u);
    const int64_t first = KelmirData::info().l_h3[0].id, second = KelmirData::info().l_h3[1].id;
    const UserEquipped& equipped = LocalSaving::GetEquipped();

    Tap(*Cells()[0]->object);
    Tap(PopUpState::Popup_InfoKelmir, "btn_Equip");
    // What is worn is kept in the local saving, so it can be checked right after the tap, without
    // waiting for the service.
    EXPECT_TRUE(equipped.IsKelmirEquipped(KelmirSort::Creature, first));
    EXPECT_FALSE(IsOpen(PopUpState::Popup_InfoKelmir));

    Tap(*Cells()[1]->object); // at the first account level there is one place
    Tap(PopUpState::Popup_InfoKelmir, "btn_Equip");
    // A refusal leaves the popup open, unlike a success, so the test has to close it before it can
    // tap the page again.
    EXPECT_EQ(Toast(), Lan::Get("Warning_MaxEquip"));
    EXPECT_FALSE(equipped.IsKelmirEquipped(KelmirSort::Creature, second));
    Tap(PopUpState::Popup_InfoKelmir, "btClose");

    Tap(*On("creatures").Child(0)); // the place opens what is in it
    Tap(PopUpState::Popup_InfoKelmir, "btn_UnEquip");
    EXPECT_FALSE(equipped.IsKelmirEquipped(KelmirSort::Creature, first));
}

TEST_F(KelmirPage, OpensAPartAlsoWhenNewsComesUnderTheFinger)
{
    Enter(Page_Kelmir::Creature, [](ServerData& data) {
        for (int i = 0; i < 2; ++i)
            data.KelmirData.AddKelmir(kPuff, KelmirGrade::Rare, 1);
    });
    // The page must have come to rest before the place is measured, or the press would miss the
    // cell.
    for (int i = 0; i < 25; ++i)
        Loop::Step();
    const Vec2 place = Cells()[0]->object->Get<RectTransform>()->WorldBounds().Center();
    // Press and release are apart so that the list can be rebuilt between them. The tap must still
    // count for what lies at that place, though the cell may have been filled anew since the
    // finger came down.
    Player::Press(place);
    EventManager::Invoke_Event(UEventType::GuildChanged); // shows the list anew
    Loop::Step();
    Player::Release(place);
    EXPECT_TRUE(IsOpen(PopUpState::Popup_InfoKelmir));
}

TEST_F(KelmirPage, EnhancesUpToTheGradesHighestLevel)
{
    Enter(Page_Kelmir::Kelmir, [](ServerData& data) {
        data.KelmirData.AddKelmir(kMeadow, KelmirGrade::Rare, 1);
        // The price of all three levels from 0 on, and one coin more. That coin must be left at
        // the end, which shows that neither too much nor too little was taken.
        SetGoods(RewardType::Gold, KelmirHelper::GetNeedGold(KelmirSort::Kelmir, 0, 2) + 1);
    });
    Tap(*Cells()[0]->object);
    for (int level = 1; level <= 3; ++level) {
        EXPECT_FALSE(IsShown(PopUpState::Popup_InfoKelmir, "oUpgradeLock"));
        Tap(PopUpState::Popup_InfoKelmir, "btUpgrade");
        WaitForAnswer();
        EXPECT_EQ(KelmirData::info().l_h3[0].l, level);
    }
    EXPECT_EQ(Owned(RewardType::Gold), 1);
    // At level 3 a Rare part is at its end. The lock is shown, yet the button still answers with
    // the reason.
    EXPECT_TRUE(IsShown(PopUpState::Popup_InfoKelmir, "oUpgradeLock"));
    Tap(PopUpState::Popup_InfoKelmir, "btUpgrade");
    EXPECT_EQ(Toast(), Lan::Get("Warning_MaxLv"));
}

TEST_F(KelmirPage, LevelsOnlyWhatGainsByItAndUpToThePlayersOwn)
{
    constexpr KelmirType kPipe{301};
    Enter(Page_Kelmir::Main, [](ServerData&) { SetGoods(RewardType::Kelmir_LvUp, 1); });
    auto& popup = *PopUpManager::ShowPopUp<::Popup_InfoKelmir>();
    // Adds a new part at each call, sets its level directly and shows it in the one open popup.
    // The result says whether this sort can be levelled at all; whether it may rise now is told by
    // oLevelLock.
    const auto show = [&](KelmirType type, int level) {
        KelmirData::Kelmir& part = KelmirData::info().AddKelmir(type, KelmirGrade::Rare, 1);
        part.a_l = level;
        popup.SetUi(part);
        return IsShown(PopUpState::Popup_InfoKelmir, "oBtnAccountLvUp");
    };
    EXPECT_FALSE(show(kPipe, 1));
    // Equal to the account's level is already the limit, so the lock is on; one level below, it is
    // off.
    EXPECT_TRUE(show(kPuff, HeroData::info().GetAccountLv()));
    EXPECT_TRUE(IsShown(PopUpState::Popup_InfoKelmir, "oLevelLock"));
    EXPECT_TRUE(show(kPuff, HeroData::info().GetAccountLv() - 1));
    EXPECT_FALSE(IsShown(PopUpState::Popup_InfoKelmir, "oLevelLock"));
}

TEST_F(KelmirPage, ClearsOutOnlyWhatIsListedFreeAndUnlocked)
{
    std::vector<int64_t> ids; // of what stays, then of what goes
    Enter(Page_Kelmir::Creature, [&ids](ServerData& data) {
        data.KelmirData.seq = 20;
        const auto add = [&](KelmirType type, KelmirGrade grade, StatType main) {
            KelmirData::Kelmir& part = data.KelmirData.AddKelmir(type, grade, 1);
            part.m = main;
            ids.push_back(part.id);
        };
        // The first five each have one reason to stay: locked, worn, of a grade above the chosen
        // one, hidden by the filter, or in another tab. Only the last has none, and its grade,
        // Epic, is the chosen one, so the limit itself is included.
        add(kPuff, KelmirGrade::Normal, StatType::Hero_Atk); // locked
        add(kPuff, KelmirGrade::Normal, StatType::Hero_Atk); // worn in another preset
        add(kPuff, KelmirGrade::Unique, StatType::Hero_Atk);
        add(kPuff, KelmirGrade::Normal, StatType::Hero_Hp);
        add(kMeadow, KelmirGrade::Normal, StatType::Hero_Atk);
        add(kPuff, KelmirGrade::Epic, StatType::Hero_Atk);
    });
    PopUpManager::ShowPopUp<::Popup_InfoKelmir>()->SetUi(*KelmirData::info().GetKelmir(ids[0]));
    Tap(PopUpState::Popup_InfoKelmir, "oLock");
    WaitForAnswer();
    PopUpManager::ClosePopUp();
    // Preset 0 is made current again afterwards, so the part isn't worn in the preset in use and
    // must be spared all the same.
    LocalSaving::GetEquipped().SetPreset(1);
    LocalSaving::GetEquipped().EquipKelmir(KelmirSort::Creature, ids[1]);
    LocalSaving::GetEquipped().SetPreset(0);

    Tap(On("btnFilterStat"));
    Tap(PopUpState::Popup_StorageChuck, "btNext"); // from all parts to those for attack
    Tap(PopUpState::Popup_StorageChuck, "btConfirm");
    // Of the five Puffs in this tab, the one with Hero_Hp is filtered out. The locked and the worn
    // part are still listed; they are spared only when the selling is done.
    EXPECT_EQ(Cells().size(), 4u);
    Tap(On("btnSellAll"));
    EXPECT_TRUE(
        In(PopUpState::Popup_StorageChuck, "tExplain").Get<Label>()->text.ends_with(Lan::Get("Warning_SellSpent")));
    // Steps on by the name shown, so it doesn't depend on the grade that the popup starts with.
    while (In(PopUpState::Popup_StorageChuck, "tDiscardGrade").Get<Label>()->text !=
           KelmirHelper::GetGradeName(KelmirGrade::Epic))
        Tap(PopUpState::Popup_StorageChuck, "btNext");
    Tap(PopUpState::Popup_StorageChuck, "btConfirm");
    CloseReward();
    for (size_t i = 0; i < ids.size(); ++i)
        EXPECT_EQ(KelmirData::info().GetKelmir(ids[i]) != nullptr, i < 5) << i;
    // The same number as before, but other parts: the Epic one has gone and the one with Hero_Hp
    // is back. With the filter still on there would be 3.
    EXPECT_EQ(Cells().size(), 4u); // without the filter again
}

// Two pieces side by side: each has a plain tile, and two that join.
TEST(KelmirPieces, JoinWhereTheirJointsMeet)
{
    // The colliders are 0.9 high and the tiles 1 apart, so tiles of one piece don't touch each
    // other, while a piece half a tile to the side overlaps its neighbour.
    const auto tile = [](std::string_view name, std::string_view type, int y) {
        return Format(R"(<Object name="{0}" position="0,{2}"> <Collider box="0.9,0.9" trigger="true"/>
            <Kelmir_Tile type="{1}"/> <Object name="oImage"> <Sprite/> </Object> </Object>)",
                      name, type, y);
    };
    // From the bottom up: a joint at 0, a joint at 1 and the plain tile at 2.
    const Object* piece =
        Templates::Define("Piece", "<Object> <Body/> <Kelmir_Parts sort=\"2\"/>" + tile("a", "Joint", 0) +
                                       tile("b", "Joint", 1) + tile("c", "Full", 2) + "</Object>");
    Object& left = *Instantiate(*piece);
    Object& right = *Instantiate(*piece);
    const auto& part = *left.Get<Kelmir_Parts>();
    // The left piece stays at the origin and the right one is moved. At (0.5, 0) its joints lie on
    // the left one's at 0 and 1, so they join. At (0.5, 2) its lowest joint lies on the plain
    // tile, so they only touch. The last case repeats the first to show that a contact also ends.
    struct
    {
        Vec2 place;
        bool touches, joins;
    } const cases[] = {
        {{5, 0}, false, false},   {{0.5f, 0}, true, true},
        {{0.5f, 1}, true, false}, // one joint on a joint, the other on the plain tile's
        {{0.5f, 2}, true, false}, {{5, 0}, false, false},
    };
    for (const auto& [place, touches, joins] : cases) {
        right.SetPosition(place);
        // Contacts are noticed only as the loop runs, so the new place needs a few steps before it
        // is checked.
        for (int i = 0; i < 5; ++i)
            Loop::Step();
        EXPECT_EQ(part.GetOtherParts(), touches ? right.Get<Kelmir_Parts>() : nullptr) << place.x << " " << place.y;
        EXPECT_EQ(part.IsAbleToJoint(), joins) << place.x << " " << place.y;
    }
    // This test has no fixture to tidy up after it, so it clears the loop itself for the tests
    // that follow.
    Loop::Reset();
}

} // namespace
