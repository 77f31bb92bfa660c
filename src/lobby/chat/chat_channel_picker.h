// The list above the input bar: the numbered channels of the global tab, or the player's whisper partners and a field
// that finds others by their names. The button below it tells which one is open.
#pragma once

#include "core/widgets/ui_button.h"
#include "core/widgets/ui_parts.h"
#include "engine/time/task.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/text_input.h"
#include "rules/shared/chat_records.h"

class ChatPopupController;

class ChatChannelPicker final : public Component
{
public:
    static void Describe(TypeBuilder<ChatChannelPicker>& type);

    void OnCreated() override;

    void Refresh(); // the button, and whether the rows can be pressed
    void Open();
    void Close();
    bool IsOpen() const { return object->ActiveSelf(); }

    void OnClick_Search(); // for a player of the name that was typed

private:
    Task<> Load();
    Task<> MoveTo(int channelNumber);
    Task<> WhisperTo(std::string uid, std::string name);
    Task<> FindAndWhisper(std::string name);

    void ShowChannels(std::vector<ChatGlobalChannelInfo> channels);
    void ShowConversations();
    void ShowStatus(const char* key) { ShowList({}, key); }
    struct Entry
    {
        std::string name, note;
        bool isOpen = false; // the present one
        bool isFull = false;
        std::function<void()> choose;
    };
    void ShowList(const std::vector<Entry>& entries, const char* emptyKey);

    Ref<ChatPopupController> chat;
    Ref<Button> pill;
    Ref<ScrollView> scroll;
    Ref<Object> search;
    Ref<TextInput> nickname;
    Ref<UiButton> btSearch;
    Ref<Label> status;
    std::vector<Ref<UiSimple>> rows;
    int openings = 0;      // counts them: a list that was loaded for an earlier one isn't shown
    bool isListed = false; // the conversations are shown
};
