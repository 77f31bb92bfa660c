// Signing in, and all that a player does with his account. `Orvane::Account` tells who he is.
#pragma once

#include "core/account/account.h"
#include "session/backend/backend.h"

namespace SignIn {

using AccountType = Account::AccountType;

Task<Backend::Reply> WithToken(); // as whoever played last on this device

// None when nothing happened, as when the player closed the provider's window.
Task<std::optional<Backend::Reply>> Login(AccountType type);
Task<std::optional<Backend::Reply>> Link(AccountType type); // a guest keeps his save, and can play on any device

Task<bool> GetUserInfo(); // fills Orvane::Account
Task<bool> SetNickname(); // of a new player: a random one
std::string GetRandomNickname();

Task<bool> Logout();
Task<bool> DeleteAccount();

} // namespace SignIn
