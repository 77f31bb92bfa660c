/*
 * Checks whom the event manager calls, in which order and how often. Listeners append their name
 * and the two arguments to one shared string, so the result of Raise shows the whole course of a
 * dispatch. Further tests change the handlers during a dispatch, let one throw, or destroy a
 * component that is still waiting for its turn.
 */
#include "core/events/event_manager.h"
#include "engine/device/log.h"
#include "engine/objects/world.h"

#include <gtest/gtest.h>

namespace {

const auto& kEvent = UEventType::WaveChanged;

struct Listener
{
    std::string name;
    std::string* heard;
    std::function<void()> then;

    // Both numbers go into one: wave 7 and final wave 9 make "a79" for the listener a.
    void OnEvent(int wave, int finalWave)
    {
        *heard += name + std::to_string(wave * 10 + finalWave);
        if (then)
            then();
    }
    void OnOther() { *heard += name + "other"; }
};

class EventBus : public testing::Test
{
protected:
    std::string heard;
    Listener a{"a", &heard, {}}, b{"b", &heard, {}};

    // The manager outlives the fixture, while the listeners are its members, so their handlers
    // must go first.
    void TearDown() override { EventManager::Initialize(); }
    void Add(Listener& listener) { EventManager::Add_Event(kEvent, &listener, &Listener::OnEvent); }
    void Remove(Listener& listener) { EventManager::Remove_Event(kEvent, &listener, &Listener::OnEvent); }
    std::string Raise()
    {
        heard.clear();
        EventManager::Invoke_Event(kEvent, 7, 9);
        return heard;
    }
};

TEST_F(EventBus, SoleHandlerIsAddedOnceOthersAsOftenAsAsked)
{
    // While a is alone, adding it again changes nothing. Once b is there, the same handler gets a
    // second entry.
    Add(a);
    Add(a);
    EXPECT_EQ(Raise(), "a79");
    Add(b);
    Add(a);
    EXPECT_EQ(Raise(), "a79b79a79");
    Remove(a); // the last one
    EXPECT_EQ(Raise(), "a79b79");
    // A handler is found by object and method together, so this one matches none and nothing is
    // removed.
    EventManager::Remove_Event(kEvent, &a, &Listener::OnOther);
    EXPECT_EQ(Raise(), "a79b79");
    EventManager::Initialize();
    EXPECT_EQ(Raise(), "");
}

TEST_F(EventBus, WhoComesToThePlaceOfAnotherHears)
{
    struct Guest : Referable
    {
        int heard = 0;
        void OnEvent() { ++heard; }
    };
    std::optional<Guest> guest;
    for (int i = 0; i < 2; ++i) {
        // The second round destroys the first guest and builds another at the same address. It
        // must not be taken for the one added before, nor be called for both.
        guest.emplace();
        EventManager::Add_Event(kEvent, &*guest, &Guest::OnEvent);
    }
    Raise();
    EXPECT_EQ(guest->heard, 1);
}

TEST_F(EventBus, ChangesDuringADispatchCountFromTheNextOn)
{
    Listener c{"c", &heard, {}};
    Add(a);
    Add(b);
    // The running dispatch keeps to the handlers it began with: b is still called and c not yet.
    // The action then clears itself, so the second dispatch makes no changes.
    a.then = [&] {
        Remove(b);
        Add(c);
        a.then = nullptr;
    };
    EXPECT_EQ(Raise(), "a79b79");
    EXPECT_EQ(Raise(), "a79c79");
}

TEST_F(EventBus, OthersHearWhenAHandlerFails)
{
    std::vector<std::string> mistakes;
    const auto fail = std::exchange(Log::onMistake, [&](const std::string& text) { mistakes.push_back(text); });
    Add(a);
    Add(b);
    a.then = [] { throw std::runtime_error("expected by the test"); };
    EXPECT_EQ(Raise(), "a79b79");
    // The replacement refers to a local list, so it must not stay behind.
    Log::onMistake = fail;
    EXPECT_EQ(mistakes, std::vector<std::string>{"A handler of WaveChanged failed: expected by the test"});
}

class Widget : public Component
{
public:
    int heard = 0;
    void OnEvent(Component* other)
    {
        ++heard;
        Destroy(other->object);
    }
};

TEST_F(EventBus, DestroyedComponentsHearNothing)
{
    auto& first = NewObject("first").Add<Widget>();
    auto& second = NewObject("second").Add<Widget>();
    EventManager::Add_Event(UEventType::ButtonClicked, &first, &Widget::OnEvent);
    EventManager::Add_Event(UEventType::ButtonClicked, &second, &Widget::OnEvent);
    // The first widget destroys the second's object while the event is on its way. Unlike a
    // handler that was merely removed, the second is no longer called.
    EventManager::Invoke_Event(UEventType::ButtonClicked, &second);
    EXPECT_EQ(first.heard, 1);
    EXPECT_EQ(second.heard, 0);
    World::Clear();
}

} // namespace
