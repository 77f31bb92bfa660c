#include "engine/input/handed_on_keys.h"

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

struct KeyName
{
    KeySym symbol;
    Key key;
};
constexpr KeyName kKeys[] = {
    {XK_Return, Key::Enter}, {XK_KP_Enter, Key::Enter}, {XK_BackSpace, Key::Backspace}, {XK_Delete, Key::Delete},
    {XK_Left, Key::Left},    {XK_Right, Key::Right},    {XK_Home, Key::Home},           {XK_End, Key::End},
};

std::optional<InputEvent> FromStroke(XKeyEvent stroke)
{
    std::array<char, 8> letters{};
    KeySym symbol;
    const int count = XLookupString(&stroke, letters.data(), letters.size(), &symbol, nullptr);
    const bool shift = stroke.state & ShiftMask;
    if (const auto* found = std::ranges::find(kKeys, symbol, &KeyName::symbol); found != std::end(kKeys))
        return InputEvent{.kind = InputEvent::Kind::KeyDown, .key = found->key, .shift = shift};
    const bool isSwitch = symbol == XK_space && shift; // to Latin letters
    if (count != 1 || letters[0] < ' ' || letters[0] > '~' || isSwitch || (stroke.state & (ControlMask | Mod1Mask)))
        return std::nullopt;
    return InputEvent{.kind = InputEvent::Kind::Text, .text = letters.data()};
}

bool IsKorean(std::string_view text)
{
    const char32_t first = text.empty() ? 0 : TakeCharacter(text);
    return (first >= 0x1100 && first < 0x1200) || (first >= 0x3130 && first < 0x3190) ||
           (first >= 0xAC00 && first < 0xD7B0);
}

} // namespace

void HandedOnKeys::Watch(bool on)
{
    SDL_EventState(SDL_SYSWMEVENT, on ? SDL_ENABLE : SDL_DISABLE);
}

void HandedOnKeys::See(const SDL_Event& event)
{
    switch (event.type) {
    case SDL_SYSWMEVENT: {
        const SDL_SysWMmsg& message = *event.syswm.msg;
        if (message.subsystem == SDL_SYSWM_X11 && message.msg.x11.event.type == KeyPress)
            if (std::optional<InputEvent> key = FromStroke(message.msg.x11.event.xkey))
                Struck(std::move(*key));
        return;
    }
    case SDL_KEYDOWN: // it comes right behind the stroke that SDL has understood
        if (!waiting.empty())
            waiting.pop_back();
        return;
    case SDL_TEXTEDITING:
    case SDL_TEXTEDITING_EXT:
        composing = event.type == SDL_TEXTEDITING ? event.edit.text : event.editExt.text;
        if (!composing.empty())
            isKorean = IsKorean(composing);
        return;
    default:
        return;
    }
}

void HandedOnKeys::Struck(InputEvent key)
{
    waiting.push_back({std::move(key), !composing.empty()});
    if (waiting.size() == 1)
        Post([this] { SendLost(); }); // the input method has answered by then
}

void HandedOnKeys::SendLost()
{
    for (Waiting& stroke : std::exchange(waiting, {})) {
        const bool hasErased = stroke.key.key == Key::Backspace && stroke.wasComposing;
        if (isKorean && composing.empty() && !hasErased)
            Input::Send(std::move(stroke.key));
    }
}
