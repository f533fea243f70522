/*
 * Checks how sizes chosen by the player are stored, limited and applied to an actor.
 * ZoVisualSizeSettings keeps what it has read, so the tests call ResetStatics where they want the
 * stored value read anew, as after a new start.
 */
#include "actors/visual_scale.h"

#include <gtest/gtest.h>

#include "base/files.h"
#include "base/settings.h"
#include "engine/physics/character_controller.h"
#include "engine/scene/frame_loop.h"
#include "quality/visual_sizes.h"

namespace ZoMobile {

struct VisualSizes : testing::Test {
    VisualSizes() {
        // The folder has to be in place before the settings are reset, so that they work in a
        // temporary one.
        Files::SetPersistentFolder(folder.Path());
        Settings::Reset();
        ZoVisualSizeSettings::ResetStatics();
    }
    ~VisualSizes() override {
        FrameLoop::Reset();
        ZoVisualSizeSettings::Reset();
    }
    Files::TemporaryFolder folder;
};

TEST_F(VisualSizes, StoredOnesKeepTheirLimitsAndOldDefaultsBecomeTheNew) {
    using enum VisualSize;
    // Three things happen to a stored value. Near an old default it becomes the new one: 7.03
    // gives 12, but 7.06 stays. Beyond a limit it is cut, as 20 to 16. Else it is read as stored.
    const struct {
        VisualSize size;
        const char* name;
        float stored, read;
    } cases[] = {{Camera, "Camera", 7.03f, 12},        {Camera, "Camera", 5.2f, 12},
                 {Camera, "Camera", 7.06f, 7.06f},     {Camera, "Camera", 20, 16},
                 {Character, "Character", 0.1f, 0.7f}, {Wing, "Wing", 2, 1.1f},
                 {Pathos, "Pathos", 0, 0.4f},          {Nameplate, "Nameplate", 0.25f, 0.1f},
                 {Nameplate, "Nameplate", 9, 1.5f}};
    for (const auto& c : cases) {
        const std::string key = std::string("ZoMobile.VisualSize.") + c.name;
        Settings::SetFloat(key, c.stored);
        ZoVisualSizeSettings::ResetStatics();
        EXPECT_FLOAT_EQ(ZoVisualSizeSettings::Of(c.size), c.read) << key << " " << c.stored;
        EXPECT_FLOAT_EQ(Settings::GetFloat(key, -1), c.stored) << "reading stores nothing";
    }
}

TEST_F(VisualSizes, AnOldDefaultThatThePlayerChoseIsKept) {
    using enum VisualSize;
    // Ten steps take the camera from 12 down to 7 and three take the nameplate from 0.1 up to
    // 0.25. Merely stored, 0.25 was replaced in the test above; chosen by steps, it survives.
    ZoVisualSizeSettings::Nudge(Camera, -10);
    ZoVisualSizeSettings::Nudge(Nameplate, 3);
    ZoVisualSizeSettings::ResetStatics();
    EXPECT_FLOAT_EQ(ZoVisualSizeSettings::Of(Camera), 7);
    EXPECT_FLOAT_EQ(ZoVisualSizeSettings::Of(Nameplate), 0.25f);
}

TEST_F(VisualSizes, AGiantStaysOneAndItsBodyKeepsItsSize) {
    SceneObject& actor = SceneObject::Make("Giant");
    auto& body = actor.Add<CharacterController>();
    body.Set({0, 1, 0}, 0.35f, 2);
    actor.Add<ZoVisualScaleApplier>().SetStateScale(2);
    // A hundred steps end at the limit of 1.3, and the state's 2 times 1.3 gives 2.6.
    ZoVisualSizeSettings::Nudge(VisualSize::Character, 100);
    EXPECT_FLOAT_EQ(actor.LocalScale().y, 2.6f);
    // The controller's height is in the actor's scale, so it must shrink to 2 / 2.6 for the body
    // to stay 2 high in the world.
    EXPECT_FLOAT_EQ(body.Height() * 2.6f, 2);
}

}  // namespace ZoMobile
