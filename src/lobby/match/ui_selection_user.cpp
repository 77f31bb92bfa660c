/*
 * Draws what one player has chosen, as the choices come in. One SetUi fills name, level and flag;
 * the other passes the picks added since its last call to Show, which sends a hero or an item to
 * the preview and a tower to its own cell. The count of drawn picks lasts between calls, so the
 * list must grow at its end and never be reordered.
 */
#include "lobby/match/ui_selection_user.h"

#include "core/assets/atlas_loader.h"
#include "core/popups/popup_manager.h"
#include "core/shop/popup_reward_info.h"
#include "engine/templates/type_builder.h"
#include "lobby/start/loadout.h"
#include "rules/main_ui_helper.h"
#include "rules/units/unit_helper.h"

const AtStart uiSelectionUser{[] { Types::Add<UiSelectionUser>(); }};

namespace {

std::function<void()> Tell(RewardType type, UnitType unit)
{
    // The reward is built now and captured by value, so the callback needs neither the pick nor
    // the player's record when it runs.
    return [reward = Reward{.t = type, .id = static_cast<int>(unit), .c = 1}] {
        PopUpManager::ShowPopUp<Popup_RewardInfo>()->SetReward(reward);
    };
}

} // namespace

void UiSelectionUser::Describe(TypeBuilder<UiSelectionUser>& type)
{
    FIELDS(type, tNick, tAccountLv, heroPreview, flag, l_towerIcons);
}

void UiSelectionUser::SetUi(const FusionPlayerInfo& info)
{
    tNick->text = info.n;
    tAccountLv->text = MainUiHelper::GetLvString(info.a, 70);
    flag->sprite = AtlasLoader::GetCountryResource(static_cast<SystemLanguage>(info.l));
    flag->object->SetActive(true);
}

void UiSelectionUser::SetUi(const PickInfo& picks, const FusionPlayerInfo& info)
{
    // `shown` isn't reset: with 3 picks drawn and 5 in the list, indices 3 and 4 are drawn.
    for (; shown < picks.l.size(); ++shown)
        Show(picks.l[shown], picks, info);
}

void UiSelectionUser::Show(const RpcPick& pick, const PickInfo& picks, const FusionPlayerInfo& info)
{
    if (pick.phase == PickPhase::Hero) {
        const FusionPlayerInfo::Hero& hero = info.h.at(pick.idx);
        heroPreview->object->SetActive(true);
        heroPreview->SetUnit(hero.t, hero.s);
        heroPreview->AddCallBack(Tell(RewardType::Hero, hero.t));
    } else if (pick.phase <= PickPhase::Tower_6) {
        const UnitType unit = info.GetTower(pick.phase, pick.idx).t;
        // Phase 1 fills cell 0. `at` throws if the template has too few cells.
        UiSimple& cell = *l_towerIcons.at(static_cast<size_t>(pick.phase) - 1);
        cell.SetSprite(AtlasLoader::GetSprite(UnitHelper::GetIcon(unit)));
        cell.image->object->SetActive(true);
        cell.AddCallBack(Tell(RewardType::Unit, unit));
    } else {
        // EquipItem gets the whole list each time, so the first item is looked up again when the
        // second arrives.
        UnitPreview::Items weapons{PickedWeapon(info.i.at(picks.GetPick(PickPhase::Item_1)))};
        if (pick.phase == PickPhase::Item_2)
            weapons.push_back(PickedWeapon(info.i2.at(pick.idx)));
        heroPreview->EquipItem(weapons);
    }
}
