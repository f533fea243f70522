#pragma once

#include <array>
#include <optional>
#include <span>

#include "base/event.h"
#include "engine/draw/render_texture.h"
#include "engine/scene/component.h"
#include "engine/scene/space.h"

namespace ZoMobile {
inline namespace Engine {

enum class ClearTo : std::uint8_t {
    Color,
    Sky,
    Nothing  ///< what is there stays; only depth begins anew
};

/// All settings of a camera, to be copied from one to another.
struct CameraSettings {
    bool orthographic = false;
    float fieldOfView = 60;  ///< from top to bottom, in degrees
    float halfHeight = 5;    ///< of an orthographic picture, in metres
    float nearest = 0.3f, farthest = 1000;
    std::uint32_t layers = ~0u;
    /// Farther things of a layer are left out; 0 means as far as the camera sees.
    std::array<float, 32> layerFarthest{};
    int order = 0;  ///< lower ones are drawn first
    ClearTo clear = ClearTo::Sky;
    Color background{0, 0, 0, 1};
    Rect viewport{0, 0, 1, 1};  ///< as shares of the screen or picture
    Ref<RenderTexture> target;  ///< none draws on the screen
    // On the screen only: the world's volumes are applied, and light is kept that is brighter than white.
    bool postProcessing = false, hdr = false;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("orthographic", orthographic);
        field("fieldOfView", fieldOfView);
        field("halfHeight", halfHeight);
        field("nearest", nearest);
        field("farthest", farthest);
        field("layers", layers);
        field("layerFarthest", layerFarthest);
        field("order", order);
        field("clear", clear);
        field("background", background);
        field("viewport", viewport);
        field("postProcessing", postProcessing);
        field("hdr", hdr);
    }
};

/// Six planes; a box is seen unless it lies behind one of them.
class Frustum {
public:
    explicit Frustum(const Mat4& toClip);
    bool Sees(const Bounds& box) const;

private:
    /// x, y, z and w of planes that point inwards, so that four are tried at once; the last two never count.
    std::array<std::array<float, 8>, 4> planes_{};
};

/// Films the world that it stands in, along its object's forward direction.
class Camera final : public Component, public CameraSettings {
public:
    void Use(const CameraSettings& settings) { static_cast<CameraSettings&>(*this) = settings; }

    /// In place of what its object and its settings say. A view that mirrors turns all triangles round.
    std::optional<Mat4> ownView, ownProjection;
    /// Its projection with another near plane: one in the camera's space, whose normal points to what is
    /// seen.
    Mat4 CutOffAt(Vec4 plane) const;

    /// Where it draws, in pixels from the lower left corner of the screen or picture.
    Rect Pixels() const;
    Mat4 ToView() const;
    /// From the camera's space onto the picture: right, up and into depth, each -1 to 1.
    Mat4 Projection() const;
    Mat4 ToClip() const { return Projection() * ToView(); }
    Frustum Planes() const { return Frustum(ToClip()); }

    /// Pixels, and the distance in front of the camera: nought or less for what is behind it.
    Vec3 ToScreen(Vec3 place) const;
    /// The way back, from pixels and distance.
    Vec3 FromScreen(Vec3 pixel) const;
    Ray RayThrough(Vec2 pixel) const;

    void OnEnabled() override;
    void OnDisabled() override;
    /// All that run, in every world.
    static std::span<Camera* const> All();
    /// The running one of the current world whose object has the tag "MainCamera", or null.
    static Camera* Main();

    /// Around the drawing of each camera, in its world. What it sees is collected after the first.
    static Event<Camera&> OnBeforeDrawing, OnAfterDrawing;
};

}  // namespace Engine
}  // namespace ZoMobile
