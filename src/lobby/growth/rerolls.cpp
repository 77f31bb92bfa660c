/*
 * Lets the player pay a cube for new extra abilities, either applied at once or offered for a
 * choice. SetItem and SetKelmir draw the thing from the save, then the cube count, then a waiting
 * offer through ShowOffer; after a draw ShowAnew runs the same path again. In the popup with a
 * choice, Begin waits for its turn and asks before another thing's offer is lost, Draw gets an
 * offer, and Apply or Decline answers it. The offer itself lives in the save, not in the popup.
 */
#include "lobby/growth/rerolls.h"

#include "core/assets/atlas_loader.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/shop/shop_helper.h"
#include "core/sound/sound_manager.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/ask.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/save/server_data.h"
#include "rules/stats/stat_helper.h"
#include "rules/text/lan.h"
#include "session/api/growth_actions.h"
#include "session/cloud/cloud_manager.h"

const AtStart rerolls{[] { Types::Add<Popup_AbilityChange, Popup_AbilitySelect, UiAddAbility>(); }};

// ---- A list of abilities

void UiAddAbility::Describe(TypeBuilder<UiAddAbility>& type)
{
    FIELDS(type, rows);
}

void UiAddAbility::SetUi(const ItemData::Item& item)
{
    std::vector<std::string> abilities;
    for (const Stat& stat : item.GetExtraAbilities())
        abilities.push_back(StatHelper::GetStatExplain(stat));
    Show(abilities, ItemData::Item::kMostAbilities);
}

void UiAddAbility::SetUi(const KelmirData::Kelmir& part)
{
    std::vector<std::string> abilities;
    for (const KelmirData::Kelmir::ExtraAbility& ability : KelmirHelper::GetCappedExtraAbilities(part)) {
        const float value = ability.GetValue();
        // l counts from 0, so a stored 0 is shown as level 1.
        abilities.push_back(StatHelper::GetStatExplain(ability.m, {&value, 1}, {}) +
                            Format("  " + Lan::Get("Str_Lv"), ability.l + 1));
    }
    Show(abilities, KelmirData::Kelmir::kMostAbilities);
}

void UiAddAbility::Show(const std::vector<std::string>& abilities, size_t places)
{
    // With six rows, four places and two abilities, rows 0 and 1 get text, 2 and 3 a dash, and 4
    // and 5 are hidden.
    for (size_t i = 0; i < rows.size(); ++i) {
        rows[i]->object->SetActive(i < places);
        rows[i]->SetText(i < abilities.size() ? MainUiHelper::ConvertDigitToColor(abilities[i]) : "-");
    }
}

// ---- Both popups

void RerollPopup::Describe(TypeBuilder<RerollPopup>& type)
{
    FIELDS(type, prev, icon, grade, imgCost, tCount);
}

void RerollPopup::OnCreated()
{
    // A late answer may have changed the save behind the popup, so everything is drawn again, but
    // only while the popup is active.
    CloudManager::AnsweredLate.Add(this, [this](const auto&...) {
        if (IsActive())
            ShowAnew();
    });
}

void RerollPopup::ShowExample()
{
    if (!ItemData::info().l_items2.empty())
        SetItem(ItemData::info().l_items2.front().id);
}

RerollPopup* RerollPopup::SetItem(int64_t newId)
{
    isItem = true;
    thing = newId;
    // Looked up by id at each drawing. If the thing is gone, the old picture stays and only cubes
    // and offer are renewed.
    if (const ItemData::Item* item = ItemData::info().GetItem(thing)) {
        prev->SetUi(*item);
        icon->sprite = AtlasLoader::GetSprite(ItemHelper::GetIcon(item->t));
        grade->sprite = AtlasLoader::GetSprite(ItemHelper::GetGradeIcon(item->g));
    }
    ShowCubes();
    return this;
}

RerollPopup* RerollPopup::SetKelmir(int64_t newId)
{
    isItem = false;
    thing = newId;
    if (const KelmirData::Kelmir* part = KelmirData::info().GetKelmir(thing)) {
        prev->SetUi(*part);
        icon->sprite = AtlasLoader::GetSprite(KelmirHelper::GetIcon(part->t));
        grade->sprite = AtlasLoader::GetSprite(KelmirHelper::GetGradeIcon(part->g));
    }
    ShowCubes();
    return this;
}

void RerollPopup::ShowCubes()
{
    imgCost->sprite = AtlasLoader::GetSprite(Reward{.t = Cube()}.GetIcon());
    tCount->text = Format("{0} / 1", CostData::info().GetReward(Cube()));
    ShowOffer();
}

bool RerollPopup::HasCube() const
{
    return ShopHelper::CanPay(Cube(), 1);
}

// ---- At random

void Popup_AbilityChange::Describe(TypeBuilder<Popup_AbilityChange>& type)
{
    type.Base<RerollPopup>();
    OPERATIONS(type, OnClick_Draw);
}

void Popup_AbilityChange::OnClick_Draw()
{
    if (HasCube())
        Run(Draw(), Alive);
}

Task<> Popup_AbilityChange::Draw()
{
    const Task<ApiCallBack> roll = isItem ? API::RerollItem(thing) : API::RerollKelmir(thing);
    const ApiCallBack done = co_await Waiting(roll);
    // Drawn again before the result is looked at, so that after a failure too the view agrees with
    // the save.
    ShowAnew();
    if (!API::TellFailure(done))
        Sound_Manager::Play_Sound("UpgradeSuccess");
}

// ---- By choice

void Popup_AbilitySelect::Describe(TypeBuilder<Popup_AbilitySelect>& type)
{
    type.Base<RerollPopup>();
    FIELDS(type, next, oPhase2, btDraw);
    OPERATIONS(type, OnClick_Draw, OnClick_New, OnClick_Previous);
}

const ItemData::Item* Popup_AbilitySelect::FindItemOffer(int64_t id)
{
    const ServerData& save = ServerData::Current();
    // There has to be an offer, and its id has to match. The pointer leads into the save, so fetch
    // it anew after a co_await.
    return save.PendingItemReroll && save.PendingItemRerollId == id ? &*save.PendingItemReroll : nullptr;
}

const KelmirData::Kelmir* Popup_AbilitySelect::FindKelmirOffer(int64_t id)
{
    const ServerData& save = ServerData::Current();
    return save.PendingKelmirReroll && save.PendingKelmirRerollId == id ? &*save.PendingKelmirReroll : nullptr;
}

void Popup_AbilitySelect::ShowOffer()
{
    const ItemData::Item* item = isItem ? FindItemOffer(thing) : nullptr;
    const KelmirData::Kelmir* part = isItem ? nullptr : FindKelmirOffer(thing);
    if (item)
        next->SetUi(*item);
    else if (part)
        next->SetUi(*part);
    // The offer and the draw button exclude each other, so the button can't start a draw while an
    // offer is on show.
    oPhase2->SetActive(item || part);
    btDraw->SetActive(!item && !part);
}

// The service keeps one offer for equipment and one for Kelmir parts: a draw would replace what was paid for.
std::string Popup_AbilitySelect::FindOtherOffer() const
{
    const ServerData& save = ServerData::Current();
    const int64_t other = isItem ? save.PendingItemRerollId : save.PendingKelmirRerollId;
    // An offer for this very thing, or one he has turned down, needs no question. If item 7 has an
    // offer and item 9 is open, other is 7 and gets named, unless declined holds 7 with the same
    // isItem.
    if (other == thing || std::pair(isItem, other) == declined)
        return {};
    // A thing that is no longer in the save leaves nothing to warn about.
    const ItemData::Item* item = isItem && FindItemOffer(other) ? ItemData::info().GetItem(other) : nullptr;
    const KelmirData::Kelmir* part = !isItem && FindKelmirOffer(other) ? KelmirData::info().GetKelmir(other) : nullptr;
    if (item && ItemHelper::GetItemSort(item->t) != ItemSort::None) // newer tables may have dropped it
        return ItemHelper::GetName(item->t, item->g);
    if (part && KelmirHelper::GetSort(part->t) != KelmirSort::None)
        return KelmirHelper::GetKelmirName(part->t, part->g);
    return {};
}

void Popup_AbilitySelect::OnClick_Draw()
{
    if (HasCube())
        Run(Begin(), Alive);
}

// An offer whose answer was lost is known only once the service has been asked for it.
Task<> Popup_AbilitySelect::Begin()
{
    co_await Waiting(CloudManager::Turn());
    // An offer may have come to light during the wait; it is to be judged before a new draw.
    if (oPhase2->ActiveSelf())
        co_return;
    const auto draw = IfAlive(this, [this] { Run(Draw(), Alive); });
    const std::string other = FindOtherOffer();
    if (other.empty())
        draw();
    else
        Popup_Common::Ask(Format(Lan::Get("Str_RerollOther"), other), draw);
}

Task<> Popup_AbilitySelect::Draw()
{
    // The new offer needs its own warning, even when it is for the same thing that was declined
    // before.
    declined = {false, -1};
    const Task<ApiCallBack> draw = isItem ? API::IssueRerollItemAD(thing) : API::IssueRerollKelmirAD(thing);
    const ApiCallBack done = co_await Waiting(draw);
    if (!API::TellFailure(done))
        ShowAnew();
}

// The new abilities may have been taken already, with the answer lost: then there is nothing to decline.
Task<> Popup_AbilitySelect::Decline()
{
    co_await Waiting(CloudManager::Turn());
    if (!(isItem ? FindItemOffer(thing) != nullptr : FindKelmirOffer(thing) != nullptr))
        co_return;
    // Only the view and this note change. The offer stays in the save, and the next SetItem or
    // SetKelmir can show it again.
    declined = {isItem, thing};
    oPhase2->SetActive(false);
    btDraw->SetActive(true);
}

Task<> Popup_AbilitySelect::Apply()
{
    const Task<ApiCallBack> take = isItem ? API::RerollItemAD(thing) : API::RerollKelmirAD(thing);
    const ApiCallBack done = co_await Waiting(take);
    if (!done.success) {
        // A retry starts a whole new Apply; only success closes the popup here.
        Ask::Again(done, IfAlive(this, [this] { Run(Apply(), Alive); }));
        co_return;
    }
    Toast("Str_Completed");
    Sound_Manager::Play_Sound("UpgradeSuccess");
    HideUI();
}
