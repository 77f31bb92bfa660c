// Signing in with Apple through the device's own window. A nonce in the token proves that it was made for this very
// sign-in: the window is given the nonce's digest, and whoever checks the token gets the nonce itself.
#pragma once

#include "engine/time/task.h"

#include <functional>
#include <optional>
#include <string>

class AppleAuthHandler
{
public:
    // Shows the window, or with `quick` looks silently for an earlier sign-in. Gives the token; empty: not signed in.
    using Window = std::function<Task<std::string>(std::string hashedNonce, bool quick)>;
    static void SetWindow(Window newWindow); // the platform's; without one there is no such sign-in

    struct Credential
    {
        std::string token, rawNonce;
    };
    static Task<std::optional<Credential>> SignIn();

    static std::string GenerateRandomString(int length);
    static std::string GenerateSHA256NonceFromRawNonce(const std::string& rawNonce);

private:
    static inline Window window;
};
