// UiFriendRow: another player in any list of the friend popup, with up to two things that can be done about him
// (templates/lobby/FriendRow.xml).
#pragma once

#include "core/widgets/ui_button.h"
#include "engine/text/label.h"
#include "rules/text/date_time.h"

class UiFriendRow final : public Component
{
public:
    struct Choice
    {
        std::string caption{};          // none: no button
        std::function<void()> action{}; // none: a button that can't be pressed
    };

    static void Describe(TypeBuilder<UiFriendRow>& type);

    static std::string FormatLastLogin(DateTime lastLoginTime); // UTC

    std::string StandsFor() const { return tNickname->text; }
    void Set(const std::string& nickname, DateTime lastLoginTime, const Choice& yes, const Choice& no);
    void SetNote(const std::string& note);                                                  // beside the last login
    void SetSelect(std::function<void()> action) { btSelect->SetEvent(std::move(action)); } // a press on the row itself

private:
    Ref<Label> tNickname, tLastLogin;
    Ref<UiButton> btYes, btNo, btSelect;
};
