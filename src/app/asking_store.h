// The built-in store for those who play: it asks before it sells, as every store does, and says that it takes no money.
#pragma once

#include "core/sdk/store_sdk.h"

class AskingStore final : public LocalStore
{
public:
    Task<std::optional<StorePurchase>> Buy(std::string product, std::string note) override;
};
