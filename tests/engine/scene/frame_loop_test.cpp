/*
 * Steps one object through the frame loop and compares the order in which posted work, hooks,
 * component callbacks and a routine run. Each appends a word to a shared string, which is compared
 * and emptied after a frame. A hook that throws in the animation phase must not keep the later
 * phases from running.
 */
#include "engine/scene/frame_loop.h"

#include "base/async/main_thread.h"
#include "scene_rig.h"

namespace ZoMobile {

namespace {
std::string order;

struct Worker : Component {
    void OnStarted() override {
        order += "started ";
        Start(Work());
    }
    void OnFrame() override { order += "frame "; }
    void OnAfterAnimation() override { order += "after "; }
    static Routine Work() {
        co_await NextFrame();
        order += "routine ";
        co_await EndOfFrame();
        order += "end ";
        co_await Seconds(1);
        order += "second ";
    }
};
}  // namespace

using FrameLoopTest = SceneTest;

TEST_F(FrameLoopTest, StepsInOneOrderAndOutlivesErrors) {
    order.clear();
    SceneObject& object = SceneObject::Make("worker");
    object.Add<Worker>();
    FrameLoop::Hook(FramePhase::Draw, [] { order += "draw "; });
    FrameLoop::Hook(FramePhase::Animation, [] { order += "animation "; });
    FrameLoop::Hook(FramePhase::Animation, [] { throw std::runtime_error("a broken clip"); });
    FrameLoop::Hook(FramePhase::Input, [] { order += "input "; });
    MainThread::Post([] { order += "posted "; });
    Frame();
    EXPECT_EQ(std::exchange(order, ""), "posted input started frame animation after draw ");
    Frame();
    // The routine ran up to its first wait when it was started, so its first word comes only in
    // this frame.
    EXPECT_EQ(std::exchange(order, ""), "input frame routine animation after draw end ");
    object.DestroyAfter(0.25f);
    Frame();
    Frame();
    // Two frames make 0.2 seconds, short of 0.25; the third makes it 0.3.
    EXPECT_TRUE(object.Alive());
    Frame();
    EXPECT_EQ(World::Shared().FindNamed("worker"), nullptr);
}

}  // namespace ZoMobile
