// Popup_GuildStatueInfo: an entry of the guild's collection, which its master and his deputies improve and put on
// display. Profile pictures and grounds have a popup of their own look, with the same class.
#pragma once

#include "engine/text/label.h"
#include "engine/widgets/image.h"
#include "lobby/guilds/guild_popup.h"
#include "session/api/api.h"

class Popup_GuildStatueInfo final : public GuildPopup
{
public:
    static void Describe(TypeBuilder<Popup_GuildStatueInfo>& type);

    static void Open(int itemType); // in the popup of its sort

    void SetUi(int newItemType);
    void ShowExample() override;

    void OnClick_LvUp();
    void OnClick_Set();
    void OnClick_UnSet();

private:
    GuildCollectionSort Sort() const;
    const GuildCollectionItem* Item() const; // none when the guild doesn't have it
    void UpdateUi(const GuildInfo& guild) override;
    Task<> Change(Task<ApiCallBack> call, bool isLvUp);

    Ref<Image> imageItem, lvExpBar;
    Ref<Label> tName, tLv, tExp, tGrade, tBuffStat;
    Ref<Object> oEfLvUp, goEquipBadge, goBtLvUp, goBtSet, goBtUnSet;
    int itemType = 0; // row of the collection chart
};
