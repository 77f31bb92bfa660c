/*
 * Turns the folders given to the compiler into constants for tests.
 */
#include "paths.h"

const char* const GAME_ASSETS = ASSETS_PATH;
const char* const TEST_DATA = TEST_DATA_PATH;
