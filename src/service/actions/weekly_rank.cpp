// The weekly ranking of spending. Saves count what was spent, so a submitted score is the save's own.
#include "service/actions/weekly_rank.h"

#include "engine/json/json.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/shop/shop_rules.h"
#include "rules/text/format.h"
#include "service/account/accounts.h"
#include "service/boards/boards.h"

using Quests::WeeklyRank;
using Shared::LeaderboardResult;

namespace {

// The place is SQLite's row number, so a new row gets a higher one than all rows that are there,
// which puts it behind its equals. The UNIQUE pair allows a player one row a week and makes INSERT
// OR REPLACE exchange it. The index has the order in which the board is read.
const Schema schema{"weekly_rank", R"(
    CREATE TABLE IF NOT EXISTS weekly_rank (
        place INTEGER PRIMARY KEY, -- among equal scores
        season TEXT NOT NULL, -- the Sunday that ends the week
        user TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        score INTEGER NOT NULL,
        extra TEXT NOT NULL,
        UNIQUE (season, user)
    );
    CREATE INDEX IF NOT EXISTS weekly_rank_order ON weekly_rank (season, score DESC, place);)",
                    "CREATE INDEX weekly_rank_user ON weekly_rank (user)", // to find a deleted account's rows
                    R"(
    DELETE FROM weekly_rank WHERE user IN (SELECT id FROM account WHERE banned);
    CREATE TRIGGER weekly_rank_blocked AFTER UPDATE OF banned ON account WHEN new.banned
    BEGIN DELETE FROM weekly_rank WHERE user = new.id; END;)"};

// The cleanup in SubmitScore and the search in FindReward both count from this, so no week is
// deleted while it can still be claimed.
constexpr int kKeptDays = 28; // so long a reward can be claimed

// All moments of a week give the same text. Written year first, these texts sort like the dates,
// which the comparisons of seasons in the queries rely on.
std::string SeasonOf(DateTime time)
{
    return MainUiHelper::GetSundayNight(time).ToText("yyyy-MM-dd");
}

// ---- The running week

// A new score goes behind equal ones that stood there before; a player whose score is the same keeps his place.
void Enter(Player& player, const std::string& shown)
{
    Database& database = player.call.database;
    const std::string season = SeasonOf(player.now), &user = player.call.userId;
    const int64_t score = player.save.QuestData.weeklyRank.ts;
    // The update matches only if the stored score equals the new one, and then leaves the place
    // alone. With 500 stored and 500 now, only the extra text changes. With 650 now, nothing
    // matches, and the row is replaced by one with a new place, behind others with 650.
    if (!database.Do("UPDATE weekly_rank SET extra = ? WHERE season = ? AND user = ? AND score = ?", shown, season,
                     user, score))
        database.Do("INSERT OR REPLACE INTO weekly_rank (season, user, score, extra) VALUES (?, ?, ?, ?)", season, user,
                    score, shown);
}

// The currency test relies on the order of RewardType: Exp and everything before it don't count.
// The guest test comes last, so the database is asked only when all else allows an entry.
bool MayEnter(const Player& player)
{
    const WeeklyRank& rank = player.save.QuestData.weeklyRank;
    return WeeklyRank::IsOpen(player.now) && rank.IsRecordingOpen(player.now) &&
           rank.GetTargetCurrency() > RewardType::Exp && rank.ts > 0 &&
           !Accounts::IsGuest(player.call.database, player.call.userId);
}

std::optional<std::string> Describe(const Player& player, const std::string& extra)
{
    return Boards::Describe(player.call, player.save, extra, player.save.QuestData.weeklyRank.ts);
}

void SubmitScore(Player& player, const std::string& extra) // what the others see beside the score
{
    player.Require(MayEnter(player));
    // Empty when the client's text is too long or unreadable; nothing is entered then.
    const std::optional<std::string> shown = Describe(player, extra);
    player.Require(shown.has_value());
    Enter(player, *shown);
    constexpr int kSwept = 100; // entries deleted at once, of weeks that can't be claimed any more
    // The limit keeps a single submission short; what is left over goes with later ones. It sits
    // in a subquery because a plain DELETE in SQLite takes no LIMIT.
    player.call.database.Do(
        "DELETE FROM weekly_rank WHERE place IN (SELECT place FROM weekly_rank WHERE season < ? LIMIT ?)",
        SeasonOf(player.now.AddDays(-kKeptDays)), kSwept);
}
const Action submitScore{"submitweeklyrankscore", &SubmitScore, "extraData"};

// The result points into the chart's own rows, so it is meant for use at once, not for keeping.
std::vector<const ChartRow*> Bands()
{
    std::vector<const ChartRow*> bands;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_ContentsReward))
        if (row.Int("Etc1") == static_cast<int>(RankType::WeeklyConsumption))
            bands.push_back(&row);
    return bands;
}

// What the client sees of a week. It sends the seasonId back to ClaimReward, which works out the
// rest anew.
struct Preview
{
    std::string seasonId;
    int rank = 0;
    std::vector<Reward> rewards;
    RECORD(seasonId, rank, rewards);
};

std::optional<Preview> FindPlace(Player& player, std::string season)
{
    Preview preview{.seasonId = std::move(season), .rewards = {}};
    constexpr int kFarthest = 10'000; // places behind it bring nothing and are not counted
    // One more than the number of rows ahead: those with a higher score, or with the same score
    // and a lower place. With 900, 700 and 700, the later 700 has two ahead and is third. The
    // seemingly needless `>=` gives the index a range to search. The limit caps the count, so the
    // lowest rank reported is 10,001.
    const auto place = player.call.database.Get<int>(
        "SELECT 1 + (SELECT count(*) FROM (SELECT 1 FROM weekly_rank AS o WHERE o.season = w.season AND o.score >= "
        "w.score AND (o.score > w.score OR o.place < w.place) LIMIT ?)) FROM weekly_rank AS w WHERE season = ? AND "
        "user = ?",
        kFarthest, preview.seasonId, player.call.userId);
    if (!place)
        return std::nullopt;
    preview.rank = *place;
    // If bands overlap, the rewards of each that holds the rank are added up. Outside all bands
    // the list stays empty, which FindReward treats as nothing to claim.
    for (const ChartRow* band : Bands())
        if (preview.rank >= band->Int("Min") && preview.rank <= band->Int("Max"))
            std::ranges::copy(ShopRules::GetContentsReward(band->id), std::back_inserter(preview.rewards));
    return preview;
}

void GetWeeklyRank(Player& player)
{
    constexpr int kShown = 100, kWeekHours = 7 * 24;
    LeaderboardResult board;
    Database& database = player.call.database;
    const std::string season = SeasonOf(player.now), &user = player.call.userId;
    for (auto& [id, name, score, extra] : database.All<std::string, std::string, int64_t, std::string>(
             "SELECT user, nickname, score, extra FROM weekly_rank JOIN account ON id = user WHERE season = ? "
             "ORDER BY score DESC, place LIMIT ?",
             season, kShown))
        board.Ranks.push_back({static_cast<int>(board.Ranks.size()) + 1, id, name, score, extra});
    const auto own = database.First<int64_t, std::string>(
        "SELECT score, extra FROM weekly_rank WHERE season = ? AND user = ?", season, user);
    // The row was found just now, so FindPlace has a result and can be dereferenced. The own entry
    // goes to the end of the list with its true rank, for example 340 after the first 100.
    if (own && !Contains(board.Ranks, user, &Shared::LeaderboardRank::Id)) // he stands farther behind
        board.Ranks.push_back({FindPlace(player, season)->rank, user, Accounts::GetNickname(database, user),
                               std::get<0>(*own), std::get<1>(*own)});
    board.EndTime = MainUiHelper::GetSundayNight(player.now);
    board.RemainingSeconds = static_cast<int64_t>((board.EndTime - player.now).TotalSeconds());
    board.SeasonHours = kWeekHours;
    for (const ChartRow* band : Bands()) {
        Shared::LeaderboardReward& shown = board.Rewards.emplace_back();
        shown.StartRank = band->Int("Min");
        shown.EndRank = band->Int("Max");
        for (const Reward& reward : ShopRules::GetContentsReward(band->id))
            shown.Items.push_back(
                {Format("{0}/{1}/{2}/{3}/{4}", static_cast<int>(reward.t), reward.id, reward.e, reward.e2, reward.e3),
                 static_cast<int>(reward.c)});
    }
    player.result = Json::Write(board);
}
const Action getWeeklyRank{"getweeklyrank", &GetWeeklyRank};

// ---- Weeks that have ended

// The reward of the oldest week that isn't claimed, or of the week `asked` for: another may have ended since.
std::optional<Preview> FindReward(Player& player, const std::string& asked = {})
{
    // Text order puts the oldest week first, and the running week is excluded by the strict
    // comparison. A week that brings nothing is passed over; otherwise it would stand in the way
    // of later ones for as long as it is kept.
    for (const auto& [season] : player.call.database.All<std::string>(
             "SELECT season FROM weekly_rank WHERE user = ? AND season >= ? AND season < ? ORDER BY season",
             player.call.userId, SeasonOf(player.now.AddDays(-kKeptDays)), SeasonOf(player.now)))
        if ((asked.empty() || asked == season) && !player.save.QuestData.weeklyRank.HasClaimed(season))
            if (std::optional<Preview> preview = FindPlace(player, season); preview && !preview->rewards.empty())
                return preview;
    return std::nullopt;
}

void PreviewReward(Player& player)
{
    if (const std::optional<Preview> preview = FindReward(player))
        player.result = Json::Write(*preview);
}
const Action previewReward{"getweeklyrankrewardpreview", &PreviewReward};

void ClaimReward(Player& player, const std::string& season, const std::vector<Reward>& chosen) // as the preview told
{
    // The search is repeated, so rank and rewards come from the board and not from the client. The
    // week is marked as claimed only after a reward was found, and a week that is already marked
    // is refused.
    const std::optional<Preview> preview = FindReward(player, season);
    player.Require(preview && player.save.QuestData.weeklyRank.Claim(preview->seasonId));
    player.GrantChosen(preview->rewards, chosen);
}
const Action claimReward{"claimweeklyrankreward", &ClaimReward, "seasonId", "rewards"};

void BuyForCoins(Player& player, int product, const std::vector<Reward>& chosen)
{
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_WeeklyRankShop).Find(product);
    player.Require(row);
    Quests::EventShop& shop = player.save.QuestData.weeklyRank.shop;
    // A maximum below 1 means no limit. With 3, the counts 0, 1 and 2 pass and the fourth purchase
    // is refused.
    player.Require(row->Int("Max") < 1 || shop.GetBuyCount(product) < row->Int("Max"));
    const Reward good = Reward::GetReward(row->Text("Reward"));
    // Tested before the charge, so that no coins are spent on something the player already has in
    // full.
    player.Require(!good.IsGone() && !player.save.HeroData.HasAll(good));
    player.Charge(RewardType::WeeklyRankCoin, row->Int("Price"));
    shop.Buy(product);
    player.GrantChosen({good}, chosen);
}
const Action buyForCoins{"weeklyrankshopbuy", &BuyForCoins, "id", "rewards"};

} // namespace

std::vector<Reward> GetRunningWeekRewards(Player& player)
{
    const std::optional<Preview> preview = FindPlace(player, SeasonOf(player.now));
    return preview ? preview->rewards : std::vector<Reward>();
}

void FollowWeeklySpending(Player& player)
{
    const auto entry = player.call.database.First<std::string, int64_t>(
        "SELECT extra, score FROM weekly_rank WHERE season = ? AND user = ?", SeasonOf(player.now), player.call.userId);
    // Three cases: without an entry, one is made with empty details if the player may enter; a
    // lower score on the board is raised, keeping the details he sent last; an equal one is left
    // alone. Describe accepts an empty object, so value() has a text to give.
    if (!entry && MayEnter(player))
        Enter(player, Describe(player, "{}").value());
    else if (entry && std::get<1>(*entry) < player.save.QuestData.weeklyRank.ts)
        Enter(player, std::get<0>(*entry));
}
