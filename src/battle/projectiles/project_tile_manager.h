// ProjectTileManager: the pool of a battle's projectiles.
#pragma once

#include "battle/projectiles/project_tile.h"
#include "core/pool/pool_generic.h"

extern template class PoolGeneric<ProjectTile, ProjectTileType>;

class ProjectTileManager final : public PoolGeneric<ProjectTile, ProjectTileType>
{
public:
    static inline SceneInstance<ProjectTileManager> instance;

    // Active: place it, then start it. Null outside battles and when the kind has no template, or one of another class.
    static ProjectTile* Create(ProjectTileType type);
    template <class T>
    static T* Create(ProjectTileType type);
    template <class T>
    static T* Create(ProjectTileType type, Vec2 position, Vec2 direction); // placed and turned

    static int GetProjectTileCount(ProjectTileType type); // those in flight
    static void HideAll(ProjectTileType type);
    static void HideAll(); // the next fight begins without what the last one has left

    void OnCreated() override { instance.Set(this); }

private:
    friend class ProjectTile;
    static void Return(ProjectTile& returned);

    std::map<ProjectTileType, std::vector<Ref<ProjectTile>>> inFlight;
};

template <class T>
T* ProjectTileManager::Create(ProjectTileType type)
{
    ProjectTile* created = Create(type);
    T* fitting = dynamic_cast<T*>(created);
    if (created && !fitting)
        created->Hide();
    return fitting;
}

template <class T>
T* ProjectTileManager::Create(ProjectTileType type, Vec2 position, Vec2 direction)
{
    T* created = Create<T>(type);
    if (created) {
        created->SetPos(position);
        created->Look(direction);
    }
    return created;
}
