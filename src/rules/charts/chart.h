// The game's tables. A table's name is that of its text resource.
// Numbered families (wave tables) name only their first table: the others follow without a gap, so that a mode may add
// an offset: Chart::Infinity_1 + 4 is Infinity_5.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// ONE(name, value), FAMILY(prefix, first, count, value)
#define CHART_LIST(ONE, FAMILY)                                                                                        \
    ONE(None, 0)                                                                                                       \
    ONE(Chart_Kelmir, 1)                                                                                               \
    ONE(Chart_Unit, 2)                                                                                                 \
    ONE(Chart_Synergy, 3)                                                                                              \
    ONE(Chart_Buff, 4)                                                                                                 \
    ONE(Chart_ClientData, 5)                                                                                           \
    ONE(Chart_Lv, 8)                                                                                                   \
    ONE(Chart_Item, 9)                                                                                                 \
    ONE(Chart_Grade, 10)                                                                                               \
    ONE(Chart_BoxPer, 11)                                                                                              \
    ONE(Chart_Shop, 12)                                                                                                \
    ONE(Chart_Reward, 13)                                                                                              \
    ONE(Chart_Quest, 14)                                                                                               \
    ONE(Chart_DailyShop, 15)                                                                                           \
    ONE(Chart_ContentsReward, 16)                                                                                      \
    ONE(Chart_Pass, 17)                                                                                                \
    ONE(Chart_ItemExtraAbility, 18)                                                                                    \
    ONE(Chart_Stat, 19)                                                                                                \
    ONE(Chart_Skin, 20)                                                                                                \
    ONE(Chart_Rank, 21)                                                                                                \
    FAMILY(Tutorial_, 1, 3, 22)                                                                                        \
    ONE(Defense_1, 25)                                                                                                 \
    FAMILY(Normal_, 1, 20, 11001)                                                                                      \
    ONE(Kelmir_1, 13001)                                                                                               \
    ONE(Rank_Infinity, 12001)                                                                                          \
    ONE(Chart_MapManager, 20000)                                                                                       \
    ONE(Kelmir_3_1, 8001)                                                                                              \
    FAMILY(Kelmir_4_, 1, 20, 8002)                                                                                     \
    FAMILY(Kelmir_5_, 1, 20, 8022)                                                                                     \
    FAMILY(Kelmir_6_, 1, 20, 8042)                                                                                     \
    FAMILY(Kelmir_7_, 1, 20, 8062)                                                                                     \
    FAMILY(Kelmir_8_, 1, 20, 8082)                                                                                     \
    ONE(Kelmir_9_1, 8102)                                                                                              \
    FAMILY(Kelmir_9_, 2, 4, 8200)                                                                                      \
    FAMILY(Kelmir_12_, 1, 20, 8103)                                                                                    \
    ONE(Kelmir_25_1, 8123)                                                                                             \
    ONE(Kelmir_36_1, 8124)                                                                                             \
    FAMILY(Infinity_, 1, 20, 8125)                                                                                     \
    FAMILY(Tarkov_, 1, 20, 8501)                                                                                       \
    FAMILY(Jelly_, 1, 3, 8521)                                                                                         \
    ONE(Jelly_Boss, 8524)                                                                                              \
    FAMILY(Pigeon_, 1, 3, 8525)                                                                                        \
    ONE(Pigeon_Boss, 8528)                                                                                             \
    ONE(Multi_1, 8529)                                                                                                 \
    ONE(Chart_Language, 90000)                                                                                         \
    ONE(Chart_Bingo, 90001)                                                                                            \
    ONE(Chart_Board, 90002)                                                                                            \
    ONE(Chart_AbilityPage, 90003)                                                                                      \
    ONE(Chart_AbilityID, 90004)                                                                                        \
    ONE(Chart_AbilityLevel, 90005)                                                                                     \
    ONE(Chart_AbilityType, 90006)                                                                                      \
    ONE(Chart_Relics, 90008)                                                                                           \
    ONE(Chart_Rune, 90009)                                                                                             \
    ONE(Chart_GuildShop, 90010)                                                                                        \
    ONE(Chart_GuildStatue, 90011)                                                                                      \
    ONE(Chart_WeeklyRank, 90012)                                                                                       \
    ONE(Chart_WeeklyRankShop, 90013)                                                                                   \
    ONE(Chart_BoardCell, 90014)

// Values are written out in the list, not counted up, so an entry may move there without changing
// its number. A family declares only its first enumerator but takes `count` numbers in a row:
// Infinity_ holds 8125 to 8144, Kelmir_5_ 8022 to 8041. A new entry has to stay clear of those
// ranges, since the compiler accepts two enumerators with one value. The fixed underlying type int
// makes every int a valid Chart, also one without an enumerator, such as 8129 for Infinity_5.
enum class Chart : int
{
// An entry for one table becomes one enumerator with its own number, as in Chart_Unit = 2. The
// comma after the last one is allowed in an enumeration.
#define CHART_ONE(name, value) name = value,
// `prefix##first` pastes the two into one name: FAMILY(Kelmir_9_, 2, 4, 8200) becomes Kelmir_9_2 =
// 8200. `count` is dropped here, so 8201 to 8203 get no enumerator and are reached with operator+.
#define CHART_FAMILY(prefix, first, count, value) prefix##first = value,
    // The list takes the two macros as arguments, so another expansion can make something else of
    // the same entries and both stay in step. They are undefined right afterwards, which leaves
    // their names free for that.
    CHART_LIST(CHART_ONE, CHART_FAMILY)
#undef CHART_ONE
#undef CHART_FAMILY
};

// Steps through a family, with the offset counted from 0: table n of Infinity_ is Infinity_1 + (n
// - 1). Nothing checks that the result is still in the family. Jelly_1 + 3 is 8524, which is
// Jelly_Boss, and Kelmir_9_1 + 1 is 8103, which is Kelmir_12_1 and not Kelmir_9_2, as the family
// Kelmir_9_ begins at 8200. The caller must keep the offset below the family's count.
constexpr Chart operator+(Chart first, int offset)
{
    // A scoped enumeration has no arithmetic of its own, hence the way through int and back.
    return static_cast<Chart>(static_cast<int>(first) + offset);
}

// The name serves as the resource's name and as the key under which ChartManager looks for a
// published table, so both have to be spelled alike. Results of operator+ may be passed too; one
// that left the listed numbers, such as 8530, names no table.
std::string ChartName(Chart chart); // empty when there is no such table
// The way back from a name, for texts that come from data: the checks use it for the file names in
// the charts directory and for cells that name a table. An unlisted name gives no value, so the
// result has to be tested before use.
std::optional<Chart> FindChart(std::string_view name);
// ChartManager::Fingerprint joins the tables in this order, so moving an entry within the list
// changes the fingerprint even when no table changed. A caller that wants real tables has to pass
// over None, as CheckForms does.
const std::vector<Chart>& AllCharts(); // in the order of the list, None included
