/*
 * Draws a pass as a list of levels with a gauge and buttons, and claims its rewards. Derived
 * classes supply kind, score, grades and the point from which a level counts. They must call
 * MakeRows before UpdateUi, which fills the existing rows and runs again on each change of the
 * server data. Claims for one row or for all go through Claim, which settles the player's choices
 * before the request is made.
 */
#include "lobby/passes/pass_popup.h"

#include "core/events/event_manager.h"
#include "core/shop/popup_select_reward.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "engine/widgets/parts.h"
#include "lobby/frame/ask.h"
#include "lobby/shop/page_shop.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/event_actions.h"

void PassPopup::Describe(TypeBuilder<PassPopup>& type)
{
    FIELDS(type, listElements, list, tPassLv, tPassExp, lvGauge, oBtnGetAll, oBtnBuyDark);
    // This button may be missing from a layout, hence the null check in OnFrame.
    OPTIONAL_FIELDS(type, oBtnBuyBattle);
    OPERATIONS(type, OnClick_GetAllReward);
}

const Quests::Pass& PassPopup::Pass() const
{
    // Dereferenced unchecked, so the data must hold a pass of this kind.
    return *QuestData::info().GetPass(Kind());
}

void PassPopup::OnEnabled()
{
    EventManager::Listen(UEventType::ServerDataChanged, this, &PassPopup::UpdateUi);
}

void PassPopup::MakeRows()
{
    // The lambda keeps its own counter, so the grades fit only if rows are filled in the order of
    // the ids, the first as place 1.
    ShowRows(listElements, QuestHelper::GetPassIds(Kind()),
             [this, place = 0](UiPassElement& row, int passID) mutable { row.SetPass(passID, Grade(++place)); });
}

void PassPopup::UpdateUi()
{
    const int score = Score();
    const auto [level, next] = Quests::GetLvAndMax(Kind(), score);
    // A negative next means the top level: the text says so and the gauge is full, without
    // dividing. Otherwise both count within the level: in a monthly pass with score 70 and next
    // 100, from is 50, which gives 20/50 and 0.4.
    const int from = CountsFrom(next);
    tPassLv->text = std::to_string(level);
    tPassExp->text = next < 0 ? Lan::Get("Str_Max") : Format("{0:N0}/{1:N0}", score - from, next - from);
    lvGauge->amount = next < 0 ? 1 : static_cast<float>(score - from) / static_cast<float>(next - from);

    const Quests::Pass& pass = Pass();
    for (const Ref<UiPassElement>& row : listElements)
        if (row->object->ActiveSelf())
            row->SetPass(pass, score, [this](PassSort track, int passID) {
                // Track and id are captured by value, because the request may be made long after
                // this call has returned.
                Claim(QuestHelper::GetReward(track, passID), [this, track, passID](std::vector<Reward> rewards) {
                    return API::GetPassReward(track, Kind(), passID, std::move(rewards));
                });
            });
    oBtnGetAll->SetActive(pass.IsPassRewardAble(Kind(), score));
    Show(oBtnBuyBattle, !pass.isB);
    Show(oBtnBuyDark, !pass.isD);
}

void PassPopup::ShowClaimable()
{
    // Looks for the first level that can be claimed or isn't reached yet. If levels 1 to 3 are
    // claimed and 4 is waiting, that is 4; if all are done, the list starts at the first row.
    auto row = std::ranges::find_if(
        listElements, [](const Ref<UiPassElement>& level) { return level->IsAbleToGet() || !level->IsReached(); });
    if (row == listElements.end())
        row = listElements.begin();
    // The row's position is only right once the layout has been worked out.
    LayoutNow(*list->object);
    list->SetVertical(0); // revealed from below, the row comes to the upper edge
    list->Reveal(*(*row)->object->Get<RectTransform>());
}

void PassPopup::OnFrame()
{
    constexpr float kEnd = 0.1f; // the last part of the list, where the buttons fade
    const float y = list->Vertical();
    const float faded = y < kEnd ? (kEnd - y) / kEnd : 0;
    for (const Ref<Group>& button : {oBtnBuyBattle, oBtnBuyDark})
        if (button) {
            // At 0.05 faded is 0.5 and alpha 0.75, so the button still takes touches. Below about
            // 0.03 alpha falls under a half and touches no longer hit it.
            button->alpha = 1 - faded * faded;
            button->hits = button->alpha > 0.5f;
        }
}

// ---- Claims

void PassPopup::Claim(std::vector<Reward> rewards, const Action& action)
{
    const auto send = [](Task<ApiCallBack> sent) -> Task<> { co_await Ask::ForRewards(std::move(sent)); };
    // The player may take a while to choose, and the popup can be gone by then; IfAlive guards the
    // captured this.
    const auto claim = IfAlive(
        this, [this, send, action](std::vector<Reward> resolved) { Run(send(action(std::move(resolved))), Alive); });
    Popup_SelectReward::ResolveSelectRewards(std::move(rewards), claim);
}

void PassPopup::OnClick_GetAllReward()
{
    // Rewards of all tracks go into one list, so there is a single round of choices and a single
    // request.
    std::vector<Reward> rewards;
    for (const PassSort track : {PassSort::Normal, PassSort::Battle, PassSort::Dark})
        for (const int passID : Pass().GetRewardAbleIds(Kind(), track, Score()))
            std::ranges::copy(QuestHelper::GetReward(track, passID), std::back_inserter(rewards));
    Claim(std::move(rewards),
          [this](std::vector<Reward> resolved) { return API::GetAllPassReward(Kind(), Score(), std::move(resolved)); });
}

Task<> PassPopup::Buy(ShopID pass, int etc)
{
    const std::optional<ApiCallBack> done = co_await Page_Shop::BuyInApp(pass, etc);
    // An empty result, a refusal or a purchase without rewards shows nothing here.
    if (done && done->success && !done->listRewards.empty())
        ShopHelper::ShowRewardPopup(Reward::Combine(done->listRewards));
}
