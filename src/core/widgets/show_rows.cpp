#include "core/widgets/show_rows.h"

#include "core/popups/popup_manager.h"
#include "engine/input/first_look.h"
#include "engine/widgets/scroll_view.h"

namespace {

Task<> ReadIfMoved(Ref<Object> row, std::optional<Vec2> before)
{
    constexpr float kMoved = 50; // a line more of text above moves no row away from the finger
    co_await EndOfFrame();       // the list is laid out by then
    if (!row)
        co_return;
    const auto* list = row->GetAbove<ScrollView>();
    const Vec2 slide = list ? list->Excess() : Vec2(); // a list that got shorter goes back to its end
    if (!before || Distance(row->LocalPosition(), *before) >= kMoved || Distance(slide, {}) >= kMoved)
        PopUpManager::LetRead(*row);
}

} // namespace

void LetReadRow(Object& row, bool isListNew, const Vec2* before)
{
    if (isListNew)
        FirstLook::Begin(row); // it answers at once, but not where he taps already
    else
        ReadIfMoved(row, before ? std::optional(*before) : std::nullopt);
}
