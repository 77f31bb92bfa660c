#include "engine/device/clipboard.h"

#include <SDL.h>

namespace {
std::string own; // without a window there is nobody to share with
}

std::string Clipboard::Get()
{
    if (!SDL_WasInit(SDL_INIT_VIDEO))
        return own;
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

void Clipboard::Set(const std::string& text)
{
    own = text;
    if (SDL_WasInit(SDL_INIT_VIDEO))
        SDL_SetClipboardText(text.c_str());
}
