/*
 * Hides and shows the renderers below one object by their distance over the ground from the
 * player, or from the camera while no player is found. The renderers are gathered and sorted by
 * kind once; OnFrame then makes a pass at an interval, and leaves it out while neither the centre,
 * the settings nor the object's placement has changed. A pass sets only the HiddenByPropRange
 * reason, which disabling lifts again.
 */
#include "world/streaming/prop_culling.h"

#include <algorithm>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/vector_relational.hpp>

#include "base/clock.h"
#include "core/client_context.h"
#include "engine/platform/device.h"
#include "quality/hidden_by.h"
#include "quality/performance_manager.h"
#include "quality/performance_policy.h"
#include "quality/performance_settings.h"

namespace ZoMobile {

namespace {

using Category = GrestanPropCategory;

template <class Vector>
float Squared(Vector way) {
    return glm::dot(way, way);
}

bool Same(const Mat4& a, const Mat4& b) {
    for (int column = 0; column < 4; ++column)
        if (Squared(a[column] - b[column]) >= 1e-10f) return false;
    return true;
}

/// The share of the view distance within which a prop is seen.
float Reach(Category category, const Bounds& box, ZoDetail detail) {
    // Compared with the full diagonal of the box, not with one side: extents of 4, 4, 4 give 3 *
    // 64 = 192, which is below 256 and small, while 5, 5, 5 give 300 and are not.
    constexpr float Small = 16;
    const bool low = detail == ZoDetail::Low, high = detail == ZoDetail::High;
    const float all = low ? 0.55f : high ? 1.0f : 0.8f;
    // At a view distance of 200, trees are seen to 49.5 on Low (0.55 * 0.45), to 112 at the middle
    // detail (0.8 * 0.7) and to 200 on High.
    if (category == Category::Tree && !high) return all * (low ? 0.45f : 0.7f);
    if (category == Category::Decor && Squared(box.extents * 2.0f) < Small * Small)
        return all * (low ? 0.4f : 0.65f);
    return category == Category::Structure && low ? all * 0.75f : all;
}

}  // namespace

bool GrestanPropCulling::CategoryAllowed(const ZoPerformanceOptions& options, Category category) {
    return options.mapShowProps && (category == Category::Structure ? options.mapShowBuildings
                                    : category == Category::Tree    ? options.mapShowTrees
                                    : category == Category::Decor   ? options.mapShowDecor
                                                                    : true);
}

bool GrestanPropCulling::HidesDecor(Vec3 place) const {
    return std::ranges::any_of(props_, [&](const Prop& prop) {
        return prop.category == Category::Decor && prop.renderer && prop.renderer->Hidden() &&
               glm::all(glm::lessThanEqual(glm::abs(place - prop.box.center), prop.box.extents));
    });
}

void GrestanPropCulling::Configure(float distance) {
    visibleDistance_ = std::max(distance, 10.0f);
    SettingsChanged();
}

void GrestanPropCulling::SettingsChanged() {
    // Both are needed: the first lets the next frame past the interval, the second past the check
    // for a centre that stands still.
    nextUpdate_ = 0;
    refreshVisibility_ = true;
}

void GrestanPropCulling::OnCreated() {
    for (Renderer* renderer : Owner().AllBelow<Renderer>(Among::All)) {
        props_.push_back({renderer, GrestanPropKind::Classify(renderer)});
        renderer->castsShadows = renderer->receivesShadows = false;
    }
    CacheBounds();
    if (!Device::Current().phone) return;
    if (visibleDistance_ > 90) visibleDistance_ = 72;
    updateInterval_ = std::max(updateInterval_, 0.55f);
}

void GrestanPropCulling::CacheBounds() {
    placed_ = Owner().ToWorld();
    for (Prop& prop : props_)
        if (prop.renderer) prop.box = prop.renderer->Box();
    refreshVisibility_ = true;
}

void GrestanPropCulling::OnEnabled() {
    settings_ = Listen(ZoPerformanceSettings::Changed, [this] { SettingsChanged(); });
    SettingsChanged();
}

void GrestanPropCulling::OnDisabled() {
    settings_.End();
    for (const Prop& prop : props_)
        if (prop.renderer) prop.renderer->Hide(HiddenByPropRange, false);
}

void GrestanPropCulling::OnFrame() {
    if (Clock::UnscaledTime() < nextUpdate_) return;
    nextUpdate_ = Clock::UnscaledTime() + updateInterval_;
    if (!player_) player_ = ZoClientContext::FindTagged("Player");
    const Camera* camera = player_ ? nullptr : ZoClientContext::Camera();
    if (!player_ && !camera) return;
    const Vec3 center = player_ ? player_->Position() : camera->Owner().Position();
    // Must come before the check below, since new boxes call for a pass even when the centre has
    // not moved. Only the root's placement is compared, so props are taken to keep their place
    // below it.
    if (!Same(placed_, Owner().ToWorld())) CacheBounds();
    if (!refreshVisibility_ && Squared(center - lastCenter_) < 1e-4f) return;
    lastCenter_ = center;
    Cull(center);
    refreshVisibility_ = false;
}

void GrestanPropCulling::Cull(Vec3 center) {
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    const bool chosen = options.enabled && ZoPerformanceManager::Instance();
    for (Prop& prop : props_) {
        if (!prop.renderer) continue;
        const float limit = chosen
                                ? options.viewDistance * Reach(prop.category, prop.box, options.mapObjectHd)
                                : visibleDistance_;
        // How far the centre lies outside the box along each axis, 0 where it is within. With the
        // centre at x 30, z 14 and a box at 10, 10 with extents of 5, this is 15 and 0. Height is
        // left out below.
        const Vec3 beyond = glm::max(glm::abs(center - prop.box.center) - prop.box.extents, 0.0f);
        // The answer of the last pass goes into InRange, and the new one takes its place.
        prop.visible = (!chosen || CategoryAllowed(options, prop.category)) &&
                       ZoPerformancePolicy::InRange(Squared(Vec2(beyond.x, beyond.z)), limit, prop.visible);
        prop.renderer->Hide(HiddenByPropRange, !prop.visible);
    }
}

}  // namespace ZoMobile
