/*
 * Turns the room codes in a chat line into links and copies the code that is clicked. Apply puts
 * the component on the label's object when a link was found, and the component later asks that
 * same label which link lies under the pointer.
 */
#include "lobby/chat/chat_room_code_link.h"

#include "core/popups/toast_manager.h"
#include "engine/device/clipboard.h"
#include "session/chat/chat_room_invite.h"

namespace {

const AtStart links{[] { Types::Add<ChatRoomCodeLink_Game>(); }};

} // namespace

void ChatRoomCodeLink_Game::Apply(Label& body, const std::string& text)
{
    auto [formatted, hasLinks] = ChatRoomInvite_Game::FormatLinks(text);
    body.text = std::move(formatted);
    // Set in both cases, so a label that held a code before stops taking hits when its new text
    // has none.
    body.rich = body.hits = hasLinks;
    if (hasLinks)
        body.object->GetOrAdd<ChatRoomCodeLink_Game>();
}

void ChatRoomCodeLink_Game::OnPointerClick(const PointerEvent& event)
{
    if (event.button == 0 && !event.dragged && TryCopyAtPosition(event.position))
        Toast("Str_RoomCodeCopied");
}

bool ChatRoomCodeLink_Game::TryCopyAtPosition(Vec2 place) const
{
    constexpr std::string_view kRoom = "room:";
    const std::string link = object->Get<Label>()->LinkAt(place);
    if (!link.starts_with(kRoom))
        return false;
    // The part after "room:" is normalized again before it is copied; if that fails, the clipboard
    // stays as it was and no toast appears.
    const std::optional<std::string> code =
        ChatRoomInvite_Game::TryNormalizeCode(std::string_view(link).substr(kRoom.size()));
    if (code)
        Clipboard::Set(*code);
    return code.has_value();
}
