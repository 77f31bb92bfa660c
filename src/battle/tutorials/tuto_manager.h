// TutoManager: guides through the three tutorial maps. Every battle scene has one, since much of a battle asks which
// tutorial it is.
#pragma once

#include "engine/objects/component.h"

enum class TutoType : int32_t
{
    None,
    Tuto_1,
    Tuto_2,
    Tuto_3
};

class TutoManager final : public Component
{
public:
    static inline TutoType tutoType{}; // of the running battle, or of the last one

    void OnCreated() override;
};
