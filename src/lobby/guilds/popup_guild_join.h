// Popup_GuildJoin: guilds with room for the player, in random order, and the way to found his own.
//
// Guilds are read in pages, and kept for some minutes: each refresh reads on from there and mixes all that are known.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/shop/prices.h"
#include "core/widgets/ui_button.h"
#include "engine/text/label.h"
#include "engine/time/task.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text_input.h"
#include "session/guild/guild_info.h"

#include <map>

class UiGuildElement final : public Component
{
public:
    static void Describe(TypeBuilder<UiGuildElement>& type);

    void SetGuild(GuildInfo guild, std::function<void(const std::string& guildInDate)> onJoin);
    const std::string& StandsFor() const { return guildInfo.inDate; }

    void OnClick_JoinGuild();
    void OnClick_Detail();

private:
    GuildInfo guildInfo;
    std::function<void(const std::string&)> onJoinGuild;
    Ref<Label> guildName, guildMemberCount, guildLevel;
    Ref<Image> flag, guildIcon;
};

class Popup_GuildJoin final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_GuildJoin>& type);

    void OnCreated() override;
    void OnShown() override;
    void OnEnabled() override;

    void OnClick_Refresh();
    void OnClick_SearchGuild();
    void OnClick_CreateGuild();

private:
    void OnGuildChanged();
    Task<> PrefetchPages();
    Task<> Search(std::string name);
    Task<> Join(std::string guildInDate);
    void ShowRandomWindow();
    void Show(const std::vector<GuildInfo>& guilds);

    Task<> loading; // the list, or a search
    std::map<std::string, GuildInfo> _allGuilds;
    std::string _nextPage;
    double _cacheTime = -1;
    Ref<TextInput> inputField;
    std::vector<Ref<UiGuildElement>> listElements;
    Ref<Object> oEmpty;
};

class Popup_GuildCreate final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_GuildCreate>& type);

    void OnShown() override;

    void OnClick_CreateGuild();

private:
    Task<> Found(std::string name);

    Ref<TextInput> inputField;
    Ref<UiPrice> price;
};
