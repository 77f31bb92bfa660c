/*
 * Sells draws of new parts and shows what came. A paid draw goes through ShopHelper::Pay and a
 * free one through a rewarded ad; both then meet in API_DrawKelmir, which asks the server. Its
 * rewards go first to a box popup, lit in the colour of the best grade, and from that popup's
 * callback to the reward popup. Prices follow the save, so Refresh has to run again after a draw.
 * The remaining buttons open popups about what can come and change nothing.
 */
#include "lobby/kelmir/kelmir_draw.h"

#include "core/analytics/analytics_manager.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/shop/popup_ef_box_open.h"
#include "core/shop/shop_helper.h"
#include "engine/templates/type_builder.h"
#include "lobby/shop/page_shop.h"
#include "lobby/shop/popup_item_list.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/growth_actions.h"

const AtStart kelmirDraw{[] { Types::Add<UiKelmirSub_Gatch>(); }};

namespace {

constexpr int kMany = 5;
constexpr int kAdsADay = 1;

// Depends on seq in the save, so a price is worked out when needed and not kept: a draw may change
// the next one.
int64_t Cost(int count)
{
    return KelmirHelper::GetDrawCost(KelmirData::info().seq, count);
}

// The colour of the best drawn grade.
Color LightOf(const std::vector<Reward>& parts)
{
    constexpr Color kLights[] = {{0.85f, 0.83f, 0.95f, 1},
                                 {0.44f, 0.85f, 0.42f, 1},
                                 {0.3f, 0.67f, 1, 1},
                                 {0.73f, 0.45f, 1, 1},
                                 {1, 0.6f, 0.28f, 1}};
    int best = 0;
    // Grades 1, 3 and 2 give 3, the fourth colour. An empty list keeps 0, the first colour, and a
    // grade above 4 takes the last.
    for (const Reward& part : parts)
        best = std::max(best, part.e);
    return kLights[std::min(static_cast<size_t>(best), std::size(kLights) - 1)];
}

} // namespace

void UiKelmirSub_Gatch::Describe(TypeBuilder<UiKelmirSub_Gatch>& type)
{
    FIELDS(type, cost, cost5, oCost_5, ad);
    OPERATIONS(type, OnClick_Purchase, OnClick_List, OnClick_Info, OnClick_Per);
}

void UiKelmirSub_Gatch::OnCreated()
{
    ad->SetCallBack([this] { Run(DrawForAd(), Alive); });
}

void UiKelmirSub_Gatch::Refresh()
{
    // Below kFreeParts a draw may still cost nothing, so the button for five stays hidden until
    // then, and also while IsCost refuses the price.
    const bool paysAll = KelmirData::info().seq >= KelmirHelper::kFreeParts;
    cost->SetPrice(RewardType::Dia, Cost(1));
    cost5->SetPrice(RewardType::Dia, Cost(kMany));
    oCost_5->SetActive(paysAll && CostData::info().IsCost(RewardType::Dia, Cost(kMany)));
    ad->UpdateAD(TimerType::KelmirGatch, ServerClock::Now(), kAdsADay);
}

// ---- The draw

void UiKelmirSub_Gatch::OnClick_Purchase(int count)
{
    ShopHelper::Pay(RewardType::Dia, Cost(count),
                    IfAlive(this, [this, count] { Run(API_DrawKelmir(count, false), Alive); }));
}

Task<> UiKelmirSub_Gatch::DrawForAd()
{
    // An ad that earned nothing ends here, without a request to the server.
    const bool isEarned = co_await Page_Shop::ShowRewarded(AdType::ItemBox);
    if (isEarned)
        co_await API_DrawKelmir(1, true);
}

Task<> UiKelmirSub_Gatch::API_DrawKelmir(int count, bool isAd)
{
    const int64_t price = isAd ? 0 : Cost(count); // the answer's save may bring another price
    const ApiCallBack drawn = co_await Waiting(API::DrawKelmir(count, isAd));
    if (API::TellFailure(drawn))
        co_return;
    AnalyticsManager::SendAirbridgeEvent(
        "GachaDraw", {{"drawCount", count}, {"cost", price}, {"isAd", isAd}, {"accountLv", QuestData::info().p}});
    // Before the popup opens, so that the prices behind it already follow the new save.
    Refresh();
    // The rewards are copied into the callback, since this task and its answer are gone when the
    // box has opened.
    PopUpManager::ShowPopUp<Popup_Ef_BoxOpen>()->ShowGift(
        LightOf(drawn.listRewards), [parts = drawn.listRewards] { ShopHelper::ShowRewardPopup(parts); });
}

// ---- What can come

void UiKelmirSub_Gatch::OnClick_List()
{
    PopUpManager::ShowPopUp<Popup_ItemList>()->ShowKelmirList();
}

void UiKelmirSub_Gatch::OnClick_Info()
{
    // Read by fixed position: two sorts, five grades and four ranks must exist, in the order of
    // the texts.
    const auto& sorts = KelmirHelper::dictKelmirSortPer;
    const auto& grades = KelmirHelper::dictKelmirGradePer;
    const auto ranks = KelmirHelper::GetSubStatRandValue();
    Popup_Info::Tell("Str_Kelmir_Info_Text",
                     {Lan::Get("Str_Kelmir_Explain_0101"), Lan::Get("Str_Kelmir_Explain_0102"),
                      Format(Lan::Get("Str_Kelmir_Explain_0103"), sorts[0].second, sorts[1].second),
                      Format(Lan::Get("Str_Kelmir_Explain_0104"), grades[0].second, grades[1].second, grades[2].second,
                             grades[3].second, grades[4].second),
                      Format(Lan::Get("Str_Kelmir_Explain_0105"), ranks[0], ranks[1], ranks[2], ranks[3])});
}

void UiKelmirSub_Gatch::OnClick_Per()
{
    std::vector<std::string> lines;
    // Goes through the whole table, so a grade added there gets its line here without a change.
    for (const auto& [grade, chance] : KelmirHelper::dictKelmirGradePer)
        lines.push_back(Format(Lan::Get("Str_Kelmir_Percent"), KelmirHelper::GetGradeName(grade), chance));
    Popup_Info::Tell("Str_Kelmir_Percent_Text", lines);
}
