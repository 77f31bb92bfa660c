// ShopAreaManager: the tray at the bottom of the screen with one ShopUnitCard for each kind of unit that the player
// holds, the newest kind first. It also merges by itself when the player wants that, and takes back units that are
// dropped on it.
//
// A card keeps its kind while it moves from place to place, so a finger that is on its way hits what it aimed at or
// nothing.
#pragma once

#include "engine/time/tween.h"
#include "engine/widgets/group.h"
#include "engine/widgets/scroll_view.h"
#include "hud/tray/shop_unit_card.h"

// A place for one card.
class DisplayArea final : public Component
{
};

class ShopAreaManager final : public Component
{
public:
    static inline SceneInstance<ShopAreaManager> instance;

    static void Describe(TypeBuilder<ShopAreaManager>& type);

    static const char* GetUi(); // the template of the mode's cards
    DisplayArea* GetDisplay(int idx) const { return listDisplayAreas.at(idx); }
    static int GetMax() { return instance ? static_cast<int>(instance->listDisplayAreas.size()) : 0; }
    static bool IsScrollable() { return instance && instance->oSlider->ActiveSelf(); }
    void UpdateCards();

    void OnCreated() override;
    void OnFrame() override;

    std::vector<Ref<ShopUnitCard>> listShopUnitCards; // as shown, then the hidden ones

private:
    void UnitCountChanged(UnitType type, Team team, bool isNew);
    void MyUnitCardDataChanged() { isRefreshQueued = true; }
    void ShowArrows(Vec2 position); // of the list
    void OnUnitDrag(bool begins);
    ShopUnitCard& PutCard(UnitType type, size_t place);
    void MergeByItself();

    std::vector<Ref<DisplayArea>> listDisplayAreas;
    size_t fixedAreas = 0;            // those of the template; more come and go
    std::vector<UnitType> l_sequence; // the newest first
    float second = 0;                 // since the last merge by itself was tried
    bool isRefreshQueued = false;
    Ref<Group> cg;
    Ref<ScrollView> list;
    Ref<Object> oSlider;         // shown when there is more than fits, …
    Ref<Object> oBefore, oAfter; // … with an arrow to each side where some are hidden
    Ref<Object> oCancel;         // while units are dragged, which may be dropped on it
    Tween appearing;
};
