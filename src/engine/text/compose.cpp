#include "engine/text/compose.h"

#include <glib.h>

std::string Compose(std::string_view text)
{
    const std::unique_ptr<char, decltype(&g_free)> composed(
        g_utf8_normalize(text.data(), static_cast<gssize>(text.size()), G_NORMALIZE_DEFAULT_COMPOSE), &g_free);
    return composed ? composed.get() : std::string(text);
}
