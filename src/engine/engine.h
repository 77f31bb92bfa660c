#pragma once

// Makes the engine's component classes known to templates. Once, before the first template is read.
void RegisterEngineTypes();
