// PoolManager: hands out plain objects of a battle's map by template name; those switched off are used again.
#pragma once

#include "engine/objects/component.h"

#include <map>

class PoolManager final : public Component
{
public:
    static inline SceneInstance<PoolManager> instance;

    // Inactive: the caller places and activates it. None when there is no such template.
    static Object* Get(const std::string& name);

    void OnCreated() override { instance.Set(this); }

private:
    std::map<std::string, std::vector<Ref<Object>>> _resources;
};
