// Ef_Talk: a speech bubble that stands for three seconds, also while the game is paused.
#pragma once

#include "engine/text/label.h"

class Ef_Talk final : public Component
{
public:
    static void Describe(TypeBuilder<Ef_Talk>& type) { FIELDS(type, text); }

    Ef_Talk& SetText(const std::string& message); // long ones are cut

    void OnFrame() override;

private:
    Ref<Label> text;
    double end = 0; // by the clock, as the speaker may be out of sight until then
};
