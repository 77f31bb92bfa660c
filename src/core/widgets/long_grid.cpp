/*
 * Turns the parts into rows with fixed tops and heights, and keeps objects only for the rows near
 * the view. Show computes the rows; on each late frame ShowWindow finds the range in view by
 * binary search, which needs them sorted from top to bottom, puts away what has left it and places
 * what is new. Objects put away are hidden and wait in one of two spare lists until Take hands
 * them out again.
 */
#include "core/widgets/long_grid.h"

#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "engine/text/label.h"
#include "engine/widgets/rect_transform.h"

#include <algorithm>
#include <ranges>

const AtStart longGrid{[] { Types::Add<LongGrid>(); }};

void LongGrid::Describe(TypeBuilder<LongGrid>& type)
{
    FIELDS(type, spacing);
    type.Field("cell", &LongGrid::cell);
    OPTIONAL_FIELDS(type, head);
}

void LongGrid::OnCreated()
{
    view = object->Get<ScrollView>();
    cell->SetActive(false);
    if (head)
        head->SetActive(false);
}

void LongGrid::Show(std::vector<Part> newParts, Fill newFill)
{
    parts = std::move(newParts);
    fill = std::move(newFill);
    // Has to come before the rows are cleared, as PutAway reads a row to tell heads from cells.
    PutAllAway();
    rows.clear();

    const Vec2 size = cell->Get<RectTransform>()->Size();
    const float width = object->Get<RectTransform>()->Size().x;
    // As many columns as leave at least `spacing` on both sides, and one if even that doesn't fit.
    // A width of 400 with cells of 100 and a spacing of 14 gives 386 / 114, so 3 columns, and
    // `left` becomes 36.
    const auto columns = static_cast<size_t>(std::max(1.0f, (width - spacing) / (size.x + spacing)));
    left = (width - static_cast<float>(columns) * (size.x + spacing) + spacing) / 2;
    float top = spacing;
    for (size_t part = 0; part < parts.size(); ++part) {
        if (parts[part].count == 0)
            continue;
        if (head && !parts[part].title.empty()) {
            const float height = head->Get<RectTransform>()->Size().y;
            rows.push_back({part, 0, 0, top, height});
            top += height + spacing;
        }
        for (size_t first = 0; first < parts[part].count; first += columns) {
            // The last row of a part may be shorter: 7 cells in 3 columns give rows of 3, 3 and 1.
            // None gets 0 cells, which leaves 0 free to mark a head.
            rows.push_back({part, first, std::min(columns, parts[part].count - first), top, size.y});
            top += size.y + spacing;
        }
    }
    view->content->SetHeight(top);
    ShowWindow();
}

void LongGrid::Refresh()
{
    // With nothing shown, ShowWindow takes each row in view for a new one and fills it; the rows
    // themselves stay.
    PutAllAway();
    ShowWindow();
}

void LongGrid::ScrollTo(size_t part)
{
    const auto* row = FindEntry(rows, part, &Row::part);
    const float range = view->Overflow().y;
    if (!row || range <= 0)
        return;
    view->Stop();
    // Vertical is 1 at the top and 0 at the end. A row at 514 with a spacing of 14 and a range of
    // 1000 gives 0.5; rows on the last screen are capped to the end.
    view->SetVertical(1 - std::min(1.0f, (row->top - spacing) / range));
}

void LongGrid::ShowWindow()
{
    if (rows.empty())
        return;
    // A row more at each end, so that a quick finger sees no gaps.
    const float height = object->Get<RectTransform>()->Size().y;
    // The distance scrolled, less one row. The last row is one of cells, since a head is added
    // only for a part that has some. Scrolled by 500 in a view of 600, rows of 100 are kept from
    // 400 to 1200.
    const float from = (1 - view->Vertical()) * view->Overflow().y - rows.back().height;
    const auto begin = std::ranges::lower_bound(rows, from, {}, [](const Row& row) { return row.top + row.height; });
    const auto end = std::ranges::upper_bound(rows, from + height + 2 * rows.back().height, {}, &Row::top);
    const auto first = static_cast<size_t>(begin - rows.begin()), last = static_cast<size_t>(end - rows.begin());
    // Rows that left go first, so that Place can use their objects before it makes new ones.
    while (!shown.empty() && shown.begin()->first < first)
        PutAway(shown.begin()->first);
    while (!shown.empty() && shown.rbegin()->first >= last)
        PutAway(shown.rbegin()->first);
    for (size_t row = first; row < last; ++row)
        if (!shown.contains(row))
            Place(row);
}

void LongGrid::Place(size_t index)
{
    const Row& row = rows[index];
    std::vector<Ref<Object>>& cells = shown[index];
    if (row.cells == 0) {
        Object& title = Take(spareHeads, *head);
        title.Get<RectTransform>()->SetAnchoredPosition({left, -row.top});
        if (Label* label = title.GetBelow<Label>())
            label->text = parts[row.part].title;
        cells.push_back(&title);
        return;
    }
    const float step = cell->Get<RectTransform>()->Size().x + spacing;
    for (size_t i = 0; i < row.cells; ++i) {
        Object& next = Take(spareCells, *cell);
        next.Get<RectTransform>()->SetAnchoredPosition({left + step * static_cast<float>(i), -row.top});
        cells.push_back(&next);
        // A cell used before still has its old content, so `fill` must set everything that can
        // differ. The index counts within the part.
        fill(next, row.part, row.first + i);
    }
}

Object& LongGrid::Take(std::vector<Ref<Object>>& spare, const Object& model)
{
    if (spare.empty())
        return *Instantiate(model, model.Parent(), {.active = true});
    Object& taken = *spare.back();
    spare.pop_back();
    taken.SetActive(true);
    return taken;
}

// Backwards, as spare ones are taken from the end: each cell comes back to its place, where a finger may be on it.
void LongGrid::PutAllAway()
{
    while (!shown.empty())
        PutAway(shown.rbegin()->first);
}

void LongGrid::PutAway(size_t row)
{
    std::vector<Ref<Object>>& spare = rows[row].cells == 0 ? spareHeads : spareCells;
    for (const Ref<Object>& used : shown[row] | std::views::reverse) {
        used->SetActive(false);
        spare.push_back(used);
    }
    shown.erase(row);
}
