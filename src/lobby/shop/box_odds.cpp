/*
 * Turns the weights of a box at one level into percentages and lists them, by item grade in one
 * popup and by single unit and hero in the other. SetUi stores the box and the level and then
 * calls ShowOdds, where each popup fills its own rows. Both divide by Sum, so the weights need not
 * add up to 1 or 100.
 */
#include "lobby/shop/box_odds.h"

#include "core/assets/atlas_loader.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/shop/shop_helper.h"
#include "core/shop/shop_popups.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "engine/text/legible.h"
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

#include <numeric>

const AtStart boxOdds{[] { Types::Add<Popup_BoxHeroUnitPer, Popup_BoxItemPer>(); }};

namespace {

struct Chance
{
    UnitType type{};
    RewardType kind{};
    float percent = 0;
};

float Sum(const std::vector<float>& weights)
{
    // The floor keeps the divisor above zero: a level whose weights are all 0, or that has none,
    // shows 0 % instead of dividing by zero.
    return std::max(std::accumulate(weights.begin(), weights.end(), 0.0f), 0.0001f);
}

} // namespace

void BoxOddsPopup::Describe(TypeBuilder<BoxOddsPopup>& type)
{
    FIELDS(type, tLv);
    OPERATIONS(type, OnClick_Next, OnClick_Prev);
}

void BoxOddsPopup::SetUi(ShopID newShopID, int newLv)
{
    shopID = newShopID;
    lv = newLv;
    // At least 1, because the next and previous buttons take the level modulo this number.
    maxLv = std::max(1, ChartManager::GetDataInt(Chart::Chart_BoxPer, shopID, "MaxLv"));
    tLv->text = std::to_string(lv + 1);
    ShowOdds();
}

void Popup_BoxItemPer::Describe(TypeBuilder<Popup_BoxItemPer>& type)
{
    type.Base<BoxOddsPopup>();
    FIELDS(type, listElements);
}

void Popup_BoxItemPer::ShowOdds()
{
    const std::vector<float> weights = ShopHelper::GetBoxWeights(shopID, lv);
    // The grade is the lambda's own state and moves on by one with each row, so the weights must
    // come in the order of the grades, starting at Normal. A grade without weight is hidden but
    // still counted, or the grades after it would get the wrong name. Weights 30 and 10 give
    // 75.0000 and 25.0000.
    ShowRows(listElements, weights, [&, grade = ItemGrade::Normal](Label& row, float weight) mutable {
        row.color = OnDark(ItemHelper::GetGradeColor(grade));
        row.text = Format(Lan::Get("Str_ItemPercentage"), ItemHelper::GetItemGradeName(grade),
                          Format("{0:F4}", weight * 100 / Sum(weights)));
        row.object->SetActive(weight > 0);
        grade = static_cast<ItemGrade>(static_cast<int>(grade) + 1);
    });
}

void Popup_BoxHeroUnitPer::Describe(TypeBuilder<Popup_BoxHeroUnitPer>& type)
{
    type.Base<BoxOddsPopup>();
    FIELDS(type, listSimples);
}

void Popup_BoxHeroUnitPer::ShowOdds()
{
    std::vector<float> weights = ShopHelper::GetBoxWeights(shopID, lv);
    // Makes every index up to Mystic valid and back() the hero weight, however many weights the
    // chart gave; missing ones become 0.
    weights.resize(static_cast<size_t>(UnitGrade::Mystic) + 2); // the last one is for heroes
    const float sum = Sum(weights);

    const std::vector<UnitType> units = UnitHelper::GetAllUnitsBySort(UnitSort::Unit, false);
    std::map<UnitGrade, float> ofGrade;
    for (const UnitType unit : units)
        ++ofGrade[UnitHelper::GetUnitGrade(unit)];
    std::vector<Chance> chances;
    for (const UnitType unit : units) {
        const UnitGrade grade = UnitHelper::GetUnitGrade(unit);
        // The weight of a grade is shared equally by its units: weight 30 of a sum of 100, with 6
        // units in the grade, gives 5 % each.
        chances.push_back({unit, RewardType::Unit, weights[static_cast<size_t>(grade)] / ofGrade[grade] * 100 / sum});
    }
    for (const HeroGrade grade : {HeroGrade::Normal, HeroGrade::Rare, HeroGrade::Legend}) {
        const std::vector<UnitType> heroes = HeroHelper::GetGradeHeroes(grade);
        // The hero weight is split by the share of the grade, then equally among its heroes: share
        // 0.6, weight 10 of 100 and 3 heroes give 2 % each. A grade without heroes never reaches
        // the division.
        for (const UnitType hero : heroes)
            chances.push_back({hero, RewardType::Hero,
                               HeroHelper::GetHeroGachaPercentage(grade) * weights.back() * 100 /
                                   static_cast<float>(heroes.size()) / sum});
    }
    ShowRows(listSimples, chances, [](UiSimple& cell, const Chance& chance) {
        cell.SetText(Format("{0:F4}%", chance.percent));
        cell.SetSprite(AtlasLoader::GetSprite(UnitHelper::GetRewardIcon(chance.type)));
        // The chance is captured by copy, because the list it comes from is gone when the cell is
        // tapped.
        cell.AddCallBack([chance] {
            if (auto* info = dynamic_cast<RewardPopup*>(PopUpManager::ShowPopUp(PopUpState::Popup_RewardInfo)))
                info->SetReward(Reward::GetReward(chance.kind, 1, static_cast<int>(chance.type), 0, 0, 0));
        });
    });
}
