// The game's window, or a picture of the same kind without any display.
//
// One UI unit is the same for layout, pointer positions and Screen::Size(): the design area of 1080 × 1920 is scaled to
// fit the window, and the longer side shows more. Pixels are of interest to the renderer only.
#pragma once

#include "engine/math/vec2.h"
#include "engine/time/event.h"

#include <filesystem>
#include <functional>

union SDL_Event;

namespace Screen {

inline constexpr Vec2 kDesignSize{1080, 1920};

// A visible window is made smaller when the display has no room for it and its title bar. One that the player left in
// this size only has to be within the display; a maximised one goes back to it.
enum class Opening
{
    New,
    AsLeft,
    Maximized
};

// False when there is no display or it cannot be drawn on. A hidden window needs no display. While a window is open the
// device doesn't sleep, and the loop pauses while the window is minimised.
bool Open(int width, int height, bool visible, Opening opening = Opening::New);
void Close();
// In the display's own units, as Open takes it; of a maximised window that to which it goes back. Zero while none is
// open.
Vec2 RestoredSize();
bool IsMaximized();

Vec2 Size();           // in UI units; the design area while no window is open
Vec2 Pixels();         // in pixels
float PixelsPerUnit(); // pixels of one UI unit
// The picture has at most so many rows; on a higher window it is stretched.
void SetResolution(int mostRows);

// The window's X ends the game unless this has asked the player first. The end of his session asks nobody.
inline std::function<bool()> asksBeforeClosing;

// What decides about the picture's size, for recordings: the pixels of the window. A recording is played as in its own
// window: from then on until Close the picture is made for that one, and stretched to what there is.
Vec2 WindowPixels();
void Imitate(Vec2 windowPixels);

// What happened to pointers and keys, raised at the beginning of each frame.
inline Event<const SDL_Event&> Input;
Vec2 FromWindow(Vec2 point); // a place as those events give it, in UI units from the lower left corner

// Paints the cameras' views and the overlays, and shows them unless they stand on the window already: an idle screen
// costs next to nothing. The loop does it each frame. False when there was nothing new.
bool Draw();
// Writes what Draw would show now as a PNG file.
bool SavePicture(const std::filesystem::path& file);

} // namespace Screen
