// The player's own guild, as last heard of: every page reads it here. Loading the guild replaces it; in between it is
// updated from the answers to contributions and to changes of the collection.
#pragma once

#include "engine/time/task.h"
#include "session/guild/guild_info.h"

namespace GuildCache {

GuildInfo* Get();     // none without a guild
bool IsOutside();     // true when the player is known to be in none
int GetQuestPoints(); // this week's
// Raises GuildChanged when the guild is another one, is gone, or has another master; GuildInfoUpdated for other news.
void Set(std::optional<GuildInfo> guild);
void Clear(); // the session ends

const GuildMemberActivity* GetMemberActivity(const std::string& nickname);

// Takes the level from the contributions, and tells the backend when it has changed.
Task<> CheckLevelUp();

// Answers of the backend, as JSON.
void ApplyContribution(const std::string& payload);
bool ApplyStatueData(const std::string& payload);

// Lower points for the same week are ignored, as the service's answer may be an older one.
void ApplyQuestPoint(int points, const std::string& date);
void ContributeGuildQuestPoint(int amount); // as if members had brought them, until the guild is loaded again

} // namespace GuildCache
