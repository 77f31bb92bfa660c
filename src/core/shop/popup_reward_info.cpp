/*
 * Fills one popup with what a Reward can tell: sprite, name, explanation, tag, where to get it
 * and, for two types, a grade sprite. SetReward sets everything from a copy that it keeps, because
 * OnClick_ItemList later hands that copy to a second popup. HasContents decides whether the way to
 * that second popup is shown, and Explain builds the longer text that an item needs.
 */
#include "core/shop/popup_reward_info.h"

#include "core/assets/atlas_loader.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/shop/item_previews.h"
#include "core/widgets/fit_panel.h"
#include "engine/json/json.h"
#include "engine/widgets/parts.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_helper.h"

const AtStart popupRewardInfo{[] { Types::Add<Popup_RewardInfo>(); }};

namespace {

using enum RewardType;

bool HasContents(const Reward& reward)
{
    // Types that aren't named here get no list, so a new kind of box has to be added by hand.
    switch (reward.t) {
    case RandKelmir:
    case RandCreature:
    case RandPipe:
    case RandKelmirCreaturePipe:
        return reward.id >= 0; // a box of any grade has no list
    case RandItem:
    case RandSkinAll:
    case ItemBox_Part:
    case ItemBox_All:
    case GuildProfileBox_1:
    case GuildProfileBox_2:
    case GuildProfileBox_3:
    case GuildStatueBox_1:
    case GuildStatueBox_2:
    case GuildStatueBox_3:
    case GuildAzitBox_1:
    case GuildAzitBox_2:
    case GuildAzitBox_3:
        return true;
    default:
        return false;
    }
}

// Only an Item gets more than the reward's own text: its main option comes first, then that text
// if there is any, then one line for each extra ability.
std::string Explain(const Reward& reward)
{
    const std::string text = reward.GetExplain();
    if (reward.t != Item)
        return text;
    ItemData::Item item;
    if (!reward.data.empty()) // a piece that the player has got
        Json::Read(reward.data, item);
    // Set after the JSON is read, so type and grade from the reward win over whatever the data
    // held.
    item.t = static_cast<ItemType>(reward.id);
    item.g = static_cast<ItemGrade>(reward.e);
    const int slotLv = ItemData::info().GetSortLv(ItemHelper::GetItemSort(item.t)); // all pieces of a slot share it
    // The lower of the two levels counts: with 50 for the slot and 40 as the grade's maximum, the
    // option is described at 40.
    std::string all = DescribeMainOption(item, std::min(slotLv, ItemHelper::GetMaxLv(item.g)));
    if (!text.empty()) // a plain one has no powers
        all += "\n" + text;
    for (const Stat& ability : item.GetExtraAbilities())
        all += "\n" + MainUiHelper::ConvertDigitToColor(StatHelper::GetStatExplain(ability));
    return all;
}

} // namespace

void Popup_RewardInfo::Describe(TypeBuilder<Popup_RewardInfo>& type)
{
    FIELDS(type, panel, rows, icon, grade, tName, tExplain, tTag, tGet, oItemList);
    OPERATIONS(type, OnClick_ItemList);
}

void Popup_RewardInfo::SetReward(const Reward& newReward)
{
    reward = newReward;
    icon->sprite = AtlasLoader::GetSprite(reward.GetIcon());
    tName->text = reward.GetName();
    tExplain->text = Explain(reward);
    tTag->text = reward.GetTag();
    tGet->text = reward.GetGetString();
    Show(tGet, !tGet->text.empty());

    // The grade sits in id for RandItem but in e for Kelmir, hence the two casts below. For other
    // types the image is hidden and its old sprite doesn't matter.
    Show(grade, reward.t == RandItem || reward.t == Kelmir);
    if (reward.t == RandItem)
        grade->sprite = AtlasLoader::GetSprite(ItemHelper::GetGradeIcon(static_cast<ItemGrade>(reward.id)));
    else if (reward.t == Kelmir)
        grade->sprite = AtlasLoader::GetSprite(KelmirHelper::GetGradeIcon(static_cast<KelmirGrade>(reward.e)));
    Show(oItemList, HasContents(reward));
    // Has to come after the texts and the Show calls, so that the panel is fitted to this reward
    // and not to the one before.
    FitPanel(*panel, *rows);
}

void Popup_RewardInfo::OnClick_ItemList()
{
    if (auto* list = dynamic_cast<RewardPopup*>(PopUpManager::ShowPopUp(PopUpState::Popup_ItemList)))
        list->SetReward(reward);
}

void Popup_RewardInfo::ShowExample()
{
    SetReward(Reward::GetReward("50/1/108/4/0/1"));
}
