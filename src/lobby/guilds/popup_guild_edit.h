// Popup_GuildEdit: the guild's collection by sort, with what it still lacks, and the master's draws for more.
#pragma once

#include "core/widgets/tab_group.h"
#include "lobby/guilds/guild_popup.h"
#include "lobby/guilds/ui_guild_statue_card.h"

class Popup_GuildEdit final : public GuildPopup
{
public:
    static void Describe(TypeBuilder<Popup_GuildEdit>& type);

    void OnCreated() override;
    void OnShown() override;

    void OnClick_Purchase(int count);
    void OnClick_Per();

private:
    void UpdateUi(const GuildInfo& guild) override;
    void OnClick_Card(int entry);
    Task<> Draw(int count);

    Ref<TabGroup> tabs; // in the order of GuildCollectionSort
    std::vector<Ref<UiGuildStatueCard>> cards;
    Ref<Label> tGuildRuneCount, tCostX1, tCostX5;
};
