// Popup_GuildManage: what the master decides about his guild as a whole.
#pragma once

#include "core/events/event_manager.h"
#include "core/popups/ui_popup.h"
#include "core/widgets/ui_button.h"
#include "engine/text/label.h"
#include "engine/time/task.h"
#include "engine/widgets/image.h"
#include "rules/text/system_language.h"

class Popup_GuildManage final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_GuildManage>& type);

    void ShowUI() override;
    void OnEnabled() override;
    void OnDisabled() override;

    void OnClick_PlusMember();
    void OnClick_ChangeGuildName();
    void OnClick_ChangeCountry();
    void OnClick_LeaveGuild();
    void OnClick_DeleteGuild();

private:
    void UpdateUI();
    Task<> Expand(int currentMax);
    Task<> ChangeCountry(SystemLanguage language);
    void OnGuild(const EventArgs&) { UpdateUI(); }

    Ref<Label> tGuildName, tMemberCount;
    Ref<Image> flagImage;
    Ref<UiButton> btPlus;
};
