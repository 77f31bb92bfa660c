// UiTimeFlow: counts down by the second in real time, while its object is active.
//
// The first report comes at once and has a second less than what was given, so the end comes a second early: a label
// never stands on the full time. It doesn't know how long the program was in the background; its user asks the server
// clock then and starts it anew.
//
// Screens call ShowLeft: it writes the time into the label and refreshes the screen a second after the end. Weeks end
// at 23:59:59, and until midnight the service still answers with the old one.
#pragma once

#include "engine/text/label.h"
#include "engine/time/timer.h"
#include "rules/text/date_time.h"

class UiTimeFlow final : public Component
{
public:
    static void Describe(TypeBuilder<UiTimeFlow>& type) { OPTIONAL_FIELDS(type, tTime, textKey); }

    // In place of the countdown that runs. `onApplicationPaused` is called when the program comes back.
    void SetTimer(TimeSpan ts, std::function<void(TimeSpan)> secondPassed, std::function<void()> onApplicationPaused,
                  std::function<void()> finished);
    // `refresh` is called at the end and when the program comes back. Nothing runs when no time is left.
    void ShowLeft(TimeSpan left, std::function<void()> refresh);
    void Dispose(); // nothing is called afterwards

    void OnPaused(bool pauseStatus) override;
    void OnDisabled() override { Dispose(); }

private:
    Ref<Label> tTime;
    std::string textKey; // of a sentence around the time, or empty
    Timer disposable;
    TimeSpan ts; // left
    std::function<void()> onApplicationPaused;
};
