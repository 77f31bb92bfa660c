// What the chat asks over HTTP: translations, players by their names, heroes for portraits.
#include "engine/json/json.h"
#include "engine/text/strings.h"
#include "rules/shared/game_language.h"
#include "session/backend/orvane_config.h"
#include "session/cloud/cloud_manager.h"
#include "session/ov/ov.h"

using Shared::ChatTranslationRules;
using Shared::OVError;
namespace OVErrors = Shared::OVErrors;

namespace {

constexpr float kTranslationTime = 15, kHeroesTime = 10; // seconds

// For calls that need what OrvanePost doesn't have: a time limit of their own, and the kind of failure.
Task<HttpReply> Ask(std::string path, JsonValue body, float seconds)
{
    // As this is a coroutine, the exception for a missing domain reaches the caller at its
    // co_await, so both callers await inside their try block.
    std::string domain;
    if (!OrvaneConfig::TryGetDomain(domain))
        throw std::runtime_error("no server");
    // The path is only the last part: "translatechat" is posted to the domain plus
    // "/user/translatechat". OrvanePost below is given "/user/" as part of its path instead.
    return Http::Post(domain + "/user/" + path, CloudManager::DefaultHeaders(), Json::Write(body), seconds);
}

bool IsSuccess(const HttpReply& reply)
{
    return reply.status >= 200 && reply.status < 300;
}

} // namespace

Task<std::pair<std::string, OVError>> OV::TranslateChat(std::string text, std::string targetLanguage,
                                                        std::string sourceLanguage)
{
    using Answer = std::pair<std::string, OVError>;
    // Trimming comes before the check, so a text of mere blanks is judged as an empty one, and the
    // service gets the trimmed text.
    const std::string trimmed(Trim(text));
    const auto target = ChatTranslationRules::TryNormalizeTargetLanguage(targetLanguage);
    if (!ChatTranslationRules::IsValidText(trimmed) || !target)
        co_return Answer("", OVErrors::ChatTranslationInvalid);
    // An unknown target language ends the call above, but an unknown source language is just sent
    // as an empty text.
    const JsonObject body{
        {"text", trimmed},
        {"targetLanguage", *target},
        {"sourceLanguage", ChatTranslationRules::TryNormalizeTargetLanguage(sourceLanguage).value_or("")}};
    try {
        const HttpReply reply = co_await Ask("translatechat", body, kTranslationTime);
        // Runs before the body is read, so the status is handled even when the body is no JSON.
        HandleStatusCode(reply.status);
        Shared::RemoteResponse<std::string> response;
        if (Json::Read(reply.body, response) == JsonRead::Done) {
            // The code in the body goes before the HTTP status: a 500 whose body can be read still
            // gives the caller that body's own code.
            if (response.Code != OVErrors::None)
                co_return Answer("", response.Code);
            // A missing result and one of mere blanks both end up empty here, and so become
            // ChatTranslationUnavailable at the end.
            const std::string translated(Trim(response.Result ? *response.Result : std::string_view()));
            if (IsSuccess(reply) && !translated.empty())
                co_return Answer(translated, OVErrors::None);
        }
    } catch (const HttpFailure&) {
        // Only an HttpFailure counts as a network error; other exceptions fall through to the last
        // line, like an unusable answer.
        co_return Answer("", OVErrors::NetworkError);
    } catch (const std::exception&) { // it took too long, or there is no server
    }
    co_return Answer("", OVErrors::ChatTranslationUnavailable);
}

Task<std::pair<std::optional<std::vector<ChatCandidate_Game>>, OVError>> OV::SearchChatUser_Game(std::string name)
{
    const JsonObject body{{"nickname", name}};
    auto reply = co_await CloudManager::OrvanePost<std::vector<ChatCandidate_Game>>("/user/searchchatuser", body);
    // Whatever the reason for a missing result, the caller sees NetworkError. An empty list is a
    // result, so finding nobody is no error. This must be read before the result is moved out
    // below.
    const OVError error = reply.result ? OVErrors::None : OVErrors::NetworkError;
    co_return std::pair(std::move(reply.result), error);
}

Task<std::optional<std::map<std::string, int>>> OV::GetChatHeroIds_Game(std::vector<std::string> userIds)
{
    // Nothing is asked before the player has an id or when there are no users to look up; the
    // caller gets the same empty answer as after a failure.
    if (UserId().empty() || userIds.empty())
        co_return std::nullopt;
    const JsonObject body{{"userIds", JsonList(userIds.begin(), userIds.end())}};
    try {
        const HttpReply reply = co_await Ask("getchatheroids", body, kHeroesTime);
        Shared::RemoteResponse<std::map<std::string, int>> response;
        if (IsSuccess(reply) && Json::Read(reply.body, response) == JsonRead::Done && response.Code == OVErrors::None)
            co_return response.Result;
    } catch (const std::exception&) { // without an answer no portraits are shown
    }
    co_return std::nullopt;
}
