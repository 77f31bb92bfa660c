// Popups in which a player waits for a partner: in a room whose code he tells somebody, or for anybody else who looks
// for one. Once a partner is there, leaving takes a confirmation. A failure is told once, and closes the popup.
#pragma once

#include "engine/text/label.h"
#include "engine/time/task.h"
#include "engine/widgets/control.h"
#include "lobby/match/match_popup.h"
#include "session/match/fusion_manager.h"
#include "session/match/session_runner.h"

class MatchWaiting : public MatchPopup
{
public:
    static void Describe(TypeBuilder<MatchWaiting>& type);

    void OnShown() override { _failHandled = false; }
    void CloseByBackKey() override { OnClick_Close(); }

    void OnClick_Close();

protected:
    void SessionEnded(ShutdownReason reason) override;
    void PartnerLeft() override;
    void ShowFail(const std::string& message);

    bool _failHandled = false;
};

class Popup_MultiRoom final : public MatchWaiting
{
public:
    static void Describe(TypeBuilder<Popup_MultiRoom>& type);

    void CreateRoom(const std::string& type); // after the popup is shown; FusionManager has the types
    void OnShown() override;
    void ShowExample() override { CreateRoom(FusionManager::kMulti); }

    void OnClick_Copy();
    void OnClick_Invite() { Run(Invite()); }

private:
    Task<> Invite();
    Task<> OpenRoom();
    Task<StartGameResult> StartGame();
    void SendGuildRoomCreatedMessage(const std::string& code) const;

    std::string roomType = FusionManager::kMulti;
    std::string codeBody;
    Ref<Label> tCode;
    Ref<Button> btInvite;
};

class Popup_AutoMatching final : public MatchWaiting
{
public:
    static void Describe(TypeBuilder<Popup_AutoMatching>& type);

    void OnShown() override;

private:
    // Looks for another partner: one who found this session full may wait in a session of his own.
    void PartnerLeft() override;
    Task<> StartMatch();
    Task<> CountDown();

    Ref<Label> tAutoMatchingTimer, tVersion;
};
