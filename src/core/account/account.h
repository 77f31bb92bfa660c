// Who plays: the signed-in account.
#pragma once

#include "engine/templates/value.h"
#include "engine/time/event.h"

#include <cstdint>
#include <optional>
#include <string>

struct Account
{
    enum class AccountType : int32_t // how the player signed in
    {
        None,
        Guest,
        Google,
        Apple
    };

    std::string UserId = "editor"; // until the player's own is known
    std::string Nickname;
    std::string Indate; // when the account was made, as the backend writes it

    // Kept on the device, for the next start.
    static AccountType SavedAccountType();
    static void SaveAccountType(AccountType type);

    // A player's account was deleted, and with it all preferences whose key holds his id. A record that keeps several
    // players under one key has to take him out here.
    static inline Event<const std::string& /*userId*/> Deleted;
};
template <>
inline constexpr auto
    kEnumNames<Account::AccountType> = EnumNames<Account::AccountType>({{"None", Account::AccountType::None},
                                                                        {"Guest", Account::AccountType::Guest},
                                                                        {"Google", Account::AccountType::Google},
                                                                        {"Apple", Account::AccountType::Apple}});

namespace Orvane {

inline std::optional<::Account> Account; // none until the backend has started

// Who plays now.
inline std::string UserId(const std::string& nobody = ::Account().UserId)
{
    return Account ? Account->UserId : nobody;
}
inline std::string Nickname(const std::string& nobody = "")
{
    return Account ? Account->Nickname : nobody;
}

} // namespace Orvane
