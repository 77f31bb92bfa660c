#pragma once

namespace Assets {

// Gives back what a scene has used and nothing refers to any more, for a quiet moment between two of them. Pictures,
// sounds and templates that were loaded stay: the next scene wants most of them again.
void Trim();

} // namespace Assets
