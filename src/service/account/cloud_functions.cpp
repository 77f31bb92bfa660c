/*
 * Answers the account call "function": the body names either the function that makes a new access
 * key or the bridge, which looks up its action in a shared map by the "action" parameter.
 * BridgeAction constructors fill that map. Results travel back as text under "result", errors of
 * the bridge too.
 */
#include "service/account/cloud_functions.h"

#include "engine/lists.h"
#include "service/account/accounts.h"

#include <map>

using Shared::AccountReply;
using Shared::CloudFunction;

namespace {

std::map<std::string, BridgeAction::Handler, std::less<>>& Actions()
{
    // Built on first use, so a BridgeAction in another file can register whichever file is
    // initialised first.
    static std::map<std::string, BridgeAction::Handler, std::less<>> actions;
    return actions;
}

AccountReply Result(const std::string& text)
{
    return {.json = JsonObject{{"result", text}}};
}

std::string RunBridge(Call& call, const JsonValue& parameters)
try {
    const auto* action = FindValue(Actions(), parameters["action"].Text());
    if (!action)
        throw Refusal{Shared::OVErrors::UnknownAction};
    return (*action)(call, parameters);
} catch (const Refusal& refusal) {
    const std::string detail = refusal.detail.empty() ? "" : ":" + refusal.detail;
    // Thrown, not returned, so that what the action did before it refused is undone. A detail "x"
    // ends the text in ":x"; without one there is no colon.
    throw AccountFailure(Result(std::string(Shared::kBridgeError) + refusal.code.ToString() + detail));
}

AccountReply RunFunction(Call& call, const JsonValue& body)
{
    const CloudFunction function{.name = body["name"].ToText(), .parameters = body["parameters"]};
    if (function.name == CloudFunction::kGetKey)
        return Result(Accounts::NewKey(call));
    if (function.name == CloudFunction::kBridge)
        return Result(RunBridge(call, function.parameters));
    throw AccountFailure(404, "NotFoundException", "no such function");
}
const AccountCall function{"function", &RunFunction};

std::string Ping(Call&, const JsonValue&)
{
    return "pong";
}
const BridgeAction ping{"Ping", &Ping};

} // namespace

BridgeAction::BridgeAction(std::string_view name, Handler run)
{
    Actions().emplace(name, run);
}
