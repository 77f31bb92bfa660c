// Room codes in a line: a tap copies one.
#pragma once

#include "engine/input/pointer_events.h"
#include "engine/text/label.h"

class ChatRoomCodeLink_Game final : public Component, public ClickHandler
{
public:
    static void Apply(Label& body, const std::string& text); // what somebody wrote, with its codes as links

    void OnPointerClick(const PointerEvent& event) override;

private:
    bool TryCopyAtPosition(Vec2 place) const;
};
