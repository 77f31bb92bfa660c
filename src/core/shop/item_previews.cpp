/*
 * Fills two small popups: a bubble of reward cells that stands over or under a given object, and a
 * card that describes an item at level 1. For the bubble, SetReward should come before PointAt,
 * which places it by the size it has with those cells. The card takes its line on the main effect
 * from DescribeMainOption, which other callers can use for any level.
 */
#include "core/shop/item_previews.h"

#include "core/assets/atlas_loader.h"
#include "core/widgets/fit_panel.h"
#include "engine/widgets/parts.h"
#include "rules/items/item_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_helper.h"
#include "rules/text/lan.h"

const AtStart itemPreviews{[] { Types::Add<Popup_ItemInfoPreview, Popup_ItemPreview>(); }};

std::string DescribeMainOption(const ItemData::Item& item, int level)
{
    // Only a main weapon's text depends on the awakening count; the main option of other sorts
    // goes by type, grade and level.
    if (ItemHelper::GetItemSort(item.t) == ItemSort::MainWeapon)
        return Format(Lan::Get("Str_Atk_Value"), ItemHelper::GetMainWeaponAtk(item.t, item.g, level, item.awakening));
    const auto [stat, value] = ItemHelper::GetMainOption(item.t, item.g, level);
    return MainUiHelper::ConvertDigitToColor(StatHelper::GetStatExplain(stat, {&value, 1}, {}));
}

// ---- Popup_ItemPreview

void Popup_ItemPreview::Describe(TypeBuilder<Popup_ItemPreview>& type)
{
    FIELDS(type, bubble);
}

void Popup_ItemPreview::OnCreated()
{
    for (UiRewardElement* cell : object->AllBelow<UiRewardElement>())
        listElements.emplace_back(cell);
}

void Popup_ItemPreview::SetReward(const std::vector<Reward>& listRewards)
{
    // With 4 cells, 2 rewards hide the last two cells, and of 6 rewards the last two are dropped.
    for (size_t i = 0; i < listElements.size(); ++i) {
        const bool isShown = i < listRewards.size();
        Show(listElements[i], isShown);
        if (isShown)
            listElements[i]->SetReward(listRewards[i]);
    }
}

void Popup_ItemPreview::PointAt(const Object& thing)
{
    constexpr float kGap = 16;
    const auto* rect = thing.Get<RectTransform>();
    const auto& screen = *object->Get<RectTransform>();
    if (!rect)
        return;
    // SetReward may just have shown or hidden cells, so the bubble's size is only right after a
    // layout.
    LayoutNow(*object);
    const Rect area = screen.Local(), target = rect->WorldBounds();
    const float middle = (target.min.x + target.max.x) / 2;
    const Vec2 above = screen.LocalPoint({middle, target.max.y}).value_or(Vec2()) + Vec2{0, kGap};
    // The bubble's position is taken as the middle of its lower edge, so standing below costs its
    // whole height on top of the gap.
    const Vec2 below = screen.LocalPoint({middle, target.min.y}).value_or(Vec2()) - Vec2{0, kGap + bubble->Size().y};
    // How far the bubble's middle may go from the screen's: with a right edge at 540 and a width
    // of 300 it is 540 - 150 - 16 = 374. The 0 is for a bubble wider than the screen, as
    // std::clamp needs a lower bound that isn't above the upper one.
    const float room = std::max(area.max.x - bubble->Size().x / 2 - kGap, 0.0f);
    bubble->object->SetPosition(
        {std::clamp(above.x, -room, room), above.y + bubble->Size().y < area.max.y ? above.y : below.y});
}

void Popup_ItemPreview::ShowExample()
{
    SetReward({Reward::GetReward("2/300"), Reward::GetReward("42/1/2"), Reward::GetReward("111/5")});
}

// ---- Popup_ItemInfoPreview

void Popup_ItemInfoPreview::Describe(TypeBuilder<Popup_ItemInfoPreview>& type)
{
    FIELDS(type, panel, rows, text, icon, grade, tName, tLv, tGrade, tSort, tMainOption, tSubOption, oLife, l_life);
}

void Popup_ItemInfoPreview::SetUi(const ItemData::Item& item)
{
    icon->sprite = AtlasLoader::GetSprite(ItemHelper::GetIcon(item.t));
    grade->sprite = AtlasLoader::GetSprite(ItemHelper::GetGradeIcon(item.g));
    tName->text = ItemHelper::GetName(item.t, item.g);
    tLv->text = Format(Lan::Get("Str_Lv"), 1);
    tGrade->text = ItemHelper::GetItemGradeName(item.g);
    tSort->text = ItemHelper::GetSortString(ItemHelper::GetItemSort(item.t));
    tMainOption->text = DescribeMainOption(item, 1);
    tSubOption->text = ItemHelper::GetExplain(item.t, item.g, item.awakening);

    const int life = ItemHelper::GetLife(item.t);
    Show(oLife, life > 0);
    // A life of 2 shows the first two hearts and hides the others.
    for (int i = 0; const Ref<Object>& heart : l_life)
        Show(heart, i++ < life);
    Show(text, !tSubOption->text.empty());
    // Comes last, when the texts are set and the empty parts hidden, since the panel is fitted to
    // its rows.
    FitPanel(*panel, *rows);
}

void Popup_ItemInfoPreview::ShowExample()
{
    ItemData::Item item;
    item.t = ItemType::Bow;
    item.g = ItemGrade::Legendary;
    SetUi(item);
}
