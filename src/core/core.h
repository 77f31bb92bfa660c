#pragma once

// Once, before the first scene: makes the component classes of this layer known to templates, and gives the rules what
// they ask of a device (the chosen language, marks of new goods).
void StartCore();
