// Friends: who they are, and what passed between them, as one of the two sees it.
#pragma once

#include "rules/shared/friends.h"
#include "service/service.h"

namespace Friends {

// The caller's friends, those seen last first; with an id only that one, if he is a friend.
std::vector<Shared::FriendInfo> Of(const Call& call, const std::string& only = {});

// Puts in the gifts between the caller and this friend.
void ReadGifts(const Call& call, Shared::FriendInfo& info);
int CountGiftsSentToday(const Call& call);

// Whoever has the caller on a list, also of requests, sees what has become of him.
void TellOthers(Call& call);

// Accounts cost nothing, and some are deleted as soon as they have given. So nobody gets more of a kind in a day than
// as many friends as he can have would give him. False when he has got that.
bool CountGift(const Call& call, const std::string& receiver, const char* kind);

} // namespace Friends
