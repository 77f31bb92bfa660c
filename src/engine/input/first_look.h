// FirstLook: a finger that taps on means what it saw at first. Until it pauses, a press where the last one was reaches
// nothing but what that one has pressed. Other places and drags answer at once.
#pragma once

#include "engine/objects/object.h"

#include <vector>

namespace FirstLook {

constexpr float kToRead = 0.6f; // seconds, for what nobody should take or leave unread
constexpr float kToLetGo = 1;   // for what opens by itself under a thumb that steers

// For what the rule doesn't see: this part comes, goes or changes later than at the tap, as when the service has
// answered, or it changes under the same button. The moment begins anew for it.
void Begin(Object& part, float seconds = 0.4f);

// No tap from anywhere reaches this part for so long: it opens by itself, where a finger may mean something else, or it
// shows what the player has got.
void LookOnly(Object& part, float seconds = kToRead);
bool IsLookOnly(const Object& part); // now: the back key waits, too

// Who taps on and on is held back until he pauses, or he would use whatever his first tap has brought or uncovered.
// This part hears him as soon as that moment is over: a tap there costs nothing. What lies in it may ask whether he
// taps on.
void LetTapOn(Object& part);

// The press that is being heard came too soon after one on something else there to mean what is under it by now.
// Whoever goes on like that pays for nothing and answers no question.
bool TapsOn();
void Heard(); // that press: what happens from now on is not its doing

// Touches that press nothing: the next ones there may go on with the same.
void Steers(Vec2 place); // a thumb, which what opens under it doesn't hear until it pauses
// Until it was lifted; goes on with touches that aren't heard, but whoever taps after strokes has seen something new.
// Whether this was one more of his strokes: they mean no button, however long he goes on.
bool Steered(Vec2 from, Vec2 to, bool isTap);
void Stops(Vec2 place); // a list that was moving away: who taps twice has not seen what came to rest

// Whether a press at this place may have meant this object. The path is what lies on top there and all above it in the
// tree.
bool Means(Vec2 place, Object& object, const std::vector<Ref<Object>>& path);

} // namespace FirstLook
