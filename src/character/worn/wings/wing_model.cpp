/*
 * Builds the scene nodes of a WingFile and moves them frame by frame. OnFrame runs one clock, that
 * of motion_ where it was bound and time_ otherwise, then leaves early while the model is hidden
 * or its next sample is not due. CatchUp turns the clock into pose_, and ShowPose hands pose_ to
 * the skeleton. nodes_, pose_ and inSkeleton_ share the node numbers of the file, and Build must
 * come before all else because it sets file_.
 */
#include "character/worn/wings/wing_model.h"

#include <algorithm>

#include "base/clock.h"
#include "base/measuring/timing.h"
#include "base/numbers.h"
#include "engine/draw/drawing.h"
#include "quality/performance_visual.h"

namespace ZoMobile {

ZoWingModel* ZoWingModel::Create(const std::string& name, SceneObject& parent) {
    auto file = WingFile::Load(name);
    if (!file) return nullptr;
    auto& model = SceneObject::Make("ZoWing_" + name, &parent).Add<ZoWingModel>();
    model.Build(std::move(file));
    model.Owner().SetLayerBelow(parent.Layer());
    return &model;
}

void ZoWingModel::Build(std::shared_ptr<const WingFile> file) {
    file_ = std::move(file);
    for (const WingFile::Node& node : file_->nodes) {
        // The parent is looked up among the nodes made so far, so the file must list parents
        // before their children.
        nodes_.emplace_back(
            &SceneObject::Make(node.name, node.parent < 0 ? &Owner() : nodes_[node.parent].Get()));
        pose_.push_back(node.place);
    }
    for (const WingFile::Piece& piece : file_->pieces) AddPiece(piece);
    lastKeys_.resize(file_->channels.size());
    // Bind takes pose_ as the model's reference pose, so the first keys of the channels have to be
    // in it by then.
    Sample(0);
    motion_ = ZoWingNativeMotion::Bind(*file_, pose_);
    if (motion_) motion_->SetAction(WingIdle, pose_);
    ShowPose();
}

void ZoWingModel::AddPiece(const WingFile::Piece& piece) {
    SceneObject& node = *nodes_[piece.node];
    Renderer* renderer = nullptr;
    // A rigid piece hangs on its node and follows it; a skinned one hangs on the model itself,
    // since its bones carry the movement.
    if (piece.bones.empty()) {
        auto& rigid = SceneObject::Make(node.Name() + "_mesh", &node).Add<MeshRenderer>();
        rigid.mesh = piece.mesh;
        renderer = &rigid;
    } else {
        std::vector<Ref<SceneObject>> bones;
        for (int bone : piece.bones) bones.push_back(nodes_[bone]);
        auto& skin = SceneObject::Make(node.Name() + "_skin", &Owner()).Add<SkinnedRenderer>();
        skin.mesh = piece.mesh;
        skin.SetBones(std::move(bones));
        renderer = &skin;
    }
    renderer->SetMaterial(piece.material);
    renderer->castsShadows = renderer->receivesShadows = false;
    visuals_.emplace_back(renderer);
}

SceneObject* ZoWingModel::GetJoint(int joint) const {
    // Joint 0 is node 1, as node 0 is no joint. With 5 nodes, joints 0 to 3 exist and 4 gives
    // null.
    return joint >= 0 && joint < std::ssize(nodes_) - 1 ? nodes_[joint + 1].Get() : nullptr;
}

// ---- Playing

void ZoWingModel::SetAction(int id) {
    if (motion_ && motion_->SetAction(id, pose_)) ShowPose();
}

void ZoWingModel::OnFrame() {
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::WingAnimation);
    const float step = Clock::FrameTime() * std::max(PlaybackRate, 0.0f);
    if (motion_)
        motion_->Advance(step);
    else if (file_->duration > 0)
        time_ = std::fmod(time_ + step, file_->duration);
    // The clock has already moved on, so a hidden model reappears at the right moment of its
    // motion. nextSample_ stays put while hidden, which lets the first visible frame sample at
    // once.
    if (Clock::Time() < nextSample_ || Hidden()) return;
    nextSample_ = Clock::Time() + sampleInterval_;
    CatchUp();
}

void ZoWingModel::SetVisualBudget(const VisualBudget& budget) {
    // Drops the wait begun under the longer interval: going from 0.5 to 0.1 seconds could
    // otherwise still hold the old pose for half a second.
    if (budget.sampleInterval < sampleInterval_) nextSample_ = 0;
    sampleInterval_ = budget.sampleInterval;
}

bool ZoWingModel::Hidden() {
    if (!Drawing::Visible(InWorld())) return true;
    if (visuals_.empty()) return false;
    // The search upwards is repeated at most once a second until it finds something.
    if (!owner_ && Clock::UnscaledTime() >= nextOwnerLookup_) {
        nextOwnerLookup_ = Clock::UnscaledTime() + 1;
        owner_ = Owner().GetAbove<ZoPerformanceVisual>(Among::All);
        if (owner_) Listen(owner_->Shown, [this] { CatchUp(); });
    }
    // Both must hold: the wearer is out of sight and no renderer of the wing shows. Without an
    // owner_ the model counts as seen.
    return owner_ && !owner_->Visible() && std::ranges::all_of(visuals_, [](const Ref<Renderer>& visual) {
               return !visual || visual->Hidden();
           });
}

void ZoWingModel::CatchUp() {
    if (motion_)
        motion_->SampleCurrent(pose_);
    else if (file_->duration > 0)
        Sample(time_);
    else
        return;
    ShowPose();
}

void ZoWingModel::Sample(float time) {
    using Channel = WingFile::Channel;
    for (std::size_t i = 0; i < file_->channels.size(); ++i) {
        const Channel& channel = file_->channels[i];
        const auto& times = channel.times;
        std::size_t& key = lastKeys_[i];
        // Keys are searched onwards from the last one; a clock that has wrapped round starts again
        // at the first.
        if (time < times[key]) key = 0;
        while (key + 1 < times.size() && time >= times[key + 1]) ++key;
        const std::size_t next = std::min(key + 1, times.size() - 1);
        const float span = times[next] - times[key];
        // With keys at 0, 1 and 2 seconds, time 1.25 gives key 1 and share 0.25. Past the last key
        // the span is 0, so its value is held.
        const float share = !channel.step && span > 0 ? Clamp01((time - times[key]) / span) : 0;
        const Vec4 from = channel.values[key], to = channel.values[next];
        LocalPlacement& place = pose_[channel.node];
        if (channel.path == Channel::Rotation)
            place.rotation =
                Between(Quat(from.w, from.x, from.y, from.z), Quat(to.w, to.x, to.y, to.z), share);
        else
            (channel.path == Channel::Position ? place.position : place.scale) =
                Vec3(glm::mix(from, to, share));
    }
}

void ZoWingModel::ShowPose() {
    // Without a skeleton the pose just stays in pose_, and the next call tries again. Nodes the
    // skeleton lacks get a negative index and are passed over.
    if (!skeleton_) {
        skeleton_ = Skeleton::For(nodes_);
        if (!skeleton_) return;
        inSkeleton_.clear();
        for (const auto& node : nodes_) inSkeleton_.push_back(skeleton_->IndexOf(node.Get()));
    }
    skeleton_->Repose([this](std::span<LocalPlacement> locals) {
        for (std::size_t node = 0; node < pose_.size(); ++node)
            if (inSkeleton_[node] >= 0) locals[inSkeleton_[node]] = pose_[node];
    });
}

}  // namespace ZoMobile
