// What the chat asks beside its streams.
#include "rules/shared/chat_records.h"
#include "rules/shared/game_language.h"
#include "service/account/accounts.h"
#include "service/saves.h"

#include <set>

using Shared::ChatTranslationRules;

namespace {

struct Name
{
    std::string nickname;
    RECORD(nickname);
};

std::vector<ChatCandidate_Game> SearchUser(Call& call, const Name& body)
{
    const std::optional<std::string> id = Accounts::FindByNickname(call.database, body.nickname);
    if (!id || Accounts::GetNickname(call.database, *id) != body.nickname)
        return {};
    return {{*id, body.nickname}};
}
const Route searchUser{"/user/searchchatuser", &SearchUser};

struct Users
{
    std::vector<std::string> userIds;
    RECORD(userIds);
};

std::map<std::string, int> GetHeroIds(Call& call, const Users& body)
{
    constexpr size_t kMost = 100;
    if (body.userIds.size() > kMost)
        throw Refusal{Shared::OVErrors::InvalidRequest};
    std::map<std::string, int> heroes;
    for (const std::string& id : std::set(body.userIds.begin(), body.userIds.end()))
        if (const int hero = Saves::GetHero(call.database, id))
            heroes[id] = hero;
    return heroes;
}
const Route getHeroIds{"/user/getchatheroids", &GetHeroIds};

struct Translation
{
    std::string text, targetLanguage, sourceLanguage;
    RECORD(text, targetLanguage, sourceLanguage);
};

std::string Translate(Call&, const Translation& body)
{
    if (!ChatTranslationRules::IsValidText(body.text) ||
        !ChatTranslationRules::TryNormalizeTargetLanguage(body.targetLanguage))
        throw Refusal{Shared::OVErrors::ChatTranslationInvalid};
    throw Refusal{Shared::OVErrors::ChatTranslationUnavailable}; // there is no translator on this machine
}
const Route translate{"/user/translatechat", &Translate};

} // namespace
