// UiGuildStatueCard: an entry of the guild's collection chart, and how far the guild has got with it.
#pragma once

#include "engine/call.h"
#include "engine/text/label.h"
#include "engine/widgets/image.h"
#include "rules/guild/guild_statue_data.h"

#include <functional>

class UiGuildStatueCard final : public Component
{
public:
    static void Describe(TypeBuilder<UiGuildStatueCard>& type);

    // `item` is the guild's entry, null when it has none.
    void SetUi(int index, const GuildCollectionItem* item, bool isEquipped, std::function<void(int)> onClicked);

    void OnClick() { Call(onClick, cardIndex); }

private:
    int cardIndex = 0; // row of the chart
    std::function<void(int)> onClick;
    Ref<Image> imageUnit, gaugeBar;
    Ref<Label> tLv, tExp;
    Ref<Object> gauge, goEquip, goLock, goTicker;
};
