// Popup_GuildRanking: the guilds by all that their members ever brought, and by this week's points in the dungeon.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/tab_group.h"
#include "core/widgets/ui_time_flow.h"
#include "engine/time/task.h"
#include "session/api/guilds.h"

class UiGuildRankElement final : public Component
{
public:
    static void Describe(TypeBuilder<UiGuildRankElement>& type);

    void SetUi(const API::GuildRankEntry& entry, RankType ranking);
    void OnClick_Detail();

private:
    Ref<Label> tRank, tGuildName, tScore;
    std::string guildInDate;
    int guildLevel = 0;         // unknown
    int totalContribution = -1; // unknown
};

class Popup_GuildRanking final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_GuildRanking>& type);

    void OnCreated() override;
    void OnShown() override { tabs->Select(0); }

    void OnClick_RankingReward();

private:
    void UpdateUi(RankType rankType);
    Task<> Load(int own, RankType rankType);

    Ref<TabGroup> tabs;
    Ref<Object> oRankReward, oEmpty;
    Ref<UiTimeFlow> uiTimeFlow;
    std::vector<Ref<UiGuildRankElement>> listElements;
    int ownPlace = 0; // of the player's guild, 0 for none
    int request = 0;  // the last one: answers to earlier ones are dropped
};
