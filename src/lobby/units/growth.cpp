/*
 * Turns a saved unit or hero into a Growth, paints it on a label and a bar, and picks the package
 * offer that fits a level just reached. Of copies the numbers, so a Growth taken before a level-up
 * still holds the old level afterwards.
 */
#include "lobby/units/growth.h"

#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/shop/shop_helper.h"
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

Growth Growth::Of(const UnitData::Unit* unit)
{
    if (!unit)
        return {};
    return {.lv = unit->l,
            .have = unit->c,
            .need = UnitHelper::GetNeedPiece(unit->l, UnitHelper::GetUnitInGrade(unit->t)),
            .isMax = unit->l >= UnitHelper::GetMaxLv()};
}

Growth Growth::Of(const HeroData::Hero* hero)
{
    if (!hero)
        return {};
    return {.lv = hero->l,
            .have = hero->c,
            .need = HeroHelper::GetNeedPiece(hero->l),
            .isMax = hero->l >= HeroHelper::HERO_MAX_LV};
}

void Growth::Show(Label& count, Image& bar) const
{
    count.text = !IsOwned() ? "" : isMax ? Lan::Get("Str_Max") : Format("{0:N0} / {1:N0}", have, need);
    // Testing have >= need before the division caps the bar at 1 and keeps a need of 0 from being
    // divided by: 3 of 5 gives 0.6, 7 of 5 gives 1.
    bar.amount = !IsOwned() ? 0 : isMax || have >= need ? 1 : static_cast<float>(have) / static_cast<float>(need);
    bar.color = CanLevelUp() ? Color{0.35f, 0.8f, 0.3f} : isMax ? Color{1, 0.76f, 0.18f} : Color{0.28f, 0.65f, 0.97f};
}

Task<> OfferLevelPack(ShopRules::PackageType kind, int lv, UnitType type, Task<> celebration)
{
    const std::function<bool()> isAnotherOffered = [] {
        return PopUpManager::IsPopupShowing(PopUpState::Popup_NewPackage);
    };
    co_await std::move(celebration);
    co_await While(isAnotherOffered); // quick level-ups may bring several offers
    const ChartTable& shop = ChartManager::GetChart(Chart::Chart_Shop);
    for (const ShopID id : ShopHelper::GetPackageTypes(kind)) {
        const ChartRow& row = *shop.Find(static_cast<int>(id));
        // Etc2 holds the level and Etc3 the grade of the offer. The first row that fits both ends
        // the search, and without one nothing is shown.
        if (row.Int("Etc2") == lv && row.Int("Etc3") == static_cast<int>(UnitHelper::GetUnitInGrade(type))) {
            ShopHelper::AddHotDealAndShowPackagePopup(id, ServerClock::Now(), false, static_cast<int>(type));
            co_return;
        }
    }
}
