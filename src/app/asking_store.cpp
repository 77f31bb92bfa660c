#include "app/asking_store.h"

#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "engine/time/async.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

Task<bool> AskingStore::Ask(std::string product)
{
    auto* dialog = PopUpManager::ShowPopUp<Popup_Common>();
    if (!dialog)
        co_return false;
    co_return co_await dialog->SetText(Format(Lan::Get("Str_StoreAsks"), PriceText(product)))->Answer();
}
