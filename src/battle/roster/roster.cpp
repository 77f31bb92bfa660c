/*
 * Registers with the engine, at program start, the component types for placing, previewing,
 * dragging and pooling units in battle.
 */
#include "battle/roster/drag_manager.h"
#include "battle/roster/tower_preview.h"
#include "battle/roster/unit_dragger.h"
#include "battle/roster/unit_manager.h"
#include "battle/roster/unit_range.h"
#include "battle/tray/shop_area_manager.h"

const AtStart roster{[] {
    Types::Add<DisplayArea, DragManager, OpponentPool, ShopAreaManager, ShopUnitCard, ShopUnitCard_Strategy,
               TileManager, TileWalk, TowerPreview, TowerPreviewTile, UnitDragger, UnitManager, UnitRange>();
}};
