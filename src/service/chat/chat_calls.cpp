// The chat's calls over HTTP, beside its streams.
#include "rules/shared/chat_records.h"
#include "rules/shared/game_language.h"
#include "service/account/accounts.h"
#include "service/saves.h"

#include <set>

using Shared::ChatTranslationRules;

namespace {

std::vector<ChatCandidate_Game> SearchUser(Call& call, const std::string& nickname)
{
    const std::optional<std::string> id = Accounts::FindByNickname(call.database, nickname);
    // The stored nickname has to equal the one searched for exactly; a match that differs, say, in
    // case gives the same empty list as no match.
    if (!id || Accounts::GetNickname(call.database, *id) != nickname)
        return {};
    return {{*id, nickname}};
}
const Route searchUser{"/user/searchchatuser", &SearchUser, "nickname"};

std::map<std::string, int> GetHeroIds(Call& call, const std::vector<std::string>& userIds)
{
    constexpr size_t kMost = 100;
    // Ids are counted as sent, before duplicates are dropped: 101 copies of one id are refused.
    if (userIds.size() > kMost)
        throw Refusal{Shared::OVErrors::InvalidRequest};
    std::map<std::string, int> heroes;
    // The set makes each id cost one lookup. A player whose hero is 0 is left out of the answer,
    // so a missing id means that none is known.
    for (const std::string& id : std::set(userIds.begin(), userIds.end()))
        if (const int hero = Saves::GetHero(call.database, id))
            heroes[id] = hero;
    return heroes;
}
const Route getHeroIds{"/user/getchatheroids", &GetHeroIds, "userIds"};

std::string Translate(Call&, const std::string& text, const std::string& targetLanguage)
{
    // Malformed requests are told apart first, so that only a valid one hears that translation is
    // unavailable. No path returns a text.
    if (!ChatTranslationRules::IsValidText(text) || !ChatTranslationRules::TryNormalizeTargetLanguage(targetLanguage))
        throw Refusal{Shared::OVErrors::ChatTranslationInvalid};
    throw Refusal{Shared::OVErrors::ChatTranslationUnavailable}; // there is no translator on this machine
}
const Route translate{"/user/translatechat", &Translate, "text", "targetLanguage"};

} // namespace
