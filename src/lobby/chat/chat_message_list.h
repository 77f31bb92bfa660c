// The lines of the open tab. Rows are kept as long as they show what they should: a new line costs one row, and what
// the reader looks at stays where it is while others come and go around it.
//
// At its end the list follows new lines. A reader who has scrolled up is told how many there are, by a button that
// takes him down.
#pragma once

#include "engine/widgets/control.h"
#include "engine/widgets/scroll_view.h"
#include "lobby/chat/chat_message_row.h"

#include <functional>
#include <optional>

class ChatPopupController;

class ChatMessageList final : public Component, public DragHandler, public WheelHandler
{
public:
    void RequestRender() { isRenderQueued = true; } // in this frame, however often it is asked for
    void Render();
    void StartAnew(); // another list is shown from now on, beginning at its end
    void ScrollToBottom(bool atOnce);

    void OnCreated() override;
    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override;

    // The scroll view moves the list; here the reader's hand only ends what the list does by itself.
    bool OnDragPossible(const PointerEvent&) override
    {
        OnUserScroll();
        return false;
    }
    void OnBeginDrag(const PointerEvent&) override { isDragged = true; }
    void OnDrag(const PointerEvent&) override { OnUserScroll(); }
    void OnEndDrag(const PointerEvent&) override { isDragged = false; }
    void OnWheel(const PointerEvent& event) override;

private:
    struct Overlap // rows that can stay, and where their lines are in the new list
    {
        size_t row = 0, line = 0, count = 0;
    };
    Overlap FindOverlap(const std::vector<std::string>& keys) const;
    Ref<ChatMessageRow> MakeRow(const ChatMessage& message, std::string key, int place);
    void RemoveRows(size_t first, size_t end);
    // Changes rows without moving on the screen what the reader sees of those from `first` to `end`, which stay.
    void KeepView(size_t first, size_t end, const std::function<void()>& change);

    void ShowTranslations();

    void OnUserScroll();
    void OnMoved();
    void MoveSmoothly();
    float HiddenBelow() const; // of the rows, in their units
    float HiddenAbove() const { return scroll->Overflow().y - HiddenBelow(); }
    void JumpToEnd();
    bool IsWithin(float pixels) const;
    void CountAsUnread();
    void ShowUnread();

    Ref<ChatPopupController> chat;
    Ref<ScrollView> scroll;
    Ref<RectTransform> content;
    Ref<Object> left, right; // the models of rows
    Ref<Label> emptyText, newMessagesLabel;
    Ref<Button> newMessages;
    std::vector<Ref<ChatMessageRow>> rows; // from top to bottom

    std::string language; // of the words that the game adds to the rows
    bool isRenderQueued = false, isDragged = false;
    int unread = 0;
    int followed = 0; // lines that the list is on its way to; unread if the reader stops it
    uint64_t touchedInFrame = 0;

    struct Glide // to the end
    {
        float from, seconds, elapsed;
    };
    std::optional<Glide> glide;
    bool isWheeling = false;
    float wheelTarget = 0, wheelSpeed = 0; // of HiddenAbove
};
