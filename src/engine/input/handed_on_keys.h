// Korean input methods end a syllable with the next key, which is to follow it. Some hand that key on by a message that
// SDL doesn't read: space, digits, Enter and Backspace would do nothing. Others leave it to SDL, which then reports it
// before the syllable: a space would stand in front of it. So keys are also read as the window system reports them, and
// both kinds are given to SDL once more, behind the syllable.
//
// Where the editing ends in the middle of a syllable, the text input types that itself. Some input methods do so, too,
// and SDL reports it when the next editing begins: it is kept from that.
#pragma once

#include <string>
#include <vector>

union SDL_Event;

class HandedOnKeys
{
public:
    void Watch(bool on); // while a text is edited

    bool Takes(const SDL_Event& event); // sees each one, in order, and keeps those that come too early

    struct Stroke // that waits for what becomes of it
    {
        int key = 0; // SDL's code
        bool control = false, shift = false;
        std::string text{};   // that it types
        bool isUsed = false;  // by the input method, which tells nobody
        bool isEarly = false; // in front of the syllable that it has ended
    };
    void Press(Stroke stroke);

private:
    void Read(const SDL_Event& event); // the window system's own
    void SendAgain();

    std::vector<Stroke> waiting;
    std::string composing;
    std::string typedAlready; // by the text input that was left
    bool isKorean = false;    // what was composed last
};
