// AwakeningPanel: awakens a main weapon of the highest grade, for equal weapons and scrolls. It lies over the weapon's
// popup.
#pragma once

#include "core/widgets/long_grid.h"
#include "engine/text/label.h"
#include "engine/time/event.h"
#include "engine/time/task.h"
#include "engine/widgets/image.h"
#include "lobby/items/ui_item.h"

// A weapon that could be used up, with a button to look at it first.
class AwakeningMaterial final : public Component
{
public:
    static void Describe(TypeBuilder<AwakeningMaterial>& type);

    void SetUi(const ItemData::Item& material, bool isChosen, UiItemElement::Clicked clicked);
    void OnClick_Details();

private:
    Ref<UiItemElement> item;
};

class AwakeningPanel final : public Component
{
public:
    static void Describe(TypeBuilder<AwakeningPanel>& type);

    static bool CanShow(const ItemData::Item& item); // only for weapons that can't be upgraded any further

    void Open(const ItemData::Item& newWeapon);
    void Close();
    bool IsOpen() const { return object->ActiveSelf(); }
    bool IsBusy() const { return isBusy; } // waits for the service: nothing may be changed
    Event<bool> Done;                      // whether it worked

    void OnClick_Confirm();
    void OnClick_Rules();

private:
    void ShowMaterials();
    void Toggle(int64_t id);
    Task<> Awaken();

    ItemData::Item weapon;
    std::vector<ItemData::Item> materials; // all that could be used up
    std::vector<int64_t> chosen;           // ids, in the order of choice
    bool isBusy = false;

    Ref<LongGrid> items;
    Ref<Image> icon, grade, btAwaken;
    Ref<Label> tStars, tAttack, tMaterials, tScrolls;
    Ref<Object> oChoice, oMax, oEmpty;
};
