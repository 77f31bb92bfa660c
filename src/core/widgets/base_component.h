// What popups, rows and cells share: short ways to their own object.
#pragma once

#include "engine/objects/component.h"

class BaseComponent : public Component
{
public:
    virtual void SetActivate(bool active) { object->SetActive(active); }
    virtual bool IsActive() const { return object->ActiveSelf(); }
    virtual void SetPos(Vec2 position) { object->SetPosition(position); }
    virtual Vec2 GetPos() const { return object->Position(); }
};
