/*
 * Plays a recorded idle motion over the body of an actor with a bow in its left hand. Configure
 * binds or clears the component by the equipment; Bind loads the race's motion, finds the joints
 * by name and looks for the bow's socket below the left wrist. After the animation, socket and
 * shoulder are adjusted first, and the joints are then blended towards the motion while the actor
 * stands ready. What was changed on socket and shoulder is remembered, so that Restore can undo it
 * on clearing, on a new binding and on destruction.
 */
#include "character/legacy/poses/bow_idle_pose.h"

#include "base/clock.h"
#include "base/log.h"
#include "catalogs/items/weapon_types.h"
#include "catalogs/lazy_table.h"
#include "character/legacy/legacy_rig.h"
#include "character/legacy/poses/locomotion_pose.h"
#include "character/legacy/poses/weapon_pose.h"
#include "character/worn/clan/socket_binder.h"
#include "content/content_resources.h"

namespace ZoMobile {

namespace {

using namespace Legacy;
using Motion = ZoBowNativeIdlePose::Motion;

LazyTable<std::map<int, std::shared_ptr<const Motion>>> motions;

Quat ReadRotation(ByteReader& in) { return UnitTurnOf(Vec4{in.F32(), in.F32(), in.F32(), in.F32()}); }
bool HangsOnTip(const SceneObject& socket) {
    return socket.Parent() && socket.Parent()->Name().starts_with(EndSite);
}
int SharedRace(int race) { return race == 5 ? 4 : race; }

}  // namespace

// The header takes 4 bytes of mark, 2 of version, 2 of frame count, 4 of frame rate and 16 of
// socket rotation: 28 together. Only a good motion enters the table; after a failure the next call
// tries the file again.
std::shared_ptr<const Motion> ZoBowNativeIdlePose::Load(int race) {
    constexpr std::size_t headerSize = 28, frameSize = JointCount * 16;
    constexpr int version = 2, mostFrames = 1000, fastest = 120;
    if (race <= 0) return nullptr;
    if (auto known = motions->find(race); known != motions->end()) return known->second;
    const auto file = ZoContentResources::Load<DataAsset>(fmt::format("ZoBowNativeIdle/native_{}", race));
    if (!file) {
        Log::WarnOnce(fmt::format("ZOMOBILE_BOW_NATIVE_DATA_MISSING: race={}", race));
        return nullptr;
    }
    ByteReader in(file->Data());
    if (in.Remaining() < headerSize || AsText(in.Take(4)) != "ZOB1" || in.U16() != version) {
        Log::Error("ZOMOBILE_BOW_NATIVE_DATA_INVALID: race={}", race);
        return nullptr;
    }
    Motion motion{in.U16(), in.F32(), ReadRotation(in), {}};
    // Written as !(x > 0) so that a rate that is not a number fails too. What remains must be
    // exactly the announced frames, which lets the loop below simply read to the end.
    if (motion.FrameCount < 2 || motion.FrameCount > mostFrames || !(motion.FramesPerSecond > 0) ||
        motion.FramesPerSecond > fastest || in.Remaining() != frameSize * std::size_t(motion.FrameCount)) {
        Log::Error("ZOMOBILE_BOW_NATIVE_DATA_SIZE: race={}", race);
        return nullptr;
    }
    while (!in.AtEnd()) motion.Rotations.push_back(ReadRotation(in));
    return (*motions)[race] = std::make_shared<Motion>(std::move(motion));
}

// ---- Binding

int ZoBowNativeIdlePose::FindRace(const SceneObject& actor) { return SharedRace(NativeRace(actor)); }

Animator* ZoBowNativeIdlePose::ResolveBodyAnimator(const SceneObject& actor) {
    return AnimatorOutside(actor, {"ZoWeapon_", "ClientMesh_"});
}

void ZoBowNativeIdlePose::Configure(SceneObject* actor, Appearance equipment, std::uint8_t race) {
    if (!actor) return;
    if (IsAmong(ZoWeaponTypeCatalog::TypeOf(ItemIn(equipment, AppearanceHands::LeftHand)),
                {"bow", "longbow"}))
        actor->GetOrAdd<ZoBowNativeIdlePose>().Bind(race);
    else if (auto* pose = actor->Get<ZoBowNativeIdlePose>())
        pose->Clear();
}

void ZoBowNativeIdlePose::Bind(std::uint8_t told) {
    const int race = told ? SharedRace(told) : FindRace(Owner());
    const auto motion = Load(race);
    Animator* body = ResolveBodyAnimator(Owner());
    if (!motion || !body) return Clear();
    // A bone's name may have something before a hyphen in front of the joint's. One joint not
    // found gives up the whole binding.
    for (std::size_t i = 0; i < joints_.size(); ++i) {
        const std::string name(JointNames[i]);
        joints_[i] = First(body->Owner(), [&](const SceneObject& bone) {
            return bone.Name() == name || bone.Name().ends_with("-" + name);
        });
        if (joints_[i]) continue;
        Clear();
        return Log::Warn("ZOMOBILE_BOW_NATIVE_RIG_MISSING: actor={} bone={} race={}", Owner().Name(), name,
                         race);
    }
    SetEnabled(true);
    // Binding the same again must not reach Restore, which would set the weight back to 0 and
    // start the fade anew.
    if (motion_ == motion && race_ == race && body_ == body && HasSocket()) return;
    // Restore works on the socket and shoulder it remembered, so it still reaches the old ones
    // although joints_ already holds the new.
    Restore();
    motion_ = motion;
    race_ = race;
    body_ = body;
    ResolveBowSocket();
    Log::Info("ZOMOBILE_BOW_NATIVE_READY: actor={} race={} frames={} socket={}", Owner().Name(), race,
              motion->FrameCount, socket_ ? socket_->Name() : "pending");
}

void ZoBowNativeIdlePose::Clear() {
    Restore();
    motion_ = nullptr;
    SetEnabled(false);
}

void ZoBowNativeIdlePose::Restore() {
    RestoreSocket();
    RestoreShoulderClearance();
    frameClock_ = blendWeight_ = 0;
}

// ---- Socket and shoulder

bool ZoBowNativeIdlePose::HasSocket() const {
    return socket_ && joints_[LeftWristJoint] && socket_->IsBelow(*joints_[LeftWristJoint]);
}

void ZoBowNativeIdlePose::ResolveBowSocket() {
    const SceneObject* wrist = joints_[LeftWristJoint].Get();
    if (!wrist) return;
    SceneObject* socket = First(
        *wrist, [](const SceneObject& each) { return each.Name() == "ZO_BOW_SOCKET_7" && HangsOnTip(each); });
    if (!socket) socket = ZoClientSocketBinder::BowSocket(Owner(), true);
    if (!socket || !HangsOnTip(*socket) || !socket->IsBelow(*wrist)) return;
    // The rotation is saved only for a socket not yet held; saving it again for the same one would
    // store the motion's rotation as the original.
    if (socket_ != socket) {
        RestoreSocket();
        socket_ = socket;
        socketBefore_ = socket->LocalRotation();
    }
    socket->SetLocalRotation(motion_->SocketRotation);
}

void ZoBowNativeIdlePose::RestoreSocket() {
    if (const auto socket = std::exchange(socket_, nullptr)) socket->SetLocalRotation(socketBefore_);
}

void ZoBowNativeIdlePose::ApplyShoulderClearance() {
    constexpr float forward = 0.12f;
    SceneObject* shoulder = joints_[LeftShoulderJoint].Get();
    if (!shoulder || !shoulder->Parent()) return;
    // Takes back the last offset first; where no clip has set the bone since, the offsets would
    // otherwise add up frame by frame.
    RestoreShoulderClearance();
    shoulder_ = shoulder;
    // With a w of 0 the actor's forward is converted as a direction, so the parent's position
    // doesn't enter into it.
    shoulderOffset_ = Vec3(shoulder->Parent()->ToLocal() * Vec4(Owner().Forward() * forward, 0));
    shoulderMovedTo_ = shoulder->LocalPosition() + shoulderOffset_;
    shoulder->SetLocalPosition(shoulderMovedTo_);
}

/// Unless a clip has put it somewhere since.
void ZoBowNativeIdlePose::RestoreShoulderClearance() {
    // The limit is a squared distance: 1e-8 stands for 0.0001 in length.
    const auto shoulder = std::exchange(shoulder_, nullptr);
    if (shoulder && Squared(shoulder->LocalPosition() - shoulderMovedTo_) <= 1e-8f)
        shoulder->SetLocalPosition(shoulder->LocalPosition() - shoulderOffset_);
}

// ---- Each frame

bool ZoBowNativeIdlePose::StandsReady() const {
    const auto* weapons = Owner().Get<ZoNativeWeaponPose>();
    const auto* locomotion = Owner().Get<ZoSourceLocomotionPose>();
    return weapons && weapons->UsesBowStanceIdle() && body_->IsIn(LocomotionState) &&
           !body_->InTransition() && std::abs(body_->Number(SpeedParameter)) <= 0.025f &&
           !(locomotion && locomotion->IsSitting()) && !LegacyHost::Current().IsSkillMotionPlaying(Owner());
}

void ZoBowNativeIdlePose::OnAfterAnimation() {
    constexpr float fadeIn = 0.18f;
    if (!motion_ || !body_ || !body_->Running()) return;
    // The socket may appear after the binding or be moved off the wrist, so it is looked for again
    // until it hangs there.
    if (!HasSocket()) ResolveBowSocket();
    if (!socket_) return;
    ApplyShoulderClearance();
    // Outside the ready stance the joints stay as the animation has them, while socket and
    // shoulder remain adjusted. The weight drops to 0 at once, so the next stance fades in over
    // the full 0.18 seconds.
    if (!StandsReady()) {
        blendWeight_ = 0;
        return;
    }
    const float seconds = std::min(Clock::FrameTime(), 0.1f);
    blendWeight_ = MoveTowards(blendWeight_, 1, seconds / fadeIn);
    frameClock_ = std::fmod(frameClock_ + seconds * motion_->FramesPerSecond, float(motion_->FrameCount));
    // The last frame runs into the first: with 40 frames and a clock of 39.5, from is 39, to is 0
    // and the turn lies halfway between.
    const auto from = std::size_t(frameClock_), to = (from + 1) % std::size_t(motion_->FrameCount);
    for (std::size_t i = 0; i < joints_.size(); ++i) {
        if (!joints_[i]) continue;
        const Quat turn = Between(motion_->Rotations[from * JointCount + i],
                                  motion_->Rotations[to * JointCount + i], frameClock_ - float(from));
        joints_[i]->SetLocalRotation(Between(joints_[i]->LocalRotation(), turn, blendWeight_));
    }
}

}  // namespace ZoMobile
