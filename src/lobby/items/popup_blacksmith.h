// Popup_Blacksmith: three equal pieces of equipment become a better one. It covers the upper half of the inventory; the
// player picks from the list below it, and leaves by whatever other button of the lobby he presses.
#pragma once

#include "core/popups/ui_popup.h"
#include "engine/call.h"
#include "engine/time/task.h"
#include "lobby/items/ui_item.h"

class Page_Inventory;

// One of the three places.
class UiBlackSmithElement final : public Component
{
public:
    int64_t id = -1;

    static void Describe(TypeBuilder<UiBlackSmithElement>& type);

    bool IsOn() const { return id >= 0; }
    void Set(const ItemData::Item* item); // null: the place is empty
    void AddCallBack(std::function<void()> action) { onClick = std::move(action); }
    void OnClick() { Call(onClick); }

private:
    std::function<void()> onClick;
    Ref<Image> img, imgGrade;
    Ref<Label> txtLv;
    Ref<Object> oLv;
};

class Popup_Blacksmith final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_Blacksmith>& type);

    void Begin(Page_Inventory& inventory);
    void OnCreated() override;
    void OnHidden() override;
    void OnEnabled() override;

    void OnClick_Merge();
    void OnClick_MergeAll();
    void OnClick_Info();

private:
    void ButtonClicked(Component* button);
    void Pick(const ItemData::Item& item);
    void Clear(UiBlackSmithElement& place);
    void ShowChoice();
    Task<> Merge(std::vector<int64_t> ids);
    Task<> MergeAll(ItemGrade highest);
    std::vector<int64_t> Ids() const;

    Ref<Page_Inventory> page;
    Ref<UiBlackSmithElement> main, sub1, sub2;
    Ref<Object> oLock;
    bool isMerging = false;
};
