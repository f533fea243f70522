/*
 * Checks when component callbacks run and what they may do to the scene meanwhile. Recorders
 * append their name and a letter to the shared string calls, a frame or a change to an object sets
 * callbacks off, and Taken returns the text and empties it for the next step. Through react a
 * recorder can destroy, switch or create things from inside a callback. The last tests tie
 * routines and event listeners to the same lifetimes.
 */
#include "engine/scene/component.h"

#include <functional>
#include <stdexcept>

#include "scene_rig.h"

namespace ZoMobile {

namespace {
std::string calls;

/// Writes down its callbacks as letters, and does on each what it was told.
struct Recorder : Component {
    std::string name;
    std::function<void(char)> react;
    // The letter is written before the reaction runs, so whatever the reaction causes stands after
    // it.
    void Note(char letter) {
        calls += name + letter;
        if (react) react(letter);
    }
    void OnCreated() override { Note('c'); }
    void OnEnabled() override { Note('e'); }
    void OnStarted() override { Note('s'); }
    void OnFrame() override { Note('f'); }
    void OnAfterAnimation() override { Note('a'); }
    void OnDisabled() override { Note('d'); }
    void OnDestroyed() override { Note('x'); }
    void OnQuit() override { Note('q'); }
};

// On an active object Add already runs OnCreated and OnEnabled, before the name is set, so those
// letters appear without a name.
Recorder& Record(const std::string& name, SceneObject* parent = nullptr) {
    auto& recorder = SceneObject::Make(name, parent).Add<Recorder>();
    recorder.name = name;
    return recorder;
}

std::string Taken() { return std::exchange(calls, ""); }

struct Callbacks : SceneTest {
    Callbacks() { calls.clear(); }
};

template <int Number>
struct Ordered : Component {
    static constexpr int AfterAnimationOrder = Number;

private:  // a callback may be private, and is found all the same
    void OnAfterAnimation() override { calls += std::to_string(Number); }
};
}  // namespace

TEST_F(Callbacks, RunInTheirOrderInsideTheCallsThatCauseThem) {
    Recorder& recorder = Record("");
    EXPECT_EQ(Taken(), "ce");
    Frame();
    EXPECT_EQ(Taken(), "sfa");
    recorder.SetEnabled(false);
    EXPECT_EQ(Taken(), "d");
    Frame();
    // Turning the object off adds no second d to a disabled component, and enabling it on an
    // inactive object waits for SetActive.
    recorder.Owner().SetActive(false);
    recorder.SetEnabled(true);
    EXPECT_EQ(Taken(), "");
    recorder.Owner().SetActive(true);
    EXPECT_EQ(Taken(), "e");
    Frame();
    EXPECT_EQ(Taken(), "fa") << "started only once";
    FrameLoop::Quit();
    EXPECT_EQ(Taken(), "q");
    Ref<Recorder> kept = &recorder;
    recorder.Owner().Destroy();
    EXPECT_EQ(Taken(), "dx");
    EXPECT_FALSE(kept);
    Frame();
    EXPECT_EQ(Taken(), "");
}

TEST_F(Callbacks, WaitOnAnInactiveObjectUntilItIsActive) {
    SceneObject& parent = SceneObject::Make("parent");
    parent.SetActive(false);
    Recorder& a = Record("a", &parent);
    Record("b", &a.Owner());
    Frame();
    EXPECT_EQ(Taken(), "");
    a.react = [&](char call) {
        // Everything below is active by now, so that it can be looked up.
        if (call == 'c') EXPECT_EQ(a.Owner().AllBelow<Recorder>().size(), 2u);
    };
    parent.SetActive(true);
    // Each object gets its c and e before the one below it. The names are there because nothing
    // ran while the parent was inactive.
    EXPECT_EQ(Taken(), "acaebcbe");
    Frame();
    EXPECT_EQ(Taken(), "asbsafbfaaba");
}

TEST_F(Callbacks, WhatIsDestroyedWhileItsParentGoesOffIsDisabledFirst) {
    Recorder &a = Record("a"), &b = Record("b", &a.Owner());
    a.react = [&](char call) {
        if (call == 'd') b.Owner().Destroy();
    };
    Taken();
    a.Owner().SetActive(false);
    a.react = nullptr;
    // b goes in the middle of a's d: its own d and x run there, and it is not disabled a second
    // time.
    EXPECT_EQ(Taken(), "adbdbx");
}

TEST_F(Callbacks, AfterAnimationRunByOrderNumberThenByEnabling) {
    SceneObject& object = SceneObject::Make("object");
    object.Add<Ordered<3>>();
    auto& first = object.Add<Ordered<1>>();
    object.Add<Ordered<2>>();
    Frame();
    EXPECT_EQ(Taken(), "123");
    first.SetEnabled(false);
    Recorder& a = Record("a");
    Record("b");
    a.SetEnabled(false);
    a.SetEnabled(true);
    Frame();
    Taken();
    Frame();
    // Enabling a again put it behind b. Neither sets an order number, and both come before 2 and
    // 3; the disabled 1 is left out.
    EXPECT_EQ(Taken(), "bfafbaaa23");
}

TEST_F(Callbacks, MayDestroyAndMakeAnythingInsideEachOther) {
    // The expected text follows af and ends before the parent's after-animation call. Destroying
    // the parent gives pd ad bd, then px ax bx: the whole branch is disabled before any of it is
    // destroyed. A component switched off and on gets no second OnFrame, and an added one is
    // started but has to wait for its first.
    struct Case {
        const char* what;
        std::function<void(Recorder& self, Recorder& sibling)> act;
        const char* expected;  // of self "a", its sibling "b" after it and their parent "p"
    } cases[] = {
        {"itself", [](Recorder& a, Recorder&) { a.Destroy(); }, "adaxbf"},
        {"its object", [](Recorder& a, Recorder&) { a.Owner().Destroy(); }, "adaxbf"},
        {"its sibling", [](Recorder&, Recorder& b) { b.Owner().Destroy(); }, "bdbx"},
        {"its parent", [](Recorder& a, Recorder&) { a.Owner().Parent()->Destroy(); }, "pdadbdpxaxbx"},
        {"switches itself off and on",
         [](Recorder& a, Recorder&) {
             a.SetEnabled(false);
             a.SetEnabled(true);
         },
         "adaebf"},
        {"adds another", [](Recorder& a, Recorder&) { Record("n", a.Owner().Parent()); }, "cebfns"},
        {"throws", [](Recorder&, Recorder&) { throw std::runtime_error("oops"); }, "bf"},
        {"loads a scene",
         [](Recorder&, Recorder&) {
             Scenes::Register("Next", [] {});
             Scenes::Load("Next");
         },
         "pdadbdpxaxbx"},
    };
    for (auto& test : cases) {
        SCOPED_TRACE(test.what);
        Log::Capture log;
        Recorder& p = Record("p");
        Recorder& a = Record("a", &p.Owner());
        Recorder& b = Record("b", &p.Owner());
        Frame();
        Taken();
        bool done = false;
        a.react = [&](char call) {
            // Without done, the later frame would repeat the action.
            if (call == 'f' && !std::exchange(done, true)) test.act(a, b);
        };
        p.react = [](char call) {
            // p runs first, so this drops its own pf and what came before; the text then begins
            // with af.
            if (call == 'f') Taken();
        };
        Frame();
        std::string during = Taken();
        // If the parent is gone there is no pa: find gives npos and substr takes the whole text.
        EXPECT_EQ(during.substr(0, during.find("pa")), std::string("af") + test.expected)
            << "complete: " << during;
        EXPECT_EQ(log.Has("oops"), std::string_view(test.what) == "throws");
        Frame();
        FrameLoop::Reset();
        Taken();
    }
}

TEST_F(Callbacks, ReachADyingComponentWhileItsNeighboursCanStillBeAsked) {
    Recorder& parent = Record("p");
    Recorder& child = Record("c", &parent.Owner());
    SceneObject& object = child.Owner();
    child.react = [&](char call) {
        // These checks run for both d and x: the child still knows its parent, but the parent no
        // longer lists it.
        EXPECT_EQ(object.Parent(), &parent.Owner());
        EXPECT_TRUE(parent.Owner().Children().empty()) << "out of the tree at once";
        EXPECT_EQ(object.Get<Recorder>(), &child);
        if (call == 'x') SceneObject::Make("late", &object);
    };
    Log::Capture log;
    object.Destroy();
    EXPECT_TRUE(log.Has("destroyed object was used")) << "nothing joins a dying object";
    EXPECT_EQ(World::Shared().FindNamed("late", Among::All), nullptr);
}

TEST_F(Callbacks, OfRoutinesEndWithTheActivityOfTheObject) {
    // A coroutine's frame keeps its parameters but not the lambda's captures, so steps is passed
    // in.
    auto count = [](int& steps) -> Routine {
        for (;;) {
            ++steps;
            co_await NextFrame();
        }
    };
    Recorder& recorder = Record("");
    int steps = 0;
    auto routine = recorder.Start(count(steps));
    EXPECT_EQ(steps, 1);
    recorder.SetEnabled(false);
    Frame();
    EXPECT_EQ(steps, 2) << "a disabled component's routines go on";
    recorder.Owner().SetActive(false);
    EXPECT_FALSE(routine.Active());
    recorder.Owner().SetActive(true);
    Frame();
    EXPECT_EQ(steps, 2);

    auto destroysItsOwner = [](Ref<Recorder> owner, int& steps) -> Routine {
        co_await NextFrame();
        // The routine destroys its own owner while it runs. It is not resumed after the next
        // co_await, so steps stays at 2.
        owner->Owner().Destroy();
        co_await NextFrame();
        ++steps;
    };
    routine = recorder.Start(destroysItsOwner(&recorder, steps));
    Frame();
    EXPECT_FALSE(routine.Active());
    Frame();
    EXPECT_EQ(steps, 2);
}

TEST_F(Callbacks, OfEventsEndWithTheComponentNotWithItsActivity) {
    Event<int> event;
    int sum = 0;
    Recorder& recorder = Record("");
    recorder.Listen(event, [&](int value) {
        sum += value;
        if (value == 100) recorder.Owner().Destroy();
    });
    recorder.Owner().SetActive(false);
    event(1);
    event(100);
    event(1000);
    // 1 is heard although the object is inactive, 100 destroys the listener from inside its own
    // call, and 1000 reaches nobody: 1 + 100 = 101.
    EXPECT_EQ(sum, 101);
    EXPECT_FALSE(event.HasListeners());
}

}  // namespace ZoMobile
