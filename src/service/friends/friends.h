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

// Has the games of all who see the caller among their friends or requests show how he is now.
void TellOthers(Call& call);

// Counts a gift of this kind for the receiver. False when he has had as many today as a full list of friends would
// give: new accounts cost nothing, and could otherwise give without end.
bool CountGift(const Call& call, const std::string& receiver, const char* kind);

} // namespace Friends
