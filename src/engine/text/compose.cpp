/*
 * Normalises text to NFC with GLib; invalid UTF-8 makes it return null, and the text comes back
 * unchanged.
 */
#include "engine/text/compose.h"

#include "engine/owned.h"

#include <glib.h>

std::string Compose(std::string_view text)
{
    const Owned<char, g_free> composed(
        g_utf8_normalize(text.data(), static_cast<gssize>(text.size()), G_NORMALIZE_DEFAULT_COMPOSE));
    return composed ? composed.get() : std::string(text);
}
