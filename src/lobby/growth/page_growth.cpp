/*
 * Switches one page between the abilities and the union, and sets the badges of both. ShowPage and
 * OnClick_Menu settle which tab is allowed, then Apply makes tabs and contents agree with sort.
 * CheckTicker is static and works from saved state, so the badges need no open page.
 */
#include "lobby/growth/page_growth.h"

#include "core/badges/ui_ticker.h"
#include "core/local/local_saving.h"
#include "core/popups/toast_manager.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/lobby.h"
#include "lobby/frame/unlocks.h"
#include "lobby/growth/rerolls.h"
#include "rules/heroes/hero_helper.h"
#include "rules/save/server_data.h"

#include <algorithm>

namespace {

constexpr int kGrowth = 0, kUnion = 1; // tabs

bool IsUnionOpen()
{
    // Below 1 means that no hero is missing for the first slot.
    return HeroData::info().GetNeedUnionCount(0) < 1;
}

} // namespace

void Page_Growth::Describe(TypeBuilder<Page_Growth>& type)
{
    FIELDS(type, growth, unionPage, tabGrowth, tabUnion);
    OPERATIONS(type, OnClick_Menu);
}

void Page_Growth::CheckTicker(DateTime)
{
    const bool isOpen = Unlocks::IsOpen(PageType::Growth);
    BrandNew& marks = LocalSaving::GetBrandNew();
    const UserEquipped::Preset& preset = LocalSaving::GetEquipped().GetPreset();
    // A hero already in the union shows that it was found, so the mark is set first and the badge
    // goes out in the same pass.
    if (!marks.seenUnion &&
        std::ranges::any_of(preset.GetUnionHeroes(), [](UnitType hero) { return hero != UnitType::None; }))
        marks.SeeUnion();
    UiTicker::SetTicker(TickerType::Growth, isOpen && HeroData::info().l_ab2.empty());
    UiTicker::SetTicker(TickerType::Union,
                        isOpen && !marks.seenUnion && HeroData::info().IsUnionEquipableAvailable(preset));
}

void Page_Growth::ShowPage(int newSort, float scrollPosition)
{
    LobbyPage::ShowPage(newSort, scrollPosition);
    // Anything but an open union falls back to growth, without the toast that a tap brings.
    if (sort != kUnion || !IsUnionOpen())
        sort = kGrowth;
    Apply();
}

void Page_Growth::OnClick_Menu(int menu)
{
    if (menu == kUnion && !IsUnionOpen()) {
        Toast("Condition_Union", HeroHelper::UNION_LV, HeroHelper::UNION_REQUIRED[0]);
        return;
    }
    sort = menu;
    Apply();
}

void Page_Growth::Apply()
{
    tabGrowth->Set(sort == kGrowth);
    tabUnion->Set(sort == kUnion);
    growth->object->SetActive(sort == kGrowth);
    unionPage->object->SetActive(sort == kUnion);
    if (sort == kGrowth)
        growth->Show();
    else
        unionPage->Show();
}

const AtStart growth{[] {
    Types::Add<Page_Growth>();
    Lobby::CheckTickers.Add(Page_Growth::CheckTicker);
}};
