/*
 * Shows one entry of the guild's collection and sends the changes its buttons ask for. SetUi fixes
 * the entry by its itemType, and from then on Sort and Item look everything up by that number in
 * GuildCache, so the popup keeps no copy of the guild's data. The three buttons test the player's
 * role and then hand their request to Change, which waits for the answer and tells the other
 * members through the chat. One class serves two popups, and Open picks the one that fits the
 * entry's sort.
 */
#include "lobby/guilds/popup_guild_statue_info.h"

#include "core/assets/atlas_loader.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/shop/shop_helper.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "lobby/guilds/guild_role.h"
#include "rules/guild/guild_statue_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/guild_actions.h"
#include "session/chat/chat_manager.h"

namespace {

int NeedPiece(const GuildCollectionItem& item)
{
    return GuildStatueHelper::GetNeedPiece(item.l, GuildStatueHelper::GetGrade(item.t));
}

// The level is tested first, so no need is asked for an entry at MAX_LEVEL. With a need of 10, a
// count of 10 is enough and 9 is not.
bool CanLvUp(const GuildCollectionItem& item)
{
    return item.l < GuildStatueHelper::MAX_LEVEL && item.c >= NeedPiece(item);
}

bool IsAllowed() // else the player is told
{
    // UpdateUi shows the buttons whatever the player's role, so the role is tested here, at the
    // click.
    const bool isAllowed = GuildRole::IsMasterOrVice();
    if (!isAllowed)
        Toast("Str_GuildNotMaster");
    return isAllowed;
}

const AtStart popupGuildStatueInfo{[] { Types::Add<Popup_GuildStatueInfo>(); }};

} // namespace

void Popup_GuildStatueInfo::Describe(TypeBuilder<Popup_GuildStatueInfo>& type)
{
    FIELDS(type, imageItem, lvExpBar, tName, tLv, tExp, tGrade, tBuffStat, oEfLvUp, goEquipBadge, goBtLvUp, goBtSet,
           goBtUnSet);
    OPERATIONS(type, OnClick_LvUp, OnClick_Set, OnClick_UnSet);
}

void Popup_GuildStatueInfo::Open(int itemType)
{
    const bool isStatue = GuildStatueHelper::GetSortByParserID(itemType) == GuildCollectionSort::Statue;
    UIPopUp* popup =
        PopUpManager::ShowPopUp(isStatue ? PopUpState::Popup_GuildStatueInfo : PopUpState::Popup_GuildProfileInfo);
    // If what ShowPopUp returns isn't this class, null included, the cast gives null and nothing
    // is filled in.
    if (auto* info = dynamic_cast<Popup_GuildStatueInfo*>(popup))
        info->SetUi(itemType);
}

void Popup_GuildStatueInfo::SetUi(int newItemType)
{
    // Must be set before Refresh, since Sort and Item go by it. The effect is switched off as
    // well, or it could still be seen from the entry shown before.
    itemType = newItemType;
    oEfLvUp->SetActive(false);
    Refresh();
}

void Popup_GuildStatueInfo::ShowExample()
{
    // The sort comes from the popup's own state, because Sort() goes by itemType, which may not be
    // set yet. Without a guild or with an empty list nothing is shown.
    const bool isStatue = State() == PopUpState::Popup_GuildStatueInfo;
    const GuildCollectionSort sort = isStatue ? GuildCollectionSort::Statue : GuildCollectionSort::Azit;
    const GuildInfo* guild = GuildCache::Get();
    if (guild && guild->statueData && !guild->statueData->GetList(sort).empty())
        SetUi(guild->statueData->GetList(sort)[0].t);
}

GuildCollectionSort Popup_GuildStatueInfo::Sort() const
{
    return GuildStatueHelper::GetSortByParserID(itemType);
}

const GuildCollectionItem* Popup_GuildStatueInfo::Item() const
{
    // Looked up anew at each call, as the cached guild may have changed since the last one.
    const GuildInfo* guild = GuildCache::Get();
    if (!guild || !guild->statueData)
        return nullptr;
    const std::vector<GuildCollectionItem>& items = guild->statueData->GetList(Sort());
    return FindEntry(items, itemType, &GuildCollectionItem::t);
}

void Popup_GuildStatueInfo::UpdateUi(const GuildInfo& guild)
{
    const GuildCollectionItem* item = Item();
    if (!item)
        return;
    imageItem->sprite = AtlasLoader::GetSprite(AtlasType::Guild, GuildStatueHelper::GetSpriteName(itemType));
    tName->text = GuildStatueHelper::GetName(itemType);
    tLv->text = Format(Lan::Get("Str_Lv"), item->l);
    const bool isTop = item->l >= GuildStatueHelper::MAX_LEVEL;
    // The casts keep the fraction: 3 of 12 fills 0.25, where whole numbers would give 0. With 15
    // of 12 the bar stops at 1 while the text still says 15/12. At the top level no need is
    // computed.
    lvExpBar->amount = isTop ? 1 : std::min(static_cast<float>(item->c) / static_cast<float>(NeedPiece(*item)), 1.0f);
    tExp->text = isTop ? Lan::Get("Str_Max") : Format("{0}/{1}", item->c, NeedPiece(*item));
    tGrade->text = Lan::Get(Format("GuildGrade_{0}", GuildStatueHelper::GetGrade(itemType)));
    tBuffStat->text = GuildStatueHelper::GetBuffDescription(itemType, item->l);
    const bool isEquipped = guild.statueData->GetEquipped(Sort()) == itemType;
    goEquipBadge->SetActive(isEquipped);
    goBtUnSet->SetActive(isEquipped);
    goBtSet->SetActive(!isEquipped);
    goBtLvUp->SetActive(CanLvUp(*item));
}

void Popup_GuildStatueInfo::OnClick_LvUp()
{
    const GuildCollectionItem* item = Item();
    // Tested again although the button is hidden when CanLvUp fails, since the cache may have
    // changed after it was drawn.
    if (IsAllowed() && item && CanLvUp(*item))
        Run(Change(API::LvUpGuildCollection(Sort(), itemType), true), Alive);
}

void Popup_GuildStatueInfo::OnClick_Set()
{
    if (IsAllowed())
        Run(Change(API::SetGuildCollectionEquip(Sort(), itemType), false), Alive);
}

void Popup_GuildStatueInfo::OnClick_UnSet()
{
    // The same call as for putting on display, with -1 in place of an entry.
    if (IsAllowed())
        Run(Change(API::SetGuildCollectionEquip(Sort(), -1), false), Alive);
}

// Needs no refresh: the answer has changed the cache, which has told every screen that shows the collection.
Task<> Popup_GuildStatueInfo::Change(Task<ApiCallBack> call, bool isLvUp)
{
    const ApiCallBack done = co_await Waiting(call);
    // After a refusal there is neither an effect nor a message to the chat.
    if (API::TellFailure(done))
        co_return;
    if (isLvUp) {
        oEfLvUp->SetActive(false); // from its beginning
        oEfLvUp->SetActive(true);
    }
    if (ChatManager* chat = ChatManager::Connected())
        chat->SendRefreshMessage();
}
