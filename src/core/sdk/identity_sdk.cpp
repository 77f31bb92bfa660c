/*
 * An identity service that lives in the preferences of this device. Each operation loads Memory
 * afresh, changes it and saves it whole, so the signed-in user is the same after a restart. A user
 * is a secret key, from which id and tokens are made, or else a custom token, which takes
 * precedence. LocalProviders supplies the credential under which such a key is filed in accounts.
 */
#include "core/sdk/identity_sdk.h"

#include "core/account/account.h"
#include "engine/crypto/crypto.h"
#include "engine/json/json.h"
#include "engine/lists.h"
#include "engine/storage/preferences.h"
#include "rules/account/identity_token.h"

std::unique_ptr<IdentitySdk> Sdk::identity = std::make_unique<LocalIdentity>();
std::unique_ptr<ProviderSdk> Sdk::providers = std::make_unique<LocalProviders>();

namespace {

constexpr int kOtherFailure = 1;
const std::string kFirstAccount = "player"; // of everybody who linked one before each folder had its own

// What this device remembers. Keys are written in Base64.
struct Memory
{
    // Ties a provider's account to a user's key; the entry outlives signing out, so the same
    // account leads back to the same user.
    struct Linked
    {
        std::string account; // of a provider
        std::string key;
        RECORD(account, key);
    };
    std::string key; // of the user who is signed in; empty with a custom token
    bool isAnonymous = false;
    std::string customToken;
    std::vector<Linked> accounts;
    RECORD(key, isAnonymous, customToken, accounts);

    static Memory Load()
    {
        Memory memory;
        Json::Read(Preferences::GetText("LocalIdentity"), memory);
        return memory;
    }
    void Save() const
    {
        Preferences::Set("LocalIdentity", Json::Write(*this));
        Preferences::Flush(); // a lost key is a lost player
    }
    // Takes the key by value, because callers pass the one stored in this very object. Clearing
    // the custom token matters: User and Token look at it first and would go on with the old user.
    void SignIn(std::string newKey, bool anonymously)
    {
        key = std::move(newKey);
        isAnonymous = anonymously;
        customToken.clear();
        Save();
    }
    // Points into accounts, so it holds only until the next push_back.
    const Linked* Find(const std::string& account) const { return FindEntry(accounts, account, &Linked::account); }
};

std::string NewKey()
{
    return Crypto::ToBase64(Crypto::NewSecretKey());
}

// The prefix keeps equal credentials of two providers apart: "abc" becomes "google:abc" or
// "apple:abc".
std::string AccountName(IdentityProvider provider, const std::string& credential)
{
    return (provider == IdentityProvider::Google ? "google:" : "apple:") + credential;
}

} // namespace

Task<> LocalIdentity::Reach()
{
    co_await NextFrame();
    if (fails)
        throw IdentityFailure(kOtherFailure, "the identity service does not answer");
}

Task<bool> LocalIdentity::IsAvailable()
{
    co_await NextFrame();
    co_return !fails;
}

std::optional<IdentityUser> LocalIdentity::User()
{
    const Memory memory = Memory::Load();
    // A custom token "u42.xyz" gives the user id "u42".
    if (!memory.customToken.empty())
        return IdentityUser{memory.customToken.substr(0, memory.customToken.find('.'))};
    const std::optional<std::string> key = Crypto::FromBase64(memory.key);
    if (!key || key->empty())
        return std::nullopt;
    return IdentityUser{IdentityToken::UserId(*key), memory.isAnonymous};
}

Task<std::string> LocalIdentity::Token(bool)
{
    co_await Reach();
    const Memory memory = Memory::Load();
    if (!memory.customToken.empty())
        co_return memory.customToken;
    if (memory.key.empty())
        throw IdentityFailure(kOtherFailure, "nobody is signed in");
    // The token is made anew for each call, whatever the parameter says, and stamped in whole
    // seconds.
    co_return IdentityToken::Make(Crypto::FromBase64(memory.key).value_or(""), Time::UtcMilliseconds() / 1000);
}

Task<> LocalIdentity::SignInAnonymously()
{
    co_await Reach();
    // An anonymous user keeps his key, as a new one would make him another player. Anybody else,
    // also one with a linked account, is replaced by a new anonymous user.
    if (const std::optional<IdentityUser> user = User(); !user || !user->isAnonymous)
        Memory::Load().SignIn(NewKey(), true);
}

Task<> LocalIdentity::SignIn(IdentityProvider provider, std::string credential)
{
    co_await Reach();
    Memory memory = Memory::Load();
    const std::string account = AccountName(provider, credential);
    if (!memory.Find(account))
        memory.accounts.push_back({account, NewKey()});
    // Searched again, since push_back may have moved the entries.
    memory.SignIn(memory.Find(account)->key, false);
}

Task<> LocalIdentity::SignInWithCustomToken(std::string token)
{
    co_await Reach();
    // The id before the point must not be empty: ".xyz" and "xyz" are refused, "u42." passes. A
    // refused token leaves the present user signed in.
    if (token.find('.') == 0 || token.find('.') == std::string::npos)
        throw IdentityFailure(kOtherFailure, "this is no custom token");
    Memory memory = Memory::Load();
    memory.key.clear();
    memory.isAnonymous = false;
    memory.customToken = std::move(token);
    memory.Save();
}

Task<> LocalIdentity::Link(IdentityProvider provider, std::string credential)
{
    co_await Reach();
    Memory memory = Memory::Load();
    const std::string account = AccountName(provider, credential);
    if (!memory.isAnonymous)
        throw IdentityFailure(kOtherFailure, "nobody without an account is signed in");
    if (memory.Find(account))
        throw IdentityFailure(IdentityFailure::kCredentialInUse, "the account belongs to another user");
    // The account gets the key that the anonymous user already has, so his id stays the same and
    // only isAnonymous changes.
    memory.accounts.push_back({account, memory.key});
    memory.SignIn(memory.key, false);
}

void LocalIdentity::SignOut()
{
    // Accounts stay. The key of an anonymous user is stored nowhere else, so signing out loses him
    // for good.
    Memory::Load().SignIn({}, false);
}

Task<ProviderSdk::Answer> LocalProviders::SignIn(IdentityProvider)
{
    co_await NextFrame();
    if (!isAvailable)
        co_return Answer{.token = {}, .message = "not available on this device"};
    // One person for each folder of records, so that two windows are two players.
    constexpr std::string_view kAccount = "ProviderAccount";
    if (!Preferences::Has(kAccount)) {
        // A folder with a saved account type above Guest or with linked accounts takes the shared
        // old name, so that its player finds his user again; a new folder gets a random one. The
        // choice is stored and holds for later sign-ins.
        const bool isKnown =
            Account::SavedAccountType() > Account::AccountType::Guest || !Memory::Load().accounts.empty();
        Preferences::Set(kAccount, isKnown ? kFirstAccount : Crypto::NewGuid());
        Preferences::Flush();
    }
    co_return Answer{.token = Preferences::GetText(kAccount), .message = {}};
}
