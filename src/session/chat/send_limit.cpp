/*
 * Keeps the times of the accepted lines in a sliding window, and beside it a short pause for
 * refusals that the count did not foresee. Times that have left the window are dropped before each
 * count.
 */
#include "session/chat/send_limit.h"

#include "rules/shared/chat_records.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kPause = 1;

} // namespace

void ChatSendLimit::ForgetOld(double now)
{
    while (!sent.empty() && now - sent.front() > ChatRules::kSendSeconds)
        sent.pop_front();
}

bool ChatSendLimit::IsFull(double now)
{
    ForgetOld(now);
    return sent.size() >= ChatRules::kSendLimit;
}

std::string_view ChatSendLimit::Refusal(double now)
{
    return IsFull(now) ? kKnown : now < pauseEnd ? kUnknown : std::string_view();
}

int ChatSendLimit::SecondsLeft(double now)
{
    // Rounded up: 0.2 seconds left give 1. A line exactly kSendSeconds old still counts though
    // nothing is left to wait, and there the lower bound gives 1.
    const double end = IsFull(now) ? std::max(pauseEnd, sent.front() + ChatRules::kSendSeconds) : pauseEnd;
    return Refusal(now).empty() ? 0 : std::max(1, static_cast<int>(std::ceil(end - now)));
}

void ChatSendLimit::Accepted(double now)
{
    ForgetOld(now);
    pauseEnd = 0;
    sent.push_back(now);
}

std::string_view ChatSendLimit::Refused(double now)
{
    if (IsFull(now))
        return kKnown;
    pauseEnd = std::max(pauseEnd, now + kPause);
    return kUnknown;
}
