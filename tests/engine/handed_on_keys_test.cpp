/*
 * Feeds HandedOnKeys made-up SDL events together with keys that an input method passes on, and
 * checks which text comes out in which order. Report builds an event, and See adds its text to
 * typed unless keys takes the event. EndFrame steps the loop and then drains SDL's queue through
 * See, so keys that are handed on late are counted too.
 */
#include "engine/input/handed_on_keys.h"
#include "engine/time/loop.h"

#include <gtest/gtest.h>
#include <SDL2/SDL.h>

namespace {

// A Korean input method writes 안, and the next key is a space.
class HandedOnKeysTest : public testing::Test
{
protected:
    HandedOnKeysTest() { SDL_InitSubSystem(SDL_INIT_EVENTS); }
    ~HandedOnKeysTest() override
    {
        Loop::Reset();
        SDL_QuitSubSystem(SDL_INIT_EVENTS);
    }

    void Report(SDL_EventType type, const char* text = "")
    {
        SDL_Event event{};
        event.type = type;
        // The event is a union: the text must go into the member that belongs to its type.
        SDL_strlcpy(type == SDL_TEXTEDITING ? event.edit.text : event.text.text, text, SDL_TEXTINPUTEVENT_TEXT_SIZE);
        See(event);
    }
    void See(const SDL_Event& event)
    {
        if (!keys.Takes(event) && event.type == SDL_TEXTINPUT)
            typed += event.text.text;
    }
    void EndFrame()
    {
        Loop::Step();
        for (SDL_Event event; SDL_PollEvent(&event) != 0;)
            See(event);
    }

    HandedOnKeys keys;
    std::string typed;
};

} // namespace

TEST_F(HandedOnKeysTest, AKeyFollowsTheSyllableThatItEnds)
{
    // SDL may report the space itself, even before the syllable is finished, or not at all. Either
    // way it must come out once, behind 안.
    for (const bool isLeftToSdl : {true, false}) {
        typed.clear();
        keys.Press({.key = SDLK_s, .text = "s"});
        Report(SDL_TEXTEDITING, "안");
        keys.Press({.key = SDLK_SPACE, .text = " "}); // in the same frame
        if (isLeftToSdl) {
            Report(SDL_KEYDOWN);
            Report(SDL_TEXTINPUT, " ");
        }
        Report(SDL_TEXTINPUT, "안");
        Report(SDL_TEXTEDITING);
        EndFrame();
        EXPECT_EQ(typed, "안 ");
    }
}

TEST_F(HandedOnKeysTest, ASyllableThatWasLeftIsNotTypedAgainInTheNextText)
{
    keys.Watch(true);
    Report(SDL_TEXTEDITING, "요");
    keys.Watch(false);
    keys.Watch(true);
    // The 요 left unfinished when watching ended is dropped; composed anew afterwards, it counts.
    Report(SDL_TEXTEDITING);
    Report(SDL_TEXTINPUT, "요");
    EXPECT_EQ(typed, "");
    Report(SDL_TEXTEDITING, "요");
    Report(SDL_TEXTINPUT, "요");
    EXPECT_EQ(typed, "요");
}
