#include "battle/fighters/figure.h"

#include "engine/drawing/sprite.h"
#include "rules/units/unit_helper.h"

const AtStart figures{[] { Types::Add<Figure>(); }};

namespace {

constexpr float kRimWidth = 0.035f; // units
constexpr Vec2 kAround[] = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};

void Gather(const Object& object, std::vector<Drawable*>& parts)
{
    if (!object.ActiveSelf())
        return;
    VisitDrawables(object, [&parts](Drawable& part) { parts.push_back(&part); });
    for (const Object* child : object.Children())
        Gather(*child, parts);
}

// The shape of all parts in one colour, a little to each side, shows around the whole figure.
void DrawRim(Painter& painter, const std::vector<Drawable*>& parts, Color color)
{
    for (const Drawable* part : parts) {
        const auto* sprite = dynamic_cast<const Sprite*>(part);
        if (!sprite || sprite->color.a <= 0)
            continue;
        Painter::Look look{.color = color.WithAlpha(sprite->color.a), .white = true};
        if (sprite->flipX)
            std::swap(look.part.min.x, look.part.max.x);
        for (const Vec2 side : kAround) {
            Transform place = sprite->object->World();
            place.origin += side * kRimWidth;
            painter.Quad(sprite->sprite, sprite->Area(), place, look);
        }
    }
}

} // namespace

void Figure::Describe(TypeBuilder<Figure>& type)
{
    FIELDS(type, color);
    DescribeSorting(type);
}

void Figure::Draw(Painter& painter)
{
    static std::vector<Drawable*> parts;
    parts.clear();
    for (const Object* child : object->Children())
        Gather(*child, parts);
    std::ranges::stable_sort(parts, {}, &Drawable::order);
    if (outline)
        DrawRim(painter, parts, UnitHelper::GetInGradeColor(*outline));
    painter.PushColor(color);
    for (Drawable* part : parts)
        part->Draw(painter);
    painter.PopColor();
}
