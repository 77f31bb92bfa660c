// The chat's client against a hub that answers as a test says.
#include "frames.h"
#include "session/chat/chat_client.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

namespace {

// The fixture runs a client against an Rpc server on the local machine. The server looks up the
// reply in answers by method number, counts the call and writes the frame back, while the client's
// callbacks append to notes. A test swaps entries in answers or releases stream to steer what
// happens next.
class HubClientTest : public testing::Test, protected Frames
{
protected:
    HubClientTest()
    {
        length = 0.006f;
        client->OnConnectionChanged = [this](bool isConnected) { Note(isConnected ? "up" : "down"); };
        client->OnGivenUp = [this](int error) { Note(fmt::format("given up {}", error)); };
        client->OnChannelRejoined = [this](const std::string& channel, const auto&) { Note("again " + channel); };
    }
    ~HubClientTest() override
    {
        client->Dispose();
        Loop::Reset();
        length = 0;
    }

    void WaitFor(const std::string& what)
    {
        // Searches all notes gathered so far, so a note left from an earlier step ends the wait at
        // once; take the notes before waiting for the same text again.
        WaitUntil([&] { return std::ranges::find(notes, what) != notes.end(); });
    }
    std::vector<std::string> TakeNotes() { return std::exchange(notes, {}); }
    void Note(std::string what) { notes.push_back(std::move(what)); }

    // By method: gives the whole frame that answers the call with this id, or an empty one to end the stream.
    using Answer = std::function<std::string(int32_t id, int32_t method)>;
    template <class Result>
    static Answer Give(Result result)
    {
        return [result](int32_t id, int32_t method) { return Packed::List(id, method, result); };
    }
    static Answer Refuse(int status)
    {
        return [status](int32_t id, int32_t) { return Packed::List(id, status, std::string("no"), std::string()); };
    }
    const Answer end = [](int32_t, int32_t) { return std::string(); };

    // A method without an entry makes answers.at throw, so a test that provokes further calls must
    // add them here first.
    std::map<int32_t, Answer> answers{
        {MethodId("AuthAsync"), Give(ChatAuthResult{.Ok = true})},
        {MethodId("JoinAsync"), Give(std::vector<ChatMessage>(1))},
        {MethodId("JoinGlobalAsync"), Give(ChatGlobalJoinResult{.Ok = true, .ChannelNumber = 4})},
    };
    std::map<int32_t, int> calls;
    std::vector<std::string> notes;
    std::shared_ptr<RpcStream> stream;
    Rpc::Server server{[this](const std::string&, const std::shared_ptr<RpcStream>& opened) {
        stream = opened;
        // The handler keeps a plain pointer to its own stream: a shared one would form a cycle,
        // and the member stream may already be a newer connection.
        stream->onMessage = [this, from = opened.get()](const std::string& bytes) {
            const JsonValue frame = Packed::Parse(bytes).value();
            const int32_t method = frame[1].ToInt();
            ++calls[method];
            const std::string answer = answers.at(method)(frame[size_t{0}].ToInt(), method);
            answer.empty() ? from->Release() : from->Write(answer);
        };
    }};
    // Declared after server, so it is destroyed before the server whose port it asks for.
    const std::shared_ptr<ChatClient> client = std::make_shared<ChatClient>(HubAccess{
        .address = [this] { return "127.0.0.1:" + std::to_string(server.Port()); },
        .request = []() -> Task<ChatAuthRequest> { co_return ChatAuthRequest(); },
    });
};

TEST_F(HubClientTest, JoinsAgainWhatIsStillOpenToHim)
{
    ASSERT_TRUE(Wait(client->ConnectAsync()).Ok);
    Wait(client->JoinGlobalAsync(0));
    Wait(client->JoinAsync("guild"));
    stream->Release();
    WaitFor("again guild");
    EXPECT_EQ(TakeNotes(), (std::vector<std::string>{"up", "down", "up", "again global", "again guild"}));

    answers[MethodId("JoinAsync")] = Refuse(RpcStatus::kNotAllowed); // he was expelled
    for (int i = 0; i < 2; ++i) {
        stream->Release();
        WaitFor("again global");
        // The guild's turn comes after the global channel, so these frames give an unwanted
        // JoinAsync time to arrive and be counted.
        for (int frame = 0; frame < 50; ++frame)
            Step();
        TakeNotes();
    }
    EXPECT_EQ(calls[MethodId("JoinAsync")], 3); // at first, once more, and once in vain
}

TEST_F(HubClientTest, GoesOnTryingWhileAnotherAttemptMayHelp)
{
    ASSERT_TRUE(Wait(client->ConnectAsync()).Ok);
    Wait(client->JoinGlobalAsync(0));
    answers[MethodId("JoinGlobalAsync")] = end; // breaks again in the middle
    stream->Release();
    while (calls[MethodId("JoinGlobalAsync")] < 3)
        Step();
    answers[MethodId("AuthAsync")] = Give(ChatAuthResult{.Error = ChatAuthError::kClosed});
    while (calls[MethodId("AuthAsync")] < 5)
        Step();
    EXPECT_FALSE(client->Connected());
    answers[MethodId("AuthAsync")] = Give(ChatAuthResult{.Error = ChatAuthError::kBadToken});
    WaitFor("given up 3");
    // Three connections came up: the first, and two that broke at the second and third
    // JoinGlobalAsync. The fourth and fifth AuthAsync were answered kClosed, which neither brings
    // a note nor ends the attempts; kBadToken does end them.
    EXPECT_EQ(TakeNotes(), (std::vector<std::string>{"up", "down", "up", "down", "up", "down", "given up 3"}));
}

TEST_F(HubClientTest, ADisposedClientLeavesNothingBehind)
{
    const Task<ChatAuthResult> connecting = client->ConnectAsync();
    client->Dispose();
    // Dispose comes before a single frame has run, yet the pending task must still finish, with Ok
    // false.
    EXPECT_FALSE(Wait(connecting).Ok);
    EXPECT_EQ(calls[MethodId("AuthAsync")], 0);
    EXPECT_FALSE(client->Connected());
    for (int i = 0; i < 10; ++i)
        Step();
    EXPECT_TRUE(notes.empty());
}

TEST_F(HubClientTest, SomeHubsHaveOneGlobalChannel)
{
    for (const char* method : {"JoinGlobalAsync", "SwitchGlobalAsync", "GetGlobalChannelsAsync"})
        answers[MethodId(method)] = Refuse(RpcStatus::kNoSuchMethod);
    ASSERT_TRUE(Wait(client->ConnectAsync()).Ok);
    const ChatGlobalJoinResult joined = Wait(client->JoinGlobalAsync(3));
    EXPECT_TRUE(joined.Ok);
    EXPECT_EQ(joined.ChannelNumber, 1);
    // The one message comes from the JoinAsync entry, which shows that the client fell back to it;
    // channel 3 was asked for and 1 is reported.
    EXPECT_EQ(joined.History.size(), 1u);
    EXPECT_EQ(Wait(client->SwitchGlobalAsync(2)).Error, 5);
    EXPECT_EQ(Wait(client->GetGlobalChannelsAsync()).size(), 1u);
}

} // namespace
