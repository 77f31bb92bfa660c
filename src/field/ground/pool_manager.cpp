/*
 * Finds an inactive object among those made from a template, or instantiates one more under the
 * manager.
 */
#include "field/ground/pool_manager.h"

const AtStart poolManager{[] { Types::Add<PoolManager>(); }};

Object* PoolManager::Get(const std::string& name)
{
    if (!instance)
        return nullptr;
    auto& made = instance->_resources[name];
    std::erase(made, nullptr);
    // An object counts as free until it is activated, so two calls in a row can return the same
    // one.
    for (const Ref<Object>& free : made)
        if (!free->ActiveSelf())
            return free;
    const Ref<Object> created = Instantiate(name, instance->object, {.active = false});
    if (created)
        made.push_back(created);
    return created;
}
