#include "engine/engine.h"

#include "engine/animation/animator.h"
#include "engine/drawing/drawing.h"
#include "engine/navigation/navigation.h"
#include "engine/physics/physics.h"
#include "engine/text/label.h"
#include "engine/widgets/widgets.h"

void RegisterEngineTypes()
{
    RegisterAnimation();
    RegisterDrawing();
    RegisterNavigation();
    RegisterPhysics();
    RegisterText();
    RegisterWidgets();
}
