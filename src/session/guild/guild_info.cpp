/*
 * Builds guilds and their members from the service's JSON, and derives level and experience from
 * contributions. Parse gives none if a field that identifies the record is missing; other numbers
 * that can't be read keep their defaults. The fields "act", "gs" and "gb" hold JSON as text and
 * are parsed one by one, so a broken one doesn't cost the whole guild. Totals are clamped to int
 * on the way in.
 */
#include "session/guild/guild_info.h"

#include "core/platform/server_clock.h"
#include "engine/json/json.h"
#include "engine/text/strings.h"
#include "rules/charts/chart_manager.h"
#include "rules/guild/guild_rules.h"
#include "rules/main_ui_helper.h"
#include "rules/text/lan.h"
#include "session/clock/server_manager.h"

#include <algorithm>

namespace {

// Changes the value only for a whole number.
void ReadInt(const JsonValue& json, std::string_view name, int& value)
{
    if (const std::optional<int64_t> number = ParseLong(json[name].ToText()))
        value = ClampToInt(*number);
}

// Takes out what a member wears and the tables don't have any more.
void ForgetUnknown(GuildMemberActivity& look)
{
    // Pairs each id with the table it must exist in. The ids are pointers, so that the loop sets
    // the member's own fields to 0.
    const std::pair<Chart, int*> parts[] = {{Chart::Chart_Unit, &look.hero},
                                            {Chart::Chart_Skin, &look.sk},
                                            {Chart::Chart_Item, &look.mw},
                                            {Chart::Chart_Item, &look.sw}};
    for (const auto& [chart, id] : parts)
        if (!ChartManager::IsIDExist(chart, *id))
            *id = 0;
}

} // namespace

// A plain cast could turn a large total negative; here 3,000,000,000 becomes 2,147,483,647.
int ClampToInt(int64_t value)
{
    return static_cast<int>(
        std::clamp<int64_t>(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

std::optional<GuildInfo> GuildInfo::Parse(const JsonValue& json, DateTime now)
{
    // The one number that must be readable; of the other required fields only the presence is
    // checked.
    const std::optional<int64_t> members = ParseLong(json["memberCount"].ToText());
    if (!members || !json.Has("masterNickname") || !json.Has("inDate") || !json.Has("guildName"))
        return std::nullopt;
    GuildInfo guild;
    guild.memberCount = ClampToInt(*members);
    guild.masterNickname = json["masterNickname"].ToText();
    guild.inDate = json["inDate"].ToText();
    guild.guildName = json["guildName"].ToText();
    guild.masterInDate = json["masterInDate"].ToText();
    guild.countryCode = json["_countryCode"].ToText();
    ReadInt(json, "goodsCount", guild.goodsCount);
    // The second pass overwrites the first: 500 outside and 620 inside give 620. Where the inner
    // one has no whole number, the outer stays.
    for (const JsonValue* goods : {&json, &json["goods"]}) { // the inner ones are fresher
        ReadInt(*goods, "totalGoods1Amount", guild.totalContribution);
        ReadInt(*goods, "totalGoods3Amount", guild.totalGoods3);
    }
    for (const JsonValue& vice : json["viceMasterList"].List())
        guild.viceMasterList.push_back(vice.ToText());
    // Compared as text in both spellings; anything else, also a missing field, means false.
    const std::string immediate = json["_immediateRegistration"].ToText();
    guild.immediateRegistration = immediate == "true" || immediate == "True";
    ReadInt(json, "level", guild.level);
    ReadInt(json, "iconIndex", guild.iconIndex);
    ReadInt(json, "maxMemberCount", guild.maxMemberCount);
    ReadInt(json, "gqp", guild.guildQuestPoint);
    ReadInt(json, "applicantCount", guild.applicantCount);
    guild.guildQuestDate = json["gqd"].ToText();
    // Points of a finished week start at 0, while their date is kept. The week is over at the very
    // moment of Sunday night, just as in the guild cache. Without a date the points stay as sent.
    if (!guild.guildQuestDate.empty() &&
        MainUiHelper::GetSundayNight(MainUiHelper::StringToDateTime(guild.guildQuestDate)) <= now)
        guild.guildQuestPoint = 0;

    // These records are written by the members' games. One that can't be read is left out, and the rest stays.
    if (const std::optional<JsonValue> activities = Json::Parse<JsonValue>(json["act"].ToText()))
        for (const JsonMember& member : activities->Members())
            if (const auto activity = SimpleJson::Parse<GuildMemberActivity>(Json::Write(member.value)))
                ForgetUnknown(guild.memberActivities[member.name] = *activity);
    if (json.Has("gs"))
        guild.statueData = SimpleJson::Parse<GuildStatueData>(json["gs"].ToText()).value_or(GuildStatueData());
    // The list sits one level deeper, so it is written back to text for the second parser. If
    // either step fails, the guild keeps its default list.
    if (const std::optional<JsonValue> boxes = Json::Parse<JsonValue>(json["gb"].ToText()))
        if (auto list = SimpleJson::Parse<std::vector<GuildBoxMeta>>(Json::Write((*boxes)["list"])))
            guild.guildBoxList = std::move(*list);
    return guild;
}

int GuildInfo::GetLevelFromContribution(int64_t totalContribution)
{
    return GuildRules::GetProgress(totalContribution).level;
}

// Worked out from the total at each call, so it never lags behind a new contribution.
int GuildInfo::GetCurrentExp() const
{
    return ClampToInt(GuildRules::GetProgress(totalContribution).exp);
}

std::optional<GuildMemberInfo> GuildMemberInfo::Parse(const JsonValue& json)
{
    if (!json.Has("nickname") || !json.Has("inDate"))
        return std::nullopt;
    GuildMemberInfo member;
    member.nickname = json["nickname"].ToText();
    member.inDate = json["inDate"].ToText();
    // The key comes in two spellings; "gamerInDate" wins if both are there.
    member.gamerIndate = json[json.Has("gamerInDate") ? "gamerInDate" : "gamerIndate"].ToText();
    member.position = json["position"].ToText();
    member.lastLogin = json["lastLogin"].ToText();
    ReadInt(json, "totalGoods1Amount", member.totalGoods1Amount);
    ReadInt(json, "totalGoods2Amount", member.totalGoods2Amount);
    ReadInt(json, "totalGoods3Amount", member.totalGoods3Amount);
    return member;
}

// Gives an empty text when the login time can't be read.
std::string GuildMemberInfo::GetLastLoginText() const
{
    const std::optional<DateTime> utc = DateTime::Parse(lastLogin);
    if (!utc)
        return "";
    // The login time is converted first, because both sides of the subtraction must be in the same
    // time zone.
    const TimeSpan away = ServerClock::Now() - ServerManager::ConvertToKr(*utc);
    // The checks go from short to long, and the first that fits decides. So minutes are shown from
    // 30 to 59, and a login slightly ahead of the clock counts as online.
    if (away.TotalMinutes() < 30)
        return Lan::Get("Str_GuildOnlineNow");
    if (away.TotalHours() < 1)
        return Format(Lan::Get("Str_GuildLoginMinutesAgo"), static_cast<int>(away.TotalMinutes()));
    // The casts cut off the rest: 95 minutes are shown as 1 hour, and 50 hours, which go on to the
    // last line, as 2 days.
    if (away.TotalDays() < 1)
        return Format(Lan::Get("Str_GuildLoginHoursAgo"), static_cast<int>(away.TotalHours()));
    return Format(Lan::Get("Str_GuildLoginDaysAgo"), static_cast<int>(away.TotalDays()));
}
