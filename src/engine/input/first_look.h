// FirstLook: a finger means what its player has seen. What has come under it doesn't hear it for a moment, and for
// longer if he was tapping there already and taps on without a pause. What he has pressed there before answers at once,
// and so do other places.
#pragma once

#include "engine/objects/object.h"

#include <vector>

namespace FirstLook {

constexpr float kToRead = 0.6f; // seconds, for what nobody should take or leave unread
constexpr float kToLetGo = 1;   // for what opens by itself and ends a battle

// For what the rule doesn't see: this part comes, goes or changes later than at the tap, as when the service has
// answered, or it changes under the same button.
void Begin(Object& part, float seconds = 0.4f);

// The same for taps from anywhere: it opens by itself, where a finger may mean something else, or it shows what the
// player has got.
void LookOnly(Object& part, float seconds = kToRead);
bool IsLookOnly(const Object& part); // now: the back key waits, too

// Who taps on there risks nothing: a moment is enough.
void LetTapOn(Object& part);
bool TapsOn(); // the press that is being heard

// ---- For presses. The path is what lies on top at a place and all above it in the tree.

constexpr float kRoll = 24; // a thumb rolls while it taps
using Path = std::vector<Ref<Object>>;

bool Means(Vec2 place, Object& object, const Path& path); // whether a press there may have meant this object
bool HasChanged(const Path& path, double since);          // while it was pressed
void Steers(Vec2 place);                                  // there is nothing to press
void Stops(Vec2 place); // a list that was moving away: who taps twice has not seen what came to rest

// A thumb was lifted. Whether it has steered on with one more stroke: these mean no button.
bool Lifted(Vec2 from, Vec2 to, bool wasHeard);

} // namespace FirstLook
