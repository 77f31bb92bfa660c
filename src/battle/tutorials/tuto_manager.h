// TutoManager: guides through the three tutorial maps. Every battle scene has one, since much of a battle asks which
// tutorial it is.
#pragma once

#include "core/tutorials/tuto_type.h"
#include "engine/objects/component.h"

class TutoManager final : public Component
{
public:
    static inline TutoType tutoType{}; // of the running battle, or of the last one

    void OnCreated() override;
};
