// Where tests find files. Only paths.cpp depends on the folder of the build, so that compiled tests can be shared.
#pragma once

extern const char* const GAME_ASSETS;
extern const char* const TEST_DATA; // the layer's own
