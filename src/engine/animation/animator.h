// Animator: moves, colours and switches its object and what is below it by clips, one at a time. Each clip is a state.
// How clips are written stands in clip.h.
//
//     <Animator clips="Biped; Shooter"> <Clip name="Attack" …/> </Animator>
//
// Own clips replace shared ones of the same name. Whenever the object becomes active, it begins with `entry`.
#pragma once

#include "engine/animation/track_kind.h"

// The clips written inside an animator. Copies share them.
class OwnClips
{
public:
    std::string ReadElement(const pugi::xml_node& element);
    std::string Fault(Object& base) const; // of all the animator's clips

    Clips clips;
};

class Animator final : public Component
{
public:
    float speed = 1;
    bool realTime = false; // goes on while the game's time stands

    static void Describe(TypeBuilder<Animator>& type);

    // Begins a state, also when it is the current one. Does nothing on an inactive animator.
    void Play(const std::string& state);
    bool Has(const std::string& state) const { return FindClip(state) != nullptr; }

    const std::string& Current() const;                                      // "" before the first one
    float Progress() const { return current ? time / current->seconds : 0; } // 0 to 1, which is the end
    bool Loops() const { return current && current->loop; }

    // Parameters choose the pace of clips and the way from one to the next.
    void SetFloat(const std::string& parameter, float value);
    void SetBool(const std::string& parameter, bool value) { SetFloat(parameter, value); }

    void HideObject(); // for the end of clips: switches the object off

    void OnEnabled() override;
    void OnDisabled() override;

    // The animation stage of a frame.
    static void RunAll();

private:
    friend class OwnClips;

    // Something that clips change on this figure.
    struct Property
    {
        const TrackKind* kind;
        TrackTarget target;
        TrackValue rest{};    // the template's own value, or what code has set since
        TrackValue written{}; // what the animator made of it
        bool moved = false;   // `written` stands there
        bool isTrigger = false;
        double switchedOn = -1; // physics time

        void Write(const TrackValue& value);
        void Rest();
    };
    struct Binding
    {
        std::shared_ptr<const Clip> clip;
        std::vector<int> tracks; // by property; -1 for one that the clip leaves alone
    };

    std::shared_ptr<const Clip> FindClip(const std::string& state) const;
    std::string EntryState() const;
    float Parameter(const std::string& name, float otherwise) const;
    void Start(std::shared_ptr<const Clip> clip);
    void Advance(float seconds);
    bool RunEvents(float until); // false when a handler has changed the state
    bool TakeWay();
    void Pose(float until);
    const std::vector<int>& TracksOf(const std::shared_ptr<const Clip>& clip);
    int BindTrack(const Clip::Track& track); // gives the property; -1 when this figure lacks it

    std::vector<std::string> sets;
    OwnClips own;
    std::string entry;

    std::shared_ptr<const Clip> current;
    uint64_t run = 0; // counts starts and stops: a handler may have changed the state
    float time = 0;
    float posed = 0; // the time of the last pose
    size_t nextEvent = 0;
    bool ended = false;
    std::vector<std::pair<std::string, float>> parameters;
    std::vector<Property> properties;
    std::vector<Binding> bindings;
};
