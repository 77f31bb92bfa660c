#include "engine/device/screen.h"

#include "engine/device/application.h"
#include "engine/device/log.h"
#include "engine/drawing/drawing.h"
#include "engine/drawing/renderer.h"
#include "engine/time/loop.h"

#include <SDL.h>
#include <SDL_image.h>

#include <climits>
#include <cmath>
#include <optional>

namespace {

struct Shown
{
    SDL_Window* window;
    Renderer renderer;
    Painter painter{};
    // The last two sizes of the window while it was not maximised. The new size of one that is being maximised may
    // come before the word that it is, and is the last of them then.
    Vec2 size{}, sizeBefore{};
};
std::optional<Shown> shown;

struct Picture
{
    Vec2 window = Screen::kDesignSize; // its pixels
    bool isImitated = false;           // the window is that of a recording
    int mostRows = INT_MAX;
    Vec2 pixels = Screen::kDesignSize; // may be fewer than the window's
};
Picture picture; // also without a window

// As large as asked for, or as the display has room for with a title bar.
void Fit(int& width, int& height)
{
    constexpr int kTitleBar = 40; // at most
    SDL_Rect room;
    if (SDL_GetDisplayUsableBounds(0, &room) != 0)
        return;
    const float part = std::min({1.0f, static_cast<float>(room.w) / static_cast<float>(width),
                                 static_cast<float>(room.h - kTitleBar) / static_cast<float>(height)});
    width = Round(static_cast<float>(width) * part);
    height = Round(static_cast<float>(height) * part);
}

bool IsWithinDisplay(int width, int height)
{
    SDL_Rect display;
    return SDL_GetDisplayBounds(0, &display) == 0 && width <= display.w && height <= display.h;
}

// In the middle with its title bar, so that all of it is seen.
void PlaceWindow(SDL_Window* window)
{
    int left, top, height, titleBar = 0, border = 0;
    SDL_Rect room;
    SDL_GetWindowPosition(window, &left, &top);
    SDL_GetWindowSize(window, nullptr, &height);
    SDL_GetWindowBordersSize(window, &titleBar, nullptr, &border, nullptr);
    if (SDL_GetDisplayUsableBounds(0, &room) == 0)
        SDL_SetWindowPosition(window, left, room.y + titleBar + std::max(room.h - titleBar - height - border, 0) / 2);
}

Vec2 WindowSize()
{
    int width, height;
    SDL_GetWindowSize(shown->window, &width, &height);
    return Vec2(width, height);
}

void NoteSize()
{
    // When the window manager gives it the whole display, SDL sets no flag.
    SDL_Rect display{};
    SDL_GetDisplayBounds(SDL_GetWindowDisplayIndex(shown->window), &display);
    const Vec2 now = WindowSize();
    const bool isMaximized =
        (SDL_GetWindowFlags(shown->window) & SDL_WINDOW_MAXIMIZED) || now == Vec2(display.w, display.h);
    if (!isMaximized && now != shown->size)
        shown->sizeBefore = std::exchange(shown->size, now);
}

void FitPicture()
{
    const Vec2 own = shown ? shown->renderer.WindowPixels() : Screen::kDesignSize;
    if (!picture.isImitated)
        picture.window = own;
    const float part = std::min(static_cast<float>(picture.mostRows) / picture.window.y, 1.0f);
    picture.pixels = {std::round(picture.window.x * part), std::round(picture.window.y * part)};
    const bool isWhole = picture.pixels == own;
    if (shown)
        shown->renderer.SetResolution(isWhole ? 0 : Round(picture.pixels.x), isWhole ? 0 : Round(picture.pixels.y));
}

void CloseByPlayer()
{
    if (!Screen::asksBeforeClosing || !Screen::asksBeforeClosing())
        Loop::Quit();
    else if (Loop::IsPaused())
        SDL_RestoreWindow(shown->window); // nobody would see the question
}

void TakeEvents()
{
    SDL_Event event;
    while (shown && SDL_PollEvent(&event)) {
        // The window may have been covered, resized or lost. These events are rare, so all of them count.
        if (event.type == SDL_WINDOWEVENT || event.type == SDL_RENDER_TARGETS_RESET)
            shown->renderer.Forget();
        if (event.type == SDL_QUIT)
            Loop::Quit();
        else if (event.type != SDL_WINDOWEVENT)
            Screen::Input.Raise(event);
        else if (event.window.event == SDL_WINDOWEVENT_CLOSE)
            CloseByPlayer();
        else if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) {
            FitPicture();
            NoteSize();
        } else if (event.window.event == SDL_WINDOWEVENT_MAXIMIZED && shown->size == WindowSize())
            shown->size = shown->sizeBefore;
        else if (picture.isImitated)
            continue; // the recording tells when the game was in the background
        else if (event.window.event == SDL_WINDOWEVENT_MINIMIZED || event.window.event == SDL_WINDOWEVENT_HIDDEN) {
            Loop::SetPaused(true);
            SDL_EnableScreenSaver(); // the computer may lock itself and sleep
        } else if (event.window.event == SDL_WINDOWEVENT_RESTORED || event.window.event == SDL_WINDOWEVENT_SHOWN) {
            Loop::SetPaused(false);
            SDL_DisableScreenSaver();
        }
    }
}

} // namespace

bool Screen::Open(int width, int height, bool visible, Opening opening)
{
    Close();
    if (!visible)
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen,dummy");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1"); // else long compositions come in pieces
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // else the click that gives the window the focus is lost
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0"); // else its X looks like the end of the session
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        Log::Error("There is no display: {}", SDL_GetError());
        return false;
    }
    SDL_DisableScreenSaver();
    if (visible && (opening == Opening::New || !IsWithinDisplay(width, height)))
        Fit(width, height);
    const bool maximized = opening == Opening::Maximized;
    SDL_Window* window =
        SDL_CreateWindow(Application::kTitle.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                         SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | (maximized ? SDL_WINDOW_MAXIMIZED : 0));
    if (!window) {
        Log::Error("There is no window: {}", SDL_GetError());
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return false;
    }
    const Vec2 size(width, height);
    shown.emplace(Shown{.window = window, .renderer = Renderer(*window), .size = size, .sizeBefore = size});
    if (!shown->renderer.Works()) {
        Close();
        return false;
    }
    SDL_PumpEvents(); // or SDL would not know yet how high the title bar is
    if (visible && !maximized)
        PlaceWindow(window);
    SDL_FlushEvent(SDL_WINDOWEVENT); // that it was hidden until now is no pause of the game
    FitPicture();
    NoteSize();

    static const bool inLoop = Loop::Add(Loop::Stage::Window, TakeEvents) && Loop::Add(Loop::Stage::Draw, Draw);
    return inLoop;
}

void Screen::Close()
{
    picture = {};
    if (!shown)
        return;
    SDL_Window* window = shown->window;
    shown.reset();
    SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

Vec2 Screen::RestoredSize()
{
    return shown ? shown->size : Vec2();
}

// SDL's flag is lost once the window has been minimised, its size isn't.
bool Screen::IsMaximized()
{
    return shown && WindowSize() != shown->size;
}

Vec2 Screen::Pixels()
{
    return picture.pixels;
}

float Screen::PixelsPerUnit()
{
    const Vec2 pixels = Pixels();
    return std::min(pixels.x / kDesignSize.x, pixels.y / kDesignSize.y);
}

Vec2 Screen::Size()
{
    return Pixels() / PixelsPerUnit();
}

void Screen::SetResolution(int mostRows)
{
    picture.mostRows = mostRows;
    FitPicture();
}

Vec2 Screen::WindowPixels()
{
    return picture.window;
}

void Screen::Imitate(Vec2 windowPixels)
{
    picture.window = windowPixels;
    picture.isImitated = true;
    if (shown) {
        int width = Round(windowPixels.x), height = Round(windowPixels.y);
        Fit(width, height);
        SDL_SetWindowSize(shown->window, width, height); // as far as the window manager lets it
    }
    FitPicture();
}

Vec2 Screen::FromWindow(Vec2 point)
{
    if (!shown)
        return point;
    const Vec2 window = WindowSize(), size = Size();
    return {point.x / window.x * size.x, size.y - point.y / window.y * size.y};
}

bool Screen::Draw()
{
    if (!shown)
        return false;
    Drawing::Paint(shown->painter, picture.pixels);
    if (shown->renderer.Shows(shown->painter))
        return false;
    shown->renderer.Draw(shown->painter);
    shown->renderer.Present(shown->painter);
    return true;
}

bool Screen::SavePicture(const std::filesystem::path& file)
{
    if (!shown)
        return false;
    Drawing::Paint(shown->painter, picture.pixels);
    shown->renderer.Draw(shown->painter);
    ::Pixels drawn = shown->renderer.Capture();
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(drawn.data.data(), drawn.width, drawn.height, 32,
                                                              drawn.width * 4, SDL_PIXELFORMAT_ARGB8888);
    const bool saved = surface && IMG_SavePNG(surface, file.c_str()) == 0;
    SDL_FreeSurface(surface);
    if (!saved)
        Log::Error("{}: {}", file.string(), SDL_GetError());
    return saved;
}
