/*
 * Counts a span down by the real clock, reports what is left each second and calls back once at
 * the end. ShowLeft uses this to keep a label current and to refresh its owner, also when the
 * player returns to the app. One countdown runs at a time, as SetTimer first disposes of the last.
 */
#include "core/widgets/ui_time_flow.h"

#include "engine/widgets/parts.h"
#include "rules/main_ui_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

#include <utility>

const AtStart uiTimeFlow{[] { Types::Add<UiTimeFlow>(); }};

void UiTimeFlow::SetTimer(TimeSpan newTs, std::function<void(TimeSpan)> secondPassed,
                          std::function<void()> newOnApplicationPaused, std::function<void()> finished)
{
    Dispose();
    ts = newTs;
    onApplicationPaused = std::move(newOnApplicationPaused);
    // A span of zero or less starts no ticks, so `finished` isn't called; the callback for the
    // return to the app stays set.
    if (ts <= TimeSpan{})
        return;
    disposable = Every(this, {.period = 1, .first = 0, .clock = Clock::Real},
                       [this, secondPassed = std::move(secondPassed), finished = std::move(finished)] {
                           ts = ts - TimeSpan{TimeSpan::kSecond};
                           if (ts > TimeSpan{}) {
                               secondPassed(ts);
                               return;
                           }
                           // Before `finished`, which may start a new countdown that a later
                           // Dispose would stop.
                           Dispose();
                           finished();
                       });
}

void UiTimeFlow::ShowLeft(TimeSpan left, std::function<void()> refresh)
{
    const auto show = [this](TimeSpan now) {
        const std::string time = now.Days() > 0 ? Format(Lan::Get("Str_LeftTime_DH"), now.Days(), now.Hours())
                                                : MainUiHelper::GetLeftDate3(now);
        ::SetText(tTime, textKey.empty() ? time : Format(Lan::Get(textKey), time));
    };
    static constexpr TimeSpan kSecond{TimeSpan::kSecond};
    show(std::max(left, TimeSpan{}));
    // With 10 s left the timer gets 12: the tick at 0 s shows 10, the one at 10 s shows 0, and the
    // one at 11 s refreshes.
    if (left > TimeSpan{}) // two more seconds: SetTimer ends one early, and the refresh has to come one late
        SetTimer(
            left + kSecond + kSecond, [show](TimeSpan time) { show(std::max(time - kSecond, TimeSpan{})); }, refresh,
            refresh);
    else
        Dispose();
}

void UiTimeFlow::Dispose()
{
    disposable.Stop();
    onApplicationPaused = {};
}

void UiTimeFlow::OnPaused(bool pauseStatus)
{
    if (const auto returned = onApplicationPaused; returned && !pauseStatus) // it may start the next countdown
        returned();
}
