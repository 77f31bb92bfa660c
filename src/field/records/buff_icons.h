// BuffIcons: the icons of what helps or hinders the player's side now, for the screen to show. Each has a countdown or
// a short text; there is at most one of a type.
#pragma once

#include "engine/templates/named_enum.h"

#include <functional>
#include <string>
#include <vector>

NAMED_ENUM(BuffIconType, HeroEarthquake, HeroHealOtherUnit, HeroBlackHole, RedRoomDebuff_2_6,
           AddUnit_WaveChanged_AtkBuff, Unit_Legend_Atk_Up_When_Merge, Hero_308_3_0, Hero_308_3_1, Curse_Mon_Atk_Hp_Up,
           RedRoomDebuff_1_Hero301, RedRoomDebuff_1_Hero305, RedRoomDebuff_1_Hero303, MapBuff_1, MapBuff_2,
           Hero_Atk_Up_By_Sending, Hero_Hp_Up_By_Sending, Hero_311_1, Hero_311_2, Hero_311_3, Hero_312_1,
           RedRoomDebuff_1_Synergy_23, RedRoomDebuff_1_Hero313, RedRoomDebuff_1_Hero313_2, SoulHood_DeadUnitAtkUp);

class BuffIcons
{
public:
    struct Icon
    {
        BuffIconType type{};
        std::string text;
        float duration = 0, maxDuration = 0; // seconds left, and in all; 0: it stays until it is removed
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
