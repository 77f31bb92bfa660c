/*
 * Checks or normalizes the parts of a chat line, gives it a time and limits how many a player may
 * send. The counts for that limit live in memory, shared by all callers, and start empty with the
 * process.
 */
#include "service/chat/lines.h"

#include "engine/http/listen.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "engine/time/time.h"
#include "rules/heroes/hero_helper.h"
#include "rules/shared/chat_records.h"
#include "rules/text/as_seen.h"
#include "rules/text/system_language.h"
#include "service/hubs/hub.h"
#include "service/saves.h"

#include <deque>

bool Lines::IsText(std::string_view text)
{
    return !IsBlank(text) && Length16(text) <= ChatRules::kLongestText;
}

int32_t Lines::Portrait(int32_t heroId)
{
    static const std::vector<UnitType> heroes = HeroHelper::GetAllHeroes();
    return Contains(heroes, UnitType(heroId)) ? heroId : 0;
}

std::string Lines::KnownLanguage(std::string_view name)
{
    return std::string(FindSystemLanguage(name) ? name : "");
}

int64_t Lines::TimeAfter(int64_t last)
{
    // Times rise strictly even within one millisecond or when the clock is set back: after 1000, a
    // clock at 1000 or 990 gives 1001.
    return std::max(ServerZone::ToUtc(ServerNow()).ToUnixMilliseconds(), last + 1);
}

bool Lines::TakeTurn(HubCall& call)
{
    const uint32_t address = call.player.Address();
    const std::string& userId = call.player.userId;
    const bool isKnown = Http::IsHere(address) || Saves::HasWonStage(call.database, userId);
    static std::map<std::string, std::deque<double>> sent; // times, oldest first
    static double nextSweep = 0;
    const double now = Time::RealNow(), start = now - ChatRules::kSendSeconds;
    if (now >= nextSweep) {
        // Drops players whose newest line has left the window, so the map doesn't keep everyone
        // who ever wrote. back() needs a queue that isn't empty; each call leaves at least one
        // time in its own.
        std::erase_if(sent, [start](const auto& player) { return player.second.back() <= start; });
        nextSweep = now + ChatRules::kSendSeconds;
    }
    std::deque<double>& times = sent[isKnown ? userId : std::to_string(address)];
    while (!times.empty() && times.front() <= start)
        times.pop_front();
    // A refused line isn't recorded, so trying again doesn't lengthen the wait.
    if (times.size() >= ChatRules::kSendLimit)
        return false;
    times.push_back(now);
    return true;
}
