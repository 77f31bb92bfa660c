/*
 * Takes the children that have both an OnOff and a UiButton as tabs, and lets a click or code open
 * one of them. Select turns the signs, then the pages, and tells the listeners last.
 */
#include "core/widgets/tab_group.h"

#include "core/widgets/ui_button.h"
#include "engine/widgets/parts.h"

const AtStart tabGroup{[] { Types::Add<TabGroup>(); }};

void TabGroup::Describe(TypeBuilder<TabGroup>& type)
{
    OPTIONAL_FIELDS(type, pages);
    OPERATIONS(type, Select);
}

void TabGroup::OnCreated()
{
    for (const Object* child : object->Children()) {
        auto* tab = child->Get<OnOff>();
        auto* button = child->Get<UiButton>();
        if (!tab || !button)
            continue;
        // Counts only the children accepted, so others between them don't shift the numbers that
        // match tabs to pages.
        const int index = static_cast<int>(tabs.size());
        tabs.emplace_back(tab);
        button->AddAction([this, index] {
            if (index != current)
                Select(index);
        });
    }
}

void TabGroup::Select(int tab)
{
    current = tab;
    for (int i = 0; const Ref<OnOff>& one : tabs)
        one->Set(i++ == tab);
    for (int i = 0; const Ref<Object>& page : pages)
        Show(page, i++ == tab);
    Selected.Raise(tab);
}
