/*
 * Shows the sign-in question in a common popup and hands its answer on to the caller.
 */
#include "app/asking_providers.h"

#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "engine/time/async.h"
#include "rules/text/lan.h"

Task<bool> AskingProviders::Ask()
{
    return PopUpManager::ShowPopUp<Popup_Common>()->SetText(Lan::Get("Str_SignInAsks"))->Answer();
}
