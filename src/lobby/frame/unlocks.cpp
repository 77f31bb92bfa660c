/*
 * Decides what is open by comparing QuestData's p with the number a page or feature has in a
 * table, or by asking MapData whether a stage of the normal map is cleared. GetNeedPlay returns
 * the difference, on which both IsOpen and IsOpenNow rest.
 */
#include "lobby/frame/unlocks.h"

#include "core/config/remote_config.h"
#include "engine/lists.h"
#include "rules/maps/map_locks.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/server_data.h"

#include <map>

namespace {

// Shop has 3 here: with p at 2 one more is needed and it is locked, with p at 3 the need is 0 and
// it opens.
const std::map<PageType, int> pageInGamePlay{{PageType::Unit, 1}, {PageType::Inventory, 2}, {PageType::Growth, 2},
                                             {PageType::Shop, 3}, {PageType::Kelmir, 4},    {PageType::Guild, 15}};

const std::map<TutoType, int> tutoInGamePlay{
    {TutoType::Lobby_Unit, 1},     {TutoType::Item_1, 2},         {TutoType::Lobby_Attendance, 3},
    {TutoType::Shop_Box_Item, 3},  {TutoType::First_Purchase, 4}, {TutoType::Lobby_Kelmir, 4},
    {TutoType::PiggyBank, 4},      {TutoType::Lobby_Quest, 5},    {TutoType::InApp_Review, 5},
    {TutoType::InviteFriend, 6},   {TutoType::Event_1, 8},        {TutoType::KelmirPack, 8},
    {TutoType::Shop_DailyShop, 9}, {TutoType::SeasonPass, 10},    {TutoType::EventShop_2, 11},
    {TutoType::NewHero, 12},       {TutoType::EventPass, 15}};

const std::map<TutoType, int> tutoStageClear{{TutoType::RandSkin, 3}, {TutoType::AutpPack, 5}};

// A key without an entry gives 0, so a page such as Game, which is not in its table, needs nothing
// and is open from the start.
template <class T>
int Find(const std::map<T, int>& table, T key)
{
    const auto* found = FindValue(table, key);
    return found ? *found : 0;
}

} // namespace

int Unlocks::GetNeedPlay(PageType page)
{
    return Find(pageInGamePlay, page) - QuestData::info().p;
}

int Unlocks::GetNeedPlay(TutoType feature)
{
    return Find(tutoInGamePlay, feature) - QuestData::info().p;
}

bool Unlocks::IsOpenNow(TutoType feature)
{
    // True only while p equals the number exactly: Event_1 at 8, no longer at 9. The test for an
    // entry keeps unlisted features, whose number counts as 0, from seeming newly opened when p is
    // 0.
    return tutoInGamePlay.contains(feature) && GetNeedPlay(feature) == 0;
}

bool Unlocks::IsStageClear(TutoType feature)
{
    return MapData::info().IsStageClear(MapType::Normal, Find(tutoStageClear, feature));
}

bool Unlocks::IsStageClear(MapType mode)
{
    return MapData::info().IsStageClear(MapType::Normal, MapLocks::GetOpeningStage(mode));
}

bool Unlocks::IsApologyOpen(DateTime now)
{
    constexpr int kBattles = 10;
    return QuestData::info().p >= kBattles && !QuestHelper::IsApologyEnd(now) && RemoteConfig::b_eventApology();
}
