// Buttons of the HUD that act on the battle at once.
#pragma once

#include "engine/text/label.h"

// Opens the merge recipes, and tells how many strong units can be merged now.
class Bt_Merge final : public Component
{
public:
    static void Describe(TypeBuilder<Bt_Merge>& type);

    void UpdateUi();

    static void OnClick_Merge_Preview(); // the recipes without the buttons that merge

    void OnCreated() override;
    void OnFirstFrame() override;

private:
    Ref<Object> oImage, oTicker;
    Ref<Label> tCount;
};

// Calls the units back to the hero; then it has to cool down.
class Bt_Recall final : public Component
{
public:
    static void Describe(TypeBuilder<Bt_Recall>& type);

    void OnClick_Recall();

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    Ref<Object> oImage, oTimer; // the timer is shown while it cools down
    Ref<Label> tSecond;
    float second = 0; // left
    int _shownSecond = -1;
};

class Bt_Option final : public Component
{
public:
    static void Describe(TypeBuilder<Bt_Option>& type);

    void OnClick();
};
