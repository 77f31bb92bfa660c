#include "engine/engine.h"

#include "engine/widgets/widgets.h"

void RegisterEngineTypes()
{
    RegisterWidgets();
}
