/*
 * Turns a JSON header and a packed binary of samples into a skeleton's pose at a wanted frame.
 * Load keeps one shared motion for a key; the constructor builds the table from joint to track,
 * then Check makes sure of the sizes, parents and numbers that SampleFrame relies on. Samples are
 * mirrored into the other axes as they are read, and the joints are then chained from parent to
 * child.
 */
#include "character/legacy/poses/source_motion.h"

#include <algorithm>

#include "base/log.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"

namespace ZoMobile {

namespace {

using namespace Legacy;

constexpr std::size_t RootSize = 12, TurnSize = 8;
constexpr float FramesASecond = 30, FarthestFrame = 100'000;
constexpr Vec3 Mirrored(1, 1, -1);

LazyTable<std::map<std::string, std::shared_ptr<SourceMotion>, std::less<>>> motions;

Vec3 PlaceAt(const std::vector<float>& v, std::size_t at = 0) { return {v[at], v[at + 1], v[at + 2]}; }
Quat TurnAt(const std::vector<float>& v, std::size_t at = 0) {
    return UnitTurnOf({PlaceAt(v, at), v[at + 3]});
}

// Needs four numbers of turn and three of place for each joint, else there is no bind pose and the
// motion still loads. The values stay in the file's own axes.
std::optional<SourceMotion::Pose> ReadBindPose(const JsonValue& json, std::size_t joints) {
    std::optional<std::vector<float>> turns, places;
    FromJson(json["rot"], turns);
    FromJson(json["pos"], places);
    if (!turns || !places || turns->size() != joints * 4 || places->size() != joints * 3) return std::nullopt;
    SourceMotion::Pose pose;
    for (std::size_t joint = 0; joint < joints; ++joint) {
        pose.rotations.push_back(TurnAt(*turns, joint * 4));
        pose.positions.push_back(PlaceAt(*places, joint * 3));
    }
    return pose;
}

}  // namespace

std::shared_ptr<SourceMotion> SourceMotion::Load(std::string_view key) {
    if (auto known = motions->find(key); known != motions->end()) return known->second;
    const std::string path = "ZoSourceLocomotion/" + std::string(key);
    const auto text = ZoContentResources::Load<DataAsset>(path),
               frames = ZoContentResources::Load<DataAsset>(path + "_data");
    if (!text || !frames) {
        Log::WarnOnce("ZOMOBILE_SOURCE_GAIT_MISSING: " + std::string(key));
        return nullptr;
    }
    try {
        std::shared_ptr<SourceMotion> motion(new SourceMotion(ParseJson(text->Text()), frames));
        return (*motions)[std::string(key)] = motion;
    } catch (const DataError&) {
        return nullptr;
    }
}

SourceMotion::SourceMotion(const JsonValue& json, Ref<DataAsset> frames) : frames_(std::move(frames)) {
    for (const char* list : {"joints", "rotJ", "actions"})
        if (!json[list].IsArray()) throw DataError("a list is missing");
    FromJson(json, header_);
    rotationSlot_.assign(Joints().size(), -1);
    // A negative joint number becomes a huge one in the cast and is dropped with the others out of
    // range. Where two tracks name the same joint, the later one wins.
    for (std::size_t track = 0; track < header_.rotJ.size(); ++track)
        if (const auto joint = std::size_t(header_.rotJ[track]); joint < Joints().size())
            rotationSlot_[joint] = int(track);
    Check();
    daggerBind_ = ReadBindPose(json["daggerBind"], Joints().size());
}

void SourceMotion::Check() const {
    // With two turning tracks a sample takes 8 * 2 + 12 = 28 bytes. Dividing the file's size by
    // that, rather than multiplying by n, cannot overflow.
    const std::uint64_t sampleSize = TurnSize * std::uint64_t(header_.rotJ.size()) + RootSize;
    if (header_.n <= 1 || Joints().empty() || frames_->Data().size() / sampleSize < std::uint64_t(header_.n))
        throw DataError("too little of it is there");
    for (std::size_t i = 0; i < Joints().size(); ++i) {
        const MotionJoint& joint = Joints()[i];
        // The tracks have the place of the first joint, and the turns of those that they drive.
        const bool placed = i == 0 || (joint.pos.size() >= 3 && Finite(PlaceAt(joint.pos)));
        const bool turned = rotationSlot_[i] >= 0 || joint.rot.size() >= 4;
        // Parents must come before their children, because SampleFrame goes through the joints
        // once and reads the parent's finished pose.
        if (joint.parent >= int(i) || !placed || !turned) throw DataError("a joint is broken");
    }
    // The comparisons are negated so that a NaN, which fails them, is refused too.
    for (const MotionAction& action : header_.actions)
        if (!(std::abs(action.start) <= FarthestFrame && std::abs(action.end) <= FarthestFrame) ||
            !std::isfinite(action.fps) || !std::isfinite(action.blend))
            throw DataError("an action is broken");
    for (std::size_t sample = 0; sample < std::size_t(header_.n); ++sample)
        if (!Finite(Root(sample))) throw DataError("the root is nowhere");
}

const MotionAction* SourceMotion::FindAction(int id) const {
    const auto found = std::ranges::find(header_.actions, id, &MotionAction::id);
    return found == header_.actions.end() ? nullptr : &*found;
}

Vec3 SourceMotion::Root(std::size_t sample) const {
    auto part = [&](std::size_t i) { return ReadAt<float>(frames_->Data(), sample * RootSize + i * 4); };
    return Vec3(part(0), part(1), part(2)) * Mirrored;
}

Quat SourceMotion::PackedQuaternion(std::size_t track, std::size_t sample) const {
    // The root's places come first for all samples, then the turns track by track. With n = 10,
    // track 2 and sample 3 start at 120 + 23 * 8 = 304.
    const auto count = std::size_t(header_.n), at = RootSize * count + (track * count + sample) * TurnSize;
    auto part = [&](std::size_t i) {
        return float(ReadAt<std::int16_t>(frames_->Data(), at + i * 2)) / 32767;
    };
    return Mirror(TurnOf({part(0), part(1), part(2), part(3)}));
}

void SourceMotion::SampleFrame(float frame, Pose& pose) const {
    const auto last = std::size_t(header_.n - 1);
    // With a rate of 15, frame 7 falls on sample 3.5, so samples 3 and 4 are mixed half and half.
    const double wanted = double(header_.rate) * frame / FramesASecond;
    const double at = wanted > 0 ? std::min(wanted, double(last)) : 0;  // also for what is no number
    const auto from = std::size_t(at), to = std::min(from + 1, last);
    const auto share = float(at - double(from));
    pose.rotations.resize(Joints().size());
    pose.positions.resize(Joints().size());
    for (std::size_t i = 0; i < Joints().size(); ++i) {
        const MotionJoint& joint = Joints()[i];
        const auto track = std::size_t(rotationSlot_[i]);
        Quat turn = rotationSlot_[i] < 0
                        ? Mirror(TurnAt(joint.rot))
                        : Between(PackedQuaternion(track, from), PackedQuaternion(track, to), share);
        // Root and PackedQuaternion have mirrored their values already; only the header's fixed
        // places and turns need it here.
        Vec3 place = i == 0 ? glm::mix(Root(from), Root(to), share) : PlaceAt(joint.pos) * Mirrored;
        if (joint.parent >= 0) {
            const Quat& above = pose.rotations[std::size_t(joint.parent)];
            place = pose.positions[std::size_t(joint.parent)] + above * place;
            turn = above * turn;
        }
        pose.rotations[i] = turn;
        pose.positions[i] = place;
    }
}

}  // namespace ZoMobile
