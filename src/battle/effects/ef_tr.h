// EfTr: marks the objects of a scene below which effects are shown that belong to no fighter.
#pragma once

#include "engine/objects/component.h"

enum class EfTrType : int32_t
{
    UI,
    WorldUI,
    World,
    LobbyUI
};
template <>
inline constexpr auto kEnumNames<EfTrType> = EnumNames<EfTrType>(
    {{"UI", EfTrType::UI}, {"WorldUI", EfTrType::WorldUI}, {"World", EfTrType::World}, {"LobbyUI", EfTrType::LobbyUI}});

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
