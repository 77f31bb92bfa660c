// EfTr: marks the objects of a scene that hold effects which belong to no fighter.
#pragma once

#include "engine/objects/component.h"
#include "engine/templates/named_enum.h"

NAMED_ENUM(EfTrType, UI, WorldUI, World, LobbyUI);

class EfTr final : public Component
{
public:
    static void Describe(TypeBuilder<EfTr>& type) { FIELDS(type, efTrType); }

    static Object* GetTr(EfTrType type) { return anchors[static_cast<int>(type)]; } // none when the scene has none

    void OnCreated() override { anchors[static_cast<int>(efTrType)] = object; }

private:
    static inline std::array<Ref<Object>, 4> anchors;

    EfTrType efTrType{};
};
