// Whether the player gets OV's messages while the game is closed.
#include "core/sdk/push_sdk.h"
#include "engine/device/log.h"
#include "engine/storage/preferences.h"
#include "session/ov/ov.h"

namespace {

const std::string kTopic = "all";
constexpr std::string_view kChoice = "OV.Push.Subscribed";

} // namespace

bool OV::IsPushSubscribed()
{
    return Preferences::GetInt(kChoice, 1) == 1;
}

bool OV::IsOsPushAuthorized()
{
    return Sdk::push->IsAllowed();
}

Task<> OV::InitPush()
{
    if (IsPushSubscribed())
        co_await SubscribePush();
    else
        co_await UnsubscribePush();
}

Task<bool> OV::SetPushSubscribed(bool enabled)
{
    const bool isDone = co_await (enabled ? SubscribePush() : UnsubscribePush());
    if (isDone) {
        Preferences::Set(kChoice, enabled ? 1 : 0);
        Preferences::Flush();
    }
    co_return isDone;
}

// Subscribes even if the player doesn't allow notifications now: he may do so later in the device's settings.
Task<bool> OV::SubscribePush()
{
    try {
        co_await Sdk::push->AskForPermission();
    } catch (const std::exception& failure) {
        Log::Warning("[Push] asking for permission failed: {}", failure.what());
    }
    try {
        co_await Sdk::push->Subscribe(kTopic);
        co_return true;
    } catch (const std::exception& failure) {
        Log::Warning("[Push] subscribing failed: {}", failure.what());
    }
    co_return false;
}

Task<bool> OV::UnsubscribePush()
{
    try {
        co_await Sdk::push->Unsubscribe(kTopic);
        co_return true;
    } catch (const std::exception& failure) {
        Log::Warning("[Push] unsubscribing failed: {}", failure.what());
    }
    co_return false;
}
