// The list above the input bar: the numbered channels of the global tab, or the player's whisper partners and a field
// that finds others by their names. The button below it tells which one is open. Any choice closes it.
#pragma once

#include "core/widgets/ui_button.h"
#include "core/widgets/ui_parts.h"
#include "engine/time/task.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/text_input.h"

class ChatPopupController;

class ChatChannelPicker final : public Component
{
public:
    static void Describe(TypeBuilder<ChatChannelPicker>& type);

    void OnCreated() override;

    void Refresh(); // the button
    void Open();
    void Close();
    bool IsOpen() const { return object->ActiveSelf(); }

    void OnClick_Search(); // for a player of the name that was typed

private:
    Task<> ListChannels();
    Task<> ListConversations();
    void ShowConversations(const char* emptyKey);
    Task<> MoveTo(int channelNumber);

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
    Ref<Label> status;
    std::vector<Ref<UiSimple>> rows;
    std::vector<std::string> partners; // in the order of their rows
};
