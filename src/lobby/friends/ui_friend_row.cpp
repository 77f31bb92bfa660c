/*
 * Fills a row with another player's name, last login and up to two choices; Set writes it all, and
 * SetNote then adds to it.
 */
#include "lobby/friends/ui_friend_row.h"

#include "core/platform/server_clock.h"
#include "engine/templates/type_builder.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

const AtStart uiFriendRow{[] { Types::Add<UiFriendRow>(); }};

namespace {

// An empty caption hides the button, while a caption without an action shows it disabled.
void SetChoice(UiButton& button, const UiFriendRow::Choice& choice)
{
    button.object->SetActive(!choice.caption.empty());
    button.interactable = choice.action != nullptr;
    button.SetEvent(choice.action);
    button.object->GetBelow<Label>()->text = choice.caption;
}

} // namespace

void UiFriendRow::Describe(TypeBuilder<UiFriendRow>& type)
{
    type.Field("btSelect", &UiFriendRow::btSelect);
    FIELDS(type, tNickname, tLastLogin, btYes, btNo);
}

// A default DateTime gives "-". Whole days elapsed count, not calendar days: 23 hours ago is still
// today.
std::string UiFriendRow::FormatLastLogin(DateTime lastLoginTime)
{
    if (lastLoginTime == DateTime())
        return "-";
    const int days = (ServerZone::ToUtc(ServerClock::Now()) - lastLoginTime).Days();
    return days < 1 ? Lan::Get("Str_LastLogin_Today") : Format(Lan::Get("Str_LastLogin_DaysAgo"), days);
}

void UiFriendRow::Set(const std::string& nickname, DateTime lastLoginTime, const Choice& yes, const Choice& no)
{
    tNickname->text = nickname;
    tLastLogin->text = FormatLastLogin(lastLoginTime);
    SetChoice(*btYes, yes);
    SetChoice(*btNo, no);
}

// Call it after Set, which rewrites the text; a second call would put another note in front.
void UiFriendRow::SetNote(const std::string& note)
{
    tLastLogin->text = note + " · " + tLastLogin->text;
}
