// What a new player is taught. He does what the guidance tells him, with his finger, and nothing else; so where it led
// nowhere these tests would stand still.
#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "characters/heroes/hero.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_state.h"
#include "core/readable.h"
#include "core/sdk/review_sdk.h"
#include "core/shop/shop_helper.h"
#include "core/tutorials/tr_tuto.h"
#include "engine/navigation/navigation.h"
#include "engine/storage/preferences.h"
#include "field/effects/touch_hands.h"
#include "lobby/frame/lobby.h"
#include "lobby/items/ui_item.h"
#include "lobby/kelmir/page_kelmir.h"
#include "lobby/kelmir/popup_info_kelmir.h"
#include "lobby/modes/battle_entry.h"
#include "lobby/new_player.h"
#include "lobby/tutorials/lobby_tuto_manager.h"
#include "lobby/units/page_unit.h"
#include "modes/kelmir/kelmir_complexity.h"
#include "modes/kelmir/map_kelmir.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/save/server_data.h"
#include "session/api/growth_actions.h"

namespace {

using enum PopUpState;

// The lobby that has shown all its own popups. Between them nothing may be seen for long, while it asks the service.
Ref<LobbyTutoManager> greeted;
// Notes which guide was current when the entry of the lobby came to the lessons. HasGreeted
// compares that note with the present guide, so a lobby that has been loaded anew does not count
// as ready on the strength of the one before it.
const AtStart greeting{[] {
    Lobby::AddEntryStep(Lobby::Entry::Lessons, []() -> Task<> {
        greeted = static_cast<LobbyTutoManager*>(LobbyTutoManager::instance);
        co_return;
    });
}};

// The player of these tests. FollowUntil is his loop: each round it looks at the front popup and
// at what the hand points to, does one thing, and asks again whether the goal is reached. The
// other methods bring him to a place where that loop can begin, or tell whether the guidance has
// fallen silent.
class Guided : public NewPlayer
{
protected:
    // Steps the loop without any pause between the frames, so it suits animations. What depends on
    // an answer of the service is awaited with WaitFor or FollowUntil instead.
    static void Run(int frames)
    {
        for (int i = 0; i < frames; ++i)
            Loop::Step();
    }

    // The thing that is pointed at, if any.
    static const Object* Pointed()
    {
        // While a lobby guide exists, its hand alone decides, even if that means null; the hand of
        // the battle is asked only without one. The lobby's hand names its target, whereas the
        // battle's hand hangs below the thing it shows, so there the parent is the answer.
        if (const LobbyTutoManager* guide = LobbyTutoManager::instance) {
            const auto* hand = guide->object->GetBelow<Ef_TouchHand_Lobby>();
            return hand && hand->object->ActiveInHierarchy() && hand->IsPointing() ? hand->Target() : nullptr;
        }
        const Ef_TouchHand_InGame* hand = Ef_TouchHand_InGame::instance;
        return hand && hand->object->ActiveInHierarchy() ? hand->object->Parent() : nullptr;
    }

    // Does what gets one popup out of the way. FollowUntil calls it only for a popup that does not
    // hold the target of the hand; a popup that does is served by tapping that target.
    void Answer(const UIPopUp& popup)
    {
        // Noted before anything is tapped, so that the tests can ask later which lessons and
        // offers came up on the way.
        seen.insert(popup.State());
        ExpectReadable(std::string(EnumName(popup.State())), LocalSaving::GetOption().lan);
        switch (popup.State()) {
        case Popup_Buff:
            Tap(Popup_Buff, "row2");
            Run(40);
            return;
        case Popup_Tuto:
            Player::Drag({540, 700}, {640, 760});
            LocalSaving::GetOption().heroSelf = false; // he has learned to steer: from now on the hero walks by himself
            return;
        case Popup_GameResult:
            Run(60);
            return Tap(Popup_GameResult, "btOkay");
        case Popup_AcquiredItem:
            Player::Click({540, 200});
            return Run(30);
        case Popup_Revive:
            return Tap(Popup_Revive, "btClose");
        case Popup_MixNew: // the first recipe can be made
            Tap(Popup_MixNew, "oMixBtn");
            return Run(5);
        case Popup_Talk_Tuto:
        case Popup_ComicTuto:
            Player::Click({540, 960});
            return Run(5);
        default:
            // A popup without this button is no error: then only the frames pass, and FollowUntil
            // meets it again if it is still there.
            if (const Object* close = popup.object->FindBelow("btClose"))
                Tap(*close);
            return Run(5); // other popups close by themselves
        }
    }

    // Walks through an open door: into a new room, or back if there is none.
    static void WalkOn()
    {
        // FollowUntil comes here whenever there is neither a popup nor a target, in the lobby too,
        // so there may be no hero at all. The missing Kelmir_Complexity is likewise turned into an
        // empty list of doors, which ends the step.
        if (BattleEntity* hero = UnitManager::GetHero()) // a lost lesson would only begin again
            hero->SetHp(hero->GetFullHp());
        const KelmirWorldData& run = Kelmir_Complexity::kelmir;
        // A door counts as new by the room behind it, not by the door itself.
        const auto isNew = [&run](const Kelmir* door) { return !run.IsCleared(run.NextRoom(door->dir).id); };
        const std::vector<Kelmir*> doors =
            Kelmir_Complexity::instance ? Kelmir_Complexity::instance->GetKelmirOpens() : std::vector<Kelmir*>();
        if (doors.empty())
            return;
        // The first door to a room not yet cleared wins. If all of them lead to cleared rooms,
        // find_if gives the end, which must not be dereferenced, and the first door is taken.
        const auto chosen = std::ranges::find_if(doors, isNew);
        const Vec2 there = (chosen == doors.end() ? doors.front() : *chosen)->GetOpenEfPosition();
        const Vec2 here = UnitManager::GetHeroPosition();
        NavPath path;
        Navigation::FindPath(here, there, path);
        // The first corner is passed over as the place where he stands, and the second is the next
        // turn to make for. A path with fewer than two corners gives no turn, so he heads straight
        // for the door.
        const Vec2 pad{540, 700}, next = path.corners.size() > 1 ? path.corners[1] : there;
        const Vec2 way = (next - here).Normalized();
        Player::Press(pad);
        // The finger pulls away from where it was pressed, in the direction to walk. With way =
        // (1, 0) it goes from (540, 700) over (600, 700) to (660, 700).
        Player::Move(pad + way * 60);
        Player::Move(pad + way * 120);
        // He walks only a short stretch. The next round of FollowUntil finds a new path from where
        // he then stands, which takes him around corners one after the other.
        Run(15);
        Player::Release(pad + way * 120);
    }

    // Does what the guidance says until the condition holds.
    void FollowUntil(const std::function<bool()>& isThere)
    {
        // Real time, not frames: guidance that leads nowhere ends as a failure after two minutes
        // instead of holding up the whole run.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(120);
        while (!isThere() && std::chrono::steady_clock::now() < end) {
            const Object* target = Pointed();
            const UIPopUp* popup = PopUpManager::GetFrontPopup();
            // A target inside the front popup is part of the lesson, so the popup must stay open
            // and the target is tapped. Any other popup stands in the way and is answered first.
            const bool isInPopup = popup && target && target->IsBelow(*popup->object);
            // Popup_EquipUnit is left out of Answer, since closing it would break off the lesson.
            // Without a target he lets frames pass there until the hand shows one.
            if (popup && !isInPopup && popup->State() != Popup_EquipUnit)
                Answer(*popup);
            else if (target) {
                // Only lessons of the lobby have a text to check here. It is looked for below the
                // guide, under the name of the target.
                if (LobbyTutoManager::instance)
                    ExpectReadable("Lesson_" + target->name, LocalSaving::GetOption().lan,
                                   LobbyTutoManager::instance->object);
                Tap(*target);
            } else {
                WalkOn();
                Run(5);
            }
            std::this_thread::sleep_for(std::chrono::microseconds(200)); // leaves the processor to the service
        }
        // Asked again, because the popup of the last round may be gone by now. The assertion
        // leaves only this function, so callers wrap it in ASSERT_NO_FATAL_FAILURE to stop as
        // well.
        const UIPopUp* popup = PopUpManager::GetFrontPopup();
        ASSERT_TRUE(isThere()) << "stands in " << Scene::Current() << " before "
                               << (popup ? EnumName(popup->State()) : "no popup");
    }
    void FollowInto(eSceneType scene)
    {
        FollowUntil([name = SceneManager::GetSceneName(scene)] { return Scene::Current() == name; });
        Run(2);
        if (scene == eSceneType::InGame)
            AgeBattle();
    }
    void Begin()
    {
        StartProgram();
        SignInAsGuest();
        PressStart();
        WaitFor(eSceneType::InGame);
        AgeBattle();
    }
    void GoToBattle()
    {
        // PageType::Max means that no page is current yet; going to a page has to wait until one
        // is.
        LobbyPlayer::WaitFor([] { return PageManager::instance && PageManager::Current() != PageType::Max; });
        PageManager::GoTo(PageType::Game, 0);
        Run(20);
        Tap(OnScreen("btStart"));
        // Some battles put this popup before the start; it has a start button of its own, and
        // without that second tap the battle would not begin.
        if (IsOpen(Popup_Tutorial))
            Tap(Popup_Tutorial, "btStart");
        WaitFor(eSceneType::InGame);
        AgeBattle();
    }
    // For battles that teach nothing.
    void WinNow()
    {
        // Ends the battle at once as won. The popups that follow are still answered one by one on
        // the way back to the lobby.
        GameManager::GameEnd(EndResult::Win);
        FollowInto(eSceneType::Lobby);
    }
    static bool IsLeftAlone()
    {
        return !PopUpManager::IsAnyPopupShowing() && !Pointed() && !LobbyTutoManager::IsChatTutorialActive_Game;
    }

    // Whether nothing more opens by itself.
    static bool HasSettled()
    {
        // Before the greeting, silence proves nothing, as the lessons may not have begun. After
        // it, 60 more frames give a late popup or hand time to appear. Asking therefore moves the
        // game on, which is why callers test IsLeftAlone first.
        if (!HasGreeted())
            return false;
        Run(60);
        return IsLeftAlone();
    }
    static bool HasGreeted() { return greeted && greeted.Get() == LobbyTutoManager::instance; }
    static void AwaitLessons()
    {
        LobbyPlayer::WaitFor(HasGreeted);
        Run(60);
    }

    // Filled by Answer alone, so popups that are only tapped through as part of a lesson are
    // missing from it. Each test has a fixture of its own and starts with an empty set.
    std::set<PopUpState> seen;
};

class Taught : public Guided, public testing::WithParamInterface<SystemLanguage>
{
};

TEST_P(Taught, FromTheFirstStartToHisOwnWay)
{
    // Lets somebody watch the run. The size fits the fixed places that are clicked: (540, 960) is
    // the middle of 1080 by 1920.
    if (std::getenv("GALLERY"))
        Screen::Open(1080, 1920, false);
    // Chosen before the program starts, so that the lessons are met in this language from the
    // first one on; ExpectReadable is given the same option.
    LocalSaving::GetOption().lan = GetParam();
    Begin();
    ASSERT_NO_FATAL_FAILURE(FollowInto(eSceneType::Lobby));
    for (const PopUpState lesson : {Popup_ComicTuto, Popup_Tuto, Popup_Talk_Tuto, Popup_TimeCharge})
        EXPECT_TRUE(seen.contains(lesson)) << EnumName(lesson);

    // The new unit goes into the deck, and the second battle begins.
    ASSERT_NO_FATAL_FAILURE(FollowInto(eSceneType::InGame));
    constexpr UnitType kHound{207};
    EXPECT_EQ(LocalSaving::GetEquipped().GetPreset().units.at(4), kHound);
    EXPECT_EQ(GameManager::outData().mapId, 2);
    ASSERT_NO_FATAL_FAILURE(FollowInto(eSceneType::Lobby));

    // New equipment is put on.
    const auto isTaught = [] { return IsLeftAlone() && HasSettled(); };
    ASSERT_NO_FATAL_FAILURE(FollowUntil(isTaught));
    const std::vector<int64_t>& items = LocalSaving::GetEquipped().GetPreset().items;
    // The preset holds ids, not items, so each is looked up. An id without an item gives null and
    // is passed over.
    EXPECT_TRUE(std::ranges::any_of(items, [](int64_t id) {
        const ItemData::Item* item = ItemData::info().GetItem(id);
        return item && item->t == ItemType{141};
    }));

    // A box is opened with the key that the third battle has brought.
    GoToBattle();
    EXPECT_EQ(GameManager::outData().mapId, 3);
    ASSERT_NO_FATAL_FAILURE(FollowInto(eSceneType::Lobby));
    ASSERT_NO_FATAL_FAILURE(FollowUntil(isTaught));
    // The key has been spent, which shows that the box was really opened with it and not just
    // looked at.
    EXPECT_EQ(CostData::info().GetReward(RewardType::ItemKeyA), 0);
    EXPECT_GT(ItemData::info().l_items2.size(), 3);

    // The first part of the village is drawn and equipped.
    GoToBattle();
    EXPECT_EQ(GameManager::mapType(), MapType::Normal);
    ASSERT_NO_FATAL_FAILURE(WinNow());
    ASSERT_NO_FATAL_FAILURE(FollowUntil(isTaught));
    EXPECT_TRUE(std::ranges::any_of(KelmirData::info().l_h3, [](const KelmirData::Kelmir& part) {
        return LocalSaving::GetEquipped().IsKelmirEquippedAnyPreset(part.id);
    }));

    // From here on he is asked nothing but whether he likes it.
    auto* store = dynamic_cast<LocalReview*>(Sdk::review.get());
    store->hasStore = true;
    // Set back to zero here, so that the count of one below can only come from the battle that
    // follows.
    store->asked = 0;
    GoToBattle();
    ASSERT_NO_FATAL_FAILURE(WinNow());
    ASSERT_NO_FATAL_FAILURE(FollowUntil([store] { return store->asked == 1; }));
    ASSERT_NO_FATAL_FAILURE(FollowUntil(isTaught));
}

INSTANTIATE_TEST_SUITE_P(Languages, Taught,
                         testing::Values(SystemLanguage::Korean, SystemLanguage::English, SystemLanguage::Japanese),
                         [](const auto& language) { return std::string(SystemLanguageName(language.param)); });

TEST_F(Guided, GoesOnWhereverHeLeft)
{
    // Unlike Begin, this does not sign in again: he comes back as the same guest, with what has
    // been saved for him.
    const auto restart = [] {
        StartProgram();
        PressStart();
    };
    Begin();
    ASSERT_NO_FATAL_FAILURE(FollowUntil([] { return IsOpen(Popup_ComicTuto); }));
    restart();
    WaitFor(eSceneType::InGame);
    EXPECT_EQ(GameManager::outData().mapId, 1);
    AgeBattle();
    ASSERT_NO_FATAL_FAILURE(WinNow());

    // Three points further and further into the lesson about the new unit. Leaving at any of them
    // must count as having seen it.
    const std::function<bool()> moments[] = {[] { return Pointed() != nullptr; },
                                             [] { return IsOpen(Popup_UnitInfoLobby); },
                                             [] { return IsOpen(Popup_EquipUnit); }};
    for (const std::function<bool()>& moment : moments) {
        // Compares addresses, so the loop has to go by reference. The first round uses the lesson
        // that the won battle brings; for the later ones the mark is deleted, the unit made new
        // again and the lobby reloaded.
        if (&moment != moments) { // the lesson comes once more
            Preferences::Delete("CheckTuto_Lobby_Unit");
            LocalSaving::GetBrandNew().AddUnit(UnitType{207});
            SceneManager::ChangeScene_Sync(eSceneType::Lobby);
        }
        ASSERT_NO_FATAL_FAILURE(FollowUntil(moment));
        restart();
        WaitFor(eSceneType::Lobby);
        // Without this wait the next check could pass merely because the lessons had not started.
        AwaitLessons();
        EXPECT_TRUE(IsLeftAlone()) << "he has seen it";
    }
    GoToBattle();
    EXPECT_EQ(GameManager::outData().mapId, 2);
}

// The counterpart to leaving the program: here only the scenes change while the program runs on,
// and the lesson has to go on instead of counting as seen.
TEST_F(Guided, OnWhenTheLobbyBeginsAnew)
{
    Begin();
    ASSERT_NO_FATAL_FAILURE(WinNow());
    // The first test keeps out null: with no hand and no such place on the screen, two nulls would
    // otherwise count as equal.
    const auto isPointedAt = [](TutoType place) { return Pointed() && Pointed() == TrTuto::TryGetTr(place); };
    const std::function<bool()> moments[] = {
        [&] { return isPointedAt(TutoType::Lobby_Unit); }, [] { return Pointed() && Pointed()->Get<UiUnitElement>(); },
        [&] { return isPointedAt(TutoType::Dungeon_1); }, [&] { return isPointedAt(TutoType::Dungeon_2); }};
    for (const std::function<bool()>& moment : moments) {
        ASSERT_NO_FATAL_FAILURE(FollowUntil(moment));
        SceneManager::ChangeScene_Sync(eSceneType::Title); // as in another language
        PressStart();
        WaitFor(eSceneType::Lobby);
        // The hand must be back in the new lobby before the next moment is sought, as otherwise a
        // lost lesson would show up only later.
        LobbyPlayer::WaitFor([] { return HasGreeted() && Pointed(); });
    }
    ASSERT_NO_FATAL_FAILURE(FollowInto(eSceneType::InGame));
    EXPECT_EQ(LocalSaving::GetEquipped().GetPreset().units.at(4), UnitType{207});
    // Even a battle that he leaves without winning is enough: back in the lobby, the lesson about
    // the unit does not return.
    GameManager::GameEnd(EndResult::UserExit);
    ASSERT_NO_FATAL_FAILURE(FollowInto(eSceneType::Lobby));
    AwaitLessons();
    EXPECT_TRUE(IsLeftAlone());
}

TEST_F(Guided, ToHisFirstNewHero)
{
    constexpr UnitType kNew{103};
    EnterLobby([](ServerData& save) { save.HeroData.AddHero(kNew, 1); });
    LocalSaving::GetBrandNew().AddHero(kNew);
    PageManager::GoTo(PageType::Shop, LobbyPage::kSameSort);
    ShopHelper::heroTuto();
    LobbyPlayer::WaitFor([] { return Pointed() != nullptr; });
    // The lesson was begun in the shop and has to outlast a reload of the lobby.
    SceneManager::ChangeScene_Sync(eSceneType::Lobby); // as for new prices
    LobbyPlayer::WaitFor([] { return HasGreeted() && Pointed(); });
    PageManager::GoTo(PageType::Shop, LobbyPage::kSameSort);
    Run(60);
    Tap(*PageManager::GetPage(PageType::Shop)->object->FindBelow("t1"));
    EXPECT_FALSE(Pointed()) << "covers the goods of who goes on shopping";
    // The hand hidden in the shop is only put off: from the inventory it leads him on until the
    // new hero is in the preset.
    PageManager::GoTo(PageType::Inventory, LobbyPage::kSameSort);
    ASSERT_NO_FATAL_FAILURE(FollowUntil([] { return LocalSaving::GetEquipped().GetPreset().heroType == kNew; }));
}

TEST_F(Guided, ToWearHisFirstVillagePartThoughAllPlacesAreTaken)
{
    EnterLobby([](ServerData& save) {
        save.QuestData.p = 4;
        save.KelmirData.AddKelmir(KelmirType{101}, KelmirGrade::Rare, 1);
    });
    UserEquipped& equipped = LocalSaving::GetEquipped();
    equipped.EquipKelmir(KelmirSort::Creature, KelmirData::info().l_h3.front().id); // beside the starter
    // Read before he draws, as ids are given out upwards from here. If it is 12, a drawn part has
    // 12 or more, and those he had before do not count.
    const int64_t next = KelmirData::info().seq;
    ASSERT_NO_FATAL_FAILURE(FollowUntil([&] {
        return std::ranges::any_of(KelmirData::info().l_h3, [&](const KelmirData::Kelmir& part) {
            return part.id >= next && equipped.IsKelmirEquippedAnyPreset(part.id);
        });
    }));
}

TEST_F(Guided, ToNoVillagePartWhosePlaceHeHasFilled)
{
    EnterLobby([](ServerData& save) {
        save.QuestData.p = 4;
        save.KelmirData.AddKelmir(KelmirType{101}, KelmirGrade::Rare, 1); // whatever he draws, he has another one
    });
    const auto sortOf = [](int64_t part) { return KelmirHelper::GetSort(KelmirData::info().GetKelmir(part)->t); };
    int64_t drawn = 0;
    // Stops at the cell of a part that still has a free place. The condition also keeps its id,
    // with 0 standing for no cell, so that the place can be filled behind the back of the lesson.
    ASSERT_NO_FATAL_FAILURE(FollowUntil([&] {
        const auto* cell = Pointed() ? Pointed()->Get<UiKelmirElement>() : nullptr;
        drawn = cell ? cell->Id() : 0;
        return cell && Popup_InfoKelmir::HasFreePlace(sortOf(drawn));
    }));
    // Equips the other parts of the same sort but never the drawn one, since wearing that would
    // end the lesson in the ordinary way.
    for (const KelmirData::Kelmir& part : KelmirData::info().l_h3)
        if (part.id != drawn && sortOf(part.id) == sortOf(drawn))
            LocalSaving::GetEquipped().EquipKelmir(sortOf(drawn), part.id);
    Run(10);
    EXPECT_TRUE(IsLeftAlone());
}

// What is sold while the hand points at it; the last is a part whose place is already taken by
// another.
enum class Thing
{
    Item,
    Part,
    PartWithoutPlace
};

class Sold : public Guided, public testing::WithParamInterface<Thing>
{
};

// Of what he has just got and is led to.
TEST_P(Sold, EndsTheLesson)
{
    EnterLobby([](ServerData& save) {
        save.QuestData.p = GetParam() == Thing::Item ? 2 : 4;
        save.KelmirData.AddKelmir(KelmirType{101}, KelmirGrade::Rare, 1);
        save.ItemData.AddItem(ItemType::Axe, ItemGrade::Rare, 1);
    });
    // The item is already in the save, but the part is yet to be drawn: its id is foretold from
    // the counter, and later sold under it.
    const int64_t item = ItemData::info().l_items2.front().id, part = KelmirData::info().seq;
    LocalSaving::GetBrandNew().AddItem(item);
    UserEquipped& equipped = LocalSaving::GetEquipped();
    if (GetParam() == Thing::PartWithoutPlace) // whatever he draws
        equipped.EquipKelmir(KelmirSort::Creature, KelmirData::info().l_h3.front().id);
    else
        equipped.UnEquipKelmir(KelmirSort::Kelmir, KelmirData::info().l_h3.back().id);

    const auto isAtCell = [] {
        return Pointed() && (Pointed()->Get<UiKelmirElement>() || Pointed()->Get<UiItemElement>());
    };
    ASSERT_NO_FATAL_FAILURE(FollowUntil(isAtCell));
    const ApiCallBack sold = Wait(GetParam() == Thing::Item ? API::SellItem({item}) : API::SellKelmir({part}));
    // A refused sale would leave the lesson standing for good reason, so it must not be mistaken
    // for a lesson that does not end.
    ASSERT_TRUE(sold.success);
    Run(10);
    EXPECT_TRUE(IsLeftAlone());
}

INSTANTIATE_TEST_SUITE_P(Things, Sold, testing::Values(Thing::Item, Thing::Part, Thing::PartWithoutPlace));

TEST_F(Guided, ToTheSameVillagePartWhenItsListIsShownAnew)
{
    EnterLobby([](ServerData& save) {
        save.QuestData.p = 4;
        save.KelmirData.AddKelmir(KelmirType{101}, KelmirGrade::Rare, 1); // so that each list has more than one
    });
    ASSERT_NO_FATAL_FAILURE(FollowUntil([] { return Pointed() && Pointed()->Get<UiKelmirElement>(); }));
    // The column is compared and not the object, because showing the list anew may put the part
    // into another cell.
    const float column = Pointed()->Position().x;
    PageManager::GetPage(PageType::Kelmir)->object->GetBelow<UiKelmirSub_Pipe>()->UpdateUi();
    Run(20);
    ASSERT_TRUE(Pointed());
    EXPECT_EQ(Pointed()->Position().x, column);
}

TEST_F(Guided, ToAnEvent)
{
    EnterLobby([](ServerData& save) { save.QuestData.p = 8; });
    ASSERT_NO_FATAL_FAILURE(FollowUntil([] { return LobbyTutoManager::TrActive(TutoType::Event_2); }));
    ASSERT_NO_FATAL_FAILURE(FollowUntil(
        [] { return !LobbyTutoManager::TrActive(TutoType::Event_2) || PopUpManager::IsAnyPopupShowing(); }));
    // The lesson must have led somewhere: that the pointed place is no longer active would also be
    // true if the lesson had simply vanished.
    EXPECT_TRUE(PopUpManager::IsAnyPopupShowing() || PageManager::Current() != PageType::Game);
}

// The number of battles goes into the save as QuestData.p; the name is the end of the preference
// that marks the lesson as seen, as in CheckTuto_InviteFriend.
struct Lesson
{
    int battles;
    const char* name;
};

class Opened : public Guided, public testing::WithParamInterface<Lesson>
{
};

TEST_P(Opened, CountsAsSeenOnlyWhenItWasShown)
{
    EnterLobby([](ServerData& save) { save.QuestData.p = GetParam().battles; });
    AwaitLessons();
    // Holds in both directions: a lesson that is pointed at is marked, and one that could not be
    // shown is not, so that it may still come later.
    EXPECT_EQ(Preferences::GetInt(std::string("CheckTuto_") + GetParam().name) == 1, Pointed() != nullptr);
    EXPECT_EQ(LobbyTutoManager::IsChatTutorialActive_Game, Pointed() != nullptr);
}

INSTANTIATE_TEST_SUITE_P(Lessons, Opened,
                         testing::Values(Lesson{4, "Lobby_Kelmir"}, Lesson{6, "InviteFriend"}, Lesson{8, "Event_1"},
                                         Lesson{10, "SeasonPass"}),
                         [](const auto& lesson) { return std::string(lesson.param.name); });

struct Win
{
    int stage;
    bool isFirst;
    TutoType opens = TutoType::None;
};

class Won : public Guided, public testing::WithParamInterface<Win>
{
};

TEST_P(Won, AStageShowsTheModeThatItHasOpenedAfterAllThatIsOffered)
{
    const auto& [stage, isFirst, opens] = GetParam();
    EnterLobby([&](ServerData& save) {
        // The stages won beforehand. For stage 3 as a first win these are 1 and 2; for a repeated
        // win 3 is among them, so the battle brings nothing new.
        for (int won = 1; won <= stage - isFirst; ++won) {
            MapData::Map& map = save.MapData.l_maps.emplace_back();
            map.id = MapHelper::GetMapID(MapType::Normal, won);
            map.w = 1;
        }
    });
    AwaitLessons();
    EXPECT_TRUE(IsLeftAlone()) << "what was open before is no news";
    BattleEntry::Start(MapHelper::GetMapID(MapType::Normal, stage), 0);
    WaitFor(eSceneType::InGame);
    AgeBattle();
    ASSERT_NO_FATAL_FAILURE(WinNow());
    LobbyPlayer::WaitFor([] { return IsOpen(Popup_AcquiredItem); });
    // Checked while the popup with the reward is still open, before any lesson: the opened mode
    // must already be stored, and the value for None if there is none.
    EXPECT_EQ(Preferences::GetInt("NewMode_" + Orvane::UserId()), static_cast<int>(opens))
        << "the device may end the game now";
    const auto isTaught = [] { return IsLeftAlone() && HasSettled(); };
    if (opens != TutoType::None) {
        ASSERT_NO_FATAL_FAILURE(FollowUntil([] { return Pointed(); }));
        // First comes the way to the modes, then the mode itself. The package offer has to be
        // answered before that, or the hand would lie beneath it.
        EXPECT_EQ(Pointed(), TrTuto::TryGetTr(TutoType::Dungeon_2));
        EXPECT_TRUE(seen.contains(Popup_NewPackage)) << "it keeps waiting for the lesson";
        ASSERT_NO_FATAL_FAILURE(FollowUntil([opens] { return Pointed() == TrTuto::TryGetTr(opens); }));
        ASSERT_NO_FATAL_FAILURE(FollowUntil(isTaught));
    } else {
        // Stops at the first hand as well as at lasting silence, so that an unwanted lesson is
        // caught here instead of being followed to its end.
        ASSERT_NO_FATAL_FAILURE(FollowUntil([isTaught] { return Pointed() || isTaught(); }));
        EXPECT_FALSE(Pointed());
    }
}

INSTANTIATE_TEST_SUITE_P(Stages, Won,
                         testing::Values(Win{3, true, TutoType::Dungeon_Strategy}, Win{3, false},
                                         Win{5, true, TutoType::Dungeon_Rank_1}, Win{6, true},
                                         Win{10, true, TutoType::Dungeon_Rank_JellyBoss}),
                         [](const auto& win) {
                             // The same stage occurs as first and as repeated win, and test names
                             // must differ: 3First and 3Again.
                             return std::to_string(win.param.stage) + (win.param.isFirst ? "First" : "Again");
                         });

class FirstBox : public Guided, public testing::WithParamInterface<int>
{
};

TEST_P(FirstBox, IsPointedAtWhileItCostsNoGold)
{
    const int keys = GetParam();
    EnterLobby([keys](ServerData& save) {
        save.QuestData.p = 3;
        save.CostData.SetReward({.t = RewardType::ItemKeyA, .c = keys});
    });
    AwaitLessons();
    ASSERT_TRUE(Pointed());
    // Kept as a point, since the hand may be gone later while the taps still have to go to the
    // same spot.
    const Vec2 shop = Pointed()->Get<RectTransform>()->WorldBounds().Center();
    for (const int gap : {10, 27, 30, 25}) { // he taps on
        Player::Click(shop);
        Run(gap);
    }
    // The four hasty taps do not use up the lesson. It is still active with no key as well, but
    // then the hand stays away.
    ASSERT_TRUE(LobbyTutoManager::TrActive(TutoType::Shop_Box_Item));
    EXPECT_EQ(Pointed() != nullptr, keys > 0);
    Run(60);
    Player::Click(shop);
    // After a pause of 60 frames, a single tap does end it.
    Run(5);
    EXPECT_FALSE(Pointed()) << "he has seen it";
}

INSTANTIATE_TEST_SUITE_P(Keys, FirstBox, testing::Values(0, 1));

TEST_F(Guided, OnlyToWhatHeCanReach)
{
    EnterLobby([](ServerData&) {});
    LobbyTutoManager::instance->ShowTuto(TutoType::Item_1);
    Run(5);
    EXPECT_TRUE(Pointed());
    PopUpManager::ShowPopUp(Popup_LobbyOption);
    Run(20);
    EXPECT_FALSE(Pointed()) << "it is covered";
    PopUpManager::HideAll();
    Run(5);
    EXPECT_TRUE(Pointed());

    // A place that no longer exists must take the hand with it, and asking for its lesson again
    // must not bring the hand back.
    Destroy(TrTuto::TryGetTr(TutoType::Item_1));
    Run(5);
    EXPECT_FALSE(Pointed());
    LobbyTutoManager::instance->ShowTuto(TutoType::Item_1);
    Run(5);
    EXPECT_FALSE(Pointed());
}

TEST(Lessons, AreNotForWhoHasWonAStage)
{
    ServerData save;
    ServerData::SetCurrent(&save);
    EXPECT_FALSE(BattleEntry::IsTutorialFinished());
    // The right side of the assignment is evaluated first, so the newest stage is asked for while
    // the list is still empty.
    save.MapData.l_maps.emplace_back().id = BattleEntry::NewestStageMap();
    save.MapData.l_maps.back().w = 1;
    EXPECT_TRUE(BattleEntry::IsTutorialFinished());
    // The save lives on the stack of this test; left as the current one, it would be a dangling
    // pointer for the tests that follow.
    ServerData::SetCurrent(nullptr);
}

} // namespace
