/*
 * Shows which units the partner has and what he has gained by sending offers. Show reads it all
 * anew from FusionManager::GetInData and keeps no copy, so it can be called at any time. While the
 * panel is enabled, a UnitChanged message draws it again.
 */
#include "modes/kelmir/two_players/ui_multi_player2_unit.h"

#include "core/assets/atlas_loader.h"
#include "core/events/event_manager.h"
#include "core/widgets/show_rows.h"
#include "rules/text/format.h"
#include "rules/units/unit_helper.h"
#include "session/match/fusion_manager.h"

const AtStart uiMultiPlayer2Unit{[] { Types::Add<UiMultiPlayer2Unit>(); }};

void UiMultiPlayer2Unit::Describe(TypeBuilder<UiMultiPlayer2Unit>& type)
{
    FIELDS(type, listUnits, tOtherPlayer_AtkUp_BySend, tOtherPlayer_HpUp_BySend);
}

void UiMultiPlayer2Unit::OnEnabled()
{
    EventManager::Listen(UEventType::RPC_Changed, this, &UiMultiPlayer2Unit::RPC_Changed);
}

void UiMultiPlayer2Unit::RPC_Changed(RPCType type)
{
    // Other messages don't redraw the panel, so new percentages appear with the next Show.
    if (type == RPCType::UnitChanged)
        Show();
}

void UiMultiPlayer2Unit::Show()
{
    const FusionInData& partner = FusionManager::GetInData();
    // There is one cell for each entry, which stands for a type and its count, not for a single
    // card.
    ShowRows(listUnits, partner.otherPlayerUnits, [](UiSimple& cell, const RpcUnitChanged::Unit& unit) {
        cell.SetSprite(AtlasLoader::GetSprite(UnitHelper::GetIcon(unit.t)));
        cell.SetText(std::to_string(unit.c));
    });
    tOtherPlayer_AtkUp_BySend->text = Format("{0}%", partner.otherPlayer_AtkUp_BySend);
    tOtherPlayer_HpUp_BySend->text = Format("{0}%", partner.otherPlayer_HpUp_BySend);
}
