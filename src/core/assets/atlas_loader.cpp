/*
 * Turns an atlas and a name into a sprite; the country flag takes the same path from OutGameUI.
 */
#include "core/assets/atlas_loader.h"

#include "rules/save/user_option.h"

SpriteRef AtlasLoader::GetSprite(AtlasType atlas, std::string_view name)
{
    // Indexed by the value of AtlasType, so both must keep the same order.
    constexpr std::string_view kFolders[] = {"Unit",   "InGameUI", "OutGameUI", "Reward", "Lobby",
                                             "Kelmir", "Map",      "Hero",      "Guild"};
    return name.empty() ? SpriteRef() : Sprites::Find(kFolders[static_cast<size_t>(atlas)], name);
}

SpriteRef AtlasLoader::GetCountryResource(SystemLanguage language)
{
    return GetSprite(AtlasType::OutGameUI, UserOption::GetCountryResource(language));
}
