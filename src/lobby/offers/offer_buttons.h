// Buttons of the game page that lead to running offers. Each hides itself while it has nothing to offer.
#pragma once

#include "core/platform/server_clock.h"
#include "core/widgets/ui_time_flow.h"

class UiHotDeal final : public Component
{
public:
    static void Describe(TypeBuilder<UiHotDeal>& type);

    bool UpdateUi(DateTime serverTime); // whether any offer is running

    void OnEnabled() override;

private:
    void OnLocalShop() { UpdateUi(ServerClock::Now()); }

    Ref<Object> marker; // the whole button
    Ref<Label> tCount, tTime;
    Ref<UiTimeFlow> uiTimeFlow;
};

class UiPiggyBank final : public Component
{
public:
    static void Describe(TypeBuilder<UiPiggyBank>& type);

    void UpdateUi(DateTime serverTime);

    void OnEnabled() override;
    void OnFrame() override;

private:
    void OnData() { UpdateUi(ServerClock::Now()); }

    Ref<Object> button;
    Ref<Label> tTime;
    float cooldown = 0; // real seconds to the next look at the clock
};
