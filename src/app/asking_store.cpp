#include "app/asking_store.h"

#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "engine/time/async.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

Task<std::optional<StorePurchase>> AskingStore::Buy(std::string product, std::string note)
{
    const auto agrees = std::make_shared<bool>(false);
    if (auto* dialog = PopUpManager::ShowPopUp<Popup_Common>()) {
        dialog->SetText(Format(Lan::Get("Str_StoreAsks"), PriceText(product)))->SetCallBack_Common([agrees] {
            *agrees = true;
        });
        co_await PopUpManager::UntilClosed(dialog);
        co_await NextFrame(); // a dialog closes before it answers
    }
    if (!*agrees)
        co_return std::nullopt;
    co_return co_await LocalStore::Buy(std::move(product), std::move(note));
}
