// Every text the player sees, by its key, from the language table. The chosen language is asked for at each call, so a
// change shows at the next look-up.
#pragma once

#include "rules/text/system_language.h"

#include <concepts>
#include <string>
#include <string_view>

class Lan
{
public:
    // The key itself when the table lacks it; the English text where a language has none.
    static std::string Get(std::string_view key);
    static std::string Get(std::string_view key, SystemLanguage language);
    template <std::integral T>
    static std::string Get(T key)
    {
        return Get(std::to_string(key));
    }

    static bool Has(std::string_view key);

    // Gives the chosen language, from the user's options. Without a source texts are English.
    using LanguageSource = SystemLanguage (*)();
    static void SetLanguageSource(LanguageSource source);
    static void Reload(); // the table is read again at the next look-up
};
