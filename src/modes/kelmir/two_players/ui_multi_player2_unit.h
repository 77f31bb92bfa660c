// UiMultiPlayer2Unit: which units the partner of a match has, and what he has gained by sending offers.
#pragma once

#include "core/widgets/ui_parts.h"

enum class RPCType : int32_t;

class UiMultiPlayer2Unit final : public Component
{
public:
    static void Describe(TypeBuilder<UiMultiPlayer2Unit>& type);

    void Show();

    void OnEnabled() override;

private:
    void RPC_Changed(RPCType type);

    std::vector<Ref<UiSimple>> listUnits;
    Ref<Label> tOtherPlayer_AtkUp_BySend, tOtherPlayer_HpUp_BySend;
};
