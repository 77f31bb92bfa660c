// Korean input methods end a syllable with the next key and then hand that key on, by a message that SDL doesn't read:
// while one is on, space, digits, Enter and Backspace would do nothing. So keys are also read as the window system
// reports them, and those of which neither SDL nor the input method has made anything are given to SDL once more.
#pragma once

#include <string>
#include <vector>

union SDL_Event;

class HandedOnKeys
{
public:
    static void Watch(bool on); // whether the window system's own events come at all

    void See(const SDL_Event& event); // each one, in order

private:
    struct Stroke // that waits for what becomes of it
    {
        int key = 0; // SDL's code
        bool control = false, shift = false;
        std::string text{}; // that it types
        bool wasComposing = false;
    };

    void SendLost();

    std::vector<Stroke> waiting;
    std::string composing;
    bool isKorean = false; // what was composed last
};
