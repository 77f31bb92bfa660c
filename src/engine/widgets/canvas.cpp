/*
 * Turns the active canvases into one flat list of elements, back to front. Drawing reads it
 * forwards and pointer hits read it backwards, so what is seen on top is also hit first. Each
 * UiElements call rebuilds the list from the object tree, handing tint, hits and clip down on the
 * way. LayoutUi comes before PaintUi in a frame, so that the rectangles are settled when clips are
 * taken from them.
 */
#include "engine/widgets/canvas.h"

#include "engine/device/screen.h"
#include "engine/drawing/painter.h"
#include "engine/objects/world.h"
#include "engine/widgets/group.h"
#include "engine/widgets/layout.h"
#include "engine/widgets/rect_transform.h"

namespace {

constexpr float kOverhang = 200; // by which small rows may have parts beyond their rectangle

// Raw pointers in the order of enabling, not of the tree, which is why RootCanvases sorts.
// OnDisabled has to take a canvas out again, or the list would keep a dead pointer.
std::vector<Canvas*> canvases; // active ones

const Canvas* CanvasAbove(const Object& object)
{
    return object.Parent() ? object.Parent()->GetAbove<Canvas>() : nullptr;
}

// Sibling numbers from the root down.
std::vector<int> TreePlace(const Object& object)
{
    std::vector<int> place;
    // The root adds 1 if it is the persistent root and 0 if not, so persistent canvases sort after
    // the others. An object with sibling index 2 under an ordinary root gives {0, 2}.
    for (const Object* at = &object; at; at = at->Parent())
        place.push_back(at->Parent() ? at->SiblingIndex() : at == &World::PersistentRoot());
    std::ranges::reverse(place);
    return place;
}

// Those that lie in no other, in tree order.
std::vector<Canvas*> RootCanvases()
{
    std::vector<std::pair<std::vector<int>, Canvas*>> roots;
    for (Canvas* canvas : canvases)
        if (!CanvasAbove(*canvas->object))
            roots.emplace_back(TreePlace(*canvas->object), canvas);
    std::ranges::sort(roots);
    std::vector<Canvas*> sorted;
    for (const auto& [place, canvas] : roots)
        sorted.push_back(canvas);
    return sorted;
}

bool HoldsCanvas(const Object& object)
{
    return std::ranges::any_of(canvases, [&](const Canvas* canvas) { return canvas->object->IsBelow(object); });
}

// Walks the canvases and gathers what they show, one list for each canvas, nested ones included. The lists stay from
// frame to frame, so that nothing is allocated.
class Gatherer
{
public:
    const std::vector<UiElement>& Gather()
    {
        used = 0;
        for (const Canvas* canvas : RootCanvases())
            Enter(*canvas, {});
        std::vector<const Layer*> sorted;
        // Pointers are taken only after the walk, since Enter may grow the vector and move its
        // layers.
        for (size_t i = 0; i < used; ++i)
            sorted.push_back(&layers[i]);
        // Stable, so layers of equal order stay as the walk met them. A nested canvas with its
        // parent's order still comes after all of the parent's own elements, even those of later
        // siblings.
        std::ranges::stable_sort(sorted, {}, &Layer::order);
        all.clear();
        for (const Layer* layer : sorted)
            all.insert(all.end(), layer->elements.begin(), layer->elements.end());
        return all;
    }

private:
    struct Layer
    {
        int order = 0;
        std::vector<UiElement> elements{};
    };
    struct Context // handed down
    {
        Color tint{};
        bool hits = true;
        std::optional<Rect> clip{};
    };

    // Only the clip is dropped here. Tint and hits still reach into a nested canvas, so a lifted
    // object stays dimmed or blocked by what is above it.
    void Enter(const Canvas& canvas, Context context)
    {
        context.clip.reset();
        if (used == layers.size())
            layers.emplace_back();
        layers[used].order = canvas.order;
        layers[used].elements.clear();
        // The index is fixed before the walk goes down, so nested canvases take the next slots. An
        // index outlives a move of the layers, a reference would not.
        Visit(*canvas.object, context, used++);
    }

    // The context comes by value: what an object changes holds for itself and what is below it,
    // not for its siblings.
    void Visit(Object& object, Context context, size_t layer)
    {
        std::optional<Rect> window; // for what is below
        // This pass ends before anything is gathered, so a tint, group or clip also holds for
        // components that stand before it on the same object.
        for (Component* component : object.Components()) {
            if (!component->ActiveAndEnabled())
                continue;
            const TypeInfo& type = component->Type();
            if (type.asTintsBelow)
                context.tint = context.tint * type.asTintsBelow(*component)->TintBelow();
            if (&type == &TypeOf<Group>())
                context.hits &= static_cast<const Group*>(component)->hits;
            else if (&type == &TypeOf<ClipArea>())
                if (const auto* rect = object.Get<RectTransform>()) {
                    const Rect area = rect->WorldBounds();
                    context.clip = context.clip ? Intersect(*context.clip, area) : area;
                    // The object itself is cut at its full rectangle, its children at this window,
                    // so it is kept aside until the object's own elements are in.
                    window = Intersect(*context.clip, static_cast<const ClipArea*>(component)->Window(*rect));
                }
        }
        bool isWhole = false; // a view of figures draws what is below it by itself
        for (Component* component : object.Components()) {
            if (!component->ActiveAndEnabled())
                continue;
            const TypeInfo& type = component->Type();
            Drawable* drawable = type.asDrawable ? type.asDrawable(*component) : nullptr;
            HitArea* hitArea = context.hits && type.asHitArea ? type.asHitArea(*component) : nullptr;
            if (drawable || hitArea)
                layers[layer].elements.push_back({&object, drawable, hitArea, context.tint, context.clip});
            isWhole |= drawable && drawable->DrawsBelow();
        }
        if (isWhole)
            return;
        if (window)
            context.clip = window;
        // A canvas inside a row escapes the clip and may show while its row is far outside, so
        // rows are skipped only when there is none.
        const bool hasHiddenRows = context.clip && GroupOf(object) && !HoldsCanvas(object);
        for (Object* child : object.Children()) {
            if (!child->ActiveInHierarchy() || (hasHiddenRows && IsOutside(*child, *context.clip)))
                continue;
            // A switched-off canvas counts as a plain object and stays in its parent's layer.
            if (const auto* canvas = child->Get<Canvas>(); canvas && canvas->Enabled())
                Enter(*canvas, context);
            else
                Visit(*child, context, layer);
        }
    }

    std::vector<Layer> layers;
    size_t used = 0;
    std::vector<UiElement> all;
};

} // namespace

// ---- Canvas

void Canvas::OnCreated()
{
    object->drawnByOverlay = true;
    Fit();
}

void Canvas::OnEnabled()
{
    canvases.push_back(this);
    Fit();
}

void Canvas::OnDisabled()
{
    std::erase(canvases, this);
}

void Canvas::Fit()
{
    if (CanvasAbove(*object))
        return;
    auto& rect = object->GetOrAdd<RectTransform>();
    rect.SetAnchors({}, {});
    rect.SetSize(Screen::Size());
    // Puts the lower left corner at the origin: a 1000 × 600 window with pivot (0.5, 0.5) gives
    // position (500, 300).
    object->SetPosition(Screen::Size() * rect.Anchors().pivot);
}

void SetOrder(Object& object, int order)
{
    object.GetOrAdd<Canvas>().order = order;
}

void ClearOrder(Object& object)
{
    auto* canvas = object.Get<Canvas>();
    if (!canvas)
        return;
    // A nested canvas goes away, which puts the object back into its parent's order and clip. A
    // root has to keep its canvas to be drawn at all, so only its number is reset.
    if (CanvasAbove(object))
        Remove(canvas);
    else
        canvas->order = 0;
}

// ---- The whole UI

const std::vector<UiElement>& UiElements()
{
    // One gatherer serves all callers, and UiUnder gathers too, so neither may be called while a
    // loop over the list is running.
    static Gatherer gatherer;
    return gatherer.Gather();
}

std::optional<Rect> WindowOn(const Object& list)
{
    std::optional<Rect> window;
    for (const Object* at = &list; at; at = at->Parent()) {
        const auto* clip = at->Get<ClipArea>();
        const auto* rect = at->Get<RectTransform>();
        if (clip && clip->Enabled() && rect)
            window = window ? Intersect(*window, clip->Window(*rect)) : clip->Window(*rect);
        // Checked after the clip, so a clip on the canvas object itself still counts, just as in
        // the Gatherer.
        if (const auto* canvas = at->Get<Canvas>(); canvas && canvas->Enabled())
            break;
    }
    return window && !HoldsCanvas(list) ? window : std::nullopt;
}

bool IsOutside(const Object& row, const Rect& window)
{
    const auto* rect = row.Get<RectTransform>();
    if (!rect)
        return false;
    const Rect area = rect->WorldBounds();
    // A row 80 high gets a margin of 200 and one 300 high a margin of 300; it is outside only once
    // it is farther off than that.
    const Vec2 margin = Max(area.Size(), {kOverhang, kOverhang});
    return area.max.x + margin.x < window.min.x || area.min.x - margin.x > window.max.x ||
           area.max.y + margin.y < window.min.y || area.min.y - margin.y > window.max.y;
}

std::vector<Object*> UiUnder(Vec2 position)
{
    std::vector<Object*> found;
    const std::vector<UiElement>& elements = UiElements();
    for (auto element = elements.rbegin(); element != elements.rend(); ++element) {
        const Transform& world = element->object->World();
        // An object scaled to nothing has no inverse transform, so it is sorted out before Hits.
        // Elements of one object are neighbours in the list, so looking at the last one found is
        // enough to report it once.
        if (element->hitArea && Cross(world.x, world.y) != 0 && (!element->clip || element->clip->Contains(position)) &&
            (found.empty() || found.back() != element->object) && element->hitArea->Hits(position))
            found.push_back(element->object);
    }
    return found;
}

void LayoutUi()
{
    for (Canvas* canvas : RootCanvases()) {
        canvas->Fit();
        LayoutShown(*canvas->object);
    }
}

void PaintUi(Painter& painter)
{
    for (const UiElement& element : UiElements()) {
        if (!element.drawable)
            continue;
        if (element.clip)
            painter.PushClip(*element.clip);
        painter.PushColor(element.tint);
        element.drawable->Draw(painter);
        painter.PopColor();
        if (element.clip)
            painter.PopClip();
    }
}
