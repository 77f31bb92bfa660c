// Small looks at what something holds or is.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/shop/ui_reward_element.h"
#include "rules/save/item_data.h"

// What every piece of its sort does, by its grade and level: a main weapon's attack, or the bonus of another.
std::string DescribeMainOption(const ItemData::Item& item, int level);

// A bubble with a few rewards. It has as many cells as its layout: nobody gives it more.
class Popup_ItemPreview : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_ItemPreview>& type);

    void SetReward(const std::vector<Reward>& listRewards);
    void PointAt(const Object& thing); // stands over it, inside the screen
    void OnCreated() override;
    void ShowExample() override;

private:
    Ref<RectTransform> bubble;
    std::vector<Ref<UiRewardElement>> listElements;
};

// An equipment type as it is at level 1.
class Popup_ItemInfoPreview : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_ItemInfoPreview>& type);

    void SetUi(const ItemData::Item& item); // of it, the type, the grade and the awakening count
    void ShowExample() override;

private:
    Ref<RectTransform> panel, rows;
    Ref<Object> text;
    Ref<Image> icon, grade;
    Ref<Label> tName, tLv, tGrade, tSort, tMainOption, tSubOption;
    Ref<Object> oLife;
    std::vector<Ref<Object>> l_life;
};
