// Mail, of which there is none yet.
#include "service/account/accounts.h"

namespace {

Shared::AccountReply Posts(Call&, const JsonValue&)
{
    return {.json = JsonObject{{"postList", JsonList()}}};
}
const AccountCall posts{"posts", &Posts};

std::vector<Shared::Mail> GetMails(Call&, const NoBody&)
{
    return {};
}
const Route getMails{"/user/getmails", &GetMails};

} // namespace
