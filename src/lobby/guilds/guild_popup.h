// GuildPopup: the base of popups about the player's own guild. It follows the guild while it is open, and closes when
// the player is no longer in one.
#pragma once

#include "core/popups/ui_popup.h"
#include "engine/time/task.h"
#include "session/guild/guild_cache.h"

class GuildPopup : public UIPopUp
{
public:
    void OnShown() override;
    void OnEnabled() override;

protected:
    void Refresh(); // after the player's own save has changed; the guild's changes are seen anyway
    virtual void UpdateUi(const GuildInfo& guild) = 0;

private:
    Task<> Load();
};
