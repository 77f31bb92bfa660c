// BuffIcons: what stands on the player's side, for the screen to show: for some seconds, or with a short text. There is
// at most one of a type.
#pragma once

#include "engine/templates/value.h"

#include <functional>
#include <string>
#include <vector>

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

class BuffIcons
{
public:
    struct Icon
    {
        BuffIconType type{};
        std::string text;
        float duration = 0, maxDuration = 0; // seconds left, and at first; none: it stays until it is removed
        std::function<void()> onEnd{};
    };

    // Show or renew an icon; `onEnd` runs when the countdown is over.
    static void AddBuff(BuffIconType type, float duration, std::function<void()> onEnd = {});
    static void AddBuff(BuffIconType type, std::string text);
    static void RemoveBuff(BuffIconType type);

    static void CountDown(float seconds);
    static void Clear() { icons.clear(); }

protected:
    static inline std::vector<Icon> icons; // in the order in which they came

private:
    static void Set(Icon icon);
};
