#include "core/widgets/ui_time_flow.h"

#include <utility>

void UiTimeFlow::SetTimer(TimeSpan newTs, std::function<void(TimeSpan)> secondPassed,
                          std::function<void()> newOnApplicationPaused, std::function<void()> finished)
{
    Dispose();
    ts = newTs;
    onApplicationPaused = std::move(newOnApplicationPaused);
    if (ts <= TimeSpan{})
        return;
    disposable = Every(this, {.period = 1, .first = 0, .clock = Clock::Real},
                       [this, secondPassed = std::move(secondPassed), finished = std::move(finished)] {
                           ts = ts - TimeSpan{TimeSpan::kSecond};
                           if (ts > TimeSpan{}) {
                               secondPassed(ts);
                               return;
                           }
                           Dispose();
                           finished();
                       });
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
