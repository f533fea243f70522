#pragma once

#include <optional>
#include <span>
#include <vector>

#include "character/worn/wings/wing_file.h"

namespace ZoMobile {

struct MotionAction;

/// The ids of the motions of wings and cosmetics. Death holds its last frame, all others go round.
enum WingAction : int { WingMoving = 0, WingIdle = 1, WingHit = 2, WingOneShot = 3, WingDeath = 5 };

/// Poses the joints of a wing model from its motion data, and fades from one motion to the next. A pose is
/// the local placements of the file's nodes.
class ZoWingNativeMotion {
public:
    using Pose = std::span<LocalPlacement>;

    /// Nothing when the file has no motion data, or when their joints differ. The file must outlive it.
    static std::optional<ZoWingNativeMotion> Bind(const WingFile& file, Pose pose);

    /// One that is missing counts as WingIdle. False when that changes nothing.
    bool SetAction(int id, Pose pose);
    int ActionId() const { return actionId_; }
    /// Seconds into the motion.
    float Elapsed() const { return elapsed_; }
    /// Only the clocks.
    void Advance(float seconds);
    void SampleCurrent(Pose pose);

private:
    /// In the space of the model.
    struct Node {
        Quat rotation{1, 0, 0, 0};
        Mat4 matrix{1};  ///< kept only in native space
        Quat fromMotion{1, 0, 0, 0}, blendFrom{1, 0, 0, 0};
        Vec3 sampledPosition{0}, blendPosition{0};
    };

    explicit ZoWingNativeMotion(const WingFile& file) : file_(&file) {}
    /// A node at rest for those that hang on the model itself.
    const Node& ParentOf(std::size_t node) const;
    void CaptureBlendStart();

    const WingFile* file_;
    std::vector<Node> nodes_;  ///< the first, and one for each joint of the motion data
    std::vector<Quat> sampled_;
    Quat basis_{1, 0, 0, 0};
    const MotionAction* action_ = nullptr;
    int actionId_ = -1;
    float elapsed_ = 0, blendElapsed_ = 0;
    bool stale_ = false;
};

}  // namespace ZoMobile
