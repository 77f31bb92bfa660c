/*
 * Turns the messages of the open tab into rows and moves the scroll view over them. Render gives
 * each message a key, FindOverlap finds the rows that can stay, and KeepView changes the others
 * and makes up for the shift. Movement by itself comes from a glide to the end or from the wheel;
 * MoveSmoothly steps it after a queued Render of the same frame, so it works with the new height.
 * The reader's own input goes through OnUserScroll, which ends both. Lines that a glide is heading
 * for wait in `followed`, and become unread if he stops it before the end.
 */
#include "lobby/chat/chat_message_list.h"

#include "engine/device/screen.h"
#include "engine/lists.h"
#include "engine/math/smooth.h"
#include "engine/time/time.h"
#include "engine/widgets/parts.h"
#include "lobby/chat/chat_popup_controller.h"
#include "lobby/chat/chat_translation.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/chat/chat_local_block.h"
#include "session/chat/game_chat_session.h"
#include "session/ov/ov.h"

#include <unordered_map>

namespace {

const AtStart list{[] { Types::Add<ChatMessageList>(); }};

// In pixels of the screen.
constexpr float kNearBottom = 96, kAtBottom = 2;
constexpr float kWheelNotch = 110;
constexpr float kWheelSeconds = 0.1f;

// Made from the masked message, so a line whose fields are changed by masking gets a new row. The
// text comes last, where line breaks of its own can't be taken for those between the fields.
std::string KeyOf(const ChatMessage& message)
{
    return Format("{0}\n{1}\n{2}\n{3}\n{4}\n{5}", message.Channel, message.GlobalChannelNumber, message.GuildId,
                  message.Uid, message.UnixMs, message.Text);
}

} // namespace

void ChatMessageList::OnCreated()
{
    chat = object->GetAbove<ChatPopupController>();
    scroll = object->Get<ScrollView>();
    content = scroll->content;
    left = content->object->FindBelow("LeftMessage_Template");
    right = content->object->FindBelow("RightMessage_Template");
    for (const Ref<Object>& model : {left, right})
        if (model)
            model->SetActive(false);
    emptyText = object->FindBelow("EmptyState")->GetBelow<Label>();
    if (Object* button = object->Parent()->FindBelow("NewMessagesButton")) {
        newMessages = button->Get<Button>();
        newMessagesLabel = button->GetBelow<Label>();
        newMessages->AddAction([this] { ScrollToBottom(false); });
    }
    scroll->Moved.Add(this, [this](Vec2) { OnMoved(); });
    ChatTranslation::Changed.Add(this, [this] { ShowTranslations(); });
    ShowUnread();
}

void ChatMessageList::OnEnabled()
{
    const std::string before = std::exchange(language, OV::Language());
    // Rows with words in another language are dropped, not rewritten. With none left, the next
    // Render takes the list for a new one and goes to its end.
    if (language != before)
        RemoveRows(0, rows.size());
}

// ---- Rows

// The longest run of rows whose lines stand together in the new list, too, and reach to the end of either.
ChatMessageList::Overlap ChatMessageList::FindOverlap(const std::vector<std::string>& keys) const
{
    std::unordered_map<std::string_view, size_t> places;
    for (size_t i = 0; i < keys.size(); ++i)
        places.emplace(keys[i], i);
    Overlap best;
    for (size_t row = 0; row < rows.size();) {
        const auto* found = FindValue(places, rows[row]->Key());
        if (!found) {
            ++row;
            continue;
        }
        const size_t line = *found, most = std::min(rows.size() - row, keys.size() - line);
        size_t count = 1;
        while (count < most && rows[row + count]->Key() == keys[line + count])
            ++count;
        if (count == most && count > best.count)
            best = {row, line, count};
        row += count;
    }
    return best;
}

Ref<ChatMessageRow> ChatMessageList::MakeRow(const ChatMessage& message, std::string key, int place)
{
    const Ref<Object>& model = GameChatSession::IsMine(message) ? right : left;
    Object& made = *Instantiate(*model, content->object);
    made.SetSiblingIndex(place);
    auto& row = made.GetOrAdd<ChatMessageRow>();
    row.Show(message, std::move(key));
    made.SetActive(true);
    return &row;
}

// The range is half open, and the rows behind it move up by its length. Render therefore cuts the
// tail before the head, while `row + count` still holds.
void ChatMessageList::RemoveRows(size_t first, size_t end)
{
    for (size_t i = first; i < end; ++i)
        Destroy(rows[i]->object);
    rows.erase(rows.begin() + static_cast<ptrdiff_t>(first), rows.begin() + static_cast<ptrdiff_t>(end));
}

void ChatMessageList::KeepView(size_t first, size_t end, const std::function<void()>& change)
{
    const auto top = [this](const Ref<ChatMessageRow>& row) {
        return content->object->LocalPosition().y + row->object->LocalPosition().y;
    };
    const float viewTop = LocalRect(*object).max.y;
    // The anchor is the last row that stands at or above the top edge of the view, or the first
    // one if none does. It is held as a Ref, since the change may shift its index.
    size_t anchor = first;
    while (anchor + 1 < end && top(rows[anchor + 1]) >= viewTop) // out of view above
        ++anchor;
    const Ref<ChatMessageRow> staying = anchor < end ? rows[anchor] : nullptr;
    const float before = staying ? top(staying) : 0;
    change();
    LayoutShown(*content->object);
    if (!staying)
        return;
    // The new place is read only after the layout has run. If the row now stands 80 units higher,
    // `moved` is -80: the scroll view shifts by that, and wheelTarget, which counts from the top,
    // falls by 80 as well.
    const float moved = before - top(staying);
    scroll->Shift({0, moved});
    wheelTarget += moved;
}

void ChatMessageList::Render()
{
    isRenderQueued = false;
    const ChatTab& tab = TabOf(chat->Channel());
    const ChatReaders readers = chat->Readers();
    const std::vector<ChatMessage> messages = ChatLocalBlock_Game::Mask(tab.messages(readers));
    std::vector<std::string> keys(messages.size());
    std::ranges::transform(messages, keys.begin(), KeyOf);

    // Both are taken before the rows change, since new rows alter how much lies below and fill an
    // empty list.
    const bool wasNearBottom = IsWithin(kNearBottom), isNewList = rows.empty();
    const bool areAllNew = !isNewList && !messages.empty() && messages.front().UnixMs > rows.back()->Message().UnixMs;
    const float place = scroll->Vertical();
    const auto [row, line, count] = FindOverlap(keys);
    if (count == 0 || line > 0)
        isWheeling = false;
    KeepView(row, row + count, [&, row = row, line = line, count = count] {
        if (!left || !right)
            return;
        RemoveRows(row + count, rows.size());
        RemoveRows(0, row);
        // The content can have other children, such as the models, so a row's index isn't its
        // place among them. With the first kept row at 2, message 3 goes to 5. The loop runs
        // upwards, so entry i goes in behind i entries that are already right.
        const int sibling =
            rows.empty() ? static_cast<int>(content->object->Children().size()) : rows.front()->object->SiblingIndex();
        for (size_t i = 0; i < messages.size(); ++i)
            if (i < line || i >= line + count)
                rows.insert(rows.begin() + static_cast<ptrdiff_t>(i),
                            MakeRow(messages[i], std::move(keys[i]), sibling + static_cast<int>(i)));
    });
    emptyText->object->SetActive(messages.empty());
    emptyText->text = messages.empty() ? tab.empty(readers) : "";

    const int added = static_cast<int>(messages.size() - line - count);
    if (count == 0 && (isNewList || wasNearBottom))
        ScrollToBottom(true);
    else if (count == 0) {
        scroll->SetVertical(place);
        unread += areAllNew ? added : 0; // or the same lines look different, such as those of a player just blocked
    } else if (added > 0 && wasNearBottom && !isWheeling && !isDragged && touchedInFrame != Time::FrameNumber()) {
        // Not unread yet: arriving at the end clears them, and CountAsUnread moves them over if
        // the reader steps in first.
        followed += added;
        ScrollToBottom(false);
    } else
        unread += added;
    ShowUnread();
}

void ChatMessageList::StartAnew()
{
    RemoveRows(0, rows.size());
    Render();
}

void ChatMessageList::ShowTranslations()
{
    const bool wasNearBottom = IsWithin(kNearBottom);
    // No row comes or goes here, but a translation can change a row's height, so the view has to
    // be held as it is for new lines.
    KeepView(0, rows.size(), [this] {
        for (const Ref<ChatMessageRow>& row : rows)
            row->ShowTranslation();
    });
    if (wasNearBottom)
        ScrollToBottom(true);
}

// ---- Scrolling

float ChatMessageList::HiddenBelow() const
{
    // Vertical is 1 at the top and 0 at the end. At 0.25 with 800 units of overflow, 200 are
    // hidden below.
    return std::clamp(scroll->Vertical(), 0.0f, 1.0f) * scroll->Overflow().y;
}

bool ChatMessageList::IsWithin(float pixels) const // of the end
{
    return HiddenBelow() * Screen::PixelsPerUnit() <= pixels;
}

void ChatMessageList::JumpToEnd()
{
    scroll->Stop();
    scroll->SetVertical(0);
    // Called directly, so that the counts are cleared even if the list stood at its end already.
    OnMoved();
}

void ChatMessageList::ScrollToBottom(bool atOnce)
{
    isWheeling = false;
    scroll->Stop();
    // A way of at least 1 also means that the overflow isn't zero and can be divided by. The glide
    // takes 0.16 to 0.28 seconds, such as 0.22 for half of the overflow.
    const float way = HiddenBelow();
    if (atOnce || way < 1) {
        glide.reset();
        JumpToEnd();
    } else
        glide = Glide{.from = way, .seconds = 0.16f + 0.12f * way / scroll->Overflow().y, .elapsed = 0};
}

void ChatMessageList::OnLateFrame()
{
    if (isRenderQueued)
        Render();
    MoveSmoothly();
}

void ChatMessageList::MoveSmoothly()
{
    const float seconds = std::max(Time::RealDelta(), 0.001f), overflow = scroll->Overflow().y;
    if (overflow <= 1) {
        glide.reset();
        isWheeling = false;
    } else if (glide) {
        glide->elapsed += seconds;
        // Cubed below, so the glide slows down towards the end: after half its time an eighth is
        // left, 25 of 200 units. The limit makes `rest` exactly 0 in the last step.
        const float rest = 1 - std::min(glide->elapsed / glide->seconds, 1.0f);
        scroll->SetVertical(glide->from * rest * rest * rest / overflow);
        if (rest == 0)
            glide.reset();
    } else if (isWheeling) {
        // Clamped again, as the overflow may have shrunk since the wheel was turned.
        const float target = std::clamp(wheelTarget, 0.0f, overflow);
        const float above = SmoothDamp(HiddenAbove(), target, wheelSpeed, kWheelSeconds, seconds);
        scroll->SetVertical(1 - above / overflow);
        isWheeling = std::abs(target - above) > 0.5f;
    }
}

void ChatMessageList::OnUserScroll()
{
    touchedInFrame = Time::FrameNumber();
    glide.reset();
    isWheeling = false;
    CountAsUnread();
    chat->CloseChannelPicker();
}

void ChatMessageList::OnWheel(const PointerEvent& event)
{
    const float notches = std::abs(event.wheel.y) >= std::abs(event.wheel.x) ? event.wheel.y : event.wheel.x;
    const float overflow = scroll->Overflow().y;
    if (notches == 0 || overflow <= 1)
        return;
    // Read before OnUserScroll clears it. While a wheel movement goes on, a notch adds to its
    // target and keeps its speed, so three quick notches make 330 pixels wherever the list is by
    // then.
    const bool goesOn = isWheeling;
    OnUserScroll();
    scroll->Stop();
    const float from = goesOn ? wheelTarget : HiddenAbove();
    wheelTarget = std::clamp(from - notches * kWheelNotch / Screen::PixelsPerUnit(), 0.0f, overflow);
    if (!goesOn)
        wheelSpeed = 0;
    isWheeling = true;
}

// ---- New lines

void ChatMessageList::OnMoved()
{
    if (!IsWithin(kAtBottom))
        return;
    unread = followed = 0;
    ShowUnread();
}

void ChatMessageList::CountAsUnread()
{
    if (followed > 0 && !IsWithin(kAtBottom))
        unread += followed;
    followed = 0;
    ShowUnread();
}

void ChatMessageList::OnDisabled()
{
    // Lines that the list was still on its way to stay unread while it is disabled.
    CountAsUnread();
    glide.reset();
    isWheeling = isDragged = false;
}

void ChatMessageList::ShowUnread()
{
    Show(newMessages, unread > 0);
    SetText(newMessagesLabel, Format(Lan::Get("Str_ChatNewMessages"), ChatPopupController::CountText(unread)));
}
