/*
 * Keeps a session with the relay going over a connection that may break. Live calls Talk once a
 * frame, which hands on what was heard, gives up after kPatience and sends what waits. Messages
 * are numbered in both directions: `said` keeps what is not confirmed and is sent again whole,
 * while `seen` is the last number handed on, so that repeats are dropped and gaps waited for. With
 * `session` empty, Talk neither sends nor hands on.
 */
#include "session/match/match_client.h"

#include "engine/device/log.h"
#include "engine/time/clocks.h"

namespace {

constexpr HubPauses kPauses{.first = 0.5f, .longest = 0.5f};
constexpr double kPulse = 1;   // seconds without a message, after which an empty one is sent
constexpr double kStalled = 5; // seconds without an answer, after which the connection is made anew

} // namespace

MatchClient::MatchClient(HubAccess newAccess) : HubClient(MatchHub::kName, "[Match]", std::move(newAccess), kPauses)
{
    OnGivenUp = [this](int) { Lose(); };
}

std::shared_ptr<MatchClient> MatchClient::Begin(HubAccess access)
{
    const auto client = std::make_shared<MatchClient>(std::move(access));
    Live(client);
    return client;
}

Task<> MatchClient::Live(std::shared_ptr<MatchClient> self)
{
    struct End
    {
        MatchClient& client;
        ~End() { client.Dispose(); }
    } end{*self}; // at the latest when the main loop ends
    while (!self->disposed) {
        self->Talk();
        co_await NextFrame();
    }
}

// ---- In and out

Task<MatchEntry> MatchClient::Start(MatchStart start)
{
    const auto self = shared_from_this();
    const MatchEntry entry = co_await Call<MatchEntry>("Start", start);
    if (entry.reason == ShutdownReason::Ok) {
        session = entry.id;
        Enter(entry);
    }
    co_return entry;
}

void MatchClient::Enter(const MatchEntry& entry)
{
    isTalking = true;
    // Patience counts from here, otherwise the time before the session or the break would be held
    // against the relay.
    answeredAt = Time::RealNow();
    Hear(entry.news);
}

Task<> MatchClient::Rejoin()
{
    if (session.empty())
        co_return;
    // `seen` tells the relay where this side stopped.
    const MatchEntry entry = co_await Call<MatchEntry>("Resume", session, seen);
    if (entry.reason == ShutdownReason::Ok)
        Enter(entry);
    else
        Lose();
}

Task<> MatchClient::Leave()
{
    const auto self = shared_from_this();
    // Emptied before the first wait, so that Talk stops sending and Lose, if it comes now, raises
    // no OnLost for a session he left himself.
    const std::string left = std::exchange(session, "");
    if (left.empty())
        co_return;
    const MatchNews words = TakeWords();
    for (const double end = Time::RealNow() + MatchHub::kPatience; Time::RealNow() < end; co_await NextFrame()) {
        if (!Connected())
            continue;
        try {
            co_await Call<void>("Leave", left, words);
            co_return;
        } catch (const std::exception&) { // tried again on the next connection
        }
    }
}

void MatchClient::Lose()
{
    if (!std::exchange(session, "").empty())
        OnLost();
}

// ---- Messages to the relay

void MatchClient::Say(MatchMessage message)
{
    // Only `waiting` is searched. Messages in `said` already have their numbers, and taking one
    // out would shift those behind it.
    if (message.kind == MatchMessage::Kind::Value)
        std::erase_if(waiting, [&message](const MatchMessage& older) {
            return older.kind == message.kind && older.text == message.text;
        });
    waiting.push_back(std::move(message));
}

MatchNews MatchClient::TakeWords()
{
    // What is new goes behind what is unconfirmed, so the numbers go on from `said.first`. The
    // caller gets a copy, and `said` stays until the relay has answered.
    std::ranges::move(std::exchange(waiting, {}), std::back_inserter(said.messages));
    return said;
}

void MatchClient::Talk()
{
    // Comes before the test of the session, as a message handed on may end it.
    HandOn();
    const double now = Time::RealNow();
    if (session.empty())
        return;
    if (now - answeredAt > MatchHub::kPatience)
        return Lose();
    if (!isTalking || !Connected())
        return;
    if (isTelling && now - toldAt > kStalled)
        Renew();
    else if (!isTelling && (!waiting.empty() || !said.messages.empty() || now - toldAt > kPulse))
        SayAll();
}

Task<> MatchClient::SayAll()
{
    const auto self = shared_from_this();
    const MatchNews words = TakeWords();
    isTelling = true;
    toldAt = Time::RealNow();
    try {
        const auto reason = co_await Call<ShutdownReason>("Say", words, seen);
        answeredAt = Time::RealNow();
        rtt = answeredAt - toldAt;
        // The number of the last message in this call: first = 7 with 3 messages gives 9. What was
        // added to `said` during the wait has higher numbers and stays.
        said.Forget(words.first + static_cast<int>(words.messages.size()) - 1);
        if (reason == ShutdownReason::InvalidArguments)
            Log::Warning("{} The relay did not take all that was said", logName);
        else if (reason != ShutdownReason::Ok && !session.empty())
            Lose();
    } catch (const std::exception&) { // `said` is sent again on the next connection
    }
    // Reached after a failure, too, else Talk would not send again.
    isTelling = false;
}

// ---- Messages from the relay

void MatchClient::OnPush(int32_t method, const JsonValue& argument)
{
    if (method == MethodId("Hear"))
        Hear(Packed::Read<MatchNews>(argument));
}

void MatchClient::Hear(const MatchNews& news)
{
    for (int number = news.first; const MatchMessage& message : news.messages) {
        // After a break the relay may repeat messages. Those handed on are skipped here, and
        // emplace ignores those that still wait in `heard`.
        if (number > seen)
            heard.emplace(number, message);
        ++number;
    }
}

void MatchClient::HandOn()
{
    while (!session.empty()) { // a message may end it
        // Takes just the next number: with seen = 4 and 6 and 7 in `heard`, nothing is handed on
        // until 5 has come.
        const auto next = heard.extract(seen + 1);
        if (next.empty())
            return;
        // Counted before the handler runs, so the same message is not handed on twice, whatever
        // the handler does.
        ++seen;
        Guarded([this, &next] { OnMessage(next.mapped()); });
        if (next.mapped().kind == MatchMessage::Kind::Load)
            return; // later messages are for that scene, which comes with the next frame
    }
}
