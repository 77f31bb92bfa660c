/*
 * Checks contacts, solid bodies and spatial questions of the physics engine. Listeners append what
 * they hear to one shared list; contact lines appear when Loop::Step runs or destroyed objects are
 * freed, not inside the call that moves or switches something. Step therefore advances the loop
 * and hands over the lines gathered so far. Questions such as At, Distance and the casts answer at
 * once, from the state the code has just set. Several tests repeat a seeded or fully fixed course
 * and compare exact results, so the order of calls in them matters.
 */
#include "engine/objects/world.h"
#include "engine/physics/physics.h"
#include "engine/time/loop.h"

#include <gtest/gtest.h>

#include <functional>
#include <set>

namespace {

std::vector<std::string> said; // what listeners heard, in order

// Writes down the contacts of its object, and does in a hook what a test tells it to.
class Listener : public Component
{
public:
    // Off by default, since a lasting contact would otherwise add a line in every step.
    bool hearsStay = false;
    std::function<void(Collider& other)> onEnter;

    void OnTriggerEnter(Collider&, Collider& other) override
    {
        said.push_back(object->name + " + " + other.object->name);
        // Called after the line is written, so a handler that destroys things does not change what
        // was heard before it.
        if (onEnter)
            onEnter(other);
    }
    void OnTriggerStay(Collider&, Collider& other) override
    {
        if (hearsStay)
            said.push_back(object->name + " = " + other.object->name);
    }
    void OnTriggerExit(Collider&, Collider& other) override
    {
        said.push_back(object->name + " - " + other.object->name);
    }
    void OnBumped(Collider&, Collider& other, const std::vector<BumpPoint>& points) override
    {
        said.push_back(object->name + " ! " + other.object->name);
        // Keeps the normal of the first point; at throws if a bump came without points.
        normal = points.at(0).normal;
    }

    Vec2 normal;
};

using Lines = std::vector<std::string>;

class PhysicsTest : public testing::Test
{
protected:
    void SetUp() override { said.clear(); }
    void TearDown() override { Loop::Reset(); }

    static Collider& Circle(std::string name, Vec2 position, float radius, bool trigger, Object* parent = nullptr)
    {
        // The position is set before the collider is added, so the collider starts out in its
        // place. It is a place in the world, also under a parent.
        Object& object = NewObject(std::move(name), parent);
        object.SetPosition(position);
        auto& collider = object.Add<Collider>();
        collider.SetRadius(radius);
        collider.SetTrigger(trigger);
        return collider;
    }
    static Collider& Zone(std::string name, Vec2 position, float radius)
    {
        // A trigger that listens. Colliders made by Circle alone can be met but write no lines.
        Collider& zone = Circle(std::move(name), position, radius, true);
        zone.object->Add<Listener>();
        return zone;
    }
    static Collider& Wall(Vec2 position, Vec2 size, float bounce = 0)
    {
        // Has no Body, so bodies run into it and it stays where it is.
        Object& object = NewObject("wall");
        object.SetPosition(position);
        auto& wall = object.Add<Collider>();
        wall.SetSize(size);
        wall.SetBounce(bounce);
        return wall;
    }
    static Body& Walker(std::string name, Vec2 position, float radius = 0.5f)
    {
        return Circle(std::move(name), position, radius, false).object->Add<Body>();
    }

    static Lines Take() { return std::exchange(said, {}); }
    static Lines Step(int count = 1)
    {
        // Lines of several steps come back as one list: their order is kept, but not which step
        // they belong to.
        for (int i = 0; i < count; ++i)
            Loop::Step();
        return Take();
    }
};

// ---- Triggers

TEST_F(PhysicsTest, ContactsBeginLastAndEndInOrderForBothSides)
{
    Collider& zone = Zone("zone", {}, 2);
    zone.object->Get<Listener>()->hearsStay = true;
    Zone("b", {1, 0}, 0.5f);
    Collider& a = Zone("a", {-1, 0}, 0.1f);
    EXPECT_EQ(Take(), Lines{}); // never inside the call that switches on
    // Both sides hear of a contact, one right after the other. The circles of a and b do not reach
    // each other, so they share no line.
    EXPECT_EQ(Step(), (Lines{"zone + b", "b + zone", "zone + a", "a + zone"}));
    EXPECT_EQ(zone.Contacts().size(), 2);
    // The zone alone has hearsStay set, so the other side of each lasting contact writes nothing.
    EXPECT_EQ(Step(), (Lines{"zone = b", "zone = a"}));
    a.object->SetPosition({-3, 0});
    Zone("c", {0, 1}, 0.1f);
    // Within one step the exits come first, then the enters, then the contacts that last. The new
    // c is not reported as lasting in the step that it enters.
    EXPECT_EQ(Step(), (Lines{"zone - a", "a - zone", "zone + c", "c + zone", "zone = b"}));
    // The radius shrinks from 2 to 0.2, while b begins 0.5 away and c 0.9 away.
    zone.object->SetLocalScale(0.1f); // b and c are outside now
    EXPECT_EQ(Step(), (Lines{"zone - b", "b - zone", "zone - c", "c - zone"}));
}

TEST_F(PhysicsTest, OffAndOnIsAnExitAndAFreshEnter)
{
    Collider& zone = Zone("zone", {}, 2);
    Collider& hero = Circle("hero", {1, 0}, 0.5f, false);
    hero.object->Add<Body>();
    Step();
    // Three ways to go off and on between two steps. The hero ends where it began, but the
    // interruption must not be swallowed.
    const std::function<void()> switches[] = {
        [&] { zone.SetEnabled(false), zone.SetEnabled(true); },
        [&] { hero.SetEnabled(false), hero.SetEnabled(true); },
        [&] { hero.object->SetActive(false), hero.object->SetActive(true); },
    };
    for (const auto& offAndOn : switches) {
        offAndOn();
        EXPECT_EQ(Take(), Lines{});
        EXPECT_EQ(Step(2), (Lines{"zone - hero", "zone + hero"}));
    }
    hero.object->SetActive(false);
    // The list of contacts is up to date at once; the exit itself is heard in the next step.
    EXPECT_EQ(zone.Contacts().size(), 0);
    EXPECT_EQ(Step(), Lines{"zone - hero"});
}

TEST_F(PhysicsTest, AReusedFighterLeavesAllCirclesAndEntersOnlyTheTrueOnes)
{
    for (const char* name : {"r1", "r2", "r3", "far"}) {
        // Three ranges lie on the same spot and the fourth is 10 away, told apart by the first
        // letter of the name.
        Collider& range = Zone(name, {name[0] == 'f' ? 10.f : 0.f, 0}, 2);
        range.object->SetLayer(Layers::Find("Etc"));
        range.SetExcludes({Layers::Mask("Etc")}); // ranges don't meet each other
    }
    Body& fighter = Walker("fighter", {1, 0});
    // One line per range that the fighter stands in; it has no listener of its own.
    EXPECT_EQ(Step().size(), 3);
    fighter.object->SetActive(false);
    // Moved while inactive, so no step sees it on the way, and the old contacts have to end all
    // the same.
    fighter.object->SetPosition({10, 1});
    fighter.object->SetActive(true);
    EXPECT_EQ(Step(), (Lines{"r1 - fighter", "r2 - fighter", "r3 - fighter", "far + fighter"}));
}

TEST_F(PhysicsTest, ADestroyedColliderIsReportedWhileItCanStillBeRead)
{
    Zone("zone", {}, 2);
    Object* fighter = Circle("fighter", {1, 0}, 0.5f, true).object;
    Object* other = Circle("other", {1, 0}, 0.5f, true).object;
    Step();
    // The listener reads the name of the other object in its exit hook, so the report has to come
    // before the memory goes.
    Destroy(fighter);
    EXPECT_EQ(Step(), Lines{"zone - fighter"}); // the next delivery
    Destroy(other);
    EXPECT_EQ(Take(), Lines{});
    // Freeing delivers the exit itself if no step came first, and the step after it must not
    // report the exit again.
    World::FreeDestroyed(); // at the latest here
    EXPECT_EQ(Take(), Lines{"zone - other"});
    EXPECT_EQ(Step(), Lines{});
}

TEST_F(PhysicsTest, AnEnterHandlerMayReplaceTheWholeMap)
{
    Object& map = NewObject("map");
    Body& hero = Walker("hero", {1, 0});
    hero.object->Add<Listener>();
    Collider& door = Zone("door", {1, 1}, 1);
    Collider& trap = Zone("trap", {1, -1}, 1);
    // Makes both zones go with the map when the handler destroys it.
    for (const Collider* part : {&door, &trap})
        part->object->SetParent(&map);
    // Runs in the middle of a delivery: both zones were touched in the same step, and the trap is
    // destroyed before its turn.
    door.object->Get<Listener>()->onEnter = [&](Collider&) {
        Destroy(&map);
        Zone("new door", {20, 1}, 1);
        hero.Teleport({20, 0});
    };
    // The hero hears of the door it entered; nobody hears of the trap, which was gone by then.
    EXPECT_EQ(Step(), (Lines{"door + hero", "hero + door", "hero - door"}));
    // What the handler created and where it sent the hero count from the next step on.
    EXPECT_EQ(Step(), (Lines{"new door + hero", "hero + new door"}));
}

TEST_F(PhysicsTest, LayersExclusionsAndBodiesDecideWhoMeets)
{
    Collider& range = Zone("range", {}, 3);
    range.object->SetLayer(Layers::Find("Etc"));
    const auto stand = [](const char* name, const char* layer) -> Collider& {
        Collider& collider = Circle(name, {1, 0}, 0.5f, true);
        collider.object->SetLayer(Layers::Find(layer));
        return collider;
    };
    Collider& unit = stand("unit", "Unit");
    stand("hero", "Hero");
    stand("dragged", "Dragging");
    // None of the four has a Body, so triggers meet without one. The dragged one is missing
    // because its layer does not meet the range's.
    EXPECT_EQ(Step(), (Lines{"range + unit", "range + hero"}));
    // An exclusion on one of the two sides is enough to end the contact.
    unit.SetExcludes({Layers::Mask("Etc")});
    EXPECT_EQ(Step(), Lines{"range - unit"});
    // A change of layer takes effect on contacts that already exist.
    range.object->SetLayer(Layers::Find("Dragging"));
    EXPECT_EQ(Step(), Lines{"range - hero"});

    range.object->SetLayer(Layers::Find("Etc"));
    range.object->Add<Body>();
    // The range meets the hero again here. Its line is dropped, so that the check below is about
    // the unit alone.
    Step();
    unit.SetExcludes({});
    // Without this parent, lifting the exclusion would bring an enter. Colliders under one body do
    // not report each other.
    unit.object->SetParent(range.object); // now of the same body
    EXPECT_EQ(Step(), Lines{});
}

TEST_F(PhysicsTest, AReceiverHearsForTheCollider)
{
    Object& hero = NewObject("hero");
    hero.Add<Listener>();
    Collider& pickUp = Circle("pick-up", {}, 2, true);
    // The listener sits on the hero while the collider sits on another object, so the line below
    // carries the hero's name.
    pickUp.SetReceiver(&hero);
    Circle("coin", {1, 0}, 0.1f, true);
    EXPECT_EQ(Step(), Lines{"hero + coin"});
    // Nobody is left to hear the exit that follows, and the step has to get by without a receiver.
    Destroy(&hero);
    pickUp.SetEnabled(false);
    EXPECT_EQ(Step(), Lines{});
}

// Every pair in a moving crowd of all shapes, checked against plain comparison, with some switched off and on.
TEST_F(PhysicsTest, ACrowdReportsExactlyTheTruePairs)
{
    // Static because a local class can't use the automatic variables of the function around it.
    // Holds ordered pairs, own name first, so a contact between two keepers is in it twice.
    static std::set<std::pair<std::string, std::string>> inside;
    class Keeper : public Component
    {
    public:
        void OnTriggerEnter(Collider& own, Collider& other) override
        {
            // A second enter without an exit between would find the pair already there.
            EXPECT_TRUE(inside.emplace(own.object->name, other.object->name).second);
        }
        void OnTriggerExit(Collider& own, Collider& other) override
        {
            // An exit without its enter would erase nothing and give 0.
            EXPECT_EQ(inside.erase({own.object->name, other.object->name}), 1);
        }
    };
    // Static data outlives the test, so a repeated run would start with the pairs of the last one.
    inside.clear();
    // A fixed seed in place of real chance. The unsigned product wraps, the upper 24 bits are
    // divided by 2 to the 24th, and the fraction is scaled by most.
    uint32_t random = 7;
    const auto draw = [&](float most) {
        random = random * 1664525 + 1013904223;
        return static_cast<float>(random >> 8) / 16777216 * most;
    };
    std::vector<Collider*> crowd;
    for (int i = 0; i < 150; ++i) {
        // Every third collider is solid and the others are triggers. Every fifth then gets a size
        // and becomes a box.
        Collider& collider = Circle(std::to_string(i), {draw(20), draw(20)}, i % 50 ? 0.2f + draw(2) : 9, i % 3 > 0);
        if (i % 5 == 0)
            collider.SetSize({0.5f + draw(3), 0.5f + draw(3)});
        collider.object->SetRotation(draw(360));
        collider.object->Add<Keeper>();
        crowd.push_back(&collider);
    }
    crowd[3]->object->SetPosition({4000, -900}); // far from all others
    for (int step = 0; step < 40; ++step) {
        // A step of at most half a unit on each axis, so that contacts begin and end gradually.
        for (Collider* collider : crowd)
            collider->object->SetPosition(collider->object->Position() + Vec2{draw(1) - 0.5f, draw(1) - 0.5f});
        crowd[step]->object->SetActive(false); // it hears of no exits itself
        // The others do hear its exits and erase their own pairs; those it holds itself have to be
        // taken out by hand.
        std::erase_if(inside, [&](const auto& pair) { return pair.first == crowd[step]->object->name; });
        // Number 5, for example, goes off in step 5 and comes back in step 10. Numbers 20 to 39
        // are still off at the end.
        crowd[step / 2]->object->SetActive(true);
        Loop::Step();
        std::set<std::pair<std::string, std::string>> touching;
        for (const Collider* a : crowd)
            for (const Collider* b : crowd)
                if (const auto distance = Physics::Distance(*a, *b);
                    a != b && distance && *distance <= 0 && (a->IsTrigger() || b->IsTrigger()))
                    touching.emplace(a->object->name, b->object->name);
        ASSERT_EQ(inside, touching) << step;
    }
    // Makes sure that the crowd was dense enough for the comparison to mean something.
    EXPECT_GT(inside.size(), 500);
}

// ---- Solid bodies

TEST_F(PhysicsTest, AHeroPressedAgainstAWallNeitherEntersNorJitters)
{
    Wall({2, 0}, {1, 10}); // its face is at 1.5
    Body& hero = Walker("hero", {});
    hero.object->Add<Listener>();
    float left = 1, right = 0;
    Lines bumps;
    for (int i = 0; i < 120; ++i) {
        // Asks for a distance, not a speed, and has to be repeated in each step.
        hero.Move({0.05f, 0.01f});
        Loop::Step();
        // The way to the wall takes about 20 steps; the extremes are measured once the hero has
        // come to rest against it.
        if (i < 60)
            continue;
        left = std::min(left, hero.object->Position().x);
        right = std::max(right, hero.object->Position().x);
    }
    EXPECT_NEAR(right, 1, 0.011f); // its radius away
    EXPECT_LT(right - left, 1e-3f);
    // The wall stops x and leaves y alone: 120 steps of 0.01 make 1.2.
    EXPECT_NEAR(hero.object->Position().y, 1.2f, 0.01f); // and slides along it
    // A single line for about 100 steps of contact: a bump is reported when it begins, not while
    // it lasts.
    EXPECT_EQ(Take(), Lines{"hero ! wall"});
    // The normal points from the wall towards the listener.
    EXPECT_NEAR(hero.object->Get<Listener>()->normal.x, -1, 1e-3f);
    const Vec2 end = hero.object->Position();
    Step(30);
    EXPECT_NEAR(Distance(hero.object->Position(), end), 0, 1e-3f); // Move was for its step only
}

TEST_F(PhysicsTest, BallsKeepTheirSpeedInAClosedBox)
{
    for (const float side : {-1.f, 1.f}) {
        // The inner faces are at 5 - the centre at 5.5 less half the thickness - and a length of
        // 12 closes the corners.
        Wall({side * 5.5f, 0}, {1, 12}, 1);
        Wall({0, side * 5.5f}, {12, 1}, 1);
    }
    std::vector<Body*> balls;
    for (int i = 0; i < 10; ++i) {
        // Two rows of five, 1.5 apart along x, so no balls overlap at the start.
        balls.push_back(&Walker("ball", {static_cast<float>(i % 5) * 1.5f - 3, static_cast<float>(i / 5)}, 0.2f));
        balls.back()->object->Get<Collider>()->SetBounce(1);
        // Directions 37 degrees apart, so that the balls meet each other and the walls at many
        // angles.
        balls.back()->AddImpulse(Vec2::FromAngle(static_cast<float>(i) * 37) * 10);
    }
    Step(600);
    float energy = 0;
    for (const Body* ball : balls) {
        energy += ball->Velocity().LengthSquared();
        EXPECT_LT(std::abs(ball->object->Position().x), 5);
        EXPECT_LT(std::abs(ball->object->Position().y), 5);
    }
    // Ten balls at speed 10 give 10 * 100 = 1000. Single speeds may change when balls collide,
    // their sum of squares should not.
    EXPECT_NEAR(energy, 1000, 10);
}

TEST_F(PhysicsTest, TheHeavierPushesTheLighterAside)
{
    Body& standing = Walker("standing", {1, 0});
    // A little off the line through the other's centre, so that it can slip past instead of
    // pushing head on.
    Body& walking = Walker("walking", {0, 0.1f});
    standing.SetMass(100);
    for (int i = 0; i < 120; ++i) {
        // Both speeds are set anew in each step, so what moves the standing one is the pushing
        // within a step, not speed gathered over time.
        walking.SetVelocity({2, 0});
        standing.SetVelocity({});
        Loop::Step();
    }
    EXPECT_LT(Distance(standing.object->Position(), {1, 0}), 0.2f);
    EXPECT_GT(walking.object->Position().x, 2); // past it
}

TEST_F(PhysicsTest, AnyChangeOfATransformReachesTheBody)
{
    Object& ship = NewObject("ship");
    // The collider belongs to a child, the body to the parent above it, so the tests below move it
    // through both transforms.
    Collider& hull = Circle("hull", {}, 0.5f, false, &ship);
    Body& body = ship.Add<Body>();
    body.SetVelocity({6, 0});
    Step(10);
    // Ten steps at speed 6 cover 1 unit, which makes a step 1/60 of a second.
    EXPECT_NEAR(hull.WorldCenter().x, 1, 1e-3f);
    hull.object->SetLocalPosition({0.1f, 0});
    ship.SetPosition({0, 5});
    Wall({2.5f, 5}, {1, 1});
    Step(30); // it kept its velocity, up to the wall
    // The wall's face is at 2. The hull's radius of 0.5 and its offset of 0.1 leave the ship at
    // 1.4.
    EXPECT_NEAR(ship.Position().x, 1.4f, 0.02f);
    ship.SetLocalScale(2);
    Step(60);
    // The scale doubles both, to 1 and 0.2, so the ship is pushed back to 0.8.
    EXPECT_NEAR(ship.Position().x, 0.8f, 0.02f);
    body.SetSimulated(false);
    body.SetVelocity({6, 0});
    Step(10);
    EXPECT_NEAR(ship.Position().x, 0.8f, 0.02f);
    // The hull still lies over this point, but the colliders of a body that is not simulated are
    // not found.
    EXPECT_TRUE(Physics::At({1, 5}).empty());
}

TEST_F(PhysicsTest, SwitchingPartsOffInAnyOrderIsSafe)
{
    Wall({0, 1}, {10, 1});
    for (int i = 0; i < 8; ++i) {
        Body& body = Walker("walker", {static_cast<float>(i), 0});
        Collider& collider = *body.object->Get<Collider>();
        Step();
        // The three bits of i go through all eight combinations: body on, collider on, body
        // removed.
        body.SetEnabled(i & 1);
        collider.SetEnabled(i & 2);
        if (i & 4)
            Remove(&body);
        Physics::At({});
        // Hands the collider to the body of another walker, also in the rounds where its own body
        // is off or gone.
        collider.object->SetParent(Walker("cart", {}).object);
        Step();
        // Frees a removed body between two steps, so that both the step before and the one after
        // are tried.
        World::FreeDestroyed();
        Step();
    }
    World::Clear();
    EXPECT_TRUE(Physics::At({}).empty());
}

// ---- Questions

TEST_F(PhysicsTest, QuestionsSeeWhatTheSameCallHasDone)
{
    // Made first despite its name, which is why it leads the results that are ordered by creation.
    Collider& second = Circle("second", {}, 1, true);
    Collider& first = Wall({5, 0}, {2, 2});
    using Found = std::vector<Collider*>;
    EXPECT_EQ(Physics::At({0.5f, 0}), Found{&second});
    second.object->SetPosition({5, 0});
    // No step ran since the move; the question has to see it by itself.
    EXPECT_EQ(Physics::At({0.5f, 0}), Found{});
    EXPECT_EQ(Physics::At({5, 0}), (Found{&second, &first})); // by creation
    // Both end at x 6, which is 0.5 from the centre and within 0.51.
    EXPECT_EQ(Physics::InCircle({6.5f, 0}, 0.51f), (Found{&second, &first}));
    // The corner at {6, 1} is about 0.71 away, more than 0.6.
    EXPECT_EQ(Physics::InCircle({6.5f, 1.5f}, 0.6f), Found{}); // near the corner, not in it
    // The nearest point of this box is about 1.03 from the circle's centre, so the circle of
    // radius 1 just misses it.
    EXPECT_EQ(Physics::InBox({{5.9f, 0.5f}, {7, 2}}), Found{&first});
    second.object->SetLayer(Layers::Find("UI"));
    EXPECT_EQ(Physics::At({5, 0}, {Layers::Mask("UI")}), Found{&second});
    // A gap between surfaces, not centres: from the wall's face at 6 to the circle's edge at 7.
    EXPECT_FLOAT_EQ(Physics::Distance(first, Circle("third", {8, 0}, 1, false)).value(), 1);
    second.SetEnabled(false);
    EXPECT_FALSE(Physics::Distance(first, second));
    EXPECT_EQ(Physics::At({5, 0}), Found{&first});
}

TEST_F(PhysicsTest, QuestionsChangeNothing)
{
    // A crowd in a box, with all that code may do to it between two steps.
    const auto play = [](bool asks) {
        for (const float side : {-1.f, 1.f}) {
            Wall({side * 4.5f, 0}, {1, 10}, 1);
            Wall({0, side * 4.5f}, {10, 1});
        }
        std::vector<Body*> crowd;
        // The spacing of 0.9 is less than two radii, so neighbours overlap from the start and push
        // each other apart.
        for (int i = 0; i < 40; ++i)
            crowd.push_back(&Walker("", {static_cast<float>(i % 8) * 0.9f - 3, static_cast<float>(i / 8) * 0.9f - 2}));
        Vec2 sum;
        const auto ask = [&] {
            if (asks)
                Physics::Distance(*crowd[0]->object->Get<Collider>(), *crowd[1]->object->Get<Collider>());
        };
        for (int step = 0; step < 200; ++step) {
            // The integer division keeps a heading for 20 steps, then turns all of them by 40
            // degrees.
            for (int i = 0; i < 40; ++i)
                crowd[i]->SetVelocity(Vec2::FromAngle(static_cast<float>(i * 71 + step / 20 * 40)) * 3);
            // Both factors go through the whole crowd in 40 steps; in every tenth step one and
            // other are the same body.
            Object& one = *crowd[step * 7 % 40]->object;
            Object& other = *crowd[step * 11 % 40]->object;
            const Vec2 place = one.Position();
            // A detour through the middle: with asks set, the question sees the body there, though
            // no step ever does.
            one.SetPosition({});
            ask();
            other.SetPosition(other.Position() * 0.9f);
            one.SetPosition(place * 0.9f);
            other.SetLayer(Layers::Find("UI"));
            ask();
            other.SetLayer(0);
            one.Get<Collider>()->SetEnabled(false);
            other.SetLocalScale(2);
            ask();
            one.Get<Collider>()->SetEnabled(true);
            // Leaves the body at half size after even steps and at full size after odd ones.
            other.SetLocalScale(step % 2 ? 1 : 0.5f);
            Loop::Step();
            for (const Body* body : crowd)
                sum += body->object->Position() * static_cast<float>(step);
        }
        // Clears the world, so that the second play starts from the same state as the first.
        Loop::Reset();
        return sum;
    };
    // Compared exactly, since even a difference in rounding would mean that a question had an
    // effect.
    EXPECT_EQ(play(false), play(true));
}

TEST_F(PhysicsTest, ShapesFollowScaleTurnAndMirror)
{
    Object& root = NewObject("root");
    root.SetLocalScale({-3, 2});
    Collider& circle = Circle("circle", {}, 1, true, &root);
    // A circle stays round under an uneven scale and takes the larger factor without its sign,
    // here 3. A world radius of 6 is then stored as 2.
    EXPECT_FLOAT_EQ(circle.WorldRadius(), 3);
    circle.SetWorldRadius(6);
    EXPECT_FLOAT_EQ(circle.Radius(), 2);
    // Otherwise it would lie over the points asked for below and answer in place of the box.
    circle.SetEnabled(false);

    Collider& box = Circle("box", {}, 1, true, &root);
    box.SetWorldSize({6, 2});
    // Each axis is divided by its own factor, sign aside: 6 / 3 and 2 / 2.
    EXPECT_EQ(box.Size(), (Vec2{2, 1}));
    box.SetOffset({1, 0}); // 3 to the left in the mirror
    // The box now covers x from -6 to 0 and y from -1 to 1.
    EXPECT_FALSE(Physics::At({-5.9f, 0.9f}).empty());
    EXPECT_TRUE(Physics::At({0.1f, 0}).empty());
    root.SetLocalScale(0.f);
    EXPECT_TRUE(Physics::At({}).empty()); // nothing is left to touch
}

TEST_F(PhysicsTest, CastsGiveTheSurfaceThatIsMet)
{
    Collider& wall = Wall({5, 0}, {2, 2});
    Collider& ball = Circle("ball", {9, 0}, 1, false);
    Collider& zone = Circle("zone", {2, 0}, 0.5f, true);
    std::array<Physics::Hit, 2> hits;
    // The direction's length of 2 does not matter: distances are in world units, and triggers are
    // left out unless asked for.
    ASSERT_EQ(Physics::CastCircle(hits, {}, 0.5f, {2, 0}, 20), 2);
    EXPECT_EQ(hits[0].collider, &wall);
    // How far the centre travels: the face at 4 less the radius 0.5. For the ball it is 9 - 1 -
    // 0.5 = 7.5.
    EXPECT_NEAR(hits[0].distance, 3.5f, 1e-5f);
    EXPECT_NEAR(hits[0].normal.x, -1, 1e-5f);
    EXPECT_NEAR(hits[0].point.x, 4, 1e-5f);
    EXPECT_EQ(hits[1].collider, &ball);
    EXPECT_NEAR(hits[1].distance, 7.5f, 1e-5f);
    // With triggers there are three in the way but room for two hits; the nearest come first.
    ASSERT_EQ(Physics::CastCircle(hits, {}, 0.5f, {1, 0}, 20, Physics::kAllLayers, true), 2);
    EXPECT_EQ(hits[0].collider, &zone);
    EXPECT_EQ(Physics::CastCircle(hits, {}, 0.5f, {1, 0}, 3.4f), 0);

    // Past a corner by less than the radius; and along a wall that it touches: not against the way.
    ASSERT_EQ(Physics::CastCircle(hits, {0, 1.3f}, 0.5f, {1, 0}, 5), 1);
    // The centre passes 0.3 above the corner at {4, 1}. It touches when it is sqrt(0.25 - 0.09) =
    // 0.4 before it, at 3.6, and the normal's y is 0.3 / 0.5.
    EXPECT_NEAR(hits[0].distance, 3.6f, 1e-4f);
    EXPECT_NEAR(hits[0].normal.y, 0.6f, 1e-4f);
    ASSERT_EQ(Physics::CastCircle(hits, {5, 1.5f}, 0.5f, {1, 0}, 0.1f), 1);
    // It rests on the top of the wall at the start, so the distance is 0 and the normal points up,
    // away from the wall.
    EXPECT_EQ(hits[0].distance, 0);
    EXPECT_NEAR(hits[0].normal.y, 1, 1e-4f);

    // Unlike the circle cast, a ray meets triggers without being asked to.
    const auto hit = Physics::Ray({}, {0.1f, 0}, 20);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->collider, &zone);
    EXPECT_NEAR(hit->distance, 1.5f, 1e-5f);
    EXPECT_FALSE(Physics::Ray({}, {0, 1}, 20));
}

TEST_F(PhysicsTest, TheSameBeginningGivesTheSameCourse)
{
    std::vector<Vec2> courses[2];
    for (auto& course : courses) {
        // The second round has to begin with an empty world, like the first.
        World::Clear();
        std::vector<Body*> crowd;
        for (int i = 0; i < 60; ++i)
            crowd.push_back(&Walker("walker", {static_cast<float>(i % 8), static_cast<float>(i / 8)}));
        for (int step = 0; step < 200; ++step) {
            for (Body* body : crowd)
                body->SetVelocity((Vec2{3, 3} - body->object->Position()).Normalized());
            Loop::Step();
            // Takes numbers 0 to 9 out one by one, in steps 0 to 180, so that removal is part of
            // the course.
            if (step % 20 == 0)
                crowd[step / 20]->object->SetActive(false);
        }
        for (const Body* body : crowd)
            course.push_back(body->object->Position());
    }
    // Exact equality of the final places, including those of the walkers that were switched off.
    EXPECT_EQ(courses[0], courses[1]);
}

TEST_F(PhysicsTest, ABodyNoLongerSimulatedMayBeMovedAtOnce)
{
    Object& object = NewObject("Figure");
    Body& body = object.Add<Body>();
    object.Add<Collider>().SetRadius(1);
    // Lets physics take the body in first, so that there is an old place it could be put back to.
    Loop::Step();
    body.SetSimulated(false);
    object.SetPosition({3, 0});
    Loop::Step();
    EXPECT_EQ(object.Position(), (Vec2{3, 0}));
    // Asks on all layers, so an empty answer does not come from the layer of the object.
    EXPECT_TRUE(Physics::At({3, 0}, LayerMask{~0u}).empty());
}

} // namespace
