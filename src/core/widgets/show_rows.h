// ShowRows: a list on the screen that is as long as its data.
//
//     ShowRows(listRewards, result.rewards, &UiRewardElement::SetReward);
//
// The first row is the layout's own and the model of all others: `rows` begins as {that one}, or as the children that
// the layout has already. Rows are kept when the list gets shorter, and hidden. They are copied as the first one stands
// at that moment: what an animator fades in there belongs on an object that the layout leaves inactive.
//
// A row that does something for good when it is tapped tells what it stands for: `QuestType StandsFor() const`. Once it
// has come to another place of the list, the player can read it there before he can press it.
#pragma once

#include "engine/lists.h"
#include "engine/objects/component.h"

#include <functional>
#include <map>
#include <ranges>

template <class Row, std::ranges::sized_range Data, class Fill>
void FillRows(std::vector<Ref<Row>>& rows, const Data& data, Fill fill)
{
    while (rows.size() < std::ranges::size(data)) {
        const Object& model = *rows.at(0)->object;
        const int place =
            rows.back()->object->SiblingIndex() + 1; // what follows the list in the layout stays behind it
        Object& copy = *Instantiate(model, model.Parent());
        copy.SetSiblingIndex(place);
        rows.push_back(copy.Get<Row>());
    }
    auto row = rows.begin();
    for (const auto& item : data) {
        Row& shown = **row++;
        shown.object->SetActive(true);
        std::invoke(fill, shown, item);
    }
    for (; row != rows.end(); ++row)
        (*row)->object->SetActive(false);
}

// For a row that has been filled anew. `before` is where in the list its content stood until now, or none.
void LetReadRow(Object& row, bool isListNew, const Vec2* before);

// `fill` is called for each shown row, in order; it may hide the row again.
template <class Row, std::ranges::sized_range Data, class Fill>
void ShowRows(std::vector<Ref<Row>>& rows, const Data& data, Fill fill)
{
    if constexpr (requires(const Row& row) { row.StandsFor(); }) {
        using What = std::decay_t<decltype(std::declval<const Row&>().StandsFor())>;
        std::map<What, Vec2> places;
        for (const Ref<Row>& row : rows)
            if (row->object->ActiveSelf() && row->StandsFor() != What())
                places[row->StandsFor()] = row->object->LocalPosition();
        FillRows(rows, data, fill);
        for (const Ref<Row>& row : rows)
            if (row->object->ActiveSelf())
                LetReadRow(*row->object, places.empty(), FindValue(places, row->StandsFor()));
    } else
        FillRows(rows, data, fill);
}
