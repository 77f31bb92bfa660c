// Heroes, units, maps, Kelmir parts, mail and the guild's collection.
#include "rules/guild/guild_statue_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/save/game_result.h"
#include "rules/stats/stat_type.h"
#include "save_charts.h"

class Goods : public SaveCharts
{
};

TEST_F(Goods, AccountLevels)
{
    struct Case
    {
        int64_t exp;
        int lv;
        int64_t need, into;
    };
    HeroData heroes;
    // Level 1 takes 100 and level 2 another 200, so 299 is 199 into level 2. Past the last level
    // the answer is 1 of 1, a full bar, however much experience is left over.
    for (const Case& c : {Case{0, 1, 100, 0}, Case{100, 2, 200, 0}, Case{299, 2, 200, 199}, Case{5000, 3, 1, 1}}) {
        heroes.exp = c.exp;
        const HeroData::AccountLv lv = heroes.GetAccountLvTuple();
        EXPECT_EQ(lv.lv, c.lv);
        EXPECT_EQ(lv.need, c.need);
        EXPECT_EQ(lv.exp, c.into);
    }
    // A negative amount is ignored, not subtracted.
    heroes.AddExp(-5);
    EXPECT_EQ(heroes.exp, 5000);

    for (int id = 0; id < 150; ++id)
        heroes.LearnAbility(id, 1);
    // Level 3 gives 3 points, and the 150 abilities cost 200 together, so some cost more than one.
    // LearnAbility doesn't stop at zero: the count goes down to -197.
    EXPECT_EQ(heroes.GetAbilityLeftCount(), 3 - 200);
    heroes.ResetAbility();
    EXPECT_EQ(heroes.GetAbilityLeftCount(), 3);
    EXPECT_EQ(heroes.r_c, 1);
}

TEST_F(Goods, HeroUnion)
{
    HeroData heroes;
    UserEquipped::Preset preset;
    // Pushes straight into the list, past AddHero, so that a hero can start at any level.
    const auto own = [&](int t, int lv) { heroes.l_h.push_back({UnitType{t}, lv, 0, 0}); };
    own(101, 20);
    own(102, 3);
    // Slot 0 opens with the third hero, so two owned leave one missing.
    EXPECT_EQ(heroes.GetNeedUnionCount(0), 1);
    EXPECT_EQ(heroes.GetUnionGlobalDmgPer(), 0);
    EXPECT_FALSE(heroes.IsUnionEquipableAvailable(preset));
    own(103, 4);
    EXPECT_EQ(heroes.GetUnionGlobalDmgPer(), 50);
    EXPECT_TRUE(heroes.IsUnionEquipableAvailable(preset));
    preset.l_u = {UnitType{101}};
    EXPECT_FALSE(heroes.IsUnionEquipableAvailable(preset)); // the only open slot is taken
    for (int t = 104; t < 108; ++t)
        own(t, 8);
    // Seven heroes are owned by now and slot 2 wants an eighth. The slot before it is open, which
    // is why the preset with one hero has room again.
    EXPECT_EQ(heroes.GetNeedUnionCount(2), 1);
    EXPECT_EQ(heroes.GetNeedUnionCount(6), 0);
    EXPECT_TRUE(heroes.IsUnionEquipableAvailable(preset));
}

TEST_F(Goods, FirstCopyIsTheUnit)
{
    UnitData units;
    units.AddUnit(UnitType{208}, 3);
    // The first copy becomes the unit itself and only the rest are counted: 3 added leave 2, and 3
    // more make 5. Heroes follow the same rule.
    EXPECT_EQ(units.GetUnit(UnitType{208})->l, 1);
    EXPECT_EQ(units.GetUnit(UnitType{208})->c, 2);
    units.AddUnit(UnitType{208}, 3);
    EXPECT_EQ(units.GetUnit(UnitType{208})->c, 5);
    HeroData heroes;
    heroes.AddHero(UnitType::Hero_102, 1);
    heroes.AddHero(UnitType::Hero_102, 3);
    EXPECT_EQ(heroes.GetHero(UnitType::Hero_102)->c, 3);
}

TEST_F(Goods, ClaimedMailsAreRemembered)
{
    PostData post;
    // That is 201 ids for a list that keeps the latest 200, so "0" falls out.
    for (int id = 0; id <= 200; ++id)
        post.MarkOrvaneMailClaimed(std::to_string(id));
    // Neither a repeated id nor an empty one may take a place, or "1" would be pushed out as well.
    post.MarkOrvaneMailClaimed("200");
    post.MarkOrvaneMailClaimed("");
    EXPECT_EQ(post.claimedOrvaneMailIds.size(), 200u);
    EXPECT_FALSE(post.HasClaimedOrvaneMail("0"));
    EXPECT_TRUE(post.HasClaimedOrvaneMail("1"));
    // The two kinds of mail keep separate lists, so an id claimed in one says nothing about the
    // other.
    EXPECT_FALSE(post.HasClaimedBackndDirectPost("1"));
    post.AddPrivatePost({PostType::InApp, ShopID::NoAds, 3, "x", false});
    EXPECT_TRUE(post.IsExist(ShopID::NoAds, 3));
    EXPECT_FALSE(post.IsExist(ShopID::NoAds, 2));
}

TEST_F(Goods, BattlesAreRecorded)
{
    MapData maps;
    GameResult battle;
    battle.mapID = 11;
    battle.wave = 7;
    battle.room = 3;
    battle.record = 120;
    battle.time = 60;
    maps.PlayMap(battle);
    // Sixty seconds don't move m, sixty-one do. The short battle still counts for the records,
    // though: the room 3 and the record 120 below come from it.
    EXPECT_EQ(maps.m, 0); // too short to count
    battle.time = 61;
    battle.record = 100;
    battle.room = 1;
    maps.PlayMap(battle);
    EXPECT_EQ(maps.m, -1);
    const MapData::Map& map = *maps.GetMap(11, 0);
    // l went up with both battles, while rc and r keep the best of them: the second had only room
    // 1 and record 100.
    EXPECT_EQ(map.l, 2);
    EXPECT_EQ(map.rc, 3);
    EXPECT_EQ(map.r, 120);
    EXPECT_EQ(map.r_p, 120);
    EXPECT_FALSE(maps.IsStageClear(MapType::Normal, 1));

    battle.clear = true;
    maps.PlayMap(battle);
    maps.PlayMap(battle); // won before: no further step
    // The first win takes m from -1 back to 0.
    EXPECT_EQ(maps.m, 0);
    EXPECT_TRUE(maps.IsStageClear(MapType::Normal, 1));
    EXPECT_TRUE(maps.GetMap(11)->ReceiveReward(4));
    EXPECT_FALSE(maps.GetMap(11)->ReceiveReward(4));
    EXPECT_FALSE(maps.GetMap(11)->IsRewardReceiveable(5));

    battle.clear = false;
    battle.mapID = 12;
    for (int i = 0; i < 20; ++i)
        maps.PlayMap(battle);
    // Twenty losses from 0 would make -20, but m stops at -12.
    EXPECT_EQ(maps.m, -12);
    battle.mapID = 1; // not a normal stage
    maps.PlayMap(battle);
    // The battles on maps 11 and 12 have not raised p_s.
    EXPECT_EQ(maps.p_s, 1);
}

TEST_F(Goods, ArenaLineUpsTakeTheSlotAskedFor)
{
    MapData maps;
    maps.SetArenaData({9, {{UnitType{201}, 1, 0, 0}}}, ArenaType::Defense, 3);
    // The same slot again replaces the line-up whole, even by one without units. The slot comes
    // from the last argument, so neither 9 nor 8 ends up as idx.
    maps.SetArenaData({8, {}}, ArenaType::Defense, 3);
    maps.SetArenaData({}, ArenaType::Attack, 1);
    ASSERT_EQ(maps.arena.l_def.size(), 1u);
    EXPECT_EQ(maps.arena.l_def[0].idx, 3);
    EXPECT_TRUE(maps.arena.l_def[0].l_units.empty());
    EXPECT_EQ(maps.arena.l_atk.size(), 1u);
}

TEST_F(Goods, KelmirPartsGrowByPoints)
{
    struct Case
    {
        KelmirGrade grade;
        int level;
        int points;
    };
    KelmirData data;
    // Points depend on grade and level. A level of -1 must not take away the one a Rare part has.
    for (const Case& c : {Case{KelmirGrade::Normal, 0, 0}, Case{KelmirGrade::Normal, 5, 3},
                          Case{KelmirGrade::Legendary, 10, 10}, Case{KelmirGrade::Rare, -1, 1}}) {
        KelmirData::Kelmir& part = data.AddKelmir(KelmirType{1}, c.grade, 30);
        part.l = c.level;
        // Rolls are random, so several are tried; only the sum and the number of abilities are
        // fixed.
        for (int roll = 0; roll < 3; ++roll) {
            part.Reroll();
            int points = 0;
            for (const auto& ability : part.l_e)
                points += ability.l + 1;
            EXPECT_EQ(points, c.points);
            EXPECT_LE(part.l_e.size(), 3u);
        }
        EXPECT_EQ(part.a_l, 30);
        EXPECT_EQ(part.m, StatType::Hero_Atk);
        EXPECT_TRUE(part.r >= 1 && part.r <= 4);
    }
    // Ids count from 0 and the newest part stands first, so this is the fourth, the Rare one.
    EXPECT_EQ(data.l_h3[0].id, 3);
    data.l_h3[0].l_e = {{StatType::Hero_Atk, 8}}; // more than it may have: stays
    data.l_h3[0].LvUp();
    EXPECT_EQ(data.l_h3[0].l_e.size(), 1u);
    // Level 8 is the ninth step: 9 times 20 is 180.
    EXPECT_EQ(data.l_h3[0].l_e[0].GetValue(), 180);

    KelmirData::Kelmir part;
    part.t = KelmirType{1};
    part.g = KelmirGrade::Legendary;
    part.m = StatType::Hero_Atk;
    part.a_l = 10;
    EXPECT_FLOAT_EQ(part.GetMainStatValue(), 19.8f);
    part = {};
    part.t = KelmirType::Kelmir_1;
    part.m = StatType::Legend_God_Unit_Atk_Per_Up;
    EXPECT_EQ(part.GetMainStatValue(), 3);
    part.t = KelmirType{301}; // a pipe
    EXPECT_EQ(part.GetMainStatValue(), 0);
}

TEST_F(Goods, GuildCollection)
{
    // Has to be set before the helper first asks for the table. Row 1002 leaves its stat and name
    // empty, and no row is of the third sort.
    texts["Chart_GuildStatue"] = "Id,Type,Grade,Stat,Added,Name,Resource\n"
                                 "1001,0,1,701|5,2.5,N,St_1\n1002,0,3,,1,,St_2\n2001,1,1,601|1,1,N,Pr_1\n";
    EXPECT_EQ(GuildStatueHelper::GetNeedPiece(0, 1), 1);
    EXPECT_EQ(GuildStatueHelper::GetNeedPiece(9, 5), 20);
    EXPECT_EQ(GuildStatueHelper::GetNeedPiece(1, 0), 3);
    // Outside the steps that have a price the answer is 99, at both ends.
    EXPECT_EQ(GuildStatueHelper::GetNeedPiece(10, 1), 99);
    EXPECT_EQ(GuildStatueHelper::GetNeedPiece(-1, 2), 99);
    EXPECT_EQ(GuildStatueHelper::GetSortByParserID(3001), GuildCollectionSort::Azit);
    // The thousands of an id tell its sort; one that fits none counts as a statue.
    EXPECT_EQ(GuildStatueHelper::GetSortByParserID(999), GuildCollectionSort::Statue);
    EXPECT_EQ(GuildStatueHelper::GetParserIDs(GuildCollectionSort::Statue, 3), std::vector{1002});
    // 5 at level 1 and 2.5 for each further level: 5 + 2 * 2.5 = 10.
    EXPECT_EQ(GuildStatueHelper::GetBuffValue(1001, 3), 10);
    EXPECT_EQ(GuildStatueHelper::GetBuffValue(1002, 3), 0);
    EXPECT_EQ(GuildStatueHelper::GetBuffDescription(1002, 3), "");
    EXPECT_EQ(GuildStatueHelper::GetName(1002), "");

    GuildStatueData data;
    const auto shown = [&data](GuildCollectionSort sort) {
        return GuildStatueHelper::GetEquippedOrDefaultSpriteName(&data, sort);
    };
    data.es = 1002;
    // What isn't owned can't be shown, so the first row of the sort stands in. Without any row the
    // name is empty, and without data the default is still found.
    EXPECT_EQ(shown(GuildCollectionSort::Statue), "St_1"); // not owned
    data.s = {{1002, 1, 0}};
    EXPECT_EQ(shown(GuildCollectionSort::Statue), "St_2");
    EXPECT_EQ(shown(GuildCollectionSort::Azit), "");
    EXPECT_EQ(GuildStatueHelper::GetEquippedOrDefaultSpriteName(nullptr, GuildCollectionSort::Profile), "Pr_1");
}
