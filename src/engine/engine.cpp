/*
 * Registers the engine's component types and hooks its input, animation, UI layout and UI painting
 * into the loop and the overlay. Types come first, then the hooks, which are added a single time
 * for the process.
 */
#include "engine/engine.h"

#include "engine/animation/animator.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/drawing.h"
#include "engine/drawing/figure_view.h"
#include "engine/drawing/line.h"
#include "engine/drawing/particles.h"
#include "engine/drawing/sort_group.h"
#include "engine/drawing/trail.h"
#include "engine/input/input.h"
#include "engine/navigation/nav_obstacle.h"
#include "engine/navigation/nav_surface.h"
#include "engine/navigation/tile_map.h"
#include "engine/physics/physics.h"
#include "engine/time/loop.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/drop_down.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/text_input.h"

#include <mutex>

void RegisterEngineTypes()
{
    Types::Add<Animator, Body, Collider, NavSurface, NavObstacle, TileMap>();
    Types::Add<Camera, Sprite, SortGroup, Line, Trail, Particles, FigureView, Label, Image>();
    Types::Add<RectTransform, Canvas, Group, LayoutElement, FitContent, VerticalGroup, HorizontalGroup, GridGroup>();
    Types::Add<ClipArea>("Clip");
    Types::Add<Button, Toggle, Slider, DropDown, TextInput, ScrollView, PagedScrollView>();

    // A second call would otherwise add the same functions again, and input or layout would run
    // twice a round. The type registrations above stand outside this guard and are repeated with
    // each call.
    static std::once_flag once;
    std::call_once(once, [] {
        Loop::Add(Loop::Stage::Input, Input::Process);
        Loop::Add(Loop::Stage::Animation, Animator::RunAll);
        Loop::Add(Loop::Stage::Layout, LayoutUi);
        Drawing::AddOverlay(0, PaintUi);
    });
}
