// The backend where the players' accounts live: logins, nicknames, boards, cloud functions. A call has a name and a
// body. None throws: an answer that never came is a reply like others, with the code kNoAnswer.
//
// The device keeps what its player is known by from one start to the next: the token of the last login, and the secret
// of its guest.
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
    None, // a success, or a failure that only its caller understands
    NoConnection,
    ServerError,
    Maintenance,
    TooManyRequests,
    OldVersion,  // of this program, as the game's own service says
    OtherDevice, // has signed in as this player since
    Blocked      // the player
};
Trouble TroubleOf(const Reply& reply);

// What any call ran into, beside its reply. The game reacts in one place.
inline Event<Trouble> Troubled;

Task<Reply> Ask(std::string name, JsonValue body = JsonObject()); // a call of which nobody else hears

enum class Caller
{
    Player,
    Background // what the player didn't ask for, and what comes again by itself: a lost answer troubles nobody
};

// By its name, or its whole path.
Task<Reply> Call(std::string name, JsonValue body = JsonObject(), Caller caller = Caller::Player);

// A cloud function; its result, or none when it could not be reached or refused as a whole.
Task<std::optional<std::string>> Function(std::string name, JsonObject parameters = {}, Caller caller = Caller::Player);

// ---- Logins. The others need one.

Task<Reply> LoginWithToken(); // as whoever played last on this device
Task<Reply> LoginAsGuest();
Task<Reply> LoginWithProvider(std::string provider, std::string token);
// "logout" or "withdraw"; the device forgets the login once the backend has. `isDone` where a login that has ended
// already leaves nothing to do, as after a lost answer.
Task<Reply> EndLogin(std::string call, bool isDone);
void ForgetGuest();

// The login at the time when this was made. Who leaves has calls on their way, which come back refused as if somebody
// else had signed in.
class Login
{
public:
    Login();
    bool HasEnded() const; // or is ending

private:
    std::string token;
};

} // namespace Backend
