/*
 * Reads key presses from raw X11 messages and lets each wait as a Stroke until a posted call
 * decides on it. In between, SDL's own report of the same key takes the stroke out of the list or
 * marks it as early. Strokes left over that the input method did not use are then pushed to SDL as
 * new events, and so are the early ones. These decisions rest on `composing` and `isKorean`, which
 * the editing events keep up to date.
 */
#include "engine/input/handed_on_keys.h"

#include "engine/lists.h"
#include "engine/text/strings.h"
#include "engine/time/loop.h"

#include <SDL.h>

#define Time XTime // these have the names of ours
#define Drawable XDrawable
#include <SDL_syswm.h>
#include <X11/Xutil.h>
#undef Time
#undef Drawable

namespace {

// Letters and digits have the same number in both.
constexpr std::pair<KeySym, SDL_Keycode> kKeys[] = {
    {XK_Return, SDLK_RETURN}, {XK_KP_Enter, SDLK_RETURN}, {XK_BackSpace, SDLK_BACKSPACE},
    {XK_Delete, SDLK_DELETE}, {XK_Left, SDLK_LEFT},       {XK_Right, SDLK_RIGHT},
    {XK_Home, SDLK_HOME},     {XK_End, SDLK_END},         {XK_Escape, SDLK_ESCAPE},
};

// Outside the table a symbol passes only below 0x80: XK_a, 0x61, is SDLK_a, while XK_F1, 0xFFBE,
// gives SDLK_UNKNOWN.
SDL_Keycode CodeOf(KeySym symbol)
{
    const auto* found = FindEntry(kKeys, symbol, &std::pair<KeySym, SDL_Keycode>::first);
    return found ? found->second : symbol < 0x80 ? static_cast<SDL_Keycode>(symbol) : SDLK_UNKNOWN;
}

// The first character alone decides: U+314E lies in the second range, U+D55C in the third. Empty
// text counts as 0, which is in none.
bool IsKorean(std::string_view text)
{
    const char32_t first = text.empty() ? 0 : TakeCharacter(text);
    return (first >= 0x1100 && first < 0x1200) || (first >= 0x3130 && first < 0x3190) ||
           (first >= 0xAC00 && first < 0xD7B0);
}

} // namespace

void HandedOnKeys::Watch(bool on)
{
    SDL_EventState(SDL_SYSWMEVENT, on ? SDL_ENABLE : SDL_DISABLE); // the window system's own
    if (!on && !composing.empty())
        typedAlready = std::exchange(composing, {});
}

bool HandedOnKeys::Takes(const SDL_Event& event)
{
    switch (event.type) {
    case SDL_SYSWMEVENT:
        Read(event);
        return false;
    case SDL_KEYDOWN: // it comes right behind the stroke that SDL has understood, and its text behind it
        if (SDL_IsTextInputActive())
            typedAlready.clear();
        if (waiting.empty())
            return false;
        // The syllable is still open, so this key would overtake it: the stroke is marked for
        // SendAgain and SDL's event is held back.
        if (isKorean && !composing.empty())
            return waiting.back().isEarly = true;
        // SDL has reported this key by itself; sending the stroke again would type it twice.
        waiting.pop_back();
        return false;
    case SDL_TEXTINPUT:
        // Compared and erased by bytes from the front: with two syllables left over, an event with
        // the first one leaves the second to be matched by the next.
        if (const std::string_view text = event.text.text; !text.empty() && typedAlready.starts_with(text)) {
            typedAlready.erase(0, text.size()); // a long one comes in pieces
            return true;
        }
        return !waiting.empty() && waiting.back().isEarly && waiting.back().text == event.text.text;
    case SDL_TEXTEDITING:
    case SDL_TEXTEDITING_EXT:
        composing = event.type == SDL_TEXTEDITING ? event.edit.text : event.editExt.text;
        if (!composing.empty()) {
            // Judged only while there is text, so the answer outlasts the end of the syllable,
            // which is when SendAgain needs it.
            isKorean = IsKorean(composing);
            typedAlready.clear();
        }
        return false;
    default:
        return false;
    }
}

void HandedOnKeys::Read(const SDL_Event& event)
{
    const SDL_SysWMmsg& message = *event.syswm.msg;
    XEvent original = message.msg.x11.event;
    if (message.subsystem != SDL_SYSWM_X11 || (original.type != KeyPress && original.type != KeyRelease))
        return;
    // Index 0 is the symbol without Shift, so Shift+A also falls into the range a to z that Press
    // tests.
    const KeySym symbol = XLookupKeysym(&original.xkey, 0);
    if (symbol == XK_Control_L || symbol == XK_Control_R) { // else the next key would be a letter to it
        const int others = SDL_GetModState() & ~KMOD_CTRL;
        SDL_SetModState(static_cast<SDL_Keymod>(original.type == KeyPress ? others | KMOD_LCTRL : others));
    }
    if (original.type == KeyRelease)
        return;
    std::array<char, 8> letters{};
    const int count = XLookupString(&original.xkey, letters.data(), letters.size(), nullptr, nullptr);
    // Enter gives a control character here, so it has a key but no text. The zeroed array ends the
    // string behind a single letter.
    Press({.key = CodeOf(symbol),
           .control = (original.xkey.state & ControlMask) != 0,
           .shift = (original.xkey.state & ShiftMask) != 0,
           .text = count == 1 && letters[0] >= ' ' && letters[0] <= '~' ? letters.data() : ""});
}

void HandedOnKeys::Press(Stroke stroke)
{
    const bool erases = stroke.key == SDLK_BACKSPACE && !composing.empty();
    const bool switches = stroke.key == SDLK_SPACE && stroke.shift; // to Latin letters
    const bool composes = stroke.key >= SDLK_a && stroke.key <= SDLK_z && !stroke.control;
    stroke.isUsed = erases || switches || composes;
    waiting.push_back(std::move(stroke));
    // Only a stroke that finds the list empty posts a call; those that join it are handled by the
    // same one.
    if (waiting.size() == 1)
        Post([this] { SendAgain(); }); // the input method has answered by then
}

void HandedOnKeys::SendAgain()
{
    for (const Stroke& stroke : std::exchange(waiting, {})) {
        // SDL never reported this key, else Takes would have removed or marked it, and no syllable
        // is open that it could belong to.
        const bool isLost = isKorean && composing.empty() && !stroke.isUsed;
        if (!isLost && !stroke.isEarly)
            continue;
        SDL_Event event{};
        event.type = SDL_KEYDOWN;
        event.key.keysym.sym = stroke.key;
        event.key.keysym.mod =
            static_cast<Uint16>((stroke.control ? KMOD_LCTRL : 0) | (stroke.shift ? KMOD_LSHIFT : 0));
        SDL_PushEvent(&event);
        if (stroke.text.empty() || stroke.control)
            continue;
        event = {};
        event.type = SDL_TEXTINPUT;
        event.text.text[0] = stroke.text[0];
        SDL_PushEvent(&event);
    }
}
