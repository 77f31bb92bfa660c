/*
 * Converts the text of table cells, hands log messages to the sinks and draws single random
 * values. The number and date conversions go through Converted, which turns a failed parse into an
 * exception that quotes the text. The array forms split at '|' and run the same conversions on
 * each part.
 */
#include "rules/shared/extensions.h"

#include "engine/text/strings.h"
#include "rules/seeded_random.h"

#include <stdexcept>

namespace Shared {

namespace {

// Empty until AddEvent is called, and messages before that are dropped. No lock guards them, so
// set them before other threads log.
Logger::Sink logSink, errorSink;

template <class T>
T Converted(std::string_view text, const std::optional<T>& value)
{
    if (!value)
        throw std::invalid_argument("can't convert \"" + std::string(text) + "\"");
    return *value;
}

template <class T, class Convert>
std::vector<T> Parts(std::string_view text, Convert convert)
{
    std::vector<T> parts;
    for (const std::string_view part : Split(text, '|'))
        parts.push_back(T(convert(part)));
    return parts;
}

} // namespace

int Extensions::Int(std::string_view text)
{
    return text.empty() ? 0 : Converted(text, ParseInt(text));
}

float Extensions::Float(std::string_view text)
{
    return text.empty() ? 0 : Converted(text, ParseFloat(text));
}

int64_t Extensions::Long(std::string_view text)
{
    return Converted(text, ParseLong(text));
}

bool Extensions::Bool(std::string_view text)
{
    return EqualsIgnoreCase(text, "true");
}

DateTime Extensions::Date(std::string_view text)
{
    return Converted(text, DateTime::Parse(text));
}

std::vector<int> Extensions::IntArray(std::string_view text)
{
    // An empty part becomes 0: "1||3" gives 1, 0, 3.
    return Parts<int>(text, Int);
}

std::vector<float> Extensions::FloatArray(std::string_view text)
{
    return Parts<float>(text, Float);
}

std::vector<std::string> Extensions::StringArray(std::string_view text)
{
    return Parts<std::string>(text, [](std::string_view part) { return part; });
}

void Logger::AddEvent(Sink log, Sink error)
{
    logSink = std::move(log);
    errorSink = std::move(error);
}

void Logger::Log(const std::string& message)
{
    // Calling an empty std::function would throw.
    if (logSink)
        logSink(message);
}

void Logger::LogError(const std::string& message)
{
    if (errorSink)
        errorSink(message);
}

int Random::Range(int min, int max)
{
    return SeededRandom::Arbitrary().Next(min, max);
}

float Random::Range(float min, float max)
{
    // Sample stays below 1, but rounding to float can reach it, so max itself may come out.
    return min + (max - min) * static_cast<float>(SeededRandom::Arbitrary().Sample());
}

} // namespace Shared
