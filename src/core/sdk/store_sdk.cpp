/*
 * Sells what the shop's chart lists and keeps the unfinished purchases as one JSON record in the
 * preferences. Buy adds to the record and Finish takes out; both read it anew through
 * OpenPurchases and write it back whole.
 */
#include "core/sdk/store_sdk.h"

#include "engine/crypto/crypto.h"
#include "engine/json/json.h"
#include "engine/storage/preferences.h"
#include "rules/charts/chart_manager.h"

std::unique_ptr<StoreSdk> Sdk::store = std::make_unique<LocalStore>();

namespace {

constexpr std::string_view kKey = "LocalStore";

struct Purchases
{
    std::vector<StorePurchase> open;
    RECORD(open);
};

void Save(const Purchases& purchases)
{
    Preferences::Set(kKey, Json::Write(purchases));
    Preferences::FlushToDisk(); // what was paid for must not be forgotten
}

} // namespace

std::string LocalStore::PriceText(const std::string& product)
{
    // Without the check for an empty product, "" would match a row whose pID is blank.
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Shop))
        if (!product.empty() && row.Text("pID") == product)
            return "$" + std::string(row.Text("USD"));
    return {};
}

Task<std::optional<StorePurchase>> LocalStore::Buy(std::string product, std::string note)
{
    co_await NextFrame();
    // An empty price means that the chart has no such product; nothing is saved then.
    if (refuses || PriceText(product).empty())
        co_return std::nullopt;
    Purchases purchases{OpenPurchases()};
    purchases.open.push_back({product, Crypto::NewGuid(), note});
    Save(purchases);
    co_return purchases.open.back();
}

std::vector<StorePurchase> LocalStore::OpenPurchases()
{
    Purchases purchases;
    Json::Read(Preferences::GetText(kKey), purchases);
    return purchases.open;
}

void LocalStore::Finish(const StorePurchase& purchase)
{
    Purchases purchases{OpenPurchases()};
    // Finishing the same id again erases nothing and so writes nothing.
    if (std::erase_if(purchases.open, [&](const StorePurchase& open) { return open.id == purchase.id; }) > 0)
        Save(purchases);
}
