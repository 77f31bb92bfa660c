// UiFPS: the frame rate, for developers only. A tap on it, or the space key, opens the cheats of the scene.
#pragma once

#include "engine/objects/component.h"

class Label;

class UiFPS final : public Component
{
public:
    static void Describe(TypeBuilder<UiFPS>& type);

    void OnClick_FPS();

    void OnCreated() override;
    void OnFrame() override;

private:
    Ref<Label> text;
    int frames = 0;
    double since = 0; // the frames are counted from there
};
