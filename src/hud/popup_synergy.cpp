/*
 * Fills one row per synergy with its text, thresholds, level and units, and scrolls to a given one
 * on request. The rows are filled anew at each showing, so level and missing units are those of
 * that moment. GoTo searches these rows and therefore needs them filled first. Outside the lobby
 * the level comes from SynergyManager; in the lobby each synergy counts as inactive.
 */
#include "hud/popup_synergy.h"

#include "battle/roster/unit_manager.h"
#include "battle/synergies/synergy_manager.h"
#include "core/assets/atlas_loader.h"
#include "core/popups/popup_manager.h"
#include "core/scenes/scene_manager.h"
#include "core/widgets/show_rows.h"
#include "hud/popup_unit_info.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

const AtStart popupSynergy{[] { Types::Add<Popup_Synergy, UiPopupSynergyElement>(); }};

// ---- UiPopupSynergyElement

void UiPopupSynergyElement::Describe(TypeBuilder<UiPopupSynergyElement>& type)
{
    FIELDS(type, icon, on, tName, tExplain, tLevelCount, listUnits);
}

void UiPopupSynergyElement::SetData(SynergyType newType)
{
    // Indexed by the synergy level, which must stay below 3. The first entry is never seen,
    // because the image is disabled at level 0.
    constexpr Color kLevelColors[] = {
        {}, {200 / 255.0f, 191 / 255.0f, 182 / 255.0f}, {244 / 255.0f, 188 / 255.0f, 96 / 255.0f}};
    synergyType = newType;
    const ChartRow& row = *ChartManager::GetChart(Chart::Chart_Synergy).Find(synergyType);
    icon->sprite = AtlasLoader::GetSprite(SynergyManager::GetSprite(synergyType));
    tName->text = Lan::Get(row.Text("Name"));
    tExplain->text =
        MainUiHelper::ConvertDigitToColor(Format(Lan::Get(row.Text("Explain")), row.Float("Value_1"),
                                                 row.Float("Value_2"), row.Float("Value_3"), row.Float("Value_4")));
    const int first = row.Int("Count_1"), second = row.Int("Count_2");
    // A second count below 1 means there is only one step: 2 and 4 give "2 / 4", 2 and 0 give "2".
    tLevelCount->text = second < 1 ? Format("{0}", first) : Format("{0} / {1}", first, second);

    const bool isBattle = SceneManager::Current() != eSceneType::Lobby;
    const auto level = static_cast<size_t>(isBattle ? SynergyManager::GetSynergyLv(synergyType) : SynergyLevel::None);
    on->SetEnabled(level > 0);
    on->color = kLevelColors[level];

    ShowRows(listUnits, SynergyManager::GetNeedUnits(synergyType), [isBattle](UiSimple& cell, UnitType unit) {
        cell.SetSprite(AtlasLoader::GetSprite(UnitHelper::GetIcon(unit)));
        cell.SetSprite2(AtlasLoader::GetSprite(UnitHelper::GetGradeIcon(UnitHelper::GetUnitInGrade(unit))));
        // Marks the units that the player has no card of; in the lobby nothing is marked, as there
        // are no cards to compare with.
        cell.ShowEtc(isBattle && !UnitManager::IsMyCard(unit));
        cell.AddCallBack([unit] {
            if (auto* info = PopUpManager::ShowPopUp<Popup_UnitInfo>())
                info->SetUnit(unit, false);
        });
    });
}

// ---- Popup_Synergy

void Popup_Synergy::Describe(TypeBuilder<Popup_Synergy>& type)
{
    FIELDS(type, uiElement, scrollRect);
}

void Popup_Synergy::OnShown()
{
    ShowRows(listElements, SynergyManager::GetAllSynergyTypes(),
             [](UiPopupSynergyElement& row, SynergyType type) { row.SetData(type); });
}

void Popup_Synergy::GoTo(SynergyType synergyType)
{
    const auto row =
        std::ranges::find(listElements, synergyType, [](const auto& element) { return element->synergyType; });
    const auto index = static_cast<float>(row - listElements.begin()), count = static_cast<float>(listElements.size());
    LayoutNow(*object); // the rows may be new
    // 1 is the top and 0 the bottom. The row before the wanted one is put at the top where
    // possible: with 10 rows, index 4 gives 1 - 3/7, about 0.57, while indices 0 and 1 give 1, and
    // 8 and 9 give 0. Fewer than 4 rows stay at the top, which also keeps the divisor above 0.
    scrollRect->SetVertical(count < 4 ? 1 : 1 - std::clamp((index - 1) / (count - 3), 0.0f, 1.0f));
}
