/*
 * Shows one leaderboard at a time, with tabs for the boards and a list of leagues. Every change of
 * board or league goes through UpdateUi, which sets the frame at once, empties the rows and starts
 * Load under a new request number. Load fetches from one of two sources, both of which give the
 * same Row, and shows the result unless a newer request has been made. ShowRows also finds the
 * player's own row, whose rank is later handed to the reward popup.
 */
#include "lobby/boards/popup_ranking.h"

#include "core/account/account.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/assets/text_asset.h"
#include "engine/device/log.h"
#include "engine/json/json.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "engine/text/strings.h"
#include "engine/widgets/layout.h"
#include "lobby/boards/popup_ranking_reward.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/cloud/cloud_manager.h"

#include <algorithm>
#include <array>

const AtStart popupRanking{[] { Types::Add<Popup_Ranking>(); }};

namespace {

constexpr int kMostRows = 100;

bool HasLeagues(RankType type)
{
    return type != RankType::Rank_Arena && type != RankType::Stage_All && type != RankType::Multi_1;
}

const std::string& ArenaLeaderboardId()
{
    struct Names
    {
        std::string arenaLeaderboardId;
        RECORD(arenaLeaderboardId);
    };
    // Read from the settings once, at the first call. Being static, it also keeps the returned
    // reference valid.
    static const Names names = ReadSettings<Names>("Settings");
    return names.arenaLeaderboardId;
}

int ParseRank(const std::string& text)
{
    // Unreadable text becomes 0, which LoadBoard turns away as it accepts ranks from 1 up.
    return ParseInt(text).value_or(0);
}

} // namespace

void Popup_Ranking::Describe(TypeBuilder<Popup_Ranking>& type)
{
    FIELDS(type, listElements, uiElement_me, tabs, boards, _uiTimeFlow, tLeague, oRankReward, oEmpty, dropdown);
    OPERATIONS(type, OnClick_RankingReward);
}

std::string Popup_Ranking::GetRankTierName(RankTier tier)
{
    constexpr std::array kNames = {"Str_Challenger", "Str_Master", "Str_Dia",    "Str_Platinum",
                                   "Str_Gold",       "Str_Silver", "Str_Bronze", "Str_Iron"};
    // Leagues count from 1, the best first: 3 gives index 2, "Str_Dia". A league of 0 wraps to a
    // huge index and falls to the dash, as does one past the end.
    const auto index = static_cast<size_t>(tier) - 1;
    return index < kNames.size() ? Lan::Get(kNames[index]) : std::string(1, '-');
}

void Popup_Ranking::OnCreated()
{
    // Option 0 is league 1, the reverse of the step in UpdateUi that selects tier - 1.
    dropdown->Changed.Add(this, [this](int option) { UpdateUi(rankType, static_cast<RankTier>(option + 1)); });
}

void Popup_Ranking::ShowRank(RankType type)
{
    UpdateUi(type, QuestData::info().GetTier(type));
}

void Popup_Ranking::UpdateUi(RankType newType, RankTier tier)
{
    // Set first, since ShowTabs and ShowReset read it.
    rankType = newType;
    ShowTabs();
    ShowReset(tier);
    // Takes the rows of the former board away while the new ones load. It also sets myRank to 0,
    // so the reward popup can't get a rank from another board.
    ShowRows({});
    oEmpty->SetActive(false);

    tLeague->object->SetActive(HasLeagues(rankType));
    tLeague->text = Format(Lan::Get("Str_League"), GetRankTierName(tier));
    oRankReward->SetActive(rankType != RankType::Stage_Normal_1 && rankType != RankType::Rank_Arena);
    dropdown->options.clear();
    // From the best league down to the player's own: in league 3 he gets the options 1, 2 and 3.
    // In league 1 there is a single option, and the list is hidden below.
    for (int better = 1; better <= static_cast<int>(QuestData::info().GetTier(rankType)); ++better)
        dropdown->options.push_back(GetRankTierName(static_cast<RankTier>(better)));
    dropdown->object->SetActive(HasLeagues(rankType) && dropdown->options.size() > 1);
    // Silently, because Changed would call UpdateUi again.
    dropdown->SelectSilently(static_cast<int>(tier) - 1);
    // The new number makes answers still on their way outdated.
    Run(Load(++request, rankType, tier), Alive);
}

void Popup_Ranking::ShowTabs()
{
    // The normal stages come first. A mode adds a tab if it has a map, something that opens it and
    // a board, and isn't for guilds.
    std::vector<RankType> types{RankType::Stage_Normal_1};
    for (const ModeRules& mode : ModeRules::All())
        if (const int map = MapHelper::GetMapID(mode.type); map > 0 && mode.opensWith && !mode.isForGuild)
            if (const RankType board = MapHelper::GetRankType(map); board != RankType::None)
                types.push_back(board);
    ::ShowRows(tabs, types, [this](UiSimple& tab, RankType board) {
        tab.SetText(board == RankType::Stage_Normal_1 ? Lan::Get("Str_NormalStage")
                                                      : MapHelper::GetName(MapHelper::GetMapID(board)));
        tab.ShowEtc(board == rankType);
        tab.AddCallBack([this, board] { ShowRank(board); });
    });
    // The tabs have just been filled, and Reveal needs their final positions.
    LayoutNow(*boards->object);
    // A board without a tab is simply not scrolled to.
    if (const auto chosen = std::ranges::find(types, rankType); chosen != types.end())
        boards->Reveal(*tabs[static_cast<size_t>(chosen - types.begin())]->object->Get<RectTransform>());
}

void Popup_Ranking::ShowReset(RankTier tier)
{
    const DateTime now = ServerClock::Now();
    // Also true of the daily board, which counts down to the next day instead of Sunday night. The
    // arena is left out here: its time comes with the reply in LoadArenaLeaderboard.
    const bool isWeekly =
        rankType != RankType::Stage_Normal_1 && rankType != RankType::Stage_All && rankType != RankType::Rank_Arena;
    _uiTimeFlow->object->SetActive(isWeekly);
    if (isWeekly)
        _uiTimeFlow->ShowLeft(
            (rankType == RankType::Daily ? MainUiHelper::GetNextDay(now) : MainUiHelper::GetSundayNight(now)) - now,
            [this, tier] { UpdateUi(rankType, tier); });
}

Task<> Popup_Ranking::Load(int own, RankType type, RankTier tier)
{
    std::optional<std::vector<Row>> rows;
    {
        // The inner block ends the wait before rows or an error are shown.
        const NetworkWait wait;
        if (type == RankType::Rank_Arena)
            rows = co_await LoadArenaLeaderboard();
        else
            rows = co_await LoadBoard(type, tier);
    }
    // If the player opens one board as request 4 and another as request 5, the answer to 4 is
    // dropped even when it comes last, and so is its error.
    if (own != request)
        co_return;
    if (!rows) {
        ShopHelper::NetworkError(); // an empty board would say that nobody is on it
        co_return;
    }
    ShowRows(*rows);
    oEmpty->SetActive(rows->empty());
    // Invites to be the first on an empty board, if it is of his league. Guests are told to link an account: only then
    // are their records sent.
    const bool isGuest = Account::SavedAccountType() == Account::AccountType::Guest;
    oEmpty->FindBelow("text")->Get<Label>()->text =
        Lan::Get(tier != QuestData::info().GetTier(type)       ? "Str_RankEmptyOther"
                 : isGuest && type != RankType::Stage_Normal_1 ? "Str_RankEmptyGuest"
                                                               : "Str_RankEmpty");
}

Task<std::optional<std::vector<Popup_Ranking::Row>>> Popup_Ranking::LoadBoard(RankType type, RankTier tier)
{
    const std::optional<std::vector<API::RankEntry>> entries = co_await API::GetRank(type, tier, 0, kMostRows);
    // No value means that the request failed, an empty list that the board has no entries. Load
    // treats the two differently.
    if (!entries)
        co_return std::nullopt;
    std::vector<Row> rows;
    for (const API::RankEntry& entry : *entries) {
        const std::optional<RankData::Lite> lite = Json::Parse<RankData::Lite>(entry.extraData);
        std::optional<RankData> data = lite ? std::optional(RankData::From(*lite)) : std::nullopt;
        // A record that can't be read or fails the check costs its own row, not the board. The
        // remaining rows keep the ranks the service gave them, so the numbers may have gaps.
        if (!data || !API::IsValidRankData(type, *data) || ParseRank(entry.rank) < 1) {
            Log::Warning("Rank row hidden invalid data: {0} rank={1} score={2}", EnumName(type), entry.rank,
                         entry.score);
            continue;
        }
        data->n = entry.nickname; // the player may have changed it since
        rows.push_back({.rank = ParseRank(entry.rank),
                        .id = data->uid,
                        .name = entry.nickname,
                        .data = data,
                        .isOwn = entry.gamerInDate == Orvane::Account->Indate});
    }
    co_return rows;
}

Task<std::optional<std::vector<Popup_Ranking::Row>>> Popup_Ranking::LoadArenaLeaderboard()
{
    const JsonObject body{{"leaderboardId", ArenaLeaderboardId()}};
    const auto reply = co_await CloudManager::OrvanePost<Shared::LeaderboardResult>("/user/getranks", body);
    if (reply.status != 200 || !reply.result)
        co_return std::nullopt;
    // The board is compared again because the player may have changed it during the wait, and this
    // runs before Load checks the request number.
    if (reply.result->SeasonHours > 0 && rankType == RankType::Rank_Arena) {
        _uiTimeFlow->object->SetActive(true);
        _uiTimeFlow->ShowLeft(TimeSpan::FromSeconds(static_cast<double>(reply.result->RemainingSeconds)),
                              [this] { ShowRank(rankType); });
    }
    std::vector<Row> rows;
    for (const Shared::LeaderboardRank& entry : reply.result->Ranks) {
        std::optional<RankData> data = Json::Parse<RankData>(entry.ExtraData);
        // A record without a hero is dropped, but unlike in LoadBoard the row stays: ShowRows then
        // shows it from its name and score alone.
        if (data && data->h == UnitType::None)
            data.reset();
        if (data) {
            // Name, score and id of the entry take precedence over those in the stored record.
            data->n = entry.Name;
            data->r = entry.Score;
            data->uid = entry.Id;
        }
        rows.push_back({.rank = entry.Rank,
                        .id = entry.Id,
                        .name = entry.Name,
                        .score = entry.Score,
                        .data = data,
                        .isOwn = entry.Id == Orvane::Account->UserId});
    }
    co_return rows;
}

void Popup_Ranking::ShowRows(const std::vector<Row>& rows)
{
    // Shared by the list and the player's own row, so both look the same for the same data.
    const auto fill = [](UiRankingElement& element, const Row& row) {
        if (row.data)
            element.SetUi(row.rank, *row.data, row.id);
        else
            element.SetLeaderboardUi(row.rank, row.name, row.score, row.id);
    };
    ::ShowRows(listElements, rows, fill);
    // Null when the player isn't among the rows loaded, which hides his own row. A rank above 0
    // implies that `own` is set, so the last line may follow it.
    const auto* own = FindIf(rows, &Row::isOwn);
    myRank = own ? own->rank : 0;
    uiElement_me->object->SetActive(myRank > 0);
    if (myRank > 0)
        fill(*uiElement_me, *own);
}

void Popup_Ranking::OnClick_RankingReward()
{
    // The rank is 0 when the player has no entry or the rows are still loading.
    PopUpManager::ShowPopUp<Popup_RankingReward>()->SetUi(rankType, myRank);
}
