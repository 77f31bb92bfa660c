/*
 * Settles the sizes and places of a tree of UI objects, widths before heights and parents before
 * children. On each axis an object first fits itself to its content, then its group arranges the
 * children, and only then does the walk go down. Children whose insides can wait are left out of
 * that walk and settled on their own afterwards, each in a new pass. Groups work from the requests
 * of their children, and a line group keeps the answers under the number of the pass, so that
 * arranging need not ask again.
 */
#include "engine/widgets/layout.h"

#include "engine/widgets/canvas.h"

namespace {

// Starts above the 0 in a fresh Asked, so that answers never given don't pass for current ones.
uint64_t pass = 1; // counts layouts: sizes that were asked for in an earlier one no longer hold

bool Fits(const Object& object, Axis axis)
{
    const auto* fit = object.Get<FitContent>();
    return fit && fit->Enabled() && Has(fit->axes, axis);
}

// Whether what is in a group's child can wait until the group and all around it are settled. Its widths can't when the
// group asks for heights, since texts answer by their widths.
bool CanWait(const LayoutGroup& group, const Object& child, Axis axis)
{
    return (axis == Axis::Y || !group.AsksChildren(Axis::Y)) && !child.Get<FitContent>();
}

class Layout
{
public:
    explicit Layout(bool newWithHidden) : withHidden(newWithHidden) {}

    void Settle(Object& root)
    {
        std::vector<LayoutGroup*> groups;
        // Settling a child below raises this again and so drops the answers of the groups around
        // it. By then those are arranged on both axes and need them no more.
        ++pass;
        LayOut(root, Axis::X, nullptr);
        // Only the walk for heights collects groups, so each one is listed once. Groups that it
        // doesn't reach lie inside children that wait, and are found when those are settled.
        LayOut(root, Axis::Y, &groups);
        for (const LayoutGroup* group : groups) { // their rows have places now
            const std::optional<Rect> window = withHidden ? std::nullopt : WindowOn(*group->object);
            // The places of the children are already set, so a row outside the window is skipped
            // only as far as its insides go. With hidden rows included there is no window and none
            // is skipped.
            for (Object* child : group->object->Children())
                if (child->ActiveSelf() && CanWait(*group, *child, Axis::Y) && !(window && IsOutside(*child, *window)))
                    Settle(*child);
        }
    }

private:
    // Leaves what can wait, and its groups in the list.
    static void LayOut(Object& object, Axis axis, std::vector<LayoutGroup*>* groups)
    {
        LayoutGroup* group = nullptr;
        if (auto* rect = object.Get<RectTransform>()) {
            rect->Follow();
            // Comes before the group is arranged, because Arrange shares out the rectangle as it
            // is at that moment.
            if (Fits(object, axis)) {
                Vec2 size = rect->Size();
                Along(size, axis) = RequestedSize(object, axis).preferred;
                rect->SetSize(size);
            }
            group = GroupOf(object);
            if (group)
                group->Arrange(axis);
        }
        if (group && groups)
            groups->push_back(group);
        for (Object* child : object.Children())
            if (child->ActiveSelf() && !(group && CanWait(*group, *child, axis)))
                LayOut(*child, axis, groups);
    }

    const bool withHidden;
};

} // namespace

void LayoutNow(Object& root)
{
    Layout(true).Settle(root);
}

void LayoutShown(Object& root)
{
    Layout(false).Settle(root);
}

LayoutGroup* GroupOf(const Object& object)
{
    // The first enabled group among the components counts; a disabled one is passed over, and null
    // means that the children keep their own places.
    for (Component* component : object.Components())
        if (component->Type().asLayoutGroup && component->Enabled())
            return component->Type().asLayoutGroup(*component);
    return nullptr;
}

// ---- Requests

void LayoutElement::Describe(TypeBuilder<LayoutElement>& type)
{
    FIELDS(type, minimum, preferred, flexible);
}

// Takes the largest answer of the enabled components for each value, then lets a LayoutElement
// replace what it sets. The element is applied after the loop, so its position among the
// components makes no difference.
SizeRequest RequestedSize(const Object& object, Axis axis)
{
    SizeRequest all;
    const LayoutElement* element = nullptr;
    for (Component* component : object.Components()) {
        if (!component->Enabled())
            continue;
        const TypeInfo& type = component->Type();
        if (type.asRequestsSize) {
            const SizeRequest request = type.asRequestsSize(*component)->RequestSize(axis);
            all.minimum = std::max(all.minimum, request.minimum);
            all.preferred = std::max(all.preferred, request.preferred);
            all.flexible = std::max(all.flexible, request.flexible);
        } else if (&type == &TypeOf<LayoutElement>())
            element = static_cast<const LayoutElement*>(component);
    }
    if (element) {
        const float minimum = Along(element->minimum, axis), preferred = Along(element->preferred, axis),
                    flexible = Along(element->flexible, axis);
        if (preferred >= 0) {
            all.preferred = preferred;
            // A smaller preferred size pulls the minimum down with it: components that ask for 50
            // to 80 and an element that prefers 30 give 30 for both. A minimum set by the element
            // is applied after this and wins.
            all.minimum = std::min(all.minimum, preferred);
        }
        if (minimum >= 0)
            all.minimum = minimum;
        if (flexible >= 0)
            all.flexible = flexible;
    }
    // Shrinking in a line and the clamp across it rely on the preferred size being no less than
    // the minimum.
    all.preferred = std::max(all.preferred, all.minimum);
    return all;
}

// ---- Groups

void LayoutGroup::Describe(TypeBuilder<LayoutGroup>& type)
{
    FIELDS(type, padding, align);
}

std::vector<RectTransform*> LayoutGroup::Children() const
{
    std::vector<RectTransform*> children;
    for (const Object* child : object->Children())
        if (child->ActiveSelf())
            if (auto* rect = child->Get<RectTransform>())
                children.push_back(rect);
    return children;
}

float LayoutGroup::Padding(Axis axis) const
{
    return axis == Axis::X ? padding.left + padding.right : padding.top + padding.bottom;
}

// Heights grow upwards but fromStart counts down from the top, hence the two signs. With the area
// starting at -50, a distance of 10 and a child reaching from -20 around its origin, x becomes -20
// and the child's left edge stands at -40. The child must have its final size on this axis before
// the call, since its edges are read here.
void LayoutGroup::Put(RectTransform& child, Axis axis, float fromStart) const
{
    const Rect area = LocalRect(*object), own = child.Local();
    Vec2 position = child.object->LocalPosition();
    if (axis == Axis::X)
        position.x = area.min.x + fromStart - own.min.x;
    else
        position.y = area.max.y - fromStart - own.max.y;
    child.object->SetLocalPosition(position);
}

void LineGroup::Describe(TypeBuilder<LineGroup>& type)
{
    type.Base<LayoutGroup>();
    FIELDS(type, spacing, control, stretch);
}

SizeRequest LineGroup::ChildRequest(const RectTransform& child, Axis axis) const
{
    if (!Has(control, axis)) {
        const float size =
            Fits(*child.object, axis) ? RequestedSize(*child.object, axis).preferred : Along(child.Size(), axis);
        return {size, size, 0};
    }
    SizeRequest request = RequestedSize(*child.object, axis);
    if (Has(stretch, axis))
        request.flexible = std::max(request.flexible, 1.0f);
    return request;
}

// What takes no room leaves no gap either.
float LineGroup::GapAfter(const SizeRequest& request) const
{
    return request.preferred > 0 || request.flexible > 0 ? spacing : 0;
}

SizeRequest LineGroup::Total(const std::vector<SizeRequest>& requests, Axis axis) const
{
    SizeRequest total;
    // Starts one gap short, since each child adds the gap after it and the last has none. Spacing
    // 10 with sizes 40, 0 and 60 gives -10 + 10 + 0 + 10 = 10, so 110 in all before padding.
    float gaps = -spacing;
    for (const SizeRequest& request : requests)
        if (axis == Line()) {
            total.minimum += request.minimum;
            total.preferred += request.preferred;
            total.flexible += request.flexible;
            gaps += GapAfter(request);
        } else {
            total.minimum = std::max(total.minimum, request.minimum);
            total.preferred = std::max(total.preferred, request.preferred);
            total.flexible = std::max(total.flexible, request.flexible);
        }
    // When no child takes room the gaps are left out, as they would still stand at minus one
    // spacing.
    const float free = Padding(axis) + (axis == Line() && total.preferred + total.flexible > 0 ? gaps : 0);
    total.minimum += free;
    total.preferred += free;
    return total;
}

const LineGroup::Asked& LineGroup::Ask(Axis axis) const
{
    // Refills the stored lists in place, so a reference from an earlier call for the same axis
    // shows the new answers.
    Asked& answers = asked[axis == Axis::Y];
    answers.children.clear();
    answers.requests.clear();
    for (const Object* child : object->Children())
        if (auto* rect = child->ActiveSelf() ? child->Get<RectTransform>() : nullptr) {
            answers.children.push_back(rect);
            answers.requests.push_back(ChildRequest(*rect, axis));
        }
    answers.pass = pass;
    return answers;
}

const LineGroup::Asked& LineGroup::AskOnce(Axis axis) const
{
    const Asked& answers = asked[axis == Axis::Y];
    // Only controlled children's answers are reused, and only within the pass that gathered them;
    // otherwise they are gathered again.
    return Has(control, axis) && answers.pass == pass ? answers : Ask(axis);
}

SizeRequest LineGroup::RequestSize(Axis axis) const
{
    return Total(Ask(axis).requests, axis);
}

void LineGroup::Arrange(Axis axis)
{
    axis == Line() ? ArrangeLine() : ArrangeAcross();
}

void LineGroup::ArrangeLine()
{
    const Axis line = Line();
    const auto& [children, requests, _] = AskOnce(line);
    const SizeRequest total = Total(requests, line);
    const float room = Along(LocalRect(*object).Size(), line);
    const float left = std::max(room - total.preferred, 0.0f);
    // When there is too little room, the children shrink from their preferred sizes towards their minimums.
    const float shrinkable = total.preferred - total.minimum;
    // Preferred 200, minimum 120 and room 160 give 40 / 80 = 0.5, so each child goes halfway to
    // its minimum. Below 120 the share stays at 1 and the children run over the end.
    const float shrink = shrinkable > 0 ? std::clamp((total.preferred - room) / shrinkable, 0.0f, 1.0f) : 0;

    const bool spread = Has(stretch, line) && !Has(control, line) && !children.empty();
    // Each child gets an equal slot of spare room: 60 left over for three children is 20 each, and
    // centred alignment puts 10 of it before the child.
    const float slotExtra = spread ? left / static_cast<float>(children.size()) : 0;
    // The vertical part counts from the bottom while the line runs from the top, so it is turned
    // round.
    const float start = line == Axis::X ? align.part.x : 1 - align.part.y; // part of the spare room before the children
    float at = line == Axis::X ? padding.left : padding.top;
    if (total.flexible == 0 && !spread)
        at += left * start;

    for (size_t i = 0; i < children.size(); ++i) {
        const SizeRequest& request = requests[i];
        float size = Lerp(request.preferred, request.minimum, shrink);
        // Spare room goes by share: 60 left over with flexible values 1 and 2 adds 20 and 40.
        if (total.flexible > 0)
            size += left * request.flexible / total.flexible;
        if (Has(control, line))
            line == Axis::X ? children[i]->SetWidth(size) : children[i]->SetHeight(size);
        Put(*children[i], line, at + slotExtra * start);
        at += size + slotExtra + GapAfter(request);
    }
}

void LineGroup::ArrangeAcross()
{
    const Axis across = Line() == Axis::X ? Axis::Y : Axis::X;
    const float room = Along(LocalRect(*object).Size(), across) - Padding(across);
    const float start = across == Axis::X ? align.part.x : 1 - align.part.y;
    const auto& [children, requests, _] = AskOnce(across);
    for (size_t i = 0; i < children.size(); ++i) {
        RectTransform* child = children[i];
        const SizeRequest& request = requests[i];
        float size = request.preferred;
        if (Has(control, across)) {
            // A flexible child fills the room. Others take it only within their limits: with 20 to
            // 60 asked for, room of 100 gives 60, 40 gives 40 and 10 gives 20, which then sticks
            // out.
            size = request.flexible > 0 ? std::max(room, request.minimum)
                                        : std::clamp(room, request.minimum, request.preferred);
            across == Axis::X ? child->SetWidth(size) : child->SetHeight(size);
        }
        Put(*child, across, (across == Axis::X ? padding.left : padding.top) + (room - size) * start);
    }
}

void GridGroup::Describe(TypeBuilder<GridGroup>& type)
{
    type.Base<LayoutGroup>();
    FIELDS(type, cell, spacing, columns);
}

int GridGroup::Columns() const
{
    if (columns > 0)
        return columns;
    // The last column needs no gap after it, so one spacing is added to the room: width 320 with
    // cells of 100 and spacing 10 gives 330 / 110 = 3 columns. The small addition keeps a rounding
    // error from losing a column that just fits, and the result is at least 1 because callers
    // divide by it.
    const float room = LocalRect(*object).Size().x - Padding(Axis::X) + spacing.x;
    return std::max(static_cast<int>(room / std::max(cell.x + spacing.x, 1.0f) + 0.001f), 1);
}

SizeRequest GridGroup::RequestSize(Axis axis) const
{
    const int count = static_cast<int>(Children().size());
    const auto length = [&](int cells) {
        const auto n = static_cast<float>(cells);
        return Padding(axis) + n * Along(cell, axis) + std::max(n - 1, 0.0f) * Along(spacing, axis);
    };
    if (axis == Axis::Y) {
        // Rounds up to whole lines: 7 children in 3 columns need (7 + 2) / 3 = 3. Without a fixed
        // number of columns this reads the present width, so the width must be settled before the
        // height is asked for.
        const float height = length((count + Columns() - 1) / Columns());
        return {height, height, 0};
    }
    // Without fixed columns the grid can shrink to one cell but prefers all cells in one line.
    // With them it asks for the full number, even when there are fewer children.
    return {length(columns > 0 ? columns : std::min(count, 1)), length(columns > 0 ? columns : count), 0};
}

void GridGroup::Arrange(Axis axis)
{
    const std::vector<RectTransform*> children = Children();
    const int inLine = Columns();
    const int lines = (static_cast<int>(children.size()) + inLine - 1) / inLine;
    // A single line that isn't full is aligned by the cells it has; with several lines, a short
    // last one starts at the same edge as the others.
    const int shown = axis == Axis::X ? std::min(inLine, static_cast<int>(children.size())) : lines;
    const float step = Along(cell + spacing, axis);
    // One spacing is given back, since each step includes a gap and the last cell has none: room
    // 340 with three steps of 110 leaves 340 - 330 + 10 = 20.
    const float left = Along(LocalRect(*object).Size(), axis) - Padding(axis) - static_cast<float>(shown) * step +
                       Along(spacing, axis);
    const float first =
        (axis == Axis::X ? padding.left : padding.top) + left * (axis == Axis::X ? align.part.x : 1 - align.part.y);
    for (int i = 0; i < static_cast<int>(children.size()); ++i) {
        axis == Axis::X ? children[i]->SetWidth(cell.x) : children[i]->SetHeight(cell.y);
        const int place = axis == Axis::X ? i % inLine : i / inLine;
        Put(*children[i], axis, first + static_cast<float>(place) * step);
    }
}
