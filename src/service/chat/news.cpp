/*
 * After the commit, pushes a message with only its channel set, if the player is connected.
 */
#include "service/chat/news.h"

#include "service/hubs/hub.h"

void News::Tell(Call& call, const std::string& userId, const char* channel)
{
    // The id is copied, but of the channel only the pointer is, so its text must outlive the
    // commit.
    call.OnCommit([userId, channel] {
        ChatMessage word;
        word.Channel = channel;
        if (HubPlayer* player = Hubs::Find("IChatHub", userId))
            player->Push("OnMessage", word);
    });
}
