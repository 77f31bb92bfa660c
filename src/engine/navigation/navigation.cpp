/*
 * Answers path and nearest-point questions from one shared Ground and keeps obstacle boxes marked
 * in it. Build replaces that ground and marks the obstacles that are already listed; after that
 * they mark and unmark themselves as they switch on, move or switch off. Each question goes
 * through Query, which yields nothing unless the surface that built the ground is still running,
 * so a ground left behind by its surface goes unused. Points enter Detour as x, 0, y.
 */
#include "engine/navigation/navigation.h"

#include "engine/navigation/ground.h"
#include "engine/navigation/nav_obstacle.h"
#include "engine/navigation/nav_surface.h"
#include "engine/physics/physics_world.h"

namespace {

constexpr float kReach = 1; // how far off the ground a path may start and end
constexpr int kMostCorners = 512;

std::unique_ptr<Ground> ground;
Ref<NavSurface> surface; // that the ground belongs to

// The obstacles that are on, as they are marked in the ground.
struct Placed
{
    const NavObstacle* obstacle;
    // Kept because Open must take back the cells that Close counted, and the object may have moved
    // since.
    Shape shape;
};
std::vector<Placed> placed;

const dtNavMeshQuery* Query()
{
    return surface && surface->ActiveAndEnabled() ? &ground->Query() : nullptr;
}

struct GroundPoint
{
    dtPolyRef polygon = 0;
    float position[3] = {};

    Vec2 Flat() const { return {position[0], position[2]}; }
};

// Every polygon may be walked on.
const dtQueryFilter everywhere;

std::optional<GroundPoint> FindNearest(const dtNavMeshQuery& query, Vec2 point, float most)
{
    const float middle[] = {point.x, 0, point.y}, half[] = {most, 1, most};
    GroundPoint found;
    query.findNearestPoly(middle, half, &everywhere, &found.polygon, found.position);
    // The search box is square and reaches beyond the distance at its corners: with 1, a point 0.9
    // off both ways is about 1.27 away.
    if (!found.polygon || Distance(found.Flat(), point) > most)
        return std::nullopt;
    return found;
}

} // namespace

// ---- Questions

bool Navigation::HasGround()
{
    return Query();
}

std::optional<Vec2> Navigation::Nearest(Vec2 point, float maxDistance)
{
    const dtNavMeshQuery* query = Query();
    const auto found = query ? FindNearest(*query, point, maxDistance) : std::nullopt;
    return found ? std::optional(found->Flat()) : std::nullopt;
}

bool Navigation::FindPath(Vec2 from, Vec2 to, NavPath& path)
{
    const dtNavMeshQuery* query = Query();
    if (!query)
        return false;
    const auto start = FindNearest(*query, from, kReach);
    auto goal = FindNearest(*query, to, kReach);
    if (!start || !goal)
        return false;

    dtPolyRef polygons[kMostCorners];
    int count = 0;
    // Most ways are straight. The search would find them too, but less directly: it walks from side to side.
    float free = 0, normal[3];
    query->raycast(start->polygon, start->position, goal->position, &everywhere, &free, normal, polygons, &count,
                   kMostCorners);
    // Detour sets this to the largest float when the ray reaches its end, and to the share of the
    // way, at most 1, when an edge stops it.
    if (free > 1) {
        path.corners.assign({start->Flat()});
        if (goal->Flat() != start->Flat())
            path.corners.push_back(goal->Flat());
        path.complete = true;
        return true;
    }

    query->findPath(start->polygon, goal->polygon, start->position, goal->position, &everywhere, polygons, &count,
                    kMostCorners);
    if (!count)
        return false;
    // When the goal can't be reached, findPath still returns a way to the polygon nearest to it,
    // so the last polygon tells the two cases apart.
    const bool complete = polygons[count - 1] == goal->polygon;
    if (!complete) {
        // A copy, since goal->position is about to be overwritten with the result.
        const GroundPoint wanted = *goal;
        query->closestPointOnPoly(polygons[count - 1], wanted.position, goal->position, nullptr);
    }
    float corners[kMostCorners * 3];
    int corner = 0;
    query->findStraightPath(start->position, goal->position, polygons, count, corners, nullptr, nullptr, &corner,
                            kMostCorners);
    if (!corner)
        return false;
    path.corners.clear();
    for (int i = 0; i < corner; ++i)
        path.corners.push_back({corners[i * 3], corners[i * 3 + 2]});
    path.complete = complete;
    return true;
}

// ---- The surface

void NavSurface::Describe(TypeBuilder<NavSurface>& type)
{
    FIELDS(type, areas, obstacles, walkerRadius);
}

void NavSurface::Build()
{
    PhysicsWorld::Update();
    std::vector<Shape> walls;
    for (const Collider* collider : object->AllBelow<Collider>()) {
        const Shape* shape = PhysicsWorld::ShapeOf(*collider);
        if (shape && !collider->IsTrigger() && obstacles.Has(collider->object->Layer()) &&
            !collider->object->GetAbove<NavObstacle>()) // it comes and goes by itself
            walls.push_back(*shape);
    }
    std::vector<Rect> inWorld;
    // The ground takes upright rectangles, so a turned area grows to its bounds: a unit square at
    // 45 degrees becomes about 1.41 wide.
    for (const Rect& area : areas)
        inWorld.push_back(Shape::Polygon(area.Corners(), object->World()).Bounds());
    ground = std::make_unique<Ground>(inWorld, walls, walkerRadius);
    surface = this;
    // The new ground knows only the walls, and these obstacles won't run OnEnabled again for it.
    for (const Placed& obstacle : placed)
        ground->Close(obstacle.shape);
}

// ---- Obstacles

void NavObstacle::Describe(TypeBuilder<NavObstacle>& type)
{
    FIELDS(type, size, offset);
}

Shape NavObstacle::InWorld() const
{
    return Shape::Polygon(Rect{offset - size * 0.5f, offset + size * 0.5f}.Corners(), object->World());
}

void NavObstacle::OnEnabled()
{
    // Listed even without a ground, so that a later Build finds it.
    placed.push_back({this, InWorld()});
    if (ground)
        ground->Close(placed.back().shape);
}

void NavObstacle::OnDisabled()
{
    // Counts on an entry from OnEnabled, which RefreshRunning runs before any OnDisabled.
    const auto own = std::ranges::find(placed, this, &Placed::obstacle);
    if (ground)
        ground->Open(own->shape);
    placed.erase(own);
}

void NavObstacle::OnLateFrame()
{
    // An unmoved obstacle stops at the comparison, so it doesn't outdate tiles in every frame.
    const Shape now = InWorld();
    if (std::ranges::find(placed, this, &Placed::obstacle)->shape == now)
        return;
    OnDisabled();
    OnEnabled();
}
