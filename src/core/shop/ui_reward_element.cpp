#include "core/shop/ui_reward_element.h"

#include "core/assets/atlas_loader.h"
#include "engine/widgets/parts.h"
#include "rules/charts/chart_manager.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/units/unit_helper.h"

namespace {

SpriteName GetIcon(const Reward& reward)
{
    switch (reward.t) {
    case RewardType::Item:
        return ItemHelper::GetIcon(static_cast<ItemType>(reward.id));
    case RewardType::ItemScroll:
        return ItemHelper::GetScrollIcon(static_cast<ItemSort>(reward.id));
    case RewardType::Unit:
    case RewardType::Hero:
        return UnitHelper::GetRewardIcon(static_cast<UnitType>(reward.id));
    case RewardType::Kelmir:
        return KelmirHelper::GetIcon(static_cast<KelmirType>(reward.id));
    default: {
        const ChartRow* row = ChartManager::GetChart(Chart::Chart_Reward).Find(static_cast<int>(reward.t));
        return {AtlasType::Reward, std::string(row ? row->Text("Resource") : "Reward_MiniIcon")};
    }
    }
}

std::string GetCount(const Reward& reward)
{
    if (reward.t == RewardType::Kelmir)
        return MainUiHelper::GetLvString(reward.e2 + 1, 70);
    if (reward.t == RewardType::Item)
        return Format("x{0}", reward.c);
    return MainUiHelper::FormatNumberWithCommas(reward.c);
}

} // namespace

void UiRewardElement::Describe(TypeBuilder<UiRewardElement>& type)
{
    FIELDS(type, icon);
    OPTIONAL_FIELDS(type, grade, tCount);
}

void UiRewardElement::SetReward(const Reward& reward)
{
    SetSprite(icon, AtlasLoader::GetSprite(GetIcon(reward)));
    SetText(tCount, GetCount(reward));
    Show(grade, reward.t == RewardType::Item);
    if (reward.t == RewardType::Item)
        SetSprite(grade, AtlasLoader::GetSprite(ItemHelper::GetGradeIcon(static_cast<ItemGrade>(reward.e))));
}
