#pragma once

#include <memory>
#include <string>

#include "core/scene_loader.h"
#include "engine/scene/component.h"

namespace ZoMobile {

class LoadingPicture;

/// Covers everything from the choice of a character until the world around it can be seen, and each further
/// load of a world. One for all clients. It follows the scene loader and the new world by itself.
class ZoLoadingScreen final : public Component {
public:
    enum class Stage { Bundle, Scene, Bind, Visual, Done };

    static void Bootstrap();
    /// A character was chosen; the world is not known yet.
    static void BeginEntering(const std::string& character);
    /// Shows the reason for a while, then goes. Nothing happens when nothing is shown.
    static void Abort(const std::string& reason);
    /// Whether players see it instead of their windows.
    static bool Visible();

    // What it shows.
    float Progress() const { return shown_; }
    bool Failed() const { return failedUntil_ > 0; }

    ZoLoadingScreen();
    ~ZoLoadingScreen() override;
    void OnCreated() override;
    void OnFrame() override;

private:
    void Begin(const std::string& scene);
    void Show(const std::string& scene);
    void Enter(Stage stage, float part, const std::string& message);
    void FollowWorld();
    void EndWhenSeen();
    void Advance();

    std::unique_ptr<LoadingPicture> picture_;
    std::string target_;  ///< the world's scene; none while the character is being chosen
    Stage stage_ = Stage::Done;
    float part_ = 0;   ///< of the stage
    float shown_ = 0;  ///< of the whole; never goes back
    float alpha_ = 0;
    bool active_ = false, leaving_ = false;
    double shownAt_ = 0, stageSince_ = 0, failedUntil_ = 0;
};

}  // namespace ZoMobile
