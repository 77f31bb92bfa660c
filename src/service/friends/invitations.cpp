// A player who came by somebody's invitation enters that player's name. Both get something at once: he a gift, the
// other a letter with a stamp, for which gifts wait (`getinvitereward`).
#include "engine/text/strings.h"
#include "rules/save/server_data.h"
#include "rules/shop/shop_rules.h"
#include "service/account/accounts.h"
#include "service/actions/action.h"
#include "service/friends/friends.h"
#include "service/mail/posts.h"
#include "service/saves.h"

namespace {

const Schema schema{"invitations", R"(
    CREATE TABLE IF NOT EXISTS invitation (
        guest TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        host TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        PRIMARY KEY (guest, host)
    ) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS invitation_host ON invitation (host);)"};

constexpr int kBattles = 6;                            // with so many the lobby opens invitations
constexpr int kGuestReward = 3010, kHostReward = 3011; // rows of the contents rewards

void EnterCode(Player& player, const std::string& nickname) // the host's
{
    const std::string& guest = player.call.userId;
    Database& database = player.call.database;
    const std::optional<std::string> host = Accounts::FindByNickname(database, Trim(nickname));
    if (!host)
        throw Refusal{Shared::OVErrors::FriendUserNotFound};
    const std::string& hostId = *host;
    if (hostId == guest)
        throw Refusal{Shared::OVErrors::FriendSelf};
    player.Require(player.save.QuestData.p >= kBattles);
    for (const std::string& one : {guest, hostId})
        if (!Saves::HasWonStage(database, one))
            throw Refusal{Shared::OVErrors::StageNeeded};
    if (player.save.CostData.GetTimerCount(TimerType::InviteFriend, player.now) > 0)
        throw Refusal{Shared::OVErrors::FriendInvitedThisWeek};
    if (database.Has("SELECT 1 FROM invitation WHERE (guest = ?1 AND host = ?2) OR (guest = ?2 AND host = ?1)", guest,
                     hostId)) // or two players would go on inviting each other
        throw Refusal{Shared::OVErrors::FriendInvitedBefore};
    if (!Friends::CountGift(player.call, hostId, "invitation"))
        throw Refusal{Shared::OVErrors::FriendGiftDailyLimit};
    player.UseTimer(TimerType::InviteFriend);
    database.Do("INSERT INTO invitation (guest, host) VALUES (?, ?)", guest, hostId);
    Posts::SendLetter(player.call, hostId, Accounts::GetNickname(database, guest), "Str_InviteFriendReward",
                      kHostReward);
    player.Grant(ShopRules::GetContentsReward(kGuestReward));
}
const Action enterCode{"invitecode", &EnterCode, "nickname"};

} // namespace
