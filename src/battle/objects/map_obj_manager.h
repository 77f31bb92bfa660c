// MapObjManager: the pool of what lies on a battle's map, and the list of what lies there now. It also lays the
// barrels: one when the first wave begins, more some time after one was broken.
#pragma once

#include "battle/objects/map_obj.h"
#include "core/pool/pool_generic.h"

class BattleEntity;
struct KelmirWorldData;
struct Room;
enum class StatType : int32_t;
enum class Team : int32_t;

extern template class PoolGeneric<MapObj, MapObjType>;

class MapObjManager : public PoolGeneric<MapObj, MapObjType>
{
public:
    using MapObjs = std::vector<MapObj*>;

    static inline SceneInstance<MapObjManager> instance;

    // Null outside battles, and for a kind without a template.
    static MapObj* CreateMapObj(MapObjType type, Vec2 position, const Appearance& appearance = {});
    template <class T>
    static T* CreateMapObj(MapObjType type, Vec2 position, const Appearance& appearance = {})
    {
        return dynamic_cast<T*>(CreateMapObj(type, position, appearance));
    }
    static MapObj* CreateOakBarrel(Vec2 position = {}); // (0, 0) is anywhere

    static bool IsExist(MapObjType type);
    static MapObjs GetMapObjs(MapObjType type); // oldest first; a copy, so each may be hidden
    // Calls `visit(MapObj&)` for each of them, without a copy: it must neither lay nor hide any.
    template <class Visitor>
    static void Visit(MapObjType type, const Visitor& visit);
    static void HideMapObjs(MapObjType type);
    static void HideMapObjs(const std::vector<MapObjType>& types);
    static void HideAll();
    static void FlyAll(BattleEntity& hero); // all drops fly to him, wherever he is
    static void EndFlights();               // all flying drops arrive at once

    void CreateWay(Vec2 point); // shows the player the way there

    using PoolGeneric::Return;
    static void Return(MapObj& hidden); // only MapObj::Hide calls it

    void OnCreated() override;
    void OnFrame() override;

private:
    void WaveChanged();
    void StatChanged(StatType type, Team team);
    void OakBarrelBroken();
    void KelmirRoomChanged(const Room*, const KelmirWorldData* run);
    void FillUpBarrels(int wanted, bool countBroken);

    std::map<MapObjType, std::vector<Ref<MapObj>>> dictObjs; // shown, by creation
    float oakBarrelTimer = -1;                               // below 0 while idle
};

template <class Visitor>
void MapObjManager::Visit(MapObjType type, const Visitor& visit)
{
    if (!instance)
        return;
    for (MapObj* laid : instance->dictObjs[type])
        if (laid)
            visit(*laid);
}
