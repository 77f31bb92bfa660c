// TextInput: one line of text that the player edits. `label` shows it, plainly, and `placeholder` is shown while it is
// empty. A text wider than the object moves along with the caret; a Clip on the object cuts it off.
//
// A press or Activate gives it the keyboard; Enter, Escape and a press elsewhere take it away again.
#pragma once

#include "engine/input/focus.h"
#include "engine/text/label.h"
#include "engine/widgets/control.h"

class TextInput final : public Control, public ClickHandler, public DragHandler, public KeyboardUser, public Drawable
{
public:
    int limit = 0;                // in UTF-16 units; 0 is none
    bool restoresOnEscape = true; // Escape brings back the text from before the edit
    bool editsOn = false;         // after Enter, as where line follows line
    bool selectsAll = false;      // by the press that begins the edit: what is typed replaces the text, as of a number

    Event<const std::string&> Changed;   // by the player or Set
    Event<> Composed;                    // an input method shows something else
    Event<const std::string&> Submitted; // Enter
    Event<const std::string&> Ended;     // the keyboard is gone, after Submitted too

    // Sees each character that is typed or pasted, with the text so far and the character's place in it, and gives what
    // goes in instead; 0 is nothing. A new filter gets what those before it gave.
    using Filter = std::function<char32_t(const std::string& text, size_t place, char32_t character)>;
    void AddFilter(Filter filter) { filters.push_back(std::move(filter)); }

    static void Describe(TypeBuilder<TextInput>& type);

    void SetParts(Label* newLabel, Label* newPlaceholder); // for layouts made by code

    const std::string& Text() const { return text; }
    void Set(std::string newText); // raises Changed when it is another one
    void SetSilently(std::string newText);

    void Activate(bool selectAll = false);
    void Deactivate(); // keeps the text
    bool IsFocused() const { return Focus::IsOn(this); }
    bool IsComposing() const { return !composing.empty(); } // an input method holds what Deactivate would type
    bool WasCancelled() const { return cancelled; }         // the last edit ended with Escape

    size_t Caret() const { return caret; }                   // in bytes of the text
    void SetCaret(size_t place) { MoveCaret(place, false); } // nothing is selected then

    void OnCreated() override { SetSilently(std::move(text)); }
    void OnDisabled() override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerClick(const PointerEvent& event) override;
    void OnBeginDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    bool WantsDrag(Vec2 direction) const override;
    void OnKeyboard(const InputEvent& event) override;
    void OnFocusLost() override;
    void Draw(Painter& painter) override; // caret and selection

private:
    void OnKey(const InputEvent& event);
    void Insert(std::string_view typed);
    void EraseSelection();
    void MoveCaret(size_t place, bool select);
    size_t Before(size_t place) const; // the neighbouring characters' places
    size_t After(size_t place) const;
    std::string Selected() const;
    std::pair<size_t, size_t> Marked() const;
    void Show();
    void NotifyChange();

    Ref<Label> label, placeholder;
    Actions onChange, onSubmit, onEndEdit;
    std::vector<Filter> filters;
    std::string text, composing, textBefore;
    size_t caret = 0, anchor = 0;      // the selection lies between them
    size_t partStart = 0, partEnd = 0; // of what is composed: the part that changes now, or its caret
    bool cancelled = false;
    float shift = 0;       // of the label, to keep the caret in view
    double shownSince = 0; // the caret blinks from there
};
