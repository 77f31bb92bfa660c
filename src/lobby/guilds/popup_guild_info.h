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
    // Asks for it. What a ranking says of it counts, since the guild's own record may be behind: 0 and -1 say nothing.
    void SetGuildInDate(const std::string& guildInDate, int fallbackLevel, int fallbackContribution);
    void ShowExample() override;

private:
    Task<> Load(std::string guildInDate, int fallbackLevel, int fallbackContribution);

    Ref<Label> tGuildName, tMemberCount, tMasterName;
    Ref<Image> flag, imageProfile, imageStatue, imageGround;
    Ref<Object> content;
};
