/*
 * Plays battles on map 104: what the first visit shows, how fallen lords are replaced and counted,
 * what offers bring, and what is recorded when the battle ends. The Swamp fixture marks the tip as
 * seen, begins the battle and takes the waiting offers, so its tests start on a running field.
 * They let time pass with Watch or Run and read the outcome through UnitManager, MapManager and
 * UnsentResults. The tests on BattleScene itself begin the battle by hand, because they check the
 * opening popups or play a second map too.
 */
#include "battle/fighters/battle_entity.h"
#include "battle/game/rank_upload.h"
#include "battle/hud/battle_scene.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/objects/oak_barrel.h"
#include "battle/waves/wave_manager.h"
#include "characters/monsters/swamp_monsters.h"
#include "core/account/account.h"
#include "core/assets/asset_manager.h"
#include "engine/lists.h"
#include "engine/storage/preferences.h"
#include "engine/text/label.h"
#include "field/records/buff_types.h"
#include "rules/quests/acts.h"
#include "rules/text/format.h"
#include "session/api/leaderboards.h"

namespace {

constexpr int kSwamp = 104;
constexpr const char* kSeen = "Map_AlligatorSwamp_Tip";

class Swamp : public BattleScene
{
protected:
    Swamp()
    {
        // Has to come before Begin: otherwise the tip opens first and holds back the offers that
        // TakeOffers is there to take.
        Preferences::Set(kSeen, 1);
        Begin({}, kSwamp);
        TakeOffers();
    }

    // Builds a new vector on each call, so a caller can let lords fall while going through the
    // result. Lords that arrive later are not in it.
    static std::vector<Mon_R5_Boss*> Lords()
    {
        std::vector<Mon_R5_Boss*> lords;
        for (BattleEntity* lord : UnitManager::GetUnits(Team::B, UnitType::Crocodile_Boss))
            lords.push_back(dynamic_cast<Mon_R5_Boss*>(lord));
        return lords;
    }
    static int Count(UnitType type) { return UnitManager::GetUnitCnt(type, Team::B); }
    static int64_t Record() { return MapManager::GetMapRecord(EndResult::Win); }

    // Whole seconds of battle in which the player only watches and the small ones don't crowd the field.
    static void Watch(int seconds, bool sweeps = true)
    {
        for (; seconds > 0; --seconds) {
            TakeOffers();
            UnitManager::GetHero()->HealRatio(1);
            // The sweep comes before the second is run, so small ones that arrive during the last
            // second are still there on return.
            if (sweeps)
                for (const UnitType type : {Crocodile_Normal, Crocodile_Curse1})
                    for (BattleEntity* monster : UnitManager::GetUnits(Team::B, type))
                        monster->Dead();
            Run(1);
        }
    }
    // Announces an offer as chosen without going through the popup; the unit it brings travels as
    // a number in summonMonID.
    static void Choose(BuffType type, UnitType brings)
    {
        Buff_Select offer(type, UnitType::None);
        offer.summonMonID = static_cast<int>(brings);
        EventManager::Invoke_Event(UEventType::BuffChanged, offer);
    }
};

} // namespace

TEST_F(Swamp, IsKeptWhileItLasts) // it has a single wave
{
    Orvane::Account.emplace().UserId = "anna";
    Watch(20);
    // Nothing has ended the battle yet, so the result has to be stored while it runs. Asking for
    // 10 of the 20 seconds leaves room for a result stored some time ago.
    EXPECT_GE(UnsentResults::Oldest().value_or(GameResult()).time, 10);
    Orvane::Account.reset();
}

TEST_F(BattleScene, TheSwampExplainsItselfAtTheFirstVisit)
{
    Begin({}, kSwamp);
    ASSERT_TRUE(IsOpen(PopUpState::Popup_DungeonTip));
    EXPECT_FALSE(IsOpen(PopUpState::Popup_Buff));
    Tap(In(PopUpState::Popup_DungeonTip, "btClose"));
    EXPECT_TRUE(IsOpen(PopUpState::Popup_Buff));
    EXPECT_TRUE(Preferences::Has(kSeen));
}

TEST_F(BattleScene, TheSwampBeginsAtOnceAtTheNextVisit)
{
    Preferences::Set(kSeen, 1);
    Begin({}, kSwamp);
    EXPECT_FALSE(IsOpen(PopUpState::Popup_DungeonTip));
    EXPECT_TRUE(IsOpen(PopUpState::Popup_Buff));
}

TEST_F(BattleScene, FieldsWithoutWavesHaveBarrelsToo)
{
    Preferences::Set("Map_GhostSlime_Tip", 1);
    Preferences::Set(kSeen, 1);
    const auto barrels = [] { return MapObjManager::GetMapObjs(MapObjType::OakBarrel); };
    const auto isBroken = [](const MapObj* barrel) { return static_cast<const OakBarrel*>(barrel)->IsBroken(); };
    const auto stand = [](Vec2 place) {
        UnitManager::GetHero()->Teleport(place);
        UnitManager::GetHero()->HealRatio(1);
        Run(0.1f);
        TakeOffers();
    };
    for (const int map : {kSwamp, 105}) {
        Begin({}, map);
        TakeOffers();
        Run(1.1f);
        EXPECT_EQ(Find("tWave").Get<Label>()->text, "");
        ASSERT_EQ(barrels().size(), 1u) << map;

        // Copied, because the spot is still needed once the barrel is broken. Up to 20 steps of
        // 0.1 seconds beside it must break it, then up to 200 on the spot itself must bring the
        // next one.
        const Vec2 place = barrels()[0]->GetPos();
        for (int i = 0; i < 20 && !isBroken(barrels()[0]); ++i)
            stand(place + Vec2{1, 0});
        ASSERT_TRUE(isBroken(barrels()[0])) << map;
        for (int i = 0; i < 200 && isBroken(barrels()[0]); ++i)
            stand(place);
        EXPECT_EQ(barrels().size(), 1u) << map; // a new one, and no rubble
    }
}

TEST_F(Swamp, LordsThatFallAreFollowedByStrongerOnes)
{
    Run(2);
    ASSERT_EQ(Lords().size(), 5);
    EXPECT_GT(std::ranges::count_if(Lords(), &Mon_R5_Boss::isHide), 0);

    // The front is asked for anew each time: a fallen lord has to leave the list at once for three
    // different ones to be counted.
    for (int i = 0; i < 3; ++i)
        Lords().front()->Dead();
    EXPECT_EQ(Record(), 3);
    Run(3);
    const auto lords = Lords();
    ASSERT_EQ(lords.size(), 5);
    // A tenth more for each of the three falls: 1000 * 1.1^3 = 1331 and 100 * 1.1^3 = 133.1.
    EXPECT_NEAR(lords.back()->GetBasicHp(), 1331, 0.1f);
    EXPECT_NEAR(lords.back()->GetBasicAtt(), 133.1f, 0.01f);
}

TEST_F(Swamp, OneLordAtLeastHides)
{
    Run(2);
    for (int i = 0; i < 12; ++i) {
        for (Mon_R5_Boss* lord : Lords())
            if (lord->isHide())
                lord->Dead();
        Watch(3);
        const auto hidden = std::ranges::count_if(Lords(), &Mon_R5_Boss::isHide);
        EXPECT_GE(hidden, 1);
        EXPECT_EQ(Lords().size(), 5);
    }
}

TEST_F(Swamp, OffersBringGuestsOnceAndCursesAgainAndAgain)
{
    AssetManager::Get().noBuff = true; // the hero's next level could bring another guest
    Run(2);
    Choose(BuffType::Crocodile_Max_Up, UnitType::EventMonster_05);
    Watch(2);
    EXPECT_EQ(Lords().size(), 6);
    ASSERT_EQ(Count(UnitType::EventMonster_05), 1);
    EXPECT_NEAR(dynamic_cast<Unit*>(UnitManager::GetUnits(Team::B, UnitType::EventMonster_05)[0])->GetBasicHp(), 330,
                0.1f);

    // Clears the small ones, chooses the curse once more and counts what gathers in 9 seconds
    // without sweeping.
    const auto bringCurses = [] {
        Watch(1); // none is left
        Choose(BuffType::Hero_Heal, Crocodile_Curse1);
        Watch(9, false);
        return Count(Crocodile_Curse1);
    };
    const int one = bringCurses(), two = bringCurses();
    EXPECT_GE(one, 3);
    // The second choice adds to the first, so twice as many come in the same time, less one for
    // the timing: 3 at first ask for at least 5 now.
    EXPECT_GE(two, 2 * one - 1);
    EXPECT_EQ(Count(UnitType::EventMonster_05), 1);
    AssetManager::Get().noBuff = false;
}

TEST_F(Swamp, TheEndOfTimeWinsAndCountsNobody)
{
    Heard clock(UEventType::InGameTimerText);
    Heard end(UEventType::GameStateChanged);
    const auto left = [&] { return std::get<0>(clock.last); };
    Watch(2);
    EXPECT_EQ(left().substr(0, 3), "03:");
    // The clock is text of fixed width, so comparing strings also orders the times: "00:10" is
    // greater than "00:02".
    for (int i = 0; i < 300 && left() > "00:02"; ++i)
        Watch(1);
    int64_t record = 0;
    // One frame at a time from here, so that the record read is the one from just before the step
    // that ends the battle. On the 50th frame at 00:00 a lord is struck down, too late to finish
    // falling. He must be the whole difference in the record, as those still standing are cleared
    // without being counted.
    for (int i = 0, lastFrames = 0; i < 300 && !MapManager::GetMap()->_isGameEnd(); ++i) {
        TakeOffers();
        record = Record();
        if (left() == "00:00" && ++lastFrames == 50) {
            Lords().front()->SetHp(1);
            Lords().front()->GetDamage({UnitManager::GetHero(), 1});
        }
        Loop::Step();
    }
    EXPECT_EQ(left(), "00:00");
    Run(1.6f);
    ASSERT_EQ(end.count, 1);
    EXPECT_EQ(std::get<0>(end.last), EndResult::Win);
    EXPECT_EQ(Record(), record + 1) << "who was still falling";
    EXPECT_TRUE(UnitManager::GetUnits(Team::B).empty());
}

TEST_F(Swamp, WhoStillFallsCountsWhateverEndsTheBattle)
{
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"the hero's fall", [] { GameManager::GameEnd(EndResult::HeroDead); }},
        {"the device", [] { GameManager::instance->OnPaused(true); }},
        {"another device", [] { SceneManager::ChangeScene_Sync(eSceneType::Title); }},
    };
    for (const auto& [name, end] : ends) {
        SCOPED_TRACE(name);
        Begin({}, kSwamp);
        TakeOffers();
        Run(2);
        // Held by reference, since a lord who is dead but still falling need not be the first in
        // Lords() any more.
        BattleEntity& lord = *Lords().front();
        lord.SetHp(1);
        lord.GetDamage({UnitManager::GetHero(), 1});
        ASSERT_TRUE(lord.IsDead());
        // Uploads now get the answer 204 instead of reaching API::UpdateRank, which is put back at
        // the end of each round. The result must stay among the unsent ones.
        RankUpload::SetBoard([](RankType, RankTier, RankData) -> Task<int> { co_return 204; });
        Orvane::Account.emplace().UserId = "anna";
        end();
        const GameResult kept = UnsentResults::Oldest().value_or(GameResult());
        EXPECT_EQ(kept.record, 1);
        EXPECT_TRUE(Contains(kept.listMission, Act::KillBoss, &GameResult::Mission::t));
        // Otherwise Oldest() would find this result again in the next round.
        UnsentResults::Delete(kept.battleId);
        Orvane::Account.reset();
        RankUpload::SetBoard(API::UpdateRank);
    }
}
