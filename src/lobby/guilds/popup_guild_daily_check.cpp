/*
 * Shows the guild's level, its buffs and the two daily actions, checking in and donating. UpdateUi
 * derives everything from the guild and from today's timer counts, so after an action Refresh is
 * enough to redraw it all. Both actions follow one path: test today's count, send the request,
 * refresh, report a failure or a success, and announce a success in the guild chat. The countdowns
 * call Refresh too when they run out.
 */
#include "lobby/guilds/popup_guild_daily_check.h"

#include "core/account/account.h"
#include "core/assets/atlas_loader.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/shop/popup_reward_buy.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/guild_pictures.h"
#include "engine/input/first_look.h"
#include "engine/templates/type_builder.h"
#include "rules/charts/chart_manager.h"
#include "rules/guild/guild_rules.h"
#include "rules/guild/guild_statue_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/save/server_data.h"
#include "rules/stats/stat_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/lan.h"
#include "session/api/guild_actions.h"
#include "session/api/shop_actions.h"
#include "session/chat/chat_manager.h"

namespace {

constexpr Color kReady = {0x58 / 255.0f, 0xCC / 255.0f, 0x4C / 255.0f, 1};
constexpr Color kDone = {0x8A / 255.0f, 0x83 / 255.0f, 0x9E / 255.0f, 1};
constexpr Color kActive = {0xC8 / 255.0f, 0xBF / 255.0f, 0xB7 / 255.0f, 1};
constexpr Color kInactive = {0.5f, 0.5f, 0.5f, 1};

int DoneToday(TimerType timer)
{
    return CostData::info().GetTimerCount(timer, ServerClock::Now());
}

TimeSpan UntilNextDay(TimerType timer)
{
    // Without a record for the timer there is nothing to wait for, and the result is zero.
    CostData::Timer* record = CostData::info().GetTimer(timer);
    return record ? record->GetLeftTimeToNextDay(ServerClock::Now()) : TimeSpan{};
}

// The same entries as in a battle: of the statues only the one on display.
std::string DescribeCollection(const GuildStatueData& collection)
{
    std::string text;
    const auto describe = [&text](const char* title, const std::vector<GuildCollectionItem>& items) {
        std::string lines;
        // Entries with l below 1 or without a description are left out. If none remains, the title
        // is dropped too.
        for (const GuildCollectionItem& item : items)
            if (const std::string buff = item.l > 0 ? GuildStatueHelper::GetBuffDescription(item.t, item.l) : "";
                !buff.empty())
                lines += "<color=#FFD257>" + GuildStatueHelper::GetName(item.t) + "</color> " + buff + "\n";
        if (!lines.empty())
            text += Format("<size=37.68><color=#FFFFFF><b>{0}</b></color></size>\n{1}\n", Lan::Get(title), lines);
    };
    // Works on copies, as the guild's own lists must stay whole. From s the entry whose t equals
    // es is kept; p and a go together under the second title.
    std::vector<GuildCollectionItem> shown = collection.s;
    std::erase_if(shown, [&collection](const GuildCollectionItem& item) { return item.t != collection.es; });
    std::vector<GuildCollectionItem> others = collection.p;
    others.insert(others.end(), collection.a.begin(), collection.a.end());
    describe("Str_GuildStatue_EquipBuff", shown);
    describe("Str_GuildStatue_OwnedBuff", others);
    return text;
}

const AtStart popupGuildDailyCheck{[] { Types::Add<Popup_GuildDailyCheck>(); }};

} // namespace

void Popup_GuildDailyCheck::Describe(TypeBuilder<Popup_GuildDailyCheck>& type)
{
    FIELDS(type, tGuildLevel, tGuildExp, tBuffAtk, tBuffRevive, tBuffOthers, tDonateRemain, tDailyGain, imgExpFill,
           imageStatue, btDailyCheck, btDonate, donateCost, uiTimeFlowDailyCheck, uiTimeFlowDonate);
    OPERATIONS(type, OnClick_DailyCheck, OnClick_Donate);
}

void Popup_GuildDailyCheck::UpdateUi(const GuildInfo& guild)
{
    tGuildLevel->text = MainUiHelper::GetLvString(guild.level, 70);
    // A need below 1 marks the last level: the text says so and the bar is full, which also avoids
    // dividing by zero. Otherwise 150 of 600 fills a quarter of the bar.
    const int need = ChartManager::GetDataInt(Chart::Chart_Lv, guild.level, "Guild_Exp");
    const int exp = guild.GetCurrentExp();
    tGuildExp->text = need < 1 ? Lan::Get("Str_Max") : Format("{0:N0}/{1:N0}", exp, need);
    imgExpFill->amount = need < 1 ? 1 : static_cast<float>(exp) / static_cast<float>(need);
    GuildPictures::ApplyToImage(*imageStatue, guild.statueData ? &*guild.statueData : nullptr,
                                GuildCollectionSort::Statue);

    const bool isChecked = DoneToday(TimerType::GuildDailyCheck) > 0;
    // Grows with the level: at level 3 it is three times the constant. The revival values below
    // don't depend on the level.
    const std::array attack = {static_cast<float>(guild.level) * GuildRules::GUILD_DAILYBUFF_ATK_VALUE};
    const std::array revival = {GuildRules::GUILD_BUFF_REVIVE_VALUE, GuildRules::GUILD_BUFF_REVIVE_MAX};
    tBuffAtk->text = StatHelper::GetStatExplain(StatType::All_Atk_Per_Up, attack, {});
    tBuffRevive->text = StatHelper::GetStatExplain(StatType::Unit_ReviveTime_Reduced_When_Hero_Dead, revival, {});
    // The colour tells whether today's check-in is done, while the text is the same either way.
    tBuffRevive->color = isChecked ? kActive : kInactive;
    tBuffOthers->text = guild.statueData ? DescribeCollection(*guild.statueData) : "";

    // Shows the countdown while the action is used up and hides it otherwise. When the time is
    // over, Refresh counts anew for the new day, and the button gets its ready colour back.
    const auto showWait = [this](UiTimeFlow& flow, bool waits, TimerType timer) {
        flow.object->SetActive(waits);
        if (waits)
            flow.ShowLeft(UntilNextDay(timer), [this] { Refresh(); });
    };
    showWait(*uiTimeFlowDailyCheck, isChecked, TimerType::GuildDailyCheck);
    tDailyGain->text =
        isChecked ? "" : Format("{0} +{1}", Lan::Get("Reward_Name_GuildExp"), GuildRules::GUILD_DAILY_CHECK_POINT);
    btDailyCheck->color = isChecked ? kDone : kReady;

    // Today's remaining donations, computed in the same way in OnClick_Donate. At zero the
    // countdown takes the place of the remaining count.
    const int left = GuildRules::MAX_DONATE_COUNT - DoneToday(TimerType::GuildDonate);
    showWait(*uiTimeFlowDonate, left < 1, TimerType::GuildDonate);
    tDonateRemain->text = left < 1 ? "" : Format("{0}/{1}", left, GuildRules::MAX_DONATE_COUNT);
    donateCost->SetPrice(RewardType::Dia, GuildRules::GUILD_DONATE_COST);
    btDonate->color = left < 1 ? kDone : kReady;
}

void Popup_GuildDailyCheck::OnClick_DailyCheck()
{
    // The button stays tappable after the check-in and then just explains itself, without a
    // request.
    if (DoneToday(TimerType::GuildDailyCheck) > 0)
        Toast("Str_GuildDailyCheckAlreadyDone");
    else
        Run(DoDailyCheck(), Alive);
}

Task<> Popup_GuildDailyCheck::DoDailyCheck()
{
    // Declared outside the block because it is still needed after the wait has ended. One wait
    // covers both requests, so the screen isn't released between them.
    ApiCallBack done;
    {
        const NetworkWait wait;
        done = co_await API::DoTimer(TimerType::GuildDailyCheck);
        if (done.success)
            co_await API::UpdateMyGuildActivity(); // brings the new count of his check-ins
    }
    // Refreshes before looking at the result, so that the popup shows the current state after a
    // failure too.
    Refresh();
    if (API::TellFailure(done))
        co_return;
    FirstLook::Begin(*btDailyCheck->object); // a second tap would be told that he has already checked in
    Toast("Str_GuildDailyCheckSuccess", GuildRules::GUILD_DAILY_CHECK_POINT);
    // Without a connection the announcement is skipped; the check-in itself counts all the same.
    if (ChatManager* chat = ChatManager::Connected())
        chat->SendSystemMessage(
            Format(Lan::Get("Str_GuildDailyCheckSys"), Orvane::Account->Nickname, GuildRules::GUILD_DAILY_CHECK_POINT));
}

void Popup_GuildDailyCheck::OnClick_Donate()
{
    // Counted again at the tap, since the day may have changed since the popup was drawn.
    const int left = GuildRules::MAX_DONATE_COUNT - DoneToday(TimerType::GuildDonate);
    if (left < 1) {
        Toast("Str_GuildDonateMaxReached");
        return;
    }
    constexpr int kFirst = 1; // whose price the button shows
    // Runs when the player has chosen a count: Pay comes first, and DoDonate starts from its
    // callback. Both callbacks are wrapped in IfAlive because this popup may be gone by the time
    // they are called. The product is computed in 64 bits, so a large count can't overflow an int.
    const auto donate = IfAlive(this, [this](int count) {
        ShopHelper::Pay(RewardType::Dia, int64_t{GuildRules::GUILD_DONATE_COST} * count,
                        IfAlive(this, [this, count] { Run(DoDonate(count), Alive); }));
    });
    PopUpManager::ShowPopUp<Popup_RewardBuy>()
        ->SetUi(Lan::Get("Str_GuildDonate"), Format(Lan::Get("Str_TodayLeftCnt"), left),
                AtlasLoader::GetSprite(ShopHelper::GetRewardIcon(RewardType::GuildExp)))
        ->SetUi(left, GuildRules::GUILD_DONATE_COST, 1, RewardType::Dia, donate, kFirst);
}

Task<> Popup_GuildDailyCheck::DoDonate(int count)
{
    // One request carries the whole count, so a donation of three isn't sent as three separate
    // ones.
    const ApiCallBack done = co_await Waiting(API::GuildDonate(count));
    Refresh();
    if (API::TellFailure(done))
        co_return;
    // The toast and the chat line use this same number: a count of 3 gives three times the points
    // of one donation.
    const int points = count * GuildRules::GUILD_DONATE_POINT;
    Toast("Str_GuildDonateSuccess", points);
    if (ChatManager* chat = ChatManager::Connected())
        chat->SendSystemMessage(Format(Lan::Get("Str_GuildDonateSys"), Orvane::Account->Nickname, points));
}
