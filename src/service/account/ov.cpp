// OV's way in: which versions may play, the sign-in with an identity token, and what it asks before a game begins.
#include "engine/time/time.h"
#include "rules/account/identity_token.h"
#include "rules/shared/shipped_tables.h"
#include "service/account/accounts.h"
#include "service/chat/chat_identity.h"
#include "service/guilds/guilds.h"
#include "service/saves.h"
#include "service/settings.h"

namespace {

const Route bootstrap{"/Project/Bootstrap", Route::Always, [](Call&) {
                          const Settings settings = Settings::Load();
                          return Json::Write(JsonValue(JsonObject{{"minVersion", settings.minVersion},
                                                                  {"maxVersion", settings.version},
                                                                  {"running", !settings.IsClosed()},
                                                                  {"openTime", 0},
                                                                  {"serverUrlDev", ""},
                                                                  {"serverUrlLive", ""}}));
                      }};

// A player who has signed in to the game shows a token of this service, others one of the identity service.
std::string UserOf(Call& call, const std::string& token)
{
    // Tokens of this service are tried first. Only one that it doesn't know is checked as an
    // identity token, against the present time in whole seconds.
    if (const auto player = ChatTokens::UserOf(call.database, token))
        return *player;
    const auto identity = IdentityToken::Check(token, Time::UtcMilliseconds() / 1000);
    if (!identity)
        throw Refusal{Shared::OVErrors::SignInFail};
    // The identity serves as the player's id from here on, so the account must exist before SignIn
    // asks for it.
    Accounts::EnsureGuest(call, *identity);
    return *identity;
}

Shared::OVSignInResult SignIn(Call& call, const std::string& token)
{
    // Set before all else, because the save and the new key below are found through the call's
    // player.
    call.userId = UserOf(call, token);
    if (!Accounts::MayPlay(call.database, call.userId))
        throw Refusal{Shared::OVErrors::Banned};
    // Only read here. A player without a save still signs in, with an update count of 0, and gets
    // his save from Connect.
    const Saves::Open save(call);
    return {.Key = Accounts::NewOVKey(call),
            .Nickname = Accounts::GetNickname(call.database, call.userId),
            .GuildId = Guilds::Of(call.database, call.userId),
            .UpdateCount = save ? static_cast<int>(save->updateCount) : 0};
}
const Route signIn{"/user/signin", Route::Login, &SignIn, "token"};

// Makes the first save of a player. One that exists is left untouched, so connecting again loses
// nothing.
void Connect(Call& call)
{
    Saves::Open save(call);
    if (save)
        return;
    save.Create();
    save.Write();
}
const Route connect{"/user/connect", &Connect};

DataTable::Texts GetTables(Call&)
{
    return ReadShippedTables();
}
const Route getTables{"/user/gettables", &GetTables};

DateTime GetServerTime(Call& call)
{
    // The moment by the service's clock, which may be set to another day. Actions reckon with the
    // same one, so OV's timers agree with theirs.
    return call.now;
}
const Route getServerTime{"/user/getservertime", &GetServerTime};

const Route deleteUser{"/user/deleteuser", &Accounts::Delete};

} // namespace
