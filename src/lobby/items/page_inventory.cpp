/*
 * Shows the equipment preset with its hero and, below, the owned items in one section per slot.
 * UpdateUi draws both halves from the save; ShowItems rebuilds the sections, which point into the
 * save's items, and the grid reads them by index. A popup such as the blacksmith can take over the
 * taps, narrow the list and mark items. Selling in bulk runs as a coroutine outside the class and
 * remembers its last grade.
 */
#include "lobby/items/page_inventory.h"

#include "core/assets/atlas_loader.h"
#include "core/badges/ui_ticker.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/shop/popup_acquired_item.h"
#include "core/shop/shop_helper.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/lobby.h"
#include "lobby/frame/page_manager.h"
#include "lobby/frame/unlocks.h"
#include "lobby/items/ask_item_grade.h"
#include "lobby/items/popup_blacksmith.h"
#include "lobby/items/popup_item_info.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/text/lan.h"
#include "session/api/growth_actions.h"

#include <algorithm>
#include <tuple>

const AtStart pageInventory{[] {
    Types::Add<Page_Inventory>();
    Lobby::CheckTickers.Add(Page_Inventory::CheckTicker);
}};

namespace {

// Three presets are open from the start, the fourth from level 50 and the fifth from level 100.
constexpr int kPresetLevels[] = {0, 0, 0, 50, 100}; // account levels that open the presets
constexpr int kSellAllFrom = 16;                    // items ever owned

ItemGrade lastSold = ItemGrade::Uncommon; // and all lower grades

// New items first, then in the order that the player chose.
void Order(std::vector<const ItemData::Item*>& list, ItemFilter filter)
{
    // Without a filter the items stay in the order of the save, and new ones aren't moved to the
    // front.
    if (filter == ItemFilter::None)
        return;
    const BrandNew& marks = LocalSaving::GetBrandNew();
    // A set, because the sort asks for each item's mark many times.
    const std::set<int64_t> fresh(marks.l_newItem.begin(), marks.l_newItem.end());
    const auto rank = [&](const ItemData::Item* item) {
        // The grade is negated so that higher ones come first: grades 3 and 4 become -3 and -4,
        // and -4 sorts lower.
        const int type = static_cast<int>(item->t), grade = -static_cast<int>(item->g);
        const bool byGrade = filter == ItemFilter::Grade;
        // Compared from left to right: false sorts before true, so new items lead; then grade and
        // type in the chosen order; at last the negated id, which puts the higher id first.
        return std::tuple(!fresh.contains(item->id), byGrade ? grade : type, byGrade ? type : grade, -item->id);
    };
    std::ranges::sort(list, {}, rank);
}

Task<> SellAll(ItemGrade highest)
{
    std::vector<int64_t> ids;
    // Awakened, locked and worn items are spared, whichever preset wears them, and so are items
    // that fit no slot.
    for (const ItemData::Item& item : ItemData::info().l_items2)
        if (item.awakening == 0 && item.g <= highest && ItemHelper::GetItemSort(item.t) != ItemSort::None &&
            !ItemData::info().IsLocked(item.id) && !LocalSaving::GetEquipped().IsItemEquippedAnyPreset(item.id))
            ids.push_back(item.id);
    if (ids.empty()) {
        // The picker stays open here, so the player can try a higher grade.
        Toast("Warning_No_Item");
        co_return;
    }
    const ApiCallBack sold = co_await Waiting(API::SellItem(std::move(ids)));
    // After a failure the picker also stays, and the proposed grade remains the old one.
    if (API::TellFailure(sold))
        co_return;
    // Proposed the next time, but only once a sale has worked.
    lastSold = highest;
    PopUpManager::HidePopup(PopUpState::Popup_StorageChuck);
    if (!sold.listRewards.empty())
        ShopHelper::ShowRewardPopup(sold.listRewards);
}

} // namespace

void Page_Inventory::Describe(TypeBuilder<Page_Inventory>& type)
{
    FIELDS(type, items, previewHero, skin, tFilter, btSellAll, oEmpty, slots, moreSlots, presets);
    OPERATIONS(type, OnClick_Filter, OnClick_SellAll, OnClick_Skin, OnClick_Merge, OnClick_Preset);
}

void Page_Inventory::CheckTicker(DateTime)
{
    UiTicker::SetTicker(TickerType::NewItem,
                        Unlocks::IsOpen(PageType::Inventory) && !LocalSaving::GetBrandNew().l_newItem.empty());
}

void Page_Inventory::OnCreated()
{
    // From here on `slots` holds the places of both lists, and ShowPreset has to walk only this
    // one.
    slots.insert(slots.end(), moreSlots.begin(), moreSlots.end());
}

void Page_Inventory::GoSort(int itemSort, float)
{
    sort = itemSort;
    // Slots count from 1 and sections from 0, so slot 3 scrolls to section 2; 0 leaves the list
    // where it is.
    if (itemSort > 0)
        items->ScrollTo(static_cast<size_t>(itemSort - 1));
}

void Page_Inventory::HidePage()
{
    LobbyPage::HidePage();
    // Hiding the blacksmith makes it give back the taps and lift its condition, so the page is
    // plain again when it next opens.
    PopUpManager::HidePopup(PopUpState::Popup_Blacksmith);
    // Leaving the page counts as having seen all new items.
    if (!LocalSaving::GetBrandNew().l_newItem.empty())
        LocalSaving::GetBrandNew().RemoveAllItem();
}

// ---- What is shown

void Page_Inventory::UpdateUi()
{
    ShowPreset();
    ShowItems();
}

void Page_Inventory::ShowPreset()
{
    const UserEquipped::Preset& preset = LocalSaving::GetEquipped().GetPreset();
    const int skinId = preset.GetSkinID(preset.heroType);
    // Item ids, hero and skin together describe the look. SetUnit gets only the last two, yet a
    // change of gear must call it as well.
    std::vector<int64_t> look(preset.items.begin(), preset.items.end());
    look.insert(look.end(), {static_cast<int64_t>(preset.heroType), skinId});
    if (look != shownHero) // else the hero's animation would restart with each change of the save
        previewHero->SetUnit(preset.heroType, skinId);
    shownHero = std::move(look);
    skin->sprite = skinId != 0 ? AtlasLoader::GetSprite(HeroHelper::GetSkinIcon(skinId))
                               : AtlasLoader::GetSprite(AtlasType::Reward, "Reward_Skin");

    const int level = HeroData::info().GetAccountLv();
    for (size_t i = 0; i < presets.size(); ++i) {
        presets[i]->Set(static_cast<int>(i) == preset.id);
        // An index beyond the table takes its last entry, so a sixth preset would open at level
        // 100 too.
        presets[i]->object->SetActive(level >= kPresetLevels[std::min(i, std::size(kPresetLevels) - 1)]);
    }
    for (const Ref<UiItemEquippedElement>& place : slots) {
        const ItemSort own = place->Sort();
        // ItemSort counts from 1 while the preset's items count from 0; the place must therefore
        // have a real slot.
        const int64_t itemId = preset.items[static_cast<size_t>(own) - 1];
        // A negative id marks a free slot. An id that the save no longer knows gives null as well,
        // and the place is shown empty.
        const ItemData::Item* item = itemId < 0 ? nullptr : ItemData::info().GetItem(itemId);
        place->SetData(item);
        place->SetScrolls(ItemData::info().GetItemScrollCount(own));
        // Keeps the id instead of the pointer, which a change of the save could leave dangling. If
        // the item has gone by the time of the tap, the slot acts as a free one.
        place->SetCallBack([this, own, itemId, isFilled = item != nullptr] {
            if (const ItemData::Item* worn = isFilled ? ItemData::info().GetItem(itemId) : nullptr)
                Open(*worn);
            else
                PointAt(own);
        });
    }
    btSellAll->SetActive(ItemData::info().seq >= kSellAllFrom);
}

void Page_Inventory::PointAt(ItemSort free)
{
    const size_t section = static_cast<size_t>(free) - 1;
    items->ScrollTo(section);
    // The message depends on what the section lists now, so a condition set by Narrow counts too.
    Toast(sections[section].empty() ? "Str_SlotNone" : "Str_SlotChoose", ItemHelper::GetSortString(free));
}

void Page_Inventory::ShowItems()
{
    // The order must match the values of ItemFilter, which serve as the index.
    constexpr const char* kFilters[] = {"Str_Filter_None", "Str_Filter_Type", "Str_Filter_Grade"};
    const ItemFilter filter = LocalSaving::GetEtc().itemFilter;
    tFilter->text = Lan::Get(kFilters[static_cast<size_t>(filter)]);
    // The old pointers may belong to an earlier state of the save, so the sections are always
    // filled from scratch.
    for (auto& section : sections)
        section.clear();
    size_t count = 0;
    for (const ItemData::Item& item : ItemData::info().l_items2) {
        // A sort of 0 wraps round to the largest size_t here and fails the check of the bound
        // below, which drops the item.
        const auto place = static_cast<size_t>(ItemHelper::GetItemSort(item.t)) - 1;
        if (place < std::size(sections) && (!condition || condition(item))) {
            sections[place].push_back(&item);
            ++count;
        }
    }
    std::vector<LongGrid::Part> parts;
    for (size_t i = 0; i < std::size(sections); ++i) {
        Order(sections[i], filter);
        // One part for each section, even an empty one, so that a part's index in the grid is also
        // its index in `sections`.
        parts.push_back({ItemHelper::GetSortString(static_cast<ItemSort>(i + 1)), sections[i].size()});
    }
    oEmpty->SetActive(count == 0);
    items->Show(std::move(parts), [this](Object& cell, size_t part, size_t index) {
        UiItemElement& shown = *cell.Get<UiItemElement>();
        const ItemData::Item& item = *sections[part][index];
        shown.SetData(item);
        shown.SetSelect(marked.contains(item.id));
        // `taps` is read at the moment of the tap, so TakeTaps works without drawing the list
        // again.
        shown.SetCallBack([this](const ItemData::Item& tapped) { taps ? taps(tapped) : Open(tapped); });
    });
}

void Page_Inventory::Open(const ItemData::Item& item)
{
    PopUpManager::ShowPopUp<Popup_ItemInfo>()->SetUi(item);
    LocalSaving::GetBrandNew().RemoveItem(item.id);
}

void Page_Inventory::Narrow(Condition newCondition)
{
    condition = std::move(newCondition);
    // The condition decides which items are in the sections, so they have to be rebuilt.
    ShowItems();
}

void Page_Inventory::Mark(std::set<int64_t> ids)
{
    marked = std::move(ids);
    // Marks change only how cells look; the sections stay, and a refresh is enough.
    items->Refresh();
}

// ---- Buttons

void Page_Inventory::OnClick_Filter()
{
    LocalSaving::GetEtc().ChangeItemFilter();
    ShowItems();
}

void Page_Inventory::OnClick_SellAll()
{
    // SellAll closes the picker itself once the sale has worked.
    AskItemGrade("Str_DiscardConfirm", ItemGrade::Unique, lastSold, SellAll);
}

void Page_Inventory::OnClick_Skin()
{
    if (HeroHelper::GetSkinList(PageManager::heroType()).empty())
        Toast("Warning_No_Skin");
    else
        PopUpManager::ShowPopUp(PopUpState::Popup_SkinList);
}

void Page_Inventory::OnClick_Merge()
{
    // Hands over this page, so the blacksmith can take its taps, narrow its list and mark the
    // chosen items.
    PopUpManager::ShowPopUp<Popup_Blacksmith>()->Begin(*this);
}

void Page_Inventory::OnClick_Preset(int idx)
{
    LocalSaving::GetEquipped().SetPreset(idx); // and says so
}
