// How a change runs over its time.
#pragma once

#include "engine/templates/value.h"

// The order is part of the calculation: Eased takes the value less one, divides it by 3 for the
// family and uses the remainder for in, out or in-out. OutCubic is 8, so 7 gives family 2, the
// cubic one, and remainder 1, out. Linear must stay at 0, and a new family needs its three values
// in a row and its way in at the same place in kFamilies.
enum class Ease : uint8_t
{
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InBack, // these three overshoot
    OutBack,
    InOutBack
};
template <>
inline constexpr auto kEnumNames<Ease> = EnumNames<Ease>({{"linear", Ease::Linear},
                                                          {"inSine", Ease::InSine},
                                                          {"outSine", Ease::OutSine},
                                                          {"inOutSine", Ease::InOutSine},
                                                          {"inQuad", Ease::InQuad},
                                                          {"outQuad", Ease::OutQuad},
                                                          {"inOutQuad", Ease::InOutQuad},
                                                          {"inCubic", Ease::InCubic},
                                                          {"outCubic", Ease::OutCubic},
                                                          {"inOutCubic", Ease::InOutCubic},
                                                          {"inQuart", Ease::InQuart},
                                                          {"outQuart", Ease::OutQuart},
                                                          {"inOutQuart", Ease::InOutQuart},
                                                          {"inBack", Ease::InBack},
                                                          {"outBack", Ease::OutBack},
                                                          {"inOutBack", Ease::InOutBack}});

// Progress outside 0 to 1 is clamped, but between the ends the result may leave that range: InBack
// gives about -0.09 at 0.5, OutBack about 1.09.
float Eased(Ease ease, float progress); // 0 to 1 in; 0 at 0 and 1 at 1
