// A tab of the choice of modes: fills itself each time it is shown.
#pragma once

#include "engine/objects/object.h"

class ModePanel : public Component
{
public:
    virtual void Show() { object->SetActive(true); }
    void Hide() { object->SetActive(false); }
};
