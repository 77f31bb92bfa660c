/*
 * Keeps one table of states for all badges. SetTicker writes to it and then sends an event, on
 * which each listening badge looks up its own types again.
 */
#include "core/badges/ui_ticker.h"

#include "core/events/event_manager.h"
#include "engine/lists.h"

#include <algorithm>
#include <map>

const AtStart uiTicker{[] { Types::Add<UiTicker>(); }};

namespace {

std::map<TickerType, bool> states;

} // namespace

void UiTicker::Describe(TypeBuilder<UiTicker>& type)
{
    type.Field("tickers", &UiTicker::l_tickers).Field("Image", &UiTicker::oImage);
}

void UiTicker::SetTicker(TickerType type, bool on)
{
    states[type] = on;
    // Sent after the table is set, because Refresh reads the table and not the event's arguments.
    EventManager::Invoke_Event(UEventType::SetTicker, type, on);
}

bool UiTicker::GetTicker(TickerType type)
{
    const auto* state = FindValue(states, type);
    // A type that was never set counts as off.
    return state && *state;
}

void UiTicker::Clear()
{
    states.clear();
}

void UiTicker::SetTickerByCode(TickerType t)
{
    l_tickers = {t};
    Refresh();
}

void UiTicker::OnEnabled()
{
    EventManager::Listen(UEventType::SetTicker, this, &UiTicker::Refresh);
    Refresh();
}

void UiTicker::Refresh()
{
    if (oImage)
        oImage->SetActive(std::ranges::any_of(l_tickers, GetTicker));
}
