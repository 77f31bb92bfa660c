/*
 * Merges three items of the same type and grade, or everything up to a grade at once. Begin links
 * the popup to the inventory page, whose taps then go to Pick; the first item narrows the page's
 * list to its equals, and two more fill the other places. After each change ShowChoice marks the
 * chosen items on the page. OnHidden gives the page back, so Begin must be called each time the
 * popup is shown.
 */
#include "lobby/items/popup_blacksmith.h"

#include "core/assets/atlas_loader.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/shop/popup_acquired_item.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/ui_button.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "lobby/items/ask_item_grade.h"
#include "lobby/items/page_inventory.h"
#include "rules/items/item_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/growth_actions.h"

const AtStart popupBlacksmith{[] { Types::Add<Popup_Blacksmith, UiBlackSmithElement>(); }};

namespace {

ItemGrade lastMerged = ItemGrade::Uncommon; // and all lower grades

} // namespace

// ---- A place

void UiBlackSmithElement::Describe(TypeBuilder<UiBlackSmithElement>& type)
{
    FIELDS(type, img, imgGrade, txtLv, oLv);
    OPERATIONS(type, OnClick);
}

void UiBlackSmithElement::Set(const ItemData::Item* item)
{
    // -1 stands for an empty place.
    id = item ? item->id : -1;
    oLv->SetActive(item);
    img->sprite = item ? AtlasLoader::GetSprite(ItemHelper::GetIcon(item->t)) : SpriteRef();
    imgGrade->sprite = item ? AtlasLoader::GetSprite(ItemHelper::GetGradeIcon(item->g)) : SpriteRef();
    img->SetEnabled(item);
    imgGrade->SetEnabled(item);
    // The level is that of the item's slot, shared by all items that fit there.
    if (item)
        txtLv->text = Format(Lan::Get("Str_Lv"), ItemData::info().GetSortLv(ItemHelper::GetItemSort(item->t)));
}

// ---- The popup

void Popup_Blacksmith::Describe(TypeBuilder<Popup_Blacksmith>& type)
{
    FIELDS(type, main, sub1, sub2, oLock);
    OPERATIONS(type, OnClick_Merge, OnClick_MergeAll, OnClick_Info);
}

void Popup_Blacksmith::OnCreated()
{
    // A tap on a filled place takes its item out again.
    for (const Ref<UiBlackSmithElement>& place : {main, sub1, sub2})
        place->AddCallBack([this, place] { Clear(*place); });
}

void Popup_Blacksmith::Begin(Page_Inventory& inventory)
{
    // Must be set before Clear, which lifts the condition and the marks through the page.
    page = &inventory;
    page->TakeTaps([this](const ItemData::Item& item) { Pick(item); });
    // Emptying the first place empties all three, so nothing remains from an earlier visit.
    Clear(*main);
}

void Popup_Blacksmith::OnHidden()
{
    // Without Begin there is no page to give back.
    if (!page)
        return;
    // Comes before the page is let go, because Clear still needs it to list all items and remove
    // the marks.
    Clear(*main);
    page->TakeTaps({});
    page = {};
}

void Popup_Blacksmith::OnEnabled()
{
    EventManager::Listen(UEventType::ButtonClicked, this, &Popup_Blacksmith::ButtonClicked);
}

// The lobby's buttons close the blacksmith; those of popups above it, such as its own questions, don't.
void Popup_Blacksmith::ButtonClicked(Component* button)
{
    const auto* clicked = dynamic_cast<const UiButton*>(button);
    if (clicked && clicked->btnType == BtnType::Normal && !clicked->object->GetAbove<UIPopUp>())
        HideUI();
}

std::vector<int64_t> Popup_Blacksmith::Ids() const
{
    // Empty places are skipped, so the size tells how many items are chosen; the first item leads
    // if there is one.
    std::vector<int64_t> ids;
    for (const Ref<UiBlackSmithElement>& place : {main, sub1, sub2})
        if (place->IsOn())
            ids.push_back(place->id);
    return ids;
}

// The first item decides which others fit, so they leave together with it.
void Popup_Blacksmith::Clear(UiBlackSmithElement& place)
{
    // The items are with the service during a merge, so the places stay as they are.
    if (isMerging)
        return;
    if (&place == main.Get()) {
        sub1->Set(nullptr);
        sub2->Set(nullptr);
        // An empty condition lists all items again.
        page->Narrow({});
    }
    place.Set(nullptr);
    ShowChoice();
}

void Popup_Blacksmith::Pick(const ItemData::Item& item)
{
    const std::vector<int64_t> ids = Ids();
    const auto refuse = [](const char* reason) { Toast(reason); };
    // Taps during a merge or with all places filled are ignored without a message; the refusals
    // below give their reason.
    if (isMerging || ids.size() == 3)
        return;
    if (Contains(ids, item.id))
        return refuse("Str_ItemAlreadyExist");
    // Checked for the first item only, as the list then shows just items of the same grade.
    if (!main->IsOn() && item.g >= ItemGrade::Divine)
        return refuse("Str_CannotMergeMaxGrade");
    if (item.awakening > 0)
        return refuse("Awaken_Protected");
    if (ItemData::info().IsLocked(item.id))
        return refuse("Warning_Lock");
    // Worn in any preset counts, not only in the current one.
    if (LocalSaving::GetEquipped().IsItemEquippedAnyPreset(item.id))
        return refuse("Warning_Sell_Equip");
    // Later items take the first free side place: if the second place was emptied while the third
    // is filled, the next item goes to the second.
    if (!main->IsOn()) {
        main->Set(&item);
        // Type and grade are copied, so the condition doesn't depend on a pointer into the save,
        // which may change while it is in use.
        page->Narrow([type = item.t, grade = item.g](const ItemData::Item& other) {
            return other.t == type && other.g == grade;
        });
    } else
        (sub1->IsOn() ? sub2 : sub1)->Set(&item);
    ShowChoice();
}

void Popup_Blacksmith::ShowChoice()
{
    const std::vector<int64_t> ids = Ids();
    // The lock lies over the merge until all three places are filled.
    oLock->SetActive(ids.size() < 3);
    page->Mark({ids.begin(), ids.end()});
}

void Popup_Blacksmith::OnClick_Merge()
{
    if (Ids().size() == 3 && !isMerging)
        Run(Merge(Ids()), Alive);
}

Task<> Popup_Blacksmith::Merge(std::vector<int64_t> ids)
{
    // Until the answer comes, Clear, Pick and a second merge are refused.
    isMerging = true;
    const ApiCallBack merged = co_await Waiting(API::MergeItem(std::move(ids)));
    // Reset before HideUI, since OnHidden empties the places through Clear, which does nothing
    // during a merge.
    isMerging = false;
    // After a failure the popup stays open with the same three items, ready for another try.
    if (API::TellFailure(merged))
        co_return;
    HideUI();
    ShopHelper::ShowRewardPopup(merged.listRewards);
}

void Popup_Blacksmith::OnClick_MergeAll()
{
    AskItemGrade("Str_MergeConfirm", ItemGrade::Legendary, lastMerged,
                 [this](ItemGrade highest) { Run(MergeAll(highest), Alive); });
}

Task<> Popup_Blacksmith::MergeAll(ItemGrade highest)
{
    // Only the grade is sent, no ids: the choice of items isn't made here, unlike in the
    // inventory's sale.
    const ApiCallBack merged = co_await Waiting(API::MergeAll(highest));
    if (API::TellFailure(merged))
        co_return;
    // Remembered only after success, as the proposal for the next time.
    lastMerged = highest;
    PopUpManager::HidePopup(PopUpState::Popup_StorageChuck);
    HideUI();
    // A call can succeed without merging anything; the popups are closed then too, and a message
    // takes the place of the rewards.
    if (merged.listRewards.empty())
        Toast("Warning_No_Item");
    else
        ShopHelper::ShowRewardPopup(merged.listRewards);
}

void Popup_Blacksmith::OnClick_Info()
{
    Popup_Info::Explain("Blacksmith_Info",
                        {"Blacksmith_Info_1", "Blacksmith_Info_2", "Blacksmith_Info_3", "Blacksmith_Info_4"});
}
