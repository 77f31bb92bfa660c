/*
 * Builds portraits from the sprites of fighter templates. Figures maps each portrait name to a
 * template; Compose looks the name up, collects the sprites that the figure's "spr" object shows,
 * and places them in a square. Armed joins a hero and a weapon into one name, which Compose takes
 * apart at the same sign. A name without a figure gives an empty collage.
 */
#include "core/assets/portraits.h"

#include "engine/drawing/sprite.h"
#include "engine/lists.h"
#include "engine/templates/template.h"
#include "rules/charts/chart_manager.h"

#include <map>

namespace {

constexpr float kSmall = 128, kLarge = 512; // sides, the large ones for the lobby
constexpr float kMargin = 0.04f;
constexpr char kWith = '+'; // between a hero and his weapon

using Names = std::map<std::string, std::string, std::less<>>;

// The template whose figure a portrait shows, by the portrait's name.
const Names& Figures()
{
    static Names figures;
    static int revision = -1;
    // exchange stores the new revision and returns the old one, so the names are built anew only
    // when the charts have changed since the last call.
    if (std::exchange(revision, ChartManager::Revision()) == ChartManager::Revision())
        return figures;
    figures = [] {
        Names found;
        const auto add = [&](Chart chart, std::string_view figure, std::initializer_list<std::string_view> portraits) {
            for (const ChartRow& row : ChartManager::GetChart(chart)) {
                const std::string name(row.Text(figure));
                // emplace keeps the first entry, so for a name that comes twice the earlier row
                // counts, and units come before skins.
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

std::string Portraits::Armed(std::string_view portrait, std::string_view weapon)
{
    return weapon.empty() ? std::string(portrait) : std::string(portrait) + kWith + std::string(weapon);
}

Collage Portraits::Compose(std::string_view, std::string_view fullName)
{
    const size_t end = fullName.find(kWith);
    const std::string_view name = fullName.substr(0, end);
    const auto* figure = FindValue(Figures(), name);
    const Object* fighter = figure ? Templates::Find(*figure) : nullptr;
    const Object* look = fighter ? fighter->Find("spr") : nullptr;
    if (!look)
        return {};

    std::vector<const Sprite*> sprites = ShownSprites(*look);
    const Rect bounds = BoundsOf(sprites);
    float side = name.ends_with("_Lobby") ? kLarge : kSmall;
    // The longer side of the figure fills 92% of the picture: 117.76 of 128. Bounds and scale are
    // taken before the weapon is added, so it changes neither his size nor his place at the
    // centre.
    const float scale = side * (1 - 2 * kMargin) / std::max(bounds.Size().x, bounds.Size().y);

    const Object* hand = look->Find("body/hand/trWeapon");
    const Object* weapon = end != fullName.npos ? Templates::Find(fullName.substr(end + 1)) : nullptr;
    std::vector<const Sprite*> held;
    if (end != fullName.npos)
        side *= kArmedRoom;
    if (hand && weapon) { // which his fingers close around
        held = ShownSprites(*weapon);
        // Put just before the fist, so the stable sort below keeps the weapon under the fingers
        // where their order is equal. Without a fist it goes to the end.
        const auto fist = std::ranges::find(sprites, hand->Parent()->Find("fist"),
                                            [](const Sprite* sprite) { return sprite->object; });
        sprites.insert(fist, held.begin(), held.end());
    }
    std::ranges::stable_sort(sprites, {}, [](const Sprite* sprite) { return sprite->order; });
    const Vec2 origin = Vec2{side, side} * 0.5f - bounds.Center() * scale;
    const Transform whole{{scale, 0}, {0, scale}, origin};
    Collage collage{.size = {side, side}, .parts = {}};
    for (const Sprite* sprite : sprites) {
        const float unit = 1 / sprite->sprite.PixelsPerUnit();
        const Rect area = sprite->Area();
        // A flipped axis runs backwards from the far edge, so the picture still fills the same
        // area.
        const Transform pixels{{sprite->flipX ? -unit : unit, 0},
                               {0, sprite->flipY ? -unit : unit},
                               {sprite->flipX ? area.max.x : area.min.x, sprite->flipY ? area.max.y : area.min.y}};
        // The weapon's own places start from its template, so the hand's transform is applied on
        // top of them.
        const Transform place =
            Contains(held, sprite) ? hand->World() * sprite->object->World() : sprite->object->World();
        collage.parts.push_back({sprite->sprite, whole * place * pixels, sprite->color});
    }
    return collage;
}
