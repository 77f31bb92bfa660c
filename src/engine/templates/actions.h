// Calls written in data: onClick="OnClick_Tab(2); ../sounds:Play". The receiver is the nearest component, from the
// object upwards, that has the operation; "path:Operation" starts the search at that node instead. An argument is a
// constant, or @name: the nearest object of that name, looked for below the object, then below each one above it.
#pragma once

#include "engine/templates/type.h"

class Actions
{
public:
    // In order; goes on when a call destroys the object. A call that no object takes is logged, unless `mayBeMissed`.
    void Run(Object& from, bool mayBeMissed = false) const;
    bool Empty() const { return calls.empty(); }

    bool Read(std::string_view text);
    std::string Fault(Object& from) const; // what is wrong with the calls when they start at this object, or ""

private:
    struct Call
    {
        std::string path, operation;
        Argument argument; // `text` holds the name of an @name argument
        bool takesObject = false;
    };
    static Argument Resolve(const Call& call, Object& from);

    std::vector<Call> calls;
};

template <>
struct ValueText<Actions>
{
    static bool Read(std::string_view text, Actions& value) { return value.Read(text); }
};

// Calls one operation by name, as an animation event does. False when nobody from here upwards has it.
bool CallOperation(Object& from, const std::string& operation, const Argument& argument = {});
