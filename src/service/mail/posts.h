// Mail that waits outside the saves, since nobody but the player himself changes his save.
#pragma once

#include "rules/quests/quest_types.h"
#include "rules/shop/reward.h"
#include "service/service.h"

#include <string>
#include <vector>

struct ServerData;

namespace Posts {

// For a place in a ranking that has ended; `reward` is a row of the contents rewards. All members of a guild get the
// same post, but what is for the guild lies in one only.
void SendRankReward(Database& database, const std::string& userId, RankType ranking, int rank, int reward,
                    bool hasGuildGoods = true);

// Puts the caller into the tier that his last places have earned him, whether or not he has claimed the prizes.
void TakeTier(const Call& call, ServerData& save, RankType ranking);

// Goods for the guild in posts that its master hasn't opened go to the next master; without a next one they are gone.
void HandOverGuildGoods(Database& database, const std::string& from, const std::string& to);

// From one player to another. The content says what it is, and by that the mailbox knows what it brings: an invitation,
// or a gift of the guild ("GuildBox_2"). A connected player hears of it at once.
void SendLetter(Call& call, const std::string& userId, const std::string& title, const std::string& content,
                int reward);

// Gifts that the service owes to this player alone; the title is a text key.
void SendGifts(Database& database, const std::string& userId, const std::string& title,
               const std::vector<Reward>& gifts);

// What the caller can't hold any more waits in one mail, however often there is more of it.
void KeepRest(Call& call, Reward rest);

} // namespace Posts
