/*
 * Asks for permission to notify and reports the device's token to the backend. GetPushToken and
 * IsNotificationAllowed call instance() first, because creating the object is what brings up the
 * question.
 */
#include "lobby/start/push_token_manager.h"

#include "core/sdk/push_sdk.h"
#include "engine/device/log.h"
#include "session/backend/backend.h"

void PushTokenManager::OnCreated()
{
    if (!Sdk::push->IsAllowed())
        Sdk::push->AskForPermission(); // the answer shows in IsAllowed
}

Task<> PushTokenManager::GetPushToken()
{
    instance();
    std::string token;
    try {
        token = co_await Sdk::push->Token();
    } catch (const std::exception& failure) { // not worth a message: only notifications are missing
        Log::Info("[Push] no token: {}", failure.what());
    }
    // A failed request ends here as well, since it leaves the token empty.
    if (token.empty())
        co_return;
    const JsonObject body{{"token", token}};
    co_await Backend::Call("device", body, Backend::Caller::Background);
}

bool PushTokenManager::IsNotificationAllowed()
{
    instance();
    return Sdk::push->IsAllowed();
}

void PushTokenManager::OpenSettings()
{
    Sdk::push->OpenSettings();
}
