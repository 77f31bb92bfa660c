// DropDown: shows one of several texts in `caption`; a press opens `list`, where each option is a copy of `row`, a
// button with a label.
#pragma once

#include "engine/input/focus.h"
#include "engine/text/label.h"
#include "engine/widgets/control.h"

class DropDown final : public Control, public ClickHandler, public KeyboardUser
{
public:
    std::vector<std::string> options;
    Event<int> Changed;

    static void Describe(TypeBuilder<DropDown>& type);

    int Selected() const { return selected; }
    std::string SelectedText() const; // "" when there is none
    void Select(int option);          // raises Changed when it is another one
    void SelectSilently(int option);

    void Open();
    void Close();

    void OnCreated() override;
    void OnDisabled() override;
    void OnPointerClick(const PointerEvent& event) override;
    void OnKeyboard(const InputEvent& event) override;
    void OnFocusLost() override;

private:
    int selected = 0;
    Ref<Label> caption;
    Ref<Object> list;
    Ref<Button> row;
    Actions onChange;
};
