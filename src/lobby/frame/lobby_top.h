// The bar over all pages: who the player is, and what he has. Numbers run to their new value, so that he sees them grow.
#pragma once

#include "core/events/event_manager.h"
#include "engine/text/label.h"
#include "engine/time/tween.h"
#include "engine/widgets/image.h"
#include "rules/shop/reward_type.h"

// One currency.
class UiLobbyCost final : public Component
{
public:
    static void Describe(TypeBuilder<UiLobbyCost>& type);

    RewardType Type() const { return rewardType; }
    void Show(int64_t now);

private:
    RewardType rewardType{};
    Ref<Label> amount;
    int64_t shown = -1;
    Tween counting;
};

class LobbyTop final : public Component
{
public:
    static void Describe(TypeBuilder<LobbyTop>& type);

    // Pages and popups that spend something else show it meanwhile; gold and diamonds come back with the next popup
    // that opens or closes.
    static void SetCostMode(std::vector<RewardType> types);

    void OnCreated() override;
    void OnFirstFrame() override;

    void OnClick_Account();
    void OnClick_Category();

private:
    void OnGoods(const EventArgs&) { ShowCosts(); }
    void OnName(const EventArgs&) { ShowName(); }
    void OnPopup(const EventArgs&);
    void ShowCosts();
    void ShowName();

    static inline SceneInstance<LobbyTop> instance;

    Ref<Label> tLevel, tNick;
    Ref<Image> expGauge;
    Ref<Object> oTitle;
    std::vector<Ref<UiLobbyCost>> costs;
};
