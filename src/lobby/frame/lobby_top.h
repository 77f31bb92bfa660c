// The bar over all pages: who the player is, and what he has. Numbers run to their new value, so that he sees them
// grow.
#pragma once

#include "core/shop/prices.h"
#include "engine/text/label.h"
#include "engine/widgets/image.h"
#include "rules/shop/reward_type.h"

class LobbyTop final : public Component
{
public:
    static void Describe(TypeBuilder<LobbyTop>& type);

    // For pages and popups that spend something else than gold and diamonds, which come back with the next popup that
    // opens or closes.
    static void SetCostMode(std::vector<RewardType> types);

    void OnCreated() override;
    void OnFirstFrame() override;

private:
    void OnPopup();
    void ShowLevel();
    void ShowName();

    static inline SceneInstance<LobbyTop> instance;

    Ref<Label> tLevel, tNick;
    Ref<Image> expGauge;
    Ref<Object> oTitle;
    std::vector<Ref<UiLobbyCost>> costs;
};
