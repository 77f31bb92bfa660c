/*
 * Two popups for skins: a list of all of them, split into those of one hero and those of the
 * others, and a card for a single skin. A tap in the list closes it and opens the card, whose
 * button puts the skin on or takes it off in the equipment preset. The card also serves as a
 * reward popup, then without that button.
 */
#include "lobby/heroes/popup_skins.h"

#include "core/assets/atlas_loader.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "rules/heroes/hero_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/save/hero_data.h"
#include "rules/shop/reward.h"
#include "rules/stats/stat_helper.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

const AtStart popupSkins{[] { Types::Add<Popup_SkinInfo, Popup_SkinList>(); }};

// ---- Popup_SkinList

void Popup_SkinList::Describe(TypeBuilder<Popup_SkinList>& type)
{
    FIELDS(type, listElements, oEmpty, oSelected, oOthers, trSelected, trOthers);
}

void Popup_SkinList::SetUi(UnitType heroType)
{
    std::vector<int> skins = HeroHelper::GetAllSkins();
    // Owned skins come first, and both groups keep their order: of 1, 2, 3, 4 with 2 and 4 owned,
    // the list becomes 2, 4, 1, 3.
    std::ranges::stable_partition(skins, [](int skin) { return HeroData::info().IsSkin(skin); });
    oEmpty->SetActive(skins.empty());
    // An earlier call may have spread the cells over both groups, so they are gathered under one
    // parent before rows are added.
    for (const Ref<UiSimple>& cell : listElements) // ShowRows puts its copies beside the first cell
        cell->object->SetParent(trSelected.Get(), Object::Keep::LocalPlace);
    bool hasOwn = false, hasOthers = false;
    ShowRows(listElements, skins, [&](UiSimple& cell, int skin) {
        const UnitType hero = HeroHelper::GetHeroTypeFromSkin(skin);
        (hero == heroType ? hasOwn : hasOthers) = true;
        cell.SetSprite(AtlasLoader::GetSprite(HeroHelper::GetHeroLobbyIcon(hero, skin)));
        cell.SetSprite2(AtlasLoader::GetSprite(HeroHelper::GetHeroIcon(hero, 0)));
        cell.ShowEtc(!HeroData::info().IsSkin(skin));
        cell.ShowEtc2(LocalSaving::GetEquipped().IsSkinEquipped(skin));
        cell.AddCallBack([this, skin] { OnClick_Skin(skin); });
        // Notes for the loop below which group the cell belongs to: 1 for this hero's skins, 0 for
        // the others.
        cell.etc = hero == heroType;
    });
    for (const Ref<UiSimple>& cell : listElements) {
        cell->object->SetParent(cell->etc ? trSelected.Get() : trOthers.Get(), Object::Keep::LocalPlace);
        // Moving each cell to the end in turn gives every group the order of the list, owned skins
        // first.
        cell->object->SetAsLast();
    }
    oSelected->SetActive(hasOwn);
    oOthers->SetActive(hasOthers);
}

void Popup_SkinList::OnShown()
{
    SetUi(LocalSaving::GetEquipped().GetPreset().heroType);
}

void Popup_SkinList::OnClick_Skin(int skinID)
{
    HideUI();
    auto* card = PopUpManager::ShowPopUp<Popup_SkinInfo>();
    card->SetUi(skinID);
    // SetReward switches the button off, so this way in switches it on explicitly.
    card->SetBtnEquip(true);
}

// ---- Popup_SkinInfo

void Popup_SkinInfo::Describe(TypeBuilder<Popup_SkinInfo>& type)
{
    FIELDS(type, skinImage, heroIcon, tAbility_1, tAbility_2, tAbility_3, tEquip, oBtnEquip);
    OPERATIONS(type, OnClick_Equip);
}

void Popup_SkinInfo::SetUi(int newSkinID)
{
    skinID = newSkinID;
    heroType = HeroHelper::GetHeroTypeFromSkin(skinID);
    skinImage->sprite = AtlasLoader::GetSprite(HeroHelper::GetSkinIcon(skinID));
    heroIcon->sprite = AtlasLoader::GetSprite(HeroHelper::GetHeroLobbyIcon(heroType, 0));
    tEquip->text = Lan::Get(LocalSaving::GetEquipped().IsSkinEquipped(skinID) ? "Str_Unequip" : "Str_Equip");
    const std::vector<Stat> worn = HeroHelper::GetSkinEquippedStats(skinID);
    // A skin may have fewer stats than there are labels; a place beyond the end gives an empty
    // text, which also wipes what an earlier skin left there.
    const auto explain = [](const std::vector<Stat>& stats, size_t place) {
        return place < stats.size() ? MainUiHelper::ConvertDigitToColor(StatHelper::GetStatExplain(stats[place])) : "";
    };
    tAbility_1->text = explain(worn, 0);
    tAbility_2->text = explain(worn, 1);
    tAbility_3->text = explain(HeroHelper::GetSkinPossessStats(skinID), 0);
}

void Popup_SkinInfo::SetReward(const Reward& skin)
{
    SetUi(skin.id);
    SetBtnEquip(false);
}

void Popup_SkinInfo::ShowExample()
{
    // Needs at least one skin in the rules, as front() has no meaning for an empty vector.
    SetUi(HeroHelper::GetAllSkins().front());
}

void Popup_SkinInfo::OnClick_Equip()
{
    // A skin that isn't owned only brings a warning with the reward's own text, and the card stays
    // open.
    if (!HeroData::info().IsSkin(skinID)) {
        ToastManager::SetText(Lan::Get("Warning_NoPossess_Skin") + "\n" +
                              Reward{.t = RewardType::Skin, .id = skinID}.GetGetString());
        return;
    }
    HideUI();
    UserEquipped& equipped = LocalSaving::GetEquipped();
    // The skin goes to its own hero, who needn't be the preset's. Skin 0 means none: a tap on skin
    // 5 while it is worn passes 0, otherwise 5.
    equipped.EquipSkin(heroType, equipped.IsSkinEquipped(skinID) ? 0 : skinID);
    if (heroType != equipped.GetPreset().heroType) // the hero on the screen looks as before
        Toast("Str_SkinOfOther", UnitHelper::GetUnitName(heroType));
}
