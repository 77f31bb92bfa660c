// UiSelectionUser: one of the two players while they choose: who he is, and what he has taken so far.
#pragma once

#include "core/widgets/ui_parts.h"
#include "hud/unit_preview.h"
#include "rules/match/match_records.h"

class UiSelectionUser final : public Component
{
public:
    static void Describe(TypeBuilder<UiSelectionUser>& type);

    void SetUi(const FusionPlayerInfo& info);
    void SetUi(const PickInfo& picks, const FusionPlayerInfo& info);

private:
    void Show(const RpcPick& pick, const PickInfo& picks, const FusionPlayerInfo& info);

    Ref<Label> tNick, tAccountLv;
    Ref<UnitPreview> heroPreview;
    Ref<Image> flag;
    std::vector<Ref<UiSimple>> l_towerIcons; // by phase
    size_t shown = 0;                        // picks
};
