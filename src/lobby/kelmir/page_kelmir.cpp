/*
 * Runs the village page: its tabs, its zoom and the marks for new parts. The member sort is the
 * number of the open tab and indexes both tabs and kSorts; UpdateUi turns it into either the draw
 * or the collection of one sort. The slider holds the zoom, which the buttons change through it
 * and the world takes from it. CheckTicker is static and hangs on the lobby, so it needs no page.
 */
#include "lobby/kelmir/page_kelmir.h"

#include "core/badges/ui_ticker.h"
#include "core/local/local_saving.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/lobby.h"
#include "lobby/frame/unlocks.h"
#include "lobby/kelmir/popup_info_kelmir.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/save/kelmir_data.h"

#include <algorithm>

namespace {

constexpr float kMiddleZoom = 0.5f, kZoomStep = 0.1f;

// In the order of Page, whose values are used as indices here. Main has None, as it lists no
// parts.
constexpr KelmirSort kSorts[] = {KelmirSort::None, KelmirSort::Kelmir, KelmirSort::Creature, KelmirSort::Pipe};

bool HasPipe()
{
    return std::ranges::any_of(KelmirData::info().l_h3, [](const KelmirData::Kelmir& part) {
        return KelmirHelper::GetSort(part.t) == KelmirSort::Pipe;
    });
}

} // namespace

void Page_Kelmir::Describe(TypeBuilder<Page_Kelmir>& type)
{
    FIELDS(type, sub_main, sub_collection, world, slider, tabs);
    OPERATIONS(type, OnClick_Page, OnSliderValueChanged, OnClick_ZoomIn, OnClick_ZoomOut);
}

void Page_Kelmir::CheckTicker(DateTime)
{
    constexpr std::pair<KelmirSort, TickerType> kTickers[] = {{KelmirSort::Kelmir, TickerType::NewKelmir},
                                                              {KelmirSort::Creature, TickerType::NewCreature},
                                                              {KelmirSort::Pipe, TickerType::NewPipe}};
    // A closed page still sets its tickers, to false, so that no old mark stays lit.
    const bool isOpen = Unlocks::IsOpen(PageType::Kelmir);
    for (const auto& [sort, ticker] : kTickers)
        UiTicker::SetTicker(
            ticker,
            isOpen && std::ranges::any_of(LocalSaving::GetBrandNew().l_newKelmir, [sort = sort](int64_t partId) {
                // A mark can outlast its part; one that is no longer owned counts for nothing.
                const KelmirData::Kelmir* part = KelmirData::info().GetKelmir(partId);
                return part && KelmirHelper::GetSort(part->t) == sort;
            }));
}

const OnOff* Page_Kelmir::GetTickerTab() const
{
    const std::vector<int64_t>& marks = LocalSaving::GetBrandNew().l_newKelmir;
    // Looks at the first mark alone, and gives null if that part is gone.
    const KelmirData::Kelmir* newest = marks.empty() ? nullptr : KelmirData::info().GetKelmir(marks.front());
    if (!newest)
        return nullptr;
    const auto sortOfPart = std::ranges::find(kSorts, KelmirHelper::GetSort(newest->t));
    // A sort missing from kSorts would give 4, and at() throws if there is no such tab.
    return tabs.at(static_cast<size_t>(sortOfPart - std::begin(kSorts))).Get();
}

void Page_Kelmir::GoSort(int newSort, float)
{
    // Any other number leaves the open tab as it is.
    if (newSort >= Main && newSort <= Pipe)
        sort = newSort;
}

void Page_Kelmir::ShowPage(int newSort, float scrollPosition)
{
    LobbyPage::ShowPage(newSort, scrollPosition);
    ResetCamera();
}

void Page_Kelmir::HidePage()
{
    sub_collection->Hide();
    LobbyPage::HidePage();
}

void Page_Kelmir::UpdateUi()
{
    tabs[Pipe]->object->SetActive(HasPipe());
    for (size_t i = 0; i < tabs.size(); ++i)
        tabs[i]->Set(static_cast<int>(i) == sort);
    sub_main->object->SetActive(sort == Main);
    if (sort == Main) {
        // Runs on each update of the main tab, so Hide must bear being called when nothing was
        // shown.
        sub_collection->Hide();
        sub_main->Refresh();
    } else
        sub_collection->Show(kSorts[sort]);
}

void Page_Kelmir::OnClick_Page(int page)
{
    sort = page;
    UpdateUi();
    ResetCamera();
}

// ---- The view of the village

void Page_Kelmir::ResetCamera()
{
    // Silently, because the world sets its own size in ResetCamera. Both middles have to be the
    // same value.
    slider->SetSilently(kMiddleZoom);
    world->ResetCamera();
}

void Page_Kelmir::OnSliderValueChanged()
{
    world->SetSize(slider->Value());
}

void Page_Kelmir::Zoom(int steps)
{
    // Stops at the ends: from 0.95, one step out gives 1.
    slider->Set(std::clamp(slider->Value() + static_cast<float>(steps) * kZoomStep, 0.0f, 1.0f));
}

const AtStart village{[] {
    Types::Add<Page_Kelmir>();
    Lobby::CheckTickers.Add(Page_Kelmir::CheckTicker);
}};
