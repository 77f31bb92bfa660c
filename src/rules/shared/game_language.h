// One name for the many spellings of a language, and what may be sent to the chat translator.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace Shared {

struct GameLanguage
{
    static constexpr std::string_view Korean = "Korean";
    static constexpr std::string_view English = "English";
    static constexpr std::string_view Portuguese = "Portuguese";
    static constexpr std::string_view ChineseTraditional = "ChineseTraditional";
    static constexpr std::string_view Filipino = "Filipino";

    static constexpr std::array<std::string_view, 26> SupportedAliases = {
        "Korean",
        "ko",
        "kr",
        "ko-kr",
        "English",
        "en",
        "en-us",
        "Portuguese",
        "pt",
        "pt-br",
        "ChineseTraditional",
        "chinese-traditional",
        "traditional-chinese",
        "zh-hant",
        "zh-tw",
        "zh-hk",
        "zh-mo",
        "zh-hant-tw",
        "zh-hant-hk",
        "zh-hant-mo",
        "Filipino",
        "fil",
        "fil-ph",
        "tl",
        "tl-ph",
        "tagalog",
    };

    // White space around, case and "_" for "-" don't matter.
    static std::optional<std::string> TryNormalize(std::string_view language);
    static std::string NormalizeOrOriginal(std::string_view language);
    // The language to preselect. Devices set to Filipino often report English and tell only by their culture list.
    static std::string ResolveDeviceDefault(std::string_view systemLanguage, std::span<const std::string> cultureNames);
};

struct ChatTranslationRules
{
    static constexpr int MaxTextLength = 200;

    static bool IsValidText(std::string_view text);
    static std::optional<std::string> TryNormalizeTargetLanguage(std::string_view language);
    static std::string GetPromptLanguageName(std::string_view normalizedLanguage); // as the translator is told
};

} // namespace Shared
