// The chat's connection against the real service.
#include "core/sdk/identity_sdk.h"
#include "engine/storage/database.h"
#include "session/ov/ov.h"
#include "session/session_fixture.h"

#include <fmt/format.h>

namespace {

// Every chat event ends up as a short text in one list, so a test can compare messages, connection
// changes and rejoined channels in the order they came. The constructor subscribes before anything
// connects, Enter brings the player into the chat, and WaitFor runs the loop until a text is
// there.
class ChatTest : public SessionTest
{
protected:
    ChatTest()
    {
        // A line without text is recorded by its channel, so that it too leaves something to wait
        // for.
        subscriptions.push_back(OV::OnChatMessage.Add(
            [this](const ChatMessage& line) { heard.push_back(line.Text.empty() ? line.Channel : line.Text); }));
        subscriptions.push_back(OV::OnChatConnectionChanged.Add(
            [this](bool isConnected) { heard.push_back(isConnected ? "up" : "down"); }));
        subscriptions.push_back(
            OV::OnChatChannelRejoined.Add([this](const std::string& channel, const std::vector<ChatMessage>& lines) {
                // Only the number of lines is kept: one line in "global" gives "global: 1 lines".
                heard.push_back(fmt::format("{}: {} lines", channel, lines.size()));
            }));
    }
    ~ChatTest() override
    {
        // The callbacks write to members of this fixture, so they have to stop before it is gone.
        for (Subscription& subscription : subscriptions)
            subscription.Stop();
    }

    // Each step needs the one before it, and the first that fails ends the chain with false.
    bool Enter()
    {
        return SignIn() && Wait(CloudManager::EnsureChatIdentity_Game()) && Wait(OV::ChatConnect("Korean"));
    }
    // The whole list is searched, so a text heard earlier ends the wait at once. Clear the list
    // before waiting for a text that may already be in it.
    void WaitFor(const std::string& what)
    {
        while (std::ranges::find(heard, what) == heard.end())
            Step();
    }

    using Texts = std::vector<std::string>;
    Texts heard;
    // Tests add their own subscriptions here, so that the destructor stops them too.
    std::vector<Subscription> subscriptions;
};

// A break keeps the connection's identity and its channels; a disconnect gives up both.
TEST_F(ChatTest, TalksAndComesBackAfterABreak)
{
    ASSERT_TRUE(Enter());
    EXPECT_EQ(Wait(OV::ChatJoinGlobalChannel(3)).ChannelNumber, 3);
    EXPECT_TRUE(Wait(OV::ChatJoinCoop_Game()));
    EXPECT_TRUE(Wait(OV::ChatSendGlobalWithResult_Game("안녕하세요")).Ok);
    WaitFor("안녕하세요");
    const int connection = OV::ChatConnectionIdentity_Game();
    service.reset(); // ends in order, so the line gets to the disk

    // The chat learns of the loss only while the loop runs, so its state is checked after this.
    WaitFor("down");
    EXPECT_FALSE(OV::ChatConnected());
    // What is sent during the break is refused, not kept for later.
    EXPECT_EQ(Wait(OV::ChatSendGlobalWithResult_Game("lost")).Error, 1);
    EXPECT_FALSE(Wait(OV::ChatJoinCoop_Game()));
    Loop::Step(3); // one attempt in vain
    Connect();     // on another port
    // Drops the greeting and "down". The chat gets no chance to reconnect before this, so the list
    // starts with "up".
    heard.clear();
    WaitFor("global: 1 lines");
    // The global channel comes last, which is why the wait above is for it. Its one line is the
    // greeting from before the break; "lost" is not counted. The failed join of the coop channel
    // did not undo the earlier one.
    EXPECT_EQ(heard,
              (Texts{"up", "coop-recruitment: 0 lines", "friend-news", "mail-news", "[REFRESH]", "global: 1 lines"}))
        << "what others did meanwhile shows, too";
    EXPECT_EQ(OV::ChatConnectionIdentity_Game(), connection);
    // Asked for 0, the service gives channel 1, not the 3 from before.
    EXPECT_EQ(Wait(OV::ChatJoinGlobalChannel(0)).ChannelNumber, 1);

    OV::ChatDisconnect();
    EXPECT_EQ(OV::ChatConnectionIdentity_Game(), 0);
    heard.clear();
    EXPECT_TRUE(Wait(OV::ChatConnect("Korean")));
    EXPECT_NE(OV::ChatConnectionIdentity_Game(), connection);
    WaitFor("up");
    EXPECT_EQ(heard, Texts{"up"}); // and nothing from the old connection
}

// The ban is written straight into the service's database, so the chat learns of it only by being
// refused.
TEST_F(ChatTest, GivesUpWhenHeIsNotTakenAnyMore)
{
    ASSERT_TRUE(Enter());
    const auto set = [this](const char* sql) { Database(folder / "service.db").Do(sql); };
    int givenUp = 0;
    subscriptions.push_back(OV::OnChatGivenUp.Add([&givenUp] { ++givenUp; }));
    set("UPDATE account SET banned = 1");
    EXPECT_FALSE(Wait(OV::ChatRefreshNickname())); // and the next attempt to connect is the last
    while (!givenUp)
        Step();
    EXPECT_EQ(OV::ChatConnectionIdentity_Game(), 0);
    set("UPDATE account SET banned = 0");
    // Lifting the ban is not enough: having given up holds until the save is loaded again and the
    // identity renewed.
    EXPECT_FALSE(Wait(OV::ChatConnect("Korean"))); // not in this session
    ASSERT_TRUE(LoadSave() && Wait(CloudManager::EnsureChatIdentity_Game()));
    EXPECT_TRUE(Wait(OV::ChatConnect("Korean")));

    // An invalid token is replaced at the next attempt.
    OV::ChatDisconnect();
    // The user's id with ".old" added is no valid token. Unlike after the ban, a renewed identity
    // is enough here, without loading the save.
    Wait(Sdk::identity->SignInWithCustomToken(OV::UserId() + ".old"));
    EXPECT_FALSE(Wait(OV::ChatConnect("Korean")));
    EXPECT_TRUE(Wait(CloudManager::EnsureChatIdentity_Game()) && Wait(OV::ChatConnect("Korean")));
}

// The player joins under his old name. The new one is then set both in the service and in the
// chat, and the next line has to bear it.
TEST_F(ChatTest, SendsUnderThePresentName)
{
    ASSERT_TRUE(Enter());
    Wait(OV::ChatJoinGlobal());
    Database(folder / "service.db").Do("UPDATE account SET nickname = 'Nobody'");
    OV::ApplyChatIdentity_Game("Nobody", "");
    bool wasAsked = false;
    const auto refuse = [&wasAsked] { return wasAsked = true, false; };
    // The check passed as the last argument can still stop a line. Error 1 also stands for a
    // missing connection, so wasAsked proves that the check was the reason.
    EXPECT_EQ(Wait(OV::ChatSendWithResult_Game("global", "not now", refuse)).Error, 1);
    EXPECT_TRUE(wasAsked);
    std::string sender;
    subscriptions.push_back(OV::OnChatMessage.Add([&sender](const ChatMessage& line) { sender = line.Nickname; }));
    EXPECT_TRUE(Wait(OV::ChatSendGlobal("hello")));
    WaitFor("hello");
    EXPECT_EQ(sender, "Nobody");
}

TEST_F(ChatTest, WhispersAndFindsPlayers)
{
    ASSERT_TRUE(Enter());
    subscriptions.push_back(OV::OnWhisperConnectionChanged_Game.Add(
        [this](bool isConnected) { heard.push_back(isConnected ? "whispers up" : "whispers down"); }));
    // Ben has no account yet and whispers are not connected. The failed answer still carries the
    // name that was passed in.
    const WhisperOpenResult_Game nothing = Wait(OV::WhisperOpenConversation_Game("ben", "Ben"));
    EXPECT_EQ(nothing.Error, 1);
    EXPECT_EQ(nothing.SendRestriction, 1);
    EXPECT_EQ(nothing.TargetNickname, "Ben");

    Database(folder / "service.db")
        .Do("INSERT INTO account (id, kind, identity, nickname, created) VALUES ('ben', 1, 'x', 'Ben', '')");
    const auto [found, error] = Wait(OV::SearchChatUser_Game("Ben"));
    ASSERT_TRUE(found && found->size() == 1);
    EXPECT_EQ(found->front().UserId, "ben");
    // Names are matched by case, and "ben" is only his id. Finding nobody gives an empty list, not
    // a missing one.
    EXPECT_TRUE(Wait(OV::SearchChatUser_Game("ben")).first->empty());
    EXPECT_EQ(Wait(OV::GetChatHeroIds_Game({OV::UserId(), "ben"})).value().at(OV::UserId()), 101);

    EXPECT_TRUE(Wait(OV::WhisperConnect_Game("Korean")));
    WaitFor("whispers up");
    const WhisperSendResult_Game sent = Wait(OV::WhisperSend_Game("ben", "Ben", "hello"));
    ASSERT_TRUE(sent.Message);
    EXPECT_EQ(sent.Message->HeroId, 101);
    // Sending is enough to start a conversation; opening one had failed.
    EXPECT_EQ(Wait(OV::WhisperGetConversations_Game()).Conversations.size(), 1u);
    OV::WhisperDisconnect_Game();
    OV::WhisperDisconnect_Game();
    // The second disconnect finds nothing to end and must not be announced.
    EXPECT_EQ(std::ranges::count(heard, "whispers down"), 1);
}

TEST_F(ChatTest, TellsWhyThereIsNoTranslation)
{
    using Shared::OVError;
    namespace Errors = Shared::OVErrors;
    ASSERT_TRUE(SignIn());
    std::string sent;
    HttpReply reply;
    // Both locals are captured by reference: a test changes reply for the next request and reads
    // in sent what went out last.
    intercept = [&](const HttpRequest& request) {
        sent = request.body;
        return reply;
    };
    // Gives the translation or the error's name, so one comparison covers both. The source
    // language is unknown on purpose.
    const auto translate = [](const std::string& text, const std::string& to = "English") {
        const auto [translated, error] = Wait(OV::TranslateChat(text, to, "Klingon"));
        return error == Errors::None ? translated : error.ToString();
    };
    EXPECT_EQ(translate("  "), "ChatTranslationInvalid");
    EXPECT_EQ(translate(std::string(201, 'x')), "ChatTranslationInvalid");
    EXPECT_EQ(translate("x", "Klingon"), "ChatTranslationInvalid");
    // All three were refused before any request was made.
    EXPECT_EQ(sent, "");

    struct Case
    {
        int status;
        const char *body, *result;
    };
    // A translation counts only with status 200 and when something is left after trimming. An
    // error named in the body is passed on; anything else becomes "unavailable".
    for (const auto& [status, body, result] :
         {Case{200, R"({"Result":" hello "})", "hello"}, Case{200, R"({"Result":" "})", "ChatTranslationUnavailable"},
          Case{500, R"({"Result":"hello"})", "ChatTranslationUnavailable"},
          Case{500, R"({"Code":{"Name":"ChatTranslationRateLimited"}})", "ChatTranslationRateLimited"},
          Case{200, "<html>", "ChatTranslationUnavailable"}, Case{200, "", "ChatTranslationUnavailable"}}) {
        reply = {.status = status, .body = body};
        EXPECT_EQ(translate(" 안녕 "), result) << body;
    }
    // The text goes out trimmed, and the unknown source language as an empty one, whereas an
    // unknown target is refused.
    EXPECT_EQ(sent, R"({"text":"안녕","targetLanguage":"English","sourceLanguage":""})");

    intercept = {};
    EXPECT_EQ(translate("안녕"), "ChatTranslationUnavailable"); // the service has no translator
    // Nothing answers at this address, and that is told apart from a service that can't translate.
    OrvaneConfig::Instance().ServerDomainLocal = "http://127.0.0.1:1";
    EXPECT_EQ(translate("안녕"), "NetworkError");
}

} // namespace
