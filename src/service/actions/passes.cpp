// Passes: rows of gifts that open with the pass's score, on a track for all and two that are bought.
#include "service/actions/passes.h"

#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/quests/quest_helper.h"
#include "service/actions/month.h"
#include "service/mail/posts.h"
#include "service/remote_config.h"

namespace {

using QuestData = ::QuestData;

constexpr PassSort kTracks[] = {PassSort::Normal, PassSort::Battle, PassSort::Dark};

// The score stands beside the pass because a hero pass doesn't use the pass's own. The pass is a
// reference into the save, so claims made through it are kept.
struct OpenPass
{
    QuestData::Pass& pass;
    int score;
};

// Refuses a kind without any rows and a pass or hero that the save lacks, so callers can use the
// result unchecked. For a hero pass the score is `hero->p`.
OpenPass FindPass(Player& player, PassKind kind)
{
    player.Require(!QuestHelper::GetPassIds(kind).empty());
    QuestData::Pass* pass = player.save.QuestData.GetPass(kind);
    player.Require(pass);
    if (!QuestHelper::IsHeroPassKind(kind))
        return {*pass, pass->score};
    const HeroData::Hero* hero = player.save.HeroData.GetHero(QuestHelper::GetHeroTypeFromPassKind(kind));
    player.Require(hero);
    return {*pass, hero->p};
}

void GetPassReward(Player& player, PassSort track, PassKind kind, int id, const std::vector<Reward>& chosen)
{
    const auto [pass, score] = FindPass(player, kind);
    player.Require(Contains(pass.GetRewardAbleIds(kind, track, score), id));
    // Two different functions share this name: the pass's is called for its effect on the pass,
    // QuestHelper's returns the gifts.
    pass.GetReward(track, id);
    player.GrantChosen(QuestHelper::GetReward(track, id), chosen);
}
const Action getPassReward{"getpassreward", &GetPassReward, "sort", "kind", "passID", "rewards"};

// Marks the rows as claimed but grants nothing: the caller must hand over what is returned, or it
// is lost. That lets the same code serve a claim by the player and the mail at the month's end.
std::vector<Reward> ClaimTrack(QuestData::Pass& pass, PassKind kind, PassSort track, int score)
{
    std::vector<Reward> all;
    for (const int id : pass.GetRewardAbleIds(kind, track, score)) {
        pass.GetReward(track, id);
        std::ranges::copy(QuestHelper::GetReward(track, id), std::back_inserter(all));
    }
    return all;
}

std::vector<Reward> ClaimAll(QuestData::Pass& pass, PassKind kind, int score)
{
    std::vector<Reward> all;
    for (const PassSort track : kTracks)
        std::ranges::copy(ClaimTrack(pass, kind, track, score), std::back_inserter(all));
    return all;
}

void GetAllPassReward(Player& player, PassKind kind, const std::vector<Reward>& chosen)
{
    const auto [pass, score] = FindPass(player, kind);
    const std::vector<Reward> all = ClaimAll(pass, kind, score);
    player.Require(!all.empty());
    player.GrantChosen(all, chosen);
}
const Action getAllPassReward{"getallpassreward", &GetAllPassReward, "kind", "rewards"};

// `seen` is the pass's score when the player chose.
void BuyPassScore(Player& player, PassKind kind, std::optional<int> seen)
{
    constexpr int kPointPrice = 4; // diamonds
    // Hero passes are refused: their score can't be bought.
    player.Require(kind == PassKind::Season || kind == PassKind::Event);
    player.Require(kind != PassKind::Event || !ServiceConfig::HasEnded("EvPassEnd", player.now));
    QuestData& quests = player.save.QuestData;
    // The cast gives both branches the common base type, so that `pass` refers to the one in the
    // save and not to a copy.
    Quests::PassQuest& pass =
        kind == PassKind::Season ? static_cast<Quests::PassQuest&>(quests.seasonPass_26_10) : quests.eventPass_26_03;
    player.Require(seen.value_or(pass.p.score) == pass.p.score); // else a new month's pass has begun
    // A purchase fills up to the next bound and no further. At score 130 with a bound of 200 it
    // costs 70 points times 4, 280 diamonds.
    const int next = pass.GetLvAndMax().max;
    player.Require(next > 0);
    player.Charge(RewardType::Dia, int64_t{kPointPrice} * (next - pass.p.score));
    pass.p.score = next;
}
const Action buyPassScore{"buyseasonpassscore", &BuyPassScore, "kind", "score"};

// Beyond the last level each box takes its points, so that the next has to be earned.
std::vector<Reward> TakeExtraBox(SeasonPass& pass)
{
    const ChartTable& rows = ChartManager::GetChart(Chart::Chart_Pass);
    const int lastLevel = rows.Row(QuestHelper::GetPassIds(PassKind::Season).back()).Int("Score");
    ++pass.extraBox;
    // GetExtraBoxScore is a total, so the box costs only what lies above the last level. If that
    // is 1000 and the total 1200, a score of 1250 falls by 200 to 1050.
    pass.p.score -= SeasonPass::GetExtraBoxScore() - lastLevel;
    return pass.GetExtraBoxRewards();
}

void GetExtraBox(Player& player)
{
    SeasonPass& pass = player.save.QuestData.seasonPass_26_10;
    player.Require(pass.IsAbleToGetExtraBox());
    player.Grant(TakeExtraBox(pass));
}
const Action getExtraBox{"getseasonpassextrabox", &GetExtraBox};

// ---- The month's end

constexpr const char *kSeasonEnd = "Str_MonthEnd_Season", *kEventEnd = "Str_MonthEnd_Event";

// Keeps the ended pass in `last`, where a track paid for too late can still be opened; everything
// else starts from defaults. Just one month is kept, as the previous `last` is dropped. Gifts must
// be claimed before this, since `pass.p` is moved away.
template <class PassOfMonth>
void BeginAnew(PassOfMonth& pass)
{
    PassOfMonth next;
    next.last = std::move(pass.p);
    pass = std::move(next);
}

std::vector<Reward> EndSeason(ServerData& save)
{
    SeasonPass& pass = save.QuestData.seasonPass_26_10;
    // The levels are claimed at the full score, before the boxes below take points from it.
    std::vector<Reward> owed = ClaimAll(pass.p, PassKind::Season, pass.p.score);
    while (pass.IsAbleToGetExtraBox())
        std::ranges::copy(TakeExtraBox(pass), std::back_inserter(owed));
    BeginAnew(pass);
    return owed;
}
const Monthly season{kSeasonEnd, &EndSeason};

std::vector<Reward> EndEvent(ServerData& save)
{
    EventPass& pass = save.QuestData.eventPass_26_03;
    const std::vector<Reward> owed = ClaimAll(pass.p, PassKind::Event, pass.p.score);
    BeginAnew(pass);
    return owed;
}
const Monthly event{kEventEnd, &EndEvent};

// Opens a track of the month that has ended and mails the gifts its final score had reached. The
// other tracks were settled when the month ended, so this one alone is claimed. False when he had
// the track already or had reached nothing on it.
bool BuyLastMonths(Player& player, PassKind kind, PassSort track)
{
    QuestData& quests = player.save.QuestData;
    const bool isSeason = kind == PassKind::Season;
    QuestData::Pass& pass = isSeason ? quests.seasonPass_26_10.last : quests.eventPass_26_03.last;
    if (pass.IsBought(track))
        return false;
    pass.BuyPass(track);
    // Must live until ClaimTrack is done, which looks up rows and gifts in the charts: they have
    // to be those of the month that the pass belongs to.
    const auto then = Monthly::TablesOf(player.call.database, quests.lastMonth);
    const std::vector<Reward> owed = ClaimTrack(pass, kind, track, pass.score);
    if (!owed.empty())
        Posts::SendGifts(player.call.database, player.call.userId, isSeason ? kSeasonEnd : kEventEnd,
                         Reward::Combine(owed));
    return !owed.empty();
}

} // namespace

bool Passes::Buy(Player& player, PassKind kind, PassSort track, int month)
{
    // With the save at 202611, a purchase paid in 202610 goes to the ended pass. Month 0 names
    // none and counts for the current pass, as do hero passes, which don't end with the month.
    if (!QuestHelper::IsHeroPassKind(kind) && month != 0 && month < player.save.QuestData.month)
        return BuyLastMonths(player, kind, track);
    QuestData::Pass& pass = FindPass(player, kind).pass;
    // Has to be read before BuyPass, after which the track would count as bought.
    const bool isNew = !pass.IsBought(track);
    pass.BuyPass(track);
    return isNew;
}
