/*
 * Fills a copy of a row's template with one message and fits the bubble to its text. OnCreated
 * finds the parts and measures the template, and Show sets the writer, the time and the avatar.
 * Show then ends in ShowTranslation, which picks the original or the translated text and calls Fit
 * only if that differs from what is shown. The list calls ShowTranslation again on its own when
 * translations change.
 */
#include "lobby/chat/chat_message_row.h"

#include "core/assets/atlas_loader.h"
#include "engine/widgets/parts.h"
#include "lobby/chat/chat_popup_controller.h"
#include "lobby/chat/chat_room_code_link.h"
#include "lobby/chat/chat_translation.h"
#include "rules/heroes/hero_helper.h"
#include "rules/text/date_time.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"
#include "session/chat/game_chat_session.h"

namespace {

const AtStart rows{[] { Types::Add<ChatMessageRow>(); }};

constexpr Color kSystem{1, 0.82f, 0.34f};

std::string FormatTime(int64_t unixMs)
{
    // A time below 1 counts as unknown and leaves the text empty.
    return unixMs < 1 ? "" : DateTime::FromUnixMilliseconds(unixMs).ToLocal().ToText("HH:mm");
}

bool IsHero(int id)
{
    return UnitHelper::GetUnitSort(static_cast<UnitType>(id)) == UnitSort::Hero;
}

} // namespace

void ChatMessageRow::OnCreated()
{
    const auto find = [this](std::string_view name) { return object->FindBelow(name); };
    const auto labelOf = [](Object* part) { return part ? part->Get<Label>() : nullptr; };
    metadata = labelOf(find("Metadata"));
    body = labelOf(find("Message"));
    avatar = find("Avatar");
    tail = find("BubbleTail");
    if (Object* found = find("Bubble"))
        bubble = found->Get<RectTransform>();

    // Measured once, before Fit changes anything. Fit reckons from these sizes and not from the
    // current ones, so a row can be fitted again and again without growing.
    lowest = LocalRect(*object).Size().y;
    largestBubble = bubble ? bubble->Size() : Vec2{};
    roomInBubble = body ? LocalRect(*body->object).Size() : Vec2{};
}

void ChatMessageRow::Show(ChatMessage newMessage, std::string newKey)
{
    message = std::move(newMessage);
    key = std::move(newKey);
    // A battle notice counts as a system line too: it has its own caption, but the same colour,
    // and neither tail nor avatar.
    const bool isNotice = GameChatSession::IsBattleSystemMessage_Game(message);
    const bool isSystem = isNotice || GameChatSession::IsSystemMessage(message);
    const std::string time = FormatTime(message.UnixMs), name = ChatPopupController::NameOf(message.Nickname);
    if (metadata) {
        // Names are written by players, so markup in them has to appear as plain text.
        metadata->rich = false;
        if (isSystem) {
            metadata->text = "[" + (isNotice ? Lan::Get("Str_ChatCoopNotice") : "SYSTEM") + "]  " + time;
            metadata->color = kSystem;
        } else
            metadata->text = GameChatSession::IsMine(message) ? time + "  " + name : name + "  " + time;
    }
    ::Show(tail, !isSystem);
    ShowAvatar(isSystem);
    ShowTranslation();
}

void ChatMessageRow::ShowAvatar(bool isSystem)
{
    ::Show(avatar, !isSystem);
    if (!avatar || isSystem)
        return;
    const std::vector<Image*> pictures = avatar->AllBelow<Image>(); // the last one, in front, is the face
    // Without a hero or a sprite for him, the picture of the template stays.
    if (!pictures.empty() && IsHero(message.HeroId))
        if (const SpriteRef face =
                AtlasLoader::GetSprite(HeroHelper::GetHeroIcon(static_cast<UnitType>(message.HeroId), 0))) {
            pictures.back()->sprite = face;
            pictures.back()->keepAspect = true;
        }
    Button* button = avatar->Get<Button>();
    (button ? *button : avatar->Add<Button>()).SetAction([this] {
        object->GetAbove<ChatPopupController>()->ShowChatUserInfo(message);
    });
}

void ChatMessageRow::ShowTranslation()
{
    const std::optional<ChatTranslation> translation = ChatTranslation::Of(message, key);
    // The button is made when a translation is first on offer, and from then on only shown or
    // hidden.
    if (translation && !translate)
        if (const Ref<Object> made = Instantiate("ChatTranslateButton", object)) {
            made->name = "TranslateButton";
            translate = made->Get<Button>();
            translate->SetAction([this] { ChatTranslation::Begin(message, key); });
        }
    ::Show(translate, translation.has_value());
    if (translate && translation) {
        // Once a translation has begun, the button can't be pressed to begin it again.
        translate->interactable = translation->state == ChatTranslation::State::Offered;
        SetText(translate->object->GetBelow<Label>(), translation->Caption());
    }
    const std::string text = translation && translation->state == ChatTranslation::State::Done
                                 ? translation->text
                                 : GameChatSession::GetGuildDisplayText_Game(message);
    if (text != shownText)
        Fit(text);
}

// The bubble keeps its margins and shrinks from its template's width to what the text needs; it grows downwards, and
// the row with it.
void ChatMessageRow::Fit(const std::string& text)
{
    shownText = text;
    if (!body)
        return;
    // The label is measured only after Apply has given it its text, and at the template's full
    // width, where long text wraps.
    body->wrap = true;
    ChatRoomCodeLink_Game::Apply(*body, text);
    const Vec2 needed = body->PreferredSize(roomInBubble.x);
    // The lower limit keeps a short text's bubble from getting narrower than the template's text
    // is high, and `min` keeps it from passing the upper one, as clamp demands. With room for 400
    // by 40, a text of 120 by 40 makes the bubble 280 narrower; one of 400 by 100 makes bubble and
    // row 60 higher.
    const float width = std::clamp(needed.x, std::min(roomInBubble.x, roomInBubble.y), roomInBubble.x);
    const float more = std::max(needed.y - roomInBubble.y, 0.0f);
    if (bubble)
        bubble->SetSize(largestBubble + Vec2{width - roomInBubble.x, more});
    object->Get<RectTransform>()->SetHeight(lowest + more);
}
