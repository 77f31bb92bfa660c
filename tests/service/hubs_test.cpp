// The hubs, as used by honest games and by others.
#include "engine/text/strings.h"
#include "hub_fixture.h"
#include "rules/guild/guild_rules.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

#include <boost/asio.hpp>
#include <sys/stat.h>

#include <fstream>
#include <thread>

namespace {

namespace asio = boost::asio;
using asio::ip::address_v4, asio::ip::tcp;

// Hands streams on to the service, to which they come from another address.
class OtherComputer
{
public:
    explicit OtherComputer(std::string_view service)
        : door(address_v4::loopback(), static_cast<uint16_t>(*ParseInt(service.substr(service.find(':') + 1))))
    {
        // The first accept is queued before the thread starts, because run() returns at once when
        // the context has no work.
        Accept();
        thread = std::thread([this] { context.run(); });
    }
    // The accepting never ends by itself, so run() has to be stopped before the join. Without the
    // join, destroying a running std::thread would end the whole program.
    ~OtherComputer()
    {
        context.stop();
        thread.join();
    }
    // The acceptor binds to port 0, which lets the system choose a free one, so the real port has
    // to be asked for.
    std::string Endpoint() const { return "127.0.0.1:" + std::to_string(acceptor.local_endpoint().port()); }

private:
    using Socket = std::shared_ptr<tcp::socket>;

    // Takes one connection, links it with a new one to the service and then queues itself again.
    // The handler's copy of the pointer keeps the waiting socket alive until a player comes.
    void Accept()
    {
        const auto player = std::make_shared<tcp::socket>(context);
        acceptor.async_accept(*player, [this, player](auto) {
            const auto service = std::make_shared<tcp::socket>(context, tcp::endpoint(address_v4(0x7F000002), 0));
            service->connect(door);
            Pass(player, service);
            Pass(service, player);
            Accept();
        });
    }
    // Carries bytes one way, hence the two calls for each connection. Each round writes out all it
    // has read before it reads again, so the order of bytes is kept, and the captured pointers
    // keep both sockets and the buffer alive meanwhile.
    static void Pass(const Socket& from, const Socket& to)
    {
        const auto bytes = std::make_shared<std::array<char, 4096>>();
        from->async_read_some(asio::buffer(*bytes), [=](auto fault, size_t count) {
            // The write sets fault anew, so a failed read can no longer be told by it. That is why
            // the count is checked too: a read that ended brings 0 bytes and stops the chain.
            asio::write(*to, asio::buffer(*bytes, count), fault);
            if (!fault && count > 0)
                Pass(from, to);
        });
    }

    const tcp::endpoint door;
    // Has to stand before the acceptor, which is built from it, and is destroyed after it.
    asio::io_context context;
    tcp::acceptor acceptor{context, {address_v4::loopback(), 0}};
    std::thread thread;
};

class HubsTest : public HubFixture
{
protected:
    // The handlers on the streams keep a plain pointer to their member, so a Member has to stay at
    // one address. NewMember therefore makes it on the heap, and moving the unique_ptr doesn't
    // move it.
    struct Member : Player
    {
        std::shared_ptr<HubLink> chat, whispers;
        std::vector<ChatMessage> heard;
        std::vector<WhisperMessage_Game> whispered;
        int ended = 0;
    };

    // Makes an account with a nickname and a signed-in chat stream, whose pushes are gathered in
    // heard. With from, the stream goes through that other computer, while the calls before it go
    // to the service directly.
    std::unique_ptr<Member> NewMember(const std::string& name, const OtherComputer* from = nullptr)
    {
        auto member = std::make_unique<Member>();
        static_cast<Player&>(*member) = NewPlayer();
        Account(*member, "nickname", R"({"nickname":")" + name + R"("})");
        const Shared::ChatIdentity identity = Identify(*member);
        // Identify has just set endpoint to the service's own address, so the detour can only be
        // put in after it. It stays in place until the next Identify.
        if (from)
            endpoint = from->Endpoint();
        member->chat = Open("IChatHub");
        // The handlers are set before the sign-in, so that nothing pushed from then on is missed.
        member->chat->onPush = [to = member.get()](int32_t, const JsonValue& line) {
            to->heard.push_back(Packed::Read<ChatMessage>(line));
        };
        member->chat->onClosed = [to = member.get()] { ++to->ended; };
        EXPECT_EQ(SignIn(*member->chat, member->id, identity.Token).Nickname, name);
        return member;
    }
    // Connects to the current endpoint, so a player must have been identified before. Until this
    // has run, whispers is null and the helpers below can't be used for the member.
    void OpenWhispers(Member& member)
    {
        member.whispers = Open("IWhisperHub_Game");
        member.whispers->onPush = [to = &member](int32_t, const JsonValue& message) {
            to->whispered.push_back(Packed::Read<WhisperMessage_Game>(message));
        };
        EXPECT_TRUE(SignIn(*member.whispers, member.id, Identify(member).Token).Ok);
    }
    static WhisperSendResult_Game Whisper(Member& from, const std::string& to, const std::string& text)
    {
        const WhisperSendRequest_Game request{to, "whatever", text, 101};
        return Wait(from.whispers->Call<WhisperSendResult_Game>("SendAsync", request));
    }
    static WhisperOpenResult_Game OpenConversation(Member& member, const std::string& with)
    {
        const WhisperTargetRequest_Game request{with, ""};
        return Wait(member.whispers->Call<WhisperOpenResult_Game>("OpenConversationAsync", request));
    }
    static std::vector<WhisperConversationSummary_Game> Conversations(Member& member)
    {
        return Wait(member.whispers->Call<WhisperConversationListResult_Game>("GetConversationsAsync")).Conversations;
    }
    // True only if nothing is left unread: of two waiting messages, marking through the first
    // gives false, and marking through the second or beyond gives true.
    static bool MarkRead(Member& member, const std::string& with, const std::string& through)
    {
        const WhisperMarkReadRequest_Game request{with, through};
        return Wait(member.whispers->Call<WhisperMarkReadResult_Game>("MarkReadAsync", request)).Cleared;
    }
    // Number 0 leaves the choice to the service, which puts the first players into channel 1.
    static ChatGlobalJoinResult JoinGlobal(Member& member, int number = 0)
    {
        return Wait(member.chat->Call<ChatGlobalJoinResult>("JoinGlobalAsync", number));
    }
    static ChatSendResult Send(Member& member, const std::string& channel, const std::string& text, int hero = 101)
    {
        return Wait(member.chat->Call<ChatSendResult>("SendWithHeroAsync", channel, text, hero));
    }
};

// Follows three players through two global channels: who hears a line, what a newcomer finds, and
// which lines are refused. The error numbers are part of what is tested.
TEST_F(HubsTest, ALineReachesItsRoomOnly)
{
    const auto anna = NewMember("Anna"), ben = NewMember("Ben"), eve = NewMember("Eve");
    EXPECT_EQ(Send(*anna, "global", "hello").Error, 7); // she has joined nothing
    EXPECT_EQ(JoinGlobal(*anna).ChannelNumber, 1);
    EXPECT_EQ(JoinGlobal(*ben).Population, 2);
    EXPECT_EQ(JoinGlobal(*eve, 2).ChannelNumber, 2);
    EXPECT_TRUE(Send(*anna, "global", "hello").Ok);
    // The temporary stream is closed at the end of this statement, so the file is complete before
    // the next line is sent. One day more on the clock must then show between the two lines.
    std::ofstream(folder / "service.json") << R"({"days":1})"; // lines have the time of the service's clock
    EXPECT_TRUE(Send(*anna, "global", "again", 7).Ok);
    EXPECT_TRUE(Send(*eve, "global", "elsewhere").Ok);
    // Pushes come apart from the answers to Send, so they are waited for. Senders hear their own
    // lines: Anna has both of hers, as has Ben, and Eve in channel 2 has just her own.
    WaitUntil([&] { return anna->heard.size() == 2 && ben->heard.size() == 2 && eve->heard.size() == 1; });
    const ChatMessage &first = ben->heard[0], &second = ben->heard[1];
    EXPECT_EQ(first.Nickname + first.Uid + first.Text, "Anna" + anna->id + "hello");
    EXPECT_EQ(first.HeroId, 101);
    EXPECT_EQ(second.HeroId, 0); // there is no such hero
    constexpr int64_t kHour = 3'600'000;
    // The clock moved by 24 hours, and 23 leave some room.
    EXPECT_GT(second.UnixMs - first.UnixMs, 23 * kHour);

    // Eve moves over, and sees what was said.
    const auto moved = Wait(eve->chat->Call<ChatGlobalJoinResult>("SwitchGlobalAsync", 1));
    // Anna and Ben were there, and Eve makes three. The history holds the two lines said before
    // she came.
    EXPECT_EQ(moved.Population, 3);
    EXPECT_EQ(moved.History.size(), 2u);
    // Anna counts only herself in channel 2, which shows that switching took Eve out of it.
    EXPECT_EQ(JoinGlobal(*anna, 2).Population, 1) << "Eve hears no more of it";
    EXPECT_EQ(JoinGlobal(*anna, 1).Population, 3);
    // Unlike JoinGlobalAsync, a switch needs a real number, so 0 is refused here.
    EXPECT_EQ(Wait(eve->chat->Call<ChatGlobalJoinResult>("SwitchGlobalAsync", 0)).Error, 5);
    EXPECT_EQ(Wait(eve->chat->Call<std::vector<ChatGlobalChannelInfo>>("GetGlobalChannelsAsync")).size(), 5u);

    // A line is refused if it is empty, has nothing but white space or is too long, as with 201
    // characters. These three don't use up Ben's allowance, since five more lines pass right after
    // them and only the sixth gets error 9.
    for (const std::string& text : {std::string(), std::string(" \n"), std::string(201, 'x')})
        EXPECT_EQ(Send(*ben, "global", text).Error, 8);
    for (int i = 0; i < 5; ++i)
        EXPECT_TRUE(Send(*ben, "global", "quick").Ok);
    EXPECT_EQ(Send(*ben, "global", "too quick").Error, 9);

    // Without a guild, joining fails as a call, with a status, while sending is answered normally
    // and has the refusal in its Error field.
    EXPECT_EQ(StatusOf(anna->chat->Call<std::vector<ChatMessage>>("JoinAsync", std::string("guild"))), 7);
    EXPECT_EQ(Send(*anna, "guild", "let me in").Error, 6);
}

TEST_F(HubsTest, NobodyTalksMoreByMakingNewAccounts)
{
    const auto anna = NewMember("Anna");
    // Anna's making has set endpoint to the service itself, so that is where this computer passes
    // streams on to. It is declared before Ben and Eve and so outlives their streams.
    const OtherComputer other(endpoint);
    const auto ben = NewMember("Ben", &other), eve = NewMember("Eve", &other);
    for (Member* member : {anna.get(), ben.get(), eve.get()})
        JoinGlobal(*member);
    for (int i = 0; i < ChatRules::kSendLimit; ++i)
        EXPECT_TRUE(Send(*ben, "global", "buy gold").Ok);
    // Eve has sent nothing yet, but she is as new as Ben and comes from the same address, where he
    // has used up the allowance. Anna, at another address, isn't held up, and once Eve has won a
    // stage she isn't either.
    EXPECT_EQ(Send(*eve, "global", "buy gold").Error, 9);
    EXPECT_TRUE(Send(*anna, "global", "hello").Ok);
    WinAStage(*eve);
    EXPECT_TRUE(Send(*eve, "global", "hello").Ok);
}

TEST_F(HubsTest, AFriendHearsWhatTheOtherDoes)
{
    const auto anna = NewMember("Anna"), ben = NewMember("Ben"), eve = NewMember("Eve");
    WinAStage(*ben);
    // Who acts, who should hear of it, and the deed. The order matters: the second request
    // replaces the cancelled one so that there is something to accept, and the gift needs the
    // friendship that the last deed ends.
    const std::tuple<Member*, Member*, const char*> deeds[] = {
        {anna.get(), ben.get(), "sendfriendrequest"}, {anna.get(), ben.get(), "cancelfriendrequest"},
        {anna.get(), ben.get(), "sendfriendrequest"}, {ben.get(), anna.get(), "acceptfriendrequest"},
        {ben.get(), anna.get(), "sendfriendgift"},    {anna.get(), ben.get(), "deletefriend"}};
    for (const auto& [who, to, deed] : deeds) {
        SCOPED_TRACE(deed);
        // Emptied before each deed, so that exactly one entry afterwards means one piece of news
        // for it.
        to->heard.clear();
        PostAs(*who, std::string("/user/") + deed, R"({"targetUserId":")" + to->id + R"("})");
        WaitUntil([to = to] { return !to->heard.empty(); });
        ASSERT_EQ(to->heard.size(), 1u);
        EXPECT_EQ(to->heard[0].Channel, ChatRules::kFriendNews);
    }
    // The last deed above ended the friendship, so it is made again for the news about a new name
    // and a withdrawal.
    for (const auto& [who, deed] : {std::pair(anna.get(), "sendfriendrequest"), {ben.get(), "acceptfriendrequest"}})
        PostAs(*who, std::string("/user/") + deed,
               R"({"targetUserId":")" + (who == anna.get() ? ben : anna)->id + R"("})");
    ben->heard.clear();
    Act(*anna, "changenicknamegame", R"({"nickname":"Annabel"})");
    WaitUntil([&] { return ben->heard.size() == 1; });
    EXPECT_EQ(Account(*anna, "withdraw")["statusCode"].ToInt(), 200);
    WaitUntil([&] { return ben->heard.size() == 2; });
    // Her list was never emptied, so this covers all the deeds above: she is nobody's friend and
    // heard of none.
    EXPECT_TRUE(eve->heard.empty());
}

TEST_F(HubsTest, AGuildTalksAmongItself)
{
    const auto anna = NewMember("Anna"), ben = NewMember("Ben"), eve = NewMember("Eve");
    Database database(folder / "service.db");
    // Writes a guild straight into the database, with the first member as its master and the name
    // also serving as id.
    const auto found = [&](const std::string& guild, const std::vector<Member*>& members) {
        database.Do("INSERT INTO guild (id, name, master, country, places) VALUES (?, ?, ?, 0, 30)", guild, guild,
                    members[0]->id);
        for (const Member* member : members)
            database.Do("INSERT INTO guild_member (user, guild, joined) VALUES (?, ?, '')", member->id, guild);
    };
    found("Oaks", {anna.get(), ben.get()});
    found("Elms", {eve.get()});
    for (Member* member : {anna.get(), ben.get(), eve.get()})
        Wait(member->chat->Call<std::vector<ChatMessage>>("JoinAsync", std::string("guild")));
    EXPECT_EQ(Wait(anna->chat->Call<ChatAuthResult>("RefreshNicknameAsync")).GuildId, "Oaks");
    EXPECT_TRUE(Send(*anna, "guild", "hello, Oaks").Ok);
    EXPECT_TRUE(Send(*anna, "guild", "[REFRESH]").Ok);
    EXPECT_TRUE(Send(*eve, "guild", "hello, Elms").Ok);
    // Ben gets both of Anna's lines and Eve only her own, so the two guilds' rooms are apart
    // although both are joined as "guild".
    WaitUntil([&] { return ben->heard.size() == 2 && eve->heard.size() == 1; });
    EXPECT_EQ(ben->heard[0].GuildId, "Oaks");

    EXPECT_EQ(Account(*ben, "guild-leave")["statusCode"].ToInt(), 200);
    WaitUntil([&] { return anna->heard.size() == 3; });
    EXPECT_EQ(anna->heard[2].Uid + anna->heard[2].Text, ben->id + "[REFRESH]"); // her game looks at the guild at once
    EXPECT_TRUE(Send(*anna, "guild", "he is gone").Ok);
    EXPECT_EQ(Send(*ben, "guild", "am I?").Error, 6);
    // These are Anna's two lines and the "[REFRESH]" of his own leaving. What she said after that
    // isn't among them.
    EXPECT_EQ(ben->heard.size(), 3u);
    EXPECT_EQ(ben->heard.back().Text, "[REFRESH]");
    const auto lines = Wait(anna->chat->Call<std::vector<ChatMessage>>("JoinAsync", std::string("guild")));
    ASSERT_EQ(lines.size(), 2u); // the "[REFRESH]" isn't kept
    EXPECT_EQ(lines[1].Text, "he is gone");

    // Ben applies to both guilds at once, and ?1 puts his id into both rows. Being let in by one
    // must also clear the application to the other.
    database.Do("INSERT INTO guild_application (user, guild, time) VALUES (?1, 'Oaks', ''), (?1, 'Elms', '')", ben->id);
    // The answer names the applicant by the time his account was created, not by his id.
    const auto [created] = *database.First<std::string>("SELECT created FROM account WHERE id = ?", ben->id);
    EXPECT_EQ(Account(*anna, "guild-answer", R"({"approve":true,"inDate":")" + created + R"("})")["statusCode"].ToInt(),
              200);
    WaitUntil([&] { return ben->heard.size() == 4; }); // his own game does, too, as he is let in
    EXPECT_EQ(ben->heard.back().Text, "[REFRESH]");
    WaitUntil([&] { return eve->heard.size() == 2; }); // and Eve's, as his application there is gone

    // He was taken out of the room when he left, so he joins it again. From here on each of Anna's
    // deeds must add one push to his four.
    Wait(ben->chat->Call<std::vector<ChatMessage>>("JoinAsync", std::string("guild")));
    Function(*anna, "GetKeyNew", R"({"action":"SetGuildCollectionEquip","sort":0,"type":-1})");
    WaitUntil([&] { return ben->heard.size() == 5; }); // and when another statue is displayed
    Act(*anna, "dotimer", R"({"timerType":47})");
    WaitUntil([&] { return ben->heard.size() == 6; }); // and when she has checked in, which may raise its level
    Act(*anna, "changenicknamegame", R"({"nickname":"Annabel"})");
    WaitUntil([&] { return ben->heard.size() == 7; }); // and her new name
}

// Ben has no whisper stream while the first two messages are sent, so they have to be kept for
// him. The rest covers the unread count, blocking and the limit on sending.
TEST_F(HubsTest, WhispersWaitForWhoIsAway)
{
    const auto anna = NewMember("Anna"), ben = NewMember("Ben");
    OpenWhispers(*anna);
    const WhisperSendResult_Game first = Whisper(*anna, ben->id, "are you there?");
    ASSERT_TRUE(first.Ok && first.Message);
    // The request gave "whatever" beside the id, yet the message has Ben's real nickname.
    EXPECT_EQ(first.Message->FromNickname + " to " + first.Message->ToNickname, "Anna to Ben");
    ASSERT_TRUE(Whisper(*anna, ben->id, "hello?").Ok);

    OpenWhispers(*ben);
    const auto waiting = Conversations(*ben);
    ASSERT_EQ(waiting.size(), 1u);
    // Each side sees the other as the target, so Ben finds Anna's name here, with the later of her
    // two texts.
    EXPECT_EQ(waiting[0].TargetNickname + ": " + waiting[0].LastText, "Anna: hello?");
    EXPECT_EQ(waiting[0].UnreadCount, 2);
    const WhisperOpenResult_Game opened = OpenConversation(*ben, anna->id);
    ASSERT_EQ(opened.History.size(), 2u);
    // The history runs from old to new, so its last entry is the one that the summary points to.
    EXPECT_EQ(opened.History[1].MessageId, waiting[0].LastMessageId);
    EXPECT_TRUE(opened.CanSend);
    EXPECT_FALSE(MarkRead(*ben, anna->id, first.Message->MessageId));
    EXPECT_EQ(Conversations(*ben)[0].UnreadCount, 1);
    EXPECT_TRUE(MarkRead(*ben, anna->id, "999999999")); // what comes later is unread all the same

    ASSERT_TRUE(Whisper(*ben, anna->id, "yes").Ok);
    WaitUntil([&] { return anna->whispered.size() == 1; });
    EXPECT_EQ(anna->whispered[0].Text, "yes");
    ASSERT_TRUE(Whisper(*anna, ben->id, "good").Ok);
    // Ben's "yes" is his own and doesn't count. Only "good" does, although he had marked
    // everything as read through a far higher id.
    EXPECT_EQ(Conversations(*ben)[0].UnreadCount, 1);

    const auto block = [](Member& who, const std::string& whom, bool isBlocked) {
        const WhisperBlockRequest_Game request{whom, "", isBlocked};
        return Wait(who.whispers->Call<WhisperBlockResult_Game>("SetBlockedAsync", request)).Ok;
    };
    EXPECT_TRUE(block(*ben, anna->id, true));
    // One block stops both directions: the blocked player and the one who blocked get the same
    // error. Opening the conversation still works and tells the restriction.
    EXPECT_EQ(Whisper(*anna, ben->id, "?").Error, 12);
    EXPECT_EQ(Whisper(*ben, anna->id, "!").Error, 12);
    EXPECT_EQ(OpenConversation(*anna, ben->id).SendRestriction, 12);
    EXPECT_TRUE(block(*ben, anna->id, false));
    EXPECT_TRUE(Whisper(*anna, ben->id, "?").Ok);

    EXPECT_EQ(Whisper(*anna, anna->id, "me").Error, 5);
    EXPECT_EQ(Whisper(*anna, "nobody", "you").Error, 7);
    // Anna's fifth message to get through, after "are you there?", "hello?", "good" and the second
    // "?". The refused ones didn't count. The sixth is therefore too much, and as whispers and
    // chat share the allowance, her line in the global channel is refused as well.
    EXPECT_EQ(Whisper(*anna, ben->id, "five").Error, 0);
    EXPECT_EQ(Whisper(*anna, ben->id, "six").Error, 11);
    JoinGlobal(*anna);
    EXPECT_EQ(Send(*anna, "global", "seven").Error, 9);

    Account(*ben, "withdraw");
    // With Ben's account the conversation goes too, and opening it gives the same error as
    // whispering to an id that never existed.
    EXPECT_TRUE(Conversations(*anna).empty());
    EXPECT_EQ(OpenConversation(*anna, ben->id).Error, 7);
}

// A line marked "[SYS]" looks like an announcement, so the mark is kept only when the line tells a
// true deed of its sender, and only once. Otherwise the text goes out without it.
TEST_F(HubsTest, OnlyTheServiceSpeaksForTheGuild)
{
    const auto anna = NewMember("Anna"), ben = NewMember("Ben");
    Change(*anna, [](ServerData& save) { save.CostData.SetReward({.t = RewardType::Dia, .c = 100'000}); });
    Refresh(*anna);
    Database database(folder / "service.db");
    database.Do("INSERT INTO guild (id, name, master, country, places) VALUES ('oaks', 'Oaks', ?, 0, 30)", anna->id);
    for (const Member* member : {anna.get(), ben.get()})
        database.Do("INSERT INTO guild_member (user, guild, joined) VALUES (?, 'oaks', '')", member->id);
    for (Member* member : {anna.get(), ben.get()})
        Wait(member->chat->Call<std::vector<ChatMessage>>("JoinAsync", std::string("guild")));

    Act(*anna, "guilddonate", R"({"cnt":2})");
    WaitUntil([&] { return !ben->heard.empty(); }); // that the guild has grown
    ben->heard.clear();
    // The announcement of Anna's donation word for word, with the points for a count of 2 as
    // donated above.
    const std::string truth = "[SYS]" + Format(Lan::Get("Str_GuildDonateSys", SystemLanguage::Korean), "Anna",
                                               2 * GuildRules::GUILD_DONATE_POINT);
    EXPECT_TRUE(Send(*ben, "guild", truth).Ok); // of Anna, so not his to tell
    // Marks are taken off one after another, with the blank between them, until plain text is
    // left. The next line is nothing but marks, so it ends up empty and is refused like any empty
    // line.
    EXPECT_TRUE(Send(*ben, "guild", "[SYS] [SYS2]Anna is expelled").Ok);
    EXPECT_EQ(Send(*ben, "guild", "[SYS][SYSR]").Error, 8);
    EXPECT_TRUE(Send(*anna, "guild", truth).Ok);
    EXPECT_TRUE(Send(*anna, "guild", truth).Ok); // told already
    WaitUntil([&] { return ben->heard.size() == 4; });
    // "[SYS]" has 5 characters.
    const std::string plain = truth.substr(5);
    // Ben's two lines have lost their marks, Anna's first keeps it and her repetition has lost it.
    // The refused line never arrives, hence four and not five.
    const std::vector<std::string> expected{plain, "Anna is expelled", truth, plain};
    for (size_t i = 0; i < expected.size(); ++i)
        EXPECT_EQ(ben->heard[i].Text, expected[i]);

    ben->heard.clear();
    Act(*anna, "buyproduct",
        R"({"shopId":50002,"purchaseId":"1"})"); // gifts for all, who hear of them from the service
    WaitUntil([&] { return !ben->heard.empty(); });
    EXPECT_EQ(ben->heard[0].Channel, ChatRules::kMailNews);
}

// What older services let through.
TEST_F(HubsTest, LongLinesOfThePastKeepNobodyOut)
{
    const auto anna = NewMember("Anna");
    Database database(folder / "service.db");
    // The long value goes into the language column. A hundred of them make 6'000'000 characters
    // for a single answer, which must still arrive whole.
    for (int time = 1; time <= 100; ++time)
        database.Do("INSERT INTO chat_line (room, time, sender, name, text, language, guild, hero) VALUES ('global/7', "
                    "?, 'x', 'x', 'x', ?, '', 0)",
                    time, std::string(60'000, 'x'));
    EXPECT_EQ(JoinGlobal(*anna, 7).History.size(), 100u);

    const auto again = Open("IChatHub");
    // The last field is where SignIn gives "Korean". Here it is 10'000 characters long: the
    // sign-in is still accepted, but the language is dropped, so the line below goes out with an
    // empty one.
    const ChatAuthRequest request{"", Identify(*anna).Token, anna->id, std::string(10'000, 'x')};
    ASSERT_TRUE(Wait(again->Call<ChatAuthResult>("AuthAsync", request)).Ok);
    Wait(again->Call<ChatGlobalJoinResult>("JoinGlobalAsync", 1));
    std::vector<ChatMessage> heard;
    again->onPush = [&heard](int32_t, const JsonValue& line) { heard.push_back(Packed::Read<ChatMessage>(line)); };
    Wait(again->Call<ChatSendResult>("SendAsync", std::string("global"), std::string("hello")));
    WaitUntil([&heard] { return !heard.empty(); });
    EXPECT_EQ(heard[0].SourceLanguage, "");
}

TEST_F(HubsTest, KnowsPlayersByTheirTokens)
{
    const auto anna = NewMember("Anna"), ben = NewMember("Ben");
    const Shared::ChatIdentity old = Identify(*anna);
    // The link lives only within this call, and its handler refers to a local flag, so the wait
    // also keeps both in place until the stream has ended.
    const auto tryToken = [this](const std::string& id, const std::string& token) {
        const auto link = Open("IChatHub");
        bool isEnded = false;
        link->onClosed = [&isEnded] { isEnded = true; };
        const int32_t error = SignIn(*link, id, token).Error;
        WaitUntil([&isEnded] { return isEnded; }); // a refused stream is closed
        return error;
    };
    EXPECT_EQ(tryToken(anna->id, ""), 3);
    EXPECT_EQ(tryToken(anna->id, anna->id), 3);
    // Each token is good on its own but belongs to the other player, so the id and the token must
    // match.
    EXPECT_EQ(tryToken(ben->id, old.Token), 3);
    EXPECT_EQ(tryToken(anna->id, Identify(*ben).Token), 3);
    // Anna's id laid over the start of her own token, with one character too many at the end.
    // Coming close isn't enough.
    EXPECT_EQ(tryToken(anna->id, anna->id + old.Token.substr(anna->id.size()) + "="), 3);
    // Failed attempts in her name must not cost Anna the stream she has.
    EXPECT_EQ(anna->ended, 0);

    // A newer stream takes the place of the older one.
    JoinGlobal(*anna);
    const auto newer = Open("IChatHub");
    EXPECT_TRUE(SignIn(*newer, anna->id, old.Token).Ok);
    WaitUntil([&] { return anna->ended == 1; });
    // Only Ben is counted. The older stream left the channel when it ended, and the newer one has
    // joined nothing.
    EXPECT_EQ(JoinGlobal(*ben).Population, 1);

    GetKey(*anna); // a new session
    EXPECT_EQ(tryToken(anna->id, old.Token), 3);
    // Fetched before the ban, so that error 4 comes from the ban and not from a bad token, which
    // gives 3.
    const std::string valid = Identify(*anna).Token;
    Database(folder / "service.db").Do("UPDATE account SET banned = 1 WHERE id = ?", anna->id);
    EXPECT_EQ(tryToken(anna->id, valid), 4);

    JoinGlobal(*ben);
    // This time every account is banned while Ben's stream is open. His next call must fail and
    // the stream end, so a ban doesn't wait for the next sign-in.
    Database(folder / "service.db").Do("UPDATE account SET banned = 1");
    EXPECT_NE(StatusOf(ben->chat->Call<ChatSendResult>("SendAsync", std::string("global"), std::string("still here"))),
              0);
    WaitUntil([&] { return ben->ended == 1; });
}

TEST_F(HubsTest, WhoAsksForMuchHoldsUpHimself)
{
    const auto anna = NewMember("Anna"), ben = NewMember("Ben");
    OpenWhispers(*anna);
    // Gives Anna 100 partners, '~0' to '~99', with 100 messages from each: 10'000 in all, so that
    // listing her conversations is real work. The last statement adds one row for each partner
    // with the newest message's id.
    Database(folder / "service.db").Execute(R"(
        CREATE TEMP TABLE n AS WITH RECURSIVE n (i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM n WHERE i < 99) SELECT i FROM n;
        INSERT INTO account (id, kind, identity, created) SELECT '~' || i, 1, i, '' FROM n;
        INSERT INTO whisper (low, high, sender, text, time, language, hero) SELECT id, '~' || a.i, '~' || a.i, 'hello', b.i, '', 0
            FROM account, n AS a, n AS b WHERE nickname = 'Anna';
        INSERT INTO whisper_side (owner, partner, last) SELECT low, high, max(id) FROM whisper GROUP BY high;)");
    std::vector<Task<WhisperConversationListResult_Game>> flood;
    // The calls are started without waiting for any answer, so all 90 are pending together.
    for (int i = 0; i < 90; ++i)
        flood.push_back(anna->whispers->Call<WhisperConversationListResult_Game>("GetConversationsAsync"));
    const auto answered = [&] {
        return std::ranges::count_if(flood, &Task<WhisperConversationListResult_Game>::IsDone);
    };
    const auto join = [&]() -> Task<ptrdiff_t> { // a slow machine hears of many answers at once: these came before his
        co_await ben->chat->Call<ChatGlobalJoinResult>("JoinGlobalAsync", 0);
        co_return answered();
    };
    // When Ben has his answer, fewer than 45 of the 90 may be done, though all were asked before
    // his.
    EXPECT_LT(Wait(join()), std::ssize(flood) / 2);
    // The flood is held up but not dropped: even its last call gets the full list of 100.
    EXPECT_EQ(Wait(flood.back()).Conversations.size(), 100u);
}

// All ask for the time while the service stands still, as it reads its settings from a pipe that nobody has written
// yet. So each answer tells when its turn was.
TEST_F(HubsTest, AllStrangersAreOne)
{
    const Player anna = NewPlayer();
    const std::filesystem::path settings = folder / "service.json";
    ASSERT_EQ(mkfifo(settings.c_str(), 0600), 0);
    const auto ask = [this](const std::string& token) {
        return Http::Post(service->Address() + "/account/time", {{"AccountToken", token}}, "{}");
    };
    // A hundred callers with different invented tokens, all of whom ask before Anna does with her
    // real one.
    std::vector<Task<HttpReply>> crowd;
    for (int i = 0; i < 100; ++i)
        crowd.push_back(ask("made up " + std::to_string(i)));
    const Task<HttpReply> hers = ask(anna.token);
    const HttpHeaders unwanted{{"Content-Type", "multipart/mixed"}}; // turned down at once, behind all of them
    EXPECT_EQ(Wait(Http::Post(service->Address(), unwanted, "")).status, 415);
    {
        // Opening a pipe for writing blocks until someone reads it. The name is removed while it
        // is open, so later reads of the settings find no pipe to wait on, and the end of the
        // scope closes it.
        const std::ofstream pipe(settings); // opens once the service reads, which goes on when this closes
        std::filesystem::remove(settings);
    }
    const auto timeOf = [](const Task<HttpReply>& asked) {
        JsonValue reply;
        Json::Read(Wait(asked).body, reply);
        return reply["json"]["utcTime"].ToText();
    };
    const std::string turn = timeOf(hers);
    // No text is less than an empty one, so without this check a missing time would let the
    // comparison below pass.
    ASSERT_FALSE(turn.empty());
    // Served in order of arrival, all 100 would be ahead of her. Fewer than 50 may be, so the
    // invented tokens can't each have a turn of their own.
    EXPECT_LT(std::ranges::count_if(crowd, [&](const auto& asked) { return timeOf(asked) < turn; }),
              std::ssize(crowd) / 2);
}

TEST_F(HubsTest, NonsenseEndsItsOwnStreamOnly)
{
    const auto anna = NewMember("Anna");
    JoinGlobal(*anna);
    const std::vector<std::string> frames{
        "",
        "x",
        std::string("\xdd\xff\xff\xff\xff", 5),
        std::string("\xc9\xff\xff\xff\xff\x01", 6),
        std::string(60'000, '\x91'),
        std::string("\x93\x01\x02", 3),
        Packed::List(1, 2),
        HubFrames::MakeCall(1, MethodId("GetGlobalChannelsAsync")), // before he signs in
        HubFrames::MakeCall(1, 77, std::string(70'000, 'x'))};
    for (const std::string& frame : frames) {
        // Opened below HubLink, so that any bytes can be written as a frame. Each frame gets its
        // own stream, since the one before has been ended.
        const auto stream = Wait(Rpc::Open(endpoint, "/IChatHub/Connect"));
        bool isEnded = false;
        stream->onClosed = [&isEnded](const RpcStatus&) { isEnded = true; };
        stream->Write(frame);
        WaitUntil([&isEnded] { return isEnded; });
    }
    StatusOf(HubLink::Open(endpoint, "INoHub")); // the hub ends it, perhaps not at once

    // Wrong arguments are answered; an endless flood is not.
    EXPECT_EQ(StatusOf(anna->chat->Call<ChatSendResult>("SendAsync", 5)), 3);
    EXPECT_EQ(StatusOf(anna->chat->Call<ChatSendResult>("NoSuchThing")), 12);
    EXPECT_TRUE(Send(*anna, "global", "still here").Ok);
    EXPECT_EQ(anna->ended, 0);
    std::vector<Task<ChatSendResult>> flood;
    // A single such call was answered above, but 300 at once must cost her the stream.
    for (int i = 0; i < 300; ++i)
        flood.push_back(anna->chat->Call<ChatSendResult>("SendAsync", 5));
    // Every call has to finish, with an answer or through the end of the stream, before ended is
    // looked at.
    for (const auto& call : flood)
        StatusOf(call);
    EXPECT_EQ(anna->ended, 1);
    // The service still takes newcomers, and Anna no longer counts in the channel she had joined.
    const auto ben = NewMember("Ben");
    EXPECT_EQ(JoinGlobal(*ben).Population, 1);
}

} // namespace
