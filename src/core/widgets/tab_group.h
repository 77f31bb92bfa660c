// TabGroup: a row of tabs, one of them open, with a page each or a content that their owner fills.
//
//     <Object name="tabs"> <TabGroup pages="../daily; ../weekly"/>
//       <Use template="Tab" caption="Str_Daily"/> <Use template="Tab" caption="Str_Weekly"/>
//     </Object>
//
//     tabs->Selected.Add(this, [this](int tab) { ShowQuests(tab); });   // in OnCreated
//     tabs->Select(0);                                                  // in OnShown
#pragma once

#include "core/widgets/ui_parts.h"

class TabGroup final : public Component
{
public:
    Event<int> Selected; // by the player or by code; the pages have changed by then

    static void Describe(TypeBuilder<TabGroup>& type);

    void Select(int tab); // the open one, too: its owner fills it anew
    int Current() const { return current; }

    void OnCreated() override;

private:
    std::vector<Ref<OnOff>> tabs; // its children
    std::vector<Ref<Object>> pages;
    int current = -1;
};
