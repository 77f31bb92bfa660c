// What guilds cost and bring, as the game shows it and the service counts it.
#pragma once

#include "rules/shop/reward.h"
#include "rules/text/system_language.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace GuildRules {

inline constexpr int GUILD_CREATE_COST = 30000; // diamonds
inline constexpr int kGuildPlaces = 10;         // for members, of a new guild and for each further price
inline constexpr int GUILD_MAX_MEMBER_COUNT = 50;
inline constexpr int kAwayDays = 7; // after which another member takes over from the master

inline constexpr int GUILD_DAILY_CHECK_POINT = 10;
inline constexpr int GUILD_DONATE_COST = 300; // diamonds
inline constexpr int GUILD_DONATE_POINT = 100;
inline constexpr int GUILD_DONATE_RUNE = 100;
inline constexpr int MAX_DONATE_COUNT = 10; // a day

inline constexpr int MAX_PLAY_COUNT = 3; // of the guild dungeon, a day

// What members gain in battle, in percent.
inline constexpr float GUILD_DAILYBUFF_ATK_VALUE = 15; // for each level of the guild
inline constexpr float GUILD_BUFF_REVIVE_VALUE = 25;   // after a check-in
inline constexpr float GUILD_BUFF_REVIVE_MAX = 70;

int GetExpandMemberCost(int currentMax); // diamonds for more places than these

int GetGiftRow(RewardType gift); // of the contents rewards: what is in a gift to all members

// Rewards that belong to guilds and not to players: experience, points, pieces of the collection and boxes of them.
bool IsForGuild(RewardType type);

// The prize for a guild's place comes by a post to each member. The master's post also holds the guild's own share;
// when another master follows before it was opened, that share gets a post of its own. The post's content tells which.
inline constexpr const char *kMembersShare = "Member", *kGuildsShare = "Guild"; // else both
void KeepShare(std::vector<Reward>& prize, std::string_view content);

// All that members ever brought makes the guild's level.
struct Progress
{
    int level = 1;
    int64_t exp = 0; // beyond that level
};
Progress GetProgress(int64_t totalContribution);

// A guild's country travels as a number, and is shown as two letters.
int GetCountryCodeFromLanguage(SystemLanguage language);
std::string GetCountryLetters(int countryCode);          // empty for an unknown one
std::string GetFlagISO(std::string_view countryLetters); // sprite of the flag

} // namespace GuildRules
