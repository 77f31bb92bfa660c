/*
 * Lists the damage shares of the player's side as rows, from figures taken at the moment of SetUi;
 * nothing renews them until it is called again. Shares() gathers hero, cards and other damage
 * dealers by type and sorts them, and SetUi turns them into percentages of the sum.
 */
#include "hud/ui_in_game_dps_setting.h"

#include "battle/roster/unit_manager.h"
#include "core/assets/atlas_loader.h"
#include "core/popups/popup_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/lists.h"
#include "field/records/statistics_manager.h"
#include "field/records/team.h"
#include "hud/popup_unit_info.h"
#include "rules/heroes/hero_helper.h"
#include "rules/text/format.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

const AtStart uiInGameDpsSetting{[] { Types::Add<UiInGameDpsSetting>(); }};

namespace {

struct Share
{
    UnitType type;
    float damage;
};

std::vector<Share> Shares()
{
    std::vector<Share> shares;
    // The sort below skips the first entry, so it relies on the hero having been added.
    if (UnitManager::e_hero == UnitType::None) // no battle has been set up
        return shares;
    const auto add = [&shares](UnitType type) {
        // Damage is recorded by type, so two cards of one type make one row; a second would show
        // the same damage again.
        if (!Contains(shares, type, &Share::type))
            shares.push_back({type, StatisticsManager::GetStatistics(kPlayer, type)});
    };
    add(UnitManager::e_hero);
    for (const UnitManager::Card& card : UnitManager::GetMyCards())
        add(card->t);
    for (const auto& [type, damage] : StatisticsManager::GetStatistics(kPlayer)) // tokens have no cards
        add(type);
    // Starts behind the hero: damages of 10 for him and 5 and 40 for the units give 10, 40, 5.
    // Units with equal damage keep their order.
    std::ranges::stable_sort(shares.begin() + 1, shares.end(), std::greater(), &Share::damage);
    return shares;
}

} // namespace

void UiInGameDpsSetting::Describe(TypeBuilder<UiInGameDpsSetting>& type)
{
    FIELDS(type, uiDps);
}

void UiInGameDpsSetting::OnCreated()
{
    uiDpsList = {uiDps};
    uiDps->object->SetActive(false);
}

void UiInGameDpsSetting::SetUi()
{
    const float total = StatisticsManager::GetSum(kPlayer);
    ShowRows(uiDpsList, Shares(), [total](UiSimple& row, const Share& share) {
        const auto [type, damage] = share;
        // 30 out of 120 gives 25.0%. Before any damage the total is 0, and the row shows 0 instead
        // of dividing by it.
        row.SetText(Format("{0:F1}%", total > 0 ? damage * 100 / total : 0));
        row.SetSprite(AtlasLoader::GetSprite(UnitHelper::GetIcon(type)));
        row.image2->color = type == UnitManager::e_hero ? HeroHelper::GetHeroGradeColor2(HeroHelper::GetHeroGrade(type))
                                                        : UnitHelper::GetInGradeColor(UnitHelper::GetUnitInGrade(type));
        // The type is captured by value, as the list of shares is gone by the time of a click.
        row.AddCallBack([type] {
            if (auto* info = PopUpManager::ShowPopUp<Popup_UnitInfo>())
                info->SetUnit(type, false);
        });
    });
}
