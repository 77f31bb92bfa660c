/*
 * A push service that keeps its topics in a set and sends nothing. Token, Subscribe and
 * Unsubscribe go through Reach, so fails makes them throw before anything changes.
 */
#include "core/sdk/push_sdk.h"

#include "engine/device/device.h"
#include "engine/device/log.h"

#include <stdexcept>

std::unique_ptr<PushSdk> Sdk::push = std::make_unique<LocalPush>();

Task<> LocalPush::Reach()
{
    co_await NextFrame();
    if (fails)
        throw std::runtime_error("the push service does not answer");
}

Task<bool> LocalPush::AskForPermission()
{
    // Doesn't go through Reach: the permission is the device's matter, not the service's.
    co_await NextFrame();
    co_return isAllowed;
}

void LocalPush::OpenSettings()
{
    Log::Info("[Push] this device has no page for notifications");
}

Task<std::string> LocalPush::Token()
{
    co_await Reach();
    co_return Device::UniqueId();
}

Task<> LocalPush::Subscribe(std::string topic)
{
    co_await Reach();
    topics.insert(topic);
}

Task<> LocalPush::Unsubscribe(std::string topic)
{
    co_await Reach();
    topics.erase(topic);
}
