// Korean input methods end a syllable with the next key and then hand that key on, by a message that SDL doesn't read:
// while one is on, space, digits, Enter and Backspace would do nothing. So keys are also read as the window system
// reports them, and those of which neither SDL nor the input method has made anything are sent from here.
#pragma once

#include "engine/input/input.h"

#include <functional>
#include <vector>

union SDL_Event;

class HandedOnKeys
{
public:
    static void Watch(bool on); // whether the window system's own events come at all

    void See(const SDL_Event& event); // each one, in order

private:
    void Struck(InputEvent key);
    void SendLost();

    struct Waiting // for what becomes of it
    {
        InputEvent key;
        bool wasComposing;
    };
    std::vector<Waiting> waiting;
    std::string composing;
    bool isKorean = false; // what was composed last
};
