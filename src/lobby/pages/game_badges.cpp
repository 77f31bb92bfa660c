// The badges of what the game page leads to. Offers and the events' shops set their own.
#include "core/account/account.h"
#include "core/badges/ui_ticker.h"
#include "core/local/brand_new.h"
#include "core/local/local_saving.h"
#include "lobby/frame/unlocks.h"
#include "lobby/pages/page_game.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/server_data.h"

namespace {

constexpr int kAccountLinkFrom = 20; // account level from which a guest has much to lose

// Gives each hero pass its badge and lights the common one if at least one of them has a reward
// waiting.
void CheckHeroPasses(QuestData& quests)
{
    bool isAny = false;
    for (const PassKind kind : QuestHelper::GetAllHeroPassKinds()) {
        const UnitType type = QuestHelper::GetHeroTypeFromPassKind(kind);
        const HeroData::Hero* hero = HeroData::info().GetHero(type);
        // Without the hero there are no points to measure the pass by. Its own badge then stays as
        // it was and adds nothing to the common one.
        if (!hero)
            continue;
        const bool waits = quests.GetHeroPass(type).IsPassRewardAble(kind, hero->p);
        // The badge is found by offset, HeroPass_0 plus the hero's number, so the badges of the
        // hero passes must stand in the same order as the heroes in UnitType.
        UiTicker::SetTicker(static_cast<TickerType>(static_cast<int>(TickerType::HeroPass_0) + static_cast<int>(type)),
                            waits);
        isAny |= waits;
    }
    UiTicker::SetTicker(TickerType::HeroPass, isAny);
}

} // namespace

// Works out the table from the saved data, then sets each of its badges on or off, so that a badge
// whose reason has gone is cleared too.
void Page_Game::CheckTicker(DateTime serverTime)
{
    QuestData& quests = QuestData::info();
    // The quest is used without a null check, so this is only for sorts that the data hold.
    const auto hasNews = [&quests](QuestSort sort) { return quests.GetQuest(sort)->IsTicker(); };
    // Once an event has ended, its badges go out even if missions or rewards are still open in the
    // data.
    const bool hasBingo = !QuestHelper::IsEventEnd(MonthlyEventType::Bingo, serverTime);
    const bool hasBoard = !QuestHelper::IsEventEnd(MonthlyEventType::Board, serverTime);
    // The account badge needs both conditions: a guest at level 20 gets it, a guest at level 19 or
    // a linked account does not.
    const std::pair<TickerType, bool> badges[] = {
        {TickerType::AccountLink, HeroData::info().GetAccountLv() >= kAccountLinkFrom &&
                                      Account::SavedAccountType() == Account::AccountType::Guest},
        {TickerType::NewHero, LocalSaving::GetBrandNew().IsHeroNew()},
        {TickerType::SeasonPass, quests.seasonPass_26_10.IsPassRewardAble()},
        {TickerType::SeasonPassQuest, hasNews(QuestSort::SeasonPass)},
        {TickerType::EventPass, quests.eventPass_26_03.IsPassRewardAble()},
        {TickerType::EventPassQuest, hasNews(QuestSort::EventPass)},
        {TickerType::Attend_0, quests.GetAttendance(0).IsAbleToGet(serverTime)},
        {TickerType::Attend_1, quests.GetAttendance(1).IsAbleToGet(serverTime)},
        {TickerType::NewHeroGrowthMission, QuestHelper::IsNewHeroEventOpen(serverTime) &&
                                               Unlocks::IsOpen(TutoType::NewHero) && hasNews(QuestSort::HNewGrowth)},
        {TickerType::Daily, quests.daily.IsTicker()},
        {TickerType::Weekly, quests.weekly.IsTicker()},
        {TickerType::Achievement, quests.achievement.IsTicker()},
        {TickerType::BingoMission, hasBingo && quests.bingo_26_10.mission.IsTicker()},
        {TickerType::BingoExtraReward, hasBingo && quests.bingo_26_10.IsAbleToGetExtraBox()},
        {TickerType::BoardMission, hasBoard && quests.board_26_10.mission.IsTicker()},
    };
    for (const auto& [badge, isOn] : badges)
        UiTicker::SetTicker(badge, isOn);
    CheckHeroPasses(quests);
}
