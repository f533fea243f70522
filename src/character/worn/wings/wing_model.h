#pragma once

#include "character/rig/shown_skins.h"
#include "character/worn/wings/wing_motion.h"
#include "engine/scene/skeleton.h"
#include "quality/visual_part.h"

namespace ZoMobile {

class ZoPerformanceVisual;

/// A model from a WingFile. It moves by its motion data, or else by its own channels; while nobody sees it
/// only its clock runs, and far away it is posed no more often than its wearer.
class ZoWingModel final : public Component, public NoPartOfBody, public VisualPart {
public:
    /// Null, with a warning, when the file is missing or broken.
    static ZoWingModel* Create(const std::string& file, SceneObject& parent);

    /// Null when there is no such joint.
    SceneObject* GetJoint(int joint) const;
    const std::vector<Ref<Renderer>>& Visuals() const { return visuals_; }

    /// See WingAction; only for a model with motion data.
    void SetAction(int id);
    float Duration() const { return file_->duration; }
    bool UsesNativeMotion() const { return motion_.has_value(); }
    const ZoWingNativeMotion* NativeMotion() const { return motion_ ? &*motion_ : nullptr; }
    float PlaybackRate = 1;

    void OnFrame() override;
    void SetVisualBudget(const VisualBudget& budget) override;

private:
    void Build(std::shared_ptr<const WingFile> file);
    void AddPiece(const WingFile::Piece& piece);
    bool Hidden();
    /// Takes the pose that its clock has come to.
    void CatchUp();
    void Sample(float time);
    void ShowPose();

    std::shared_ptr<const WingFile> file_;
    std::optional<ZoWingNativeMotion> motion_;
    std::vector<LocalPlacement> pose_;
    std::vector<std::size_t> lastKeys_;  ///< of each channel, where the search goes on
    float time_ = 0, nextOwnerLookup_ = 0, sampleInterval_ = 0, nextSample_ = 0;
    Ref<ZoPerformanceVisual> owner_;
    Ref<Skeleton> skeleton_;
    std::vector<int> inSkeleton_;
    std::vector<Ref<SceneObject>> nodes_;
    std::vector<Ref<Renderer>> visuals_;
};

}  // namespace ZoMobile
