/*
 * Tells who the player is and which language the game uses, and turns the HTTP statuses 409 and
 * 401 into OnError for the HTTP calls.
 */
#include "session/ov/ov.h"

#include "core/local/global.h"
#include "core/sdk/identity_sdk.h"

std::string OV::UserId()
{
    const std::optional<IdentityUser> user = Sdk::identity->User();
    return user ? user->id : "";
}

std::string OV::Language()
{
    return std::string(SystemLanguageName(Global::GetLanguage()));
}

void OV::HandleStatusCode(int status)
{
    if (status == 409)
        OnError.Raise(Shared::OVErrors::DuplicatedLogin, {});
    else if (status == 401)
        OnError.Raise(Shared::OVErrors::SignInFail, {});
}
