// UiBuffManager: the row of icons for what stands on the player's side: with a countdown, or with a short text.
#pragma once

#include "engine/objects/component.h"

#include <functional>
#include <string>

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

class UiBuffManager : public Component
{
public:
    static inline SceneInstance<UiBuffManager> instance;

    // Show or renew an icon. Without a HUD nothing happens.
    static void AddBuff(BuffIconType type, float duration, std::function<void()> onEnd = {})
    {
        if (instance)
            instance->Show(type, duration, std::move(onEnd));
    }
    static void AddBuff(BuffIconType type, const std::string& text)
    {
        if (instance)
            instance->Show(type, text);
    }
    static void RemoveBuff(BuffIconType type)
    {
        if (instance)
            instance->Hide(type);
    }

protected:
    virtual void Show(BuffIconType type, float duration, std::function<void()> onEnd) = 0;
    virtual void Show(BuffIconType type, const std::string& text) = 0;
    virtual void Hide(BuffIconType type) = 0;
};
