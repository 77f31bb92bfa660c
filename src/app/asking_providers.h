// The built-in sign-in for those who play: it asks first, as every provider does, and says that no other device knows
// its accounts.
#pragma once

#include "core/sdk/identity_sdk.h"

class AskingProviders final : public LocalProviders
{
public:
    Task<bool> Ask() override;
};
