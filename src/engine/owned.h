// What a C library hands out, with the function that frees it:
//     using Surface = Owned<SDL_Surface, SDL_FreeSurface>;
#pragma once

#include <memory>

template <auto function>
struct FreedBy
{
    void operator()(auto* thing) const { function(thing); }
};
template <class Thing, auto function>
using Owned = std::unique_ptr<Thing, FreedBy<function>>;
