/*
 * Picks sprites from two atlases by names that the guild rules supply, and writes them into an
 * image. The picture on display is visible if its sprite is found, the flag by its country code
 * alone.
 */
#include "core/widgets/guild_pictures.h"

#include "core/assets/atlas_loader.h"
#include "rules/guild/guild_rules.h"
#include "rules/guild/guild_statue_helper.h"

void GuildPictures::ApplyToImage(Image& image, const GuildStatueData* data, GuildCollectionSort sort)
{
    image.sprite =
        AtlasLoader::GetSprite(AtlasType::Guild, GuildStatueHelper::GetEquippedOrDefaultSpriteName(data, sort));
    image.SetEnabled(static_cast<bool>(image.sprite));
}

void GuildPictures::ApplyFlag(Image& image, std::string_view countryCode)
{
    image.SetEnabled(!countryCode.empty());
    image.sprite = AtlasLoader::GetSprite(AtlasType::OutGameUI, GuildRules::GetFlagISO(countryCode));
}
