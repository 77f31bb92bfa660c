/*
 * Holds the player's guild in one optional, together with a flag that tells "in no guild" from
 * "not heard yet". Set replaces the guild, and the Apply functions change parts of it and raise an
 * event for the pages. Quest points are valid for one week, so they are stored with a date and
 * read through GetQuestPoints. The end of the session empties everything.
 */
#include "session/guild/guild_cache.h"

#include "core/events/event_manager.h"
#include "core/local/brand_new.h"
#include "core/local/local_saving.h"
#include "core/platform/server_clock.h"
#include "engine/json/json.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/main_ui_helper.h"
#include "rules/save/quest_lists.h"
#include "session/backend/bridge.h"
#include "session/cloud/cloud_manager.h"

namespace {

std::optional<GuildInfo> cached;
bool isKnown = false; // whether the player is in a guild

// A date's week lasts until the Sunday night that belongs to it; the date counts while that night
// is still ahead. An empty date belongs to no week.
bool IsThisWeek(const std::string& date)
{
    return !date.empty() && MainUiHelper::GetSundayNight(MainUiHelper::StringToDateTime(date)) > ServerClock::Now();
}

// Whether to keep the cached points: a lower number for the same week, or without a readable date, is an old one.
bool ShouldKeepQuestPoint(int points, const std::string& date)
{
    // Needs a cached guild; both callers make sure of it. With 120 points cached this week, an
    // answer of 80 for the same week is dropped, and one of 130 is taken.
    const bool isUnknown = MainUiHelper::StringToDateTime(date) == DateTime();
    return points < cached->guildQuestPoint && IsThisWeek(cached->guildQuestDate) && (isUnknown || IsThisWeek(date));
}

// The quests get the function, not a number, so their points fall to 0 when the week ends even if
// no update comes. It is set before the event, for listeners that look at quests.
void Updated(const BusEvent<void()>& news = UEventType::GuildInfoUpdated)
{
    Quests::GuildQuest::guildPoints = GuildCache::GetQuestPoints;
    EventManager::Invoke_Event(news);
}

} // namespace

// Points into the cache itself, which Set and Clear change: get it anew after a wait.
GuildInfo* GuildCache::Get()
{
    return cached ? &*cached : nullptr;
}

bool GuildCache::IsOutside()
{
    return isKnown && !cached;
}

int GuildCache::GetQuestPoints()
{
    return cached && IsThisWeek(cached->guildQuestDate) ? cached->guildQuestPoint : 0;
}

void GuildCache::Set(std::optional<GuildInfo> guild)
{
    // Subscribed at the first Set, as there is nothing to clear before it.
    static const Subscription endsWithSession = CloudManager::SessionCleared.Add(Clear);
    const bool isSame = guild && cached && guild->inDate == cached->inDate;
    if (isSame && ShouldKeepQuestPoint(guild->guildQuestPoint, guild->guildQuestDate)) {
        guild->guildQuestPoint = cached->guildQuestPoint;
        guild->guildQuestDate = cached->guildQuestDate;
    }
    // Only "still in no guild", when that was known already, is no news. The first answer after a
    // start or a Clear always raises GuildChanged.
    const bool isNews = guild || cached || !isKnown;
    const bool hasChanged = isSame ? guild->masterInDate != cached->masterInDate : isNews;
    isKnown = true;
    cached = std::move(guild);
    if (!cached) // nor is the next guild's collection marked as new
        LocalSaving::GetBrandNew().ClearGuildCollection();
    Updated(hasChanged ? UEventType::GuildChanged : UEventType::GuildInfoUpdated);
}

// Raises no event. IsOutside is false again until the next Set.
void GuildCache::Clear()
{
    cached.reset();
    isKnown = false;
}

const GuildMemberActivity* GuildCache::GetMemberActivity(const std::string& nickname)
{
    if (!cached)
        return nullptr;
    return FindValue(cached->memberActivities, nickname);
}

Task<> GuildCache::CheckLevelUp()
{
    if (!cached || cached->totalContribution < 1)
        co_return;
    const int before = std::exchange(cached->level, GuildInfo::GetLevelFromContribution(cached->totalContribution));
    if (before == cached->level)
        co_return;
    // The computed level is already in place and stays if the call fails. The guild is checked
    // again afterwards, as the cache may have been emptied during the wait.
    const Bridge::Answer answer = co_await Bridge::Call("SyncGuildLevel");
    if (const std::optional<int> level = ParseInt(answer.payload); answer && level && cached)
        cached->level = *level;
}

void GuildCache::ApplyQuestPoint(int points, const std::string& date)
{
    if (!cached || ShouldKeepQuestPoint(points, date))
        return;
    cached->guildQuestPoint = points;
    cached->guildQuestDate = date;
    Updated();
}

void GuildCache::ContributeGuildQuestPoint(int amount)
{
    if (!cached)
        return;
    // Points of a past week don't count: 40 old ones and 10 new ones make 10, not 50. The new date
    // then puts the sum into this week.
    const int points = IsThisWeek(cached->guildQuestDate) ? cached->guildQuestPoint : 0;
    cached->guildQuestPoint = points + amount;
    cached->guildQuestDate = MainUiHelper::DateTimeToString(ServerClock::Now());
    Updated();
}

void GuildCache::ApplyContribution(const std::string& payload)
{
    const std::optional<JsonValue> json = Json::Parse<JsonValue>(payload);
    if (!cached || !json)
        return;
    // A field that the answer lacks keeps its present value.
    const auto read = [&json](std::string_view name, int now) {
        const JsonValue* value = json->Find(name);
        return value ? ClampToInt(value->ToLong()) : now;
    };
    cached->totalContribution = read("totalGoods1Amount", cached->totalContribution);
    cached->totalGoods3 = read("totalGoods3Amount", cached->totalGoods3);
    cached->level = GuildInfo::GetLevelFromContribution(cached->totalContribution);
    Updated();
    if (json->Has("guildQuestPoint") || json->Has("guildQuestDate"))
        ApplyQuestPoint(read("guildQuestPoint", cached->guildQuestPoint),
                        json->Has("guildQuestDate") ? (*json)["guildQuestDate"].ToText() : cached->guildQuestDate);
}

// Tells whether the payload could be read, not whether it was stored: without a guild it is still
// true.
bool GuildCache::ApplyStatueData(const std::string& payload)
{
    std::optional<GuildStatueData> data = SimpleJson::Parse<GuildStatueData>(payload);
    if (!data)
        return false;
    if (cached) {
        cached->statueData = std::move(*data);
        Updated();
    }
    return true;
}
