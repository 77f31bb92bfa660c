/*
 * Shows the child of pages whose name equals the enum name of the map type, hides the others, and
 * returns itself for chained calls.
 */
#include "modes/popup_dungeon_tip.h"

#include "engine/templates/type_builder.h"

const AtStart popupDungeonTip{[] { Types::Add<Popup_DungeonTip>(); }};

void Popup_DungeonTip::Describe(TypeBuilder<Popup_DungeonTip>& type)
{
    FIELDS(type, pages);
}

Popup_DungeonTip* Popup_DungeonTip::SetUi(MapType mapType)
{
    for (Object* page : pages->Children())
        page->SetActive(page->name == EnumName(mapType));
    return this;
}
