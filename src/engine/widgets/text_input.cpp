/*
 * Edits one line of text that a label displays, from typed characters, an input method, keys and
 * the pointer. The caret and the anchor are byte offsets into the text, and what lies between them
 * is selected. Show rebuilds the label from the text and the unfinished composition and shifts it
 * until the caret is visible; Draw paints the caret or selection at the same places. Activate
 * remembers the text for Escape, and OnFocusLost takes in what is still composed and reports the
 * end.
 */
#include "engine/widgets/text_input.h"

#include "engine/device/clipboard.h"
#include "engine/drawing/painter.h"
#include "engine/input/window_input.h"
#include "engine/text/strings.h"
#include "engine/time/time.h"

namespace {

constexpr float kCaretWidth = 3;
constexpr double kBlinkSeconds = 0.5;
constexpr Color kSelectionColor{0.35f, 0.6f, 1, 0.45f};

// Turns a count of characters into a byte offset: 2 characters of 3 bytes each give 6. A count
// beyond the end gives the size of the text.
size_t PlaceOf(float character, std::string_view text)
{
    std::string_view rest = text;
    for (; character > 0 && !rest.empty(); --character)
        TakeCharacter(rest);
    return text.size() - rest.size();
}

} // namespace

void TextInput::Describe(TypeBuilder<TextInput>& type)
{
    type.Base<Control>();
    FIELDS(type, text, limit, restoresOnEscape, editsOn, selectsAll, label, onChange, onSubmit, onEndEdit);
    OPTIONAL_FIELDS(type, placeholder);
}

void TextInput::SetParts(Label* newLabel, Label* newPlaceholder)
{
    label = newLabel;
    placeholder = newPlaceholder;
    Show();
}

// ---- Text

void TextInput::SetSilently(std::string newText)
{
    text = std::move(newText);
    SetCaret(text.size());
}

void TextInput::Set(std::string newText)
{
    // Setting the same text again raises nothing, so a handler that writes back an unchanged text
    // doesn't call itself forever.
    if (newText == text)
        return;
    SetSilently(std::move(newText));
    NotifyChange();
}

void TextInput::NotifyChange()
{
    onChange.Run(*object);
    // Handlers get a copy, because they may change the text while they run.
    Changed.Raise(std::string(text));
}

void TextInput::Insert(std::string_view typed)
{
    // Compared at the end, so replacing a selection with the same letters isn't reported as a
    // change.
    const std::string before = text;
    EraseSelection();
    while (!typed.empty()) {
        char32_t character = TakeCharacter(typed);
        // Runs over a copy of the list, so a filter may change the list itself. Each filter gets
        // the result of the one before; once one returns 0, the rest aren't asked and the
        // character is dropped.
        for (const Filter& filter : std::vector(filters))
            character = character ? filter(text, caret, character) : 0;
        if (!character)
            continue;
        std::string letter;
        // Control characters such as line breaks and tabs become spaces, which keeps the text on
        // one line.
        AppendCharacter(letter, character < U' ' || character == 0x7F ? U' ' : character);
        // The first character that doesn't fit ends the insertion, and those before it stay: with
        // a limit of 5, "xyz" typed after "abc" leaves "abcxy". A limit of 0 means none.
        if (limit > 0 && Length16(text) + Length16(letter) > static_cast<size_t>(limit))
            break;
        text.insert(caret, letter);
        caret = anchor = caret + letter.size();
    }
    Show();
    if (text != before)
        NotifyChange();
}

std::string TextInput::Selected() const
{
    return text.substr(std::min(caret, anchor), std::max(caret, anchor) - std::min(caret, anchor));
}

void TextInput::EraseSelection()
{
    // The anchor may lie on either side of the caret. Showing and reporting the change is left to
    // the caller, which may have more to change first.
    const size_t from = std::min(caret, anchor);
    text.erase(from, std::max(caret, anchor) - from);
    caret = anchor = from;
}

// ---- Caret

size_t TextInput::Before(size_t place) const
{
    // Steps back byte by byte until the label accepts a caret, which skips the inside of a
    // character. It needs a label that shows the plain text, and OnKeyboard lets keys through only
    // then.
    while (place > 0 && !label->HasCaretAt(--place)) {
    }
    return place;
}

size_t TextInput::After(size_t place) const
{
    while (place < text.size() && !label->HasCaretAt(++place)) {
    }
    return place;
}

void TextInput::MoveCaret(size_t place, bool select)
{
    caret = std::min(place, text.size());
    if (!select)
        anchor = caret;
    Show();
}

// What the label shows as selected, from the caret on. What is composed stands in place of the selection.
std::pair<size_t, size_t> TextInput::Marked() const
{
    // With the caret at 2 and the anchor at 5 this is (2, 5). While something is composed there,
    // its part from 3 to 6 becomes (5, 8) in the label's text.
    const size_t from = std::min(caret, anchor);
    return composing.empty() ? std::pair(caret, anchor) : std::pair(from + partStart, from + partEnd);
}

// Puts the texts in and moves the label so that the caret is in view.
void TextInput::Show()
{
    if (placeholder)
        placeholder->object->SetActive(text.empty() && composing.empty());
    if (!label)
        return;
    label->rich = label->wrap = false;
    label->text = text;
    // Only the label gets the composition; the text itself changes once it is typed or the focus
    // is lost.
    if (!composing.empty())
        label->text.replace(std::min(caret, anchor), Selected().size(), composing);
    // Restarts the blinking, so the caret is visible right after each change or move.
    shownSince = Time::RealNow();

    // The label moves so that the caret is inside its rectangle, and back as far as there is text to fill it.
    const Rect area = LocalRect(*label->object);
    // Sorted, because the end of a text that runs from right to left lies at the left.
    const auto [start, end] = std::minmax({label->CaretX(0), label->CaretX(label->text.size())});
    const float at = label->CaretX(Marked().first);
    float wanted = 0;
    if (end - start > area.Size().x) {
        // The first clamp shifts just enough to show the caret, the second leaves no gap at an end
        // of the text. In an area from 0 to 100 with text from 0 to 250 and the caret at 250, both
        // give -150.
        wanted = std::clamp(shift, area.min.x - at, area.max.x - at);
        wanted = std::clamp(wanted, area.max.x - end, area.min.x - start);
    }
    const Vec2 place = label->object->LocalPosition();
    // Only the difference to the last shift is added, so the place that the label has from
    // elsewhere is kept.
    label->object->SetLocalPosition({place.x + wanted - shift, place.y});
    shift = wanted;
    if (IsFocused())
        SetTypingPlace(label->object->World().Apply({at, area.min.y}));
}

// ---- Keyboard

void TextInput::Activate(bool selectAll)
{
    if (!Answers() || !ActiveAndEnabled())
        return;
    // Only the start of an edit stores the text: activating a focused input again must not replace
    // what Escape goes back to.
    if (!IsFocused()) {
        cancelled = false;
        textBefore = text;
        Focus::Set(this);
    }
    if (selectAll) {
        anchor = 0;
        MoveCaret(text.size(), true);
    }
}

void TextInput::Deactivate()
{
    if (IsFocused())
        Focus::Set(nullptr);
}

void TextInput::OnDisabled()
{
    Control::OnDisabled();
    Deactivate();
}

void TextInput::OnFocusLost()
{
    // What an input method still shows counts as typed: "Send" may be pressed in the middle of a syllable.
    if (!composing.empty())
        Insert(std::exchange(composing, {}));
    SetCaret(caret);
    onEndEdit.Run(*object);
    Ended.Raise(std::string(text));
}

void TextInput::OnKeyboard(const InputEvent& event)
{
    if (event.kind == InputEvent::Kind::Text) {
        composing.clear();
        Insert(event.text);
    } else if (event.kind == InputEvent::Kind::Composing) {
        composing = event.text;
        // The input method's places count characters, while the label is asked by bytes.
        partStart = PlaceOf(event.place.x, composing);
        partEnd = PlaceOf(event.place.y, composing);
        Show();
        Composed.Raise();
    } else if (composing.empty() && label) // else the input method uses the keys
        OnKey(event);
}

void TextInput::OnKey(const InputEvent& event)
{
    const bool selects = caret != anchor;
    // Without a selection, the stretch up to the given place is selected first, so both cases end
    // in the same erasure. At the start of the text, Backspace finds nothing to select and reports
    // no change.
    const auto erase = [&](size_t to) {
        if (!selects)
            anchor = to;
        if (caret == anchor)
            return;
        EraseSelection();
        Show();
        NotifyChange();
    };
    switch (event.key) {
    case Key::Left:
        // Without Shift, an arrow key only drops a selection and goes to its end on that side:
        // from 3 to 7, Left goes to 3 and Right to 7.
        return MoveCaret(selects && !event.shift ? std::min(caret, anchor) : Before(caret), event.shift);
    case Key::Right:
        return MoveCaret(selects && !event.shift ? std::max(caret, anchor) : After(caret), event.shift);
    case Key::Home:
        return MoveCaret(0, event.shift);
    case Key::End:
        return MoveCaret(text.size(), event.shift);
    case Key::Backspace:
        return erase(Before(caret));
    case Key::Delete:
        return erase(After(caret));
    case Key::SelectAll:
        anchor = 0;
        return MoveCaret(text.size(), true);
    case Key::Copy:
    case Key::Cut:
        if (!selects)
            return;
        Clipboard::Set(Selected());
        // Something is selected here, so erase ignores the place it is given.
        if (event.key == Key::Cut)
            erase(anchor);
        return;
    case Key::Enter: {
        const std::string submitted = text; // what is called may clear it
        onSubmit.Run(*object);
        Submitted.Raise(submitted);
        return editsOn ? void() : Deactivate();
    }
    case Key::Escape:
        // The mark and the old text are in place before the focus goes, since the end of the edit
        // passes on the text as it then is.
        cancelled = true;
        if (restoresOnEscape)
            Set(textBefore);
        return Deactivate();
    default:
        return;
    }
}

// ---- Pointer

// An input method goes on with its syllable wherever the caret is put: it has to end first, where it stands.
void TextInput::OnPointerDown(const PointerEvent& event)
{
    Control::OnPointerDown(event);
    if (IsComposing())
        Deactivate();
}

void TextInput::OnPointerClick(const PointerEvent& event)
{
    // A press that became a drag has already set a selection, which a click would destroy.
    if (event.button != 0 || event.dragged)
        return;
    // Asked before Activate, which gives the focus: with selectsAll, the first click selects
    // everything and later ones place the caret.
    const bool selects = selectsAll && !IsFocused();
    Activate(selects);
    if (IsFocused() && label && !selects)
        SetCaret(label->ByteAt(event.position));
}

bool TextInput::WantsDrag(Vec2 direction) const
{
    return IsFocused() && std::abs(direction.x) > std::abs(direction.y);
}

void TextInput::OnBeginDrag(const PointerEvent& event)
{
    // Starts where the pointer went down, not where it was when the drag was recognised, so the
    // first letters aren't left out.
    if (IsFocused() && label)
        SetCaret(label->ByteAt(event.pressPosition));
}

void TextInput::OnDrag(const PointerEvent& event)
{
    if (IsFocused() && label)
        MoveCaret(label->ByteAt(event.position), true);
}

void TextInput::Draw(Painter& painter)
{
    if (!IsFocused() || !label)
        return;
    const float middle = LocalRect(*label->object).Center().y, half = label->LetterSize() * 0.6f;
    const Rect area = LocalRect(*label->object); // it has moved by `shift`, and what lies outside is cut off
    const auto bar = [&](float from, float to, Color color) {
        // The bar is in the label's axes, which have moved by the shift, while the visible area
        // has stayed. With a shift of -150, an area from 0 to 100 is 150 to 250 here; the added
        // caret width keeps a caret at 250 visible.
        from = std::max(from, area.min.x - shift);
        to = std::min(to, area.max.x - shift + kCaretWidth);
        painter.Quad({}, {{from, middle - half}, {to, middle + half}}, label->object->World(), {.color = color});
    };
    const auto [from, to] = Marked();
    const float at = label->CaretX(from);
    // The caret's end may lie on either side of the anchor's, so the ends are sorted before the
    // bar is drawn.
    if (from != to)
        bar(std::min(label->CaretX(to), at), std::max(label->CaretX(to), at), kSelectionColor);
    else if (std::fmod(Time::RealNow() - shownSince, 2 * kBlinkSeconds) < kBlinkSeconds)
        bar(at, at + kCaretWidth, label->color);
}
