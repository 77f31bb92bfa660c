/*
 * Writes the input of each frame to a text file and runs the game from such a file again. Write
 * puts a frame line first and what belongs to that frame behind it; Play therefore collects until
 * the next frame line before it steps the loop. Line and ReadLine are each other's reverse and
 * have to change together, as do Start and Open for the two lines at the top.
 */
#include "engine/input/input_log.h"

#include "engine/device/screen.h"
#include "engine/random/random.h"
#include "engine/templates/value.h"
#include "engine/time/clocks.h"
#include "engine/time/loop.h"
#include "engine/time/time.h"

#include <fmt/ostream.h>

#include <array>
#include <fstream>
#include <sstream>

namespace {

// In the order of InputEvent::Kind: Line uses the kind as an index, ReadLine turns the position
// back into the kind.
constexpr std::array<std::string_view, 8> kKinds{"down", "move", "up", "wheel", "key", "keyup", "text", "composing"};

std::ofstream recording;
Vec2 recordedWindow;
bool recordedPause = false;
std::ifstream opened;
bool playing = false;

// Texts may hold anything, but an event is one line.
std::string Line(const InputEvent& event)
{
    std::string text;
    // The backslash is doubled so that a typed backslash followed by n doesn't come back as a line
    // break.
    for (char letter : event.text)
        text += letter == '\n' ? "\\n" : letter == '\\' ? "\\\\" : std::string(1, letter);
    // The text stands last because it may contain blanks, which separate the other parts.
    return fmt::format("{} {} {} {} {} {} {:d} {:d} {}", kKinds[static_cast<size_t>(event.kind)], event.finger,
                       event.button, event.place.x, event.place.y, static_cast<int>(event.key), event.repeated,
                       event.shift, text);
}

bool ReadLine(const std::string& line, InputEvent& event)
{
    std::istringstream parts(line);
    std::string kind;
    int key;
    parts >> kind >> event.finger >> event.button >> event.place.x >> event.place.y >> key >> event.repeated >>
        event.shift;
    const auto* known = std::ranges::find(kKinds, kind);
    if (!parts || known == kKinds.end())
        return false;
    event.kind = static_cast<InputEvent::Kind>(known - kKinds.begin());
    event.key = static_cast<Key>(key);
    // Takes just the one blank in front of the text; blanks that the text begins with are kept.
    parts.get();
    for (char letter; parts.get(letter);)
        event.text += letter != '\\' ? letter : parts.get() == 'n' ? '\n' : '\\';
    return true;
}

} // namespace

bool InputLog::Start(const std::filesystem::path& file, uint32_t seed, const std::string& game)
{
    recording = std::ofstream(file);
    // Reset so that the first frame of a new recording writes the window's size again.
    recordedWindow = {};
    recordedPause = false;
    fmt::print(recording, "seed {}\ngame {}\n", seed, game);
    Random::Seed(seed);
    return static_cast<bool>(recording);
}

void InputLog::Stop()
{
    recording.close();
}

void InputLog::Write(const std::vector<InputEvent>& events)
{
    if (!recording.is_open())
        return;
    fmt::print(recording, "frame {} {}\n", Time::RealDelta(), Time::RealNow());
    // The exchange stores the new size and hands back the old one, so a line appears only on a
    // change.
    if (const Vec2 window = Screen::WindowPixels(); std::exchange(recordedWindow, window) != window)
        fmt::print(recording, "window {},{}\n", window.x, window.y);
    if (std::exchange(recordedPause, Loop::IsPaused()) != Loop::IsPaused())
        fmt::print(recording, "paused {:d}\n", Loop::IsPaused());
    for (const InputEvent& event : events)
        fmt::print(recording, "{}\n", Line(event));
    recording.flush(); // what led to a crash is what one wants to see again
}

std::optional<std::string> InputLog::Open(const std::filesystem::path& file)
{
    opened = std::ifstream(file);
    std::string seedWord, gameWord, game;
    uint32_t seed;
    // The get takes the blank behind "game", and getline the rest of that line. The stream then
    // stands at the first frame, where Play goes on.
    if (!(opened >> seedWord >> seed >> gameWord) || seedWord != "seed" || gameWord != "game" || opened.get() != ' ' ||
        !std::getline(opened, game))
        return std::nullopt;
    Random::Seed(seed);
    return game;
}

void InputLog::Play()
{
    playing = true;
    // Negative means that no frame is pending.
    float length = -1; // of the frame whose input is being read
    const auto runFrame = [&] {
        if (length >= 0)
            Loop::Step(std::exchange(length, -1.0f));
    };
    // A last line without its line break was cut off: getline still gives it but has reached the
    // end of the file, so it is dropped.
    for (std::string line; !Loop::IsQuitting() && std::getline(opened, line) && !opened.eof();) {
        InputEvent event;
        if (line.starts_with("frame ")) {
            runFrame();
            std::istringstream times(line.substr(6));
            // The clock goes back to the start of the frame: an end of 2.535 and a length of
            // 0.016666668 give about 2.51833.
            if (double end; times >> length >> end)
                Clocks::SetRealNow(end - length);
        } else if (line.starts_with("window ")) {
            if (Vec2 window; ValueText<Vec2>::Read(std::string_view(line).substr(7), window))
                Screen::Imitate(window);
        } else if (line.starts_with("paused ")) {
            Loop::SetPaused(line.back() == '1');
        } else if (ReadLine(line, event))
            Input::Send(event);
    }
    // No frame line follows the last frame, so it is run here.
    if (!Loop::IsQuitting())
        runFrame();
    playing = false;
    opened.close();
}

bool InputLog::Playing()
{
    return playing;
}
