// ChatPopupController: the chat window. It keeps no lines: all it shows is read from GameChatSession, again whenever
// that tells of a change, and its own state is what the player looks at. It always opens with the global tab.
//
// The list of lines, the input bar and the list of channels are classes of their own, on parts of the window.
#pragma once

#include "core/popups/ui_popup.h"
#include "engine/text/label.h"
#include "engine/time/task.h"
#include "lobby/chat/chat_tabs.h"

#include <array>
#include <optional>

class ChatChannelPicker;
class ChatComposer;
class ChatMessageList;

class ChatPopupController final : public UIPopUp
{
public:
    static std::string NameOf(std::string_view nickname); // as it may be shown
    static std::string CountText(int count) { return count > 99 ? "99+" : std::to_string(count); }

    void OpenGlobal() { ShowUI(); }
    void OpenGuild();
    void OpenWhisper(std::string uid, std::string nickname);
    void ShowChatUserInfo(const ChatMessage& message); // a menu to whisper to its writer or to block him

    void OnCreated() override;
    void ShowUI() override;
    void OnHidden() override;
    void CloseByBackKey() override;
    void OnLateFrame() override;
    void ShowExample() override;

    // ---- For its parts

    VisibleChannel Channel() const { return channel; }
    // Of what the player types now. They are a partner as soon as he is chosen: his conversation opens later, or fails
    // to.
    ChatReaders Readers() const { return chosen.value_or(ReadersOf(channel)); }
    bool IsOpening() const { return chosen.has_value(); }
    void SelectChannel(VisibleChannel newChannel);
    void Refresh(); // all but the lines
    void ScrollToBottom();
    void CloseChannelPicker();
    void EndTyping();

    // The result tells, after a wait, whether the player still looks at the tab that was open when this was called.
    std::function<bool()> StillOpen();

    // Selects the partner and shows the whisper tab, or tells why not.
    Task<bool> OpenConversation(std::string uid, std::string nickname);

    // For as long as it lives, a channel or a partner is being chosen, and nobody else can be. One choice may be part
    // of another.
    class Choice
    {
    public:
        explicit Choice(ChatPopupController& window, std::optional<ChatReaders> partner = {});
        Choice(const Choice&) = delete;
        Choice& operator=(const Choice&) = delete;
        ~Choice();

        void TellFailure(const std::string& text) const; // what he has written for it goes to nobody else

    private:
        Ref<ChatPopupController> chat;
        ChatReaders readers;
    };
    bool IsChoosing() const { return choices > 0; }
    bool IsSending() const;
    bool IsBusy() const { return IsChoosing() || IsSending(); } // no other choice begins

private:
    void ShowTabs();
    Task<> Connect();
    Task<> MakeReady();
    Task<> ShowConversation();
    Task<> SetBlocked(std::string uid, std::string nickname, bool isBlocked);

    void OnGlobalChannel();
    void OnWhispers();

    struct Tab
    {
        Ref<Object> category;
        Ref<Label> label;
        Color color;
    };
    std::array<Tab, 4> tabs;
    Ref<Object> indicator;
    Vec2 indicatorOffset; // from the tab that it marks
    Ref<Label> title, unreadWhispers;
    Ref<ChatMessageList> list;
    Ref<ChatComposer> composer;
    Ref<ChatChannelPicker> picker;

    VisibleChannel channel{};
    int selections = 0; // counts changes of the tab, and closings
    int choices = 0;
    std::optional<ChatReaders> chosen; // the partner, until the choice is over or the player has gone to another tab
    int globalNumber = 0;              // the channel whose lines were shown last
    std::string partner;
};
