// What the backend tells about a guild, and the rules that follow from it: its level from all contributions, and quest
// points that count for a week, until Sunday midnight.
#pragma once

#include "engine/json/record.h"
#include "rules/guild/guild_statue_data.h"
#include "rules/shared/guilds.h"
#include "rules/text/date_time.h"
#include "rules/text/system_language.h"

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

// A gift to all members.
struct GuildBoxMeta
{
    int idx = 0;
    std::string sender, senderUid;
    std::string time; // its id
    RECORD(idx, sender, senderUid, time);
};

struct GuildMemberInfo
{
    std::string nickname;
    std::string inDate;      // of the membership, and its id
    std::string gamerIndate; // the player's id
    std::string position;
    std::string lastLogin;
    int totalGoods1Amount = 0, totalGoods2Amount = 0, totalGoods3Amount = 0;

    static std::optional<GuildMemberInfo> Parse(const JsonValue& json);
    std::string GetLastLoginText() const; // "3 hours ago"; empty when it isn't known
};

struct GuildInfo
{
    std::string guildName;
    std::string inDate; // when it was founded, to the fraction of a second: the guild's id
    int memberCount = 0;
    std::string masterNickname, masterInDate;
    std::string countryCode;
    int goodsCount = 0;
    int totalContribution = 0; // all that members ever brought: its experience
    int totalGoods3 = 0;       // runes, for the collection
    std::vector<std::string> viceMasterList;
    bool immediateRegistration = false; // new members need no approval
    int level = 1;
    int iconIndex = 1;
    int maxMemberCount = 10;
    int guildQuestPoint = 0; // of this week
    std::string guildQuestDate;
    std::map<std::string, GuildMemberActivity> memberActivities; // by nickname
    std::optional<GuildStatueData> statueData;
    std::vector<GuildBoxMeta> guildBoxList;

    // Only of the player's own guild.
    std::map<std::string, std::string> memberLastLogins; // by nickname
    std::set<std::string> memberNicknames;
    std::string myMemberInDate; // when he joined
    int applicantCount = 0;     // players who wait for the master's answer

    // None when the answer lacks what makes a guild.
    static std::optional<GuildInfo> Parse(const JsonValue& json, DateTime now);

    static int GetLevelFromContribution(int64_t totalContribution);
    int GetCurrentExp() const; // beyond the present level
};

// A whole number as the backend sends it, within 32 bits.
int ClampToInt(int64_t value);
