/*
 * Fills a grid with kinds of equipment, grouped by slot, whether the player has gathered them or
 * not. OnShown rebuilds the table of kinds and one grid part per slot; the grid then asks for
 * cells by part and index, and SetUi draws them from the collection in the save. Pressing a cell
 * opens a preview of that kind.
 */
#include "lobby/items/popup_collection_item.h"

#include "core/assets/atlas_loader.h"
#include "core/popups/popup_manager.h"
#include "core/shop/item_previews.h"
#include "core/widgets/ui_parts.h"
#include "engine/templates/type_builder.h"
#include "rules/items/item_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/text/lan.h"

const AtStart popupCollectionItem{[] { Types::Add<Popup_CollectionItem>(); }};

namespace {

void SetUi(UiSimple& cell, ItemType type)
{
    cell.SetSprite(AtlasLoader::GetSprite(ItemHelper::GetIcon(type)));
    cell.SetSprite2(AtlasLoader::GetSprite(ItemHelper::GetGradeIcon(ItemHelper::GetMinimumItemGrade(type))));
    const ItemData::Collection* gathered = ItemData::info().GetCollection(type);
    cell.ShowEtc(!gathered);
    float share = 0;
    if (gathered) {
        const int level = ItemHelper::GetCollectionLv(gathered->e), needed = ItemHelper::GetCollectionNeed(level);
        const bool isMax = level >= ItemHelper::GetCollectionMax();
        cell.SetText(MainUiHelper::GetLvString(level, 70));
        cell.SetText2(isMax ? Lan::Get("Str_Max") : Format("{0}/{1}", gathered->e, needed));
        // With 3 gathered of 4 needed the bar stands at 0.75; at the highest level it is full,
        // whatever the two numbers say.
        share = isMax ? 1 : static_cast<float>(gathered->e) / static_cast<float>(needed);
    } else {
        cell.SetText(Lan::Get("Str_None"));
        cell.SetText2("");
    }
    cell.image3->amount = share;
    // The preview gets a made-up item with id 0, not an owned one, in the same minimum grade that
    // the cell shows.
    cell.AddCallBack([type] {
        PopUpManager::ShowPopUp<Popup_ItemInfoPreview>()->SetUi(
            {.id = 0, .t = type, .g = ItemHelper::GetMinimumItemGrade(type), .l = 1, .awakening = 0, .e = {}});
    });
}

} // namespace

void Popup_CollectionItem::Describe(TypeBuilder<Popup_CollectionItem>& type)
{
    FIELDS(type, items);
}

void Popup_CollectionItem::OnShown()
{
    kinds.clear();
    std::vector<LongGrid::Part> parts;
    for (const ItemSort sort : ItemHelper::GetAllItemSorts()) {
        // Both lists grow in the same step, so the grid's part number is also the index into
        // kinds.
        kinds.push_back(ItemHelper::GetAllItems([sort](ItemType t) { return ItemHelper::GetItemSort(t) == sort; }));
        parts.push_back({ItemHelper::GetSortString(sort), kinds.back().size()});
    }
    items->Show(std::move(parts),
                [this](Object& cell, size_t part, size_t index) { SetUi(*cell.Get<UiSimple>(), kinds[part][index]); });
}
