/*
 * Reads dotted version numbers part by part and gives none when any part fails.
 */
#include "rules/text/version_number.h"

#include "engine/text/strings.h"

std::optional<VersionNumber> VersionNumber::Parse(std::string_view text)
{
    const auto texts = Split(text, '.');
    if (texts.size() < 2 || texts.size() > 4)
        return std::nullopt;
    VersionNumber version;
    for (size_t i = 0; i < texts.size(); ++i) {
        const auto part = ParseInt(texts[i]);
        // -1 marks a missing part, so no written part may be negative.
        if (!part || *part < 0)
            return std::nullopt;
        version.parts[i] = *part;
    }
    return version;
}
