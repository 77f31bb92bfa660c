// Clip: one state of an animator, written in a template or, to be shared, in assets/animations/<Set>.xml below <Clips>:
//
//     <Clip name="Walk" seconds="0.5" loop="true">
//       <Track of="look" scale="1; 1.06,0.94" position="0,0; 0,0.08"/>
//       <Track of="look/face" sprite="Slime_Face1; Slime_Face2"/>
//     </Clip>
//     <Clip name="Attack" seconds="0.4" speed="Speed" next="Idle">
//       <Track of="look" rotation="0; 0.1: 12; -25; 0" ease="outQuad"/>
//       <Track of="range" component="Collider" enabled="false; 0.2: true; 0.25: false"/>
//       <Event at="0.2" call="Animation_Attack"/>
//     </Clip>
//
// Keys are spread evenly over the clip; "0.1: 12" puts one at that second. A loop returns to its first key by itself.
// What a track does:
//     position, rotation    moved and turned from where the template has it, the other way when the object is mirrored
//     scale, color, alpha   times the template's own
//     radius, size          of the object's collider
//     sprite, active, enabled (of a `component`)    at each key, without steps between
// What a clip has no track for is as in the template. So one set of clips serves figures of any size.
//
// Clip attributes: `next` is the state that follows; without it a clip that doesn't loop holds its end. `speed` names a
// parameter of the animator that multiplies its pace. `onEnd` is called when it has run to its end. `like="Set/Clip"`
// begins with a copy of another clip; a new length stretches its keys and events.
// <Go to="Open" when="Success"/> goes on at once when a parameter is as said: "Name", "!Name", "Name>0.5", "Name<0.5".
#pragma once

#include "engine/assets/sprites.h"
#include "engine/templates/actions.h"
#include "engine/time/ease.h"

#include <array>

struct TrackValue
{
    std::array<float, 4> numbers{}; // flags are 0 and 1
    SpriteRef sprite{};

    bool operator==(const TrackValue&) const = default;
};

// How a track's value meets the template's own.
enum class TrackMode : uint8_t
{
    Add,
    Multiply,
    Replace,
    Switch // replaces it, without steps between
};
struct TrackKind;

struct Clip
{
    struct Key
    {
        float at; // seconds
        TrackValue value;
    };
    struct Track
    {
        std::string of;        // path from the animator's object
        std::string component; // whose `enabled` it is
        const TrackKind* kind;
        Ease ease;
        std::vector<Key> keys;

        TrackValue At(float time) const;
        bool SwitchesOnWithin(float after, float until) const;
    };
    struct Event
    {
        float at;
        Actions call;
    };
    struct Way
    {
        std::string to, parameter;
        char comparison; // '>' or '<'
        float limit;
    };

    std::string name, next, speedParameter;
    float seconds = 1;
    bool loop = false;
    bool shared = false; // from a set: some figures lack what it moves
    std::vector<Track> tracks;
    std::vector<Event> events; // by time
    std::vector<Way> ways;
    Actions onEnd;

    std::string Read(const pugi::xml_node& element); // gives what is wrong, or ""
};
using Clips = std::vector<std::shared_ptr<const Clip>>;

// The clips of assets/animations/<Set>.xml. Read once; what is wrong with them is logged then.
struct ClipSet
{
    Clips clips;
    std::string fault; // the first one
    int line = 0;      // where it is

    static const ClipSet& Find(const std::string& name);
    static std::vector<std::string> Names();
};
