/*
 * Checks what follows a death: when cards return, what fallen enemies leave behind, and whether
 * the hero may go on. A card's timer starts when its last member falls, and a card without room on
 * the field is marked exceed until a place is free. Drops land in the MapObjManager that the
 * fixture adds, and experience and kills are read from the battle's data and UnitManager. The last
 * test goes through the modes with a table of cases.
 */
#include "battle/battlefield.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/roster/popup_revive.h"
#include "battle/tables.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "rules/maps/map_helper.h"
#include "rules/stats/stat_type.h"

#include <algorithm>
#include <utility>

namespace {

class Returns : public Battlefield
{
protected:
    static constexpr auto kSwordsman = static_cast<UnitType>(201);

    Returns() { NewObject("things").Add<MapObjManager>(); }

    static UnitManager::Card AddCard()
    {
        UnitManager::AddMyUnitCard(kSwordsman);
        return UnitManager::GetMyCards().back();
    }
    static void Kill(const UnitManager::Card& card)
    {
        for (const int id : card->l_id)
            if (BattleEntity* member = UnitManager::GetUnit(A, id))
                member->Dead();
    }
};

} // namespace

TEST_F(Returns, FallenCardsComeBackInTime)
{
    const auto card = AddCard();
    const float time = UnitManager::GetData(kSwordsman).ReviveTime;
    // With one member down the timer must not start yet; Kill then takes the others.
    UnitManager::GetUnit(A, card->l_id[0])->Dead();
    EXPECT_LE(card->reviveTimer, 0) << "one still fights";
    Kill(card);
    EXPECT_FLOAT_EQ(card->reviveTimer, time);
    EXPECT_FLOAT_EQ(card->GetRatio(), 1);
    Run(time / 2);
    EXPECT_NEAR(card->GetRatio(), 0.5f, 0.01f);
    EXPECT_TRUE(UnitManager::IsAllDead(*card));
    // The extra tenth of a second makes sure that the timer has run out.
    Run(time / 2 + 0.1f);
    EXPECT_EQ(UnitManager::GetUnitCnt(kSwordsman, A), static_cast<int>(card->l_id.size()));

    Give(A, StatType::All_Unit_Hero_ReviveTimeReduce, {50});
    Give(A, StatType::All_Unit_ReviveTimeReduce, {50});
    Kill(card);
    // The two halves add up to 100 percent, which would leave no wait at all, so a tenth of the
    // time remains. Multiplied, they would have left a quarter.
    EXPECT_FLOAT_EQ(card->reviveTimer, time * 0.1f) << "never at once";
}

TEST_F(Returns, WaitingCardsTakeTheFirstFreePlace)
{
    std::vector<UnitManager::Card> cards;
    // Adds cards until one finds no room, so the test need not know how many the field holds.
    while (cards.empty() || !cards.back()->exceed)
        cards.push_back(AddCard());
    Run(0.1f);
    EXPECT_TRUE(cards.back()->exceed);
    // The first card gives up its place, and the waiting one must take it with living members.
    Kill(cards.front());
    Run(0.1f);
    EXPECT_FALSE(cards.back()->exceed);
    EXPECT_FALSE(UnitManager::IsAllDead(*cards.back()));
}

TEST_F(Returns, CompleteCardsWaitForNoPlace)
{
    std::vector<UnitManager::Card> cards;
    while (cards.empty() || !cards.back()->exceed)
        cards.push_back(AddCard());
    UnitManager::instance->ReviveAllUnits(); // an offer; the field is full
    // A card with all its members needs no new place, so the offer must not mark it as waiting.
    // Its timer then starts as usual when it falls.
    EXPECT_FALSE(cards.front()->exceed);
    Kill(cards.front());
    EXPECT_FLOAT_EQ(cards.front()->reviveTimer, UnitManager::GetData(kSwordsman).ReviveTime);
}

TEST_F(Returns, BossesLeaveTheirTreasure)
{
    const auto& rows = UnitHelper::GetData();
    // Only boss rows are tried, as the check for IsBoss comes first, and the boss must have a
    // resource that can be built. It is built inactive, just to see that it exists.
    const auto boss = std::ranges::find_if(
        rows, [](const UnitRow& row) { return row.IsBoss && Instantiate(row.Resource, nullptr, {.active = false}); });
    ASSERT_NE(boss, rows.end());
    const auto kill = [&](bool drop) { Place(static_cast<int>(boss->t), B, {3, 3}, {.drop = drop, .hp = 10}).Dead(); };
    kill(false);
    EXPECT_TRUE(MapObjManager::GetMapObjs(MapObjType::Object_Box_Normal).empty());
    // Keeps the old map while the tutorial is set, because the next kill expects a box again.
    const int mapId = std::exchange(GameManager::outData().mapId, MapHelper::GetMapID(MapType::Tuto));
    kill(true);
    GameManager::outData().mapId = mapId;
    EXPECT_TRUE(MapObjManager::GetMapObjs(MapObjType::Object_Box_Normal).empty());
    // Two bosses have fallen by now, but only one counts here. In monKillCnt below all three do.
    EXPECT_EQ(UnitManager::instance->bossKillCnt, 1);
    kill(true);
    EXPECT_EQ(MapObjManager::GetMapObjs(MapObjType::Object_Box_Normal).size(), 1u);
    EXPECT_GE(MapObjManager::GetMapObjs(MapObjType::Exp).size(), 1u);
    EXPECT_EQ(UnitManager::instance->monKillCnt, 3);
    EXPECT_FLOAT_EQ(GameManager::Indata().exp, 2) << "1 for each that may drop";

    Place(static_cast<int>(boss->t), B, {}, {.drop = true, .hp = 10});
    // Starting again removes the enemy without the drops of a death, so the box from before stays
    // the only one.
    UnitManager::ReGame();
    EXPECT_TRUE(UnitManager::GetUnits(B).empty());
    EXPECT_EQ(MapObjManager::GetMapObjs(MapObjType::Object_Box_Normal).size(), 1u) << "none when all starts again";
}

TEST_F(Returns, PartsOfAPercentCountForDrops)
{
    const Tables tables;
    // With the map's own chance at 0, only the stat can bring potions.
    Tables::Change(Chart::Chart_MapManager, GameManager::outData().mapId, {{"PortionDrop", "0"}});
    Give(A, StatType::Drop_Portion_Per, {0.9f});
    for (int i = 0; i < 1000; ++i)
        Place(201, B, {3, 3}, {.drop = true}).Dead();
    // 0.9 percent of 1000 is 9, and chance may move it between 1 and 17. Cut to a whole percent
    // the chance would be 0, and no potion would fall.
    EXPECT_NEAR(MapObjManager::GetMapObjs(MapObjType::Object_Potion_2).size(), 9, 8);
}

TEST_F(Returns, OneOfACrowdIsWorthItsPart)
{
    Give(A, StatType::Drop_Portion_Per, {100});
    for (int i = 0; i < 400; ++i)
        Place(201, B, {3, 3}, {.drop = true, .worth = 0.25f}).Dead();
    // 400 kills at a quarter each: 400 * 0.25 = 100.
    EXPECT_FLOAT_EQ(GameManager::Indata().exp, 100);
    // The worth also scales the chance, so a sure drop becomes one in four. Without that there
    // would be about 400 potions.
    EXPECT_NEAR(MapObjManager::GetMapObjs(MapObjType::Object_Potion_2).size(), 100, 40);
}

TEST_F(Returns, LivesAndOneOfferKeepTheHeroInTheBattle)
{
    struct Case
    {
        MapType mode;
        int lives, offers;
        bool revives, isOffered;
    };
    // A life is used before an offer. Multi makes no offer even with one left, Rank_Defense
    // revives without a life, and Arena does neither.
    constexpr Case kCases[] = {
        {MapType::Normal, 1, 1, true, false},       {MapType::Normal, 0, 1, false, true},
        {MapType::Normal, 0, 0, false, false},      {MapType::Multi, 0, 1, false, false},
        {MapType::Rank_Defense, 0, 0, true, false}, {MapType::Arena, 1, 1, false, false},
    };
    for (const Case& one : kCases) {
        SCOPED_TRACE(testing::Message() << "mode " << static_cast<int>(one.mode) << ", lives " << one.lives);
        const int mapId = MapHelper::GetMapID(one.mode);
        ASSERT_GT(mapId, 0);
        // Gives each case its own battle data, so lives, offers and state do not carry over.
        GameManager::SetOutData({});
        GameManager::outData().mapId = mapId;
        InGameData& battle = GameManager::Indata();
        battle.life = one.lives;
        battle._revive_left = one.offers;
        bool revived = false;
        UnitManager::CheckHeroDead([&] { revived = true; });
        EXPECT_EQ(revived, one.revives);
        // The bool counts as 0 or 1, so exactly one offer is used up when the popup comes.
        EXPECT_EQ(battle._revive_left, one.offers - one.isOffered);
        // Arena is left out because there the battle does not end here, though the hero stays
        // down.
        EXPECT_EQ(battle.state == GameState::GameEnd, !one.revives && !one.isOffered && one.mode != MapType::Arena);
        auto* popup = dynamic_cast<Popup_Revive*>(PopUpManager::GetPopup(PopUpState::Popup_Revive));
        // The popup may be null when nothing is offered. Stopping here on a mismatch keeps the
        // click below from using a null pointer.
        ASSERT_EQ(popup && PopUpManager::IsPopupShowing(PopUpState::Popup_Revive), one.isOffered);
        if (one.isOffered) {
            // Turning the offer down ends the battle, which was still open while the popup showed.
            popup->OnClick_Close();
            EXPECT_EQ(battle.state, GameState::GameEnd);
        }
        // A popup left open would be found showing in the next case.
        PopUpManager::HideAll();
    }
}
