// Error codes of the game service. Only the name travels; no name means None, which is success.
#pragma once

#include "engine/json/record.h"

#include <functional>
#include <optional>
#include <string>

namespace Shared {

// An error is known by its name alone. Success has two forms, no name at all and the name "None",
// and the comparisons and the hash treat them as one.
struct OVError
{
    std::optional<std::string> Name;
    RECORD_ANY_CASE(Name);

    OVError() = default;
    explicit OVError(std::string name) : Name(std::move(name)) {}

    // Both comparisons and the hash go through this text, so a change here changes what counts as
    // equal.
    std::string ToString() const { return Name.value_or("None"); }
    bool operator==(const OVError& other) const { return ToString() == other.ToString(); }
    // Compares with a plain name without making an OVError, which the explicit constructor would
    // not do unasked.
    bool operator==(std::string_view name) const { return ToString() == name; }
};

// clang-format off
#define OV_ERRORS(X)                                                                                                   \
    X(None) X(Unknown) X(ServerMaintenance) X(TableNotReady) X(VersionMismatch) X(UpdateCountMismatch) X(SignInFail)   \
    X(Banned) X(LeaderboardBan) X(DuplicatedLogin) X(FirebaseError) X(MailNotFound) X(MailAlreadyRead) X(MailExpired)  \
    X(LeaderboardNotFound) X(LinkFail) X(LinkCredentialAlreadyInUse) X(LinkAlreadyLinked) X(GuildNotFound)             \
    X(NotGuildMember) X(GuildAlreadyJoined) X(GuildRequestAlreadyExists) X(GuildRequestNotFound) X(GuildFull)          \
    X(GuildMasterCannotLeave) X(NotGuildMaster) X(NotEnoughItem) X(NicknameDuplicate) X(GuildNameDuplicate)            \
    X(NetworkError) X(UserDeleted) X(UserNotExist) X(ChatTranslationInvalid) X(ChatTranslationRateLimited)             \
    X(ChatTranslationUnavailable) X(InvalidUserData) X(UserDataTooLarge) X(InvalidRequest) X(NotEnoughCost)            \
    X(FriendUserNotFound) X(FriendSelf) X(FriendAlreadyExists) X(FriendNotFound) X(FriendRequestAlreadyExists)         \
    X(FriendRequestNotFound) X(FriendListFull) X(FriendTargetListFull) X(FriendRequestsFull)                           \
    X(FriendRequestsDisabled) X(FriendGiftAlreadySent) X(FriendGiftDailyLimit) X(FriendNoPendingGift)                  \
    X(FriendGiftExpired) X(WeaponAwakeningStale) X(WeaponAwakeningInvalidMaterial) X(WeaponAwakeningUnavailable)       \
    X(ChartsChanged) X(DailyShopDayOver) X(FriendBalanceFull) X(FriendInvitedBefore) X(FriendInvitedThisWeek)          \
    X(GuildForbidden) X(GuildShopDayOver) X(ProofAlreadyUsed) X(InvalidProof)                                          \
    X(InvalidUser) X(ProofExpired) X(StageNeeded) X(UnknownAction)
// clang-format on

namespace OVErrors {

// The name becomes both the constant and its text: NotEnoughItem yields a constant NotEnoughItem
// whose Name is "NotEnoughItem". Being inline, each is one object for the whole program.
#define OV_ERROR(name) inline const OVError name{#name};
// A new error needs only its entry in the list. Renaming one also changes the text that travels.
OV_ERRORS(OV_ERROR)
#undef OV_ERROR

} // namespace OVErrors

} // namespace Shared

// Lets an OVError be the key of unordered containers. It must stand before the first use of such a
// container.
template <>
struct std::hash<Shared::OVError>
{
    // Equal errors must have equal hashes. Hashing Name itself would part an error without a name
    // from OVErrors::None, though they compare equal.
    size_t operator()(const Shared::OVError& error) const { return std::hash<std::string>()(error.ToString()); }
};
