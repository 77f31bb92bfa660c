/*
 * Hands out projectiles by kind and lists those in flight, so that they can be counted and hidden
 * together. Create shows one and lists it; its Hide comes back through Return, which takes it off
 * the list and gives it to the pool.
 */
#include "battle/projectiles/project_tile_manager.h"

const AtStart projectTileManager{[] { Types::Add<ProjectTileManager>(); }};

template class PoolGeneric<ProjectTile, ProjectTileType>;

ProjectTile* ProjectTileManager::Create(ProjectTileType type)
{
    ProjectTile* created = instance ? instance->Get(type) : nullptr;
    if (!created)
        return nullptr;
    created->Show(type);
    instance->inFlight[type].emplace_back(created);
    return created;
}

void ProjectTileManager::Return(ProjectTile& returned)
{
    if (!instance)
        return;
    const ProjectTileType type = returned.GetProjectTileType();
    // Entries whose projectile no longer exists are dropped along with the returned one.
    std::erase_if(instance->inFlight[type], [&](const auto& flying) { return !flying || flying == &returned; });
    if (returned.object->Parent() != instance->object) // an owner has carried it
        returned.object->SetParent(instance->object);
    instance->PoolGeneric::Return(returned, type);
}

int ProjectTileManager::GetProjectTileCount(ProjectTileType type)
{
    if (!instance)
        return 0;
    return static_cast<int>(std::ranges::count_if(instance->inFlight[type], [](const auto& flying) { return flying; }));
}

void ProjectTileManager::HideAll(ProjectTileType type)
{
    if (!instance)
        return;
    // Walks a copy, because each Hide erases from the original list through Return.
    const auto flying = instance->inFlight[type];
    for (const Ref<ProjectTile>& projectile : flying)
        if (projectile)
            projectile->Hide();
}

void ProjectTileManager::HideAll()
{
    if (instance)
        for (const auto& [type, flying] : instance->inFlight)
            HideAll(type);
}
