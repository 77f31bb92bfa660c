// Each frame the tree is walked once. What can be seen goes into a list that is sorted by (layer, order, height, place
// in the tree); a SortGroup is one entry of that list and has a sorted list of its own. Then each camera paints the
// entries of its layers.

#include "engine/drawing/drawing.h"

#include "engine/assets/asset_root.h"
#include "engine/device/log.h"
#include "engine/device/screen.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/drawable.h"
#include "engine/drawing/sort_group.h"
#include "engine/objects/world.h"
#include "engine/widgets/group.h"

#include <pugixml.hpp>

namespace {

// A group refers to its entries by index, as `sorted` still grows while the walk goes on and may
// move in memory.
struct Entry
{
    SortingLayer layer;
    int order;
    float height; // lower ones are in front
    int place;    // in the tree
    int objectLayer;
    Drawable* drawable; // none for a group
    int first, count;   // the group's entries in `sorted`
    Color tint;         // of the groups above
};

// No two entries of a walk share a place, so the order is complete and std::sort, which isn't
// stable, cannot make equal ones flicker between frames.
bool IsBehind(const Entry& a, const Entry& b)
{
    if (a.layer != b.layer)
        return a.layer < b.layer;
    if (a.order != b.order)
        return a.order < b.order;
    if (a.height != b.height)
        return a.height > b.height;
    return a.place < b.place;
}

// `gathered` works as a stack: a group sorts away what was added since it began, then leaves a
// single entry for itself. Inner groups are therefore finished before outer ones, and the entries
// outside any group come last in `sorted`, from `top` to its end.
class Walk
{
public:
    void Run(const Object& root, bool asGroup = false)
    {
        gathered.clear();
        sorted.clear();
        place = 0;
        Visit(root, asGroup, {});
        top = Sort(0);
    }

    void Paint(Painter& painter, LayerMask layers) const
    {
        Paint(painter, layers, top, static_cast<int>(sorted.size()));
    }

private:
    void Visit(const Object& object, bool inGroup, Color tint)
    {
        // This leaves out all that is below the object as well.
        if (!object.ActiveInHierarchy() || object.drawnByOverlay)
            return;
        const SortGroup* group = nullptr;
        bool isWhole = false;
        const size_t start = gathered.size();
        // Taken before the components and children get theirs, so a group stands where its object
        // does in the tree.
        const int ownPlace = place++;
        // A pass of its own, because a component that tints may come after one that is drawn.
        for (Component* component : object.Components())
            if (component->Type().asTintsBelow && component->ActiveAndEnabled())
                tint = tint * component->Type().asTintsBelow(*component)->TintBelow();
        for (Component* component : object.Components()) {
            if (!component->ActiveAndEnabled())
                continue;
            const TypeInfo& type = component->Type();
            if (type.asDrawable) {
                Drawable& drawable = *type.asDrawable(*component);
                isWhole |= drawable.DrawsBelow();
                // The height stays 0 for now: a SortGroup may still follow among the components.
                gathered.push_back(
                    {drawable.sortingLayer, drawable.order, 0, place++, object.Layer(), &drawable, 0, 0, tint});
            } else if (&type == &TypeOf<SortGroup>())
                group = static_cast<const SortGroup*>(component);
        }
        // Within a group only layer, order and tree count. Outside, an object at y = 2 is painted
        // before one at y = 1 of the same layer and order.
        const float height = inGroup ? 0 : object.Position().y;
        // Has to come before the children are visited, or they would get this object's height too.
        if (!group)
            for (size_t i = start; i < gathered.size(); ++i)
                gathered[i].height = height;
        if (!isWhole)
            for (const Object* child : object.Children())
                Visit(*child, inGroup || group, tint);
        if (!group)
            return;
        // With 7 gathered, 3 of them from before this object, and 10 sorted, 4 move over: `first`
        // is 10 and `count` 4. The group's own entry then becomes the fourth gathered.
        const int first = Sort(start);
        gathered.push_back({group->sortingLayer,
                            group->order,
                            height,
                            ownPlace,
                            object.Layer(),
                            nullptr,
                            first,
                            static_cast<int>(sorted.size()) - first,
                            {}});
    }

    // Moves what was gathered since `start` to the sorted lists; gives its first place there.
    int Sort(size_t start)
    {
        const auto begin = gathered.begin() + static_cast<ptrdiff_t>(start);
        std::sort(begin, gathered.end(), IsBehind);
        const int first = static_cast<int>(sorted.size());
        sorted.insert(sorted.end(), begin, gathered.end());
        gathered.erase(begin, gathered.end());
        return first;
    }

    // A group is entered whatever its layer is; the mask is asked for each drawable in it, so a
    // camera can show a part of a group.
    void Paint(Painter& painter, LayerMask layers, int first, int end) const
    {
        for (int i = first; i < end; ++i) {
            const Entry& entry = sorted[i];
            if (!entry.drawable)
                Paint(painter, layers, entry.first, entry.first + entry.count);
            else if (layers.Has(entry.objectLayer)) {
                painter.PushColor(entry.tint);
                entry.drawable->Draw(painter);
                painter.PopColor();
            }
        }
    }

    std::vector<Entry> gathered, sorted;
    int place = 0, top = 0;
};

struct Overlay
{
    int order;
    std::function<void(Painter&)> paint;
};
// Made at first use, so overlays can be added even while other globals are being initialised.
std::vector<Overlay>& Overlays()
{
    static std::vector<Overlay> overlays;
    return overlays;
}

// Read once. A file that fails to load is logged and leaves no names, so each lookup gives index
// 0.
const std::vector<std::string>& SortingLayerNames()
{
    static const auto names = [] {
        std::vector<std::string> found;
        pugi::xml_document file;
        const std::string path = AssetRoot() / "settings/SortingLayers.xml";
        if (const auto result = file.load_file(path.c_str()); !result)
            Log::Error("{}: {}", path, result.description());
        for (const pugi::xml_node& layer : file.child("SortingLayers").children("Layer"))
            found.emplace_back(layer.attribute("name").value());
        return found;
    }();
    return names;
}

} // namespace

SortingLayer SortingLayer::Find(std::string_view name)
{
    SortingLayer layer;
    ValueText<SortingLayer>::Read(name, layer);
    return layer;
}

// For the names Back, Default, Front the indices are -1, 0 and 1. An unknown name still sets 0,
// which Find relies on, and gives false.
bool ValueText<SortingLayer>::Read(std::string_view text, SortingLayer& value)
{
    const auto& names = SortingLayerNames();
    const auto found = std::ranges::find(names, text);
    value.index = found == names.end() ? 0 : static_cast<int>(found - std::ranges::find(names, "Default"));
    return found != names.end();
}

void Drawing::AddOverlay(int order, std::function<void(Painter&)> paint)
{
    // Behind those of equal order, so the one added later is painted over them.
    const auto after = std::ranges::upper_bound(Overlays(), order, {}, &Overlay::order);
    Overlays().insert(after, {order, std::move(paint)});
}

void Drawing::Paint(Painter& painter, Vec2 screenPixels)
{
    painter.Begin(screenPixels);
    // Static to keep the memory of their lists from frame to frame.
    static Walk scene, persistent;
    if (!Camera::Shown().empty()) {
        scene.Run(World::SceneRoot());
        persistent.Run(World::PersistentRoot());
    }
    for (const Camera* camera : Camera::Shown()) {
        const Rect view = camera->View();
        const Vec2 corner = camera->viewport.min * screenPixels, area = camera->viewport.Size() * screenPixels;
        const Vec2 scale{area.x / view.Size().x, area.y / view.Size().y};
        // World y goes up and pixel y down, hence the minus. On 1080 × 1920 pixels with a view
        // from (-2.8125, -5) to (2.8125, 5) the scale is 192, and the world's origin falls on
        // pixel (540, 960).
        painter.SetSpace({{scale.x, 0},
                          {0, -scale.y},
                          {corner.x - view.min.x * scale.x, screenPixels.y - corner.y + view.min.y * scale.y}},
                         view);
        if (camera->background.a > 0)
            painter.Quad({}, view, {}, {.color = camera->background});
        // The persistent objects cover those of the scene, whatever their sorting layers.
        scene.Paint(painter, camera->layers);
        persistent.Paint(painter, camera->layers);
    }
    const float scale = Screen::PixelsPerUnit();
    for (const Overlay& overlay : Overlays()) {
        painter.SetSpace({{scale, 0}, {0, -scale}, {0, screenPixels.y}}, {{0, 0}, screenPixels / scale});
        overlay.paint(painter);
    }
}

// Children are sorted one by one and painted in tree order, so no sorting layer lifts something
// over a later sibling of the child it is in. The Walk is local, so a call from within a Draw
// leaves the lists being painted alone.
void Drawing::PaintBelow(Painter& painter, const Object& object)
{
    Walk walk;
    for (const Object* child : object.Children()) {
        walk.Run(*child, true);
        walk.Paint(painter, {~0u});
    }
}
