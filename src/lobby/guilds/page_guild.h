// Page_Guild: the hall of the player's guild, or the way into one. The hall shows what GuildCache holds, at once, while
// the guild is asked for anew.
#pragma once

#include "core/widgets/ui_parts.h"
#include "engine/time/task.h"
#include "lobby/frame/lobby_page.h"
#include "rules/text/date_time.h"
#include "session/guild/guild_info.h"

struct ChatMessageData;

class GuildLobby final : public Component
{
public:
    static void Describe(TypeBuilder<GuildLobby>& type);

    void SetGuildInfo(const GuildInfo& guild);

    void OnCreated() override;
    void OnEnabled() override;

    void OnClick_GuildChat();

private:
    void ShowLastMessage();
    void ShowMessage(const ChatMessageData& message);

    Ref<Label> guildName, guildMemberCount, guildLevel, tChatPreview;
    Ref<Image> flag, imageStatue, imageProfile, imageGround;
};

class Page_Guild final : public LobbyPage
{
public:
    static void Describe(TypeBuilder<Page_Guild>& type);

    static void CheckTicker(DateTime serverTime);
    // The first sort of the guild's collection with something that the player hasn't looked at yet.
    static std::optional<GuildCollectionSort> FindNewGuildCollection();
    static bool HasNewGuildCollection() { return FindNewGuildCollection().has_value(); }

    void ShowPage(int newSort, float scrollPosition) override;
    void UpdateUi() override;
    void OnEnabled() override;

private:
    Task<> Refresh();

    Task<> refreshing;
    Ref<OnOff> view; // on: the hall
    Ref<GuildLobby> guildLobby;
};
