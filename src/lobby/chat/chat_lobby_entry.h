// The chat in the lobby: its newest line, how many whispers wait, and the way in. Without a chat it takes no room, and
// without a mission above it, it stands in the mission's place.
#pragma once

#include "core/events/event_manager.h"
#include "core/widgets/ui_button.h"
#include "engine/text/label.h"
#include "engine/widgets/group.h"

class ChatLobbyEntry_Game final : public Component
{
public:
    static void Describe(TypeBuilder<ChatLobbyEntry_Game>& type);

    void OnCreated() override;
    void OnEnabled() override;
    void OnLateFrame() override { RefreshVisibility(); }

    void Open(); // at the tab that is most likely of interest

private:
    void RefreshVisibility();
    void RefreshUnread();
    void UpdateGuideMissionPosition();
    void OnOptionChanged(OptionType option);

    Ref<Group> visibility;
    Ref<RectTransform> guideMission;
    float guideMissionGap = 8;
    float expandedHeight = 0;
    Ref<UiButton> button;
    Ref<Label> label, unreadLabel;
};
