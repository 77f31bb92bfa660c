// What the player is told when a call to the service failed or a currency is short.
#pragma once

#include "rules/shop/shop_rules.h"

#include <functional>
#include <source_location>
#include <string>

class Popup_Common;

class ShopHelper : public ShopRules
{
public:
    // Asks whether to try again and shows a code for the support, made from the caller's name when none is given. The
    // text may be a key. The makers get a report. None when the dialog cannot be shown.
    static Popup_Common* NetworkError(std::function<void()> tryAgain, std::function<void()> no = {},
                                      const std::string& text = {}, std::string debugCode = {},
                                      const std::source_location& caller = std::source_location::current());

    // Toasts.
    static void NetworkError();
    static void NoCost();
};
