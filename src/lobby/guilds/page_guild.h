// Page_Guild: the hall of the player's guild, or the way into one. The hall shows what GuildCache holds, at once, while
// the guild is asked for anew.
#pragma once

#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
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

    void OnClick_GuildManage() { PopUpManager::ShowPopUp(PopUpState::Popup_GuildEdit); }
    void OnClick_GuildDailyCheck() { PopUpManager::ShowPopUp(PopUpState::Popup_GuildDailyCheck); }
    void OnClick_GuildQuest() { PopUpManager::ShowPopUp(PopUpState::Popup_GuildQuest); }
    void OnClick_GuildRanking() { PopUpManager::ShowPopUp(PopUpState::Popup_GuildRanking); }
    void OnClick_GuildShop() { PopUpManager::ShowPopUp(PopUpState::Popup_GuildShop); }
    void OnClick_GuildMember() { PopUpManager::ShowPopUp(PopUpState::Popup_GuildWon); }
    void OnClick_GuildDungeon() { PopUpManager::ShowPopUp(PopUpState::Popup_GuildDungeon); }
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
    // The sort of something that the guild owns and the player hasn't looked at.
    static std::optional<GuildCollectionSort> FindNewGuildCollection();
    static bool HasNewGuildCollection() { return FindNewGuildCollection().has_value(); }

    void ShowPage(int newSort, float scrollPosition) override;
    void UpdateUi() override;
    void OnEnabled() override;

    void OnClick_CreateGuild() { PopUpManager::ShowPopUp(PopUpState::Popup_GuildJoin); }

private:
    Task<> Refresh();

    Task<> refreshing;
    Ref<OnOff> view; // on: the hall
    Ref<GuildLobby> guildLobby;
};
