/*
 * Turns a text of calls into a list of records and performs them on objects. Read fills the list;
 * for each record Run finds the object to start from, resolves the argument and lets CallOperation
 * search for the receiver. Fault takes the same steps but stops before the call, so a change to
 * the search in one belongs in the other too.
 */
#include "engine/templates/actions.h"

#include "engine/device/log.h"

namespace {

struct Receiver
{
    Component* component = nullptr;
    const OperationInfo* operation = nullptr;
};

// Nearer objects win, and on one object the component that comes first. A null start gives an
// empty receiver.
Receiver FindReceiver(Object* from, const std::string& operation)
{
    for (; from; from = from->Parent())
        for (Component* component : from->Components())
            if (const OperationInfo* info = component->Type().FindOperation(operation))
                return {component, info};
    return {};
}

} // namespace

bool CallOperation(Object& from, const std::string& operation, const Argument& argument)
{
    const Receiver receiver = FindReceiver(&from, operation);
    if (receiver.component)
        RunHook(*receiver.component, [&] { receiver.operation->call(*receiver.component, argument); });
    // Tells that a receiver was found, not how the call went. The pointer is only tested, not
    // followed, as the operation may have destroyed the component.
    return receiver.component;
}

bool Actions::Read(std::string_view text)
{
    calls.clear();
    for (std::string_view part : SplitValue(text, ';')) {
        Call call;
        if (const size_t open = part.find('('); open != std::string_view::npos) {
            if (!part.ends_with(')'))
                return false;
            // In "Tab(2)" the bracket is at 3 and the size is 6, so 6 - 3 - 2 = 1 character is
            // taken from 4: "2".
            const auto arguments = SplitValue(part.substr(open + 1, part.size() - open - 2), ',');
            if (arguments.size() > 1)
                return false;
            if (!arguments.empty()) {
                call.takesObject = arguments[0].starts_with('@');
                call.argument = {.text = std::string(arguments[0].substr(call.takesObject)), .given = true};
            }
            part = part.substr(0, open);
        }
        // The brackets are cut off by now, so a colon in the argument doesn't count here.
        // "../sounds:Play" gives the path "../sounds" and the operation "Play".
        if (const size_t colon = part.rfind(':'); colon != std::string_view::npos) {
            call.path = part.substr(0, colon);
            part = part.substr(colon + 1);
        }
        if (part.empty())
            return false;
        call.operation = part;
        calls.push_back(std::move(call));
    }
    return true;
}

Argument Actions::Resolve(const Call& call, Object& from)
{
    Argument argument = call.argument;
    // The search begins at the calling object, not at the one that the path leads to. When nothing
    // is found, `object` stays null, which Fault reports.
    if (call.takesObject)
        for (Object* at = &from; at && !argument.object; at = at->Parent())
            argument.object = at->FindBelow(argument.text);
    return argument;
}

void Actions::Run(Object& from, bool mayBeMissed) const
{
    const std::vector<Call> snapshot = calls; // a call may replace them
    for (const Call& call : snapshot) {
        Object* start = call.path.empty() ? &from : FollowPath(from, call.path);
        const bool taken = start && CallOperation(*start, call.operation, Resolve(call, from));
        if (!taken && !mayBeMissed)
            Log::Error("\"{}\" calls {}, which nobody has", from.name, call.operation);
    }
}

std::string Actions::Fault(Object& from) const
{
    for (const Call& call : calls) {
        Object* start = call.path.empty() ? &from : FollowPath(from, call.path);
        if (!start)
            return "there is no \"" + call.path + "\"";
        const Receiver receiver = FindReceiver(start, call.operation);
        if (!receiver.component)
            return "nobody here has the operation " + call.operation;
        const Argument argument = Resolve(call, from);
        if (call.takesObject && !argument.object)
            return "there is no object \"" + argument.text + "\"";
        if (const std::string fault = receiver.operation->fault(argument); !fault.empty())
            return call.operation + ": " + fault;
    }
    return {};
}
