// Settings that hold for the whole process, and the chosen language.
#pragma once

#include "rules/text/system_language.h"

class Global
{
public:
    static void Init(); // once the window is open; later calls change nothing

    static SystemLanguage GetLanguage();

    // Where Chinese and Japanese write a character differently, labels show the forms of the chosen language.
    static void ApplyCJKFontFallbackOrder();
};
