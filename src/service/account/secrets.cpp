/*
 * Signs texts and checks signatures with a single key per database, whose public half is derived
 * from the stored secret when a signature is checked.
 */
#include "service/account/secrets.h"

#include "engine/crypto/crypto.h"
#include "service/service.h"

namespace {

// The primary key and the check on it together allow one row at most, so a second key can't be
// stored beside the first.
const Schema schema{"secrets",
                    "CREATE TABLE IF NOT EXISTS secret (id INTEGER PRIMARY KEY CHECK (id = 1), key TEXT NOT NULL)"};

std::string Key(Database& database)
{
    if (const auto stored = database.Get<std::string>("SELECT key FROM secret"))
        return *Crypto::FromBase64(*stored);
    std::string key = Crypto::NewSecretKey();
    database.Do("INSERT INTO secret (id, key) VALUES (1, ?)", Crypto::ToBase64(key));
    return key;
}

} // namespace

std::string Secrets::Sign(Database& database, std::string_view text)
{
    return Crypto::ToBase64(Crypto::Sign(Key(database), text));
}

bool Secrets::IsSigned(Database& database, std::string_view text, std::string_view signature)
{
    // A signature that isn't Base64 counts as a wrong one, not as an error.
    const std::optional<std::string> bytes = Crypto::FromBase64(signature);
    return bytes && Crypto::IsSigned(Crypto::PublicKey(Key(database)), text, *bytes);
}
