// The chat as the game sees it, with the real service and another player in it.
#include "core/sdk/identity_sdk.h"
#include "rules/text/lan.h"
#include "session/chat/chat_client.h"
#include "session/chat/chat_local_block.h"
#include "session/chat/chat_manager.h"
#include "session/chat/game_chat_session.h"
#include "session/chat/ov.h"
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

        static Task<ChatAuthRequest> Identify(ChatAuthRequest request) { co_return request; }
        HubAccess Access() const
        {
            return {.address = [] { return OV::ChatEndpoint; }, .request = [this] { return Identify(request); }};
        }
    };
    ChatSessionTest() { Chat::ResetFeatureToggle(); }
    ~ChatSessionTest() override
    {
        Chat::ResetFeatureToggle();
        if (other.chat)
            other.chat->Dispose();
    }

    void Enter()
    {
        ASSERT_TRUE(SignIn() && Wait(CloudManager::EnsureChatIdentity_Game()));
        other.request = {"", Wait(Sdk::identity->Token(false)), OV::UserId(), "English"};
        other.name = OV::Nickname();
        CloudManager::ClearSession();
        Preferences::DeleteAll();
        LocalSaving::SetNull();
        ASSERT_TRUE(SignIn());
        Chat::RefreshAvailabilityFromProgress();
        ASSERT_TRUE(Chat::IsEnabled());

        ASSERT_TRUE(Wait(Chat::EnsureGlobalAsync()));
        other.chat = std::make_shared<ChatClient>(other.Access());
        ASSERT_TRUE(Wait(other.chat->Connect()).Ok);
        ASSERT_TRUE(Wait(other.chat->JoinGlobal(Chat::CurrentGlobalChannelNumber())).Ok);
    }
    template <class Condition>
    void WaitUntil(Condition condition, double seconds = 15)
    {
        const double end = Time::RealNow() + seconds;
        while (!condition() && Time::RealNow() < end)
            Step();
        EXPECT_TRUE(condition()) << Chat::StatusText();
    }
    static Texts TextsOf(const std::vector<ChatMessage>& lines)
    {
        Texts texts;
        for (const ChatMessage& line : lines)
            texts.push_back(line.Text);
        return texts;
    }
    bool OtherSays(const std::string& text, const char* channel = ChatRules::kGlobal)
    {
        return Wait(other.chat->Send(channel, text)).Ok;
    }

    Other other;
};

TEST_F(ChatSessionTest, TalksInTheGlobalChannel)
{
    Enter();
    EXPECT_TRUE(Chat::IsReady());
    EXPECT_EQ(Chat::CurrentGlobalChannelNumber(), 1);
    EXPECT_TRUE(Wait(Chat::SendGlobalAsync("  <b>hello</b> ")));
    EXPECT_TRUE(OtherSays("안녕하세요"));
    WaitUntil([] { return Chat::GetGlobalMessages().size() == 2; });
    const std::vector<ChatMessage> lines = Chat::GetGlobalMessages();
    EXPECT_EQ(TextsOf(lines), (Texts{"[b]hello[/b]", "안녕하세요"}));
    EXPECT_TRUE(Chat::IsMine(lines[0]) && !Chat::IsMine(lines[1]));
    EXPECT_EQ(Chat::PreviewText(), other.name + "  안녕하세요");
    EXPECT_EQ(Chat::StatusText(), "");

    ChatLocalBlock_Game::Set(other.request.PlayerId, other.name, true);
    EXPECT_EQ(ChatLocalBlock_Game::Mask(lines)[1].Text, Lan::Get("Str_ChatBlocked"));
    EXPECT_EQ(ChatLocalBlock_Game::Mask(lines)[0].Text, "[b]hello[/b]");
    ChatLocalBlock_Game::Set(other.request.PlayerId, other.name, false);

    // Blank text is no line; the sixth of a few seconds waits.
    EXPECT_FALSE(Wait(Chat::SendGlobalAsync(" \n ")));
    EXPECT_EQ(Chat::StatusText(), "");
    for (int i = 2; i <= 5; ++i)
        EXPECT_TRUE(Wait(Chat::SendGlobalAsync("more")));
    EXPECT_FALSE(Wait(Chat::SendGlobalAsync("too much")));
    EXPECT_NE(Chat::StatusText().find("s"), std::string::npos);
    EXPECT_NE(Chat::StatusText(), Lan::Get("Str_ChatRateLimited"));
}

TEST_F(ChatSessionTest, ChangesTheChannel)
{
    Enter();
    EXPECT_TRUE(OtherSays("in the first"));
    WaitUntil([] { return Chat::GetGlobalMessages().size() == 1; });
    EXPECT_GE(Wait(Chat::GetGlobalChannelsAsync()).size(), 5u);
    EXPECT_FALSE(Wait(Chat::SwitchGlobalChannelAsync(0)));
    EXPECT_TRUE(Wait(Chat::SwitchGlobalChannelAsync(1)));

    const Task<bool> moved = Chat::SwitchGlobalChannelAsync(3), another = Chat::SwitchGlobalChannelAsync(2);
    EXPECT_TRUE(Chat::IsSwitchingGlobalChannel());
    EXPECT_FALSE(Wait(Chat::SendGlobalAsync("where am I?"))); // nobody knows who would read it
    EXPECT_TRUE(Wait(moved));
    EXPECT_FALSE(Wait(another));
    EXPECT_EQ(Chat::CurrentGlobalChannelNumber(), 3);
    EXPECT_TRUE(Chat::GetGlobalMessages().empty());
    EXPECT_EQ(Chat::StatusText(), Lan::Get("Str_ChatNoMessages"));
    EXPECT_FALSE(Wait(Chat::SwitchGlobalChannelAsync(1000)));
    EXPECT_EQ(Chat::CurrentGlobalChannelNumber(), 3);

    // Another language is another connection, in the same channel.
    EXPECT_TRUE(Wait(Chat::SendGlobalAsync("still here")));
    WaitUntil([] { return Chat::GetGlobalMessages().size() == 1; });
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
    EXPECT_TRUE(Wait(other.chat->SwitchGlobal(2)).Ok);
    EXPECT_TRUE(OtherSays("one"));
    EXPECT_TRUE(Wait(Chat::SendGlobalAsync("two")));
    EXPECT_TRUE(Wait(Chat::SendRoomInviteAsync_Game("1234", [] { return true; })));
    WaitUntil([] { return Chat::GetGlobalMessages().size() == 2 && Chat::GetCoopMessages_Game().size() == 1; });

    service->Kill(); // before these lines have reached the disk
    WaitUntil([] { return Chat::StatusText() == Lan::Get("Str_ChatReconnectingServer"); });
    EXPECT_FALSE(Wait(Chat::SendGlobalAsync("lost?")));
    Connect();
    WaitUntil([] { return Chat::IsReady() && Chat::IsCoopReady_Game(); }, 30);
    WaitUntil([this] { return other.chat->Connected() && other.chat->GlobalChannelNumber() == 2; }, 30);
    EXPECT_EQ(Chat::CurrentGlobalChannelNumber(), 2);
    EXPECT_TRUE(Wait(Chat::SendGlobalAsync("three")));
    EXPECT_TRUE(OtherSays("four"));
    WaitUntil([] { return Chat::GetGlobalMessages().size() == 4; });
    EXPECT_EQ(TextsOf(Chat::GetGlobalMessages()), (Texts{"one", "two", "three", "four"}));
    EXPECT_EQ(Chat::GetCoopMessages_Game().size(), 1u);
}

TEST_F(ChatSessionTest, ForgetsWhoSignsOut)
{
    Enter();
    EXPECT_TRUE(Wait(Chat::SendGlobalAsync("mine")));
    WaitUntil([] { return Chat::GetGlobalMessages().size() == 1; });
    const Task<bool> sent = Chat::SendGlobalAsync("too late");
    CloudManager::ClearSession();
    EXPECT_FALSE(Chat::IsEnabled());
    EXPECT_TRUE(Chat::GetGlobalMessages().empty());
    EXPECT_EQ(Chat::CurrentGlobalChannelNumber(), 0);
    EXPECT_EQ(Chat::StatusText(), Lan::Get("Str_ChatWaiting"));
    EXPECT_FALSE(Wait(sent));
    EXPECT_FALSE(Wait(Chat::EnsureGlobalAsync()));
    EXPECT_FALSE(OV::ChatConnected());
}

} // namespace
