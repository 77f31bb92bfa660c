/*
 * Builds a small map from a template and checks that its script sends units in phases and raises
 * their haste in step with the wave clock. The test lets time run, counts units by type, then
 * holds the clock and expects both to stand still.
 */
#include "battle/battlefield.h"
#include "battle/tables.h"
#include "battle/waves/wave_manager.h"
#include "engine/templates/template.h"
#include "rules/stats/stat_type.h"

namespace {

class Marketing : public Battlefield
{
protected:
    static size_t Count(int type) { return UnitManager::GetUnits(A, static_cast<UnitType>(type)).size(); }
    // The script pushes this value below zero, so a lower number means more haste.
    static float Haste() { return StatManager::GetStatValue(StatType::Monster_MoveSpeed_Down, A); }

    Tables tables;
};

} // namespace

TEST_F(Marketing, PlaysItsScriptWhileTheWaveClockRuns)
{
    Tables::Change(Chart::Chart_MapManager, 11, {{"Prefab", "TestScript"}, {"StartBuff", "0"}});
    // Two units come per spawn entry: at 2 and 4 seconds in the first phase, which ends at 5, then
    // at 6, 7 and 8. Three rounds in a phase of one second show that the last phase goes on.
    Templates::Define("TestScript", R"(<Object>
        <Map_Marketing summonCnt="2">
          <phases duration="5" interval="2"> <spawns unitId="201" spawnPoint="place"/> </phases>
          <phases duration="1" interval="1"> <spawns unitId="202"/> <spawns unitId="203"/> </phases>
        </Map_Marketing>
        <Object name="place" position="3,4"/>
        <Object name="surface"> <NavSurface areas="-30,-30,60,60"/> </Object>
        <Object name="LD" position="-9,-9"/> <Object name="LU" position="-9,9"/>
        <Object name="RU" position="9,9"/> <Object name="RD" position="9,-9"/> <Object name="TrHero"/>
    </Object>)");
    NewObject("map").Add<MapManager>();
    Run(2.1f);
    ASSERT_EQ(Count(201), 2u);
    EXPECT_LT(Distance(UnitManager::GetUnits(A, UnitType::Unit_01)[0]->GetPos(), {3, 4}), 0.3f);
    Run(3.5f);
    EXPECT_EQ(Count(201), 4u);
    EXPECT_EQ(Count(202), 0u) << "the new phase begins with a full interval";
    Run(3);
    EXPECT_EQ(Count(202), 6u);
    EXPECT_EQ(Count(203), 6u);
    // Starts at -100 and falls by 24 a second. The tolerance is one second's worth.
    EXPECT_NEAR(Haste(), -100 - 24 * 8.5f, 24);

    const float before = Haste();
    WaveManager::Hold();
    Run(3);
    WaveManager::Hold(false);
    EXPECT_EQ(Count(202), 6u);
    // Exactly equal, since a held clock may not add even a fraction.
    EXPECT_EQ(Haste(), before);
}
