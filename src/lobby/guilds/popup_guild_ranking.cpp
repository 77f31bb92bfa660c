/*
 * Shows the guilds at the top of two rankings, one for each tab. Choosing a tab leads to UpdateUi,
 * which hides the old rows and starts Load under a new number; Load fills the rows only if that
 * number is still the latest. A row of the Guild ranking also derives the level from its score and
 * hands both on to Popup_GuildInfo. The place of the player's own guild is looked for among the
 * loaded rows and kept for the popup of rewards.
 */
#include "lobby/guilds/popup_guild_ranking.h"

#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "engine/text/strings.h"
#include "lobby/boards/popup_ranking_reward.h"
#include "lobby/guilds/popup_guild_info.h"
#include "rules/main_ui_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

namespace {

constexpr int kMostRows = 50;
// The number of the tab is the index, so the order must match that of the tabs.
constexpr std::array kRankings = {RankType::Guild, RankType::GuildDungeon}; // by tab

const AtStart popupGuildRanking{[] { Types::Add<Popup_GuildRanking, UiGuildRankElement>(); }};

} // namespace

void UiGuildRankElement::Describe(TypeBuilder<UiGuildRankElement>& type)
{
    FIELDS(type, tRank, tGuildName, tScore);
    OPERATIONS(type, OnClick_Detail);
}

void UiGuildRankElement::SetUi(const API::GuildRankEntry& entry, RankType ranking)
{
    guildInDate = entry.guildInDate;
    // Rows are used again for other guilds, so both values go back to unknown; otherwise a row of
    // GuildDungeon could pass on the level from an earlier Guild row.
    guildLevel = 0;
    totalContribution = -1;
    tRank->text = entry.rank;
    tGuildName->text = entry.guildName;
    // The score comes as text, and is shown unchanged if it isn't a number.
    const std::optional<int64_t> score = ParseLong(entry.score);
    tScore->text = score ? Format("{0:N0}", *score) : entry.score;
    if (score && ranking == RankType::Guild) {
        // Only in the Guild ranking is the score the total contribution. It is limited to the
        // range of int, so 3,000,000,000 would count as 2,147,483,647 for the level, while the
        // label keeps the full number.
        totalContribution = ClampToInt(*score);
        guildLevel = GuildInfo::GetLevelFromContribution(totalContribution);
        tScore->text = Format(Lan::Get("Str_Lv"), guildLevel) + " (" + tScore->text + ")";
    }
}

void UiGuildRankElement::OnClick_Detail()
{
    if (guildInDate.empty())
        return;
    PopUpManager::ShowPopUp<Popup_GuildInfo>()->SetGuildInDate(guildInDate, guildLevel, totalContribution);
}

void Popup_GuildRanking::Describe(TypeBuilder<Popup_GuildRanking>& type)
{
    FIELDS(type, tabs, oRankReward, oEmpty, uiTimeFlow, listElements);
    OPERATIONS(type, OnClick_RankingReward);
}

void Popup_GuildRanking::OnCreated()
{
    // The first load comes this way too, since OnShown does no more than select tab 0.
    tabs->Selected.Add(this, [this](int tab) { UpdateUi(kRankings.at(static_cast<size_t>(tab))); });
}

void Popup_GuildRanking::UpdateUi(RankType rankType)
{
    const bool isWeekly = rankType == RankType::GuildDungeon;
    const DateTime now = ServerClock::Now();
    oRankReward->SetActive(isWeekly);
    uiTimeFlow->object->SetActive(isWeekly);
    // When the week runs out, the same ranking is loaded again and a new countdown begins.
    if (isWeekly)
        uiTimeFlow->ShowLeft(MainUiHelper::GetSundayNight(now) - now, [this, rankType] { UpdateUi(rankType); });
    oEmpty->SetActive(false);
    // Reset with the rows, so that the place from one ranking isn't taken for the other while
    // loading.
    ownPlace = 0;
    for (const Ref<UiGuildRankElement>& row : listElements)
        row->object->SetActive(false);
    Run(Load(++request, rankType), Alive);
}

Task<> Popup_GuildRanking::Load(int own, RankType rankType)
{
    const std::optional<std::vector<API::GuildRankEntry>> guilds =
        co_await Waiting(API::GetGuildRank(rankType, 0, kMostRows));
    // If tab 0 started request 1 and tab 1 then request 2, a late answer to 1 finds request at 2
    // and is dropped, and doesn't overwrite the newer rows.
    if (own != request)
        co_return;
    if (!guilds) {
        ShopHelper::NetworkError(); // an empty list would say that there are no guilds
        co_return;
    }
    ShowRows(listElements, *guilds,
             [rankType](UiGuildRankElement& row, const API::GuildRankEntry& guild) { row.SetUi(guild, rankType); });
    oEmpty->SetActive(guilds->empty());
    const GuildInfo* guild = GuildCache::Get();
    // Only the loaded rows are searched, so a guild below the first kMostRows gets place 0, just
    // like a player without a guild.
    const auto* place = FindEntry(*guilds, guild ? guild->inDate : "", &API::GuildRankEntry::guildInDate);
    ownPlace = place ? ParseInt(place->rank).value_or(0) : 0;
}

void Popup_GuildRanking::OnClick_RankingReward()
{
    // The ranking can be fixed here because UpdateUi shows oRankReward for GuildDungeon only.
    PopUpManager::ShowPopUp<Popup_RankingReward>()->SetUi(RankType::GuildDungeon, ownPlace);
}
