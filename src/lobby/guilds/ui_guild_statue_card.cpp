/*
 * Draws one entry of the chart as a card and reports a click on it with the entry's index. The
 * owner calls SetUi for each change; the card itself looks up only the picture, the name of the
 * level and whether the entry is new.
 */
#include "lobby/guilds/ui_guild_statue_card.h"

#include "core/assets/atlas_loader.h"
#include "core/local/brand_new.h"
#include "core/local/local_saving.h"
#include "engine/templates/type_builder.h"
#include "rules/guild/guild_statue_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

const AtStart uiGuildStatueCard{[] { Types::Add<UiGuildStatueCard>(); }};

void UiGuildStatueCard::Describe(TypeBuilder<UiGuildStatueCard>& type)
{
    FIELDS(type, imageUnit, gaugeBar, tLv, tExp, gauge, goEquip, goLock, goTicker);
    OPERATIONS(type, OnClick);
}

void UiGuildStatueCard::SetUi(int index, const GuildCollectionItem* item, bool isEquipped,
                              std::function<void(int)> onClicked)
{
    cardIndex = index;
    onClick = std::move(onClicked);
    imageUnit->sprite = AtlasLoader::GetSprite(AtlasType::Guild, GuildStatueHelper::GetSpriteName(index));

    // An entry at level 0 counts as not owned, just like null, and is shown locked.
    const bool isOwned = item && item->l > 0;
    goEquip->SetActive(isOwned && isEquipped);
    goLock->SetActive(!isOwned);
    goTicker->SetActive(isOwned && LocalSaving::GetBrandNew().IsGuildCollectionNew(index));
    gauge->SetActive(isOwned);
    tLv->text = isOwned ? Format(Lan::Get("Str_Lv"), item->l) : "";
    // The gauge is hidden by now, so its old contents don't matter; below, item can't be null.
    if (!isOwned)
        return;
    const bool isMax = item->l >= GuildStatueHelper::MAX_LEVEL;
    const int needed = GuildStatueHelper::GetNeedPiece(item->l, GuildStatueHelper::GetGrade(index));
    // 4 of 16 gives 0.25; 20 of 16 stops at 1, with 20/16 as text.
    gaugeBar->amount = isMax ? 1 : std::min(1.0f, static_cast<float>(item->c) / static_cast<float>(needed));
    tExp->text = isMax ? Lan::Get("Str_Max") : Format("{0}/{1}", item->c, needed);
}
