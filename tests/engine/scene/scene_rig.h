#pragma once

#include <gtest/gtest.h>

#include "base/clock.h"
#include "base/log.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/scene.h"

namespace ZoMobile {

/// An empty shared world and a clock that stands still.
class SceneTest : public testing::Test {
protected:
    SceneTest() { FrameLoop::Reset(); }
    ~SceneTest() override { FrameLoop::Reset(); }

    void Frame(double seconds = 0.1) {
        clock_.Pass(seconds);
        FrameLoop::Step();
    }

    Clock::Manual clock_;
};

}  // namespace ZoMobile
