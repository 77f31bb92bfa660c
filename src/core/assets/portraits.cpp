#include "core/assets/portraits.h"

#include "engine/drawing/sprite.h"
#include "engine/lists.h"
#include "engine/templates/template.h"
#include "rules/charts/chart_manager.h"

#include <map>

namespace {

constexpr float kSmall = 128, kLarge = 512; // sides, the large ones for the lobby
constexpr float kMargin = 0.04f;

using Names = std::map<std::string, std::string, std::less<>>;

// The template whose figure a portrait shows, by the portrait's name.
const Names& Figures()
{
    static Names figures;
    static int revision = -1;
    if (std::exchange(revision, ChartManager::Revision()) == ChartManager::Revision())
        return figures;
    figures = [] {
        Names found;
        const auto add = [&](Chart chart, std::string_view figure, std::initializer_list<std::string_view> portraits) {
            for (const ChartRow& row : ChartManager::GetChart(chart)) {
                const std::string name(row.Text(figure));
                found.emplace(name, name);
                found.emplace("Miniicon_" + name, name);
                for (const std::string_view portrait : portraits)
                    found.emplace(row.Text(portrait), name);
            }
        };
        add(Chart::Chart_Unit, "Resource", {"Image", "LobbyImage", "BuffImage", "Reward"});
        add(Chart::Chart_Skin, "Prefab", {"Image"});
        found.erase("");
        return found;
    }();
    return figures;
}

} // namespace

bool Portraits::IsPortrait(std::string_view name)
{
    return Figures().contains(name);
}

Collage Portraits::Compose(std::string_view, std::string_view name)
{
    const auto* figure = FindValue(Figures(), name);
    const Object* fighter = figure ? Templates::Find(*figure) : nullptr;
    const Object* look = fighter ? fighter->Find("spr") : nullptr;
    if (!look)
        return {};

    std::vector<const Sprite*> sprites = ShownSprites(*look);
    std::ranges::stable_sort(sprites, {}, [](const Sprite* sprite) { return sprite->order; });

    const Rect bounds = BoundsOf(sprites);
    const float side = name.ends_with("_Lobby") ? kLarge : kSmall;
    const float scale = side * (1 - 2 * kMargin) / std::max(bounds.Size().x, bounds.Size().y);
    const Vec2 origin = Vec2{side, side} * 0.5f - bounds.Center() * scale;
    const Transform whole{{scale, 0}, {0, scale}, origin};
    Collage collage{.size = {side, side}, .parts = {}};
    for (const Sprite* sprite : sprites) {
        const float unit = 1 / sprite->sprite.PixelsPerUnit();
        const Rect area = sprite->Area();
        const Transform pixels{{sprite->flipX ? -unit : unit, 0},
                               {0, sprite->flipY ? -unit : unit},
                               {sprite->flipX ? area.max.x : area.min.x, sprite->flipY ? area.max.y : area.min.y}};
        collage.parts.push_back({sprite->sprite, whole * sprite->object->World() * pixels, sprite->color});
    }
    return collage;
}
