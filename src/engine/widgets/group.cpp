/*
 * Works out the window that a clip area leaves in the world, and whether the groups above an
 * object let its controls answer.
 */
#include "engine/widgets/group.h"

#include "engine/widgets/rect_transform.h"

void Group::Describe(TypeBuilder<Group>& type)
{
    FIELDS(type, alpha, interactable, hits);
}

void ClipArea::Describe(TypeBuilder<ClipArea>& type)
{
    FIELDS(type, inset);
}

Rect ClipArea::Window(const RectTransform& rect) const
{
    const Rect area = rect.WorldBounds();
    const float size = rect.Size().x;
    // The inset is in local units and scales with the width: 10 in a rectangle 200 wide that
    // covers 100 in the world gives 5.
    const Vec2 rim = Vec2{1, 1} * (size > 0 ? inset * area.Size().x / size : 0);
    return {area.min + rim, area.max - rim};
}

bool Interactable(const Object& object)
{
    for (const Object* at = &object; at; at = at->Parent())
        if (const auto* group = at->Get<Group>(); group && group->Enabled() && !group->interactable)
            return false;
    return true;
}
