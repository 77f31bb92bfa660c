// The player himself: his logins, name and country, and the acts that only his device can see.
#include "engine/lists.h"
#include "rules/main_ui_helper.h"
#include "service/account/accounts.h"
#include "service/actions/action.h"
#include "service/guilds/guilds.h"

namespace {

// ---- Missions that the client reports

// Logins count once a day, whichever call reports the day's first. They also show who has an account, as the game tells
// only of a guest who links one, and its word may be lost.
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

void LoginMission(Player& player, const NoBody&)
{
    CountLogin(player);
}
const Action loginMission{"loginmission", &LoginMission};

struct Missions
{
    struct Mission
    {
        MissionType type{};
        int count = 0;
        RECORD(type, count);
    };
    std::vector<Mission> missions;
    RECORD(missions);
};

void AchieveClientMission(Player& player, const Missions& body)
{
    constexpr MissionType kSeenByClient[] = {Act::LockItem, Act::EquipItem, Act::LogIn, Act::ShareInvitation,
                                             Act::LinkAccount};
    player.Require(body.missions.size() <= std::size(kSeenByClient));
    for (const auto& [type, count] : body.missions) {
        player.Require(Contains(kSeenByClient, type) && count == 1);
        if (type == Act::LogIn) {
            CountLogin(player);
            continue;
        }
        player.Require(type != Act::LinkAccount || !Accounts::IsGuest(player.call.database, player.call.userId));
        player.Count(type);
    }
}
const Action achieve{"achieveclientmission", &AchieveClientMission};

// ---- Name and country

struct Country
{
    int lan = 0;
    RECORD(lan);
};

void ChangeCountry(Player& player, const Country& body)
{
    constexpr int kLast = 55, kNotUsed = 43;
    player.Require(body.lan >= 0 && body.lan <= kLast && body.lan != kNotUsed);
    player.save.SetLan(static_cast<SystemLanguage>(body.lan));
}
const Action changeCountry{"changecountry", &ChangeCountry};

struct Name
{
    std::string nickname;
    RECORD(nickname);
};

void ChangeNickname(Player& player, const Name& body)
{
    CostData& goods = player.save.CostData;
    const CostData::Timer* next = goods.GetTimer(TimerType::NickChange);
    player.Require(!next || MainUiHelper::StringToDateTime(next->l) <= player.now);
    if (goods.GetEtc(EtcType::NickChange) > 0)
        player.Charge(RewardType::Dia, Accounts::kRenamePrice);
    Accounts::TakeNickname(player.call, body.nickname);
    goods.DoEtc(EtcType::NickChange, 1);
    goods.DoTimer(TimerType::NickChange, player.now.AddDays(Accounts::kRenameDays), 0);
}
const Action changeNickname{"changenicknamegame", &ChangeNickname};
const OVAction changeNicknameByOV{"/user/changenickname", &ChangeNickname};

// ---- Timers that the client sets

struct OneTimer
{
    TimerType timerType{};
    RECORD(timerType);
};

void DoTimer(Player& player, const OneTimer& body)
{
    if (body.timerType == TimerType::GuildDailyCheck)
        return Guilds::CheckIn(player);
    player.Require(body.timerType == TimerType::GuildLeaveCooldown);
    player.save.CostData.ResetTimer(body.timerType);
    player.save.CostData.DoTimer(body.timerType, player.now, 1);
}
const Action doTimer{"dotimer", &DoTimer};

} // namespace
