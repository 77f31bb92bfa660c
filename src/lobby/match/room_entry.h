// Popups that lead into the modes for two players: the player opens a room and tells somebody its code, or types the
// code that he was told. Whoever joins a room only waits behind an overlay, since its owner is there already.
#pragma once

#include "engine/time/async.h"
#include "engine/widgets/text_input.h"
#include "lobby/match/match_popup.h"
#include "rules/maps/map_types.h"
#include "session/match/fusion_manager.h"
#include "session/match/match_making_helper.h"
#include "session/match/session_runner.h"

class RoomEntry : public MatchPopup
{
public:
    static void Describe(TypeBuilder<RoomEntry>& type);

    void OnCreated() override;
    void OnShown() override;
    void OnEnabled() override;

    void OnClick_CreateRoom();
    void OnClick_Join();
    virtual void OnClick_Info() = 0;

protected:
    virtual const std::string& RoomType() const = 0;
    virtual MapType Mode() const = 0;
    virtual bool CheckCost() const;                       // whether the player may begin now; tells him why not
    virtual bool IsOpenTo(const SessionInfo& room) const; // whether this popup may lead into the room
    virtual void ShowNoRoom() const { MatchMakingHelper::ShowNoRoomPopup(); }

    void SessionEnded(ShutdownReason reason) override { ended.Complete(reason); }
    void PartnerLeft() override { ended.Complete(ShutdownReason::GameClosed); }

private:
    Task<> JoinRobby(MatchMakingHelper::RoomCode code);
    Task<ShutdownReason> Meet(MatchMakingHelper::RoomCode code);
    void OnSessionListUpdated(const std::vector<SessionInfo>& open);

    Completion<std::vector<SessionInfo>> listed;
    Completion<ShutdownReason> ended;
    Ref<TextInput> _inputField;
};

class Popup_DungeonMulti final : public RoomEntry
{
public:
    static void Describe(TypeBuilder<Popup_DungeonMulti>& type);

    void OnClick_RandomMatching();
    void OnClick_Info() override;

private:
    const std::string& RoomType() const override { return FusionManager::kMulti; }
    MapType Mode() const override { return MapType::Multi; }
};

// For members of one guild, a few times a day.
class Popup_GuildDungeon final : public RoomEntry
{
public:
    static void Describe(TypeBuilder<Popup_GuildDungeon>& type);

    void OnShown() override;
    void OnEnabled() override;
    void OnClick_Info() override;

private:
    void OnGuildChanged();
    void ShowPlaysLeft(); // today

    const std::string& RoomType() const override { return FusionManager::kGuild; }
    MapType Mode() const override { return MapType::GuildDungeon; }
    bool CheckCost() const override;
    bool IsOpenTo(const SessionInfo& room) const override;
    void ShowNoRoom() const override { MatchMakingHelper::ShowNoRoomPopup_Guild(); }

    Ref<Label> tPlayCount, tLock;
    Ref<Object> oLock; // over both ways into a room
};
