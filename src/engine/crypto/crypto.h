// Digests, signatures, secure chance, and how bytes are written as text. What the game itself draws by chance comes
// from engine/random.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Crypto {

std::string Sha256(std::string_view bytes); // 64 lower-case hex digits

std::string RandomBytes(size_t count); // that nobody can guess
std::string NewGuid();                 // 32 lower-case hex digits, different each time

std::string ToHex(std::string_view bytes); // lower-case
std::string ToBase64(std::string_view bytes);
// None for anything that ToBase64 would not write: other characters, blanks, missing padding.
std::optional<std::string> FromBase64(std::string_view text);

// Ed25519: a text that is signed with a secret key can be checked by everybody who has the public one.
std::string NewSecretKey();
std::string PublicKey(std::string_view secretKey);
std::string Sign(std::string_view secretKey, std::string_view text);
bool IsSigned(std::string_view publicKey, std::string_view text, std::string_view signature);

} // namespace Crypto
