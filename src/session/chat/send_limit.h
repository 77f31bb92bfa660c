// How much a player may send: so many lines in so many seconds, over all channels together. The game counts along, so
// that it can say how long he has to wait; the service decides. Times are seconds of one clock.
#pragma once

#include <deque>
#include <string_view>

class ChatSendLimit
{
public:
    static constexpr std::string_view kKnown = "Str_ChatRateLimited", kUnknown = "Str_ChatRateLimitedUnknown";

    // The key of the text that says why nothing can be sent now; empty: it can.
    std::string_view Refusal(double now);
    int SecondsLeft(double now); // at least 1 while there is a refusal

    void Accepted(double now);
    // The service has refused a line as one too many. If the count here allowed it, the player pauses for a second.
    std::string_view Refused(double now);

private:
    void ForgetOld(double now);
    bool IsFull(double now);

    std::deque<double> sent;
    double pauseEnd = 0;
};
