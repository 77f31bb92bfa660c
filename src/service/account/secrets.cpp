#include "service/account/secrets.h"

#include "engine/crypto/crypto.h"

namespace {

std::string Key(Database& database)
{
    return *Crypto::FromBase64(std::get<0>(*database.First<std::string>("SELECT key FROM secret")));
}

} // namespace

void Secrets::CreateTables(Database& database)
{
    database.Execute("CREATE TABLE IF NOT EXISTS secret (id INTEGER PRIMARY KEY CHECK (id = 1), key TEXT NOT NULL)");
    database.Do("INSERT OR IGNORE INTO secret (id, key) VALUES (1, ?)", Crypto::ToBase64(Crypto::NewSecretKey()));
}

std::string Secrets::Sign(Database& database, std::string_view text)
{
    return Crypto::ToBase64(Crypto::Sign(Key(database), text));
}

bool Secrets::IsSigned(Database& database, std::string_view text, std::string_view signature)
{
    const std::optional<std::string> bytes = Crypto::FromBase64(signature);
    return bytes && Crypto::IsSigned(Crypto::PublicKey(Key(database)), text, *bytes);
}
