#include "engine/widgets/group.h"

void Group::Describe(TypeBuilder<Group>& type)
{
    FIELDS(type, alpha, interactable, hits);
}

bool Interactable(const Object& object)
{
    for (const Object* at = &object; at; at = at->Parent())
        if (const auto* group = at->Get<Group>(); group && group->Enabled() && !group->interactable)
            return false;
    return true;
}
