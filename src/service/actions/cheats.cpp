// What developers may do to their saves. Only a game that starts a service for itself can switch this on.
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/save/game_result.h"
#include "service/actions/weekly_rank.h"
#include "service/guilds/guild.h"
#include "service/mail/posts.h"
#include "service/settings.h"

namespace {

// Registers a handler like any other action, but puts the developer check before it. The check
// runs at each call and not when these static objects are built, so the setting may be switched on
// later.
struct Cheat : Action
{
    // The names are the fields of the request's body that fill the handler's parameters after the
    // player, in the same order.
    template <class... Parameters, class... Names>
    Cheat(std::string_view name, void (*handle)(Player&, Parameters...), Names... names)
        : Action(name, [run = FromBody(handle, names...)](Player& player) {
              player.Require(Settings::isDeveloper, "NotDeveloper");
              run(player, player.call.request.body);
          })
    {
    }
};

void AchieveMission(Player& player, MissionType mission, int count)
{
    player.Count(mission, count);
}
const Cheat achieveMission{"cheatachievemission", &AchieveMission, "missionType", "count"};

void ClearGuideMission(Player& player)
{
    Quests::GuideMission& guide = player.save.QuestData.g_m;
    player.Require(Quests::Quest::HasQuestChart(guide.parserID));
    // Lifts the count of the current guide mission to its target. The mission is neither claimed
    // nor moved on here, so the usual way of claiming it can be tried out.
    guide.GetElement(guide.parserID).c = Quests::Quest::GetTargetValue(guide.parserID);
}
const Cheat clearGuideMission{"cheatclearguidemission", &ClearGuideMission};

void ClearMap(Player& player, int mapId)
{
    player.Require(MapHelper::FindData(mapId));
    // Only the map's own record learns of this victory. Unlike PayAndCount in battles.cpp, it
    // brings no pay, raises no battle count and reports no missions.
    GameResult result;
    result.mapID = mapId;
    result.clear = true;
    player.save.MapData.PlayMap(result);
}
const Cheat clearMap{"cheatclearmap", &ClearMap, "id"};

void ClearTimer(Player& player, TimerType timer)
{
    player.save.CostData.ResetTimer(timer);
}
const Cheat clearTimer{"cheatcleartimer", &ClearTimer, "timerType"};

// Grants these rewards, or sends those of the running week's ranking by mail.
void GrantRewards(Player& player, const std::vector<Reward>& rewards, bool isWeeklyRankMail)
{
    // With the mail flag set, the rewards in the request are ignored and the ranking's are used.
    // Either list is refused when empty, so no empty mail goes out.
    const std::vector<Reward> granted = isWeeklyRankMail ? GetRunningWeekRewards(player) : rewards;
    player.Require(!granted.empty());
    if (isWeeklyRankMail)
        Posts::SendGifts(player.call.database, player.call.userId, "Str_WeeklyRank", granted);
    else
        player.Grant(granted);
}
const Cheat grantRewards{"cheatgrantrewards", &GrantRewards, "rewards", "weeklyRankMail"};

void BringGuildGoods(Player& player, int exp, int runes)
{
    // Either may be zero, but a negative amount would take goods from the guild instead of
    // bringing them.
    player.Require(exp >= 0 && runes >= 0);
    Guilds::Bring(player.call, Guild::Of(player.call), {.exp = exp, .runes = runes});
    player.hasContributed = true;
}
const Cheat bringGuildGoods{"cheatguildgoods", &BringGuildGoods, "exp", "runes"};

void OpenContents(Player& player, int battles)
{
    // PayAndCount raises the same counter by one for each paid battle. A negative number adds
    // nothing, so the count never falls here.
    player.save.QuestData.p += std::max(battles, 0);
}
const Cheat openContents{"cheatopencontents", &OpenContents, "cnt"};

void FillPiggy(Player& player)
{
    CostData& goods = player.save.CostData;
    // Brings the state up to date first, so that the checks below don't judge a period that has
    // run out.
    goods.CheckPiggyTime(player.now);
    player.Require(!goods.IsPiggyEnd() && goods.GetPiggyKillMon() < goods.GetPiggyMaxMon());
    // Adds just the kills that are missing: with 480 of 500 done, it reports 20. The check above
    // makes sure that this is more than zero.
    goods.KillMon(goods.GetPiggyMaxMon() - goods.GetPiggyKillMon(), player.now);
}
const Cheat fillPiggy{"cheatpiggyfill", &FillPiggy};

void SkipPiggyTime(Player& player)
{
    player.save.CostData.CheckPiggyTime(player.now);
    std::string& end = player.save.CostData.piggy.l_p;
    // An empty text holds no time that could be moved.
    player.Require(!end.empty());
    // The end is kept as text, so it is parsed, moved 12 hours earlier and written back through
    // the reference into the save.
    end = MainUiHelper::DateTimeToString(MainUiHelper::StringToDateTime(end).AddHours(-12));
}
const Cheat skipPiggyTime{"cheatpiggyskip12h", &SkipPiggyTime};

} // namespace
