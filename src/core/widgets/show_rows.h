// ShowRows: a list on the screen that is as long as its data.
//
//     ShowRows(listRewards, result.rewards, &UiRewardElement::SetReward);
//
// The first row is the layout's own and the model of all others: `rows` begins as {that one}, or as the children that
// the layout has already. Rows are kept when the list gets shorter, and hidden. They are copied as the first one stands
// at that moment: what an animator fades in there belongs on an object that the layout leaves inactive.
#pragma once

#include "engine/objects/component.h"

#include <functional>
#include <ranges>

// `fill` is called for each shown row, in order; it may hide the row again.
template <class Row, std::ranges::sized_range Data, class Fill>
void ShowRows(std::vector<Ref<Row>>& rows, const Data& data, Fill fill)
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
