// Popup_GuildInfo: any guild, to look at.
#pragma once

#include "core/popups/ui_popup.h"
#include "engine/text/label.h"
#include "engine/time/task.h"
#include "engine/widgets/image.h"
#include "session/guild/guild_info.h"

class Popup_GuildInfo final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_GuildInfo>& type);

    void SetGuildInfo(GuildInfo guild, int levelAtLeast = 1);
    // Loads the guild. The level and contribution of a ranking may be newer than its record: 0 and -1 if unknown.
    void SetGuildInDate(const std::string& guildInDate, int fallbackLevel, int fallbackContribution);
    void ShowExample() override;

private:
    Task<> Load(std::string guildInDate, int fallbackLevel, int fallbackContribution);

    Ref<Label> tGuildName, tMemberCount, tMasterName;
    Ref<Image> flag, imageProfile, imageStatue, imageGround;
    Ref<Object> content;
};
