// The relay: sessions in which a few players meet, each in his own game. It passes on what they tell each other and
// keeps it until they have it; match_wire.h has the calls. Nothing of it is stored: a service that was started anew
// knows none of the sessions, and the games end them.
//
// Who says something is known by his stream, whatever stands in the message. What the rules don't allow is dropped, and
// costs nobody else anything: each player has one session, and a session is small.
#include "engine/crypto/crypto.h"
#include "engine/json/json.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/maps/map_helper.h"
#include "rules/match/match_wire.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "service/account/accounts.h"
#include "service/charts.h"
#include "service/entries.h"
#include "service/guilds/guilds.h"
#include "service/guilds/notices.h"
#include "service/hubs/hub.h"

namespace {

constexpr const char* kRegion = "kr";     // where this service is
constexpr const char* kRegionCode = "13"; // with which its rooms' codes begin
constexpr size_t kLongestName = 100;      // bytes: of sessions, properties and versions
constexpr size_t kMostProperties = 10;
constexpr size_t kMostListed = 500;
constexpr size_t kMostUnread = 256 * 1024; // bytes; who is away for a while misses a tenth of it

struct Member;

struct Session
{
    const std::string id = Crypto::NewGuid();
    MatchStart start;
    bool isOpen = true;
    const std::string_view* nextScene = std::begin(MatchRules::kScenes);
    std::map<int, Member*> members{}; // by player id
};

struct Member
{
    std::shared_ptr<Session> session;
    std::string userId{};
    int player = 0;
    std::weak_ptr<HubPlayer> stream{}; // none while his connection is broken
    double lastWord = Time::RealNow();
    int heard = 0; // number of his last message
    std::map<std::string, JsonValue> values{};
    MatchNews unread{}; // by him
    int due = 0;        // the message up to which he must have heard them at `dueAt`
    double dueAt = 0;
    bool mustGo = false; // there is no battle with him

    bool IsHere() const // or about to be back on another stream, which his game makes after 5 s without an answer
    {
        constexpr double kReturn = 3, kSilent = 8; // seconds
        return Time::RealNow() - lastWord < (stream.expired() ? kReturn : kSilent);
    }
};

std::map<std::string, Member> members;        // by user
std::vector<std::weak_ptr<Session>> sessions; // the oldest first; they live as long as they have members

// ---- What players tell each other

using Kind = MatchMessage::Kind;

struct Limit
{
    std::string_view value;
    size_t characters; // 0: a number
};
constexpr Limit kLimits[] = {
    {"seed", 0}, {"heroHp", 0}, {"timer", 0}, {"pick", MatchRules::kLongestPick}, {"Info", MatchRules::kLongestInfo}};

bool IsValue(const MatchMessage& message)
{
    const auto* limit = FindEntry(kLimits, message.text, &Limit::value);
    if (!limit)
        return false;
    return limit->characters ? message.value.IsText() && Length16(message.value.Text()) <= limit->characters
                             : message.value.IsNumber() && std::isfinite(message.value.ToDouble());
}

bool IsCall(const MatchMessage& message)
{
    JsonValue content;
    return message.value.IsInteger() && message.value.ToLong() > static_cast<int>(RPCType::Pick) &&
           message.value.ToLong() <= static_cast<int>(RPCType::LifeChanged) &&
           message.text.size() <= MatchRules::kLongestCall && Json::Read(message.text, content) != JsonRead::Failed;
}

bool IsOfGuild(const SessionInfo& session)
{
    const auto* type = FindValue(session.Properties, "roomType");
    return type && *type == MatchRules::kGuildRoom;
}

// Uses up the players' entries, as the battle begins. Their games pay for entries before the last choice. When somebody
// has none, or isn't there any more, there is no battle, and the others keep theirs.
bool UseEntries(Database& database, const Session& session)
{
    if (std::ssize(session.members) < MatchRules::kPlayers)
        return false;
    const int mapId = MapHelper::GetMapID(IsOfGuild(session.start.session) ? MapType::GuildDungeon : MapType::Multi);
    for (const auto& [player, member] : session.members)
        member->mustGo = !member->IsHere() || !Entries::Has(database, member->userId, mapId);
    if (std::ranges::any_of(session.members, [](const auto& entry) { return entry.second->mustGo; }))
        return false;
    Database::Transaction transaction(database);
    for (const auto& [player, member] : session.members)
        Entries::Use(database, member->userId, mapId);
    transaction.Commit();
    return true;
}

// Whoever is taken into battle before his last choice has no loadout for it.
bool HaveChosen(const Session& session)
{
    return std::ranges::all_of(session.members, [](const auto& entry) {
        const auto* told = FindValue(entry.second->values, "pick");
        const std::optional<PickInfo> picks = told ? ReadMatch<PickInfo>(told->ToText()) : std::nullopt;
        return picks && picks->IsEnd();
    });
}

// A match goes through its scenes once, in their order.
bool EnterScene(Session& session, std::string_view name)
{
    const auto* scene = std::find(session.nextScene, std::end(MatchRules::kScenes), name);
    if (scene == std::end(MatchRules::kScenes))
        return false;
    session.nextScene = scene + 1;
    return true;
}

void Tell(Member& member, const MatchMessage& message)
{
    member.unread.messages.push_back(message);
    if (const auto stream = member.stream.lock())
        stream->Push("Hear",
                     MatchNews{.first = member.unread.first + static_cast<int>(member.unread.messages.size()) - 1,
                               .messages = {message}});
}

void TellOthers(const Member& from, const MatchMessage& message)
{
    for (const auto& [player, member] : from.session->members)
        if (member != &from)
            Tell(*member, message);
}

// What a player tells of himself bears his own name.
void Sign(Database& database, const Member& from, MatchMessage& message)
{
    if (auto info = SimpleJson::Parse<FusionPlayerInfo>(message.value.Text())) {
        info->n = Accounts::GetNickname(database, from.userId);
        message.value = SimpleJson::Write(*info);
    }
}

bool Take(Database& database, Member& from, MatchMessage message) // false: it isn't allowed
{
    Session& session = *from.session;
    message.player = from.player;
    switch (message.kind) {
    case Kind::Value:
        if (!IsValue(message))
            return false;
        if (message.text == "Info")
            Sign(database, from, message);
        from.values[message.text] = message.value;
        TellOthers(from, message);
        return true;
    case Kind::Call:
        if (!IsCall(message))
            return false;
        TellOthers(from, message);
        return true;
    case Kind::Load:
        if (session.members.begin()->second != &from ||
            (message.text == MatchRules::kScenes[1] && !HaveChosen(session)) || !EnterScene(session, message.text))
            return false;
        message.value = {};
        if (session.nextScene == std::end(MatchRules::kScenes) && !UseEntries(database, session)) // the battle
            return false;
        for (const auto& [player, member] : session.members)
            Tell(*member, message);
        return true;
    case Kind::Close:
        if (session.members.begin()->second != &from)
            return false;
        session.isOpen = false;
        return true;
    default:
        return false;
    }
}

// Messages are numbered, so that one which is sent again after a stream broke counts once.
bool Take(Database& database, Member& from, const MatchNews& news)
{
    bool isAllowed = true;
    for (int64_t number = news.first; const MatchMessage& message : news.messages)
        if (number++ == from.heard + 1) {
            ++from.heard;
            isAllowed &= Take(database, from, message);
        }
    return isAllowed;
}

size_t UnreadBytes(const Member& member)
{
    size_t bytes = 0;
    for (const MatchMessage& message : member.unread.messages)
        bytes += sizeof message + message.text.size() + message.value.Text().size();
    return bytes;
}

// ---- Coming and going

void Remove(const std::string& userId)
{
    const auto gone = members.extract(userId);
    if (gone.empty())
        return;
    const Member& member = gone.mapped();
    member.session->members.erase(member.player);
    TellOthers(member, {.kind = Kind::Left, .player = member.player});
}

// Silent, or deaf: he talks, but doesn't say that he has heard the others.
bool IsGone(Member& member)
{
    constexpr double kHearing = 2 * MatchHub::kPatience; // whoever was away has as long again to catch up
    const double now = Time::RealNow();
    if (member.mustGo || now - member.lastWord > MatchHub::kPatience)
        return true;
    if (now < member.dueAt)
        return false;
    if (member.unread.first <= member.due)
        return true;
    member.due = member.unread.first + static_cast<int>(member.unread.messages.size()) - 1;
    member.dueAt = now + kHearing;
    return false;
}

void RemoveGone(Database&)
{
    std::vector<std::string> gone;
    for (auto& [userId, member] : members)
        if (IsGone(member))
            gone.push_back(userId);
    for (const std::string& userId : gone)
        Remove(userId);
}
const Subscription everySecond = Hubs::EachSecond(&RemoveGone);

MatchEntry Enter(Member& member, HubCall& call) // on this stream from now on
{
    member.stream = call.player.weak_from_this();
    member.lastWord = Time::RealNow();
    return {.id = member.session->id,
            .player = member.player,
            .session = member.session->start.session,
            .news = member.unread};
}

MatchEntry Join(const std::shared_ptr<Session>& session, HubCall& call)
{
    Member& member = members[call.player.userId] = {.session = session, .userId = call.player.userId};
    while (session->members.contains(++member.player)) {
    }
    for (const auto& [player, other] : session->members) {
        member.unread.messages.push_back({.kind = Kind::Joined, .player = player});
        for (const auto& [name, value] : other->values)
            member.unread.messages.push_back({.kind = Kind::Value, .player = player, .text = name, .value = value});
    }
    session->members[member.player] = &member;
    TellOthers(member, {.kind = Kind::Joined, .player = member.player});
    return Enter(member, call);
}

// ---- Sessions

std::vector<std::shared_ptr<Session>> Sessions()
{
    std::vector<std::shared_ptr<Session>> all;
    std::erase_if(sessions, [&all](const std::weak_ptr<Session>& session) {
        if (const auto alive = session.lock())
            return all.push_back(alive), false;
        return true;
    });
    return all;
}

bool IsFull(const Session& session)
{
    return std::ssize(session.members) >= session.start.session.MaxPlayers;
}

// A guild's dungeon is for its members, whatever a player's game says.
bool MayEnter(HubCall& call, const SessionInfo& session)
{
    const auto* guild = FindValue(session.Properties, "guildId");
    return !IsOfGuild(session) || (guild && !guild->empty() && *guild == Guilds::Of(call.database, call.player.userId));
}

bool HaveSameRules(const MatchStart& one, const MatchStart& other)
{
    return one.version == other.version && one.tables == other.tables;
}

// Whether this session suits a player who names none: it has a free place, and those who wait in it are really there.
bool SuitsAnybody(const Session& session, const MatchStart& start)
{
    const SessionInfo &info = session.start.session, &wanted = start.session;
    return info.Name.empty() && session.isOpen && !IsFull(session) && HaveSameRules(session.start, start) &&
           info.Properties == wanted.Properties && info.MaxPlayers == wanted.MaxPlayers &&
           std::ranges::all_of(session.members, [](const auto& entry) { return entry.second->IsHere(); });
}

ShutdownReason WhyNot(const Session& session, const MatchStart& start)
{
    if (start.create.value_or(false))
        return ShutdownReason::GameNameTaken;
    if (!HaveSameRules(session.start, start))
        return ShutdownReason::IncompatibleConfiguration;
    if (!session.isOpen)
        return ShutdownReason::GameClosed;
    return IsFull(session) ? ShutdownReason::GameIsFull : ShutdownReason::Ok;
}

bool IsRegion(std::string_view region)
{
    return region.empty() || region == kRegion;
}

bool IsSound(const MatchStart& start)
{
    const auto isShort = [](const std::string& text) { return text.size() <= kLongestName; };
    const SessionInfo& session = start.session;
    return isShort(session.Name) && isShort(start.version) && isShort(start.tables) && session.MaxPlayers >= 1 &&
           session.MaxPlayers <= MatchRules::kPlayers && session.Properties.size() <= kMostProperties &&
           std::ranges::all_of(session.Properties, [&isShort](const auto& property) {
               return isShort(property.first) && isShort(property.second);
           });
}

void ExpectInvitation(const std::string& userId, const SessionInfo& session)
{
    constexpr size_t kCode = 4; // characters at the end of the session's name
    if (!IsOfGuild(session) || session.Name.size() < kCode)
        return;
    const std::string code = kRegionCode + session.Name.substr(session.Name.size() - kCode);
    GuildNotices::Expect(userId, [code](auto& name, auto language) {
        return Format(Lan::Get("Str_GuildDungeonRoomCreatedSys", language), name, code);
    });
}

// ---- Calls

MatchList List(HubCall&, const std::string& region)
{
    if (!IsRegion(region))
        return {.reason = ShutdownReason::InvalidRegion};
    MatchList list;
    for (const auto& session : Sessions() | std::views::reverse) // the newest first: codes are entered soon
        if (!session->start.session.Name.empty() && list.sessions.size() < kMostListed)
            list.sessions.push_back(session->start.session);
    return list;
}
const HubMethod list{MatchHub::kName, "List", &List};

MatchEntry Start(HubCall& call, const MatchStart& start)
{
    const auto refuse = [](ShutdownReason reason) { return MatchEntry{.reason = reason}; };
    if (!IsRegion(start.session.Region))
        return refuse(ShutdownReason::InvalidRegion);
    if (!IsSound(start))
        return refuse(ShutdownReason::InvalidArguments);
    Remove(call.player.userId);
    if (!ServiceCharts::AreShown(start.charts)) // his tables are old, so he would only meet others with old ones
        return refuse(ShutdownReason::IncompatibleConfiguration);

    const std::string& name = start.session.Name;
    if (!MayEnter(call, start.session))
        return refuse(ShutdownReason::GameNotFound);
    for (const auto& session : Sessions())
        if (!name.empty() && session->start.session.Name == name) {
            const ShutdownReason reason =
                MayEnter(call, session->start.session) ? WhyNot(*session, start) : ShutdownReason::GameNotFound;
            return reason == ShutdownReason::Ok ? Join(session, call) : refuse(reason);
        } else if (name.empty() && !start.create.value_or(false) && SuitsAnybody(*session, start))
            return Join(session, call);
    if (!start.create.value_or(true))
        return refuse(ShutdownReason::GameNotFound);

    const auto session = std::make_shared<Session>(Session{.start = start});
    session->start.session.Region = kRegion;
    sessions.push_back(session);
    ExpectInvitation(call.player.userId, session->start.session);
    return Join(session, call);
}
const HubMethod start{MatchHub::kName, "Start", &Start};

ShutdownReason Say(HubCall& call, const MatchNews& news, int seen)
{
    auto* found = FindValue(members, call.player.userId);
    if (!found)
        return ShutdownReason::GameNotFound;
    Member& member = *found;
    member.lastWord = Time::RealNow();
    member.unread.Forget(seen);
    const bool isAllowed = Take(call.database, member, news);
    for (const auto& [player, other] : member.session->members)
        if (other != &member &&
            UnreadBytes(*other) > kMostUnread) { // he floods them: a player who only doesn't listen is removed before
            Remove(call.player.userId);
            return ShutdownReason::GameClosed;
        }
    return isAllowed ? ShutdownReason::Ok : ShutdownReason::InvalidArguments;
}
const HubMethod say{MatchHub::kName, "Say", &Say};

MatchEntry Resume(HubCall& call, const std::string& session, int seen)
{
    auto* found = FindValue(members, call.player.userId);
    if (!found || found->session->id != session)
        return {.reason = ShutdownReason::GameNotFound};
    found->unread.Forget(seen);
    return Enter(*found, call);
}
const HubMethod resume{MatchHub::kName, "Resume", &Resume};

void Leave(HubCall& call, const std::string& session, const MatchNews& lastWords)
{
    auto* found = FindValue(members, call.player.userId);
    if (!found || found->session->id != session)
        return;
    Take(call.database, *found, lastWords);
    Remove(call.player.userId);
}
const HubMethod leave{MatchHub::kName, "Leave", &Leave};

const HubMethod auth{MatchHub::kName, "AuthAsync", &Hubs::SignIn};

} // namespace
