/*
 * Reads the chosen language from the stored options and orders the fallback fonts by it.
 */
#include "core/platform/global.h"

#include "core/local/local_saving.h"
#include "engine/text/font.h"

#include <optional>

SystemLanguage Global::GetLanguage()
{
    return LocalSaving::GetOption().lan;
}

void Global::ApplyCJKFontFallbackOrder()
{
    static std::optional<SystemLanguage> applied;
    const SystemLanguage language = GetLanguage();
    // The remembered language is replaced in the same step, so repeated calls with one language
    // order the fonts once.
    if (std::exchange(applied, language) == language)
        return;
    switch (language) {
    case SystemLanguage::ChineseTraditional:
        return Fonts::Order({"TC", "SC", "JP"});
    case SystemLanguage::ChineseSimplified:
        return Fonts::Order({"SC", "TC", "JP"});
    default:
        return Fonts::Order({"JP", "TC", "SC"});
    }
}
