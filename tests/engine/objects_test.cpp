/*
 * Checks the life of objects and components: the order of their hooks, what destroying, removing,
 * switching and copying do in the middle of a hook, and how transforms follow a parent. Talkers
 * append a line for each hook to one shared list, and a test compares that list with the exact
 * sequence it expects. Creating a Talker already reports, so tests call Take to drop those lines
 * before the part they look at. Frame runs one round of hooks and then frees what was destroyed in
 * it.
 */
#include "engine/device/log.h"
#include "engine/objects/world.h"
#include "engine/templates/template.h"

#include <gtest/gtest.h>

namespace {

std::vector<std::string> said; // what the hooks below report, in order

// Reports its hooks and does what a test tells it to inside one of them.
class Talker : public Component
{
public:
    std::function<void(const std::string& hook)> inside;

    void OnCreated() override { Say("created"); }
    void OnEnabled() override { Say("enabled"); }
    void OnFirstFrame() override { Say("first"); }
    void OnFrame() override { Say("frame"); }
    void OnDisabled() override { Say("disabled"); }
    void OnRemoved() override { Say("removed"); }

private:
    // Writes the line before calling inside, so whatever the test does there is listed after the
    // hook that caused it.
    void Say(const std::string& hook)
    {
        said.push_back(object->name + " " + hook);
        if (inside)
            inside(hook);
    }
};

using Lines = std::vector<std::string>;

class Objects : public testing::Test
{
protected:
    void SetUp() override { said.clear(); }
    void TearDown() override { World::Clear(); }

    static Talker& Make(std::string name, Object* parent = nullptr)
    {
        return NewObject(std::move(name), parent).Add<Talker>();
    }
    // Empties the list as it returns it, so each check sees just what happened since the last one.
    static Lines Take() { return std::exchange(said, {}); }
    static void Frame()
    {
        // Freeing comes after the hooks, so a component destroyed in one of them can still finish
        // it.
        World::Run(World::Stage::Frame);
        World::FreeDestroyed();
    }
};

TEST_F(Objects, DestroyedFromItsOwnHookFinishesAndIsFreedAfterTheFrame)
{
    Talker& parent = Make("parent");
    Talker& child = Make("child", parent.object);
    Ref<Talker> childRef = child;
    bool finished = false;
    child.inside = [&](const std::string& hook) {
        // Destroying runs further hooks of the same child, which come through here too and must
        // not start it again.
        if (hook != "frame")
            return;
        Destroy(parent.object);
        // The second call must change nothing: each disabled and removed line is expected once.
        Destroy(parent.object);
        // A Ref reads as empty as soon as its target is destroyed, although the memory stays until
        // the end of Frame.
        EXPECT_FALSE(childRef);
        EXPECT_EQ(child.object->name, "child"); // its memory is still good
        finished = true;
    };
    Take();
    Frame();
    EXPECT_TRUE(finished);
    // Disabling goes from parent to child, removal from child to parent.
    EXPECT_EQ(Take(), (Lines{"parent first", "child first", "parent frame", "child frame", "parent disabled",
                             "child disabled", "child removed", "parent removed"}));
}

TEST_F(Objects, SwitchingRunsTheHooksOfTheWholeTreeInsideTheCall)
{
    Talker& parent = Make("parent");
    Make("child", parent.object);
    Take();
    parent.object->SetActive(false);
    parent.object->SetActive(true);
    EXPECT_EQ(Take(), (Lines{"parent disabled", "child disabled", "parent enabled", "child enabled"}));
}

TEST_F(Objects, SwitchedOffFromItsOwnEnabledHookStaysBalanced)
{
    Talker& parent = Make("parent");
    Make("child", parent.object);
    parent.object->SetActive(false);
    // Switches the tree off while it is being switched on. The child's turn has not come by then,
    // so it must report neither enabled nor disabled.
    parent.inside = [&](const std::string& hook) {
        if (hook == "enabled")
            parent.object->SetActive(false);
    };
    Take();
    parent.object->SetActive(true);
    EXPECT_EQ(Take(), (Lines{"parent enabled", "parent disabled"}));
    EXPECT_FALSE(parent.object->ActiveSelf());
}

TEST_F(Objects, RemovedBeforeItsFirstFrameNeverStarts)
{
    Talker& talker = Make("a");
    Remove(&talker);
    EXPECT_EQ(talker.object->Get<Talker>(), nullptr);
    Frame();
    // No "first" line, yet each hook that did run has its counterpart: created with removed,
    // enabled with disabled.
    EXPECT_EQ(Take(), (Lines{"a created", "a enabled", "a disabled", "a removed"}));
}

TEST_F(Objects, CopyOfAnInactiveRowIsCreatedButNotEnabled)
{
    Talker& row = Make("row");
    row.object->SetActive(false);
    Take();
    // The copy takes over the inactive state along with the name, so its enabled hook waits for
    // SetActive.
    const Ref<Object> copy = Instantiate(*row.object);
    EXPECT_EQ(Take(), Lines{"row created"});
    copy->SetActive(true);
    EXPECT_EQ(Take(), Lines{"row enabled"});
}

class SecondTalker : public Talker
{
};

// As previews do with the parts that would make a fighter act.
class Stripper : public Component
{
public:
    void OnCreated() override
    {
        // Runs while the object is still being created, so the list of components changes under
        // the loop that calls their hooks.
        Remove(object->Get<Talker>());
        Remove(this);
    }
};

TEST_F(Objects, PartsRemovedWhileTheirObjectIsCreatedLeaveTheOthersWhole)
{
    // The template below names these types, so they are registered before it is used.
    Types::Add<Stripper, Talker, SecondTalker>();
    Templates::Define("Preview", "<Object name=\"a\"><Stripper/><Talker/><SecondTalker/></Object>");
    const Ref<Object> preview = Instantiate("Preview");
    // One pair of lines for two talkers: the removed one was never created, so it reports nothing,
    // not even its removal.
    EXPECT_EQ(Take(), (Lines{"a created", "a enabled"}));
    Destroy(preview);
    World::FreeDestroyed();
    EXPECT_EQ(Take(), (Lines{"a disabled", "a removed"}));
}

class EarlyTalker : public Talker
{
public:
    // A lower order runs earlier: this one is added last below and still comes before the plain
    // talkers.
    static void Describe(TypeBuilder<EarlyTalker>& type) { type.Base<Talker>().Order(-1); }
};

TEST_F(Objects, HooksRunByOrderThenByAgeAndWhatJoinsWaitsForTheNextFrame)
{
    Talker& first = Make("first");
    Make("second");
    NewObject("early").Add<EarlyTalker>();
    Frame();
    first.inside = [&first](const std::string& hook) {
        if (hook == "frame")
            Make("late", first.object);
        first.inside = nullptr;
    };
    Take();
    Frame();
    EXPECT_EQ(Take(), (Lines{"early frame", "first frame", "late created", "late enabled", "second frame"}));
    Frame();
    // The newcomer's first-frame hook runs ahead of all frame hooks, even the early one; its own
    // frame hook comes last, as it is the youngest.
    EXPECT_EQ(Take(), (Lines{"late first", "early frame", "first frame", "second frame", "late frame"}));
}

TEST_F(Objects, AFailingHookCostsTheOthersNothing)
{
    Lines mistakes;
    // Keeps the previous handler, which is put back before the ASSERT below, since a failing
    // ASSERT leaves the function and the lambda refers to a local list.
    const auto fail = std::exchange(Log::onMistake, [&](const std::string& text) { mistakes.push_back(text); });
    Talker& first = Make("first");
    Make("second");
    Take();
    const Ref<Talker> nothing;
    // Using an empty Ref makes the hook fail after its line is written, so the list still shows
    // "first first" and "first frame".
    first.inside = [&](const std::string&) { nothing->OnFrame(); };
    Frame();
    EXPECT_EQ(Take(), (Lines{"first first", "second first", "first frame", "second frame"}));
    first.inside = nullptr;
    Frame();
    EXPECT_EQ(Take(), (Lines{"first frame", "second frame"}));
    Log::onMistake = fail;
    // The hook failed twice, in the first-frame and in the frame round, but with the same text.
    ASSERT_EQ(mistakes.size(), 1u); // the same again and again
    EXPECT_NE(mistakes[0].find("\"first\": there is no Talker"), std::string::npos) << mistakes[0];
}

TEST_F(Objects, InstanceOfAnOldSceneGivesWayToTheNewOne)
{
    static SceneInstance<Talker> instance;
    Talker& old = Make("old");
    instance.Set(&old);
    // The old object is freed only after the new one has been set; its end must not clear the
    // instance.
    Destroy(old.object);
    Talker& fresh = Make("new");
    instance.Set(&fresh);
    World::FreeDestroyed();
    EXPECT_EQ(instance, &fresh);
    Destroy(fresh.object);
    EXPECT_FALSE(instance);
}

TEST_F(Objects, PlacesFollowTheirParents)
{
    Object& parent = NewObject("parent");
    Object& child = NewObject("child", &parent);
    parent.SetPosition({10, 0});
    parent.SetRotation(90);
    parent.SetLocalScale(2);
    child.SetLocalPosition({1, 0});
    // The local {1, 0} is doubled to {2, 0}, turned by 90 degrees to {0, 2} and moved by {10, 0},
    // which gives {10, 2}.
    EXPECT_NEAR(child.Position().x, 10, 1e-5);
    EXPECT_NEAR(child.Position().y, 2, 1e-5);

    // Leaving the parent keeps the place in the world, so the parent's scale and turn move into
    // the child's own values.
    child.SetParent(nullptr);
    EXPECT_NEAR(child.Position().y, 2, 1e-5);
    EXPECT_NEAR(child.LocalScale().x, 2, 1e-5);
    EXPECT_NEAR(child.Rotation(), 90, 1e-4);

    child.SetParent(&parent);
    parent.SetMirrored(true);
    // Mirroring flips the parent's x axis before the turn, so {2, 0} becomes {-2, 0} and then {0,
    // -2}.
    EXPECT_NEAR(child.Position().y, -2, 1e-5);
    child.LookAlong({0, 1});
    EXPECT_NEAR(child.World().x.Normalized().y, 1, 1e-5);
    // The mirror is kept apart from the scale, which stays positive.
    EXPECT_EQ(parent.LocalScale(), (Vec2{2, 2}));
}

} // namespace
