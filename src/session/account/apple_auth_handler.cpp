/*
 * Asks the platform's window for an Apple token, first silently and then openly, and pairs the
 * token with the raw nonce whose digest that window was given. SetWindow has to run before SignIn,
 * as both work on the one static window.
 */
#include "session/account/apple_auth_handler.h"

#include "engine/crypto/crypto.h"
#include "engine/device/log.h"

namespace {

constexpr int kNonceLength = 32;
constexpr std::string_view kAlphabet = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz-_";
static_assert(kAlphabet.size() == 64);

} // namespace

void AppleAuthHandler::SetWindow(Window newWindow)
{
    window = std::move(newWindow);
}

Task<std::optional<AppleAuthHandler::Credential>> AppleAuthHandler::SignIn()
{
    if (!window)
        co_return std::nullopt;
    // Each try makes its own nonce, so the credential holds the one that its token was made for.
    // An exception or an empty token in the quick try leads on to the visible one.
    for (const bool quick : {true, false}) {
        const std::string rawNonce = GenerateRandomString(kNonceLength);
        try {
            const std::string token = co_await window(GenerateSHA256NonceFromRawNonce(rawNonce), quick);
            if (!token.empty())
                co_return Credential{token, rawNonce};
        } catch (const std::exception& failure) {
            Log::Warning("Signing in with Apple failed: {}", failure.what());
        }
    }
    co_return std::nullopt;
}

std::string AppleAuthHandler::GenerateRandomString(int length)
{
    if (length < 1)
        throw std::invalid_argument("Expected nonce to have positive length");
    std::string text;
    // Byte 75 gives 75 % 64 = 11, the letter 'B'.
    for (const char byte : Crypto::RandomBytes(static_cast<size_t>(length)))
        text += kAlphabet[static_cast<unsigned char>(byte) % kAlphabet.size()]; // 64 divides 256, so all are as likely
    return text;
}

std::string AppleAuthHandler::GenerateSHA256NonceFromRawNonce(const std::string& rawNonce)
{
    return Crypto::Sha256(rawNonce);
}
