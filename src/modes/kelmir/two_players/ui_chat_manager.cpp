/*
 * Collects lines from both players in a scrolling list and repeats the newest in tPreviewChat.
 * AddChat is the one way in: it copies the template line, colours it by type and sender, and
 * scrolls down if that doesn't disturb the reader. OnSubmit adds nothing itself but sends the
 * text, which returns through the run's RPC handler.
 */
#include "modes/kelmir/two_players/ui_chat_manager.h"

#include "engine/text/strings.h"
#include "engine/time/timer.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/match/fusion_network.h"
#include "session/match/match_making.h"

const AtStart uiChatManager{[] { Types::Add<UiChatManager>(); }};

namespace {

using ChatType = RpcChat::ChatType;

Color GetChatColor(ChatType type, int sender)
{
    const auto color = [](float r, float g, float b) { return Color{r / 255, g / 255, b / 255}; };
    switch (type) {
    case ChatType::User:
        return MatchMaking::IsMe(sender) ? color(218, 190, 115) : color(192, 188, 188);
    case ChatType::BuffSelect:
        return color(99, 143, 231);
    case ChatType::AddUnit:
    case ChatType::RoomChanged:
        return color(255, 155, 73);
    case ChatType::SendBuff:
        return color(62, 218, 180);
    }
    return {};
}

} // namespace

void UiChatManager::Describe(TypeBuilder<UiChatManager>& type)
{
    FIELDS(type, uiSimple, oChat, tPreviewChat, list, input);
    OPERATIONS(type, OnClick_Open, OnClick_Close, OnSubmit);
}

void UiChatManager::OnCreated()
{
    // The template holds place 0 and must stay alive, because AddChat copies it for each new line.
    listUis = {uiSimple};
    oChat->SetActive(false);
    tPreviewChat->object->SetActive(false);
    // The whole record is measured as JSON, not the bare text, because escaping lengthens it: a
    // quotation mark takes two characters. Returning 0 refuses the character.
    input->AddFilter([](std::string text, size_t /*place*/, char32_t character) { // no more than can be sent
        AppendCharacter(text, character);
        const bool fits = SimpleJson::Write(RpcChat{ChatType::User, text}).size() <= MatchRules::kLongestCall;
        return fits ? character : 0;
    });
}

void UiChatManager::OnFirstFrame()
{
    uiSimple->SetText(Lan::Get("Chat_Warning"));
    uiSimple->object->SetActive(true);
}

void UiChatManager::AddChat(int sender, ChatType type, const std::string& msg)
{
    UiSimple& line = *Instantiate(*uiSimple->object, uiSimple->object->Parent())->Get<UiSimple>();
    listUis.push_back(&line);
    constexpr size_t kMost = 5000; // more than any battle brings; a changed game may say thousands a second
    if (listUis.size() > kMost) {
        // The oldest copy goes, at index 1, since index 0 is the template.
        Destroy(listUis[1]->object);
        listUis.erase(listUis.begin() + 1);
    }
    line.SetText(Format(Lan::Get(MatchMaking::IsMe(sender) ? "Str_MyChat" : "Str_OtherChat"), msg));
    line.text->color = GetChatColor(type, sender);
    tPreviewChat->text = line.text->text;
    tPreviewChat->color = line.text->color;
    tPreviewChat->object->SetActive(true);
    constexpr float kNearEnd = 60; // a player who reads older lines isn't scrolled away from them
    // Position 0 is the end of the list, so position times overflow is the distance from it. With
    // an overflow of 500, 0.1 gives 50 and scrolls down; 0.2 gives 100 and stays, unless the line
    // is the player's own.
    if (list->Vertical() * list->Overflow().y <= kNearEnd || MatchMaking::IsMe(sender))
        ShowLatest();
}

void UiChatManager::ShowLatest()
{
    NextFrame(this, 2, [this] { list->SetVertical(0); }); // the line has its place by then
}

void UiChatManager::OnClick_Open()
{
    oChat->SetActive(true);
    ShowLatest();
}

void UiChatManager::OnClick_Close()
{
    oChat->SetActive(false);
}

void UiChatManager::OnSubmit()
{
    if (input->Text().empty())
        return;
    FusionNetwork::Tell(RPCType::Chat, RpcChat{ChatType::User, input->Text()});
    input->Set("");
}
