// Popup_GuildEdit: all that the guild has collected and could, by sort, and the master's draws of more.
#pragma once

#include "core/events/event_manager.h"
#include "core/popups/ui_popup.h"
#include "core/widgets/tab_group.h"
#include "engine/time/task.h"
#include "lobby/guilds/ui_guild_statue_card.h"

class Popup_GuildEdit final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_GuildEdit>& type);

    void OnCreated() override;
    void ShowUI() override;
    void OnEnabled() override;
    void OnDisabled() override;

    void OnClick_Purchase(int count);
    void OnClick_Per();

private:
    void UpdateCards();
    void OnClick_Card(int entry);
    Task<> Draw(int count);
    void OnGuild(const EventArgs&) { UpdateCards(); }

    Ref<TabGroup> tabs; // in the order of GuildCollectionSort
    std::vector<Ref<UiGuildStatueCard>> cards;
    Ref<Label> tGuildRuneCount, tCostX1, tCostX5;
};
