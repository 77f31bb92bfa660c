// TrTuto: marks a thing on the screen that tutorials point at: <TrTuto tutoType="Lobby_Unit"/>.
#pragma once

#include "core/tutorials/tuto_type.h"
#include "engine/templates/type.h"

class TrTuto : public Component
{
public:
    static void Describe(TypeBuilder<TrTuto>& type);

    static Object* TryGetTr(TutoType t); // none when there is no such thing now

    void OnCreated() override;

private:
    TutoType tutoType{};
};
