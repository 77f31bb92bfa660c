// Portraits: the pictures of fighters on cards, in lists and among rewards. Nobody draws them: they show the figure of
// the fighter's template, so they look as it does in battle.
#pragma once

#include "engine/assets/sprites.h"

namespace Portraits {

// For Sprites::SetComposer: by the names that the tables of units and skins have for them, or by those of Armed.
Collage Compose(std::string_view atlas, std::string_view name);

// The hero of this portrait with this weapon (a template) in his hand. He is as large as without it in a picture that
// has kArmedRoom times the sides, so that nothing is cut off.
constexpr float kArmedRoom = 1.6f;
std::string Armed(std::string_view portrait, std::string_view weapon);

bool IsPortrait(std::string_view name); // also of a fighter that has no template

} // namespace Portraits
