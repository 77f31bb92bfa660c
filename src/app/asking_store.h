// The built-in store for those who play: it asks before it sells, as every store does, and says that it takes no money.
#pragma once

#include "core/sdk/store_sdk.h"

class AskingStore final : public LocalStore
{
public:
    Task<bool> Ask(std::string product) override;
};
