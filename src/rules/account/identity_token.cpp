// A token is "<user id>.<seconds>.<public key>.<signature of all before>".
#include "rules/account/identity_token.h"

#include "engine/crypto/crypto.h"
#include "engine/templates/value.h"
#include "engine/text/strings.h"

namespace {

constexpr int64_t kClockError = 60; // seconds by which the clocks of two machines may differ

std::string IdOf(std::string_view publicKey)
{
    // The first 28 characters of the hash are the id; changing the length would give every player
    // another one.
    return Crypto::Sha256(publicKey).substr(0, 28);
}

} // namespace

std::string IdentityToken::UserId(std::string_view secretKey)
{
    return IdOf(Crypto::PublicKey(secretKey));
}

std::string IdentityToken::Make(std::string_view secretKey, int64_t utcSeconds)
{
    // The signature covers id, time and key together. Base64 has no dot, so the token still splits
    // into exactly four parts.
    const std::string signedPart =
        UserId(secretKey) + "." + std::to_string(utcSeconds) + "." + Crypto::ToBase64(Crypto::PublicKey(secretKey));
    return signedPart + "." + Crypto::ToBase64(Crypto::Sign(secretKey, signedPart));
}

std::optional<std::string> IdentityToken::Check(std::string_view token, int64_t utcSeconds)
{
    const std::vector<std::string_view> parts = Split(token, '.');
    if (parts.size() != 4)
        return std::nullopt;
    const std::optional<std::string> publicKey = Crypto::FromBase64(parts[2]);
    const std::optional<std::string> signature = Crypto::FromBase64(parts[3]);
    // Cuts at the last dot, which leaves the very text that Make signed.
    const std::string_view signedPart = token.substr(0, token.rfind('.'));
    int64_t made = 0;
    // The id must belong to the enclosed key; otherwise one could sign with his own key under
    // another's id.
    if (!publicKey || !signature || !ValueText<int64_t>::Read(parts[1], made) || parts[0] != IdOf(*publicKey) ||
        !Crypto::IsSigned(*publicKey, signedPart, *signature))
        return std::nullopt;
    // A token made at second 10000 is accepted from 9940 to 13600.
    if (made > utcSeconds + kClockError || made < utcSeconds - kLifeSeconds)
        return std::nullopt;
    return std::string(parts[0]);
}
