/*
 * Stores the sign-in type on the device as its enum number, so existing AccountType values must
 * keep their order.
 */
#include "core/account/account.h"

#include "engine/storage/preferences.h"

namespace {

constexpr std::string_view kKey = "SavedAccountType";

} // namespace

Account::AccountType Account::SavedAccountType()
{
    return static_cast<AccountType>(Preferences::GetInt(kKey));
}

void Account::SaveAccountType(AccountType type)
{
    Preferences::Set(kKey, static_cast<int>(type));
    Preferences::FlushSoon();
}
