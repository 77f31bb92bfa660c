// The backend where the players' accounts live: logins, nicknames, boards, cloud functions. A call has a name and a
// body. None throws: an answer that never came is a reply like others, with the code kNoAnswer.
//
// From one start to the next the device keeps two things: the token of the last login, and the secrets of its guests.
#pragma once

#include "engine/time/event.h"
#include "engine/time/task.h"
#include "rules/shared/account_reply.h"

namespace Backend {

using Reply = Shared::AccountReply;

inline constexpr int kNoAnswer = 0;
inline constexpr float kPatience = 15; // seconds for an answer; then the player may decide

enum class Trouble
{
    None, // a success, or a failure that is left to the caller
    NoConnection,
    ServerError,
    Maintenance,
    TooManyRequests,
    OldVersion,   // of this program, as the game's own service says
    OtherEdition, // than the service's, which is older or charges other prices
    OtherDevice,  // has signed in as this player since
    Blocked       // the player
};
Trouble TroubleOf(const Reply& reply);

// Raised when any call ran into trouble, so that the game can react to it in one place.
inline Event<Trouble> Troubled;

Task<Reply> Ask(std::string name, JsonValue body = JsonObject()); // a call that never raises Troubled

enum class Caller
{
    Player,
    Background // not asked for by the player, or repeated by itself: a lost answer isn't told
};

// `name`: of the call, or its whole path.
Task<Reply> Call(std::string name, JsonValue body = JsonObject(), Caller caller = Caller::Player);

// A cloud function; its result, or none when it could not be reached or refused as a whole.
Task<std::optional<std::string>> Function(std::string name, JsonObject parameters = {}, Caller caller = Caller::Player);

// ---- Logins. All other calls need one.

Task<Reply> LoginWithToken(); // as whoever played last on this device
Task<Reply> LoginAsGuest();
Task<Reply> LoginWithProvider(std::string provider, std::string token);
// `call` is "logout" or "withdraw"; the device forgets the login once the backend has. `isDone`: it also counts as a
// success when the backend doesn't know the login any more, as after a lost answer.
Task<Reply> EndLogin(std::string call, bool isDone);
void AllowNewGuest(); // the service knows none of this device's any more

// The login at the time when this was made. When a player signs out, calls that are still under way come back refused
// as if another device had signed in: HasEnded tells the difference.
class Login
{
public:
    Login();
    bool HasEnded() const; // or is ending

private:
    std::string token;
};

} // namespace Backend
