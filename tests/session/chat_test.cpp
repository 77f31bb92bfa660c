// The chat's connection against the real service.
#include "engine/device/log.h"
#include "session/chat/ov.h"
#include "session/session_fixture.h"

namespace {

class ChatTest : public SessionTest
{
protected:
    ChatTest()
    {
        subscriptions.push_back(OV::OnChatMessage.Add([this](const ChatMessage& line) { heard.push_back(line.Text); }));
        subscriptions.push_back(OV::OnChatConnectionChanged.Add(
            [this](bool isConnected) { heard.push_back(isConnected ? "up" : "down"); }));
        subscriptions.push_back(
            OV::OnChatChannelRejoined.Add([this](const std::string& channel, const std::vector<ChatMessage>& lines) {
                heard.push_back(fmt::format("{}: {} lines", channel, lines.size()));
            }));
    }
    ~ChatTest() override
    {
        for (Subscription& subscription : subscriptions)
            subscription.Stop();
    }

    bool Enter()
    {
        return SignIn() && Wait(CloudManager::EnsureChatIdentity_Game()) && Wait(OV::ChatConnect("Korean"));
    }
    void WaitFor(const std::string& what)
    {
        while (std::ranges::find(heard, what) == heard.end())
            Step();
    }

    std::vector<std::string> heard;
    std::vector<Subscription> subscriptions;
};

TEST_F(ChatTest, TalksInAChannelAndComesBackAfterABreak)
{
    ASSERT_TRUE(Enter());
    EXPECT_TRUE(OV::ChatConnected());
    const ChatGlobalJoinResult joined = Wait(OV::ChatJoinGlobalChannel(3));
    EXPECT_EQ(joined.ChannelNumber, 3);
    EXPECT_EQ(joined.Population, 1);
    EXPECT_TRUE(Wait(OV::ChatSendGlobalWithResult_Game("안녕하세요")).Ok);
    WaitFor("안녕하세요");
    Loop::Step(1.5f);
    const auto start = std::chrono::steady_clock::now(); // until the line is on the disk
    while (std::chrono::steady_clock::now() - start < std::chrono::milliseconds(1200))
        Step();

    heard.clear();
    service->Kill();
    WaitFor("down");
    Connect();
    WaitFor("global: 1 lines");
    EXPECT_EQ(heard, (std::vector<std::string>{"down", "up", "global: 1 lines"}));
}

} // namespace
