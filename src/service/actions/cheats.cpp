// What developers may do to their saves. Only a game that starts a service for itself can switch this on.
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/save/game_result.h"
#include "service/actions/weekly_rank.h"
#include "service/guilds/guild.h"
#include "service/mail/posts.h"
#include "service/settings.h"

namespace {

struct Cheat
{
    MissionType missionType{};
    TimerType timerType{};
    int id = 0, cnt = 0, count = 0, exp = 0, runes = 0;
    std::vector<Reward> rewards;
    bool weeklyRankMail = false; // those of the running week's ranking, by mail
    RECORD(missionType, timerType, id, cnt, count, exp, runes, rewards, weeklyRankMail);
};

template <void (*run)(Player&, const Cheat&)>
void ForDevelopers(Player& player, const Cheat& body)
{
    player.Require(Settings::isDeveloper, "NotDeveloper");
    run(player, body);
}

void AchieveMission(Player& player, const Cheat& body)
{
    player.Count(body.missionType, body.count);
}
const Action achieveMission{"cheatachievemission", &ForDevelopers<AchieveMission>};

void ClearGuideMission(Player& player, const Cheat&)
{
    Quests::GuideMission& guide = player.save.QuestData.g_m;
    player.Require(Quests::Quest::HasQuestChart(guide.parserID));
    guide.GetElement(guide.parserID).c = Quests::Quest::GetTargetValue(guide.parserID);
}
const Action clearGuideMission{"cheatclearguidemission", &ForDevelopers<ClearGuideMission>};

void ClearMap(Player& player, const Cheat& body)
{
    player.Require(MapHelper::FindData(body.id));
    GameResult result;
    result.mapID = body.id;
    result.clear = true;
    player.save.MapData.PlayMap(result);
}
const Action clearMap{"cheatclearmap", &ForDevelopers<ClearMap>};

void ClearTimer(Player& player, const Cheat& body)
{
    player.save.CostData.ResetTimer(body.timerType);
}
const Action clearTimer{"cheatcleartimer", &ForDevelopers<ClearTimer>};

void GrantRewards(Player& player, const Cheat& body)
{
    if (body.weeklyRankMail) {
        const std::vector<Reward> rewards = GetRunningWeekRewards(player);
        player.Require(!rewards.empty());
        Posts::SendGifts(player.call.database, player.call.userId, "Str_WeeklyRank", rewards);
        return;
    }
    player.Require(!body.rewards.empty());
    player.Grant(body.rewards);
}
const Action grantRewards{"cheatgrantrewards", &ForDevelopers<GrantRewards>};

void BringGuildGoods(Player& player, const Cheat& body)
{
    player.Require(body.exp >= 0 && body.runes >= 0);
    Guilds::Bring(player.call, Guild::Of(player.call), {.exp = body.exp, .runes = body.runes});
    player.hasContributed = true;
}
const Action bringGuildGoods{"cheatguildgoods", &ForDevelopers<BringGuildGoods>};

void OpenContents(Player& player, const Cheat& body)
{
    player.save.QuestData.p += std::max(body.cnt, 0);
}
const Action openContents{"cheatopencontents", &ForDevelopers<OpenContents>};

void FillPiggy(Player& player, const Cheat&)
{
    CostData& goods = player.save.CostData;
    player.Require(!goods.IsPiggyEnd() && goods.GetPiggyKillMon() < goods.GetPiggyMaxMon());
    goods.KillMon(goods.GetPiggyMaxMon() - goods.GetPiggyKillMon(), player.now);
}
const Action fillPiggy{"cheatpiggyfill", &ForDevelopers<FillPiggy>};

void SkipPiggyTime(Player& player, const Cheat&)
{
    std::string& end = player.save.CostData.piggy.l_p;
    player.Require(!end.empty());
    end = MainUiHelper::DateTimeToString(MainUiHelper::StringToDateTime(end).AddHours(-12));
}
const Action skipPiggyTime{"cheatpiggyskip12h", &ForDevelopers<SkipPiggyTime>};

} // namespace
