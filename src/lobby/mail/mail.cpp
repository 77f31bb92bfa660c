/*
 * Ties the mailbox to the lobby: registers its types and lets the entry, a new day, news on the
 * chat channel and the lobby's own check of badges switch on the Post badge.
 */
#include "core/badges/ui_ticker.h"
#include "engine/templates/type.h"
#include "lobby/frame/lobby.h"
#include "lobby/mail/popup_post.h"
#include "rules/save/server_data.h"
#include "session/ov/ov.h"

const AtStart mail{[] {
    Types::Add<Popup_Post, UiPostElement>();
    Lobby::AddEntryStep(Lobby::Entry::Mail, []() -> Task<> {
        Popup_Post::CheckTicker(); // nobody waits for it
        // Static, so that entering the lobby again adds no second listener.
        static const Subscription letters = OV::OnChatMessage.Add([](const ChatMessage& word) {
            if (word.Channel == ChatRules::kMailNews)
                UiTicker::SetTicker(TickerType::Post, true);
        });
        co_return;
    });
    Lobby::DayBegan.Add([] { Popup_Post::CheckTicker(); });
    Lobby::CheckTickers.Add([](DateTime) {
        if (!ServerData::Current().PostData.privatePosts.empty())
            UiTicker::SetTicker(TickerType::Post, true);
    });
}};
