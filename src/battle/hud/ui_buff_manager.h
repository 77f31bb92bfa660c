// UiBuffManager: the row of icons for what stands on the player's side: with a countdown, or with a short text. There
// is at most one icon of a type; hidden ones are used again for any other.
#pragma once

#include "core/widgets/ui_parts.h"

#include <functional>

// clang-format off
#define BUFF_ICON_TYPES(X)                                                                                             \
    X(HeroEarthquake) X(HeroHealOtherUnit) X(HeroBlackHole) X(RedRoomDebuff_2_6) X(AddUnit_WaveChanged_AtkBuff)        \
    X(Unit_Legend_Atk_Up_When_Merge) X(Hero_308_3_0) X(Hero_308_3_1) X(Curse_Mon_Atk_Hp_Up) X(RedRoomDebuff_1_Hero301) \
    X(RedRoomDebuff_1_Hero305) X(RedRoomDebuff_1_Hero303) X(MapBuff_1) X(MapBuff_2) X(Hero_Atk_Up_By_Sending)          \
    X(Hero_Hp_Up_By_Sending) X(Hero_311_1) X(Hero_311_2) X(Hero_311_3) X(Hero_312_1) X(RedRoomDebuff_1_Synergy_23)     \
    X(RedRoomDebuff_1_Hero313) X(RedRoomDebuff_1_Hero313_2) X(SoulHood_DeadUnitAtkUp)
// clang-format on

enum class BuffIconType : int32_t
{
#define X(name) name,
    BUFF_ICON_TYPES(X)
#undef X
};
template <>
inline constexpr auto kEnumNames<BuffIconType> = EnumNames<BuffIconType>({
#define X(name) {#name, BuffIconType::name},
    BUFF_ICON_TYPES(X)
#undef X
});
#undef BUFF_ICON_TYPES

class UiBuffIconElement final : public Component, public PressHandler
{
public:
    static void Describe(TypeBuilder<UiBuffIconElement>& type);

    void SetUi(BuffIconType newType, float seconds, std::function<void()> newOnEnd);
    void SetUi(BuffIconType newType, std::string text);
    BuffIconType GetType() const { return type; }

    void OnFrame() override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;

private:
    void ShowExplain(bool show) const;

    BuffIconType type{};
    float duration = 0, maxDuration = 0; // seconds left, and at first
    int _shownTimerVal = 0;
    std::function<void()> onEnd;

    Ref<Image> icon, gauge;
    Ref<Label> tTimer;
};

class UiBuffManager final : public Component
{
public:
    static void Describe(TypeBuilder<UiBuffManager>& type);

    static inline SceneInstance<UiBuffManager> instance;

    // Show or renew an icon; `onEnd` runs when the countdown is over. Without a HUD nothing happens.
    static void AddBuff(BuffIconType type, float duration, std::function<void()> onEnd = {});
    static void AddBuff(BuffIconType type, const std::string& text);
    static void RemoveBuff(BuffIconType type);

    void ShowBuffExplain(BuffIconType type, bool show); // some types have one

    void OnCreated() override;

private:
    UiBuffIconElement* Find(BuffIconType type) const; // among those that are shown
    UiBuffIconElement& Provide(BuffIconType type);

    Ref<UiBuffIconElement> uiBuffIconElement;
    std::vector<Ref<UiBuffIconElement>> listElements;
    Ref<UiSimple> oBuffExplain;
};
