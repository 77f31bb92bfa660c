// ShopHelper: what all screens of the lobby use around goods. Tells that a call to the service failed or a currency is
// short, shows what the player has got, and offers what goes with it.
#pragma once

#include "core/platform/server_clock.h"
#include "rules/shop/shop_rules.h"

#include <functional>
#include <source_location>
#include <string>

class Object;
class Popup_AcquiredItem;
class Popup_Common;
class UIPopUp;

class ShopHelper : public ShopRules
{
public:
    // Asks whether to try again and shows a code for the support, made from the caller's name when none is given. The
    // text may be a key. The makers get a report.
    static Popup_Common* NetworkError(std::function<void()> tryAgain, std::function<void()> no = {},
                                      const std::string& text = {}, std::string debugCode = {},
                                      const std::source_location& caller = std::source_location::current());

    // Toasts.
    static void NetworkError();
    static void NoCost(const Reward& missing);              // names it, and where more of it comes from
    static bool CanPay(RewardType currency, int64_t price); // else it says so
    static void Pay(RewardType currency, int64_t price, std::function<void()> buy); // asks first for many diamonds

    // Shows what the player has got, as it comes. When he closes it, the offers for his first units and heroes of a
    // high grade follow, and the heroes' tutorial. An empty list gives a popup that is closed already.
    static Popup_AcquiredItem* ShowRewardPopup(std::vector<Reward> listRewards, bool autoClose = false);

    static std::string GetInAppPrice(ShopID shopID); // as the store writes it

    // ---- Offers

    // Begins the hours of an offer, and shows it; none when it isn't shown.
    static UIPopUp* AddHotDealAndShowPackagePopup(ShopID shopID, DateTime serverTime, bool noPopup, int etc);
    static UIPopUp* ShowPackagePopup(ShopID shopID, int etc);
    // A card that sells the product; none, and a message, when it has no template.
    static Object* InstantiatePack(ShopID shopID, Object* trParent);

    static bool IsNew(const Reward& reward); // the unit or hero that this reward brought first
    static void CheckUnitGet(const std::vector<Reward>& listRewards, std::function<void()> callBack);
    static void CheckHeroGet(const std::vector<Reward>& listRewards, std::function<void()> callBack);
    static void CheckHeroTuto(const std::vector<Reward>& listRewards);
    static inline std::function<void()> heroTuto; // the lobby's, while it can show one
};
