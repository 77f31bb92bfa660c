// Popup_GuildManage: what the master decides about his guild as a whole.
#pragma once

#include "core/widgets/ui_button.h"
#include "engine/text/label.h"
#include "engine/widgets/image.h"
#include "lobby/guilds/guild_popup.h"
#include "rules/text/system_language.h"

class Popup_GuildManage final : public GuildPopup
{
public:
    static void Describe(TypeBuilder<Popup_GuildManage>& type);

    void OnClick_PlusMember();
    // Sends nothing to the service.
    void OnClick_ChangeGuildName();
    void OnClick_ChangeCountry();
    void OnClick_LeaveGuild();
    void OnClick_DeleteGuild();

private:
    // Also disables btPlus at the highest number of places.
    void UpdateUi(const GuildInfo& guild) override;
    // currentMax is the number of places before the purchase, not the number wanted.
    Task<> Expand(int currentMax);
    // Takes the language picked, and closes the popup on success only.
    Task<> ChangeCountry(SystemLanguage language);

    Ref<Label> tGuildName, tMemberCount;
    Ref<Image> flagImage;
    Ref<UiButton> btPlus;
};
