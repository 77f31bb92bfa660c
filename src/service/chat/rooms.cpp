// The channels: numbered global ones, one for each guild, and one in which players look for a partner.
//
// A room with people in it is in memory, with its newest lines. Those reach the disk once a second, all rooms in one
// transaction: a commit takes milliseconds, in which nobody else is served. So a service that is killed loses the lines
// of its last second.
#include "engine/lists.h"
#include "rules/shared/guild_marks.h"
#include "service/account/accounts.h"
#include "service/chat/lines.h"
#include "service/guilds/guilds.h"
#include "service/guilds/notices.h"
#include "service/hubs/hub.h"
#include "service/service.h"

using namespace ChatRules;

namespace {

// The time is part of the key, so within a room no two lines can share one. Say draws each time
// from the room's last one for this reason.
const Schema schema{"chat lines", R"(
    CREATE TABLE IF NOT EXISTS chat_line (
        room TEXT NOT NULL,
        time INTEGER NOT NULL,
        sender TEXT NOT NULL,
        name TEXT NOT NULL,
        text TEXT NOT NULL,
        language TEXT NOT NULL,
        guild TEXT NOT NULL,
        hero INTEGER NOT NULL,
        PRIMARY KEY (room, time)
    ) WITHOUT ROWID;)",
                    "CREATE INDEX chat_line_sender ON chat_line (sender)"}; // to find a deleted account's lines

constexpr const char* kHub = "IChatHub";
constexpr size_t kMostLines = 100;               // that a newcomer sees
constexpr int kListedRooms = 5, kMostRooms = 99; // global ones: listed even when empty, and in all

// Owns its lines but not its players: they are pointers which the subscription to Hubs::Left must
// take out before a player is gone.
struct Room
{
    std::string name; // under which its lines are stored
    std::string channel;
    int number = 0;      // of a global one
    std::string guild{}; // whose it is
    std::vector<HubPlayer*> players{};
    std::deque<ChatMessage> lines{};
    size_t unsaved = 0; // how many of the newest aren't on the disk
    // Also moved on by reload lines, which are sent but not kept, so it can be later than the
    // newest line here.
    int64_t lastTime = 0;

    bool HasPlace() const { return players.size() < kMostPlayers; }
};
// By Room::name. Nodes of a std::map stay where they are, so the pointers in `places` hold until a
// room is erased, which SaveAll does only when nobody is in it.
std::map<std::string, Room> rooms;
// Mirrors Room::players: a player stands in at most one room of each channel. Enter and Leave must
// change both together.
std::map<const HubPlayer*, std::map<std::string, Room*>> places; // by channel

// ---- Lines on the disk

Room& Open(Database& database, Room room)
{
    // The map copies the name as its key before it moves the room in. If the room is open already,
    // try_emplace drops the new one and leaves the old one untouched.
    const auto [found, isNew] = rooms.try_emplace(room.name, std::move(room));
    Room& opened = found->second;
    // An open room may have lines that the disk lacks, so it isn't read again.
    if (!isNew)
        return opened;
    // The query gives the newest lines first, and push_front turns them round: times 30, 20, 10
    // end up as 10, 20, 30, with the newest at the back, where Say adds.
    for (auto& [time, sender, name, text, language, guild, hero] :
         database.All<int64_t, std::string, std::string, std::string, std::string, std::string, int>(
             "SELECT time, sender, name, text, language, guild, hero FROM chat_line WHERE room = ? ORDER BY time DESC "
             "LIMIT ?",
             opened.name, kMostLines))
        opened.lines.push_front({.Channel = opened.channel,
                                 .Uid = sender,
                                 .Nickname = name,
                                 .Text = text,
                                 .UnixMs = time,
                                 .GlobalChannelNumber = opened.number,
                                 .SourceLanguage = Lines::KnownLanguage(language),
                                 .GuildId = guild,
                                 .HeroId = hero});
    // The next line is to be timed after the newest stored one, even if the room was closed in
    // between. A room without lines stays at 0.
    if (!opened.lines.empty())
        opened.lastTime = opened.lines.back().UnixMs;
    return opened;
}

// Needs at least one unsaved line: with an empty deque, front() below would be undefined. SaveAll
// passes only such rooms.
void Save(Database& database, const Room& room)
{
    // The unsaved lines are the last ones: of 100 lines with 3 unsaved, those at 97, 98 and 99 are
    // written.
    for (size_t i = room.lines.size() - room.unsaved; i < room.lines.size(); ++i) {
        const ChatMessage& line = room.lines[i];
        database.Do("INSERT OR REPLACE INTO chat_line (room, time, sender, name, text, language, guild, hero) "
                    "VALUES (?, ?, ?, ?, ?, ?, ?, ?)",
                    room.name, line.UnixMs, line.Uid, line.Nickname, line.Text, line.SourceLanguage, line.GuildId,
                    line.HeroId);
    }
    // Lines that memory has dropped go from the disk too. The oldest one still in memory sets the
    // limit, so the table doesn't grow with the talk.
    database.Do("DELETE FROM chat_line WHERE room = ? AND time < ?", room.name, room.lines.front().UnixMs);
}

void SaveAll(Database& database)
{
    const auto isUnsaved = [](const auto& room) { return room.second.unsaved > 0; };
    // A second in which nobody spoke costs no commit.
    if (std::ranges::any_of(rooms, isUnsaved)) {
        Database::Transaction transaction(database);
        for (const auto& [name, room] : rooms | std::views::filter(isUnsaved))
            Save(database, room);
        transaction.Commit();
    }
    // Reset only after the commit. If writing throws, the counts stand and the lines still pass
    // for unsaved.
    for (auto& [name, room] : rooms)
        room.unsaved = 0;
    // Comes after saving, as an empty room may still have had unsaved lines. Nobody is in it, so
    // no pointer in `places` leads to it, and Open reads it back from the disk when needed.
    std::erase_if(rooms, [](const auto& room) { return room.second.players.empty(); });
}
const Subscription saving = Hubs::EachSecond(&SaveAll);

// A deleted account's lines on the disk have gone with it.
const Subscription forgetting = Accounts::Deleted.Add([](const std::string& userId) {
    const auto isHis = [&userId](const ChatMessage& line) { return line.Uid == userId; };
    for (auto& [name, room] : rooms) {
        // Counted before the lines are erased, while the last `unsaved` ones can still be told
        // apart. With 10 lines, 4 of them unsaved and 1 of those 4 his, 3 remain unsaved.
        room.unsaved -= std::ranges::count_if(room.lines | std::views::reverse | std::views::take(room.unsaved), isHis);
        std::erase_if(room.lines, isHis);
    }
});

// ---- Who is where

Room* Find(const HubPlayer& player, const std::string& channel)
{
    const auto* found = FindValue(places, &player);
    if (!found)
        return nullptr;
    const auto* place = FindValue(*found, channel);
    return place ? *place : nullptr;
}

void Leave(HubPlayer& player, const std::string& channel)
{
    // The channel may be any text that a game sends. If he is in no such room, nothing happens. An
    // emptied room stays until SaveAll removes it.
    if (Room* room = Find(player, channel)) {
        std::erase(room->players, &player);
        places[&player].erase(channel);
    }
}

Room& Enter(HubPlayer& player, Room& room)
{
    // Entering the same room again changes nothing, otherwise he would be listed twice and get
    // each line twice. Who goes from global room 1 to 3 is first taken out of 1.
    if (Find(player, room.channel) != &room) {
        Leave(player, room.channel);
        room.players.push_back(&player);
        places[&player][room.channel] = &room;
    }
    return room;
}

const Subscription leaving = Hubs::Left.Add([](HubPlayer& player) {
    // Must come before the erasure of his places, since Leave finds the rooms through them. A
    // channel missing in this list would leave a dangling pointer in its room, to which Say would
    // send.
    for (const char* channel : {kGlobal, kGuild, kCoop})
        Leave(player, channel);
    places.erase(&player);
});

// The name must be the one by which the subscription to Guilds::Changed looks up the room.
Room& OpenGuild(Database& database, const std::string& guild)
{
    return Open(database, {.name = "guild/" + guild, .channel = kGuild, .guild = guild});
}

// A line that has the games reload the guild. It gets no time here; Say sets one when the line
// goes to a whole room.
ChatMessage ReloadLine(const std::string& guild, const std::string& sender)
{
    ChatMessage line;
    line.Channel = kGuild;
    line.Uid = sender;
    line.Text = GuildMarks::kRefresh;
    line.GuildId = guild;
    return line;
}

// A player who leaves a guild gets no more of its lines, whatever his game believes. A new member hears of it at once.
const Subscription moving = Guilds::Moved.Add([](const std::string& userId, const std::string& guild) {
    HubPlayer* player = Hubs::Find(kHub, userId);
    if (!player)
        return;
    // The guild is empty for one who is now in none, and so differs from that of any guild room.
    // Who is already in the right room stays there.
    if (const Room* room = Find(*player, kGuild); room && room->guild != guild)
        Leave(*player, kGuild);
    // Goes to him alone, not through Say, so the other members' games don't reload because of
    // this.
    if (!guild.empty())
        player->Push("OnMessage", ReloadLine(guild, ""));
});

// ---- Global rooms

Room& OpenGlobal(Database& database, int number)
{
    return Open(database, {.name = "global/" + std::to_string(number), .channel = kGlobal, .number = number});
}

// Who is in a full room already may "enter" it again, as that takes no further place.
bool HasPlaceFor(const HubPlayer& player, const Room& room)
{
    return room.HasPlace() || Find(player, kGlobal) == &room;
}

// The population is counted after he has entered, so it includes him.
ChatGlobalJoinResult Enter(HubCall& call, Room& room)
{
    Enter(call.player, room);
    return {.Ok = true,
            .ChannelNumber = room.number,
            .Population = static_cast<int32_t>(room.players.size()),
            .History = {room.lines.begin(), room.lines.end()}};
}

ChatGlobalJoinResult SwitchGlobal(HubCall& call, int32_t number)
{
    // Checked before the room is opened, so that a wrong number adds no room to the map.
    if (number < 1 || number > kMostRooms)
        return {.Error = ChatJoinError::kNoChannel};
    Room& room = OpenGlobal(call.database, number);
    // A refusal comes before Enter, so he stays in the global room where he was.
    if (!HasPlaceFor(call.player, room))
        return {.Error = ChatJoinError::kFull};
    return Enter(call, room);
}
const HubMethod switchGlobal{kHub, "SwitchGlobalAsync", &SwitchGlobal};

ChatGlobalJoinResult JoinGlobal(HubCall& call, int32_t preferred)
{
    ChatGlobalJoinResult result = SwitchGlobal(call, preferred);
    // Tries the rooms from 1 upwards when the preferred one is full or doesn't exist: if he wants
    // 7, and 7 and 1 are full, he gets 2. If all are full, the last refusal is the answer.
    for (int number = 1; !result.Ok && number <= kMostRooms; ++number)
        result = SwitchGlobal(call, number);
    return result;
}
const HubMethod joinGlobal{kHub, "JoinGlobalAsync", &JoinGlobal};

std::vector<ChatGlobalChannelInfo> GetGlobalChannels(HubCall&)
{
    std::vector<ChatGlobalChannelInfo> list;
    for (int number = 1; number <= kMostRooms; ++number) {
        // Only looks, and opens nothing: a room that isn't in memory has nobody in it.
        const auto* room = FindValue(rooms, "global/" + std::to_string(number));
        const size_t population = room ? room->players.size() : 0;
        // With people in 2 and 8 only, the list is 1, 2, 3, 4, 5, 8.
        if (number <= kListedRooms || population > 0)
            list.push_back({.ChannelNumber = number, .Population = static_cast<int32_t>(population)});
    }
    return list;
}
const HubMethod getGlobalChannels{kHub, "GetGlobalChannelsAsync", &GetGlobalChannels};

// ---- All rooms

std::vector<ChatMessage> Join(HubCall& call, const std::string& channel)
{
    // Number 0 is out of range, so the search starts at room 1. If there is no place anywhere, he
    // gets an empty list and no failure.
    if (channel == kGlobal)
        return JoinGlobal(call, 0).History;
    const auto enter = [&call](Room& room) {
        Enter(call.player, room);
        return std::vector<ChatMessage>(room.lines.begin(), room.lines.end());
    };
    // One room for everybody: the limit of players is asked for global rooms only.
    if (channel == kCoop)
        return enter(Open(call.database, {.name = kCoop, .channel = kCoop}));
    if (channel != kGuild)
        throw HubFailure{RpcStatus::kBadArgument, "no such channel"};
    // The guild comes from the database and not from the game, so nobody can name another guild's
    // room.
    const std::string guild = Guilds::Of(call.database, call.player.userId);
    if (guild.empty())
        throw HubFailure{RpcStatus::kNotAllowed, "in no guild"};
    return enter(OpenGuild(call.database, guild));
}
const HubMethod join{kHub, "JoinAsync", &Join};

void LeaveChannel(HubCall& call, const std::string& channel)
{
    Leave(call.player, channel);
}
const HubMethod leave{kHub, "LeaveAsync", &LeaveChannel};

void Say(Room& room, ChatMessage line)
{
    // The room remembers the time at once, so the next line, even in the same millisecond, is
    // counted on from it.
    line.UnixMs = room.lastTime = Lines::TimeAfter(room.lastTime);
    // Packed once, and the same bytes go to each player.
    const std::string push = Packed::List(MethodId("OnMessage"), line);
    for (HubPlayer* player : room.players)
        player->Send(push); // to the sender, too: he sees his line when it comes back
    if (line.Text.starts_with(GuildMarks::kRefresh))
        return; // it only has the games reload, and is no line to read later
    room.lines.push_back(std::move(line));
    if (room.lines.size() > kMostLines)
        room.lines.pop_front();
    // A full room drops its oldest line, which may itself be unsaved. Without the cap 100 unsaved
    // lines would become 101 of 100, and the subtraction in Save would wrap around.
    room.unsaved = std::min(room.unsaved + 1, room.lines.size());
}

const Subscription changing = Guilds::Changed.Add([](const std::string& guild, const std::string& by) {
    // A room that isn't open has nobody to tell.
    if (auto* room = FindValue(rooms, "guild/" + guild))
        Say(*room, ReloadLine(guild, by));
});

ChatSendResult SendWithHero(HubCall& call, const std::string& channel, const std::string& text, int32_t heroId)
{
    HubPlayer& player = call.player;
    const std::string guild = Guilds::Of(call.database, player.userId);
    Room* room = Find(player, channel);
    // The guild is read anew for each line, so one who has changed guilds can't write into the
    // former one's room, and is taken out of it here.
    if (channel == kGuild && (!room || room->guild != guild)) {
        Leave(player, channel);
        return {.Error = ChatSendError::kNotInGuild};
    }
    if (!room)
        return {.Error = ChatSendError::kNotInChannel};
    const std::string name = Accounts::GetNickname(call.database, player.userId);
    // The check may return another text than the one he sent. What it returns is tested, sent and
    // stored.
    const std::string line = channel == kGuild ? GuildNotices::Check(player.userId, name, text) : text;
    if (!Lines::IsText(line))
        return {.Error = ChatSendError::kBadText};
    // Asked last, so that a line refused for another reason never gets this far.
    if (!Lines::TakeTurn(call))
        return {.Error = ChatSendError::kTooMany};
    Say(*room, {.Channel = channel,
                .Uid = player.userId,
                .Nickname = name,
                .Text = line,
                .GlobalChannelNumber = room->number,
                .SourceLanguage = player.sourceLanguage,
                .GuildId = guild,
                .HeroId = Lines::Portrait(heroId)});
    return {.Ok = true};
}
const HubMethod sendWithHero{kHub, "SendWithHeroAsync", &SendWithHero};

ChatSendResult Send(HubCall& call, const std::string& channel, const std::string& text)
{
    return SendWithHero(call, channel, text, 0);
}
const HubMethod send{kHub, "SendAsync", &Send};

// ---- Who the player is

const HubMethod auth{kHub, "AuthAsync", &Hubs::SignIn};

const HubMethod refreshNickname{kHub, "RefreshNicknameAsync", &Hubs::Describe};

} // namespace
