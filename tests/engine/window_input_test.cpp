/*
 * Checks what the window's SDL events become for the widget that has the focus. One test raises
 * invented key and text events through Screen::Input and lets Input::Process deliver them to a
 * recording Typist; the other asks SDL itself whether text input is on.
 */
#include "engine/device/screen.h"
#include "engine/input/focus.h"
#include "engine/input/window_input.h"
#include "engine/objects/world.h"
#include "engine/time/loop.h"
#include "engine/widgets/text_input.h"

#include <gtest/gtest.h>
#include <SDL2/SDL.h>

namespace {

struct Typist final : Component, KeyboardUser
{
    std::vector<Key> keys;
    std::string typed;

    void OnKeyboard(const InputEvent& event) override
    {
        if (event.kind == InputEvent::Kind::KeyDown)
            keys.push_back(event.key);
        typed += event.text;
    }
    void OnFocusLost() override {}
};

// SDL tells of a key and of the text it types in two events, so both are raised, also for a
// shortcut: the test needs a text that has to be dropped.
void Press(SDL_Keycode written, SDL_Scancode place, uint16_t held, const char* types)
{
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym = {place, written, held, 0};
    Screen::Input.Raise(event);
    event = {};
    event.type = SDL_TEXTINPUT;
    SDL_strlcpy(event.text.text, types, sizeof event.text.text);
    Screen::Input.Raise(event);
}

TEST(WindowInput, ShortcutsTypeNoLetterOnACyrillicKeyboard)
{
    ReadWindowInput();
    auto& typist = World::SceneRoot().Add<Typist>();
    Focus::Set(&typist);
    // The key at A's place writes ф here (0x444), so SelectAll and A can only come from the
    // scancode.
    Press(0x444, SDL_SCANCODE_A, KMOD_LCTRL, "ф");
    Press(0x444, SDL_SCANCODE_A, 0, "ф");
    Input::Process();
    EXPECT_EQ(typist.keys, (std::vector{Key::SelectAll, Key::A}));
    EXPECT_EQ(typist.typed, "ф");
    Focus::Set(nullptr);
    Loop::Reset();
}

// An ad takes the back key and is gone: an input method would still have the keys that steer.
TEST(WindowInput, InputMethodsGetTheKeysOnlyWhileATextIsEdited)
{
    // The dummy driver needs no display, and the hint counts only if set before the video system
    // starts.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_VIDEO), 0);
    Focus::Set(&World::SceneRoot().Add<TextInput>());
    EXPECT_TRUE(SDL_IsTextInputActive());
    Focus::Set(&World::SceneRoot().Add<Typist>());
    EXPECT_FALSE(SDL_IsTextInputActive());
    Loop::Reset();
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

} // namespace
