/*
 * Shows the chat history as coloured rows and sends what the player types. ChatManager holds the
 * lines; the window rebuilds its rows from that history when it opens and whenever OnHistoryLoaded
 * is raised. Enter and the send button share OnClick_Send, which doesn't add a row itself.
 */
#include "lobby/guilds/popup_guild_chat.h"

#include "core/widgets/show_rows.h"
#include "rules/text/as_seen.h"
#include "session/chat/chat_manager.h"

#include <fmt/core.h>

namespace {

const AtStart guildChat{[] { Types::Add<Popup_GuildChat, UiChatElement>(); }};

constexpr const char* COLOR_ME_HEX = "DABE73";
constexpr const char* COLOR_OTHER_HEX = "C0BCBC";
constexpr const char* COLOR_TIME_HEX = "888888";
constexpr const char* COLOR_SYSTEM_HEX = "A8D8A8";
constexpr const char* COLOR_HIGHLIGHT_HEX = "FFD700";

constexpr float kNearBottom = 96; // units

std::string Colored(const char* color, const std::string& text)
{
    return fmt::format("<color=#{}>{}</color>", color, text);
}

} // namespace

// ---- A line

void UiChatElement::Describe(TypeBuilder<UiChatElement>& type)
{
    FIELDS(type, tContent);
}

void UiChatElement::SetData(const ChatMessageData& data)
{
    // Tested before isSystem, because a highlighted line can be a system line too, as in
    // ShowExample, and would otherwise lose its stars.
    if (data.isHighlight)
        tContent->text = Colored(COLOR_HIGHLIGHT_HEX, "★ " + data.message + " ★");
    else if (data.isSystem)
        tContent->text = Colored(COLOR_SYSTEM_HEX, data.message);
    else {
        constexpr size_t kDate = 11, kMinutes = 5; // "2025-12-31 23:59"
        // From "2025-12-31 23:59" this takes the five characters from position 11, "23:59". A text
        // under 16 characters, such as an empty one, gives no time.
        const std::string time = data.time.size() < kDate + kMinutes ? "" : data.time.substr(kDate, kMinutes);
        tContent->text = Colored(data.isMe ? COLOR_ME_HEX : COLOR_OTHER_HEX, data.nickname) + " : " + data.message +
                         " <size=70%>" + Colored(COLOR_TIME_HEX, time) + "</size>";
    }
}

// ---- The window

void Popup_GuildChat::Describe(TypeBuilder<Popup_GuildChat>& type)
{
    FIELDS(type, scrollRect, inputField, listElements);
    OPERATIONS(type, OnClick_Send);
}

void Popup_GuildChat::OnCreated()
{
    // Raised for every new line, too: so a reader who has scrolled back stays there, and a text being typed is kept.
    ChatManager::instance().OnHistoryLoaded.Add(this, [this] {
        // A closed window can skip this, since OnShown draws the whole history anyway.
        if (!ActiveAndEnabled())
            return;
        // Vertical is 0 at the bottom, so the product is the distance to it in units. At 0.1 of an
        // overflow of 800 that is 80, and the view follows; at 0.2 it is 160, and it stays.
        // Measured before Show, as new rows change the overflow.
        const bool wasNearBottom = scrollRect->Vertical() * scrollRect->Overflow().y <= kNearBottom;
        Show(ChatManager::instance().messageHistory());
        if (wasNearBottom)
            ScrollToBottom();
    });
    inputField->Submitted.Add(this, [this](const std::string&) { OnClick_Send(); });
}

void Popup_GuildChat::OnShown()
{
    inputField->SetSilently("");
    Show(ChatManager::instance().messageHistory());
    ScrollToBottom();
}

void Popup_GuildChat::ShowExample()
{
    Show({{.nickname = "초록모자", .message = "내일 던전 갈 사람?", .time = "2025-12-31 23:59"},
          {.nickname = "Me", .message = "Count me in", .time = "2025-12-31 23:59", .isMe = true},
          {.nickname = "", .message = "초록모자 님이 출석했습니다.", .time = "", .isSystem = true},
          {.nickname = "", .message = "초록모자 님의 선물!", .time = "", .isSystem = true, .isHighlight = true}});
}

void Popup_GuildChat::Show(const std::vector<ChatMessageData>& lines)
{
    ShowRows(listElements, lines, &UiChatElement::SetData);
}

void Popup_GuildChat::ScrollToBottom()
{
    // The layout is brought up to date first, so that the bottom is that of the new rows. Stop
    // ends a scroll still under way, which could carry the view off again.
    LayoutNow(*scrollRect->object);
    scrollRect->Stop();
    scrollRect->SetVertical(0);
}

void Popup_GuildChat::OnClick_Send()
{
    // Ends an unfinished composition, as in typing Korean, before the text is read below.
    if (inputField->IsComposing())
        inputField->Deactivate();
    if (IsBlank(inputField->Text()))
        return;
    ChatManager::instance().SendMessage(inputField->Text());
    inputField->SetSilently("");
}
