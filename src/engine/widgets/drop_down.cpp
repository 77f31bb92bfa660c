/*
 * Turns one choice out of several into a caption and a list of buttons that opens on demand. The
 * keyboard focus stands for the open state: Open shows the list and takes the focus, while Close
 * only gives the focus up and leaves hiding the list to OnFocusLost. A press on a row closes the
 * list first and then passes its index to Select, which updates the caption before it tells the
 * listeners.
 */
#include "engine/widgets/drop_down.h"

#include "engine/widgets/canvas.h"

namespace {
constexpr int kListOrder = 1000; // over the popups
}

void DropDown::Describe(TypeBuilder<DropDown>& type)
{
    type.Base<Control>();
    FIELDS(type, options, selected, caption, list, row, onChange);
}

void DropDown::OnCreated()
{
    SelectSilently(selected);
    if (list)
        list->SetActive(false);
    if (row)
        row->object->SetActive(false);
}

std::string DropDown::SelectedText() const
{
    // An index outside the options can be stored, so the range is checked here and the caption
    // turns empty.
    return selected >= 0 && selected < static_cast<int>(options.size()) ? options[selected] : "";
}

void DropDown::SelectSilently(int option)
{
    selected = option;
    if (caption)
        caption->text = SelectedText();
}

void DropDown::Select(int option)
{
    if (option == selected)
        return;
    SelectSilently(option);
    onChange.Run(*object);
    Changed.Raise(option);
}

// The rows are made anew each time, since the options may have changed. While it is open it has the keyboard, so a
// press elsewhere closes it.
void DropDown::Open()
{
    if (!list || !row || !Answers() || list->ActiveSelf())
        return;
    // The loop walks a copy of the list, not the parent's own, while Destroy works on the
    // children. The template row is kept, since the new rows are copied from it.
    const std::vector<Object*> old = row->object->Parent()->Children();
    for (Object* child : old)
        if (child != row->object)
            Destroy(child);
    for (int i = 0; i < static_cast<int>(options.size()); ++i) {
        Object& copy = *Instantiate(*row->object, row->object->Parent(), {.active = true});
        if (auto* label = copy.GetBelow<Label>())
            label->text = options[i];
        copy.Get<Button>()->SetAction([self = Ref(*this), i] {
            self->Close();
            self->Select(i);
        });
    }
    list->SetActive(true);
    SetOrder(*list, kListOrder);
    Focus::Set(this);
}

void DropDown::Close()
{
    if (Focus::IsOn(this))
        Focus::Set(nullptr);
}

void DropDown::OnFocusLost()
{
    if (list)
        list->SetActive(false);
}

void DropDown::OnDisabled()
{
    Control::OnDisabled();
    Close();
}

void DropDown::OnPointerClick(const PointerEvent& event)
{
    if (event.button == 0)
        Focus::IsOn(this) ? Close() : Open();
}

void DropDown::OnKeyboard(const InputEvent& event)
{
    if (event.kind == InputEvent::Kind::KeyDown && event.key == Key::Escape)
        Close();
}
