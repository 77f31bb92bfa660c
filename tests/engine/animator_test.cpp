/*
 * Tests how an Animator plays a template's clips: tracks that change an object, events that call
 * operations, and the ways one state follows another. The fixture gives each test a new fighter; a
 * test usually starts a clip with Play and then steps the loop. What the clips call ends up as
 * words in one shared string. Reading it with Heard also empties it, so a check sees just what
 * came since the last reading.
 */
#include "engine/animation/animator.h"
#include "engine/drawing/sprite.h"
#include "engine/engine.h"
#include "engine/physics/physics.h"
#include "engine/templates/template.h"
#include "engine/time/loop.h"

#include <gtest/gtest.h>

namespace {

std::string heard; // outlives its fighters

class Listener final : public Component
{
public:
    std::function<void()> onHit;

    // Makes Hit and Say known by name, so that a clip can write call="Hit" or onEnd="Say(end)".
    static void Describe(TypeBuilder<Listener>& type) { OPERATIONS(type, Hit, Say); }
    void Hit()
    {
        // Written before the callback runs, because the callback may destroy this very component.
        heard += "hit ";
        if (onHit)
            onHit();
    }
    void Say(const std::string& word) { heard += word + " "; }

    void OnTriggerEnter(Collider&, Collider&) override { heard += "enter "; }
    void OnTriggerExit(Collider&, Collider&) override { heard += "exit "; }
};

// Set stands first, yet a fighter starts in Idle. The tracks build on the own values of "look":
// scale keys multiply its 0.5, position keys are added to its 0,3.
constexpr const char* kFighter = R"xml(<Object>
  <Listener/>
  <Animator>
    <Clip name="Set" seconds="0.1" next="Idle"/>
    <Clip name="Idle" seconds="1" loop="true">
      <Track of="look" scale="1; 2" position="0,0; 0,1" ease="linear"/>
      <Go to="Happy" when="Happy"/>
    </Clip>
    <Clip name="Happy" seconds="1"><Track of="look" rotation="0; 90" ease="linear"/></Clip>
    <Clip name="Attack" seconds="0.5" speed="Speed" next="Idle" onEnd="Say(end)">
      <Track of="look" alpha="0.5" sprite="Circle; Ring"/>
      <Event at="0.1" call="Say(a)"/>
      <Event at="0.2" call="Hit"/>
      <Event at="0.3" call="Say(b)"/>
    </Clip>
    <Clip name="Fast" seconds="0.01" loop="true"><Event at="0.005" call="Hit"/></Clip>
    <Clip name="Off" seconds="0.2" onEnd="HideObject"/>
  </Animator>
  <Object name="look" position="0,3" scale="0.5"><Sprite sprite="Slime"/></Object>
</Object>)xml";

class AnimatorTest : public testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        // Types and template must be ready before the first fixture is built, since its members
        // already call Instantiate.
        RegisterEngineTypes();
        Types::Add<Listener>();
        Templates::Define("Fighter", kFighter);
    }
    ~AnimatorTest() override
    {
        Loop::Reset();
        heard.clear();
    }

    static void Run(float seconds)
    {
        // Rounded, because the float product may lie just beside a whole number: 0.15 seconds make
        // 9 frames.
        for (int frame = 0; frame < Round(seconds * 60); ++frame)
            Loop::Step();
    }
    static std::string Heard() { return std::exchange(heard, ""); }

    // Must stay above the three references: members are initialised in this order, and those look
    // into the fighter.
    const Ref<Object> fighter = Instantiate("Fighter");
    Animator& animator = *fighter->Get<Animator>();
    Listener& listener = *fighter->Get<Listener>();
    Object& look = *fighter->Find("look");
};

TEST_F(AnimatorTest, TheTemplateHasNoFault)
{
    for (const Problem& problem : Templates::Check("Fighter"))
        ADD_FAILURE() << problem.text;
}

TEST_F(AnimatorTest, TracksStartFromTheTemplateAndLetGo)
{
    EXPECT_EQ(animator.Current(), "Idle");
    // In a loop the way back to the first key takes its share of the time. With two keys the
    // second is reached at 0.5 seconds and the first again at 1, so at 0.75 the offset is 0.5 and
    // y is 3 + 0.5.
    Run(0.5f);
    EXPECT_NEAR(look.LocalScale().x, 1, 1e-3f); // twice its own 0.5
    EXPECT_NEAR(look.LocalPosition().y, 4, 1e-3f);
    Run(0.25f);
    EXPECT_NEAR(look.LocalPosition().y, 3.5f, 1e-3f); // on its way back to the first key

    // Attack has no scale or position track, so both return to the template's values at once,
    // without a step.
    animator.Play("Attack");
    EXPECT_EQ(look.LocalScale(), (Vec2{0.5f, 0.5f}));
    EXPECT_EQ(look.LocalPosition(), (Vec2{0, 3}));
    const Sprite& sprite = *look.Get<Sprite>();
    EXPECT_FLOAT_EQ(sprite.color.a, 0.5f);
    Run(0.3f);
    EXPECT_EQ(sprite.sprite.Name(), "Ring");
    Run(0.3f);
    EXPECT_EQ(sprite.sprite.Name(), "Slime");
    EXPECT_FLOAT_EQ(sprite.color.a, 1);

    look.SetLocalScale(3); // what code sets is the new measure
    // Attack ended 0.1 seconds before, so Idle is now about 0.5 seconds in, where its scale key is
    // 2: 3 * 2 = 6.
    Run(0.4f);
    EXPECT_NEAR(look.LocalScale().x, 6, 0.1f);
}

TEST_F(AnimatorTest, EventsComeOnceAndInOrder)
{
    animator.Play("Attack");
    EXPECT_EQ(Heard(), ""); // never inside the call
    Run(0.15f);
    EXPECT_EQ(Heard(), "a ");
    EXPECT_NEAR(animator.Progress(), 0.3f, 1e-3f);
    Run(1);
    EXPECT_EQ(Heard(), "hit b end ");
    EXPECT_EQ(animator.Current(), "Idle");

    animator.SetFloat("Speed", 100);
    animator.Play("Attack");
    // One frame now covers 100 / 60, about 1.67 seconds of clip, more than its whole 0.5.
    Loop::Step();
    EXPECT_EQ(Heard(), "a hit b end ");

    animator.Play("Fast"); // three rounds in two frames
    // Two frames are 0.033 seconds, and the event falls at 0.005, 0.015 and 0.025.
    Run(2.0f / 60);
    EXPECT_EQ(Heard(), "hit hit hit ");
}

TEST_F(AnimatorTest, AnEventThatChangesTheStateEndsTheOldClip)
{
    // Destroy has to come last: animator and listener are plain references and dead after it,
    // while the Ref can still be asked.
    for (const auto& change : std::vector<std::function<void()>>{
             [&] { animator.Play("Idle"); },
             [&] {
                 fighter->SetActive(false);
                 fighter->SetActive(true);
             },
             [&] { Destroy(fighter); },
         }) {
        listener.onHit = change;
        animator.Play("Attack");
        Loop::Step(0.05f);
        // Goes from 0.05 to 0.35, past a, Hit and b. Hit changes the state at 0.2, so b is not
        // heard although its time has come too.
        Loop::Step(0.3f);
        ASSERT_EQ(Heard(), "a hit ");
        if (fighter) {
            EXPECT_EQ(animator.Current(), "Idle");
            Run(0.5f);
            EXPECT_EQ(Heard(), "");
        }
    }
}

TEST_F(AnimatorTest, StatesFollowByThemselvesAndByParameters)
{
    animator.Play("Set");
    Run(0.15f);
    EXPECT_EQ(animator.Current(), "Idle");
    EXPECT_TRUE(animator.Loops());
    animator.Play("Nowhere");
    EXPECT_EQ(animator.Current(), "Idle");
    animator.SetBool("Happy", true);
    Run(1.5f);
    EXPECT_EQ(animator.Current(), "Happy");
    EXPECT_GE(animator.Progress(), 1); // holds its end
    EXPECT_NEAR(look.LocalRotation(), 90, 1e-3f);
}

TEST_F(AnimatorTest, EachActivationBeginsAnew)
{
    animator.Play("Off");
    Run(0.3f);
    EXPECT_FALSE(fighter->ActiveSelf());
    animator.Play("Attack"); // nobody hears it
    fighter->SetActive(true);
    EXPECT_EQ(animator.Current(), "Idle");
}

TEST_F(AnimatorTest, RealTimeGoesOnWhileTheGameStands)
{
    const Ref<Object> other = Instantiate("Fighter");
    Animator& popup = *other->Get<Animator>();
    popup.realTime = true;
    // Kept in a variable so that the stop lasts through the run below.
    const Time::Request stop = Time::Stop();
    popup.Play("Attack");
    animator.Play("Attack");
    Run(1);
    EXPECT_EQ(Heard(), "a hit b end "); // only the popup
}

// A sweep of a thousandth of a second still meets what stands there, once.
TEST_F(AnimatorTest, ATriggerStaysOnForAPhysicsStep)
{
    // Frames end at about 0.017 and 0.033 seconds, so the keys at 0.03 and 0.031 both fall inside
    // one frame and no frame ends with the collider on.
    Templates::Define("Sweeper", R"xml(<Object layer="Unit">
      <Animator>
        <Clip name="Idle" seconds="1"/>
        <Clip name="Attack" seconds="0.1" next="Idle">
          <Track of="." component="Collider" enabled="false; 0.03: true; 0.031: false"/>
        </Clip>
      </Animator>
      <Listener/>
      <Collider circle="1" trigger="true" enabled="false"/>
    </Object>)xml");
    Object& target = NewObject("target");
    target.SetLayer(Layers::Find("Unit"));
    target.Add<Collider>().SetRadius(1);
    const Ref<Object> sweeper = Instantiate("Sweeper");
    // The second round shows that a sweep leaves the collider ready for the next.
    for (int sweep = 0; sweep < 2; ++sweep) {
        sweeper->Get<Animator>()->Play("Attack");
        Run(0.2f);
        EXPECT_EQ(Heard(), "enter exit ");
    }
    EXPECT_FALSE(sweeper->Get<Collider>()->Enabled());
}

TEST_F(AnimatorTest, TheCheckFindsWhatClipsNameInVain)
{
    for (const auto& [clip, fault] : {
             std::pair{R"(<Clip name="A" next="B"/>)", "there is no state B"},
             {R"(<Clip name="A"><Event at="0" call="Nobody"/></Clip>)", "nobody here has the operation Nobody"},
             {R"(<Clip name="A"><Track of="arm" rotation="1"/></Clip>)", "there is no \"arm\""},
             {R"(<Clip name="A"><Track color="red"/></Clip>)", "has nothing with color"},
             {R"(<Clip name="A"><Track scale="1; big"/></Clip>)", "cannot read \"big\""},
             {R"(<Clip name="A"><Track scale="1; 0.5:"/></Clip>)", "cannot read \"\""},
             {R"(<Clip name="A"><Track wobble="1"/></Clip>)", "a track has no wobble"},
             {R"(<Clip name="A" seconds="0"/>)", "seconds: cannot read"},
             {R"(<Clip name="A" like="Nothing/A"/>)", "there is no clip Nothing/A"},
         }) {
        // Defines the same name anew each round, so the check sees only the current clip.
        Templates::Define("Faulty", "<Object><Animator>" + std::string(clip) + "</Animator></Object>");
        const std::vector<Problem> problems = Templates::Check("Faulty");
        ASSERT_FALSE(problems.empty()) << clip;
        EXPECT_NE(problems[0].text.find(fault), std::string::npos) << problems[0].text;
    }
}

} // namespace
