// MatchPopup: the base of the popups in which two players find each other. The session takes both to the choice of
// heroes by itself; whichever other way the popup is closed, the session ends with it.
#pragma once

#include "core/popups/ui_popup.h"
#include "rules/match/match_records.h"

class MatchPopup : public UIPopUp
{
public:
    void OnEnabled() override;
    void OnHidden() override;

protected:
    virtual void SessionEnded(ShutdownReason reason) = 0; // by a fault or the partner, not by this player
    virtual void PartnerLeft() {}

private:
    void OnMatchShutdown(ShutdownReason reason);
};
