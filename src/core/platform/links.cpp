#include "core/platform/links.h"

#include "engine/assets/text_asset.h"

Links& Links::Get()
{
    static Links links = ReadSettings<Links>("Settings");
    return links;
}
