/*
 * Puts the price text of the product into the store's question, shows it in a popup and hands on
 * its answer.
 */
#include "app/asking_store.h"

#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "engine/time/async.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

Task<bool> AskingStore::Ask(std::string product)
{
    const std::string question = Format(Lan::Get("Str_StoreAsks"), PriceText(product));
    return PopUpManager::ShowPopUp<Popup_Common>()->SetText(question)->Answer();
}
