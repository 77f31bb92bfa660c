#include "app/asking_store.h"

#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "engine/time/async.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

Task<bool> AskingStore::Ask(std::string product)
{
    const auto agrees = std::make_shared<bool>(false);
    auto* dialog = PopUpManager::ShowPopUp<Popup_Common>();
    if (!dialog)
        co_return false;
    dialog->SetText(Format(Lan::Get("Str_StoreAsks"), PriceText(product)))->SetCallBack_Common([agrees] {
        *agrees = true;
    });
    co_await PopUpManager::UntilClosed(dialog);
    co_await NextFrame(); // a dialog closes before it answers
    co_return *agrees;
}
