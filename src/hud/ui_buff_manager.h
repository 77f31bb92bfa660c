// UiBuffManager: the row of icons for effects on the player's side: with a countdown, or with a short text.
#pragma once

#include "core/widgets/ui_parts.h"
#include "field/records/buff_icons.h"

class UiBuffIconElement final : public Component, public PressHandler
{
public:
    static void Describe(TypeBuilder<UiBuffIconElement>& type);

    void SetUi(const BuffIcons::Icon& buff);

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;
    void OnDisabled() override { ShowExplain(false); }

private:
    void ShowExplain(bool show);

    BuffIconType type{};
    bool isExplained = false;

    Ref<Image> icon, gauge;
    Ref<Label> tTimer;
};

class UiBuffManager final : public Component, public BuffIcons
{
public:
    static void Describe(TypeBuilder<UiBuffManager>& type);

    static inline SceneInstance<UiBuffManager> instance;

    void ShowBuffExplain(BuffIconType type, bool show); // some types have one

    void OnCreated() override;
    void OnFrame() override;

private:
    Ref<UiBuffIconElement> uiBuffIconElement;
    std::vector<Ref<UiBuffIconElement>> listElements;
    Ref<UiSimple> oBuffExplain;
};
