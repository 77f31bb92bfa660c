/*
 * Runs the account side of the service: signing in, the player's own account, nicknames, and a few
 * questions about the service itself. Each call is an entry of a table that registers itself by
 * name at start-up; Answer looks it up, checks what the entry demands of the caller, and runs its
 * handler in one transaction. A handler fails by throwing, which skips the commit. A login hands
 * out an account token, while the game's access keys are issued separately; all of them are stored
 * as digests in the account row, so a new one displaces the old.
 */
#include "service/account/accounts.h"

#include "engine/crypto/crypto.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/shared/edition.h"
#include "rules/text/as_seen.h"
#include "service/account/newcomers.h"
#include "service/friends/friends.h"
#include "service/guilds/guilds.h"
#include "service/saves.h"
#include "service/settings.h"

#include <map>

namespace {

// The unique index on nicknames leaves out empty ones, or only one player could be without a name.
// SQLite's lower() folds ASCII letters alone by default, so other scripts are compared as they are
// written.
const Schema schema{"accounts",
                    R"(
    CREATE TABLE IF NOT EXISTS account (
        id TEXT PRIMARY KEY,
        kind INTEGER NOT NULL,
        identity TEXT NOT NULL,            -- digest of what proves him: a guest's secret, a provider's token
        nickname TEXT NOT NULL DEFAULT '',
        created TEXT NOT NULL,
        country TEXT NOT NULL DEFAULT '',
        banned INTEGER NOT NULL DEFAULT 0,
        token TEXT NOT NULL DEFAULT '',    -- digests
        key TEXT NOT NULL DEFAULT '',
        UNIQUE (kind, identity)
    ) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS account_token ON account (token);
    CREATE INDEX IF NOT EXISTS account_key ON account (key);
    CREATE UNIQUE INDEX IF NOT EXISTS account_nickname ON account (lower(nickname)) WHERE nickname <> '';
    CREATE TABLE IF NOT EXISTS device (
        account TEXT PRIMARY KEY REFERENCES account (id) ON DELETE CASCADE,
        token TEXT NOT NULL -- where messages reach the player while the game is closed
    ) WITHOUT ROWID;)",
                    "ALTER TABLE account ADD COLUMN ov_key TEXT NOT NULL DEFAULT '';"
                    "CREATE INDEX account_ov_key ON account (ov_key)",
                    "ALTER TABLE account ADD COLUMN language TEXT NOT NULL DEFAULT ''", // of the player's device
                    [](Database& database) {
                        // OR IGNORE matters here: a name that collides with the unique index then
                        // changes no row instead of failing, and MendNames takes this as the sign
                        // to try the next number.
                        Accounts::MendNames(database, "SELECT id, nickname FROM account",
                                            "UPDATE OR IGNORE account SET nickname = ? WHERE id = ?");
                    },
                    R"(
    CREATE INDEX IF NOT EXISTS account_alike ON account (replace(replace(nickname, 'I', 'l'), '0', 'O'))
    WHERE nickname <> '';)"};

using Shared::AccountReply;

// The number is stored in account.kind and sent by TokenLogin, so existing entries must keep their
// values.
enum class LoginKind : int32_t // numbered as in the client
{
    None,
    Guest,
    Google,
    Apple
};

// Refuses a member that is absent, not a text, or longer than 4096 bytes. An empty text passes, so
// a caller that needs content has to test for it.
std::string TextOf(const JsonValue& body, std::string_view name)
{
    constexpr size_t kLongest = 4096;
    if (!body[name].IsText() || body[name].Text().size() > kLongest)
        throw AccountFailure(400, "BadParameterException", "missing or too long: " + std::string(name));
    return std::string(body[name].Text());
}

AccountReply With(JsonObject result)
{
    return {.json = std::move(result)};
}

// ---- Logins

std::string NewToken(Database& database, const std::string& userId)
{
    // The caller gets 64 hex digits, of which only the digest is kept, so the token cannot be read
    // back later.
    std::string token = Crypto::ToHex(Crypto::RandomBytes(32));
    // Overwriting the token and clearing both keys ends the session of whichever device signed in
    // before.
    database.Do("UPDATE account SET token = ?, key = '', ov_key = '' WHERE id = ?", Crypto::Sha256(token), userId);
    return token;
}

// Asks for the newcomers' limit before anything is written and notes the arrival afterwards. The
// new row has no token yet; the login handlers add one through NewToken.
std::string Create(Call& call, LoginKind kind, const std::string& identity)
{
    if (!Newcomers::MayCome(call))
        throw AccountFailure(429, Shared::kTooMany, "too many new accounts");
    std::string id = Crypto::NewGuid();
    call.database.Do("INSERT INTO account (id, kind, identity, created) VALUES (?, ?, ?, ?)", id, kind, identity,
                     call.now.ToJsonText());
    Newcomers::Note(call.database, id);
    return id;
}

// Turns a ban into a 403. Finding an account by its token does not look at the ban, which is why
// the logins and Answer call this as a separate step.
void CheckMayPlay(Call& call, const std::string& userId)
{
    if (!Accounts::MayPlay(call.database, userId))
        throw AccountFailure(403, Shared::kBlocked, "blocked");
}

std::optional<std::string> FindIdentity(Database& database, LoginKind kind, const std::string& identity)
{
    return database.Get<std::string>("SELECT id FROM account WHERE kind = ? AND identity = ?", kind, identity);
}

// Gives an empty id when no guest has this secret.
std::string FindGuest(Database& database, std::string_view secret)
{
    return FindIdentity(database, LoginKind::Guest, Crypto::Sha256(secret)).value_or("");
}

constexpr std::string_view kGuestLogin = "guest"; // the name of the call, and of its member with the secret

// A device without a guest account gets a new one, and a secret with which it signs in from then on.
AccountReply GuestLogin(Call& call, const JsonValue& body)
{
    std::string secret(body[kGuestLogin].Text());
    std::string userId;
    // Only an empty secret opens a new account. One that matches no guest ends in the 401 below,
    // so a mistyped secret never creates an account under it.
    if (secret.empty()) {
        secret = Crypto::ToHex(Crypto::RandomBytes(32));
        userId = Create(call, LoginKind::Guest, Crypto::Sha256(secret));
    } else
        userId = FindGuest(call.database, secret);
    if (userId.empty())
        throw AccountFailure(401, "BadUnauthorizedException", "bad customId");
    CheckMayPlay(call, userId);
    // The secret goes back with the token because a new guest has no other chance to learn it: the
    // database has only its digest.
    return With({{"token", NewToken(call.database, userId)}, {"guest", secret}});
}

// ---- Accounts that the player has elsewhere

struct Federation
{
    LoginKind kind;
    std::string identity;
};

Federation ReadFederation(const JsonValue& body)
{
    const std::string provider = TextOf(body, "provider"), token = TextOf(body, "token");
    const LoginKind kind = provider == "google"  ? LoginKind::Google
                           : provider == "apple" ? LoginKind::Apple
                                                 : LoginKind::None;
    // Provider names are matched exactly, so "Google" with a capital ends up as None and is
    // refused like an empty token.
    if (kind == LoginKind::None || token.empty())
        throw AccountFailure(400, "BadParameterException", "federation");
    return {kind, Crypto::Sha256(token)};
}

AccountReply FederationLogin(Call& call, const JsonValue& body)
{
    const Federation federation = ReadFederation(body);
    std::optional<std::string> userId = FindIdentity(call.database, federation.kind, federation.identity);
    if (!userId)
        userId = Create(call, federation.kind, federation.identity);
    CheckMayPlay(call, *userId);
    return With({{"token", NewToken(call.database, *userId)}});
}

// Turns a guest into a provider's account while keeping its id, so whatever is stored under that
// id stays with the player.
AccountReply ChangeToFederation(Call& call, const JsonValue& body)
{
    const Federation federation = ReadFederation(body);
    const std::optional<std::string> owner = FindIdentity(call.database, federation.kind, federation.identity);
    // An identity that nobody uses gives an empty owner, which equals no id and so passes both
    // this test and the next.
    if (owner == call.userId) // a repeat: the first answer was lost
        return {};
    if (owner)
        throw AccountFailure(409, "DuplicatedParameterException", "the account belongs to another player");
    // The condition on the kind joins test and change in one statement: no changed row means that
    // the player is already with a provider. Since the identity is replaced, the old guest secret
    // stops working.
    const int changed = call.database.Do("UPDATE account SET kind = ?, identity = ? WHERE id = ? AND kind = ?",
                                         federation.kind, federation.identity, call.userId, LoginKind::Guest);
    if (!changed)
        throw AccountFailure(400, "BadParameterException", "not a guest");
    return {};
}

// ---- The player's own account

AccountReply TokenLogin(Call& call, const JsonValue&)
{
    // Answer has already matched the token and checked the ban, so the row exists and the result
    // can be dereferenced. The token stays as it is.
    return With({{"kind", *call.database.Get<LoginKind>("SELECT kind FROM account WHERE id = ?", call.userId)}});
}

AccountReply Logout(Call& call, const JsonValue&)
{
    // Empty columns match nobody, because FindBy compares with a digest, and a digest is never
    // empty.
    call.database.Do("UPDATE account SET token = '', key = '', ov_key = '' WHERE id = ?", call.userId);
    return {};
}

AccountReply Withdraw(Call& call, const JsonValue&)
{
    Accounts::Delete(call);
    return {};
}

AccountReply UserInfo(Call& call, const JsonValue&)
{
    const auto [nickname, created] = *call.database.First<std::string, std::string>(
        "SELECT nickname, created FROM account WHERE id = ?", call.userId);
    const JsonValue name = nickname.empty() ? JsonValue() : JsonValue(nickname);
    return With({{"row", JsonObject{{"gamerId", call.userId}, {"nickname", name}, {"inDate", created}}}});
}

// Letters that look like Latin ones, in the same order.
struct Alphabet
{
    std::u32string_view letters, latin;
};
// Letters pair up by place: the Greek Ρ at index 10 stands for the P at index 10 of the Latin
// text. A letter added to one side needs its partner at the same place on the other.
constexpr Alphabet kGreek{U"ΑΒΕΖΗΙΚΜΝΟΡΤΥΧνο", U"ABEZHIKMNOPTYXvo"};
constexpr Alphabet kCyrillic{U"АВЕЅІЈКМНОРСТУХаеорсухѕіј", U"ABESIJKMHOPCTYXaeopcyxsij"};
// Replace uses a place found in one text as an index into the other, so unequal lengths would read
// past the end.
static_assert(kGreek.letters.size() == kGreek.latin.size() && kCyrillic.letters.size() == kCyrillic.latin.size());

// Goes through the UTF-8 text by whole characters, not bytes; those without an entry are copied
// unchanged. Both alphabets must have the same length, and either may be the source.
std::string Replace(std::string_view name, std::u32string_view letters, std::u32string_view by)
{
    std::string replaced;
    while (!name.empty()) {
        const char32_t letter = TakeCharacter(name);
        const size_t place = letters.find(letter);
        AppendCharacter(replaced, place == letters.npos ? letter : by[place]);
    }
    return replaced;
}

// An "ADMIN" that starts with a Cyrillic А comes out in plain Latin letters and can be compared
// with the real word. The order of the two passes does not matter, since neither touches what the
// other produces.
std::string InLatin(std::string_view name)
{
    return Replace(Replace(name, kGreek.letters, kGreek.latin), kCyrillic.letters, kCyrillic.latin);
}

// Whether the name could pass for one of the makers' staff. Names that the game draws by chance are let through.
bool IsTheMakers(std::string_view name)
{
    // Ten bytes that begin with seven digits, such as 1234567GMx. This waives only the search for
    // GM inside the name; the test of the beginning cannot match a name that starts with a digit
    // anyway.
    const bool isDrawn =
        name.size() == 10 && std::ranges::all_of(name.substr(0, 7), [](char c) { return c >= '0' && c <= '9'; });
    std::string letters = ToLower(name); // [SYSTEM] looks like SYSTEM
    // Bytes from 0x80 up are kept, or the Korean word in the list could never match. Testing the
    // range first also means that isalnum sees only ASCII.
    std::erase_if(letters, [](unsigned char c) { return c < 0x80 && !std::isalnum(c); });
    constexpr std::string_view kTheirs[] = {"system", "admin", "gm", "운영자"};
    // "[gm]Bob" has become "gmbob" and is caught by its beginning, "BigGM" by the search in the
    // untouched name. That search minds the case, so "bigmac" passes.
    return std::ranges::any_of(kTheirs, [&letters](std::string_view word) { return letters.starts_with(word); }) ||
           (!isDrawn && name.find("GM") != name.npos);
}

// A new player's first name. Later ones are a game action, which charges for them.
AccountReply SetNickname(Call& call, const JsonValue& body)
{
    const std::string name = TextOf(body, "nickname"), own = Accounts::GetNickname(call.database, call.userId);
    if (!own.empty())
        throw AccountFailure(400, "BadParameterException", "he has a name");
    // Without this translation Answer would report each refusal as a 400 with the refusal's own
    // code, and a taken name would not stand out as a 409.
    try {
        Accounts::TakeNickname(call, name);
    } catch (const Refusal& refusal) {
        if (refusal.code == Shared::OVErrors::NicknameDuplicate)
            throw AccountFailure(409, "DuplicatedParameterException", "the nickname is taken");
        throw AccountFailure(400, "BadParameterException", "bad nickname");
    }
    return {};
}

AccountReply Find(Call& call, const JsonValue& body)
{
    const std::optional<std::string> userId = Accounts::FindByNickname(call.database, TextOf(body, "nickname"));
    if (!userId)
        throw AccountFailure(404, "NotFoundException", "no such player");
    const std::string created = *call.database.Get<std::string>("SELECT created FROM account WHERE id = ?", *userId);
    return With({{"row", JsonObject{{"inDate", created}}}});
}

AccountReply SetCountry(Call& call, const JsonValue& body)
{
    call.database.Do("UPDATE account SET country = ? WHERE id = ?", TextOf(body, "country"), call.userId);
    return {};
}

AccountReply SetDevice(Call& call, const JsonValue& body)
{
    // The account is the primary key, so a player has one device at a time and the latest replaces
    // the one before.
    call.database.Do("INSERT OR REPLACE INTO device (account, token) VALUES (?, ?)", call.userId,
                     TextOf(body, "token"));
    return {};
}

// ---- The service itself, which answers these also while it is closed

AccountReply LatestVersion(Call&, const JsonValue&)
{
    // Loaded once, so that the version fields of one answer come from the same settings.
    const Settings settings = Settings::Load();
    return With({{"version", settings.version},
                 {"type", settings.updateType},
                 {"minVersion", settings.minVersion},
                 {"edition", Edition::Own()}});
}

AccountReply Status(Call&, const JsonValue&)
{
    return With({{"serverStatus", Settings::Load().serverStatus}});
}

AccountReply TempNotice(Call&, const JsonValue&)
{
    return With({{"contents", Settings::Load().tempNotice}});
}

AccountReply ServerTime(Call& call, const JsonValue&)
{
    // The pattern ends in a literal Z, which marks UTC, so the server's time has to be converted
    // first.
    return With({{"utcTime", ServerZone::ToUtc(call.now).ToText("yyyy-MM-ddTHH:mm:ss.fffZ")}});
}

// Constructing an entry stores its address in Calls(), so the entries must live as long as the
// program. Names have to be unique: emplace keeps the first of two equal ones and drops the second
// silently.
const AccountCall kCalls[] = {
    {"start", [](Call&, const JsonValue&) { return AccountReply(); }, AccountCall::Always},
    {"version", &LatestVersion, AccountCall::Always},
    {"status", &Status, AccountCall::Always},
    {"tempnotice", &TempNotice, AccountCall::Always},
    {"time", &ServerTime, AccountCall::Always},
    {kGuestLogin, &GuestLogin, AccountCall::Login},
    {"federation", &FederationLogin, AccountCall::Login},
    {"change-to-federation", &ChangeToFederation},
    {"login", &TokenLogin},
    {"logout", &Logout, AccountCall::Leaving},
    {"withdraw", &Withdraw, AccountCall::Leaving},
    {"user", &UserInfo},
    {"nickname", &SetNickname},
    {"find", &Find},
    {"country", &SetCountry},
    {"device", &SetDevice},
};

// A static inside a function is built on first use, so entries can register during start-up
// whatever the order in which source files are initialized. The transparent std::less<> allows
// lookups by string_view.
std::map<std::string, const AccountCall*, std::less<>>& Calls()
{
    static std::map<std::string, const AccountCall*, std::less<>> calls;
    return calls;
}

// ---- Who calls. Only digests of tokens and keys are stored, so the queries take the digest of the one in the header.

std::string FindBy(Database& database, const char* query, const HttpRequest& request, const char* header)
{
    // A missing header and an unknown value both give an empty id.
    const std::string* shown = FindHeader(request.headers, header);
    return shown ? database.Get<std::string>(query, Crypto::Sha256(*shown)).value_or("") : "";
}
std::string FindByToken(Database& database, const HttpRequest& request)
{
    return FindBy(database, "SELECT id FROM account WHERE token = ?", request, Shared::kAccountToken);
}
std::string FindByKey(Database& database, const HttpRequest& request)
{
    // One bound value serves both columns, so either key identifies the player. Banned accounts
    // are left out here, whereas FindByToken still finds them.
    return FindBy(database, "SELECT id FROM account WHERE (key = ?1 OR ov_key = ?1) AND banned = 0", request,
                  Shared::kAccessKey);
}

} // namespace

AccountCall::AccountCall(std::string_view name, Handler newRun, Need newNeed) : run(newRun), need(newNeed)
{
    Calls().emplace(name, this);
}

// The order of checks is lookup, maintenance, caller, ban or body size, and only then the body.
// Failures are written into the body like results, and the HttpReply keeps its default status.
HttpReply Accounts::Answer(Call& call)
{
    AccountReply reply;
    try {
        // The path must be at least as long as kPath: substr throws std::out_of_range on a shorter
        // one, and neither catch below handles that.
        const auto* found = FindValue(Calls(), std::string_view(call.request.path).substr(kPath.size()));
        if (!found)
            throw AccountFailure(404, "NotFoundException", "no such call");
        const AccountCall& accountCall = **found;
        if (accountCall.need != AccountCall::Always && Settings::Load().IsClosed())
            throw AccountFailure(503, Shared::kMaintenance, "the service is closed for maintenance");
        Database::Transaction transaction(call.database);
        // Relies on the order of Need: whatever stands at Token or after it requires a token, and
        // the kinds for strangers come before.
        if (accountCall.need >= AccountCall::Token) {
            call.userId = FindByToken(call.database, call.request);
            if (call.userId.empty())
                throw AccountFailure(401, Shared::kBadToken, "bad token");
            // Calls marked Leaving skip this, so a banned player can still log out or delete the
            // account.
            if (accountCall.need == AccountCall::Token)
                CheckMayPlay(call, call.userId);
        } else if (call.request.body.size() > kMostOfStrangers)
            throw AccountFailure(413, "BadParameterException", "too long");
        // Parsed only now, when the caller is known by a token or the body has proved to be within
        // the strangers' limit.
        JsonValue body;
        if (Json::Read(call.request.body, body) == JsonRead::Failed)
            throw AccountFailure(400, "BadParameterException", "unreadable");
        reply = accountCall.run(call, body);
        transaction.Commit();
        // Actions left with OnCommit must not run before the commit has succeeded.
        call.Committed();
    } catch (const AccountFailure& failure) {
        reply = failure;
    } catch (const Refusal& refusal) {
        reply = AccountFailure(400, refusal.code.ToString(), refusal.detail);
    }
    return {.body = Json::Write(reply)};
}

// Tries the access key, then the account token, then the secret in a guest login, and gives an
// empty id instead of throwing when none fits. Being found is no permission to play: only the key
// lookup leaves out banned accounts.
std::string Accounts::FindCaller(Database& database, const HttpRequest& request)
{
    std::string userId = ::FindByKey(database, request);
    if (userId.empty())
        userId = FindByToken(database, request);
    JsonValue body;
    // The sender is still unknown here, so the size is checked before the body is parsed.
    if (userId.empty() && request.path.ends_with(kGuestLogin) && request.body.size() <= kMostOfStrangers &&
        Json::Read(request.body, body) == JsonRead::Done)
        userId = FindGuest(database, body[kGuestLogin].Text());
    return userId;
}

std::string Accounts::FindByKey(const Call& call)
{
    // The leading :: picks the function of this file, which the member of the same name hides. The
    // test for an empty id is needed because no key together with an empty UserId header would
    // otherwise count as a match.
    const std::string userId = ::FindByKey(call.database, call.request);
    if (userId.empty() || userId != call.Header("UserId"))
        throw Unauthorised();
    return userId;
}

std::string Accounts::NewKey(Call& call)
{
    std::string key = Crypto::ToHex(Crypto::RandomBytes(32));
    // A new key drops the ov_key too, so NewOVKey has to come after this. The account token
    // remains valid.
    call.database.Do("UPDATE account SET key = ?, ov_key = '' WHERE id = ?", Crypto::Sha256(key), call.userId);
    return key;
}

std::string Accounts::NewOVKey(Call& call)
{
    std::string key = Crypto::ToHex(Crypto::RandomBytes(32));
    // Leaves the main key alone; from here on FindByKey accepts both.
    call.database.Do("UPDATE account SET ov_key = ? WHERE id = ?", Crypto::Sha256(key), call.userId);
    return key;
}

void Accounts::EnsureGuest(Call& call, const std::string& identity)
{
    // Returning before the limit is asked keeps it from turning away players who already have an
    // account.
    if (call.database.Has("SELECT 1 FROM account WHERE id = ?", identity))
        return;
    if (!Newcomers::MayCome(call))
        throw Unauthorised{429};
    // Here the identity itself serves as the id. The prefixed text in the identity column is not a
    // secret's digest, so a guest login does not lead to this account.
    call.database.Do("INSERT INTO account (id, kind, identity, created) VALUES (?, ?, ?, ?)", identity,
                     LoginKind::Guest, "identity:" + identity, call.now.ToJsonText());
    Newcomers::Note(call.database, identity);
}

// False for an unknown id as well as for a banned one.
bool Accounts::MayPlay(Database& database, std::string_view userId)
{
    return database.Has("SELECT 1 FROM account WHERE id = ? AND banned = 0", userId);
}

void Accounts::Delete(Call& call)
{
    // The guild and the friends come first, while the account and the rows that refer to it still
    // exist.
    Guilds::Withdraw(call);
    Friends::TellOthers(call);
    call.database.Do("DELETE FROM chat_line WHERE sender = ?", call.userId); // or the device's next player reads them
    call.database.Do("DELETE FROM account WHERE id = ?", call.userId);       // the rows that refer to it go, too
    Saves::Forget(call.userId);
    // Held back until the commit, so that nobody hears of a deletion that did not last. The id is
    // copied because the action runs after this method has returned.
    call.OnCommit([userId = call.userId] { Deleted.Raise(userId); });
}

// Gives the name in the form that AsSeen makes of it, and that is the form to store, or nothing if
// it is not allowed.
std::optional<std::string> Accounts::ReadName(std::string_view text)
{
    constexpr std::string_view kMarkup = "<>&\"'\\";
    std::string name = AsSeen(text);
    // Without the cast, bytes of non-ASCII letters would be negative where char is signed, and
    // would count as control characters.
    const bool isPlain = std::ranges::none_of(
        name, [&](char c) { return static_cast<unsigned char>(c) < ' ' || kMarkup.find(c) != kMarkup.npos; });
    // Blanks at the ends are refused, not cut off. Lengths from 2 to 20, as Length16 counts them,
    // are allowed.
    if (!isPlain || Trim(name) != name || Length16(name) < 2 || Length16(name) > 20)
        return std::nullopt;
    return name;
}

// The account must exist, since the result is dereferenced unchecked; the same goes for
// GetNickname.
bool Accounts::IsGuest(Database& database, std::string_view userId)
{
    return *database.Get<LoginKind>("SELECT kind FROM account WHERE id = ?", userId) == LoginKind::Guest;
}

// The search text passes through AsSeen like the stored names, so both sides are in the same form,
// and capitals in ASCII make no difference.
std::optional<std::string> Accounts::FindByNickname(Database& database, std::string_view nickname)
{
    // The second condition lets SQLite use the index, which leaves out empty names.
    return database.Get<std::string>("SELECT id FROM account WHERE lower(nickname) = lower(?) AND nickname <> ''",
                                     AsSeen(nickname));
}

std::string Accounts::GetNickname(Database& database, std::string_view userId)
{
    return *database.Get<std::string>("SELECT nickname FROM account WHERE id = ?", userId);
}

// The first query must give id and name; the second takes name and id, in this order, and must
// change no row when the name is taken.
void Accounts::MendNames(Database& database, const char* all, const char* change)
{
    for (const auto& [id, name] : database.All<std::string, std::string>(all)) {
        const std::string seen = AsSeen(name);
        std::string mended = seen;
        // If a name turns into "Bob" and that is taken, "Bob 2" is tried, then "Bob 3". The loop
        // also ends once the candidate is the name that the row already has, so names in good form
        // are not written.
        for (int number = 2; mended != name && !database.Do(change, mended, id); ++number)
            mended = seen + " " + std::to_string(number);
    }
}

void Accounts::TakeNickname(Call& call, std::string_view nickname)
{
    const std::optional<std::string> name = ReadName(nickname);
    const std::string latin = InLatin(name.value_or(""));
    // The test runs on the Latin form, so borrowed Greek or Cyrillic letters do not hide a
    // reserved word.
    if (!name || IsTheMakers(latin))
        throw Refusal{Shared::OVErrors::InvalidRequest};
    // A name that nobody has falls back to the player's own id and counts as free. So does his
    // own, which lets him change "bob" to "Bob".
    const auto isAnothers = [&call](const std::string& alike) {
        return FindByNickname(call.database, alike).value_or(call.userId) != call.userId;
    };
    if (*name == GetNickname(call.database, call.userId) || // the player would pay for the name that he has
        isAnothers(*name) || isAnothers(latin) || isAnothers(Replace(latin, kGreek.latin, kGreek.letters)) ||
        isAnothers(Replace(latin, kCyrillic.latin, kCyrillic.letters)) ||
        call.database.Has("SELECT 1 FROM account WHERE replace(replace(nickname, 'I', 'l'), '0', 'O') = ? AND "
                          "nickname <> '' AND id <> ?",
                          Replace(latin, U"I0", U"lO"), call.userId))
        throw Refusal{Shared::OVErrors::NicknameDuplicate};
    call.database.Do("UPDATE account SET nickname = ? WHERE id = ?", *name, call.userId);
    // Friends and guild are told after the update, when the row already has the new name.
    Friends::TellOthers(call);
    Guilds::TellOthers(call, Guilds::Of(call.database, call.userId));
}
