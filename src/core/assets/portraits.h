// Portraits: the pictures of fighters on cards, in lists and among rewards. Nobody draws them: they show the figure of
// the fighter's template, so they look as it does in battle.
#pragma once

#include "engine/assets/sprites.h"

namespace Portraits {

// For Sprites::SetComposer: by the names that the tables of units and skins have for them.
Collage Compose(std::string_view atlas, std::string_view name);

bool IsPortrait(std::string_view name); // also of a fighter that has no template

} // namespace Portraits
