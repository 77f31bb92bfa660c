// Text conversions for table cells, the library's log and two process-wide settings. Numbers take white space around
// and a sign, never grouping. A text that does not convert throws std::invalid_argument.
#pragma once

#include "rules/text/date_time.h"

#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace Shared {

namespace Extensions {

int Int(std::string_view text);      // 0 for an empty text
float Float(std::string_view text);  // 0 for an empty text
int64_t Long(std::string_view text); // fails for an empty one
bool Bool(std::string_view text);    // "true" in any case; everything else is false
DateTime Date(std::string_view text);

// Parts separated by '|'; empty ones count.
std::vector<int> IntArray(std::string_view text);
std::vector<float> FloatArray(std::string_view text);
std::vector<std::string> StringArray(std::string_view text);

// By one of the names, or by number.
template <class T>
T ToEnum(std::string_view text, std::initializer_list<std::pair<std::string_view, T>> names)
{
    for (const auto& [name, value] : names)
        if (name == text)
            return value;
    return static_cast<T>(Long(text));
}

} // namespace Extensions

class Logger
{
public:
    using Sink = std::function<void(const std::string&)>;
    static void AddEvent(Sink log, Sink error); // none silences that one
    static void Log(const std::string& message);
    static void LogError(const std::string& message);
};

// Draws that need not repeat: each takes a new generator with an arbitrary seed.
struct Random
{
    static int Range(int min, int max); // min ≤ x < max, or min when they are equal
    static float Range(float min, float max);
};

struct OVEnvironment
{
    static inline bool IsTest = false;
    static inline std::string ProjectId;
};

} // namespace Shared
