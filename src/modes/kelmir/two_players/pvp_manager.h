// PvPManager: ties the battles of a match together. When one ends, in any way, the other ends too, and so it does when
// the partner leaves or the session is lost. While this player's window is minimised his battle stands still, and only
// his.
#pragma once

#include "engine/time/time.h"

enum class EndResult : int32_t;
enum class RPCType : int32_t;

class PvPManager final : public Component
{
public:
    static void Describe(TypeBuilder<PvPManager>&) {}

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnPaused(bool paused) override;

private:
    void GameStateChanged(EndResult result);
    void RPC(RPCType type, const std::string&, int sender);
    void OnPlayerLeft();
    void OnMatchShutdown();

    Time::Request hold;
};
