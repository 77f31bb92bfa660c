/*
 * Offers translations of other players' chat lines and keeps track of those under way. Of derives
 * the button's state from the session's stored translations and the set of running requests. Begin
 * puts a request into that set, and Translate takes it out when the answer comes and stores the
 * text. Both raise Changed, after which Of gives the new state.
 */
#include "lobby/chat/chat_translation.h"

#include "core/config/remote_config.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "engine/text/strings.h"
#include "rules/shared/game_language.h"
#include "rules/text/lan.h"
#include "session/chat/chat_local_block.h"
#include "session/chat/game_chat_session.h"
#include "session/ov/ov.h"

#include <set>

namespace {

using Request = std::pair<std::string, std::string>; // the line's key, the language
std::set<Request> running;
bool isUnavailable = false; // it turned out that the service has no translator: nobody asks again in this session

std::optional<std::string> TargetLanguage()
{
    return Shared::ChatTranslationRules::TryNormalizeTargetLanguage(OV::Language());
}

void Fail()
{
    // The answer may come after the chat was closed, and then the failure isn't told.
    if (PopUpManager::IsPopupShowing(PopUpState::Popup_Chatting))
        Toast("Str_TranslationFailed");
}

Task<> Translate(std::string text, std::string sourceLanguage, Request request)
{
    const auto [answer, error] = co_await OV::TranslateChat(text, request.second, sourceLanguage);
    // Taken out before Changed is raised. Otherwise Of would go on answering Running after a
    // failure, and Begin would turn down another try.
    running.erase(request);
    isUnavailable = error == Shared::OVErrors::ChatTranslationUnavailable;
    // An answer that is blank once it was made fit for display counts as a failure and isn't
    // stored.
    if (error != Shared::OVErrors::None || Trim(GameChatSession::GetSafeDisplayText(answer)).empty())
        Fail();
    else
        GameChatSession::StoreTranslation(request.first, request.second, answer);
    ChatTranslation::Changed.Raise();
}

} // namespace

std::string ChatTranslation::Caption() const
{
    return Lan::Get(state == State::Done      ? "Str_Translated"
                    : state == State::Running ? "Str_Translating"
                                              : "Str_Translate");
}

std::optional<ChatTranslation> ChatTranslation::Of(const ChatMessage& message, const std::string& key)
{
    const std::optional<std::string> language = TargetLanguage();
    if (!language || GameChatSession::IsMine(message) || GameChatSession::IsSystemMessage(message) ||
        GameChatSession::IsBattleSystemMessage_Game(message) ||
        ChatLocalBlock_Game::IsBlocked(message.Uid, message.Nickname))
        return std::nullopt;
    // Looked up before the service's availability, so a finished translation stays visible when no
    // new ones can be had.
    if (std::optional<std::string> text = GameChatSession::TryGetTranslation(key, *language))
        return ChatTranslation{State::Done, std::move(*text)};
    if (isUnavailable || !RemoteConfig::ChatTranslation())
        return std::nullopt;
    return ChatTranslation{running.contains({key, *language}) ? State::Running : State::Offered, ""};
}

void ChatTranslation::Begin(const ChatMessage& message, const std::string& key)
{
    const std::optional<std::string> language = TargetLanguage();
    const std::string text = GameChatSession::GetGuildDisplayText_Game(message);
    if (!language || !Shared::ChatTranslationRules::IsValidText(text))
        return Fail();
    // The insertion fails if this line is already being translated into this language, so a second
    // tap sends no second request.
    if (!running.emplace(key, *language).second)
        return;
    // Raised after the insertion, so that Of already answers Running to those who listen.
    Changed.Raise();
    Translate(text, message.SourceLanguage, {key, *language});
}
