/*
 * Accepts the streams of players, runs their calls one after another and knows who is signed in on
 * which hub. Open ties a stream to a HubPlayer; a message passes Hear, which limits the rate, and
 * InTurn, which waits, until Take unpacks it and Answer runs the method. `present` holds signed-in
 * players: SignIn adds them, and Forget removes them and raises Left.
 */
#include "service/hubs/hub.h"

#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/objects/world.h"
#include "engine/text/strings.h"
#include "engine/time/async.h"
#include "service/account/accounts.h"
#include "service/chat/chat_identity.h"
#include "service/chat/lines.h"
#include "service/guilds/guilds.h"
#include "service/settings.h"
#include "service/turns.h"

namespace {

constexpr size_t kMostCalls = 100, kMostOfStranger = 4; // a second
constexpr size_t kLong = 4096;                          // bytes; a call counts once more for each so many

// Global HubMethod objects fill this while the program starts, in no fixed order among files, so
// the map is made at its first use.
std::map<std::string, std::map<int32_t, HubMethod::Handler>, std::less<>>& Methods()
{
    static std::map<std::string, std::map<int32_t, HubMethod::Handler>, std::less<>> methods;
    return methods;
}

std::map<std::pair<std::string, std::string>, std::shared_ptr<HubPlayer>> present; // by hub and user
std::string endpoint;

Event<Database&>& Seconds()
{
    static Event<Database&> seconds; // a local one: other files need it before this file's globals are made
    return seconds;
}

// 100 bytes weigh 1, 4096 weigh 2 and 10000 weigh 3.
size_t Weight(size_t bytes)
{
    return 1 + bytes / kLong;
}

void Forget(HubPlayer& player)
{
    const auto found = present.find({player.hub, player.userId});
    if (found == present.end() || found->second.get() != &player)
        return; // a newer stream of his is there
    // Holds the player until the handlers of Left are done; by then Find no longer returns him.
    const auto keep = std::move(found->second);
    present.erase(found);
    Hubs::Left.Raise(player);
}

void SignOut(HubPlayer& player)
{
    // Forget looks him up by his userId, so that is cleared only afterwards.
    Forget(player);
    player.userId.clear();
}

std::string MakeFailure(int32_t id, const HubFailure& failure)
{
    return Packed::List(id, failure.status, failure.detail, std::string());
}

} // namespace

HubMethod::HubMethod(std::string_view hub, std::string_view name, Handler handler)
{
    // emplace keeps the first handler if two names of a hub give the same id.
    Methods()[std::string(hub)].emplace(MethodId(name), std::move(handler));
}

void HubPlayer::End()
{
    isHeard = false;
    stream->Release();
}

void HubPlayer::Refuse(std::string frame)
{
    isHeard = false;
    Send(std::move(frame));
    stream->Close();
}

void HubPlayer::Hear(size_t bytes, std::function<void()> run)
{
    const double now = std::floor(Time::RealNow());
    // A new second starts with the weight that still waits, so a backlog isn't forgiven: with 30
    // waiting, a signed-in player has 70 left before he is ended.
    if (std::exchange(second, now) != now)
        calls = waiting;
    calls += Weight(bytes);
    if (calls > (userId.empty() ? kMostOfStranger : kMostCalls))
        return End();
    InTurn(bytes, std::move(run));
}

Task<> HubPlayer::InTurn(size_t bytes, std::function<void()> run)
{
    // Keeps the player alive during the wait, when his stream and `present` may both let go of
    // him.
    const auto self = shared_from_this();
    // A signed-in player has one queue across all hubs; before that, streams from the same address
    // share one for each hub.
    const std::string who = userId.empty() ? hub + std::to_string(Address()) : userId;
    bool isRefused = false;
    waiting += Weight(bytes);
    try {
        co_await Turns::Wait(who, bytes);
    } catch (const TaskEnded&) {
        isRefused = true;
    }
    // Lowered on both ways out, or the weight would count against him in every later second.
    waiting -= Weight(bytes);
    if (isRefused) {
        End();
        Forget(*this);
    } else
        run();
}

void HubPlayer::Leave()
{
    if (userId.empty())
        isHeard = false; // a sign-in that still waits would be for nobody
    else
        InTurn(0, [this] { Forget(*this); }); // after his last calls
}

// ---- Who is there

ChatAuthResult Hubs::SignIn(HubCall& call, const ChatAuthRequest& request)
{
    HubPlayer& player = call.player;
    const auto refuse = [&player](int32_t error) {
        SignOut(player); // who was signed in on this stream, if anybody
        return ChatAuthResult{.Error = error};
    };
    if (Settings::Load().IsClosed())
        return refuse(ChatAuthError::kClosed);
    const std::optional<std::string> userId = ChatTokens::UserOf(call.database, request.IdToken);
    if (!userId || *userId != request.PlayerId)
        return refuse(ChatAuthError::kBadToken);
    if (!Accounts::MayPlay(call.database, *userId))
        return refuse(ChatAuthError::kBlocked);

    // The older stream has to be forgotten before the new one takes its place in `present`: Forget
    // compares pointers, and would otherwise return without raising Left.
    if (player.userId.empty()) {
        if (HubPlayer* older = Find(player.hub, *userId)) {
            Forget(*older);
            older->End();
        }
        player.userId = *userId;
        present[{player.hub, player.userId}] = player.shared_from_this();
        // A stream stays with one player: the same one may sign in again, which renews his
        // language, but another token signs him out.
        player.Welcome();
    } else if (player.userId != *userId)
        return refuse(ChatAuthError::kBadToken);
    player.sourceLanguage = Lines::KnownLanguage(request.SourceLanguage);
    return Describe(call);
}

ChatAuthResult Hubs::Describe(HubCall& call)
{
    const std::string& userId = call.player.userId;
    return {.Ok = true,
            .Uid = userId,
            .Nickname = Accounts::GetNickname(call.database, userId),
            .GuildId = Guilds::Of(call.database, userId)};
}

// The pointer is only lent: Forget can drop the entry, so look the player up again after any wait.
HubPlayer* Hubs::Find(std::string_view hub, std::string_view userId)
{
    const auto* found = FindValue(present, std::pair(std::string(hub), std::string(userId)));
    return found ? found->get() : nullptr;
}

// ---- Streams

Subscription Hubs::EachSecond(std::function<void(Database&)> task)
{
    return Seconds().Add([task = std::move(task)](Database& database) {
        try {
            task(database);
        } catch (const std::exception& failure) { // such as a full disk
            Log::Error("What is due each second failed: {}", failure.what());
        } catch (const Refusal& refusal) { // such as by a save that can't be read
            Log::Error("What is due each second was refused: {}", refusal.code.ToString());
        }
    });
}

const std::string& Hubs::Endpoint()
{
    return endpoint;
}

Hubs::Server::Server(Database& newDatabase, int port) : database(newDatabase)
{
    const auto open = [this](const std::string& path, std::shared_ptr<RpcStream> stream) {
        Open(path, std::move(stream));
    };
    try {
        server = std::make_unique<Rpc::Server>(open, port);
    } catch (const std::runtime_error&) { // the port is taken
        server = std::make_unique<Rpc::Server>(open);
    }
    endpoint = "127.0.0.1:" + std::to_string(server->Port());
    seconds =
        Every(&World::PersistentRoot(), {.period = 1, .clock = Clock::Real}, [this] { Seconds().Raise(database); });
}

Hubs::Server::~Server()
{
    // The timer stops first, so the run below is the last.
    seconds.Stop();
    Seconds().Raise(database);
}

void Hubs::Server::Open(const std::string& path, std::shared_ptr<RpcStream> stream)
{
    const std::vector<std::string_view> parts = Split(path, '/'); // "/IChatHub/Connect"
    // The path starts with a slash, so the first of the three parts is empty, the second the hub
    // and the third "Connect".
    if (parts.size() != 3 || parts[2] != "Connect" || !Methods().contains(parts[1]))
        return stream->Release();
    const auto player = std::make_shared<HubPlayer>(std::string(parts[1]), stream);
    // The handler shares ownership of the player, who isn't in `present` before he signs in. The
    // bytes are copied, as the call may run later.
    stream->onMessage = [this, player](const std::string& bytes) {
        player->Hear(bytes.size(), [this, player, bytes] { Take(*player, bytes); });
    };
    stream->onClosed = [player](const RpcStatus&) { player->Leave(); };
}

void Hubs::Server::Take(HubPlayer& player, const std::string& bytes)
{
    // An earlier call may have ended him while this one waited.
    if (!player.IsHeard())
        return;
    const std::optional<JsonValue> frame = Packed::Parse(bytes);
    if (!frame || !frame->IsList() || frame->Size() != HubFrames::Call)
        return player.End();
    const JsonList& parts = frame->List();
    const int32_t id = parts[0].ToInt(), method = parts[1].ToInt();
    std::string answer = Answer(player, id, method, parts[2]);
    // Looked at after the call, since AuthAsync sets the userId and a refusal clears it.
    if (player.userId.empty()) // he is not signed in, and could try for ever
        player.Refuse(std::move(answer));
    else
        player.Send(std::move(answer));
}

std::string Hubs::Server::Answer(HubPlayer& player, int32_t id, int32_t method, const JsonValue& argument)
{
    try {
        // Open lets in only hubs that have methods, so the hub is found.
        const auto& methods = Methods().find(player.hub)->second;
        const auto* found = FindValue(methods, method);
        if (!found)
            throw HubFailure{RpcStatus::kNoSuchMethod, "no such method"};
        // Asked anew for each call, so a block takes effect at the player's next one and not only
        // when he signs in again.
        if (method != MethodId("AuthAsync") && !Accounts::MayPlay(database, player.userId)) {
            SignOut(player); // he was blocked meanwhile, or his account is gone
            throw HubFailure{RpcStatus::kNotSignedIn, "sign in first"};
        }
        HubCall call{.database = database, .player = player};
        return (*found)(call, id, argument);
    } catch (const HubFailure& failure) {
        return MakeFailure(id, failure);
    } catch (const JsonError& error) {
        return MakeFailure(id, {RpcStatus::kBadArgument, error.what()});
    } catch (const std::exception& error) {
        // The cause goes to the log only; the player hears no more than "internal error".
        Log::Error("{}: {}", player.hub, error.what());
        return MakeFailure(id, {RpcStatus::kInternal, "internal error"});
    }
}
