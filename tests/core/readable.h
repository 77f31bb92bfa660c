// Whether a player can read what is on the screen.
#pragma once

#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "engine/device/screen.h"
#include "engine/text/label.h"
#include "engine/widgets/rect_transform.h"
#include "rules/text/system_language.h"

#include <gtest/gtest.h>

// Every text of the open popups, of the toast and of `page` has room. With GALLERY=folder and an open screen, what is
// seen is saved there as a picture of this name.
inline void ExpectReadable(const std::string& name, SystemLanguage language, const Object* page = nullptr)
{
    constexpr float kRounding = 2;
    std::vector<const Object*> roots{PopUpManager::instance().object, ToastManager::instance().object};
    if (page)
        roots.push_back(page);
    for (const Object* root : roots)
        for (Label* label : root->AllBelow<Label>(true)) {
            const Vec2 room = LocalRect(*label->object).Size();
            const float scale = label->LetterSize() / label->size;
            const Vec2 needed = label->PreferredSize(room.x / scale) * scale;
            EXPECT_LE(needed.x, room.x + kRounding) << name << ": " << label->text;
            EXPECT_LE(needed.y, room.y + kRounding) << name << ": " << label->text;
        }
    if (const char* folder = std::getenv("GALLERY"))
        Screen::SavePicture(std::filesystem::path(folder) /
                            (name + "_" + std::string(SystemLanguageName(language)) + ".png"));
}
