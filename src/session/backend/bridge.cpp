/*
 * Wraps the bridge's cloud function: sends an action by name and splits the text that comes back
 * into a payload or a refusal.
 */
#include "session/backend/bridge.h"

namespace {

constexpr double kWarm = 120; // seconds

} // namespace

Task<Bridge::Answer> Bridge::Call(std::string action, JsonObject parameters, Backend::Caller caller)
{
    parameters.insert(parameters.begin(), {"action", std::move(action)});
    const std::optional<std::string> result =
        co_await Backend::Function(Shared::CloudFunction::kBridge, std::move(parameters), caller);
    if (!result)
        co_return Answer{.refusal = kNoAnswer};
    if (!result->starts_with(Shared::kBridgeError))
        co_return Answer{.payload = *result};
    const std::string text = result->substr(Shared::kBridgeError.size());
    // Behind the prefix, "Full:3" gives the refusal "Full"; without a colon the whole rest is the
    // name.
    co_return Answer{.payload = *result, .refusal = text.substr(0, text.find(':'))};
}

void Bridge::Warm()
{
    static double last = -kWarm;
    if (Time::RealNow() - last < kWarm)
        return;
    // Set before the call, so a failed one isn't repeated sooner either.
    last = Time::RealNow();
    Bridge::Call("Ping", {}, Backend::Caller::Background);
}
