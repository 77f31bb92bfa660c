// Cloud functions of the account service. Most go through one bridge, which joins what lives there (guilds, mail posts)
// to the game's own calls. Each of its actions defines itself where it is built:
//     const BridgeAction ping{"Ping", &Ping};
// What a handler returns is the result; a Refusal becomes "ERROR:" and its name.
#pragma once

#include "service/service.h"

class BridgeAction
{
public:
    using Handler = std::string (*)(Call& call, const JsonValue& parameters);

    BridgeAction(std::string_view name, Handler run);
};
