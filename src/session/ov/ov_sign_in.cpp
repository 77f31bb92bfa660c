// Who the player is for OV. The access key lives in memory alone.
#include "core/sdk/identity_sdk.h"
#include "engine/device/application.h"
#include "engine/device/device.h"
#include "engine/device/log.h"
#include "rules/text/as_seen.h"
#include "session/ov/ov.h"

using Shared::OVError;
namespace OVErrors = Shared::OVErrors;

// Goes on only with an identity that is already there; it never starts a provider's sign-in, so
// the player isn't asked for anything here.
Task<OVError> OV::QuickSignIn()
{
    if (!Sdk::identity->User())
        co_return OVErrors::SignInFail;
    co_return co_await SignIn();
}

Task<OVError> OV::SignIn(SignInType type)
{
    // With an identity present the type is ignored: asking for Google while a guest is signed in
    // renews the guest's session. LinkAccount is the way to tie a guest to a provider.
    if (Sdk::identity->User())
        co_return co_await SignIn();
    try {
        if (type == SignInType::Guest) {
            co_await Sdk::identity->SignInAnonymously();
        } else if (type == SignInType::Google) {
            // Throws when Google gives no token, which the catch below turns into SignInFail
            // before the identity service is asked.
            const std::string credential = co_await GetGoogleIdToken();
            co_await Sdk::identity->SignIn(IdentityProvider::Google, credential);
        } else if (type == SignInType::Apple) {
            co_await Sdk::identity->SignIn(IdentityProvider::Apple, "");
        } else {
            co_return OVErrors::SignInFail;
        }
    } catch (const std::exception& failure) {
        Log::Warning("Sign-in failed: {}", failure.what());
        co_return Fail(OVErrors::SignInFail);
    }
    co_return co_await SignIn();
}

// Trades the identity's token for OV's own key. The other overload, QuickSignIn and LinkAccount
// all end here, so this is the one place in this code where the key and the player's details are
// set.
Task<OVError> OV::SignIn()
{
    std::string proof;
    try {
        proof = co_await Sdk::identity->Token(true);
    } catch (const std::exception& failure) {
        Log::Warning("Sign-in failed: {}", failure.what());
        co_return Fail(OVErrors::SignInFail);
    }
    const JsonObject body{{"token", proof},
                          {"device", Device::Model()},
                          {"language", Device::Culture()},
                          {"version", Application::kVersion},
                          {"isEditor", Application::isEditor}};
    const auto [result, error] = co_await RemoteUser<Shared::OVSignInResult>("SignIn", body);
    if (error != OVErrors::None)
        co_return error;
    if (!result || result->Key.empty())
        co_return Fail(OVErrors::SignInFail); // without a key no later call would be answered
    // These are set together and only after every check, so a failed sign-in leaves the earlier
    // key and details in place.
    token = result->Key;
    nickname = result->Nickname;
    guildId = result->GuildId;
    updateCount = result->UpdateCount;
    co_return OVErrors::None;
}

bool OV::IsGuest()
{
    const std::optional<IdentityUser> identity = Sdk::identity->User();
    // False when nobody is signed in, too, so false doesn't mean that there is a linked account.
    return identity && identity->isAnonymous;
}

Task<std::string> OV::GetGoogleIdToken()
{
    const ProviderSdk::Answer answer = co_await Sdk::providers->SignIn(IdentityProvider::Google);
    // An empty token is how the provider's failure shows. The provider is signed out first, then
    // the exception carries its message to the caller's catch.
    if (answer.token.empty()) {
        Sdk::providers->SignOut(IdentityProvider::Google);
        throw std::runtime_error("Google login failed: " + answer.message);
    }
    co_return answer.token;
}

// ---- Linking

Task<OVError> OV::LinkAccount(SignInType type)
{
    if (!IsGuest())
        co_return Fail(OVErrors::LinkAlreadyLinked);
    try {
        if (type == SignInType::Google) {
            const std::string credential = co_await GetGoogleIdToken();
            co_await Sdk::identity->Link(IdentityProvider::Google, credential);
        } else if (type == SignInType::Apple) {
            co_await Sdk::identity->Link(IdentityProvider::Apple, "");
        } else {
            co_return OVErrors::SignInFail;
        }
    } catch (const std::exception& failure) {
        HandleLinkException(failure);
        co_return OVErrors::LinkFail;
    }
    // Signs in again after the link to get a fresh key and details. Its error is what the caller
    // gets, so an error here doesn't mean that the link itself failed.
    co_return co_await SignIn();
}

void OV::HandleLinkException(const std::exception& failure)
{
    // The cast works because the exception is passed by reference and keeps its real type. Other
    // types, such as the runtime_error from GetGoogleIdToken, give null and are handled as a
    // general failure.
    const auto* refusal = dynamic_cast<const IdentityFailure*>(&failure);
    if (refusal && refusal->code == IdentityFailure::kCredentialInUse) {
        Fail(OVErrors::LinkCredentialAlreadyInUse);
        return;
    }
    Log::Error("Link failed: {}", failure.what());
    Fail(OVErrors::LinkFail);
}

// ---- The account

Task<OVError> OV::DeleteUser()
{
    return RemoteUser("DeleteUser");
}

Task<OVError> OV::ChangeNickname(std::string newNickname)
{
    // Cleaned before sending, so that the service and the local nickname get the same text.
    newNickname = AsSeen(newNickname);
    const JsonObject body{{"nickname", newNickname}};
    const OVError error = co_await RemoteUser("ChangeNickname", body);
    if (error == OVErrors::None) {
        // Set before the event, so that listeners who read the nickname find the new one.
        nickname = newNickname;
        OnUserChanged.Raise();
    }
    co_return error;
}
