#pragma once

#include <string>

#include "engine/canvas/elements.h"

namespace ZoMobile {

/// Lies over the game master's panel, and shows a picture of a player's screen once its address has it.
class GmShotViewer final : public Component {
public:
    /// Hidden, over all of the panel. The component stands on `host`, so that it goes on while the panel is
    /// closed.
    static GmShotViewer& Make(SceneObject& host, SceneObject& panel);

    void Show(const std::string& player, const std::string& address);
    bool Shown() const { return cover_ && cover_->Active(); }
    void CloseShot();
    /// Only the picture goes.
    void ReleaseShot();

private:
    Routine FetchShot(std::string heading, std::string address);

    Ref<SceneObject> cover_;
    Ref<Image> image_;
    Ref<Label> title_;
    RoutineRunner::Handle fetch_;
};

}  // namespace ZoMobile
