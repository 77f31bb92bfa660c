// Page_Inventory: the preset's hero with his six pieces of equipment, and below them all that the player owns.
//
// The blacksmith opens over the upper half and takes the taps on items until it closes.
#pragma once

#include "core/widgets/long_grid.h"
#include "hud/unit_preview.h"
#include "lobby/frame/lobby_page.h"
#include "lobby/items/ui_item.h"
#include "rules/text/date_time.h"

#include <set>

class Page_Inventory final : public LobbyPage
{
public:
    using Condition = std::function<bool(const ItemData::Item&)>;

    static void Describe(TypeBuilder<Page_Inventory>& type);
    static void CheckTicker(DateTime now);

    void GoSort(int itemSort, float scrollPosition) override; // to the items of that slot
    void UpdateUi() override;
    void HidePage() override;
    void OnCreated() override;

    // ---- For a popup that takes the taps on items
    void TakeTaps(UiItemElement::Clicked action) { taps = std::move(action); } // empty: a tap opens the item
    void Narrow(Condition newCondition); // lists only items that fulfil it; empty: all
    void Mark(std::set<int64_t> ids);

    void OnClick_Filter();
    void OnClick_SellAll();
    void OnClick_Skin();
    void OnClick_Merge();
    void OnClick_Preset(int idx);

private:
    void ShowPreset();
    void ShowItems();
    void PointAt(ItemSort free); // scrolls to what fits into the free slot
    void Open(const ItemData::Item& item);

    std::vector<const ItemData::Item*> sections[6]; // by slot; into the current save
    Condition condition;
    std::set<int64_t> marked;
    UiItemElement::Clicked taps;

    Ref<LongGrid> items;
    Ref<UnitPreview> previewHero;
    std::vector<int64_t> shownHero; // with his skin and gear
    Ref<Image> skin;
    Ref<Label> tFilter;
    Ref<Object> btSellAll, oEmpty;
    std::vector<Ref<UiItemEquippedElement>> slots, moreSlots;
    std::vector<Ref<OnOff>> presets;
};
