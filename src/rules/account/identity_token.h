// What proves to a service who a player is when there is no identity service outside: his device signs the token with a
// key of its own, and his id is drawn from that key, so nobody has to store or share a secret.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace IdentityToken {

inline constexpr int64_t kLifeSeconds = 3600;

std::string UserId(std::string_view secretKey);
std::string Make(std::string_view secretKey, int64_t utcSeconds);

// The user whose token this is; none when it is forged, broken, older than its life or from the future.
std::optional<std::string> Check(std::string_view token, int64_t utcSeconds);

} // namespace IdentityToken
