/*
 * Keeps one shared list of icons: AddBuff inserts or renews, CountDown expires the timed ones and
 * runs their end actions.
 */
#include "field/records/buff_icons.h"

#include "engine/call.h"
#include "engine/lists.h"

#include <algorithm>

void BuffIcons::AddBuff(BuffIconType type, float duration, std::function<void()> onEnd)
{
    Set({type, "", duration, duration, std::move(onEnd)});
}

void BuffIcons::AddBuff(BuffIconType type, std::string text)
{
    Set({type, std::move(text)});
}

void BuffIcons::Set(Icon icon)
{
    // A renewed icon keeps its place, and its former onEnd is dropped without running.
    auto* shown = FindEntry(icons, icon.type, &Icon::type);
    (shown ? *shown : icons.emplace_back()) = std::move(icon);
}

void BuffIcons::RemoveBuff(BuffIconType type)
{
    std::erase_if(icons, [type](const Icon& icon) { return icon.type == type; });
}

void BuffIcons::CountDown(float seconds)
{
    for (Icon& icon : icons)
        icon.duration -= seconds;
    // Text icons have maxDuration 0 and never end here, though their duration sinks below 0.
    const auto isOver = [](const Icon& icon) { return icon.maxDuration > 0 && icon.duration <= 0; };
    // The search restarts from the front after each action, which may have changed the list and
    // invalidated iterators.
    for (auto over = icons.begin(); (over = std::ranges::find_if(icons, isOver)) != icons.end();) {
        const auto onEnd = std::move(over->onEnd);
        icons.erase(over); // first: the action may show this type anew
        Call(onEnd);
    }
}
