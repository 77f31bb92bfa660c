// The language numbers that options, saves and leaderboards store. Those from England on are countries only: they have
// a flag, but no texts.
#pragma once

#include <optional>
#include <string_view>

// In the order of their numbers.
// clang-format off
#define SYSTEM_LANGUAGES(X)                                                                                            \
    X(Afrikaans) X(Arabic) X(Basque) X(Belarusian) X(Bulgarian) X(Catalan) X(Chinese) X(Czech) X(Danish) X(Dutch)      \
    X(English) X(Estonian) X(Faroese) X(Finnish) X(French) X(German) X(Greek) X(Hebrew) X(Hungarian) X(Icelandic)      \
    X(Indonesian) X(Italian) X(Japanese) X(Korean) X(Latvian) X(Lithuanian) X(Norwegian) X(Polish) X(Portuguese)       \
    X(Romanian) X(Russian) X(SerboCroatian) X(Slovak) X(Slovenian) X(Spanish) X(Swedish) X(Thai) X(Turkish)            \
    X(Ukrainian) X(Vietnamese) X(ChineseSimplified) X(ChineseTraditional) X(Hindi) X(Unknown)                          \
    X(England) X(Swahili) X(Urdu) X(Bengali) X(Taiwanese) X(Irish) X(Malay) X(Filipino) X(Persian) X(Port)             \
    X(CanadianEnglish) X(AustralianEnglish)
// clang-format on

enum class SystemLanguage : int
{
#define SYSTEM_LANGUAGE(name) name,
    SYSTEM_LANGUAGES(SYSTEM_LANGUAGE)
#undef SYSTEM_LANGUAGE
};

std::string_view SystemLanguageName(SystemLanguage language);            // "Unknown" for a number beyond the list
std::optional<SystemLanguage> FindSystemLanguage(std::string_view name); // none for "Unknown", too
