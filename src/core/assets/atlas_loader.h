// The pictures that rules name.
#pragma once

#include "engine/assets/sprites.h"
#include "rules/sprite_name.h"
#include "rules/text/system_language.h"

namespace AtlasLoader {

SpriteRef GetSprite(AtlasType atlas, std::string_view name); // none when the atlas lacks it
inline SpriteRef GetSprite(const SpriteName& sprite)
{
    return GetSprite(sprite.atlas, sprite.name);
}
SpriteRef GetCountryResource(SystemLanguage language); // the flag

} // namespace AtlasLoader
