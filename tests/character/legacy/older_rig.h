/*
 * Loads a scene with one older figure and lets a test equip it, run time in fixed steps and look
 * up its bones. A test usually calls Hold, then Pass, then reads bones, grips or the log. The
 * pointers are fetched once in the constructor and belong to the scene, so they must not be used
 * after a test has destroyed what they point to.
 */
#pragma once

#include <gmock/gmock.h>

#include "app/wiring.h"
#include "character/legacy/checks/job_grip_matrix.h"
#include "character/legacy/legacy_rig.h"
#include "character/legacy/poses/locomotion_pose.h"
#include "character/legacy/weapons/attachment_manager.h"
#include "character/legacy/weapons/weapon_appearance.h"
#include "engine/draw/drawing.h"
#include "engine/scene/scene.h"
#include "engine/scene/templates.h"
#include "engine/scene/world.h"
#include "tests/folders.h"
#include "tests/own_content.h"
#include "world/entities/remote_entity_mover.h"

namespace ZoMobile {

/// The scene with a figure of the older kind, and the client's content; what a test writes comes first.
class OlderRig : public OwnContent {
protected:
    using Samples = ZoJobGripMatrix;

    OlderRig() {
        Drawing::Register();
        RegisterLegacyRig();
        WireFloors();
        FrameLoop::Hook(FramePhase::Animation, Animator::AdvanceAll);
        AssetStore::Mount(Tests::Assets());
        AssetStore::Mount(Tests::SourceFolder() / "tests/character/legacy/content");
        // Mounted last, because the test's own files have to win over the two folders above.
        AssetStore::Mount(content.Path());
        // The figure is expected to be the last root of the scene.
        actor = Scenes::Load("OlderRig").Roots().back();
        actor->Add<RemoteEntityMover>().Init(0);
        animator = actor->GetBelow<Animator>();
        locomotion = actor->Get<ZoSourceLocomotionPose>();
        appearance = actor->Get<ZoWeaponAppearance>();
    }

    void Write(const std::string& file, std::string_view text) {
        Files::Replace(content.Path() / file, text);
    }
    // Entry 6 is the right hand and entry 7 the left: Hands(5) gives {0, 0, 0, 0, 0, 0, 5, 0}.
    static std::array<std::uint32_t, 8> Hands(std::uint32_t right, std::uint32_t left = 0) {
        return {0, 0, 0, 0, 0, 0, right, left};
    }
    void Hold(std::uint32_t right, std::uint32_t left = 0, std::uint16_t classId = 0) {
        WeaponAttachmentManager::Apply(actor, Hands(right, left), 0, classId);
    }
    /// The actor goes straight ahead at that speed meanwhile.
    void Pass(double seconds, float speed = 0) {
        // Rounded, since 0.1 / Step may come out just below 6 and would lose a frame if cut off.
        for (long frames = std::lround(seconds / Step); frames > 0; --frames) {
            actor->SetPosition(actor->Position() + actor->Forward() * speed * float(Step));
            clock.Pass(Step);
            FrameLoop::Step();
        }
    }
    /// Tells animator and pose of a gait; the test moves the actor itself.
    void Go(float gait) {
        actor->Get<RemoteEntityMover>()->SetEnabled(false);
        animator->Set("Speed", gait);
        // The sign of the gait becomes a flag: -0.5 is passed on as speed 0.5, backwards and
        // moving.
        locomotion->SetMovement(std::abs(gait), gait < 0, gait != 0, 1);
    }
    // The bone must exist, as the result is dereferenced. Where a test expects it to be absent, it
    // calls FindBelow itself.
    SceneObject& Bone(std::string_view name) const { return *actor->FindBelow(name); }
    SceneObject& Held(ZoGripHand hand) const { return *appearance->TryGetGrip(hand)->ItemRoot; }

    static constexpr double Step = 1.0 / 60;
    SceneObject* actor = nullptr;
    Animator* animator = nullptr;
    ZoSourceLocomotionPose* locomotion = nullptr;
    ZoWeaponAppearance* appearance = nullptr;
};

MATCHER_P(IsAt, place, "") { return glm::distance(arg, Vec3(place)) < 0.002f; }

}  // namespace ZoMobile
