// Rules for game actions that differ from others. They are found by the action's name, so that they also hold for an
// answer that comes after a restart.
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
        bool tellsReason = false;   // its callers need the service's detailed reason
        bool submitsScore = true;   // sends the week's score if the action raised it
        bool isShownLate = true;    // shows its rewards even when the answer comes too late for the caller
        const char* area = nullptr; // its name in LevelUpDiagnostics, which logs its answers if it has one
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
