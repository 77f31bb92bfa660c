/*
 * Sets the screen resolution once per process, and orders the fallback fonts by the language in
 * the stored options.
 */
#include "core/local/global.h"

#include "core/local/local_saving.h"
#include "engine/device/screen.h"
#include "engine/text/font.h"

#include <optional>

void Global::Init()
{
    static bool isInitialized = false;
    // A low option that changes later doesn't reach the screen through here.
    if (std::exchange(isInitialized, true))
        return;
    constexpr int kMostRows = 1920, kMostRowsLow = 1280;
    Screen::SetResolution(LocalSaving::GetOption().low ? kMostRowsLow : kMostRows);
    ApplyCJKFontFallbackOrder();
}

SystemLanguage Global::GetLanguage()
{
    return LocalSaving::GetOption().lan;
}

void Global::ApplyCJKFontFallbackOrder()
{
    static std::optional<SystemLanguage> applied;
    const SystemLanguage language = GetLanguage();
    // An empty optional equals no language, so the first call orders the fonts; later calls do so
    // only after a change.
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
