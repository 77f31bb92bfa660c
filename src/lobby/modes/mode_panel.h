// A tab of the choice of modes: fills itself each time it is shown.
#pragma once

#include "engine/objects/object.h"

class ModePanel : public Component
{
public:
    virtual bool IsOffered() const { return true; } // newer tables may have withdrawn its mode
    virtual void Show() { object->SetActive(true); }
    void Hide() { object->SetActive(false); }
};
