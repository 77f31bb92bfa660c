// UiChatManager: what the two players of a match say to each other, and what their runs announce. The latest line stays
// in view while the list is closed.
#pragma once

#include "core/widgets/ui_parts.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/text_input.h"
#include "rules/match/match_records.h"

class UiChatManager final : public Component
{
public:
    static void Describe(TypeBuilder<UiChatManager>& type);

    void AddChat(int sender, RpcChat::ChatType type, const std::string& msg);

    void OnClick_Open();
    void OnClick_Close();
    void OnSubmit(); // a line that the player has typed. It comes back as one that was said

    void OnCreated() override;
    void OnFirstFrame() override;

private:
    void ShowLatest();

    Ref<UiSimple> uiSimple; // the first line, of which the others are copies
    std::vector<Ref<UiSimple>> listUis;
    Ref<Object> oChat;
    Ref<Label> tPreviewChat;
    Ref<ScrollView> list;
    Ref<TextInput> input;
};
