// The chat as the game sees it, with the real service and another player in it.
#include "core/events/event_manager.h"
#include "core/sdk/identity_sdk.h"
#include "engine/rpc/rpc.h"
#include "engine/storage/database.h"
#include "rules/text/lan.h"
#include "session/api/guilds.h"
#include "session/chat/chat_client.h"
#include "session/chat/chat_local_block.h"
#include "session/chat/chat_manager.h"
#include "session/chat/game_chat_session.h"
#include "session/chat/whisper_client.h"
#include "session/ov/ov.h"
#include "session/session_fixture.h"

namespace {

using Chat = GameChatSession;
using Texts = std::vector<std::string>;

class ChatSessionTest : public SessionTest
{
protected:
    // Somebody else, who signed in on another device.
    struct Other
    {
        ChatAuthRequest request;
        std::string name;
        std::shared_ptr<ChatClient> chat;
        std::shared_ptr<WhisperClient_Game> whispers;

        // Takes the request by value, so the coroutine has its own copy for as long as it lives.
        static Task<ChatAuthRequest> Identify(ChatAuthRequest request) { co_return request; }
        // The functions handed out point to this object and read the request whenever they are
        // called, so it must stay in place until the clients are disposed of.
        HubAccess Access() const
        {
            return {.address = [] { return OV::ChatEndpoint; }, .request = [this] { return Identify(request); }};
        }
    };
    // The toggle is static and outlives a test, so it is reset before and after each one.
    ChatSessionTest() { Chat::ResetFeatureToggle(); }
    // Runs before the member other is destroyed, while the functions that its clients hold still
    // point to something. Tests that don't call Enter leave both clients null.
    ~ChatSessionTest() override
    {
        Chat::ResetFeatureToggle();
        if (other.chat)
            other.chat->Dispose();
        if (other.whispers)
            other.whispers->Dispose();
    }

    // A failed ASSERT leaves only this method; the test that called it goes on.
    void Enter()
    {
        ASSERT_TRUE(SignIn() && Wait(CloudManager::EnsureChatIdentity_Game()));
        // Token, id and name are those of whoever is signed in now, so they must be taken before
        // the session is cleared.
        other.request = {"", Wait(Sdk::identity->Token(false)), OV::UserId(), "English"};
        other.name = OV::Nickname();
        CloudManager::ClearSession();
        // With the stored sign-in and save gone, the next SignIn makes a new account. Otherwise
        // the player and the other one could be the same.
        Preferences::DeleteAll();
        LocalSaving::SetNull();
        ASSERT_TRUE(SignIn());
        Chat::RefreshAvailabilityFromProgress();
        ASSERT_TRUE(Chat::IsEnabled());

        ASSERT_TRUE(Wait(Chat::EnsureGlobalAsync()));
        other.chat = std::make_shared<ChatClient>(other.Access());
        ASSERT_TRUE(Wait(other.chat->ConnectAsync()).Ok);
        // Joins the number that the player was given, since lines reach only those in the same
        // channel.
        ASSERT_TRUE(Wait(other.chat->JoinGlobalAsync(Chat::CurrentGlobalChannelNumber())).Ok);
    }
    static Texts TextsOf(const std::vector<ChatMessage>& lines)
    {
        Texts texts;
        for (const ChatMessage& line : lines)
            texts.push_back(line.Text);
        return texts;
    }
    // True means that the service took the line. The player gets it later, which is why tests then
    // wait for the number of lines.
    bool OtherSays(const std::string& text, const char* channel = ChatRules::kGlobal)
    {
        return Wait(other.chat->SendAsync(channel, text)).Ok;
    }

    void StartAgain() // without the pauses that players have to wait
    {
        Connect();
        Loop::Step(3);
    }
    // Needs the identity that Enter put into the request.
    void OpenWhispers()
    {
        other.whispers = std::make_shared<WhisperClient_Game>(other.Access());
        ASSERT_TRUE(Wait(other.whispers->ConnectAsync()).Ok);
        ASSERT_TRUE(Wait(Chat::EnsureWhisperAsync_Game()));
    }
    template <class Result, class Request>
    Result OtherAsks(const std::string& method, const Request& request)
    {
        return Wait(other.whispers->Ask<Result>(method, request));
    }
    // Goes to whoever is signed in at the time of the call, and is false when the service refuses,
    // as after a block.
    bool OtherWhispers(const std::string& text)
    {
        const WhisperSendRequest_Game request{OV::UserId(), OV::Nickname(), text, 101};
        return OtherAsks<WhisperSendResult_Game>("SendAsync", request).Ok;
    }
    // Asks the service itself and not the game's own count. -1 means that there is no
    // conversation, which differs from one with nothing unread; the first is enough, as there is a
    // single partner.
    static int UnreadAtTheService()
    {
        const auto list = Wait(OV::WhisperGetConversations_Game());
        return list.Conversations.empty() ? -1 : list.Conversations[0].UnreadCount;
    }

    // Enter fills the request and makes chat; whispers stays null until OpenWhispers.
    Other other;
};

// The other one keeps the room open.
TEST_F(ChatSessionTest, WhatADeletedPlayerSaidGoesWithHim)
{
    Enter();
    EXPECT_TRUE(OtherSays("hello") && Wait(Chat::SendGlobalAsync("here I am")) && OtherSays("bye"));
    ASSERT_TRUE(Wait(SignIn::DeleteAccount()));
    // Drops the lines that the game still holds, so that the list checked below comes from the
    // service. His line stood between the two others, which shows that it alone was taken out.
    Chat::ResetForLogout();
    ASSERT_TRUE(SignIn());
    Chat::RefreshAvailabilityFromProgress();
    ASSERT_TRUE(Wait(Chat::EnsureGlobalAsync()));
    EXPECT_EQ(TextsOf(Chat::GetGlobalMessages()), (Texts{"hello", "bye"}));
}

TEST_F(ChatSessionTest, TalksInTheGlobalChannel)
{
    Enter();
    EXPECT_TRUE(Chat::IsReady());
    EXPECT_EQ(Chat::CurrentGlobalChannelNumber(), 1);
    // The spaces at the ends go and the angle brackets become square ones, as the lines below
    // show.
    EXPECT_TRUE(Wait(Chat::SendGlobalAsync("  <b>hello</b> ")));
    EXPECT_TRUE(OtherSays("안녕하세요"));
    WaitUntil([] { return Chat::GetGlobalMessages().size() == 2; });
    const std::vector<ChatMessage> lines = Chat::GetGlobalMessages();
    EXPECT_EQ(TextsOf(lines), (Texts{"[b]hello[/b]", "안녕하세요"}));
    EXPECT_TRUE(Chat::IsMine(lines[0]) && !Chat::IsMine(lines[1]));
    EXPECT_EQ(Chat::PreviewText(), other.name + "  안녕하세요");
    EXPECT_EQ(Chat::StatusText(), "");

    // The block changes only what Mask returns: the list itself keeps the text, and his own line
    // stays readable.
    ChatLocalBlock_Game::Set(other.request.PlayerId, other.name, true);
    EXPECT_EQ(ChatLocalBlock_Game::Mask(lines)[1].Text, Lan::Get("Str_ChatBlocked"));
    EXPECT_EQ(ChatLocalBlock_Game::Mask(lines)[0].Text, "[b]hello[/b]");
    ChatLocalBlock_Game::Set(other.request.PlayerId, other.name, false);

    // Blank text is no line; the sixth of a few seconds waits.
    for (const char* blank : {" \n ", "\u200B\u3164 \u2800"}) {
        // The second text looks empty but holds a zero-width space, a Hangul filler and a Braille
        // blank, which simple trimming would leave.
        EXPECT_FALSE(Wait(Chat::SendGlobalAsync(blank)));
        EXPECT_FALSE(OtherSays(blank));
    }
    EXPECT_EQ(Chat::StatusText(), "");
    // With the hello from above these make five; the refused blanks didn't count.
    for (int i = 2; i <= 5; ++i)
        EXPECT_TRUE(Wait(Chat::SendGlobalAsync("more")));
    EXPECT_FALSE(Wait(Chat::SendGlobalAsync("too much")));
    // The status has to say how many seconds are left, and not merely that he is too fast.
    EXPECT_NE(Chat::StatusText().find("s"), std::string::npos);
    EXPECT_NE(Chat::StatusText(), Lan::Get("Str_ChatRateLimited"));
}

TEST_F(ChatSessionTest, ChangesTheChannel)
{
    Enter();
    EXPECT_TRUE(OtherSays("in the first"));
    WaitUntil([] { return Chat::GetGlobalMessages().size() == 1; });
    EXPECT_GE(Wait(Chat::GetGlobalChannelsAsync()).size(), 5u);
    // There is no channel 0, while moving to the channel he is in succeeds without a move.
    EXPECT_FALSE(Wait(Chat::SwitchGlobalChannelAsync(0)));
    EXPECT_TRUE(Wait(Chat::SwitchGlobalChannelAsync(1)));

    // Both start at once. The first holds the switch, so the second is refused instead of queued,
    // and he ends up in 3.
    const Task<bool> moved = Chat::SwitchGlobalChannelAsync(3), another = Chat::SwitchGlobalChannelAsync(2);
    EXPECT_TRUE(Chat::IsSwitchingGlobalChannel());
    EXPECT_FALSE(Wait(Chat::SendGlobalAsync("where am I?"))); // it is unclear in which channel it would land
    EXPECT_TRUE(Wait(moved));
    EXPECT_FALSE(Wait(another));
    EXPECT_EQ(Chat::CurrentGlobalChannelNumber(), 3);
    // The line from the first channel must not follow him into the third.
    EXPECT_TRUE(Chat::GetGlobalMessages().empty());
    EXPECT_EQ(Chat::StatusText(), Lan::Get("Str_ChatNoMessages"));
    EXPECT_FALSE(Wait(Chat::SwitchGlobalChannelAsync(1000)));
    EXPECT_EQ(Chat::CurrentGlobalChannelNumber(), 3);

    // His identity is renewed while he moves.
    const Task<bool> back = Chat::SwitchGlobalChannelAsync(2);
    // Falls into the middle of the move, which has to end well all the same and leave no switch
    // pending.
    Sdk::identity->SignOut();
    EXPECT_TRUE(Wait(back));
    EXPECT_FALSE(Chat::IsSwitchingGlobalChannel());
    CloudManager::RefreshChatProfile_Game();
    EXPECT_TRUE(Wait(Chat::EnsureGlobalAsync()));
    EXPECT_TRUE(Wait(Chat::SwitchGlobalChannelAsync(3)));

    // Another language is another connection, in the same channel.
    EXPECT_TRUE(Wait(Chat::SendGlobalAsync("still here")));
    WaitUntil([] { return Chat::GetGlobalMessages().size() == 1; });
    // The number stands for one connection, so a different one later proves that the chat has
    // connected anew and not just gone on.
    const int connection = OV::ChatConnectionIdentity_Game();
    LocalSaving::GetOption().SetLan(SystemLanguage::Japanese);
    EXPECT_FALSE(Chat::IsReady());
    EXPECT_TRUE(Wait(Chat::EnsureGlobalAsync()));
    EXPECT_NE(OV::ChatConnectionIdentity_Game(), connection);
    EXPECT_EQ(Chat::CurrentGlobalChannelNumber(), 3);
    EXPECT_EQ(TextsOf(Chat::GetGlobalMessages()), Texts{"still here"});
}

TEST_F(ChatSessionTest, GoesOnWhereTheServiceBrokeOff)
{
    Enter();
    EXPECT_TRUE(Wait(Chat::EnsureCoopAsync_Game()));
    EXPECT_TRUE(Wait(Chat::SwitchGlobalChannelAsync(2)));
    // The other one moves along, or neither would hear the other.
    EXPECT_TRUE(Wait(other.chat->SwitchGlobalAsync(2)).Ok);
    EXPECT_TRUE(OtherSays("one"));
    EXPECT_TRUE(Wait(Chat::SendGlobalAsync("two")));
    EXPECT_TRUE(Wait(Chat::SendRoomInviteAsync_Game("1234", [] { return true; })));
    // Both lists must be complete before the service dies, as the lines may be gone from it
    // afterwards.
    WaitUntil([] { return Chat::GetGlobalMessages().size() == 2 && Chat::GetCoopMessages_Game().size() == 1; });

    service->Kill(); // before these lines have reached the disk
    WaitUntil([] { return Chat::StatusText() == Lan::Get("Str_ChatReconnectingServer"); });
    // What is sent without a connection fails at once and isn't kept for later: the text is
    // missing from the list at the end.
    EXPECT_FALSE(Wait(Chat::SendGlobalAsync("lost?")));
    StartAgain();
    // Nobody calls Ensure here; both channels have to come back by themselves.
    WaitUntil([] { return Chat::IsReady() && Chat::IsCoopReady_Game(); });
    // He must be back in channel 2 before he speaks, or "four" would go elsewhere.
    WaitUntil([this] { return other.chat->Connected() && other.chat->GlobalChannelNumber() == 2; });
    EXPECT_EQ(Chat::CurrentGlobalChannelNumber(), 2);
    EXPECT_TRUE(Wait(Chat::SendGlobalAsync("three")));
    EXPECT_TRUE(OtherSays("four"));
    WaitUntil([] { return Chat::GetGlobalMessages().size() == 4; });
    // The history that comes with the new connection must neither repeat the first two lines nor
    // replace them.
    EXPECT_EQ(TextsOf(Chat::GetGlobalMessages()), (Texts{"one", "two", "three", "four"}));
    EXPECT_EQ(Chat::GetCoopMessages_Game().size(), 1u);
}

TEST_F(ChatSessionTest, ItsTabsRecoverFromABadStart)
{
    ASSERT_TRUE(SignIn());
    // The chat starts after this, so its very first connection fails.
    service->Kill();
    ChatManager::instance().Init();
    Loop::Step();
    EXPECT_FALSE(Wait(Chat::EnsureGuildAsync_Game()));
    EXPECT_FALSE(Wait(Chat::EnsureCoopAsync_Game()));
    // Nothing has been loaded yet, so the tab mustn't claim that there are no rooms.
    EXPECT_FALSE(Chat::CoopStatusText_Game() == Lan::Get("Str_ChatCoopEmpty"));
    StartAgain();
    Loop::Step(5);                                      // until the identity may be asked for again
    WaitUntil([] { return Chat::IsCoopReady_Game(); }); // though the player doesn't open it again
    WaitUntil([] { return Chat::GuildStatusText_Game() == Lan::Get("Str_ChatGuildNotMember"); });
}

// A line between the player and the hubs, which can break just before he hears of anything.
class Line
{
public:
    // The server is a member with its own initializer, so it already has a port here. The address
    // must be set before the chat connects, so a test makes the Line before it calls Enter.
    Line() { OrvaneConfig::Instance().ChatEndpoint = "127.0.0.1:" + std::to_string(server.Port()); }
    // The address is cleared so that later connections go to the hubs directly again. The handlers
    // go before Release, so that closing one end can't call into the other; hub is null if it was
    // never opened.
    ~Line()
    {
        OrvaneConfig::Instance().ChatEndpoint.clear();
        for (const auto& ends : all) // else both would hold each other for ever
            for (const auto& stream : {ends->player, ends->hub})
                if (stream) {
                    stream->onMessage = nullptr;
                    stream->onClosed = nullptr;
                    stream->Release();
                }
    }

    // While true, whatever a hub sends is dropped and the player's end closed instead. The way to
    // the hub stays open, so the service does what it was asked and only the answer is lost.
    bool breaks = false;

private:
    struct Ends
    {
        std::shared_ptr<RpcStream> player, hub;
        // What the player sent before the hub was open, in that order.
        std::vector<std::string> early;
    };
    // Pairs are added and not removed, so that the destructor reaches each of them.
    std::vector<std::shared_ptr<Ends>> all;

    // Path and ends are taken by value because they are needed after the wait, when the caller's
    // path may be gone.
    Task<> Connect(std::string path, std::shared_ptr<Ends> ends)
    {
        // Uses the service's own address and not the one set in the constructor, which would lead
        // back here.
        ends->hub = co_await Rpc::Open(OV::ChatEndpoint, path);
        ends->hub->onMessage = [this, ends](const std::string& bytes) {
            breaks ? ends->player->Release() : ends->player->Write(bytes);
        };
        ends->hub->onClosed = [ends](const RpcStatus&) { ends->player->Release(); };
        // Nothing is awaited between setting hub and this loop, so no later message can overtake
        // the early ones.
        for (const std::string& bytes : ends->early)
            ends->hub->Write(bytes);
    }
    // Declared last, so that the list its handler fills exists before the first connection and
    // outlives the server.
    Rpc::Server server{[this](const std::string& path, const std::shared_ptr<RpcStream>& player) {
        player->Welcome();
        const auto ends = all.emplace_back(std::make_shared<Ends>(player));
        player->onMessage = [ends](const std::string& bytes) {
            ends->hub ? ends->hub->Write(bytes) : ends->early.push_back(bytes);
        };
        // Closing passes on to the hub, if there is one yet.
        player->onClosed = [ends](const RpcStatus&) {
            if (ends->hub)
                ends->hub->Release();
        };
        // Comes after the handlers are set, so that what arrives while the hub is being opened is
        // caught in early.
        Connect(path, ends);
    }};
};

TEST_F(ChatSessionTest, WhatWasSaidAsTheLineBrokeIsNotToBeSaidAgain)
{
    Line line;
    Enter();
    OpenWhispers();
    Chat::SetWhisperConversationDesiredVisible_Game(true);
    EXPECT_TRUE(Wait(Chat::OpenWhisperConversationAsync_Game(other.request.PlayerId, other.name)));
    Chat::SetWhisperConversationVisible_Game(true);
    line.breaks = true;
    // Both texts reach the service, but the answers break the line. Each task must then stay open,
    // as a failure would make the player write the same again.
    const Task<bool> said = Chat::SendGlobalAsync("hello"), whispered = Chat::SendWhisperAsync_Game("psst");
    WaitUntil([] { return !Chat::IsReady() && !Chat::IsWhisperReady_Game(); });
    EXPECT_FALSE(said.IsDone() || whispered.IsDone());
    // Lets the next connection through, where both turn out to have been sent.
    line.breaks = false;
    EXPECT_TRUE(Wait(said));
    EXPECT_TRUE(Wait(whispered));

    line.breaks = true;
    // The same for a block: the service has set it, the answer is lost, and the task still ends
    // with success.
    const Task<bool> blocked = Chat::SetWhisperBlockedAsync_Game(other.request.PlayerId, other.name, true);
    WaitUntil([] { return !Chat::IsWhisperReady_Game(); });
    line.breaks = false;
    EXPECT_TRUE(Wait(blocked));
}

TEST_F(ChatSessionTest, PartnersCanBeLookedForWhileTheConnectionReturns)
{
    Enter();
    service->Kill();
    WaitUntil([] { return Chat::StatusText() == Lan::Get("Str_ChatReconnectingServer"); });
    // Fails at once while the service is down, but the wish is remembered: the channel is ready
    // later without another call.
    EXPECT_FALSE(Wait(Chat::EnsureCoopAsync_Game()));
    StartAgain();
    WaitUntil([] { return Chat::IsCoopReady_Game(); });

    constexpr int64_t kHour = 3'600'000;
    // Raises the event itself, as if the lines had come from the hub. One is two hours old and one
    // is new, and only the new one is kept.
    for (const int64_t age : {2 * kHour, int64_t{0}}) {
        ChatMessage line;
        line.Channel = ChatRules::kCoop;
        line.Uid = "a";
        line.Text = "1234";
        line.UnixMs = Time::UtcMilliseconds() - age;
        OV::OnChatMessage.Raise(line);
    }
    EXPECT_EQ(Chat::GetCoopMessages_Game().size(), 1u) << "the older room is gone";
}

TEST_F(ChatSessionTest, Whispers)
{
    Enter();
    OpenWhispers();
    const std::string uid = other.request.PlayerId;
    EXPECT_EQ(Chat::WhisperStatusText_Game(), Lan::Get("Str_ChatWhisperChooseUser"));
    EXPECT_TRUE(OtherWhispers("are you there?"));
    EXPECT_TRUE(OtherWhispers("hello?"));
    WaitUntil([] { return Chat::TotalUnreadWhispers_Game() == 2; });
    EXPECT_EQ(Chat::TryGetLatestUnreadWhisperTarget_Game()->UserId, uid);
    EXPECT_EQ(Chat::PreviewText(), "[" + Lan::Get("Str_ChatWhisper") + "] " + other.name + "  hello?");

    // In turn: himself, an id with a slash, no name, a name that begins with a space and one with
    // a line break. None of them may become the chosen partner.
    for (const auto& [id, name] :
         {std::pair<std::string, std::string>{OV::UserId(), "me"}, {"a/b", "x"}, {uid, ""}, {uid, " x"}, {uid, "a\nb"}})
        EXPECT_FALSE(Wait(Chat::OpenWhisperConversationAsync_Game(id, name)));
    EXPECT_FALSE(Chat::HasSelectedWhisperTarget_Game());
    EXPECT_EQ(Chat::WhisperStatusText_Game(), Lan::Get("Str_ChatWhisperInvalidTarget"));

    Chat::SetWhisperConversationDesiredVisible_Game(true);
    // Opening the same partner twice, as with a double tap, must not make either call fail.
    const Task<bool> first = Chat::OpenWhisperConversationAsync_Game(uid, other.name);
    const Task<bool> second = Chat::OpenWhisperConversationAsync_Game(uid, other.name);
    EXPECT_EQ(Chat::WhisperStatusText_Game(), Lan::Get("Str_ChatWhisperLoadingConversation"));
    EXPECT_TRUE(Wait(first) && Wait(second));
    EXPECT_FALSE(Wait(Chat::SendWhisperAsync_Game("unseen"))); // the conversation isn't on the screen
    // Only now is the conversation really seen, so the two waiting whispers count as read and
    // writing is allowed.
    Chat::SetWhisperConversationVisible_Game(true);
    EXPECT_EQ(Chat::TotalUnreadWhispers_Game(), 0);
    EXPECT_TRUE(Chat::CanSendSelectedWhisper_Game());
    EXPECT_TRUE(Wait(Chat::SendWhisperAsync_Game("here!")));
    EXPECT_TRUE(OtherWhispers("good"));
    // The two from before he opened it, his answer and the new one.
    WaitUntil([] { return Chat::GetSelectedWhisperMessages_Game().size() == 4; });
    EXPECT_EQ(TextsOf(Chat::GetSelectedWhisperMessages_Game()), (Texts{"are you there?", "hello?", "here!", "good"}));
    EXPECT_EQ(Chat::TotalUnreadWhispers_Game(), 0);
    // The service hears of the reading a little later, so it is asked up to 20 times, a tenth of a
    // second apart.
    for (int tries = 20; tries > 0 && UnreadAtTheService() != 0; --tries)
        Wait(Until([end = Time::RealNow() + 0.1] { return Time::RealNow() >= end; }));
    EXPECT_EQ(UnreadAtTheService(), 0);

    // Nothing tells the game of the new name; it learns it by sending the next whisper.
    Database(folder / "service.db").Do("UPDATE account SET nickname = 'Renamed' WHERE id = ?", uid);
    EXPECT_TRUE(Wait(Chat::SendWhisperAsync_Game("who?")));
    EXPECT_EQ(Chat::SelectedWhisperTargetNickname_Game(), "Renamed");
    const std::string mine = "[" + Lan::Get("Str_ChatWhisper") + "] " + OV::Nickname() + "  who?";
    EXPECT_EQ(Chat::PreviewText(), mine);

    // What comes while he looks elsewhere is unread, and stays so when the list comes again.
    Chat::SetWhisperConversationDesiredVisible_Game(false);
    EXPECT_TRUE(OtherWhispers("one more"));
    WaitUntil([] { return Chat::TotalUnreadWhispers_Game() == 1; });
    // Loading the list anew must neither count the whisper twice nor take it for read.
    EXPECT_TRUE(Wait(Chat::RefreshWhisperConversationsAsync_Game()));
    EXPECT_EQ(Chat::TotalUnreadWhispers_Game(), 1);

    Chat::SetWhisperConversationDesiredVisible_Game(true);
    Chat::SetWhisperConversationVisible_Game(true);
    // A block by the player stops both directions: he can't write and isn't reached. Once it is
    // lifted he can write again.
    EXPECT_TRUE(Wait(Chat::SetWhisperBlockedAsync_Game(uid, other.name, true)));
    EXPECT_FALSE(Wait(Chat::SendWhisperAsync_Game("no")));
    EXPECT_EQ(Chat::WhisperStatusText_Game(), Lan::Get("Str_ChatWhisperBlocked"));
    EXPECT_FALSE(OtherWhispers("why?"));
    EXPECT_TRUE(Wait(Chat::SetWhisperBlockedAsync_Game(uid, other.name, false)));
    WaitUntil([] { return Chat::CanSendSelectedWhisper_Game(); });

    Chat::SetWhisperConversationDesiredVisible_Game(false);
    EXPECT_TRUE(OtherWhispers("farewell"));
    WaitUntil([] { return Chat::TotalUnreadWhispers_Game() == 1; });
    // The account vanishes while its whisper is still unread. Opening the conversation fails, but
    // has to clear the count.
    Database(folder / "service.db").Do("DELETE FROM account WHERE id = ?", uid);
    EXPECT_FALSE(Wait(Chat::OpenWhisperConversationAsync_Game(uid, "Renamed")));
    EXPECT_EQ(Chat::TotalUnreadWhispers_Game(), 0) << "nobody can ever read it";
}

// The partner has blocked him, and unblocks him while the conversation is open.
TEST_F(ChatSessionTest, WhoWritesCanBeAnswered)
{
    Enter();
    OpenWhispers();
    Chat::SetWhisperConversationDesiredVisible_Game(true);
    EXPECT_TRUE(Wait(Chat::OpenWhisperConversationAsync_Game(other.request.PlayerId, other.name)));
    Chat::SetWhisperConversationVisible_Game(true);
    // The second round lifts the block, yet sending still fails, because the player's side isn't
    // told. Only the whisper that comes afterwards shows him that he can answer.
    for (const bool isBlocked : {true, false}) {
        const WhisperBlockRequest_Game block{OV::UserId(), OV::Nickname(), isBlocked};
        EXPECT_TRUE(OtherAsks<WhisperBlockResult_Game>("SetBlockedAsync", block).Ok);
        EXPECT_FALSE(Wait(Chat::SendWhisperAsync_Game("friends?")));
    }
    EXPECT_TRUE(OtherWhispers("friends"));
    WaitUntil([] { return Chat::CanSendSelectedWhisper_Game(); });
}

TEST_F(ChatSessionTest, KeepsWhispersOverABreak)
{
    Enter();
    OpenWhispers();
    const std::string uid = other.request.PlayerId;
    Chat::SetWhisperConversationDesiredVisible_Game(true);
    EXPECT_TRUE(Wait(Chat::OpenWhisperConversationAsync_Game(uid, other.name)));
    Chat::SetWhisperConversationVisible_Game(true);
    EXPECT_TRUE(Wait(Chat::SendWhisperAsync_Game("one")));

    service->Kill();
    WaitUntil([] { return Chat::WhisperStatusText_Game() == Lan::Get("Str_ChatReconnectingServer"); });
    EXPECT_FALSE(Chat::CanSendSelectedWhisper_Game());
    // Whispers may have come during the break, so the list on the screen can't be taken as
    // complete.
    EXPECT_TRUE(Chat::SelectedWhisperHistoryNeedsRefresh_Game());
    StartAgain();
    WaitUntil([this] { return other.whispers->Connected(); });
    EXPECT_TRUE(OtherWhispers("two")); // perhaps before he is back
    // The conversation that he looks at is back by itself.
    WaitUntil([] { return Chat::CanSendSelectedWhisper_Game(); });
    EXPECT_TRUE(Wait(Chat::SendWhisperAsync_Game("three")));
    // Whether "two" came through the history or as a new whisper, it must stand once and between
    // the others.
    EXPECT_EQ(TextsOf(Chat::GetSelectedWhisperMessages_Game()), (Texts{"one", "two", "three"}));

    // What he read just as the connection broke isn't unread when it is back.
    EXPECT_TRUE(OtherWhispers("four"));
    WaitUntil([] { return Chat::GetSelectedWhisperMessages_Game().size() == 4; });
    // Cuts the connection right after "four" was shown, perhaps before the service knew that it
    // was read. The count at the end must be 1, for "five" alone, and not 2.
    OV::WhisperDisconnect_Game();
    Chat::SetWhisperConversationDesiredVisible_Game(false);
    EXPECT_TRUE(OtherWhispers("five"));
    EXPECT_TRUE(Wait(Chat::EnsureWhisperAsync_Game()));
    EXPECT_EQ(Chat::TotalUnreadWhispers_Game(), 1);
}

TEST_F(ChatSessionTest, TalksInTheGuild)
{
    Enter();
    EXPECT_FALSE(Wait(Chat::EnsureGuildAsync_Game()));
    EXPECT_EQ(Chat::GuildStatusText_Game(), Lan::Get("Str_ChatGuildNotMember"));
    EXPECT_FALSE(Wait(Chat::SendGuildAsync_Game("anybody?")));

    // A guild of which the chat knows nothing costs the player one interruption, not one every few seconds.
    OV::ApplyChatIdentity_Game(OV::Nickname(), "elms");
    EXPECT_FALSE(Wait(Chat::EnsureGuildAsync_Game()));
    EXPECT_EQ(Chat::GuildStatusText_Game(), Lan::Get("Str_ChatGuildJoinFailed"));
    EXPECT_TRUE(Chat::IsReady());
    // The first try may have cost a connection, which is back by now. The second must leave this
    // one alone.
    const int interrupted = OV::ChatConnectionIdentity_Game();
    EXPECT_FALSE(Wait(Chat::EnsureGuildAsync_Game()));
    EXPECT_EQ(OV::ChatConnectionIdentity_Game(), interrupted);

    Database database(folder / "service.db");
    const std::string me = OV::UserId();
    database.Do("INSERT INTO guild (id, name, master, country, places) VALUES ('oaks', 'Oaks', ?, 0, 10)", me);
    // Both join behind the service's back, so neither connection knows of it yet.
    for (const std::string& member : {me, other.request.PlayerId})
        database.Do("INSERT INTO guild_member (user, guild, joined) VALUES (?, 'oaks', '')", member);

    // The game connects by itself whatever isn't, and reads the guild anew when another member's game says so.
    ChatManager& manager = ChatManager::instance();
    manager.JoinGuildChannel();
    WaitUntil([&] { return manager.isConnected(); });
    const int connection = OV::ChatConnectionIdentity_Game();
    EXPECT_TRUE(Chat::IsReady() && Chat::IsWhisperReady_Game());
    EXPECT_EQ(Chat::GuildStatusText_Game(), Lan::Get("Str_ChatGuildNoMessages"));
    // His connection is older than his membership, so he renews his profile before he joins the
    // guild's channel.
    Wait(other.chat->RefreshNicknameAsync());
    Wait(other.chat->JoinAsync(ChatRules::kGuild));

    // Only games write marks.
    EXPECT_TRUE(Wait(Chat::SendGuildAsync_Game(" <SYS> [REFRESH][SYS2]boo")));
    EXPECT_FALSE(Wait(Chat::SendGuildAsync_Game("[REFRESH]")));
    // Arrives as an ordinary line and not as one of the system.
    manager.SendHighlightMessage("Ann brought gold"); // the service knows of no such deed
    WaitUntil([&] { return manager.messageHistory().size() == 2; });
    EXPECT_EQ(manager.messageHistory()[0].message, "boo");
    EXPECT_FALSE(manager.messageHistory()[0].isSystem);
    EXPECT_EQ(manager.messageHistory()[1].message, "Ann brought gold");
    EXPECT_FALSE(manager.messageHistory()[1].isSystem);

    // However often a member tells the others to read the guild, they do so at most every few seconds.
    struct Listener
    {
        int heard = 0;
        void OnGuildChanged() { ++heard; }
    } listener;
    // The listener is a local object, so it must be removed again before the test ends.
    EventManager::Add_Event(UEventType::GuildChanged, &listener, &Listener::OnGuildChanged);
    // The first two are only marks and add no line, so the history grows from two to three. All
    // three ask for the guild to be read, but at most two events may come of it.
    for (const char* text : {"[REFRESH]", "[REFRESH]", "[SYSR]Bo left"})
        EXPECT_TRUE(OtherSays(text, ChatRules::kGuild));
    WaitUntil([&] { return manager.messageHistory().size() == 3; });
    EXPECT_EQ(manager.messageHistory()[2].message, "Bo left");
    WaitUntil([&] { return listener.heard > 0; });
    EXPECT_LE(listener.heard, 2); // and once more when they have found something new
    EventManager::Remove_Event(UEventType::GuildChanged, &listener, &Listener::OnGuildChanged);

    database.Do("DELETE FROM guild_member WHERE user = ?", me);
    manager.JoinGuildChannel();
    WaitUntil([] { return Chat::GuildStatusText_Game() == Lan::Get("Str_ChatGuildNotMember"); });
    EXPECT_TRUE(manager.messageHistory().empty());
    // Leaving the guild must not cost a new connection, or the global chat and the whispers would
    // be interrupted too.
    EXPECT_EQ(OV::ChatConnectionIdentity_Game(), connection); // his other channels have noticed nothing
}

TEST_F(ChatSessionTest, WhoIsExpelledUnheardLearnsItSoon)
{
    Enter();
    ChatManager::instance().Init();
    Database database(folder / "service.db");
    database.Do("INSERT INTO guild (id, name, master, country, places) VALUES ('oaks', 'Oaks', ?, 0, 10)",
                other.request.PlayerId);
    database.Do("INSERT INTO guild_member (user, guild, joined) VALUES (?, 'oaks', '')", OV::UserId());
    ASSERT_TRUE(Wait(API::RefreshGuildCache()));
    WaitUntil([] { return Chat::IsGuildReady_Game(); });
    // Done in the database, so no message tells him. Renewing the profile is what has to bring it
    // to light, until the game's own copy of the guild says that he is outside.
    database.Do("DELETE FROM guild_member");
    CloudManager::RefreshChatProfile_Game(); // as after a break
    WaitUntil(GuildCache::IsOutside);
}

TEST_F(ChatSessionTest, ForgetsWhoSignsOut)
{
    Enter();
    EXPECT_TRUE(Wait(Chat::SendGlobalAsync("mine")));
    WaitUntil([] { return Chat::GetGlobalMessages().size() == 1; });
    // Still under way when the session ends. It has to finish with false instead of waiting for an
    // answer.
    const Task<bool> sent = Chat::SendGlobalAsync("too late");
    CloudManager::ClearSession();
    // All of this must hold at once, before the loop runs again, so that the next player sees
    // nothing of the last.
    EXPECT_FALSE(Chat::IsEnabled());
    EXPECT_TRUE(Chat::GetGlobalMessages().empty());
    EXPECT_EQ(Chat::CurrentGlobalChannelNumber(), 0);
    EXPECT_EQ(Chat::StatusText(), Lan::Get("Str_ChatWaiting"));
    EXPECT_FALSE(Wait(sent));
    // Without a session nothing may connect again.
    EXPECT_FALSE(Wait(Chat::EnsureGlobalAsync()));
    EXPECT_FALSE(OV::ChatConnected());
}

} // namespace
