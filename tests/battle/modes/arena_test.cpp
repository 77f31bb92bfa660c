/*
 * Plays arena matches through the battle screen: tests tap its buttons, let time run and look at
 * fighters, labels and pop-ups. Enter starts the arena, puts a Backend in place of its service
 * and, for an attacker, looks up a first opponent. The Backend answers from fields that the test
 * sets and records line-ups, score changes and the users it was asked about. A fight usually goes
 * through StartFight, then Fell or direct damage, then the result window; its start books -1 and a
 * win books 2 more.
 */
#include "battle/hud/battle_scene.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/tables.h"
#include "characters/heroes/hero.h"
#include "characters/weapons/unit_shots.h"
#include "core/local/local_saving.h"
#include "engine/drawing/sprite.h"
#include "engine/text/label.h"
#include "engine/widgets/canvas.h"
#include "field/camera/main_camera.h"
#include "field/records/team.h"
#include "hud/popup_unit_info.h"
#include "hud/tray/shop_area_manager.h"
#include "modes/arena.h"
#include "modes/arena_line_up.h"
#include "rules/maps/arena_field.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

namespace {

constexpr int kArena = 2000;
constexpr UnitType kSwordsman{201}, kRare{401}, kUnique{402}, kLegend{601};

// Does what the test says, and writes down what it was asked.
struct Backend final : ArenaService
{
    int GetScore() const override { return 0; }
    Task<bool> ChangeScore(int diff) override
    {
        changes.push_back(diff);
        // The attempt is recorded even when it fails. With failures at 1 this call returns false
        // and leaves 0, so the next one succeeds; max keeps the count from falling below zero.
        co_return std::exchange(failures, std::max(failures - 1, 0)) == 0;
    }
    Task<bool> Save(ArenaData lineUp, ArenaType) override
    {
        saved = std::move(lineUp);
        co_return true;
    }
    Task<std::optional<std::vector<std::string>>> FindOpponents() override
    {
        ++searches;
        // An empty optional means that no answer came, an empty list that there is nobody; the
        // tests use both.
        co_return users;
    }
    std::string NameOf(const std::string& user) const override { return "Player " + user; }
    Task<std::optional<ArenaData>> GetDefence(std::string user) override
    {
        // Noted before the answer is known, so users without a defence show up here as well.
        met.push_back(user);
        co_return defence;
    }

    std::vector<int> changes;
    int failures = 0, searches = 0;
    std::optional<std::vector<std::string>> users{{"one", "two"}};
    // Places are given in hundredths of a field unit: y 300 is 3 units above the middle.
    std::optional<ArenaData> defence{ArenaData{.l_units = {{.t = kSwordsman, .l = 1, .x = 0, .y = 300}}}};
    std::vector<std::string> met;
    std::optional<ArenaData> saved;
};

class ArenaTest : public BattleScene
{
protected:
    static constexpr int kDefence = 0, kAttack = 1;

    // In an arena whose service is `backend`, when the player may prepare.
    void Enter(int side, const std::vector<UnitData::Unit>& units = {{kSwordsman, 4, 1}}, int hero = 101)
    {
        Begin(
            [&](OutGameData& loadout) {
                // The arena is told by the loadout's level whether the player defends or attacks.
                loadout.level = side;
                loadout._hero.t = static_cast<UnitType>(hero);
                loadout.SetUnits(units, {kSwordsman}); // with his line, the rare and the unique one
            },
            kArena);
        auto made = std::make_unique<Backend>();
        // The arena owns the service; this pointer is just for looking at it and is good for as
        // long as the arena keeps that service.
        backend = made.get();
        Arena().service = std::move(made);
        // Whom the player has fought is kept in the local saves and changes the order of
        // opponents, so it is cleared before the first one is looked up.
        LocalSaving::GetEtc().RemoveAllArenaUsers();
        if (side == kAttack)
            MeetNext();
    }
    static Kelmir_Arena& Arena() { return *Kelmir_Arena::instance.operator->(); }
    static void MeetNext()
    {
        Tap(Find("oNext"));
        Run(0.1f);
    }
    static bool IsShown(std::string_view name) { return Find(name).ActiveInHierarchy(); }
    static void Place(const std::vector<UnitType>& types)
    {
        ArenaData lineUp;
        // Everybody goes to the same spot, x 1 and y -3 on the field, because the callers care
        // about who is placed and not where.
        for (const UnitType type : types)
            lineUp.l_units.push_back({.t = type, .x = 100, .y = -300});
        ArenaLineUp::Place(kPlayer, lineUp);
        EventManager::Invoke_Event(UEventType::UnitDrag, false);
    }
    static void Answer(std::string_view button)
    {
        // The pop-up needs a moment to open before its buttons can be tapped.
        Run(0.3f);
        Tap(In(PopUpState::Popup_Common, button));
    }
    static void StartFight()
    {
        Tap(Find("oBattle"));
        if (IsOpen(PopUpState::Popup_Common)) // with nobody placed
            Answer("btYes");
        // Waits in small steps for the battle to begin, but for no more than 3 seconds.
        for (int i = 0; i < 30 && !MapManager::battle(); ++i)
            Run(0.1f);
        // A failed ASSERT leaves this helper and not the test that called it, so the lines after
        // the call still run.
        ASSERT_TRUE(MapManager::battle());
    }
    static void Fell(Team team)
    {
        for (BattleEntity* fighter : UnitManager::GetUnits(team))
            if (fighter->IsActive())
                fighter->Dead();
        // Enough time for the result window, which is not there yet half a second after the last
        // fighter has fallen.
        Run(1.3f);
    }

    static void CloseResult(const std::string& rival)
    {
        ASSERT_TRUE(IsShown("oResult"));
        EXPECT_TRUE(UiElements().back().object->IsBelow(Find("oResult"))); // covers the player's units, too
        EXPECT_EQ(Find("tRival").Get<Label>()->text, Format(Lan::Get("Str_Arena_Versus"), "Player " + rival));
        Tap(Find("btOkay"));
        EXPECT_FALSE(IsShown("oResult"));
    }

    Backend* backend = nullptr;
};

TEST_F(ArenaTest, AStrongerLineUpThanAllowedIsNeitherSavedNorFought)
{
    Enter(kAttack, {{kSwordsman, 4, 1}, {kLegend, 1, 1}});
    EXPECT_EQ(std::ranges::count(UnitManager::GetMyCards(), kSwordsman, &FieldUnitData::t), 2) << "one for 3 levels";
    Place({kSwordsman, kRare, kUnique});
    // The common swordsman is worth 1 point, so the rare and the unique one make up the other 6.
    EXPECT_EQ(Arena().CalculatePoint(), 7);
    // Placing adds to those who already stand there: the legend brings 8 points, and 7 + 8 is
    // exactly what is allowed.
    Place({kLegend});
    EXPECT_EQ(Find("tPoint").Get<Label>()->text, "15/15");
    Tap(Find("oSave"));
    ASSERT_TRUE(backend->saved);
    // The four units and the hero, who is saved with them as the last entry.
    EXPECT_EQ(backend->saved->l_units.size(), 5u);

    backend->saved.reset();
    // One more swordsman makes 16 of 15. From here on neither button may have an effect: nothing
    // is saved, and no point is paid for a fight.
    Place({kSwordsman});
    EXPECT_EQ(Find("tPoint").Get<Label>()->text, "<color=red>16</color>/15");
    Tap(Find("oSave"));
    Tap(Find("oBattle"));
    EXPECT_FALSE(backend->saved);
    EXPECT_TRUE(backend->changes.empty());
}

TEST_F(ArenaTest, WhoIsPlacedAtThePressFights)
{
    // Pulls the first card of the tray onto the player's half, as a finger would.
    const auto drag = [] {
        Player::Drag(CenterOf(*ShopAreaManager::instance->listShopUnitCards.at(0)->object),
                     MainCamera::WorldToScreen({0, -4}));
    };
    Enter(kAttack);
    Tap(Find("oBattle"));
    ASSERT_TRUE(IsOpen(PopUpState::Popup_Common)) << "alone?";
    Answer("btNo");
    // To back out of a fight without units costs nothing.
    EXPECT_TRUE(backend->changes.empty());
    drag();
    const int placed = Arena().CalculatePoint();
    EXPECT_GT(placed, 0);
    Tap(Find("oBattle"));
    // No time passes between the press and this drag, so it is the press itself that has to close
    // the line-up, not the beginning of the battle. The single -1 shows that the fight was paid
    // for once.
    drag();
    EXPECT_EQ(Arena().CalculatePoint(), placed);
    EXPECT_EQ(backend->changes, std::vector{-1});
}

TEST_F(ArenaTest, ALineUpComesBackAsItWasSaved)
{
    Enter(kDefence);
    EXPECT_FALSE(IsShown("oBattle") || IsShown("oNext"));
    ArenaData lineUp{.l_units = {{.t = kSwordsman, .x = -200, .y = 300}, {.t = kSwordsman, .x = 400, .y = 100}}};
    ArenaLineUp::Place(kPlayer, lineUp);
    UnitManager::GetHero()->SetPos({1.239f, -0.5f});
    Tap(Find("oSave"));
    ASSERT_TRUE(backend->saved);
    const ArenaData::Unit hero = backend->saved->l_units.back();
    // Saving cuts off what is finer than a hundredth: 1.239 becomes 123 and not 124, and -0.5
    // becomes -50.
    EXPECT_EQ(std::tuple(hero.t, hero.x, hero.y), std::tuple(UnitManager::GetHero()->unitType, 123, -50));

    // The opponent's two cards of one kind stand on their own places, too, and are no cards of the player's.
    ArenaLineUp::PlaceOpponent(*backend->saved);
    const auto fighters = UnitManager::GetUnits(kEnemy);
    const auto standsAt = [&fighters](Vec2 place) {
        return std::ranges::any_of(fighters, [place](const BattleEntity* fighter) {
            return fighter->IsActive() && Distance(fighter->GetPos(), place) < 1;
        });
    };
    EXPECT_TRUE(standsAt({-2, 3}) && standsAt({4, 1}) && standsAt({1.23f, -0.5f}));
    // A cross-check that standsAt does not agree to everything: the nearest saved place is {-2,
    // 3}, which is 3.23 away.
    EXPECT_FALSE(standsAt({1.23f, 3}));
    for (const BattleEntity* fighter : fighters)
        EXPECT_FALSE(UnitManager::GetMyCard(fighter->GetId()));
}

TEST_F(ArenaTest, OpponentsDoNotWearThePlayersSkin)
{
    Enter(kAttack);
    const auto summon = [](Team team) -> BattleEntity& {
        return *UnitManager::Create({.t = UnitType::Hero_101, .m = team}, {});
    };
    UnitManager::skinID = 1011;
    const auto horns = [](BattleEntity& hero) { return hero.object->FindBelow("horns")->GetBelow<Sprite>()->color; };
    BattleEntity& own = summon(kPlayer);
    // The colour is copied here, because the object it belongs to may be dressed anew by the next
    // summon.
    const Color dressed = horns(own);
    own.Dead(); // the next one may be the same object
    EXPECT_FALSE(horns(summon(kEnemy)) == dressed);
    // The skin is static and would otherwise be worn in later tests.
    UnitManager::skinID = 0;
}

TEST_F(ArenaTest, FightsCostAPointAndWonOnesBringTwo)
{
    Enter(kAttack);
    Place({kSwordsman});
    StartFight();
    EXPECT_FALSE(IsShown("oSave"));
    const std::string rival = backend->met.back();
    Fell(kEnemy);
    CloseResult(rival);
    // The fight cost 1 when it began and brought 2 when it was won, so the player is up by one
    // point.
    EXPECT_EQ(backend->changes, (std::vector{-1, 2}));
    EXPECT_FALSE(MapManager::battle());
    EXPECT_TRUE(IsShown("oBattle"));
    // The swordsman fell or moved during the fight, yet the line-up is worth its 1 point again
    // without being laid anew.
    EXPECT_EQ(Arena().CalculatePoint(), 1) << "the units stand where they stood";

    StartFight();
    const int lives = GameManager::Indata().life;
    Fell(kPlayer);
    // A defeat books nothing further; the point paid at the start is simply gone.
    EXPECT_EQ(backend->changes, (std::vector{-1, 2, -1}));
    EXPECT_FALSE(UnitManager::GetHero()->IsDead());
    // Unlike the score, the number of lives is not touched by a lost fight, and the hero is up
    // again.
    EXPECT_EQ(GameManager::Indata().life, lives);
    EXPECT_EQ(std::set(backend->met.begin(), backend->met.end()).size(), 3u) << "each fight has another opponent";
}

TEST_F(ArenaTest, WhoIsBeatenFirstHasLostAndIsPaidForAtOnce)
{
    Enter(kAttack);
    StartFight();
    Run(1);
    for (BattleEntity* enemy : UnitManager::GetUnits(kEnemy))
        enemy->GetDamage({nullptr, 1e9f});
    // No step runs between the two blows, so at the next one both sides are down. The order in
    // which they fell has to decide, and the enemies were first.
    UnitManager::GetHero()->GetDamage({nullptr, 1e9f}); // by a shot that was on its way
    ASSERT_TRUE(UnitManager::GetUnits(kPlayer).empty());
    Run(0.5f);
    // The win is booked before the window appears, so a player who leaves early still gets his
    // points.
    EXPECT_EQ(backend->changes, (std::vector{-1, 2}));
    EXPECT_FALSE(IsShown("oResult")) << "he may leave before it comes";
}

TEST_F(ArenaTest, EachFightBeginsLikeTheFirstOne)
{
    constexpr UnitType kBigEater{124};
    constexpr auto kIce = ProjectTileType::Ef_Atk_SUnit_30_2_1;
    // One number for a whole side, attack times health added up, so that growth in either of them
    // or an additional fighter shows.
    const auto strengthOf = [](Team team) {
        float strength = 0;
        for (const BattleEntity* fighter : UnitManager::GetUnits(team))
            strength += fighter->GetAtt() * fighter->GetHp();
        return strength;
    };
    Enter(kAttack, {{kSwordsman, 4, 1}}, static_cast<int>(kBigEater));
    backend->defence = ArenaData{.l_units = {{.t = kSwordsman, .x = 0, .y = 300}, {.t = kBigEater, .x = 0, .y = 500}}};
    // A changed defence takes effect with the next opponent that is looked up, so another one has
    // to be met before the strengths are measured.
    MeetNext();
    const float own = strengthOf(kPlayer), rivals = strengthOf(kEnemy);
    std::map<Team, float> fedOnce;
    // Each side is fed twice, with the other one in between, so that the second meal can be
    // compared with the first.
    for (const Team fed : {kEnemy, kPlayer, kEnemy, kPlayer}) {
        StartFight();
        for (const Team team : {kPlayer, kEnemy})
            for (BattleEntity* fighter : UnitManager::GetUnits(team))
                fighter->AddCC(CC::Stun(1000));
        for (int i = 0; i < 2; ++i) // he eats one piece and leaves the other
            MapObjManager::CreateMapObj(MapObjType::Cost_Hero_313_Meat,
                                        UnitManager::GetHeroPosition(fed) - Vec2{0, 4.0f * static_cast<float>(i)});
        // The projectile would last for 100 seconds, so if it is gone after the fight, the
        // clearing has removed it and not its own timer.
        ProjectTileManager::Create<Ef_Atk_SUnit_30_2_1>(kIce)->SetDuration(100);
        Run(1.5f);
        // Only the side that was fed may be more than 2 percent stronger than at the beginning.
        EXPECT_EQ(strengthOf(kEnemy) > rivals * 1.02f, fed == kEnemy);
        EXPECT_EQ(strengthOf(kPlayer) > own * 1.02f, fed == kPlayer);
        // The first time a side is fed its strength is stored and compared with itself; the second
        // time it meets the stored value and would differ if anything had been carried over.
        EXPECT_FLOAT_EQ(fedOnce.try_emplace(fed, strengthOf(fed)).first->second, strengthOf(fed));
        Fell(kEnemy);
        Tap(Find("btOkay"));
        EXPECT_FLOAT_EQ(strengthOf(kPlayer), own);
        EXPECT_FLOAT_EQ(strengthOf(kEnemy), rivals);
        EXPECT_FALSE(MapObjManager::IsExist(MapObjType::Cost_Hero_313_Meat));
        EXPECT_EQ(ProjectTileManager::GetProjectTileCount(kIce), 0);
    }
}

TEST_F(ArenaTest, WhoWasBeatenIsNotFoughtAgainForNothing)
{
    Enter(kAttack);
    // From now on a search finds nobody, so no more than the opponents already known to the arena
    // can be fought.
    backend->users = std::vector<std::string>{};
    // The limit of three keeps the test from running forever if the button never goes away.
    for (int fights = 0; fights < 3 && IsShown("oBattle"); ++fights) {
        EXPECT_FALSE(UnitManager::GetUnits(kEnemy).empty());
        StartFight();
        Fell(kEnemy);
        Tap(Find("btOkay"));
    }
    EXPECT_FALSE(IsShown("oBattle"));
}

TEST_F(ArenaTest, OpponentsWhoAreReplacedHaveNotFallen)
{
    constexpr int kNecromancer = 118;
    const Tables tables;
    // The change comes before Enter, so that the hero is created with it.
    Tables::Change(Chart::Chart_Unit, kNecromancer, {{"Value_1", "100"}}); // a skull for each fighter that falls
    Enter(kAttack, {{kSwordsman, 4, 1}}, kNecromancer);
    MeetNext();
    // Only the hero stands there. Had the old opponents been counted as fallen, skulls would have
    // joined him and the kill count would no longer be zero.
    EXPECT_EQ(UnitManager::GetUnits(kPlayer).size(), 1);
    EXPECT_EQ(UnitManager::instance->monKillCnt, 0);
}

TEST_F(ArenaTest, SpinningBladesRestWhileTheLineUpIsLaid)
{
    constexpr auto kBlade = static_cast<UnitType>(236);
    Enter(kDefence, {{kBlade, 1, 1}});
    ArenaLineUp::Place(kPlayer, {.l_units = {{.t = kBlade, .x = -500, .y = 600}}});
    // Blades that were already spinning would have left their place after 2 seconds, and the save
    // would show it.
    Run(2);
    Tap(Find("oSave"));
    ASSERT_TRUE(backend->saved);
    const ArenaData::Unit& blade = backend->saved->l_units.at(0);
    EXPECT_EQ(std::pair(blade.x, blade.y), std::pair(-500, 600));

    UnitManager::GetHero()->SetPos({-9, 8}); // as if he had been pushed there
    Tap(Find("oSave"));
    const ArenaData::Unit& hero = backend->saved->l_units.back();
    // Without a limit -900 and 800 would be saved. Each coordinate is brought back to the edge of
    // the field on its own side.
    EXPECT_EQ(std::pair(hero.x, hero.y), std::pair(-ArenaField::kMostX, +ArenaField::kMostY));
}

TEST_F(ArenaTest, TheLastChameleonMayHideOnce)
{
    constexpr auto kChameleon = static_cast<UnitType>(645);
    Enter(kAttack);
    // He is the whole defence, so the fight depends on whether his first fall already counts.
    backend->defence = ArenaData{.l_units = {{.t = kChameleon, .x = 0, .y = 300}}};
    MeetNext();
    StartFight();
    Run(1);
    BattleEntity& last = *UnitManager::GetUnits(kEnemy).at(0);
    // The hero must neither strike him too early nor be beaten himself while the test waits, hence
    // the stun and the enormous health.
    UnitManager::GetHero()->AddCC(CC::Stun(1000));
    UnitManager::GetHero()->SetFullHp(1e9f);
    UnitManager::GetHero()->SetHp(1e9f);
    last.GetDamage({UnitManager::GetHero(), 1e9f});
    // Value 6 of his row is the time he stays hidden; half a second later he must be a target
    // again and the battle still running.
    Run(UnitManager::GetData(kChameleon).GetValue(6) + 0.5f);
    EXPECT_TRUE(MapManager::battle());
    ASSERT_FALSE(last.IsNotTargetAble());
    // He has used up his trick, so this time the blow ends the fight and brings the win.
    last.GetDamage({UnitManager::GetHero(), 1e9f});
    Run(3);
    EXPECT_FALSE(MapManager::battle());
    EXPECT_EQ(backend->changes, (std::vector{-1, 2}));
}

TEST_F(ArenaTest, WhoWaitsInTheTrayIsNotOnTheField)
{
    constexpr UnitType kPackLeader{614}, kCaptain{112};
    Enter(kAttack, {{kSwordsman, 4, 1}, {kPackLeader, 1, 1}, {kLegend, 1, 1}}, static_cast<int>(kCaptain));
    constexpr StatType kCompany = StatType::Hero_205_3;
    // Gives the hero 10 percent attack for the company he has on the field.
    StatManager::AddStat(kCompany, kPlayer, Stat(kCompany, Stat::STAT_GLOBAL, {10}));
    Place({kPackLeader});
    const BattleEntity &hero = *UnitManager::GetHero(), &leader = *UnitManager::GetUnits(kPlayer, kPackLeader).at(0);
    // Both values are taken with just the hero and the leader placed, while two other cards wait
    // in the tray. If waiting cards counted, placing one would change nothing and the ratios below
    // would be 1.
    const float att = hero.GetAtt(), alone = leader.GetAtt();
    const float each = UnitManager::GetData(kPackLeader).GetValue(0) / 100;
    EXPECT_EQ(UnitManager::GetUnits(kPlayer).size(), 2);
    Place({kSwordsman});
    const auto company = static_cast<float>(UnitManager::GetUnits(kPlayer).size());
    EXPECT_EQ(company, 2 + UnitManager::GetUnitSummonCount(kSwordsman));
    // One step of 10 percent before, two after the swordsman has joined: 1.2 against 1.1.
    EXPECT_NEAR(hero.GetAtt() / att, 1.2f / 1.1f, 1e-4f);
    // The leader gains a share for each fighter besides himself, and at first that was just the
    // hero. With a share of 0.05 and a company of 4 it would be 1.15 against 1.05.
    EXPECT_NEAR(leader.GetAtt() / alone, (1 + each * (company - 1)) / (1 + each), 1e-4f);
}

TEST_F(ArenaTest, ALineUpIsNoRevival)
{
    constexpr int kVenomHunter = 121, kShadowNinja = 119;
    constexpr StatType kGrowth = StatType::Hero_206_3, kShadow = StatType::Hero_309_3;
    for (const int type : {kVenomHunter, kShadowNinja}) {
        SCOPED_TRACE(type);
        Enter(kAttack, {{kSwordsman, 4, 1}}, type);
        StatManager::AddStat(kGrowth, kPlayer, Stat(kGrowth, Stat::STAT_GLOBAL, {1, 20, 20}));
        StatManager::AddStat(kShadow, kPlayer, Stat(kShadow, Stat::STAT_GLOBAL, {1}));
        // Read after both stats were added, so what they give from the start is already in it and
        // just later growth would show.
        const float att = UnitManager::GetHero()->GetAtt();
        for (int fights = 0; fights < 2; ++fights) {
            StartFight();
            Fell(kEnemy);
            Tap(Find("btOkay"));
            EXPECT_FLOAT_EQ(UnitManager::GetHero()->GetAtt(), att);
            // The ninja has one companion besides him, and after the second fight there is still
            // one; a revival counted at each return would have added more.
            EXPECT_EQ(UnitManager::GetUnits(kPlayer).size(), type == kShadowNinja ? 2 : 1);
        }
    }
}

TEST_F(ArenaTest, TheBigEaterGetsNoFreeMeals)
{
    constexpr int kBigEater = 124;
    Enter(kDefence, {{kSwordsman, 4, 1}}, kBigEater);
    PopUpManager::ShowPopUp<Popup_UnitInfo>()->SetUnit(kSwordsman, true);
    // Gives the pop-up time to open, since a button in a closed one would be hidden in any case.
    Run(0.3f);
    EXPECT_FALSE(In(PopUpState::Popup_UnitInfo, "oConsumeBtn").ActiveInHierarchy());
}

TEST_F(ArenaTest, AFightEndsWhenOnlyThoseAreLeftWhomNobodyCanStrike)
{
    Enter(kAttack);
    StartFight();
    Run(1);
    for (BattleEntity* fighter : UnitManager::GetUnits(kEnemy))
        fighter->EnableCollider(false);
    UnitManager::GetHero()->SetMoveSpeed(0);
    Run(3.5f);
    // The side that cannot be struck loses, and the player gets the 2 points of a normal win.
    EXPECT_EQ(backend->changes, (std::vector{-1, 2}));
}

TEST_F(ArenaTest, TheDefenceHoldsWhenNobodyIsHurt)
{
    Enter(kAttack);
    Heard timer(UEventType::InGameTimerText);
    StartFight();
    // With no speed the two sides never come within reach of each other, so no one is hurt unless
    // the test does it.
    const auto stand = [] {
        for (const Team team : {kPlayer, kEnemy})
            for (BattleEntity* fighter : UnitManager::GetUnits(team))
                fighter->SetMoveSpeed(0);
    };
    stand();
    Run(9);
    ASSERT_TRUE(MapManager::battle());
    // After 9 quiet seconds the text announces 3 more, so the limit is about 12.
    EXPECT_EQ(std::get<0>(timer.last), Format(Lan::Get("Str_Arena_Quiet"), 3));
    BattleEntity& hero = *UnitManager::GetHero();
    // A single point of damage starts the count anew. The next 9 seconds are therefore survived
    // although 18 have passed, and the 5 after them lead beyond 12.
    UnitManager::GetUnits(kEnemy).at(0)->GetDamage({&hero, 1});
    Run(9);
    EXPECT_TRUE(MapManager::battle()) << "somebody was hurt";
    Run(5);
    // Time has run out for the attacker: he loses, and nothing but the cost is booked.
    EXPECT_EQ(backend->changes, (std::vector{-1}));
    EXPECT_TRUE(IsShown("oResult"));
}

TEST_F(ArenaTest, TheCrimsonKnightHasHisFuryAndNoMore)
{
    constexpr int kCrimsonKnight = 104;
    Enter(kAttack, {{kSwordsman, 4, 1}}, kCrimsonKnight);
    StartFight();
    BattleEntity& hero = *UnitManager::GetHero();
    // Value 0 of his row is how many seconds he fights on after a deadly blow.
    const float fury = UnitManager::GetData(hero.unitType).GetValue(0);
    hero.GetDamage({nullptr, 1e9f});
    for (BattleEntity* enemy : UnitManager::GetUnits(kEnemy)) {
        // The enemies must outlive his fury, or he would win before it is over.
        enemy->SetFullHp(1e9f);
        enemy->SetHp(1e9f);
    }
    // If the fury lasted 5 seconds, the battle would be checked after 4.5 and again after 6.5, so
    // it has to end close to that time.
    Run(fury - 0.5f);
    EXPECT_TRUE(MapManager::battle());
    Run(2);
    EXPECT_FALSE(MapManager::battle());
    EXPECT_EQ(backend->changes, (std::vector{-1}));
}

TEST_F(ArenaTest, EachSideFollowsItsOwnHero)
{
    constexpr UnitType kCrimsonKnight{104}, kBatteryBot{237};
    Enter(kAttack);
    backend->defence =
        ArenaData{.l_units = {{.t = kBatteryBot, .x = 0, .y = 300}, {.t = kCrimsonKnight, .x = 300, .y = 500}}};
    MeetNext();
    StartFight();
    Hero& own = *Hero::Get();
    Hero& other = *Hero::Get(kEnemy);
    BattleEntity& bot = *UnitManager::GetUnits(kEnemy, kBatteryBot).at(0);
    for (Hero* hero : {&own, &other})
        hero->AddCC(CC::Stun(1000));
    EventManager::Invoke_Event(UEventType::PadDrag, Vec2{1, 0});
    // Checked without a step in between: the event turns the player's hero at once and must leave
    // the opponent's alone.
    EXPECT_NE(own.vDir, Vec2{});
    EXPECT_EQ(other.vDir, Vec2{});

    bot.GetDamage({nullptr, 1e9f});
    Run(0.5f);
    // The bot lies on the field, dead but not taken away, and waits for its hero.
    ASSERT_TRUE(bot.IsDead() && bot.IsActive());
    // Value 1 of its row is how long the hero has to stay beside it; half a second is added for
    // safety.
    const float needed = UnitManager::GetData(kBatteryBot).GetValue(1) + 0.5f;
    own.Teleport(bot.GetPos());
    Run(needed);
    // The wrong hero has stood there for the full time and it did not help. The same wait with its
    // own hero brings the bot back.
    EXPECT_TRUE(bot.IsDead());
    other.Teleport(bot.GetPos());
    Run(needed);
    EXPECT_FALSE(bot.IsDead());
}

TEST_F(ArenaTest, AServiceThatFailsNeverStopsTheGame)
{
    Enter(kAttack);
    Place({kSwordsman});
    // The price of the fight cannot be booked at the first attempt, so the game asks whether to
    // try again.
    backend->failures = 1;
    Tap(Find("oBattle"));
    Run(1.5f);
    ASSERT_TRUE(IsOpen(PopUpState::Popup_Common));
    Tap(In(PopUpState::Popup_Common, "btNo"));
    Run(0.3f);
    EXPECT_FALSE(MapManager::battle());
    ASSERT_TRUE(IsShown("oBattle"));

    StartFight();
    // Set after StartFight, so that the failure meets the booking of the win and not the price of
    // the fight.
    backend->failures = 1;
    Fell(kEnemy);
    Run(0.3f);
    ASSERT_TRUE(IsOpen(PopUpState::Popup_Common));
    Tap(In(PopUpState::Popup_Common, "btYes"));
    Run(1.3f);
    // In order: the price that failed, the price of the fight that took place, the win that
    // failed, and the same win at the second attempt.
    EXPECT_EQ(backend->changes, (std::vector{-1, -1, 2, 2}));
    EXPECT_TRUE(IsShown("oBattle"));
}

TEST_F(ArenaTest, LooksForOpponentsOnceAndFightsNobodyElse)
{
    Enter(kAttack);
    // Nobody has a line-up to fight against now. Enter has already searched once, so the records
    // are cleared before the tap that counts.
    backend->defence.reset();
    backend->met.clear();
    backend->searches = 0;
    MeetNext();
    // The search must come to an end by itself when all turn out to be useless, and not go round
    // and round.
    EXPECT_LE(backend->met.size(), 4u);
    EXPECT_EQ(backend->searches, 1);
    EXPECT_FALSE(IsShown("oBattle"));
    // The player keeps the button for another try, but has nobody to fight.
    EXPECT_TRUE(IsShown("oNext"));

    backend->users.reset(); // no answer
    MeetNext();
    EXPECT_FALSE(IsShown("oBattle"));
    EXPECT_TRUE(IsShown("oNext"));
}

TEST_F(ArenaTest, MeetsWhomItHasFoughtLast)
{
    using Users = std::vector<std::string>;
    // Those who were never fought come first, then the others, beginning with the fight that is
    // longest ago. In the last case both were fought, a before b, so a comes first.
    const std::tuple<Users, Users, Users> kCases[] = {
        // fought, there now, met
        {{}, {"a", "b"}, {"a", "b"}},
        {{"a"}, {"a", "b"}, {"b", "a"}},
        {{"a", "c"}, {"a", "b"}, {"b", "a"}},
        {{"a", "b", "c"}, {"a", "b"}, {"a", "b"}}, // c has left the game
    };
    Enter(kAttack);
    for (const auto& [fought, there, met] : kCases) {
        backend->defence.reset(); // so that all are looked at
        backend->users = Users{};
        // With nobody to be found, this tap uses up what the arena still has from the case before,
        // so that the next one makes a new search.
        MeetNext();
        LocalSaving::GetEtc().RemoveAllArenaUsers();
        for (const std::string& user : fought)
            LocalSaving::GetEtc().AddArenaUser(user, {});
        backend->users = there;
        backend->met.clear();
        MeetNext();
        EXPECT_EQ(backend->met, met);
    }
}

TEST_F(ArenaTest, TheOptionsSayWhetherAFightIsGivenUp)
{
    Enter(kAttack);
    Place({kSwordsman});
    const auto wayOut = [] {
        PopUpManager::ShowPopUp(PopUpState::Popup_InGameOption);
        Run(0.3f);
        // The caption is copied while the pop-up is open; it is then closed and given time to go,
        // so that the second call opens it afresh.
        const std::string caption = In(PopUpState::Popup_InGameOption, "btExit").GetBelow<Label>()->text;
        PopUpManager::HidePopup(PopUpState::Popup_InGameOption);
        Run(0.3f);
        return caption;
    };
    EXPECT_EQ(wayOut(), Lan::Get("Str_ToLobby"));
    StartFight();
    // The same button has another caption during a battle, because leaving now means giving up the
    // fight.
    EXPECT_EQ(wayOut(), Lan::Get("Str_LeaveBattle"));
}

} // namespace
