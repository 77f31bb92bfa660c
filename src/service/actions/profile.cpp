// The player himself: his logins, name and country, and the acts that only his device can see.
#include "engine/lists.h"
#include "rules/main_ui_helper.h"
#include "service/account/accounts.h"
#include "service/actions/action.h"
#include "service/guilds/guilds.h"

namespace {

// ---- Missions that the client reports

// Logins count once a day, whichever call reports the day's first. The mission for linking an account is counted here,
// too: the game reports it only at the moment of linking, and that report may be lost.
void CountLogin(Player& player)
{
    if (player.save.QuestData.GetMissionCount(Act::LinkAccount) == 0 &&
        !Accounts::IsGuest(player.call.database, player.call.userId))
        player.Count(Act::LinkAccount);
    if (player.save.CostData.GetTimerCount(TimerType::LoginMission, player.now) > 0)
        return;
    player.save.CostData.DoTimer(TimerType::LoginMission, player.now, 1);
    player.Count(Act::LogIn);
}
const Action loginMission{"loginmission", &CountLogin};

struct Mission
{
    MissionType type{};
    int count = 0;
    RECORD(type, count);
};

void AchieveClientMission(Player& player, const std::vector<Mission>& missions)
{
    constexpr MissionType kSeenByClient[] = {Act::LockItem, Act::EquipItem, Act::LogIn, Act::ShareInvitation,
                                             Act::LinkAccount};
    player.Require(missions.size() <= std::size(kSeenByClient));
    for (const auto& [type, count] : missions) {
        player.Require(Contains(kSeenByClient, type) && count == 1);
        if (type == Act::LogIn) {
            CountLogin(player);
            continue;
        }
        player.Require(type != Act::LinkAccount || !Accounts::IsGuest(player.call.database, player.call.userId));
        player.Count(type);
    }
}
const Action achieve{"achieveclientmission", &AchieveClientMission, "missions"};

// ---- Name and country

void ChangeCountry(Player& player, int language)
{
    constexpr int kLast = 55, kNotUsed = 43;
    player.Require(language >= 0 && language <= kLast && language != kNotUsed);
    player.save.SetLan(static_cast<SystemLanguage>(language));
}
const Action changeCountry{"changecountry", &ChangeCountry, "lan"};

void ChangeNickname(Player& player, const std::string& nickname)
{
    CostData& goods = player.save.CostData;
    const CostData::Timer* next = goods.GetTimer(TimerType::NickChange);
    player.Require(!next || MainUiHelper::StringToDateTime(next->l) <= player.now);
    if (goods.GetEtc(EtcType::NickChange) > 0)
        player.Charge(RewardType::Dia, Accounts::kRenamePrice);
    Accounts::TakeNickname(player.call, nickname);
    goods.DoEtc(EtcType::NickChange, 1);
    goods.DoTimer(TimerType::NickChange, player.now.AddDays(Accounts::kRenameDays), 0);
}
const Action changeNickname{"changenicknamegame", &ChangeNickname, "nickname"};
const OVAction changeNicknameByOV{"/user/changenickname", &ChangeNickname, "nickname"};

// ---- Timers that the client sets

void DoTimer(Player& player, TimerType timer)
{
    if (timer == TimerType::GuildDailyCheck)
        return Guilds::CheckIn(player);
    player.Require(timer == TimerType::GuildLeaveCooldown);
    player.save.CostData.ResetTimer(timer);
    player.save.CostData.DoTimer(timer, player.now, 1);
}
const Action doTimer{"dotimer", &DoTimer, "timerType"};

} // namespace
