// Popup_RankProfile: a player on a leaderboard, with the Kelmir houses he fought with. His chat can be muted here.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_parts.h"
#include "rules/shared/rank_data.h"

class Popup_RankProfile final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_RankProfile>& type);

    void SetUi(const RankData& data);
    void OnClick_Nick(); // copies it
    void OnClick_ChatOnOff();
    void ShowExample() override;

private:
    std::string MuteKey() const { return "ban_" + nick; }
    void ShowHouses(const std::vector<KelmirType>& parts);

    Ref<Label> tNickName, tScore;
    Ref<Image> flag, hero;
    std::vector<Ref<UiSimple>> l_kelmir; // houses, each with its creatures in front
    Ref<OnOff> _chatOnOff;               // on: muted
    Ref<Object> oHoching;
    std::string nick;
};
