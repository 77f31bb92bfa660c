/*
 * Shows a shortened message and hides the object once real time reaches `end`; another SetText
 * meanwhile replaces the text and starts the three seconds again.
 */
#include "field/effects/ef_talk.h"

#include "engine/text/strings.h"
#include "engine/time/time.h"

const AtStart efTalk{[] { Types::Add<Ef_Talk>(); }};

Ef_Talk& Ef_Talk::SetText(const std::string& message)
{
    constexpr size_t kLongest = 30;
    constexpr float kSeconds = 3;
    const std::string_view shown = Cut16(message, kLongest);
    text->text = std::string(shown) + (shown.size() < message.size() ? "..." : "");
    end = Time::RealNow() + kSeconds;
    object->SetActive(true);
    return *this;
}

void Ef_Talk::OnFrame()
{
    if (Time::RealNow() >= end)
        object->SetActive(false);
}
