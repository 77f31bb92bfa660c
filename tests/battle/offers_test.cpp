// What the real tables offer: nothing that would change nothing.
#include "battle/buffs/buff_manager.h"
#include "battle/heroes/hero_field.h"
#include "battle/waves/wave_manager.h"
#include "rules/maps/map_helper.h"
#include "rules/stats/stat_type.h"

#include <map>
#include <set>

namespace {

// Draws offers many times and looks at what came up. The decks, modes and losses are arranged by
// the tests, while the rows of boosts come from the real tables.
class RealOffers : public HeroField
{
protected:
    // All boosts that may come for this fighter, or for everybody.
    static std::set<BuffType> Drawn(std::vector<UnitType> deck, UnitType whom = UnitType::None)
    {
        // Everything meant for somebody other than the one asked about goes into this list, which
        // is handed over as what must not be drawn. The first of the deck is read here, so the
        // deck may not be empty.
        std::vector<Buff_Select> others;
        for (const BuffManager::Data& row : BuffManager::GetAllData())
            for (const UnitType other : {UnitType::None, UnitType::Hero_101, deck[0]})
                if (other != whom)
                    others.emplace_back(row.type, other);
        std::set<BuffType> drawn;
        // The draws are random and a boost that never turns up counts as not offered. Far fewer
        // rounds could miss a rare one and make a test fail by chance.
        for (int i = 0; i < 400; ++i)
            for (const Buff_Select& offer : BuffManager::GetRandBuff(deck, 1, false, others))
                if (!BuffManager::IsUnitAdd(offer.buffType))
                    drawn.insert(offer.buffType);
        return drawn;
    }
    // Leaves the team with a single card and waits for its fighters to arrive. The access by at()
    // throws if nobody came, so no test goes on with a unit that does not exist.
    static Unit& Hold(UnitType type)
    {
        UnitManager::RemoveAllUnitCards(A);
        UnitManager::AddMyUnitCard(type);
        Run(kArrival);
        return dynamic_cast<Unit&>(*UnitManager::GetUnits(A, type).at(0));
    }
};

} // namespace

TEST_F(RealOffers, ChangeWhomTheyAreFor)
{
    Summon();
    for (const UnitType type : UnitHelper::GetAllUnitsBySort(UnitSort::Unit, true)) {
        SCOPED_TRACE(UnitHelper::GetUnitName(type));
        Unit& unit = Hold(type);
        const std::set<BuffType> drawn = Drawn({type}, type);
        // These two kinds get neither attack nor attack speed, as they have no use for them.
        const bool onlyWaits = type == UnitType::SUnit_Mystery || type == UnitType::SUnit_Rune;
        EXPECT_EQ(drawn.contains(BuffType::Unit_Atk), !onlyWaits);
        EXPECT_EQ(drawn.contains(BuffType::Unit_Hp), !unit.IsNotTargetAble()) << "who is never hurt";
        const bool cutsByTouch = UnitHelper::IsInLine(type, static_cast<UnitType>(210)) ||
                                 UnitHelper::IsInLine(type, static_cast<UnitType>(236));
        EXPECT_EQ(drawn.contains(BuffType::Unit_Aspd), !onlyWaits && !cutsByTouch);
        const float speed = unit.GetMoveSpeed();
        // Tries whether the unit can be made faster at all. One that keeps its old speed must not
        // be offered more, but the test does not ask that all the others are.
        unit.SetMoveSpeed(speed + 1);
        EXPECT_TRUE(unit.GetMoveSpeed() > speed || !drawn.contains(BuffType::Unit_MoveSpeed)) << "who stands still";
    }
}

TEST_F(RealOffers, FitTheModeTheDeckAndTheWeapon)
{
    constexpr auto kArcher = static_cast<UnitType>(203), kLegend = static_cast<UnitType>(601);
    struct Case
    {
        BuffType type;
        MapType mode;
        int weapon;
        UnitType owned; // beside an archer
        bool isOffered;
    };
    constexpr auto kFaster = BuffType::Uint_SummonFast, kLegends = BuffType::Legend_Unit_Per_Up,
                   kTarget = BuffType::Hero_ProjectTile_Up, kBoss = BuffType::Boss_Hp_Down_Per;
    // Every boost stands here with a case where it is offered and one where it is not. The two
    // differ in one thing: the mode, the second unit of the deck or the hero's weapon.
    constexpr Case kCases[] = {
        {kFaster, MapType::Normal, 111, kArcher, true},  {kFaster, MapType::Strategy, 111, kArcher, false},
        {kBoss, MapType::Normal, 111, kArcher, true},    {kBoss, MapType::Rank_Ghost, 111, kArcher, false},
        {kLegends, MapType::Normal, 111, kLegend, true}, {kLegends, MapType::Normal, 111, kArcher, false},
        {kTarget, MapType::Normal, 141, kArcher, true},  {kTarget, MapType::Normal, 123, kArcher, false},
        {kTarget, MapType::Normal, 124, kArcher, false},
    };
    // This value is shared by the whole program, so it is put back to 0 at the end and does not
    // reach into later tests.
    WaveManager::finalWave = 10;
    for (const auto& [type, mode, weapon, owned, isOffered] : kCases) {
        SCOPED_TRACE(static_cast<int>(type));
        GameManager::outData().mapId = MapHelper::GetMapID(mode);
        Summon(UnitType::Hero_101, weapon);
        Hold(kArcher);
        // The target boost belongs to the hero and is drawn for him. The others are for everybody
        // and are drawn for None.
        EXPECT_EQ(Drawn({kArcher, owned}, type == kTarget ? UnitType::Hero_101 : UnitType::None).contains(type),
                  isOffered)
            << EnumName(mode) << " " << weapon;
    }
    WaveManager::finalWave = 0;
}

TEST_F(RealOffers, WeakenNoBossThatNeverFalls)
{
    constexpr auto kArcher = static_cast<UnitType>(203);
    Summon();
    Hold(kArcher);
    EXPECT_TRUE(Drawn({kArcher}).contains(BuffType::Boss_Hp_Down_Per));
    // Nothing else changes between the two draws, so it is the boss on the field that takes the
    // offer away.
    Place(static_cast<int>(UnitType::Mon_R2_Boss), B, {5, 0});
    EXPECT_FALSE(Drawn({kArcher}).contains(BuffType::Boss_Hp_Down_Per));
}

// "Refill" is of use only to cards that have lost somebody.
TEST_F(RealOffers, RefillWhatIsBroken)
{
    Summon();
    constexpr auto kSwordsman = static_cast<UnitType>(201), kRogue = static_cast<UnitType>(202);
    for (int i = 0; i < 5; ++i)
        UnitManager::AddMyUnitCard(kSwordsman);
    // These five cards come first, at places 0 to 4, and lose everyone. Even so they must not
    // bring the offer on.
    for (BattleEntity* fighter : UnitManager::GetUnits(A, kSwordsman))
        fighter->Dead();
    for (int i = 0; i < 4; ++i)
        UnitManager::AddMyUnitCard(kRogue);
    EXPECT_FALSE(Drawn({kRogue}).contains(BuffType::Many_Unit_Revive));
    // Places 5 and 6 are the first two rogue cards. Each holds two rogues and loses one.
    for (int i = 0; i < 2; ++i)
        UnitManager::GetMembers(*UnitManager::GetMyCards().at(5 + i)).at(0)->Dead();
    EXPECT_TRUE(Drawn({kRogue}).contains(BuffType::Many_Unit_Revive));
    EventManager::Invoke_Event(UEventType::BuffChanged, Buff_Select(BuffType::Many_Unit_Revive, UnitType::None));
    // Four cards of two make 8, so both gaps have been filled.
    EXPECT_EQ(UnitManager::GetUnits(A, kRogue).size(), 8u);

    Give(A, StatType::Unit_Count_Add, {1}, static_cast<int>(kRogue));
    UnitManager::AddMyUnitCard(kRogue); // of three: one more than there is room for
    // The 8 rogues and the new card's three are 11, one above the limit. After this death the
    // field is still full, so a card with a gap is not enough for the offer.
    UnitManager::GetMembers(*UnitManager::GetMyCards().at(5)).at(0)->Dead();
    EXPECT_FALSE(Drawn({kRogue}).contains(BuffType::Many_Unit_Revive)) << "nobody could come";
}

TEST_F(RealOffers, CallBackTheFallenOnly)
{
    Summon();
    constexpr auto kRogue = static_cast<UnitType>(202);
    for (int i = 0; i < 7; ++i)
        UnitManager::AddMyUnitCard(kRogue);
    // The last card is over the limit and waits outside. That must not be taken for a loss, as
    // nobody has fallen yet.
    ASSERT_TRUE(UnitManager::GetMyCards().back()->exceed); // there is no room for so many
    EXPECT_FALSE(Drawn({kRogue}).contains(BuffType::All_Unit_Revive));
    for (int i = 0; i < 3; ++i)
        UnitManager::GetMembers(*UnitManager::GetMyCards().at(i)).at(0)->Dead();
    EXPECT_TRUE(Drawn({kRogue}).contains(BuffType::All_Unit_Revive));
}

TEST_F(RealOffers, CopyAndStunOnlyTheLiving)
{
    Summon();
    constexpr auto kRobot = static_cast<UnitType>(237), kRogue = static_cast<UnitType>(202);
    Unit& robot = Hold(kRobot);
    Unit& enemy = Dummy({5, 0});
    const auto isOffered = [](BuffType type) { return Drawn({kRogue}).contains(type); };
    EXPECT_TRUE(isOffered(BuffType::Copy_Alive_FieldUnit) && isOffered(BuffType::All_Stun));
    // Both are struck down without a step of the game in between, so the next check sees the enemy
    // while it is still falling.
    for (Unit* killed : {&robot, &enemy})
        killed->GetDamage({nullptr, killed->GetFullHp()});
    EXPECT_FALSE(isOffered(BuffType::All_Stun)) << "who still falls";
    Run(1);
    // The robot's object stays active after its death. The offer to copy must therefore depend on
    // who is alive, not on whose object is still there.
    ASSERT_TRUE(robot.IsActive()) << "its wreck stays";
    EXPECT_FALSE(isOffered(BuffType::Copy_Alive_FieldUnit));
}

TEST_F(RealOffers, BringNothingThatIsLostOnTheFallenHero)
{
    const std::vector deck{static_cast<UnitType>(201), static_cast<UnitType>(202), static_cast<UnitType>(203)};
    Hero& hero = Summon(UnitType::Hero_311);
    // Both values stay given for the rest of the test. Only the hero's death lies between the two
    // groups of checks, so it alone explains the difference.
    Give(A, StatType::Buff_Adrenaline_Aspd_Up, {1});
    Give(A, StatType::Hero_311_1, {5, 50});
    const auto isAnyMarked = [&] {
        return std::ranges::any_of(BuffManager::GetRandBuff(deck, 3, false, {}), &Buff_Select::hero_311);
    };
    EXPECT_TRUE(Drawn(deck).contains(BuffType::Hero_AspdUp));
    EXPECT_TRUE(isAnyMarked());
    hero.Dead();
    EXPECT_FALSE(Drawn(deck).contains(BuffType::Hero_AspdUp));
    EXPECT_FALSE(isAnyMarked());
}

TEST_F(RealOffers, ComeAsOftenAsTheChoiceTells)
{
    Hero& hero = Summon();
    // Stands in the field before the events are sent, so that the two boosts taken below can be
    // noticed.
    NewObject("offers").Add<BuffManager>();
    for (int i = 0; i < 2; ++i) // the first ones are all plain
        EventManager::Invoke_Event(UEventType::BuffAdded, Buff_Select(BuffType::Hero_Atk, UnitType::Hero_101));
    hero.SetLv(50);
    const std::vector<UnitType> deck = UnitHelper::GetAllUnitsBySort(UnitSort::Unit, false);
    for (const bool isOfBoss : {false, true}) {
        std::map<UnitGrade, float> cards;
        float all = 0;
        for (int i = 0; i < 3000; ++i)
            for (const Buff_Select& offer : BuffManager::GetRandBuff(deck, 1, isOfBoss))
                if (BuffManager::IsUnitAdd(offer.buffType)) {
                    // Boosts are passed over, so the shares are taken among the unit cards alone.
                    // With 1500 cards of which 300 are rare, the share would be 20 percent.
                    ++cards[UnitHelper::GetUnitInGrade(offer.unitType)];
                    ++all;
                }
        // A grade that was never drawn reads as 0 from the map and is compared like the others.
        // With 3000 cards and a chance of one half, the usual scatter is about 0.9 points, well
        // within the 3 allowed.
        for (const UnitGrade grade : {UnitGrade::Normal, UnitGrade::Rare, UnitGrade::Unique, UnitGrade::Legend})
            EXPECT_NEAR(100 * cards[grade] / all, BuffManager::GetUnitChance(deck, isOfBoss, grade), 3)
                << static_cast<int>(grade);
    }
}
