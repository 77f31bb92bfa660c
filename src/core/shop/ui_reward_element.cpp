/*
 * Draws a Reward into a cell and decides what a tap on it does. SetReward keeps a copy and sets
 * icon, grade and count from it, or empties the cell when the reward is gone. A tap runs the
 * owner's callback if there is one, else it opens an info popup for the kept copy.
 * UiDungenRewardElement adds the condition and the claim state of one reward of a map, read from
 * the save when SetUi is called.
 */
#include "core/shop/ui_reward_element.h"

#include "core/assets/atlas_loader.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/shop/shop_popups.h"
#include "engine/lists.h"
#include "engine/widgets/parts.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/save/hero_data.h"
#include "rules/save/map_data.h"
#include "rules/shop/reward_choices.h"
#include "rules/shop/shop_rules.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

const AtStart uiRewardElement{[] { Types::Add<UiDungenRewardElement, UiRewardElement>(); }};

namespace {

using enum RewardType;

// The field that holds the grade depends on the type: id for boxes and choices, e for a definite
// Kelmir or Item. Types without a grade get an empty name.
SpriteName GetGradeIcon(const Reward& reward)
{
    switch (reward.t) {
    case RandHero:
    case SelectHero:
        return HeroHelper::GetHeroGradeIcon(static_cast<HeroGrade>(reward.id));
    case RandKelmir:
    case RandCreature:
    case RandPipe:
    case RandKelmirCreaturePipe: { // only of boxes that hold a single grade
        const auto chances = KelmirHelper::GetKelmirRandBoxPer(reward.id);
        // With exactly one entry its grade speaks for the whole box. The size test also keeps
        // chances[0] from being read on an empty list.
        return reward.id < 0 || chances.size() != 1 ? SpriteName() : KelmirHelper::GetGradeIcon(chances[0].first);
    }
    case Kelmir:
        return KelmirHelper::GetGradeIcon(static_cast<KelmirGrade>(reward.e));
    case SelectKelmir:
    case SelectCreature:
    case SelectKelmirAll:
        return KelmirHelper::GetGradeIcon(static_cast<KelmirGrade>(reward.id));
    case RewardType::Item:
        return ItemHelper::GetGradeIcon(static_cast<ItemGrade>(reward.e));
    case RandItem:
    case SelectItem:
        return ItemHelper::GetGradeIcon(static_cast<ItemGrade>(reward.id));
    case SelectUnit:
        return UnitHelper::GetGradeIcon(static_cast<UnitGrade>(reward.id));
    default:
        return {};
    }
}

} // namespace

void UiRewardElement::Describe(TypeBuilder<UiRewardElement>& type)
{
    FIELDS(type, icon);
    // A template may lack these, so they are reached through Show, SetSprite and SetText or tested
    // first, while icon is used directly.
    OPTIONAL_FIELDS(type, grade, tCount, oEf, oPick, oNew, oNotNeeded);
    type.Field("Check", &UiRewardElement::oCheck).Optional();
    OPERATIONS(type, OnClick_Element);
}

bool UiRewardElement::IsSelectReward(RewardType t)
{
    return RewardChoices::IsChoice(t);
}

std::string UiRewardElement::GetCountText(const Reward& reward)
{
    // A Kelmir shows its level in place of a count. e2 starts at 0, so a value of 4 is shown as
    // level 5.
    if (reward.t == Kelmir)
        return MainUiHelper::GetLvString(reward.e2 + 1, 70);
    if (reward.t == RewardType::Item)
        return Format("x{0}", reward.c);
    return MainUiHelper::FormatNumberWithCommas(reward.c);
}

void UiRewardElement::SetReward(const Reward& newReward)
{
    reward = newReward;
    const bool isGone = reward.IsGone(); // what still names it shows an empty cell
    Show(icon, !isGone);
    // Set before the early return, so that a cell used again doesn't keep the mark of its last
    // reward.
    Show(oPick, IsSelectReward(reward.t));
    // Cells are used again, so grade and text have to be emptied too; hiding the icon would leave
    // those of the last reward.
    if (isGone) {
        SetGrade({});
        SetText("");
        return;
    }
    SetIcon(AtlasLoader::GetSprite(reward.GetIcon()));
    SetGrade(AtlasLoader::GetSprite(GetGradeIcon(reward)));
    // Only a skin is looked up in the hero data; for other types the test stops at the type and
    // the count is shown.
    SetText(reward.t == Skin && HeroData::info().HasAll(reward) ? Lan::Get("Str_Possess") : GetCountText(reward));
}

void UiRewardElement::SetGood(const Reward& good)
{
    SetReward(good);
    // SetReward leaves this mark alone, so only a call of SetGood turns it on or off.
    Show(oNotNeeded, ShopRules::IsNeedless(good));
}

void UiRewardElement::OnClick_Element()
{
    if (const Clicked action = onClicked) // it may set another one
        action(*this);
    else
        OnClick_Info();
}

void UiRewardElement::OnClick_Info()
{
    if (reward.IsGone())
        return;
    // A skin has a popup of its own. Both are filled through RewardPopup, and the cast below gives
    // null for any other kind, which then gets no reward.
    auto* info = PopUpManager::ShowPopUp(reward.t == Skin ? PopUpState::Popup_SkinInfo : PopUpState::Popup_RewardInfo);
    if (auto* popup = dynamic_cast<RewardPopup*>(info))
        popup->SetReward(reward);
}

void UiRewardElement::SetGrade(SpriteRef sprite)
{
    SetSprite(grade, sprite);
    Show(grade, static_cast<bool>(sprite));
}

// ---- UiDungenRewardElement

void UiDungenRewardElement::Describe(TypeBuilder<UiDungenRewardElement>& type)
{
    type.Base<UiRewardElement>();
    FIELDS(type, oBtnGet, oClear, tExplain);
    OPERATIONS(type, OnClick_Get);
}

void UiDungenRewardElement::SetUi(int mapId, int newIdx, std::function<void(int)> newOnGet)
{
    idx = newIdx;
    onGet = std::move(newOnGet);
    const MapHelper::Data* data = MapHelper::FindData(mapId);
    // Where the map has a Kelmir chart, each index is a room. Elsewhere the last index, like an
    // unknown map, stands for the win and those before it for waves: were kStageGifts 3, 0 and 1
    // would name a wave and 2 the win.
    if (data && data->Kelmir != Chart::None)
        tExplain->text = Format(Lan::Get("Str_RoomClear"), idx + 1);
    else if (data && idx + 1 < MapHelper::kStageGifts)
        tExplain->text = Format(Lan::Get("Str_WaveClear"), MapHelper::GetGiftWave(*data, idx));
    else
        tExplain->text = Lan::Get("Str_StageWin");
    const MapData::Map* map = MapData::info().GetMap(mapId);
    // A map without an entry in the save shows neither the button nor the mark. Both are read just
    // here, so after a claim SetUi has to run again.
    oBtnGet->SetActive(map && map->IsRewardReceiveable(idx));
    oClear->SetActive(map && Contains(map->l_r, idx));
}
