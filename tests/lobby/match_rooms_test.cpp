// The ways in which two players find each other. The partner only says what his game would say; the service is the real
// one.
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/platform/server_clock.h"
#include "core/readable.h"
#include "core/sdk/identity_sdk.h"
#include "engine/storage/preferences.h"
#include "engine/widgets/text_input.h"
#include "field/records/unsent_results.h"
#include "frames.h"
#include "lobby/lobby_player.h"
#include "rules/charts/chart_manager.h"
#include "rules/save/server_data.h"
#include "session/api/guilds.h"
#include "session/backend/backend.h"
#include "session/chat/chat_manager.h"
#include "session/chat/game_chat_session.h"
#include "session/guild/guild_cache.h"
#include "session/match/fusion_network.h"
#include "session/match/match_client.h"
#include "session/match/match_making.h"
#include "session/match/match_making_helper.h"
#include "session/ov/ov.h"

namespace {

using enum PopUpState;

// Lets two players meet in a session of the real service: the game, used through its popups, and a
// partner who is a bare MatchClient and says only what a test makes him say. Enter comes first, as
// it creates both accounts and connects the partner. PartnerStarts then brings him into a session,
// and PartnerIntroducesHimself sends what the game waits for before a battle. The outcome is
// either ExpectMatch, with the loading scene reached, or ExpectTold, with a message shown and the
// session ended.
class MatchRooms : public LobbyPlayer
{
protected:
    // Runs before the destructor of LobbyPlayer, which stops the service, so the partner goes
    // while there is still someone to take leave of. He is null if Enter didn't get as far as
    // making him.
    ~MatchRooms() override
    {
        if (partner)
            partner->Dispose();
    }

    // Makes two accounts on one device. The first guest becomes the partner: his user id and chat
    // request are kept, then everything stored is wiped, so that EnterLobby signs in a new guest.
    // The request must be built before ClearSession, while the first guest is still signed in.
    void Enter()
    {
        SignIn();
        ASSERT_TRUE(Frames::Wait(CloudManager::EnsureChatIdentity_Game()));
        partnerId = Orvane::UserId();
        const ChatAuthRequest request{"", Frames::Wait(Sdk::identity->Token(false)), OV::UserId(), "Korean"};
        CloudManager::ClearSession();
        Preferences::DeleteAll();
        LocalSaving::SetNull();
        EnterLobby([](ServerData&) {});

        const std::string relay = OV::ChatEndpoint;
        // Both functions hold copies, since the client may call them long after Enter has
        // returned.
        partner = MatchClient::Begin(
            {.address = [relay] { return relay; }, .request = [request] { return Identify(request); }});
        partner->OnMessage = [](const MatchMessage&) {};
        ASSERT_TRUE(Frames::Wait(partner->ConnectAsync()).Ok);
    }
    static Task<ChatAuthRequest> Identify(ChatAuthRequest request) { co_return request; }

    // Returns the number that the partner has in the session. With create he opens one if true and
    // enters an existing one if false; if empty, that is left open, as for a random match. Code
    // "1234" and type "multi" make the session qm_multi_1234, while an empty code gives no name.
    // For type "guild" he is first made master of a guild of his own.
    int PartnerStarts(const std::string& code, std::optional<bool> create, int places = 2,
                      const std::string& type = "multi")
    {
        std::map<std::string, std::string> properties{{"roomType", type}};
        if (!code.empty())
            properties["code"] = code;
        if (type == "guild") {
            Database file(folder / "service.db");
            file.Do("INSERT INTO guild (id, name, master, country, places) VALUES ('Elms', 'Elms', ?, 1, 10)",
                    partnerId);
            file.Do("INSERT INTO guild_member (user, guild, joined) VALUES (?, 'Elms', '')", partnerId);
            properties["guildId"] = "Elms";
        }
        const MatchStart start{{code.empty() ? "" : "qm_" + type + "_" + code, "", properties, places},
                               create,
                               SessionRunner::AppVersion(),
                               ChartManager::Fingerprint()};
        const MatchEntry entry = Frames::Wait(partner->Start(start));
        EXPECT_EQ(entry.reason, ShutdownReason::Ok);
        return entry.player;
    }
    // Until this is said the game counts as matching but stays where it is, which lets tests have
    // the partner leave in between.
    void PartnerIntroducesHimself(int player)
    {
        FusionPlayerInfo info = FusionNetwork::GetMyInfo(); // any player's data will do
        info.id = player;
        partner->Say({MatchMessage::Kind::Value, 0, "seed", 7});
        partner->Say({MatchMessage::Kind::Value, 0, "Info", SimpleJson::Write(info)});
    }
    static void Join(const std::string& code, PopUpState entry = Popup_DungeonMulti)
    {
        In(entry, "input").Get<TextInput>()->Set(code);
        Tap(entry, "btJoin");
    }
    static void ExpectTold(const char* key)
    {
        Frames::WaitUntil([] { return IsOpen(Popup_Common); });
        EXPECT_EQ(In(Popup_Common, "text").Get<Label>()->text, Lan::Get(key));
        // The session must have ended before the message is answered, so that the next attempt of
        // the same test starts from nothing.
        Frames::WaitUntil([] { return !MatchMaking::GetRunner()->IsRunning(); });
        for (int i = 0; i < 20; ++i) // until it stands still
            Loop::Step();
        Agree();
        EXPECT_FALSE(IsOpen(Popup_Common) || IsOpen(Popup_Network));
    }
    static void ExpectMatch()
    {
        Frames::WaitUntil([] { return SceneManager::Current() == eSceneType::Loading_PvP; });
        EXPECT_FALSE(PopUpManager::IsAnyPopupShowing());
        EXPECT_TRUE(MatchMaking::IsMatching());
    }

    std::shared_ptr<MatchClient> partner;
    std::string partnerId;
};

TEST_F(MatchRooms, WhoHearsTheCodeComesIn)
{
    Enter();
    Open(Popup_DungeonMulti);
    Tap(Popup_DungeonMulti, "btCreate");
    // A reference, not a copy: the label is still empty when the room opens and is filled in once
    // the session has its code.
    const std::string& code = In(Popup_MultiRoom, "tCode").Get<Label>()->text;
    Frames::WaitUntil([&] { return !code.empty(); });
    ASSERT_EQ(MatchMakingHelper::ParseRoomCode(code).region, "kr");
    Frames::WaitUntil([] { return In(Popup_MultiRoom, "btInvite").ActiveSelf(); });
    ExpectReadable("Popup_MultiRoom", SystemLanguage::English);
    Tap(Popup_MultiRoom, "btInvite");
    Frames::WaitUntil([&] {
        const std::vector<ChatMessage> lines = GameChatSession::GetCoopMessages_Game();
        return !lines.empty() && lines.back().Text.ends_with(code);
    });

    // The shown code begins with two characters for the region, which the name of the session
    // leaves out: "131234" would give "1234".
    PartnerStarts(code.substr(2), false); // a partner comes, and leaves again
    Frames::WaitUntil(MatchMaking::IsMatching);
    Tap(Popup_MultiRoom, "btClose");
    EXPECT_EQ(In(Popup_Common, "text").Get<Label>()->text, Lan::Get("Str_MatchWarning"));
    Tap(Popup_Common, "btNo");
    Frames::Wait(partner->Leave());
    Frames::WaitUntil([] { return !MatchMaking::IsMatching(); });
    // The room is the game's own and outlives its guest, so the next partner can come in with the
    // same code.
    EXPECT_TRUE(IsOpen(Popup_MultiRoom));
    EXPECT_EQ(Toast(), Lan::Get("Str_OtherPlayerLeft"));

    PartnerIntroducesHimself(PartnerStarts(code.substr(2), false));
    ExpectMatch();
}

TEST_F(MatchRooms, NobodyMeetsWhoWasSignedOutByAnotherDevice)
{
    Enter();
    Open(Popup_DungeonMulti);
    Tap(Popup_DungeonMulti, "btCreate");
    Frames::WaitUntil([] { return MatchMaking::GetLocalPlayer().PlayerId == 1; });
    // The same guest signs in once more, past the game's own sign-in, as another device would.
    // From then on the game's session is no longer accepted.
    const JsonObject guest{{"guest", Preferences::GetText("BackendGuest")}};
    ASSERT_TRUE(Frames::Wait(Backend::Ask("guest", guest)).IsSuccess());
    // The leading colons are needed, as within the fixture SignIn means its own method.
    EXPECT_FALSE(Frames::Wait(::SignIn::GetUserInfo()));
    Frames::WaitUntil([] { return !MatchMaking::GetRunner()->IsRunning(); });
    EXPECT_EQ(In(Popup_Common, "text").Get<Label>()->text, Lan::Get("Str_OtherDeviceLogin"));
}

TEST_F(MatchRooms, ATypedCodeLeadsToItsRoomOnly)
{
    Enter();
    Open(Popup_DungeonMulti);
    Join(" ");
    EXPECT_EQ(Toast(), Lan::Get("Warning_EnterCode"));
    // Same code but another type: the partner waits in qm_guild_1234, which a search for
    // qm_multi_1234 doesn't find.
    PartnerStarts("1234", true, 2, "guild");
    Join("1234");
    ExpectTold("Str_NoRoom_Detail");
    // With a single place the partner himself fills the room. The code typed next has the region
    // in front and leads to the same session as "1234".
    PartnerStarts("1234", true, 1);
    Join("131234");
    ExpectTold("Str_MatchFail_RoomFull");

    PartnerStarts("1234", true);
    Join("1234");
    Frames::WaitUntil(MatchMaking::IsMatching);
    EXPECT_TRUE(IsOpen(Popup_Network));
    // This room is the partner's, so it closes when he leaves, unlike the game's own room in the
    // first test.
    Frames::Wait(partner->Leave());
    ExpectTold("Str_MatchFail_RoomClosed");

    const int player = PartnerStarts("1234", true);
    Join("1234 ");
    PartnerIntroducesHimself(player);
    Frames::WaitUntil(MatchMaking::IsMatching);
    // Whoever opened the session calls for the loading scene. Here that is the partner; where the
    // game is player 1, the tests leave it to the game.
    partner->Say({MatchMessage::Kind::Load, 0, "05.Loading_PvP", {}});
    ExpectMatch();
}

TEST_F(MatchRooms, WhoeverWaitsIsMatched)
{
    Enter();
    Open(Popup_DungeonMulti);
    Tap(Popup_DungeonMulti, "btRandom");
    WaitForAnswer();
    ExpectReadable("Popup_AutoMatching", SystemLanguage::English);
    Frames::length = 0.01f; // the service still has time to answer
    Frames::WaitUntil([] { return IsOpen(Popup_Common); });
    // Set back at once, as it is shared and would also change the frames of the waits that follow.
    Frames::length = 0;
    ExpectTold("Str_MatchFail_NoOpponent");
    EXPECT_FALSE(IsOpen(Popup_AutoMatching));

    Tap(Popup_DungeonMulti, "btRandom");
    Frames::WaitUntil([] { return MatchMaking::GetLocalPlayer().PlayerId == 1; });
    PartnerIntroducesHimself(PartnerStarts("", {}));
    ExpectMatch();
}

TEST_F(MatchRooms, WhoIsLeftBeforeTheMatchMeetsTheNextOneWhoWaits)
{
    Enter();
    Open(Popup_DungeonMulti);
    Tap(Popup_DungeonMulti, "btRandom");
    Frames::WaitUntil([] { return MatchMaking::GetLocalPlayer().PlayerId == 1; });
    PartnerStarts("", {});
    Frames::WaitUntil(MatchMaking::IsMatching);
    // The one client plays both strangers: by starting a new session he leaves the first, where
    // the game now waits alone. The game has to give up its own session and enter his, which shows
    // in its number changing from 1 to 2.
    PartnerIntroducesHimself(PartnerStarts("", true)); // another player, who found that session full
    Frames::WaitUntil([] { return MatchMaking::GetLocalPlayer().PlayerId == 2 && MatchMaking::IsMatching(); });
    partner->Say({MatchMessage::Kind::Load, 0, "05.Loading_PvP", {}});
    ExpectMatch();
}

TEST_F(MatchRooms, NobodyEntersWithoutTheTickets)
{
    Enter();
    Change([](ServerData& save) {
        save.CostData.SetReward({.t = RewardType::Ticket, .c = 0});
        save.CostData.DoTimer(TimerType::Ticket, ServerClock::Now(), 0);
    });
    Open(Popup_DungeonMulti);
    // Each way has to refuse before its popup opens, so nobody is kept waiting for a player who
    // can't pay.
    for (const char* way : {"btRandom", "btCreate"}) {
        Tap(Popup_DungeonMulti, way);
        EXPECT_TRUE(IsMissing({.t = RewardType::Ticket}));
        EXPECT_FALSE(IsOpen(Popup_AutoMatching) || IsOpen(Popup_MultiRoom));
    }
}

TEST_F(MatchRooms, AnUnsentResultGoesFirst)
{
    Enter();
    GameResult result;
    // No battle of this name was ever begun with the service, so it can't be counted. The result
    // must leave the store all the same, or it would stand before every match.
    result.battleId = "old";
    UnsentResults::Store(result);
    Open(Popup_DungeonMulti);
    Tap(Popup_DungeonMulti, "btRandom");
    EXPECT_FALSE(IsOpen(Popup_AutoMatching));
    Frames::WaitUntil([] { return !UnsentResults::Oldest(); });
    EXPECT_EQ(ToastManager::instance().object->GetBelow<Label>()->text, Lan::Get("Str_BattleNotCounted"));
}

TEST_F(MatchRooms, AGuildHasRoomsOfItsOwn)
{
    Enter();
    Frames::WaitUntil(&GuildCache::IsOutside); // the popup closes when it hears so
    Open(Popup_GuildDungeon);
    Tap(Popup_GuildDungeon, "btCreate");
    EXPECT_EQ(Toast(), Lan::Get("Str_GuildNeeded"));
    Database file(folder / "service.db");
    const std::string& me = Orvane::Account->UserId;
    file.Do("INSERT INTO guild (id, name, master, country, places) VALUES ('Oaks', 'Oaks', ?, 1, 10)", me);
    file.Do("INSERT INTO guild_member (user, guild, joined) VALUES (?, 'Oaks', '')", me);
    // The guild was written straight into the service's file, so the game knows nothing of it
    // until it asks again.
    ASSERT_TRUE(Frames::Wait(API::RefreshGuildCache()));
    ChatManager& chat = ChatManager::instance();
    chat.JoinGuildChannel();
    Frames::WaitUntil([&chat] { return chat.isConnected(); });

    // Code and type are the same as the game would use, but the partner belongs to Elms and the
    // player to Oaks.
    PartnerStarts("1234", true, 2, "guild"); // a room of another guild
    Join("1234", Popup_GuildDungeon);
    ExpectTold("Str_NoRoom_Guild");

    Frames::WaitUntil([&chat] { return chat.isConnected(); }); // still: only then the guild is told
    Tap(Popup_GuildDungeon, "btCreate");
    const std::string& code = In(Popup_MultiRoom, "tCode").Get<Label>()->text;
    Frames::WaitUntil([&] {
        return !code.empty() && !chat.messageHistory().empty() &&
               chat.messageHistory().back().message.find(code) != std::string::npos;
    });
    // Nobody has come in yet, so the room closes without the question that the first test meets.
    Tap(Popup_MultiRoom, "btClose");
    EXPECT_FALSE(IsOpen(Popup_MultiRoom));
    Frames::WaitUntil([] { return !MatchMaking::GetRunner()->IsRunning(); });

    // All three battles of the day are used up, hence the 0/3 below. The text is renewed by the
    // event, as Change alone doesn't raise it.
    Change([](ServerData& save) { save.CostData.DoTimer(TimerType::GuildDungeon, ServerClock::Now(), 3); });
    Tap(Popup_GuildDungeon, "btCreate");
    EXPECT_EQ(Toast(), Lan::Get("Str_GuildDungeonLimit"));
    EventManager::Invoke_Event(UEventType::ServerDataChanged);
    EXPECT_EQ(In(Popup_GuildDungeon, "tPlayCount").Get<Label>()->text, "0/3");

    // An entry already paid for is let through although the limit is reached, so the session
    // starts this time.
    LocalSaving::GetEtc().KeepEntry(MapHelper::GetMapID(MapType::GuildDungeon)); // a battle paid for
    Tap(Popup_GuildDungeon, "btCreate");
    Frames::WaitUntil([] { return MatchMaking::GetRunner()->IsRunning(); });
    file.Do("DELETE FROM guild_member");
    Frames::Wait(API::RefreshGuildCache());
    EXPECT_FALSE(IsOpen(Popup_MultiRoom) || IsOpen(Popup_GuildDungeon)) << "who was sent away waits for nobody";
    Frames::WaitUntil([] { return !MatchMaking::GetRunner()->IsRunning(); });
}

} // namespace
