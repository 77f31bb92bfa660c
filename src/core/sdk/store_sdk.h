// The store in which players buy with real money. The program chooses one at its start; until it does, a local one
// stands in, which sells at the prices of the shop's table and takes no money.
#pragma once

#include "engine/json/record.h"
#include "engine/time/task.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

// Paid for. The game's service grants the goods, once for each id, and then the purchase is finished.
struct StorePurchase
{
    std::string product; // the column pID of the shop's table
    std::string id;      // different for each purchase
    std::string note;    // the game's own, of what it was bought for; empty when the store has lost it
    RECORD(product, id, note);
};

class StoreSdk
{
public:
    virtual ~StoreSdk() = default;

    virtual std::string PriceText(const std::string& product) = 0; // in the player's currency; "" when it isn't sold

    // Whether the player wants it for that price: for stores that have no window in which they ask.
    virtual Task<bool> Ask(std::string /*product*/) { co_return true; }

    // Answers in a later frame; none when the player gave up or could not pay.
    virtual Task<std::optional<StorePurchase>> Buy(std::string product, std::string note) = 0;

    // What was paid for and not finished, also in earlier runs.
    virtual std::vector<StorePurchase> OpenPurchases() = 0;
    virtual void Finish(const StorePurchase& purchase) = 0;
};

class LocalStore : public StoreSdk
{
public:
    bool refuses = false; // for tests

    std::string PriceText(const std::string& product) override;
    Task<std::optional<StorePurchase>> Buy(std::string product, std::string note) override;
    std::vector<StorePurchase> OpenPurchases() override;
    void Finish(const StorePurchase& purchase) override;
};

namespace Sdk {

extern std::unique_ptr<StoreSdk> store;

} // namespace Sdk
