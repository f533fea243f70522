/*
 * Keeps the list of enabled cameras and does their geometry: the matrices, the planes for leaving
 * out unseen boxes, and the ways between world and pixels. ToView and Projection are the base on
 * which ToClip, CutOffAt and ToScreen build, and Pixels gives the area that screen places refer
 * to. OnEnabled and OnDisabled keep the list, which holds plain pointers and owns no camera.
 */
#include "engine/draw/camera.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>
#include <vector>

#include "engine/platform/device.h"
#include "engine/scene/world.h"

namespace ZoMobile {
inline namespace Engine {

static std::vector<Camera*> running;

Event<Camera&> Camera::OnBeforeDrawing, Camera::OnAfterDrawing;

Frustum::Frustum(const Mat4& toClip) {
    const Mat4 rows = glm::transpose(toClip);
    for (int plane = 0; plane < 6; ++plane) {
        // A point is inside when -w <= x <= w, and likewise for y and z. Each bound is a sum or
        // difference of matrix rows: plane 0 is w + x >= 0, plane 1 is w - x >= 0. Their lengths
        // are not made 1, as Sees needs the sign alone.
        const Vec4 inwards = plane % 2 ? rows[3] - rows[plane / 2] : rows[3] + rows[plane / 2];
        for (int part = 0; part < 4; ++part) planes_[part][plane] = inwards[part];
    }
}

bool Frustum::Sees(const Bounds& box) const {
    const auto& [x, y, z, w] = planes_;
    // Tries the corner of the box that lies farthest along each plane's normal; if even that is
    // behind, the whole box is. For the plane (1, 0, 0, 0), a box at x = -3 with extent 2 gives -1
    // and is out, with extent 4 it gives 1 and counts. The two unused planes are all zeros and
    // give 0, which is not below 0.
    int behind = 0;
    for (std::size_t i = 0; i < w.size(); ++i)
        behind += x[i] * box.center.x + y[i] * box.center.y + z[i] * box.center.z + w[i] +
                      std::abs(x[i]) * box.extents.x + std::abs(y[i]) * box.extents.y +
                      std::abs(z[i]) * box.extents.z <
                  0;
    return behind == 0;
}

// The span looks into the list itself, so enabling a camera may make it invalid. Whoever runs
// foreign code while walking it must copy the cameras first.
std::span<Camera* const> Camera::All() { return running; }
void Camera::OnEnabled() { running.push_back(this); }
void Camera::OnDisabled() { std::erase(running, this); }

Camera* Camera::Main() {
    for (Camera* camera : running)
        if (camera->Owner().Tag() == "MainCamera" && &camera->InWorld() == &World::Current()) return camera;
    return nullptr;
}

Rect Camera::Pixels() const {
    const RenderTexture* picture = target.Get();
    const Vec2 size = picture ? picture->Size() : Device::Current().screenSize;
    return {viewport.x * size.x, viewport.y * size.y, viewport.width * size.x, viewport.height * size.y};
}

Mat4 Camera::ToView() const {
    if (ownView) return *ownView;
    // The scale is left at 1, so that a scaled object does not stretch the picture.
    return glm::inverse(Placement(Owner().Position(), Owner().Rotation(), Vec3(1)));
}

// The world's left-handed space becomes that of the graphics context here and nowhere else: depth grows
// forwards, so that triangles which are clockwise from their front are so on the screen.
Mat4 Camera::Projection() const {
    if (ownProjection) return *ownProjection;
    const Rect pixels = Pixels();
    const float aspect = pixels.height > 0 ? pixels.width / pixels.height : 1;
    if (orthographic)
        return glm::orthoLH_NO(-halfHeight * aspect, halfHeight * aspect, -halfHeight, halfHeight, nearest,
                               farthest);
    return glm::perspectiveLH_NO(glm::radians(fieldOfView), aspect, nearest, farthest);
}

Mat4 Camera::CutOffAt(Vec4 plane) const {
    Mat4 rows = glm::transpose(Projection());
    // The far plane tilts too, and still passes through the corner of the view that is farthest from the new
    // one.
    const Vec4 corner = glm::inverse(Projection()) * Vec4(glm::sign(plane.x), glm::sign(plane.y), 1, 1);
    // On the new plane the dot product is 0, so depth becomes -w, the near limit. At the corner,
    // whose w is 1, it becomes 2 - 1 = 1, the far limit. The division also makes the length of the
    // plane's normal irrelevant.
    rows[2] = plane * (2 / glm::dot(plane, corner)) - rows[3];
    return glm::transpose(rows);
}

Vec3 Camera::ToScreen(Vec3 place) const {
    const Vec3 view = TransformPoint(ToView(), place);
    const Vec4 clip = Projection() * Vec4(view, 1);
    const Rect pixels = Pixels();
    // Behind the camera the picture is mirrored; the sign of the distance tells.
    const float weight = clip.w == 0 ? 1e-6f : clip.w;
    // Clip places from -1 to 1 become shares from 0 to 1: 0.5 gives 0.75, which is pixel 1440 of a
    // picture 1920 wide that starts at 0.
    return {pixels.x + (clip.x / weight + 1) / 2 * pixels.width,
            pixels.y + (clip.y / weight + 1) / 2 * pixels.height, view.z};
}

Vec3 Camera::FromScreen(Vec3 pixel) const {
    const Rect pixels = Pixels();
    const Vec2 share((pixel.x - pixels.x) / pixels.width * 2 - 1,
                     (pixel.y - pixels.y) / pixels.height * 2 - 1);
    // Half the height of the view at that distance. With 60 degrees and a distance of 10 it is
    // tan(30°) * 10, about 5.77; an orthographic view has the same height everywhere.
    const float up = orthographic ? halfHeight : std::tan(glm::radians(fieldOfView) / 2) * pixel.z;
    const Vec3 view(share.x * up * pixels.width / pixels.height, share.y * up, pixel.z);
    return TransformPoint(Placement(Owner().Position(), Owner().Rotation(), Vec3(1)), view);
}

Ray Camera::RayThrough(Vec2 pixel) const {
    const Vec3 start = FromScreen(Vec3(pixel, nearest));
    // Two points of the same pixel give the direction, which serves both kinds of projection: the
    // rays spread in perspective and run parallel otherwise.
    return {start, Normalized(FromScreen(Vec3(pixel, farthest)) - start)};
}

}  // namespace Engine
}  // namespace ZoMobile
