/*
 * Puts instances of templates under the object as children, switches off their bodies and
 * colliders, and paints them in a space that is scaled about the object's position.
 */
#include "engine/drawing/figure_view.h"

#include "engine/drawing/drawing.h"
#include "engine/physics/body.h"
#include "engine/physics/collider.h"

void FigureView::OnCreated()
{
    Quiet(*object);
}

void FigureView::Quiet(const Object& figure)
{
    for (Body* body : figure.AllBelow<Body>())
        body->SetSimulated(false);
    for (Collider* collider : figure.AllBelow<Collider>())
        collider->SetEnabled(false);
}

Ref<Object> FigureView::Show(std::string_view templateName, bool active)
{
    while (!object->Children().empty())
        Destroy(object->Children().back());
    return Add(templateName, active);
}

Ref<Object> FigureView::Add(std::string_view templateName, bool active)
{
    // Made inactive, so that Quiet reaches its bodies and colliders before it becomes active.
    const Ref<Object> figure = Instantiate(templateName, object, {.active = false});
    if (!figure)
        return nullptr;
    figure->SetLocalPosition({});
    Quiet(*figure);
    figure->SetActive(active);
    return figure;
}

void FigureView::Draw(Painter& painter)
{
    // Grows about the object, so figures keep their own measures and the object keeps its rectangle.
    const Vec2 origin = object->Position();
    // With scale 100 and the object at (3, 2) the offset is (-297, -198): (3, 2) stays where it
    // is, and (4, 2) lands at (103, 2).
    painter.PushSpace({{scale, 0}, {0, scale}, origin - origin * scale});
    Drawing::PaintBelow(painter, *object);
    painter.PopSpace();
}
