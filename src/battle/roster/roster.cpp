#include "battle/battle.h"
#include "battle/roster/drag_manager.h"
#include "battle/roster/tower_preview.h"
#include "battle/roster/unit_dragger.h"
#include "battle/roster/unit_manager.h"
#include "battle/roster/unit_range.h"
#include "battle/tray/shop_area_manager.h"

void RegisterRoster()
{
    Types::Add<DisplayArea>("DisplayArea");
    Types::Add<DragManager>("DragManager");
    Types::Add<ShopAreaManager>("ShopAreaManager");
    Types::Add<ShopUnitCard>("ShopUnitCard");
    Types::Add<ShopUnitCard_Strategy>("ShopUnitCard_Strategy");
    Types::Add<TileManager>("TileManager");
    Types::Add<TileWalk>("TileWalk");
    Types::Add<TowerPreview>("TowerPreview");
    Types::Add<TowerPreviewTile>("TowerPreviewTile");
    Types::Add<UnitDragger>("UnitDragger");
    Types::Add<UnitManager>("UnitManager");
    Types::Add<UnitRange>("UnitRange");
}
