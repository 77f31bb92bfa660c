/*
 * Turns a guest login or a provider's token into a login at the backend, and keeps the saved
 * account type and Orvane::Account in step with it. Login and Link both fetch the token through
 * GetToken and give nullopt without one, before the backend hears of it. GetUserInfo fills the
 * account, and SetNickname falls back on it when no name was confirmed. Login, Link, Logout and
 * DeleteAccount change the saved type only after the backend reports success.
 */
#include "session/account/sign_in.h"

#include "core/analytics/analytics_manager.h"
#include "core/sdk/identity_sdk.h"
#include "engine/device/device.h"
#include "engine/random/random.h"
#include "engine/storage/preferences.h"
#include "rules/text/as_seen.h"
#include "session/cloud/cloud_manager.h"
#include "session/cloud/profile_sync.h"

namespace {

using SignIn::AccountType;

constexpr int kSuccess = 200, kUnauthorised = 401, kTaken = 409;
constexpr int kNameTries = 5;

// Whatever isn't Apple counts as Google here and in NameOf, so Guest has to be sorted out
// beforehand, as Login and Link do.
IdentityProvider ProviderOf(AccountType type)
{
    return type == AccountType::Apple ? IdentityProvider::Apple : IdentityProvider::Google;
}

std::string NameOf(AccountType type)
{
    return type == AccountType::Apple ? "apple" : "google";
}

// The provider may answer with a page to open in place of a token: two words and the address, joined by "_".
void OpenPage(std::string_view answer)
{
    // Each round cuts up to and including the first "_": "a_b_https:" becomes "b_https:" and then
    // "https:". Underscores in the address itself survive, as there are two rounds. Without any
    // "_", npos + 1 wraps to 0 and the text stays whole.
    for (int i = 0; i < 2; ++i)
        answer = answer.substr(std::min(answer.size(), answer.find('_') + 1));
    if (answer.starts_with("https://"))
        Device::OpenAddress(std::string(answer));
}

// The provider's token; empty when the player didn't sign in.
Task<std::string> GetToken(AccountType type)
{
    std::string token;
    try {
        token = (co_await Sdk::providers->SignIn(ProviderOf(type))).token;
    } catch (const std::exception&) { // the provider has told the player
    }
    // Such an answer names a page and is no token. It is cleared after use, so that it can't go to
    // the backend as one.
    if (token.find("invalid_url") != std::string::npos) {
        OpenPage(token);
        token.clear();
    }
    // A failure, an empty answer and a page all arrive here as an empty token, which Login and
    // Link pass on as nullopt.
    if (token.empty())
        Sdk::providers->SignOut(ProviderOf(type));
    co_return token;
}

Task<int> TakeNickname(std::string nickname) // gives the reply's status
{
    // Converted before the call, so that the name sent and the name stored below are the same
    // text.
    nickname = AsSeen(nickname);
    const JsonObject body{{"nickname", nickname}};
    const Backend::Reply reply = co_await Backend::Call("nickname", body);
    // The account is looked at after the wait. If there is none by then, the status still goes
    // back, but nothing is written or queued.
    if (reply.IsSuccess() && Orvane::Account) {
        Orvane::Account->Nickname = nickname;
        ProfileSync::Queue();
    }
    co_return reply.statusCode;
}

} // namespace

Task<Backend::Reply> SignIn::WithToken()
{
    const Backend::Reply reply = co_await Backend::LoginWithToken();
    // The number is cast straight to the enum, so the service and AccountType must number the
    // kinds alike.
    if (reply.json.Has("kind")) // who has linked is a guest again when the service had to take its daily copy
        Account::SaveAccountType(static_cast<AccountType>(reply.json["kind"].ToInt()));
    co_return reply;
}

Task<std::optional<Backend::Reply>> SignIn::Login(AccountType type)
{
    Backend::Reply reply;
    if (type == AccountType::Guest) {
        reply = co_await Backend::LoginAsGuest();
        // No second login is tried here: the caller still gets the 401 and has to call Login
        // again.
        if (reply.statusCode == kUnauthorised)
            Backend::AllowNewGuest();
    } else {
        const std::string token = co_await GetToken(type);
        if (token.empty())
            co_return std::nullopt;
        reply = co_await Backend::LoginWithProvider(NameOf(type), token);
    }
    if (reply.IsSuccess())
        Account::SaveAccountType(type);
    co_return reply;
}

Task<std::optional<Backend::Reply>> SignIn::Link(AccountType type)
{
    // A guest has no provider; past this point ProviderOf would ask Google for him.
    if (type == AccountType::Guest)
        co_return co_await Login(type);
    const std::string token = co_await GetToken(type);
    if (token.empty())
        co_return std::nullopt;
    const JsonObject body{{"provider", NameOf(type)}, {"token", token}};
    const Backend::Reply reply = co_await Backend::Call("change-to-federation", body);
    if (reply.IsSuccess())
        Account::SaveAccountType(type);
    co_return reply;
}

Task<bool> SignIn::GetUserInfo()
{
    // Made before the call, so that HasEnded can tell below whether this login ended during the
    // wait.
    const Backend::Login login;
    const Backend::Reply reply = co_await Backend::Call("user");
    const JsonValue& row = reply.json["row"];
    if (!reply.IsSuccess() || row["gamerId"].Text().empty() || login.HasEnded()) // or it names the last player
        co_return false;
    if (!Orvane::Account)
        Orvane::Account.emplace();
    // The ids must be compared before the new one is stored; a player who is already known here
    // keeps his cloud session.
    if (Orvane::Account->UserId != row["gamerId"].Text())
        CloudManager::ClearSession(); // it belongs to the last account
    Orvane::Account->UserId = row["gamerId"].Text();
    Orvane::Account->Nickname = row["nickname"].Text();
    Orvane::Account->Indate = row["inDate"].Text();
    AnalyticsManager::SetUser(Orvane::Account->UserId);
    co_return true;
}

std::string SignIn::GetRandomNickname()
{
    // Seven digits and three capitals, as in 4820173KQZ, as long as Random::Int leaves out its
    // upper bound.
    std::string name = std::to_string(Random::Int(1'000'000, 10'000'000));
    for (int i = 0; i < 3; ++i)
        name += static_cast<char>('A' + Random::Int(0, 26));
    return name;
}

Task<bool> SignIn::SetNickname()
{
    // Starts as taken so that the loop runs at all. Another name is tried only after a 409, five
    // in all: two taken names and then a 200 end it after the third, and so would any other error.
    int status = kTaken;
    for (int i = 0; i < kNameTries && status == kTaken; ++i)
        status = co_await TakeNickname(GetRandomNickname());
    if (status == kSuccess)
        co_return true;
    const bool isKnown = co_await GetUserInfo(); // only the answer may have got lost: then he has a name
    co_return isKnown && !Orvane::Nickname().empty();
}

Task<bool> SignIn::Logout()
{
    Sdk::providers->SignOut(IdentityProvider::Google);
    const Backend::Reply reply = co_await Backend::EndLogin("logout", true);
    if (reply.IsSuccess()) {
        CloudManager::ClearSession();
        Account::SaveAccountType(AccountType::None);
    }
    co_return reply.IsSuccess();
}

// Other players' records on this device stay.
Task<bool> SignIn::DeleteAccount()
{
    // Read before the login ends, as the event and the clearing of preferences need the id
    // afterwards.
    const std::string userId = Orvane::UserId();
    const bool isGuest = Account::SavedAccountType() == AccountType::Guest; // no other device knows him
    const Backend::Reply reply = co_await Backend::EndLogin("withdraw", isGuest);
    if (!reply.IsSuccess())
        co_return false;
    Backend::AllowNewGuest();
    CloudManager::ClearSession();
    Sdk::identity->SignOut(); // from the chat
    Account::SaveAccountType(AccountType::None);
    // Raised before the preferences go, so what a listener writes under this id during the call is
    // deleted too. The flush comes last, to take the deletion to disk.
    Account::Deleted.Raise(userId);
    Preferences::DeleteAllNaming(userId);
    Preferences::FlushToDisk();
    co_return true;
}
