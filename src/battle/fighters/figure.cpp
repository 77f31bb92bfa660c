#include "battle/fighters/figure.h"

#include "engine/drawing/sprite.h"
#include "engine/time/time.h"
#include "rules/units/unit_helper.h"

#include <numbers>

const AtStart figures{[] { Types::Add<Figure>(); }};

namespace {

constexpr float kRimWidth = 0.035f; // units
constexpr Vec2 kAround[] = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};

// A blow is shown for so many seconds. Everything about it is drawn only: the fighter stays where it is.
constexpr float kBlow = 0.16f;
constexpr float kPushed = 0.16f, kWidened = 0.2f, kFlattened = 0.16f;
constexpr float kSparks = 0.8f, kHardSparks = 1.25f; // size
constexpr Vec2 kChest{0.04f, 0.42f};                 // of a figure
constexpr float kToAttacker = 0.2f;

Transform Enlarged(Vec2 feet, float by)
{
    return {{by, 0}, {0, by}, feet - feet * by};
}

// Pressed and pushed, with its feet on the ground.
Transform GivingWay(Vec2 feet, Vec2 blow, float force)
{
    const float strength = blow.Length() * force;
    const Vec2 scale{1 + kWidened * strength, 1 - kFlattened * strength};
    return {{scale.x, 0}, {0, scale.y}, feet - scale * feet + blow * (kPushed * force)};
}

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

void Figure::Strike(const Component* attacker, float force, bool isHardBlow)
{
    constexpr float kOtherwise = 77; // degrees, so that no sparks look like the last ones
    if (IsStruck())                  // one blow at a time: in a crowd the figure would never stand still
        return;
    struckAt = Time::SceneTime();
    lastBlow = attacker ? (object->Position() - attacker->object->Position()).Normalized() * force : Vec2{};
    isHard = isHardBlow;
    sparksTurn += kOtherwise;
}

bool Figure::IsStruck() const
{
    return Time::SceneTime() - struckAt < kBlow;
}

void Figure::DrawSparks(Painter& painter, float part) const
{
    static const SpriteRef sparks = Sprites::Find("Effect/Hit");
    constexpr float kBegins = 0.3f; // the sparks' size follows half a sine wave, from this part of it on
    const float swing = std::sin(std::numbers::pi_v<float> * Lerp(kBegins, 1.0f, part));
    const float size = (isHard ? kHardSparks : kSparks) * std::sqrt(object->Scale().y) * swing;
    const Vec2 right = Vec2::FromAngle(sparksTurn) * size, half = sparks.Size() / sparks.PixelsPerUnit() * 0.5f;
    const Vec2 place = object->World().Apply(kChest) - lastBlow * kToAttacker;
    painter.Quad(sparks, {-half, half}, {right, {-right.y, right.x}, place});
}

void Figure::Draw(Painter& painter)
{
    const bool isStruck = IsStruck();
    const float part = static_cast<float>(Time::SceneTime() - struckAt) / kBlow;
    painter.PushSpace(Enlarged(object->Position(), enlarged));
    if (isStruck)
        painter.PushSpace(GivingWay(object->Position(), lastBlow, (1 - part) * (1 - part)));
    static std::vector<Drawable*> parts;
    parts.clear();
    for (const Object* child : object->Children())
        Gather(*child, parts);
    std::ranges::stable_sort(parts, {}, &Drawable::order);
    if (outline)
        DrawRim(painter, parts, UnitHelper::GetInGradeColor(*outline));
    painter.PushColor(color);
    for (Drawable* drawable : parts)
        drawable->Draw(painter);
    painter.PopColor();
    if (isStruck) {
        DrawSparks(painter, part);
        painter.PopSpace();
    }
    painter.PopSpace();
}
