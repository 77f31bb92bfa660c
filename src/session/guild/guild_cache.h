// The player's own guild as last heard of: every page reads it here. Whoever asks the backend for the guild replaces
// it; answers to contributions and to the collection patch it meanwhile.
#pragma once

#include "engine/time/task.h"
#include "session/guild/guild_info.h"

namespace GuildCache {

GuildInfo* Get();     // none without a guild
bool IsOutside();     // it is known that he is in none
int GetQuestPoints(); // this week's
// Raises GuildChanged when it is another guild, none, or has another master; GuildInfoUpdated for other news.
void Set(std::optional<GuildInfo> guild);
void Clear(); // the session ends

const GuildMemberActivity* GetMemberActivity(const std::string& nickname);

// The level follows from the contributions; the backend hears when it has risen.
Task<> CheckLevelUp();

// Answers of the backend, as JSON.
void ApplyContribution(const std::string& payload);
bool ApplyStatueData(const std::string& payload);

// The service may be behind: within a week, points never fall.
void ApplyQuestPoint(int points, const std::string& date);
void ContributeGuildQuestPoint(int amount); // as if members had brought them, until the guild is loaded again

} // namespace GuildCache
