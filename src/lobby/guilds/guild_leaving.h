// Leaving the guild, from each popup that offers it.
#pragma once

namespace GuildLeaving {

void Leave();   // asks first; a master has to hand over before
void Disband(); // asks first; for the last member

} // namespace GuildLeaving
