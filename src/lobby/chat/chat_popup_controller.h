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
    void OpenWhisper(std::string uid, std::string nickname); // without an id he is looked for by his name
    void ShowChatUserInfo(const ChatMessage& message);       // a menu to whisper to its writer or to block him

    void OnCreated() override;
    void ShowUI() override;
    void OnHidden() override;
    void CloseByBackKey() override;
    void OnLateFrame() override;
    void ShowExample() override;

    // For whom the player writes, and whose lines he sees. Only what he does himself changes it, and at once: what the
    // service answers later fills the window, and takes him nowhere.
    const ChatReaders& Readers() const { return readers; }
    VisibleChannel Channel() const { return readers.channel; }
    void SelectChannel(VisibleChannel channel); // for whispers with the last partner, else with who has written last

    // ---- For its parts

    void ScrollToBottom();
    void CloseChannelPicker();
    void EndTyping();

private:
    void WriteTo(ChatReaders newReaders);
    void Refresh(); // all but the lines
    void ShowTabs();
    Task<> Connect();
    Task<> LookForPartner();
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

    ChatReaders readers;
    Task<> looking;       // for a partner
    int globalNumber = 0; // the channel whose lines were shown last
};
