/*
 * Gives each Referable an id, counting up from 1, and a reusable slot that holds it, so that a
 * stale Ref finds 0 or another id there.
 */
#include "engine/objects/ref.h"

#include "engine/text/type_name.h"

#include <stdexcept>

namespace {
uint64_t lastId = 0;
} // namespace

Referable::Referable() : id(++lastId)
{
    if (freeSlots.empty()) {
        slot = static_cast<uint32_t>(living.size());
        living.push_back(id);
    } else {
        slot = freeSlots.back();
        freeSlots.pop_back();
        living[slot] = id;
    }
}

void Referable::Expire()
{
    // A second call would list the slot twice, for two owners.
    if (Expired())
        return;
    living[slot] = 0;
    freeSlots.push_back(slot);
}

void Referable::ThrowEmpty(const std::type_info& pointer)
{
    const std::string name = TypeName(pointer);
    throw std::logic_error("there is no " + name.substr(0, name.find('*')));
}
