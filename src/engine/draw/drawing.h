#pragma once

namespace ZoMobile {
inline namespace Engine {

class Camera;
class World;

/// The drawing of all worlds in a frame.
class Drawing {
public:
    /// Teaches the asset store pictures, materials and models, and scene files this room's components.
    static void Register();
    /// Joins the frame loop; before the canvas does, which is laid over all this.
    static void Start();
    /// Every camera in its order. A world that is not shown is drawn only where it is filmed into a picture.
    static void DrawWorlds();
    /// Draws one camera into its picture now, also one that is not enabled. False without a graphics context.
    static bool Film(const Camera& camera);
    /// Whether anything of this world reaches an eye, so that posing its figures is worth the time.
    static bool Visible(const World& world);
};

}  // namespace Engine
}  // namespace ZoMobile
