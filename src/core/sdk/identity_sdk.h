// The identity service, which proves to other services who the player is, and the windows in which he signs in with an
// account that he has elsewhere. The program chooses them at its start; until it does, local ones stand in: the service
// keeps keys on this device, and each folder of records has a test account of its own.
#pragma once

#include "engine/time/task.h"

#include <memory>
#include <optional>
#include <stdexcept>
#include <string>

enum class IdentityProvider : uint8_t
{
    Google,
    Apple
};

struct IdentityUser
{
    std::string id;
    bool isAnonymous = false; // has no account elsewhere, so another device can't sign in as him
};

struct IdentityFailure : std::runtime_error
{
    static constexpr int kCredentialInUse = 10; // the account belongs to another user already

    IdentityFailure(int newCode, const std::string& text) : std::runtime_error(text), code(newCode) {}
    int code;
};

// Tasks answer in a later frame; those of signing in and linking throw IdentityFailure.
class IdentitySdk
{
public:
    virtual ~IdentitySdk() = default;

    virtual Task<bool> IsAvailable() = 0;
    virtual std::optional<IdentityUser> User() = 0; // stays signed in across runs

    // What a service asks to see; a fresh one was made for this call.
    virtual Task<std::string> Token(bool fresh) = 0;

    virtual Task<> SignInAnonymously() = 0;
    // The credential is the token of the provider's window; for Apple it may be empty, and the service asks by itself.
    virtual Task<> SignIn(IdentityProvider provider, std::string credential) = 0;
    virtual Task<> SignInWithCustomToken(std::string token) = 0;                // made by the game's own service
    virtual Task<> Link(IdentityProvider provider, std::string credential) = 0; // to an anonymous user
    virtual void SignOut() = 0;
};

class ProviderSdk
{
public:
    struct Answer
    {
        std::string token;   // empty: no sign-in
        std::string message; // why not
    };

    virtual ~ProviderSdk() = default;

    // Whether the player wants to sign in there: for providers that have no window in which they ask.
    virtual Task<bool> Ask() { co_return true; }

    virtual Task<Answer> SignIn(IdentityProvider provider) = 0;
    virtual void SignOut(IdentityProvider provider) = 0;
};

// A custom token begins with the user's id and a point; the rest is for the service that made it. Other tokens are
// those of rules/account/identity_token.h.
class LocalIdentity : public IdentitySdk
{
public:
    bool fails = false; // for tests: not available, and every call fails

    Task<bool> IsAvailable() override;
    std::optional<IdentityUser> User() override;
    Task<std::string> Token(bool fresh) override;
    Task<> SignInAnonymously() override;
    Task<> SignIn(IdentityProvider provider, std::string credential) override;
    Task<> SignInWithCustomToken(std::string token) override;
    Task<> Link(IdentityProvider provider, std::string credential) override;
    void SignOut() override;

private:
    Task<> Reach(); // the service, a frame later
};

class LocalProviders : public ProviderSdk
{
public:
    bool isAvailable = true;

    Task<Answer> SignIn(IdentityProvider provider) override;
    void SignOut(IdentityProvider) override {}
};

namespace Sdk {

extern std::unique_ptr<IdentitySdk> identity;
extern std::unique_ptr<ProviderSdk> providers;

} // namespace Sdk
