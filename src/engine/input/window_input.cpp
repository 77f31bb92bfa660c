#include "engine/input/window_input.h"

#include "engine/device/clipboard.h"
#include "engine/device/screen.h"
#include "engine/input/handed_on_keys.h"
#include "engine/input/input_log.h"
#include "engine/lists.h"
#include "engine/owned.h"

#include <SDL.h>

#include <limits>
#include <optional>
#include <span>
#include <utility>

namespace {

using Kind = InputEvent::Kind;

HandedOnKeys handedOn;
bool typesShortcut = false; // the last key: one with a Cyrillic or Greek letter types it although Control is held

struct KeyName
{
    SDL_Keycode code;
    Key key;
};
constexpr KeyName kKeys[] = {
    {SDLK_w, Key::W},
    {SDLK_a, Key::A},
    {SDLK_s, Key::S},
    {SDLK_d, Key::D},
    {SDLK_SPACE, Key::Space},
    {SDLK_ESCAPE, Key::Escape},
    {SDLK_AC_BACK, Key::Escape},
    {SDLK_RETURN, Key::Enter},
    {SDLK_KP_ENTER, Key::Enter},
    {SDLK_BACKSPACE, Key::Backspace},
    {SDLK_DELETE, Key::Delete},
    {SDLK_LEFT, Key::Left},
    {SDLK_RIGHT, Key::Right},
    {SDLK_HOME, Key::Home},
    {SDLK_END, Key::End},
};
constexpr KeyName kWithControl[] = {{SDLK_a, Key::SelectAll}, {SDLK_c, Key::Copy}, {SDLK_x, Key::Cut}};

Key Find(std::span<const KeyName> keys, SDL_Keycode code)
{
    const auto* found = FindEntry(keys, code, &KeyName::code);
    return found ? found->key : Key::None;
}

// The letter that an English keyboard has at this place; 0 for other keys.
SDL_Keycode LetterAt(SDL_Scancode place)
{
    return place >= SDL_SCANCODE_A && place <= SDL_SCANCODE_Z ? SDLK_a + (place - SDL_SCANCODE_A) : 0;
}

// The device's ids are any numbers; fingers count from 1 in the order in which they touch.
int FingerNumber(SDL_FingerID id, bool lifted)
{
    constexpr SDL_FingerID kFree = std::numeric_limits<SDL_FingerID>::min();
    static std::vector<SDL_FingerID> fingers;
    auto place = std::ranges::find(fingers, id);
    if (place == fingers.end())
        place = std::ranges::find(fingers, kFree);
    if (place == fingers.end())
        place = fingers.insert(place, id);
    *place = lifted ? kFree : id;
    return 1 + static_cast<int>(place - fingers.begin());
}

std::optional<InputEvent> FromMouse(const SDL_Event& event)
{
    if (event.type == SDL_MOUSEWHEEL)
        return InputEvent{.kind = Kind::Wheel, .place = {event.wheel.preciseX, event.wheel.preciseY}};
    const bool moves = event.type == SDL_MOUSEMOTION;
    if ((moves ? event.motion.which : event.button.which) == SDL_TOUCH_MOUSEID)
        return std::nullopt; // the finger reports itself
    const Vec2 place = moves ? Vec2(event.motion.x, event.motion.y) : Vec2(event.button.x, event.button.y);
    return InputEvent{.kind = moves                               ? Kind::Move
                              : event.type == SDL_MOUSEBUTTONDOWN ? Kind::Down
                                                                  : Kind::Up,
                      .button = moves                                    ? 0
                                : event.button.button == SDL_BUTTON_LEFT ? 0
                                                                         : event.button.button,
                      .place = Screen::FromWindow(place)};
}

std::optional<InputEvent> FromFinger(const SDL_TouchFingerEvent& event)
{
    const Vec2 size = Screen::Size();
    const bool lifted = event.type == SDL_FINGERUP;
    return InputEvent{.kind = event.type == SDL_FINGERMOTION ? Kind::Move
                              : lifted                       ? Kind::Up
                                                             : Kind::Down,
                      .finger = FingerNumber(event.fingerId, lifted),
                      .place = {event.x * size.x, size.y - event.y * size.y}};
}

std::optional<InputEvent> FromKey(const SDL_KeyboardEvent& event)
{
    const bool control = event.keysym.mod & KMOD_CTRL, down = event.type == SDL_KEYDOWN;
    const SDL_Keycode written = event.keysym.sym, placed = LetterAt(event.keysym.scancode);
    const bool isLatin = written < 0x80;
    const SDL_Keycode shortcut = isLatin ? written : placed;
    typesShortcut = control && down && !isLatin && placed;
    if (control && down && shortcut == SDLK_v)
        return InputEvent{.kind = Kind::Text, .text = Clipboard::Get()};
    // The hero is steered by four keys that lie together, whatever is written on them.
    const Key key = control && down ? Find(kWithControl, shortcut) : Find(kKeys, placed ? placed : written);
    if (key == Key::None)
        return std::nullopt;
    return InputEvent{.kind = down ? Kind::KeyDown : Kind::KeyUp,
                      .key = key,
                      .repeated = event.repeat != 0,
                      .shift = (event.keysym.mod & KMOD_SHIFT) != 0};
}

InputEvent Composing(const char* text, int start, int length) // a length of -1: there is only a caret
{
    return {.kind = Kind::Composing, .place = Vec2(start, start + std::max(length, 0)), .text = text};
}

std::optional<InputEvent> Translate(const SDL_Event& event)
{
    switch (event.type) {
    case SDL_MOUSEMOTION:
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
    case SDL_MOUSEWHEEL:
        return FromMouse(event);
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
        return FromFinger(event.tfinger);
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        return FromKey(event.key);
    case SDL_TEXTINPUT:
        if (std::exchange(typesShortcut, false))
            return std::nullopt;
        return InputEvent{.kind = Kind::Text, .text = event.text.text};
    case SDL_TEXTEDITING:
        return Composing(event.edit.text, event.edit.start, event.edit.length);
    case SDL_TEXTEDITING_EXT: // a long one
        return Composing(Owned<char, SDL_free>(event.editExt.text).get(), event.editExt.start, event.editExt.length);
    default:
        return std::nullopt;
    }
}

} // namespace

void ReadWindowInput()
{
    SetTyping(false); // an input method would take the keys that steer
    static Subscription reading;
    reading.Stop();
    reading = Screen::Input.Add([](const SDL_Event& event) {
        if (handedOn.Takes(event))
            return;
        if (std::optional<InputEvent> translated = Translate(event); translated && !InputLog::Playing())
            Input::Send(std::move(*translated));
    });
}

void SetTyping(bool on)
{
    if (SDL_WasInit(SDL_INIT_VIDEO))
        on ? SDL_StartTextInput() : SDL_StopTextInput();
    handedOn.Watch(on);
}

void SetTypingPlace(Vec2 place)
{
    SDL_Window* window = SDL_WasInit(SDL_INIT_VIDEO) ? SDL_GetKeyboardFocus() : nullptr;
    if (!window)
        return;
    int width, height;
    SDL_GetWindowSize(window, &width, &height);
    const Vec2 part = place * Vec2{1 / Screen::Size().x, 1 / Screen::Size().y};
    const SDL_Rect rect{static_cast<int>(part.x * static_cast<float>(width)),
                        static_cast<int>((1 - part.y) * static_cast<float>(height)), 1, 1};
    SDL_SetTextInputRect(&rect);
}
