/*
 * Gives the developer buttons that change his own account and show what the service holds.
 * Controls pairs each caption with a handler, some of which take a number. Many handlers pass an
 * API call to CheatPanel::Ask along with the texts for its outcome, and those that need the answer
 * wait for it and then show a popup or a toast. The reading calls write to the log instead.
 * Buttons that need other input read it from the popup's own fields.
 */
#include "lobby/cheats/popup_cheat_out_game.h"

#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/shop/popup_select_reward.h"
#include "core/shop/shop_helper.h"
#include "engine/device/log.h"
#include "lobby/offers/offer_popups.h"
#include "lobby/tutorials/lobby_tuto_manager.h"
#include "rules/charts/chart_manager.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "rules/units/unit_helper.h"
#include "session/api/cheat_actions.h"
#include "session/api/guilds.h"
#include "session/api/shop_actions.h"
#include "session/clock/server_manager.h"
#include "session/cloud/cloud_manager.h"

namespace {

const std::string kFailed = "실패";

// Gives nothing when the text can't be read as an int, so that callers can tell bad input from a
// typed 0.
std::optional<int> ReadNumber(const std::string& text)
{
    int number = 0;
    return ValueText<int>::Read(text, number) ? std::optional(number) : std::nullopt;
}

// ---- Goods and progress

Task<> Grant(Reward reward)
{
    const std::vector<Reward> rewards{std::move(reward)};
    const ApiCallBack answer = co_await CheatPanel::Ask(API::Cheat_GrantRewards(rewards), "", kFailed);
    // Shows the rewards from the answer, not those asked for, so the popup tells what was really
    // granted.
    if (answer.success)
        ShopHelper::ShowRewardPopup(answer.listRewards);
}

void OnClick_Exp(int count)
{
    Grant({.t = RewardType::Exp, .c = count});
}

void OnClick_ClearMap(int id)
{
    CheatPanel::Ask(API::Cheat_ClearMap(id), "스테이지 클리어 완료");
}

void OnClick_ClearTimer(int type)
{
    CheatPanel::Ask(API::Cheat_ClearTimer(static_cast<TimerType>(type)), "타이머 초기화 완료");
}

void OnClick_Mission(int number)
{
    CheatPanel::Ask(API::Cheat_AchieveMission(static_cast<MissionType>(number), 50'000),
                    Format("미션 _{0} +50000", number), kFailed);
}

// ---- The piggy bank

Task<> OnClick_PiggyFill()
{
    const DateTime now = ServerManager::GetServerTime();
    const ApiCallBack answer = co_await CheatPanel::Ask(API::Cheat_PiggyFill(), "", kFailed);
    if (!answer.success)
        co_return;
    // Read after the answer has come, not before the request, so that the stage is the one after
    // the filling.
    ToastManager::SetText(Format("저금통 가득 참 (단계 {0})", ServerData::Current().CostData.piggy.v));
    Popup_PiggyBank::CheckTicker(now);
}

std::string DescribePiggy(const CostData& goods, DateTime now)
{
    // The order matters: a bank that has ended has no next stage to tell of, and with an empty l_p
    // no timer is running whose time could be told. With 5 hours and 30 minutes left the last text
    // ends in "5h 30m".
    if (goods.IsPiggyEnd())
        return "저금통 종료 (4단계 만료)";
    const TimeSpan left = goods.GetPiggyLeftTime(now);
    if (goods.piggy.l_p.empty()) // the lobby has begun the next stage
        return Format("타이머 만료 → 다음 단계 진행 (v={0})", goods.piggy.v);
    return Format("12시간 스킵 완료 (남은 시간 {0}h {1}m)", left.Hours(), left.Minutes());
}

Task<> OnClick_PiggySkip12H()
{
    // Taken before the request, so both the text and CheckTicker reckon from the moment of the
    // click and not from that of the answer.
    const DateTime now = ServerManager::GetServerTime();
    const ApiCallBack answer =
        co_await CheatPanel::Ask(API::Cheat_PiggySkip12H(), "", "저금통이 가득 차지 않아 타이머 없음");
    if (!answer.success)
        co_return;
    ToastManager::SetText(DescribePiggy(ServerData::Current().CostData, now));
    Popup_PiggyBank::CheckTicker(now);
}

// ---- The guild

bool IsInGuild()
{
    // Tells the reason itself, so the callers simply stop when this is false.
    if (GuildCache::Get())
        return true;
    ToastManager::SetText("길드 없음");
    return false;
}

// Gives experience, runes or both in one call; a 0 leaves that part out. The cached guild is
// loaded anew after a success, and the task ends when that is done.
Task<> BringToGuild(int exp, int runes, std::string done)
{
    if (!IsInGuild())
        co_return;
    const ApiCallBack answer = co_await CheatPanel::Ask(API::ContributeGuildGoods(exp, runes), std::move(done));
    if (answer.success)
        co_await API::RefreshGuildCache();
}

Task<> OnClick_GuildQuestPoint()
{
    if (!IsInGuild())
        co_return;
    const std::vector<Reward> points{{.t = RewardType::GuildQuestPoint, .c = 100}};
    const ApiCallBack answer = co_await CheatPanel::Ask(API::Cheat_GrantRewards(points), "", kFailed);
    // The cache is asked again after the wait, because the guild seen at the start may be gone by
    // then. The total in the toast comes from this second look.
    if (const GuildInfo* guild = GuildCache::Get(); guild && answer.success)
        ToastManager::SetText(Format("길드 퀘스트 포인트 +100 (총 {0})", guild->guildQuestPoint));
}

// ---- What the service has

Task<> OnClick_ReadPublic(std::string userId)
{
    // No save is a possible answer and is logged as "null".
    const std::unique_ptr<ServerData> save = co_await CloudManager::ReadPublic(std::move(userId));
    Log::Info("[Cheat] ReadPublic: {}", save ? Json::Write(*save) : "null");
}

// As the service has it; what the game shows may be older.
Task<> OnClick_ReadSave()
{
    const auto save = co_await CloudManager::OrvanePost<Shared::UserBlobResult>("/user/load");
    // Without a result the name of the error is logged in place of the data.
    Log::Info("[Cheat] ReadSave: {}", save.result ? save.result->Data : save.errorName);
}

Task<> OnClick_GetUsersByScore()
{
    const auto users = co_await CloudManager::GetUsersByScore(0, 1'000'000, true);
    Log::Info("[Cheat] GetUsersByScore: {}", users ? Json::Write(*users) : "null");
}

// Waits for a call that gives just yes or no and logs it under its name. The name is a view that
// the coroutine doesn't copy, so it must outlive the wait; the callers pass literals.
Task<> LogAnswer(std::string_view call, Task<bool> asked)
{
    const bool answer = co_await asked;
    Log::Info("[Cheat] {}: {}", call, answer);
}

// ---- What is seldom seen

void OnClick_ShowPackage(int shopID)
{
    // The number was typed by hand, so it is looked up in the shop's chart before it is cast. An
    // unknown one opens nothing.
    if (!ChartManager::IsIDExist(Chart::Chart_Shop, shopID))
        return;
    PopUpManager::ShowPopUp<Popup_NewPackage>()->SetUi(static_cast<ShopID>(shopID), 0);
}

void ChooseHeroes()
{
    PopUpManager::ShowPopUp<Popup_SelectReward>()->SetUi(
        {.t = RewardType::SelectHero, .id = 2, .c = 5}, [](const std::vector<Reward>& chosen) {
            // The choice is merely logged and nothing is granted. A comma follows each name, the
            // last one too.
            std::string names;
            for (const Reward& hero : chosen)
                names += UnitHelper::GetUnitName(static_cast<UnitType>(hero.id)) + ", ";
            Log::Info("선택 완료: {}", names);
        });
}

} // namespace

void Popup_CheatOutGame::Describe(TypeBuilder<Popup_CheatOutGame>& type)
{
    type.Base<CheatPanel>();
    FIELDS(type, tmpInputField_type, tmpInputField_id, tmpInputField_id2, tmpInputField_count, tmpInputField_userId,
           tmpDropdown_tutoType);
}

void Popup_CheatOutGame::OnCreated()
{
    CheatPanel::OnCreated();
    // The options must be there before the first is selected. With that selection SelectedText has
    // an answer even if the developer never touches the list.
    tmpDropdown_tutoType->options = LobbyTutoManager::Callable();
    tmpDropdown_tutoType->SelectSilently(0);
}

std::vector<CheatPanel::Control> Popup_CheatOutGame::Controls()
{
    // Handlers that return a task are wrapped in lambdas that drop it, so a click returns while
    // its request is still under way. Those that take a number are passed directly, with a caption
    // for the number in between.
    return {
        {"Get reward", [this] { OnClick_GetReward(); }},
        {"Play tutorial", [this] { OnClick_Tuto(); }},
        {"Read public save", [this] { OnClick_ReadPublic(Typed(*tmpInputField_userId)); }},
        {"Publish score", [this] { OnClick_UpdateScore(); }},
        {"Win map", "Map", &OnClick_ClearMap},
        {"Reset timer", "TimerType", &OnClick_ClearTimer},
        {"Mission +50000", "MissionType", &OnClick_Mission},
        {"Show package", "ShopID", &OnClick_ShowPackage},
        {"Exp +1000", [] { OnClick_Exp(1'000); }},
        {"Exp +100000", [] { OnClick_Exp(100'000); }},
        {"100 more battles", [] { Ask(API::Cheat_OpenContents(100), "콘텐츠 진행도 +100", kFailed); }},
        {"Finish guide mission", [] { Ask(API::Cheat_ClearGuideMission(), ""); }},
        {"New daily shop", [] { Ask(API::ResetDailyShop(false), "", kFailed); }},
        {"Fill piggy bank", [] { OnClick_PiggyFill(); }},
        {"Piggy bank +12 h", [] { OnClick_PiggySkip12H(); }},
        {"Guild exp +10000", [] { BringToGuild(10'000, 0, "기부 포인트 +10000"); }},
        {"Guild runes +10000", [] { BringToGuild(0, 10'000, "룬 포인트(goods3) +10000"); }},
        {"Guild quest +100", [] { OnClick_GuildQuestPoint(); }},
        {"Mail weekly rank gift",
         [] { Ask(API::Cheat_GrantCurrentWeeklyRankRewardMail(), "주간 랭킹 보상 우편 발송", kFailed); }},
        {"Enter invite code", [] { PopUpManager::ShowPopUp(PopUpState::Popup_FriendCode); }},
        {"Choose heroes", &ChooseHeroes},
        {"Read own save", [] { OnClick_ReadSave(); }},
        {"List scores", [] { OnClick_GetUsersByScore(); }},
        {"Touch score's date", [] { LogAnswer("UpdateDate", CloudManager::UpdateDate()); }},
    };
}

void Popup_CheatOutGame::OnClick_GetReward()
{
    const auto type = ReadNumber(Typed(*tmpInputField_type));
    const auto count = ReadNumber(Typed(*tmpInputField_count));
    // Type and count are required, while an id that can't be read becomes 0. Type 3 and count 10
    // with unreadable ids ask for id 0, e 0, e2 1 and c 10; without a count nothing is sent.
    if (type && count)
        Grant({.t = static_cast<RewardType>(*type),
               .id = ReadNumber(Typed(*tmpInputField_id)).value_or(0),
               .e = ReadNumber(Typed(*tmpInputField_id2)).value_or(0),
               .e2 = 1,
               .c = *count});
}

void Popup_CheatOutGame::OnClick_Tuto()
{
    TutoType type{};
    // The list holds texts, so the selected one is read back into a TutoType. The popup closes
    // even if that fails or the lobby's manager isn't there; then no tutorial starts.
    const bool isKnown = ValueText<TutoType>::Read(tmpDropdown_tutoType->SelectedText(), type);
    HideUI();
    if (isKnown && LobbyTutoManager::instance)
        LobbyTutoManager::instance->ShowTuto(type);
}

void Popup_CheatOutGame::OnClick_UpdateScore()
{
    // The field serves two buttons: the public save takes a user id from it, and this one a score.
    // A text that isn't a number sends nothing.
    if (const auto score = ReadNumber(Typed(*tmpInputField_userId)))
        LogAnswer("UpdateScore", CloudManager::UpdateScore(*score));
}

const AtStart popupCheatOutGame{[] { Types::Add<Popup_CheatOutGame>(); }};
