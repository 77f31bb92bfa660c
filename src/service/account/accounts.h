// Who the players are: logins, nicknames, and the access keys that all other calls are made with.
//
// A login gives the device a token; with it the player asks for an access key. Both are random, kept only as digests,
// and replaced by the next login or key of the same player, so that one device plays at a time.
#pragma once

#include "engine/time/event.h"
#include "rules/shared/account_reply.h"
#include "service/service.h"

// A call under Accounts::kPath. Each defines itself where it is built, and stays for the life of the program:
//     const AccountCall find{"find", &FindByNickname};
class AccountCall
{
public:
    using Handler = Shared::AccountReply (*)(Call& call, const JsonValue& body);
    enum Need : uint8_t
    {
        Always, // for everybody, also while the service is closed
        Login,  // for everybody
        Token,  // of a login, whose player is then in `call.userId`
        Leaving // the same, also for a player who is blocked
    };

    AccountCall(std::string_view name, Handler run, Need need = Token);
    AccountCall(const AccountCall&) = delete;

    const Handler run;
    const Need need;
};

// Thrown by a handler: undoes what it did, and is the reply.
struct AccountFailure : Shared::AccountReply
{
    explicit AccountFailure(AccountReply reply) : AccountReply(std::move(reply)) {}
    AccountFailure(int status, std::string error, std::string text)
        : AccountReply{.statusCode = status, .errorCode = std::move(error), .message = std::move(text), .json = {}}
    {
    }
};

namespace Accounts {

inline constexpr std::string_view kPath = "/account/";

HttpReply Answer(Call& call);

std::string FindCaller(Database& database, const HttpRequest& request); // empty: not signed in

// The player whose key came with the call. Throws Unauthorised when there is none.
std::string FindByKey(const Call& call);
std::string NewKey(Call& call); // in place of the caller's older one

// OV signs in beside the game, with a key of its own, which becomes invalid together with the game's.
std::string NewOVKey(Call& call);
// Makes a guest account for a player whom only the identity service knows yet.
void EnsureGuest(Call& call, const std::string& identity);
bool MayPlay(Database& database, std::string_view userId); // he has an account, which isn't blocked

void Delete(Call& call); // the caller's account, and all that belongs to it
inline Event<std::string> Deleted;

inline constexpr int kRenamePrice = 100; // diamonds, from the second change on
inline constexpr int kRenameDays = 7;    // between two changes

// What a player or a guild may be called: 2 to 20 characters that can't be taken for markup. Invisible ones are left
// out, or the name could look like another's. None when it isn't allowed.
std::optional<std::string> ReadName(std::string_view text);
bool IsGuest(Database& database, std::string_view userId);
std::string GetNickname(Database& database, std::string_view userId);
void TakeNickname(Call& call, std::string_view nickname); // refuses a name that is taken or not allowed
std::optional<std::string> FindByNickname(Database& database, std::string_view nickname); // ignores case

// Mends names that older versions stored with invisible characters. One that equals another then gets a number.
void MendNames(Database& database, const char* all, const char* change);

} // namespace Accounts
