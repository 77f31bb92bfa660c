// How a guild shows itself: its flag, and what it has on display.
#pragma once

#include "engine/widgets/image.h"
#include "rules/guild/guild_statue_data.h"

#include <string_view>

namespace GuildPictures {

// What the guild has put there, or the first of its sort; without a picture the image hides. `data` may be null.
void ApplyToImage(Image& image, const GuildStatueData* data, GuildCollectionSort sort);
void ApplyFlag(Image& image, std::string_view countryCode); // hides for a guild without a country

} // namespace GuildPictures
