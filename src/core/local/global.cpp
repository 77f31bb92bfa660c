#include "core/local/global.h"

#include "core/local/local_saving.h"
#include "engine/device/log.h"
#include "engine/device/screen.h"
#include "engine/text/font.h"

#include <algorithm>
#include <optional>

void Global::Init()
{
    static bool isInitialized = false;
    if (std::exchange(isInitialized, true))
        return;
    constexpr float kMostRows = 1920, kMostRowsLow = 1280;
    const Vec2 original = Screen::Pixels();
    const float height = std::min(original.y, LocalSaving::GetOption().low ? kMostRowsLow : kMostRows);
    const auto width = static_cast<int>(original.x * height / original.y);
    Screen::SetResolution(width, static_cast<int>(height));
    Log::Info("{} x {}", width, height);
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
