/*
 * Makes the player's moves between the fights of the strategy mode, at most one each quarter of a
 * second. The timer of PlayStrategy answers an open question first, then tries MergeOne, then
 * PlaceOne, and starts the battle only when both report that nothing is left to do.
 */
#include "app/strategy_player.h"

#include "battle/roster/unit_manager.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "engine/lists.h"
#include "hud/tray/shop_area_manager.h"
#include "modes/strategy.h"

#include <algorithm>

namespace {

bool MergeOne()
{
    const auto& cards = ShopAreaManager::instance->listShopUnitCards;
    // One merge for each call, so the next one searches the cards as they are by then.
    const auto* ready = FindIf(cards, [](const auto& card) { return card->IsAvailableToMerge(); });
    if (!ready)
        return false;
    (*ready)->Merge();
    return true;
}

// The best ones first.
bool PlaceOne()
{
    std::vector<UnitManager::Card> waiting = UnitManager::GetMyCards();
    std::erase_if(waiting, [](const auto& card) { return card->onStage; });
    const auto place = Kelmir_Strategy::GetEmptyPosition();
    if (waiting.empty() || !place)
        return false;
    // Among equal grades the first wins: of 2, 4 and 4 the second card is placed.
    UnitManager::Field(
        **std::ranges::max_element(waiting, {}, [](const auto& card) { return UnitManager::GetData(card->t).InGrade; }),
        *place);
    return true;
}

} // namespace

void PlayStrategy()
{
    constexpr float kThinks = 0.25f;
    Kelmir_Strategy* mode = Kelmir_Strategy::instance;
    if (!mode)
        return;
    Every(mode, kThinks, [mode] {
        if (auto* question = dynamic_cast<Popup_Common*>(PopUpManager::GetFrontPopup()))
            question->OnClick_Yes(); // the question whether the hero shall fight alone
        else if (mode->IsPreparing() && !PopUpManager::IsAnyPopupShowing() && !MergeOne() && !PlaceOne())
            mode->OnClick_BattleStart();
    });
}
