/*
 * Puts unit cards into UnitManager and checks what the tray makes of them: their order, counts,
 * gauges, arrows and merging. Shown, Card and Count read the widgets through
 * ShopAreaManager::instance, while Held reads UnitManager's own cards, so that a stale display can
 * be told from a wrong hand. Places are arranged in a frame of the loop, which is why Add ends
 * with a step and why a test that removes cards itself steps before it looks.
 */
#include "battle/battlefield.h"
#include "core/local/local_saving.h"
#include "engine/animation/animator.h"
#include "engine/player.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/scroll_view.h"
#include "hud/tray/shop_area_manager.h"
#include "rules/maps/map_helper.h"
#include "rules/stats/stat_type.h"

#include <algorithm>

namespace {

class Tray : public Battlefield
{
protected:
    Tray()
    {
        Object& ui = NewObject("ui");
        ui.Add<Canvas>();
        Instantiate("CardTray", &ui);
    }

    // All cards of one call go in before the single step, so the tray meets them as one change.
    static void Add(std::initializer_list<int> types)
    {
        for (const int type : types)
            UnitManager::AddMyUnitCard(static_cast<UnitType>(type));
        Loop::Step();
    }
    // Places that are switched off are skipped, so an index in the result fits Card only while the
    // shown places come first in the list.
    static std::vector<int> Shown()
    {
        std::vector<int> types;
        for (const auto& card : ShopAreaManager::instance->listShopUnitCards)
            if (card->object->ActiveSelf())
                types.push_back(static_cast<int>(card->unitType));
        return types;
    }
    static ShopUnitCard& Card(int place) { return *ShopAreaManager::instance->listShopUnitCards.at(place); }
    static std::string Count(int place) { return Card(place).object->FindBelow("tCount")->Get<Label>()->text; }
    // One entry for each card, so duplicates stay visible here, where Shown has one for each kind.
    static std::vector<int> Held()
    {
        std::vector<int> types;
        for (const auto& card : UnitManager::GetMyCards())
            types.push_back(static_cast<int>(card->t));
        return types;
    }
};

} // namespace

TEST_F(Tray, ShowsTheNewestKindFirst)
{
    // The second 202 moves its kind ahead of 203, which gives 204, 202, 203.
    Add({202, 203, 202, 204});
    EXPECT_EQ(Shown(), (std::vector{204, 202, 203}));
    // Both cards have to go before the kind leaves the tray. When 202 returns below, it counts as
    // new and stands before 204 instead of in its old place.
    UnitManager::RemoveMyUnitCard(UnitManager::GetMyCard(static_cast<UnitType>(202)));
    UnitManager::RemoveMyUnitCard(UnitManager::GetMyCard(static_cast<UnitType>(202)));
    Loop::Step();
    EXPECT_EQ(Shown(), (std::vector{204, 203}));
    Add({202, 205, 206, 207, 208});
    EXPECT_EQ(Shown(), (std::vector{208, 207, 206, 205, 202, 204, 203})) << "more than the tray has places for";
}

TEST_F(Tray, ArrowsPointAtWhatIsHidden)
{
    // The names are joined in a fixed order, so one string tells apart none, either and both. The
    // half second lets the tray settle first.
    const auto arrows = [] {
        Run(0.5f);
        std::string shown;
        for (const char* name : {"oBefore", "oAfter"})
            if (ShopAreaManager::instance->object->FindBelow(name)->ActiveInHierarchy())
                shown += name;
        return shown;
    };
    Add({201, 202, 203, 204, 205, 206});
    EXPECT_EQ(arrows(), "");
    Add({207, 208});
    EXPECT_EQ(arrows(), "oAfter");
    auto& list = *ShopAreaManager::instance->object->GetBelow<ScrollView>();
    list.SetPosition({1, 0});
    EXPECT_EQ(arrows(), "oBefore");
    // The new kind enters at the front while the list is scrolled to its end, so afterwards
    // something is hidden on both sides.
    Add({209});
    EXPECT_EQ(arrows(), "oBeforeoAfter");
}

TEST_F(Tray, BouncesForANewCard)
{
    Add({201, 201});
    const auto* animator = Card(0).object->Get<Animator>();
    // At 0.2 s the bounce must still be running, and at 0.6 s it must have ended by itself.
    Run(0.2f);
    EXPECT_EQ(animator->Current(), "Upgrade") << "cut short by the refresh after it";
    Run(0.4f);
    EXPECT_EQ(animator->Current(), "Idle");
}

TEST_F(Tray, CountsLivingCards)
{
    Add({201, 201}); // of two members each
    EXPECT_EQ(Count(0), "2/2");
    // Three of four members live, and each is worth half a card: 1.5 of 2.
    UnitManager::GetUnits(A).front()->Dead();
    EXPECT_EQ(Count(0), "1.5/2");
    const Color standing = Card(0).GetGauge()->color;
    for (BattleEntity* unit : UnitManager::GetUnits(A))
        unit->Dead();
    EXPECT_EQ(Count(0), "<color=#FF6666>0</color>/2");
    // The text is right as soon as a unit dies, but the gauge is looked at only after a frame.
    Loop::Step();
    EXPECT_NE(Card(0).GetGauge()->color, standing);
    EXPECT_LT(Card(0).GetGauge()->amount, 0.1f) << "it fills until they are back";
    Run(5);
    EXPECT_NEAR(Card(0).GetGauge()->amount, 0.5f, 0.05f);
}

TEST_F(Tray, CountsCardsOfDifferentSizes)
{
    Add({203, 203});
    // Only the third card comes after this, so it is larger than the first two. Each card counts
    // by its own size: the loss of one member costs 0.3 here, about what one of three is worth.
    Give(A, StatType::Unit_Count_Add, {1}, 203);
    EXPECT_EQ(Count(0), "2/2");
    Add({203});
    EXPECT_EQ(Count(0), "3/3");
    UnitManager::GetMembers(*UnitManager::GetMyCards().back()).front()->Dead();
    EXPECT_EQ(Count(0), "2.7/3");
}

TEST_F(Tray, TellsWhoLiesOnTheField)
{
    Add({237}); // a battery bot, which waits there for the hero
    Run(kArrival);
    const Color standing = Card(0).GetGauge()->color;
    BattleEntity& bot = *UnitManager::GetUnits(A).front();
    // A blow leaves the bot lying on the field, from where Revive can bring it back.
    bot.GetDamage({nullptr, 1e9f});
    Run(0.5f);
    EXPECT_NE(Card(0).GetGauge()->color, standing);
    EXPECT_EQ(Count(0), "<color=#FF6666>0</color>/1");
    bot.Revive();
    Loop::Step();
    EXPECT_EQ(Card(0).GetGauge()->color, standing);
    EXPECT_EQ(Count(0), "1/1");
}

TEST_F(Tray, MergesAtAPress)
{
    Add({201, 201, 402, 402, 202});
    ASSERT_EQ(Shown(), (std::vector{202, 402, 201}));
    EXPECT_FALSE(Card(0).IsAvailableToMerge()) << "a single one";
    EXPECT_FALSE(Card(1).IsAvailableToMerge()) << "the end of its line";
    ASSERT_TRUE(Card(2).IsAvailableToMerge());
    // The click goes through the position on the screen, as a player's would. It takes both 201
    // and appends a 401, which is then the newest kind and moves to the first place.
    Player::Click(Card(2).GetMergeTr()->Position());
    Loop::Step();
    EXPECT_EQ(Held(), (std::vector{402, 402, 202, 401}));
    EXPECT_EQ(Shown(), (std::vector{401, 202, 402}));

    // Place 2 now holds 402, the end of its line, so all four cards must survive the call.
    Card(2).Merge();
    EXPECT_EQ(Held().size(), 4u) << "nothing is taken for nothing";
}

TEST_F(Tray, AFingerOnItsWayHitsWhatItAimedAt)
{
    Add({201, 201});
    const Vec2 place = Card(0).GetMergeTr()->Position();
    Player::Press(place);
    // The new kind takes the first place while the finger is down, so the release falls on another
    // card than the press. Neither pair may merge.
    Add({203, 203});
    Player::Release(place);
    EXPECT_EQ(Held(), (std::vector{201, 201, 203, 203}));
}

TEST_F(Tray, MysteriesBecomeLegends)
{
    Add({240, 240});
    EXPECT_FALSE(Card(0).IsAvailableToMerge());
    Add({240});
    // Three cards become one. Its kind is left open and only the grade is checked.
    Card(0).Merge();
    ASSERT_EQ(Held().size(), 1u);
    EXPECT_EQ(UnitHelper::GetUnitInGrade(UnitManager::GetMyCards()[0]->t), UnitGrade::Legend);
}

TEST_F(Tray, MergesByItselfOnceASecond)
{
    GameManager::outData()._autoPack = true;
    LocalSaving::GetOption().autoMerge = true;
    Add({201, 201, 201, 201, 202, 202});
    // Each merge turns two cards into one, so the count drops by one: still 6 at 0.5 s, 5 at 1.5 s
    // and 4 at 2.5 s.
    Run(0.5f);
    EXPECT_EQ(Held().size(), 6u);
    Run(1);
    EXPECT_EQ(Held().size(), 5u);
    Run(1);
    EXPECT_EQ(Held().size(), 4u);
    // Switched off again so that the option doesn't carry over into a later test. The checks above
    // are no ASSERTs, so a failed one still gets here.
    LocalSaving::GetOption().autoMerge = false;
}

TEST_F(Tray, GridModesMergeOnlyBeforeTheFight)
{
    GameManager::outData().mapId = MapHelper::GetMapID(MapType::Strategy, 1);
    GameManager::outData()._autoPack = true;
    LocalSaving::GetOption().autoMerge = true;
    Add({201, 201});
    EXPECT_EQ(Count(0), "2/2") << "both wait for their places";
    const auto look = [] { return Card(0).GetMergeTr()->Get<Image>()->color; };
    // Long enough for a merge by itself in other modes. Here neither that nor the call by hand may
    // take a card until Prepare has run.
    Run(1.5f);
    EXPECT_EQ(Held().size(), 2u);
    Card(0).Merge();
    EXPECT_EQ(Held().size(), 2u);
    const Color refused = look();
    MapManager::Prepare();
    Run(0.1f);
    EXPECT_GT(look().r, refused.r);
    Card(0).Merge();
    EXPECT_EQ(Held(), std::vector{401});
    LocalSaving::GetOption().autoMerge = false;
}
