// ProjectTileManager: the pool of a battle's projectiles.
#pragma once

#include "battle/projectiles/project_tile.h"
#include "core/pool/pool_generic.h"

class ProjectTileManager final : public PoolGeneric<ProjectTile, ProjectTileType>
{
public:
    static inline SceneInstance<ProjectTileManager> instance;

    // Active, and as its last flight left it: place it, then start it. Null outside battles and for a kind without
    // template.
    static ProjectTile* Create(ProjectTileType type);
    template <class T>
    static T* Create(ProjectTileType type)
    {
        return dynamic_cast<T*>(Create(type));
    }

    static int GetProjectTileCount(ProjectTileType type); // those in flight
    static void HideAll(ProjectTileType type);

    void OnCreated() override { instance.Set(this); }

private:
    friend class ProjectTile;
    static void Return(ProjectTile& returned);

    std::map<ProjectTileType, int> dictProjectTileCount;
};
