// A player's session, with the real relay behind a line that a test can delay and break.
#include "core/scenes/scene_manager.h"
#include "core/sdk/identity_sdk.h"
#include "engine/objects/world.h"
#include "rules/charts/chart_manager.h"
#include "session/match/match_client.h"
#include "session/match/session_runner.h"
#include "session/ov/ov.h"
#include "session/session_fixture.h"

namespace {

const AtStart classes{[] { Types::Add<SessionRunner>(); }};

// Passes messages on between players and the relay.
class MatchLine
{
public:
    explicit MatchLine(std::string newAddress) : address(std::move(newAddress)) {}

    std::string Address() const { return "127.0.0.1:" + std::to_string(server.Port()); }

    float delay = 0;  // seconds, each way
    int lifetime = 0; // messages until a stream breaks and loses the last of them; 0: it holds
    int broken = 0;   // streams

private:
    using Stream = std::shared_ptr<RpcStream>;

    // One connection of the player: near leads to him, far to the relay. far stays empty until
    // Open succeeds. passed counts both directions together.
    struct Pair
    {
        Stream near, far;
        int passed = 0;

        void Break()
        {
            near->Release();
            if (far)
                far->Release();
        }
    };
    using PairRef = std::weak_ptr<Pair>; // weak, as the pair holds its streams

    void Join(const std::string& path, const Stream& near)
    {
        const auto pair = pairs.emplace_back(std::make_shared<Pair>(near));
        const Completion<> opened;
        // Set before Open starts, so nothing the player sends early is missed; opened makes such
        // messages wait until far exists.
        near->onMessage = [this, to = PairRef(pair), opened](std::string message) {
            Pass(to, &Pair::far, std::move(message), opened);
        };
        near->onClosed = [to = PairRef(pair)](const RpcStatus&) { Break(to); };
        Open(path, pair, opened);
    }
    Task<> Open(std::string path, std::shared_ptr<Pair> pair, Completion<> opened)
    {
        try {
            pair->far = co_await Rpc::Open(address, path);
        } catch (const RpcFailure&) {
            pair->Break();
            co_return;
        }
        pair->far->onMessage = [this, to = PairRef(pair)](std::string message) {
            Pass(to, &Pair::near, std::move(message), {});
        };
        pair->far->onClosed = [to = PairRef(pair)](const RpcStatus&) { Break(to); };
        // Completed last: the messages released here may be answered at once, and far's handlers
        // must be in place by then.
        opened.Complete();
    }
    Task<> Pass(PairRef through, Stream Pair::*end, std::string message, Task<> opened)
    {
        const auto pair = through.lock();
        if (!pair || (lifetime && pair->passed >= lifetime))
            co_return;
        // With lifetime 8, seven messages pass and the eighth is lost as the stream breaks. While
        // lifetime is 0 nothing is counted, so a limit set later goes on from the old count.
        if (lifetime && ++pair->passed == lifetime) {
            ++broken;
            pair->Break();
            co_return;
        }
        if (!opened.IsDone())
            co_await opened;
        if (delay > 0)
            co_await Delay(delay, Clock::Real);
        ((*pair).*end)->Write(std::move(message));
    }
    static void Break(const PairRef& closed)
    {
        if (const auto pair = closed.lock())
            pair->Break();
    }

    const std::string address;
    std::vector<std::shared_ptr<Pair>> pairs;
    // Declared last, so it is destroyed first and no new connection reaches pairs after that.
    Rpc::Server server{[this](const std::string& path, const Stream& near) { Join(path, near); }};
};

// The runner under test plays against a bare MatchClient, the partner, in one room of the relay.
// The partner talks to the relay directly while the runner's traffic passes through line, so a
// test disturbs one side and watches both: notes holds what the runner reports, heard what the
// partner receives. Enter must come first, as it creates all three.
class MatchSessionTest : public SessionTest
{
protected:
    using Notes = std::vector<std::string>;

    // Two players of one service: this one has a SessionRunner, the partner only a MatchClient.
    void Enter()
    {
        ASSERT_TRUE(SignIn() && Wait(CloudManager::EnsureChatIdentity_Game()));
        // Keeps the first account's identity for the partner. Clearing the session and the local
        // data afterwards makes the next SignIn a different player.
        const ChatAuthRequest request{"", Wait(Sdk::identity->Token(false)), OV::UserId(), "Korean"};
        CloudManager::ClearSession();
        Preferences::DeleteAll();
        LocalSaving::SetNull();
        ASSERT_TRUE(SignIn() && Wait(CloudManager::EnsureChatIdentity_Game()));

        // Copied, because ChatEndpoint is pointed at the line further down and the partner must go
        // on reaching the relay itself.
        const std::string relay = OV::ChatEndpoint;
        partner = MatchClient::Begin(
            {.address = [relay] { return relay; }, .request = [request] { return Identify(request); }});
        partner->OnMessage = [this](const MatchMessage& message) {
            if (message.kind != MatchMessage::Kind::Joined)
                heard.push_back(std::to_string(message.player) + " " + message.text);
        };
        partner->OnLost = [this] { heard.emplace_back("lost"); };
        ASSERT_TRUE(Wait(partner->ConnectAsync()).Ok);
        line = std::make_unique<MatchLine>(relay);
        OV::ChatEndpoint = line->Address();

        Object& home = NewObject("runner");
        KeepAcrossScenes(home);
        runner = home.Add<SessionRunner>();
        const auto player = [this](const char* what) {
            return [this, what](PlayerRef who) { notes.push_back(what + std::to_string(who.PlayerId)); };
        };
        runner->OnPlayerJoined = player("joined ");
        runner->OnPlayerLeft = player("left ");
        runner->OnValue = [this](PlayerRef who, const std::string& name, const JsonValue& value) {
            notes.push_back(std::to_string(who.PlayerId) + " " + name + "=" + value.ToText());
        };
        runner->OnCall = [this](PlayerRef who, RPCType, const std::string& text) {
            notes.push_back(std::to_string(who.PlayerId) + " " + text);
        };
        runner->OnShutdown = [this](ShutdownReason reason) {
            notes.push_back("ended " + std::string(EnumName(reason)));
        };
    }
    ~MatchSessionTest() override
    {
        if (partner)
            partner->Dispose();
        partner.reset();
        Loop::Reset(); // before the line goes
    }

    // The request is a parameter by value, so it lives in the coroutine's own frame; a capture
    // would live in the lambda object, which may be gone before the coroutine ends.
    static Task<ChatAuthRequest> Identify(ChatAuthRequest request) { co_return request; }
    // The tests pass true where the runner enters first and false where the partner has already
    // opened the room. The name is the one in PartnerStarts, so both meet.
    static StartGameArgs Room(std::optional<bool> create)
    {
        return {.playerCount = 2, .sessionName = "room", .enableClientSessionCreation = create};
    }
    ShutdownReason PartnerStarts(const std::string& tables = ChartManager::Fingerprint())
    {
        const MatchStart start{{"room", "", {}, 2}, {}, SessionRunner::AppVersion(), tables};
        return Wait(partner->Start(start)).reason;
    }
    void PartnerCalls(const std::string& text)
    {
        partner->Say({MatchMessage::Kind::Call, 0, text, static_cast<int>(RPCType::Chat)});
    }

    Ref<SessionRunner> runner;
    std::shared_ptr<MatchClient> partner;
    std::unique_ptr<MatchLine> line;
    Notes notes, heard;
};

TEST_F(MatchSessionTest, TwoPlayersMeetAndTalk)
{
    Enter();
    std::vector<SessionInfo> sessions;
    runner->OnSessionListUpdated = [&sessions](const std::vector<SessionInfo>& list) { sessions = list; };
    ASSERT_EQ(PartnerStarts(), ShutdownReason::Ok);
    // Said before the runner is in the room, so it shows that a newcomer is told the current
    // values.
    partner->Say({MatchMessage::Kind::Value, 0, "seed", 7});
    ASSERT_TRUE(Wait(runner->JoinSessionLobby("", "")).Ok());
    WaitUntil([&] { return !sessions.empty(); });
    EXPECT_EQ(sessions[0].Name, "room");

    ASSERT_TRUE(Wait(runner->StartGame(Room(false))).Ok());
    EXPECT_EQ(runner->LocalPlayer(), PlayerRef{2});
    EXPECT_EQ(runner->GetSessionInfo()->Region, "kr");
    WaitUntil([&] { return notes.size() == 3; });
    EXPECT_EQ(notes, (Notes{"joined 2", "joined 1", "1 seed=7"}));
    EXPECT_EQ(runner->ActivePlayers(), (std::vector<PlayerRef>{{1}, {2}}));
    EXPECT_FALSE(runner->IsSceneAuthority());

    // Nine values of one name set in a single frame arrive as one message, so heard gets a single
    // heroHp entry.
    for (int hp = 9; hp > 0; --hp)
        runner->SetValue("heroHp", hp);
    runner->Call(RPCType::Chat, "\"hello\"");
    runner->LoadScene("11.PvE"); // ignored: only the first player can
    WaitUntil([&] { return heard.size() == 2; });
    EXPECT_EQ(heard, (Notes{"2 heroHp", "2 \"hello\""}));

    partner->Say({MatchMessage::Kind::Load, 0, "05.Loading_PvP", {}});
    WaitUntil([] { return SceneManager::Current() == eSceneType::Loading_PvP; });
    EXPECT_EQ(Scene::Current(), "05.Loading_PvP");
    notes.clear();
    Wait(partner->Leave());
    WaitUntil([&] { return notes == Notes{"left 1"}; });
    EXPECT_TRUE(runner->IsSceneAuthority());
    Wait(runner->Shutdown());
    EXPECT_EQ(notes.back(), "ended Ok");
    EXPECT_FALSE(runner->IsRunning());
}

TEST_F(MatchSessionTest, ABadLineLosesAndDoublesNothing)
{
    Enter();
    ASSERT_TRUE(Wait(runner->StartGame(Room(true))).Ok());
    ASSERT_EQ(PartnerStarts(), ShutdownReason::Ok);
    WaitUntil([&] { return notes.size() == 2; });
    notes.clear();
    heard.clear();

    Notes sent, received;
    line->lifetime = 8;
    // Each round sends one call in both directions, and 50 frames give the stream time to break
    // and come back while the talk goes on.
    for (int i = 0; i < 30; ++i) {
        runner->Call(RPCType::Chat, std::to_string(i));
        PartnerCalls(std::to_string(i));
        sent.push_back("1 " + std::to_string(i));
        received.push_back("2 " + std::to_string(i));
        for (int frame = 0; frame < 50; ++frame)
            Step();
    }
    // The count of broken streams makes sure that messages were really lost. The sizes are
    // compared with >=, so a doubled message shows up in the comparison below and does not hang
    // the wait.
    WaitUntil([&] { return line->broken >= 3 && heard.size() >= 30 && notes.size() >= 30; });
    line->lifetime = 0;
    line->delay = 0.3f;
    runner->Call(RPCType::Chat, "99");
    PartnerCalls("99");
    sent.emplace_back("1 99");
    received.emplace_back("2 99");
    WaitUntil([&] { return heard.size() >= 31 && notes.size() >= 31; });
    EXPECT_EQ(heard, sent);
    EXPECT_EQ(notes, received);
    // 0.3 seconds each way make a round trip of 0.6; 0.55 leaves a little room.
    WaitUntil([&] { return runner->GetPlayerRtt() > 0.55; });

    line->lifetime = 1; // the very last words, too
    const int broken = line->broken;
    WaitUntil([&] { return line->broken > broken; });
    runner->Call(RPCType::GameResult, "\"over\"");
    // Not awaited: the line still breaks at the first message, and the call and the farewell have
    // to wait until it holds again.
    runner->Shutdown();
    line->lifetime = 0;
    WaitUntil([&] { return heard.back() == "1 " /* left */; });
    // The leaving comes with an empty text, hence "1 " as the last entry; the result must stand
    // right before it.
    EXPECT_EQ(*std::prev(heard.end(), 2), "1 \"over\"");
}

TEST_F(MatchSessionTest, WhatFollowsANewSceneIsHeardInIt)
{
    Enter();
    ASSERT_EQ(PartnerStarts(), ShutdownReason::Ok);
    ASSERT_TRUE(Wait(runner->StartGame(Room(false))).Ok());
    Notes scenes;
    runner->OnCall = [&scenes](PlayerRef, RPCType, const std::string&) { scenes.push_back(Scene::Current()); };
    // The runner loses whatever comes first on a stream, so the load and the call pile up until
    // the line holds.
    line->lifetime = 1;
    WaitUntil([&] { return line->broken > 0; });
    partner->Say({MatchMessage::Kind::Load, 0, "05.Loading_PvP", {}});
    PartnerCalls("1");
    // The relay gives a Load to its sender as well, which shows that it has taken it; the sender's
    // own call does not come back.
    WaitUntil([&] { return heard == Notes{"1 05.Loading_PvP"}; });
    line->lifetime = 0; // he gets both at once
    WaitUntil([&] { return !scenes.empty(); });
    // The scene is noted when the call arrives; the old scene here would mean that the call
    // overtook the load.
    EXPECT_EQ(scenes, Notes{"05.Loading_PvP"});
}

TEST_F(MatchSessionTest, NoticesWhoIsGone)
{
    Enter();
    ASSERT_TRUE(Wait(runner->StartGame(Room(true))).Ok());
    // Differing tables keep him out without using up his place: the next start, with the right
    // ones, succeeds.
    EXPECT_EQ(PartnerStarts("of another version"), ShutdownReason::IncompatibleConfiguration);
    ASSERT_EQ(PartnerStarts(), ShutdownReason::Ok);
    WaitUntil([&] { return notes.size() == 2; });
    notes.clear();
    partner->Dispose(); // as if his game had been killed
    const double start = Time::RealNow();
    WaitUntil([&] { return !notes.empty(); });
    EXPECT_EQ(notes, Notes{"left 2"});
    // A player who vanishes without Leave keeps his place for more than ten seconds, which is time
    // to come back.
    EXPECT_GT(Time::RealNow() - start, 10);

    // A service that was started anew knows no session. If its port is taken meanwhile, he gives up by himself.
    notes.clear();
    service->Serve();
    service->Kill();
    WaitUntil([&] { return !notes.empty(); });
    EXPECT_EQ(notes, Notes{"ended ServiceTimeout"});
    EXPECT_FALSE(runner->IsRunning());
}

TEST_F(MatchSessionTest, GivesUpAServiceThatStaysAway)
{
    Enter();
    ASSERT_TRUE(Wait(runner->StartGame(Room(true))).Ok());
    notes.clear();
    service->Kill();
    length = 0.003f; // so that it does not take so long
    WaitUntil([&] { return !notes.empty(); });
    length = 0;
    EXPECT_EQ(notes, Notes{"ended ServiceTimeout"});
    EXPECT_FALSE(Wait(runner->StartGame(Room(true))).Ok());
    EXPECT_EQ(notes.size(), 1u);

    // A single game needs no service, and its lone player may load scenes.
    StartGameArgs alone = Room({});
    alone.mode = GameMode::Single;
    EXPECT_TRUE(Wait(runner->StartGame(alone)).Ok());
    EXPECT_TRUE(runner->IsSceneAuthority());
    runner->LoadScene("11.PvE");
    WaitUntil([] { return SceneManager::Current() == eSceneType::InGame; });
}

} // namespace
