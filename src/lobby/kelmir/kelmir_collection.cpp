/*
 * Shows the player's parts of one sort, if wished only those with a certain main stat, and sells
 * many of them at once. Show picks the sort, and UpdateUi draws the matching set, the list and the
 * tools. Filter and sale use the same picker popup, and both call UpdateUi once they have changed
 * something. Hide forgets the filter and takes the new marks off the sort that was on view.
 */
#include "lobby/kelmir/kelmir_collection.h"

#include "core/local/local_saving.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/shop/popup_acquired_item.h"
#include "core/shop/shop_helper.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/popup_storage_chuck.h"
#include "lobby/kelmir/popup_info_kelmir.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/stats/stat_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/lan.h"
#include "session/api/growth_actions.h"

#include <algorithm>

const AtStart kelmirCollection{[] { Types::Add<UiKelmirSub_Pipe>(); }};

namespace {

constexpr int kToolsFrom = 16; // parts ever owned

// Shared by all instances and kept only while the program runs. A sale that went through replaces
// it, and the picker opens on it the next time.
KelmirGrade lastSold = KelmirGrade::Epic; // and all lower grades

// The picker's index points into this list. None has to stay in it, as the filter returns to None
// and OnClick_FilterStat looks up the current filter here.
constexpr StatType filterStats[] = {StatType::None,
                                    StatType::Hero_Atk,
                                    StatType::Hero_Hp,
                                    StatType::Hero_CriDmg,
                                    StatType::Legend_God_Unit_Atk_Per_Up,
                                    StatType::Legend_God_Unit_Hp_Per_Up,
                                    StatType::All_Unit_Atk_Per_Up,
                                    StatType::All_Unit_CriDmg_Up};

// The stat's explanation without the value at its end.
std::string GetFilterStatName(StatType stat)
{
    constexpr float kNothing = 0;
    if (stat == StatType::None)
        return Lan::Get("Str_All");
    // A value of 0 puts "+0" into the explanation, and the text is cut there: "Attack +0%" would
    // give "Attack ". If "+0" does not occur, find gives npos and the whole text stays.
    const std::string explain = StatHelper::GetStatExplain(stat, {&kNothing, 1}, {});
    return explain.substr(0, explain.find("+0"));
}

} // namespace

void UiKelmirSub_Pipe::Describe(TypeBuilder<UiKelmirSub_Pipe>& type)
{
    FIELDS(type, items, sets, tFilter, btnSellAll, btnFilterStat, oEmpty);
    OPERATIONS(type, OnClick_SellAll, OnClick_FilterStat);
}

void UiKelmirSub_Pipe::Show(KelmirSort newSort)
{
    // Hide must run while sort still names the old sort, whose new marks it removes. Showing the
    // same sort again keeps the filter.
    if (newSort != sort)
        Hide();
    sort = newSort;
    object->SetActive(true);
    UpdateUi();
}

void UiKelmirSub_Pipe::Hide()
{
    if (object->ActiveSelf() && sort != KelmirSort::None)
        LocalSaving::GetBrandNew().RemoveAllKelmir(sort);
    filterStat = StatType::None;
    object->SetActive(false);
}

bool UiKelmirSub_Pipe::IsListed(const KelmirData::Kelmir& part) const
{
    return KelmirHelper::GetSort(part.t) == sort && (filterStat == StatType::None || part.m == filterStat);
}

void UiKelmirSub_Pipe::UpdateUi()
{
    const auto open = [this](const KelmirData::Kelmir& part) { Open(part); };
    for (const Ref<UiSet_Kelmir>& set : sets) {
        set->object->SetActive(set->Sort() == sort);
        if (set->Sort() == sort)
            set->UpdateUi(open);
    }
    // listed holds addresses of parts inside l_h3, so it has to be built again after that list
    // changes and before cells are drawn from it.
    listed.clear();
    for (const KelmirData::Kelmir& part : KelmirData::info().l_h3)
        if (IsListed(part))
            listed.push_back(&part);
    items->Show({{"", listed.size()}}, [this, open](Object& cell, size_t, size_t index) {
        cell.Get<UiKelmirElement>()->SetUi(*listed[index], open);
    });
    oEmpty->SetActive(listed.empty());
    tFilter->text = GetFilterStatName(filterStat);
    const bool hasTools = KelmirData::info().seq >= kToolsFrom;
    btnSellAll->SetActive(hasTools);
    btnFilterStat->SetActive(hasTools);
}

// Looks through the cells below the grid and not through the listed parts; null if no cell fits.
UiKelmirElement* UiKelmirSub_Pipe::Find(bool (UiKelmirElement::*is)() const) const
{
    const std::vector<UiKelmirElement*> cells = items->object->AllBelow<UiKelmirElement>(true);
    const auto* found = FindIf(cells, [is](const UiKelmirElement* cell) { return (cell->*is)(); });
    return found ? *found : nullptr;
}

UiKelmirElement* UiKelmirSub_Pipe::FindTicker() const
{
    return Find(&UiKelmirElement::IsTicker);
}

UiKelmirElement* UiKelmirSub_Pipe::FindInTheWay() const
{
    return Popup_InfoKelmir::HasFreePlace(sort) ? nullptr : Find(&UiKelmirElement::IsWorn);
}

void UiKelmirSub_Pipe::Open(const KelmirData::Kelmir& part)
{
    PopUpManager::ShowPopUp<Popup_InfoKelmir>()->SetUi(part);
    LocalSaving::GetBrandNew().RemoveKelmir(part.id);
}

// ---- Tools

void UiKelmirSub_Pipe::OnClick_FilterStat()
{
    auto* picker = PopUpManager::ShowPopUp<Popup_StorageChuck>();
    const auto current = std::ranges::find(filterStats, filterStat) - std::begin(filterStats);
    const auto filter = IfAlive(this, [this](int index) {
        PopUpManager::HidePopup(PopUpState::Popup_StorageChuck);
        filterStat = filterStats[index];
        UpdateUi();
    });
    // The picker is given the last index and not the count: eight entries make 7.
    picker->SetUi(
        Lan::Get("Str_FilterMainStat"), static_cast<int>(std::size(filterStats)) - 1,
        [picker](int index) { picker->SetUi(GetFilterStatName(filterStats[index]), Color()); }, filter,
        static_cast<int>(current));
}

void UiKelmirSub_Pipe::OnClick_SellAll()
{
    auto* picker = PopUpManager::ShowPopUp<Popup_StorageChuck>();
    const auto show = [picker](int grade) {
        const auto chosen = static_cast<KelmirGrade>(grade);
        picker->SetUi(KelmirHelper::GetGradeName(chosen), KelmirHelper::GetGradeColor(chosen));
    };
    picker->SetUi(Lan::Get("Str_DiscardConfirm") + "\n" + Lan::Get("Warning_SellSpent"),
                  static_cast<int>(KelmirGrade::Unique), show,
                  IfAlive(this, [this](int grade) { Run(SellAll(static_cast<KelmirGrade>(grade)), Alive); }),
                  static_cast<int>(lastSold));
}

// Takes only what the list would show now, so the stat filter limits the sale too. Grades are
// compared by their order in the enum. Locked parts stay, and so do parts worn in any preset.
Task<> UiKelmirSub_Pipe::SellAll(KelmirGrade highest)
{
    std::vector<int64_t> ids;
    for (const KelmirData::Kelmir& part : KelmirData::info().l_h3)
        if (part.g <= highest && IsListed(part) && !KelmirData::info().IsLocked(part.id) &&
            !LocalSaving::GetEquipped().IsKelmirEquippedAnyPreset(part.id))
            ids.push_back(part.id);
    if (ids.size() == KelmirData::info().l_h3.size()) // the player always keeps one part
        ids.pop_back();
    // A player whose only part matches lands here too: one id equals one owned part, so it is
    // taken out again and nothing is left to sell.
    if (ids.empty()) {
        Toast("Warning_No_Item");
        co_return;
    }
    const ApiCallBack sold = co_await Waiting(API::SellKelmir(std::move(ids)));
    if (API::TellFailure(sold))
        co_return;
    // Reached only after a sale. With nothing to sell or after a failure this method leaves the
    // picker open, and lastSold and the filter stay as they were.
    lastSold = highest;
    PopUpManager::HidePopup(PopUpState::Popup_StorageChuck);
    filterStat = StatType::None;
    UpdateUi();
    if (!sold.listRewards.empty())
        ShopHelper::ShowRewardPopup(std::move(sold.listRewards));
}
