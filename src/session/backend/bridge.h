// The bridge: the backend's cloud function through which the game's two services exchange proofs by way of the client.
// An action answers with a payload, a proof or a record as JSON, or refuses by name.
#pragma once

#include "session/backend/backend.h"

namespace Bridge {

inline constexpr const char* kNoAnswer = "NoAnswer"; // as a refusal: the backend could not be reached

struct Answer
{
    std::string payload{}; // of a refusal, its whole text
    std::string refusal{}; // its name

    explicit operator bool() const { return refusal.empty() && !payload.empty(); }
};

Task<Answer> Call(std::string action, JsonObject parameters = {}, Backend::Caller caller = Backend::Caller::Player);

void Warm(); // an empty call, as the first one after two minutes is slow

} // namespace Bridge
