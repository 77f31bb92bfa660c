// FriendHome: the player's friends, requests and gifts, as this device last heard of them, and the one way to change
// them. The friend popup and the badges show what stands here. It is loaded anew after each change, so that nothing has
// to guess what a change has brought.
#pragma once

#include "core/popups/popup_manager.h"
#include "engine/time/event.h"
#include "session/friends/friend_calls.h"

class FriendHome
{
public:
    static const Shared::FriendHomeResult* Get(); // none until the signed-in player's was loaded
    static inline Event<> Changed;                // also by a load that failed

    static Task<> Load(); // an older answer never replaces a newer one

    // Waits for the service's answer, tells the player of a refusal, and loads the list anew. None after a refusal.
    //
    //     const auto sent = co_await FriendHome::Mutate(API::SendFriendGift(id));
    template <class T>
    static Task<std::optional<T>> Mutate(Task<FriendReply<T>> request)
    {
        const NetworkWait wait;
        FriendReply<T> reply = co_await request;
        if (!reply.result)
            TellError(reply.error);
        co_await Load();
        if (reply.error == Shared::OVErrors::NetworkError)
            AskForLost();
        co_return std::move(reply.result);
    }

    static const Shared::FriendInfo* FindFriend(std::string_view userId);
    static Shared::FriendRelation RelationTo(std::string_view userId);
    static std::vector<const Shared::FriendInfo*> Pending(); // whose gifts can be claimed
    static bool CanSendGift(const Shared::FriendInfo& to);   // today

    static void TellError(const Shared::OVError& error, const char* otherwise = "Str_Friend_ActionFailed");

private:
    static void SyncNotificationTicker();
    static Task<> AskForLost(); // after a broken connection: shows a gift that was claimed all the same
};
