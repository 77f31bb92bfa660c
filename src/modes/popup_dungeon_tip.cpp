#include "modes/popup_dungeon_tip.h"

#include "engine/templates/type_builder.h"

const AtStart popupDungeonTip{[] { Types::Add<Popup_DungeonTip>(); }};

void Popup_DungeonTip::Describe(TypeBuilder<Popup_DungeonTip>& type)
{
    FIELDS(type, oTip_Alligator, oTip_Ghost, oTip_Defense);
}

Popup_DungeonTip* Popup_DungeonTip::SetUi(MapType mapType)
{
    oTip_Alligator->SetActive(mapType == MapType::Crocodile);
    oTip_Ghost->SetActive(mapType == MapType::Rank_Ghost);
    oTip_Defense->SetActive(mapType == MapType::Rank_Defense);
    return this;
}
