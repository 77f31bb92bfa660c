// The hands with which tutorials point at something.
#pragma once

#include "battle/effects/effect_base.h"
#include "core/events/event_manager.h"

class Ef_TouchHand_InGame final : public EffectBase
{
public:
    static inline SceneInstance<Ef_TouchHand_InGame> instance;

    void PlayAnimation(const std::string& animationName);
    void SetOverrideSorting(bool above); // the rest of the UI
    static void Delete();

    void Show(Ef_Type newType, Object* parent) override;
    void OnCreated() override;
};

// Follows a thing of the lobby, which may be scaled or move.
class Ef_TouchHand_Lobby final : public Component
{
public:
    void Show(Object* target, bool besideIt);
    void HideOnAnyButtonClick();
    void Hide();
    void SetOverrideSorting(bool above);

    void OnFrame() override;

private:
    void OnButtonClicked(const EventArgs&) { Hide(); }

    Ref<Object> tr;
};
