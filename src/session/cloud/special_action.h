// What sets a game action apart from others, said where it is named. Answers that come after a restart find it by the
// name.
//
//     const SpecialAction gameStart{"gamestart", {.tellsReason = true}};
//     co_await TryRunOrvaneGameAction(gameStart, body);
#pragma once

#include <map>
#include <string>

class SpecialAction
{
public:
    struct Rules
    {
        bool tellsReason = false;   // its callers tell the service's reasons apart
        bool submitsScore = true;   // of the week, when it has raised that
        bool isShownLate = true;    // what it has brought, when the answer comes after nobody waits any more
        const char* area = nullptr; // of LevelUpDiagnostics, which then follows its answers
    };

    SpecialAction(std::string newName, const Rules& rules) : name(std::move(newName)) { All()[name] = rules; }
    operator const std::string&() const { return name; }
    bool operator==(const std::string& path) const { return name == path; }

    static Rules Of(const std::string& name)
    {
        const auto found = All().find(name);
        return found == All().end() ? Rules() : found->second;
    }

private:
    static std::map<std::string, Rules>& All()
    {
        static std::map<std::string, Rules> all;
        return all;
    }

    std::string name;
};
