#pragma once

// Makes the engine's component classes known to templates, before the first of them is read.
void RegisterEngineTypes();
