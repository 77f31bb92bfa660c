#pragma once

// Once, before the first scene: gives the rules what they ask of a device (the chosen language, marks of new goods),
// and lets each file say what it has to (AtStart).
void StartCore();
