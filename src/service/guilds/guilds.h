// Guilds, as the rest of the service meets them: who is in which, and what members bring. Players join, lead and leave
// by membership.cpp; economy.cpp and shop.cpp hold what they do there, ranking.cpp how guilds compete.
//
// A guild is known by the time it was founded, its members to each other by the time their accounts were made.
#pragma once

#include "engine/time/event.h"
#include "rules/guild/guild_statue_data.h"
#include "rules/shop/reward.h"
#include "service/service.h"

#include <string>

class Player;

namespace Guilds {

std::string Of(Database& database, std::string_view userId);                // empty: in none
GuildStatueData GetCollection(Database& database, std::string_view userId); // of his guild; empty without one

// With a player and a guild: he has joined it, or left his (then it is empty), or he leads it and somebody asks to be
// let in. Raised once it is on the disk.
inline Event<std::string, std::string> Moved;

// What the members see of their guild is new: who belongs to it, who leads it, where it stands. With the guild and the
// player who caused it. Raised once it is on the disk.
inline Event<std::string, std::string> Changed;

void TellOthers(Call& call, const std::string& guild); // the members: their games show the guild anew

// When the service starts: the days since the last call, on which nobody could come, are no absence of a master.
void ExcuseMasters(Database& database);

void CheckIn(Player& player); // once a day

void Give(Player& player, const Reward& reward); // a reward that goes to his guild; lost without one

void SendGifts(Player& player, int size); // to all other members: 0 small to 3 grand
void PayPrizes(Call& call);               // the posts of the caller's guild for a ranking that has ended

// Before the caller's account is deleted. As when he leaves, but a master may go, too: another member follows him.
void Withdraw(Call& call);

} // namespace Guilds
