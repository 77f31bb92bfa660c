// Popup_GuildDailyCheck: what a member does for his guild each day, and what the guild does for him in battle.
#pragma once

#include "core/shop/prices.h"
#include "core/widgets/ui_time_flow.h"
#include "lobby/guilds/guild_popup.h"

class Popup_GuildDailyCheck final : public GuildPopup
{
public:
    static void Describe(TypeBuilder<Popup_GuildDailyCheck>& type);

    void OnClick_DailyCheck();
    void OnClick_Donate();

private:
    void UpdateUi(const GuildInfo& guild) override;
    Task<> DoDailyCheck();
    Task<> DoDonate(int count);

    Ref<Label> tGuildLevel, tGuildExp, tBuffAtk, tBuffRevive, tBuffOthers, tDonateRemain, tDailyGain;
    Ref<Image> imgExpFill, imageStatue, btDailyCheck, btDonate;
    Ref<UiPrice> donateCost;
    Ref<UiTimeFlow> uiTimeFlowDailyCheck, uiTimeFlowDonate;
};
