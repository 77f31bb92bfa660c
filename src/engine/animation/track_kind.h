// What tracks can change, one row for each kind.
#pragma once

#include "engine/animation/clip.h"

// One thing of one object that a track of some kind changes.
struct TrackTarget
{
    Ref<Object> object{};
    Ref<Component> component{}; // whose value it is; none for values of the object itself
    void* face = nullptr;       // the component as what the kind needs it for
};

struct TrackKind
{
    std::string_view name; // of the attribute
    int numbers;           // in a key; 0 for a sprite
    TrackMode mode;
    // Fills the target's component. False when the object has none that fits.
    bool (*find)(TrackTarget& target, const std::string& componentName);
    TrackValue (*read)(const TrackTarget& target);
    void (*write)(const TrackTarget& target, const TrackValue& value);

    static const TrackKind* Find(std::string_view name);
    bool ReadKey(std::string_view text, TrackValue& value) const;
};

// Where a track leads from the animator's object. Gives what is missing, or "".
std::string FindTarget(Object& base, const Clip::Track& track, TrackTarget& target);
