/*
 * Turns what a camera sees into a sorted list of draw items. Build collects the lights, skips
 * renderers that cannot be seen, and lets each of the others add its meshes through Collect. These
 * all end in AddParts, which stores an item and a small entry with its sorting key. Depth, light
 * set and smallest visible size are kept as members for the renderer at hand, so the adding
 * methods rely on Build having set them. Batches join last, then Sort orders the entries, and
 * Alike tells how many in a row can share one call.
 */
#include "engine/draw/gpu/draw_list.h"

#include <algorithm>
#include <bit>

#include "base/clock.h"
#include "base/measuring/timing.h"
#include "base/prefetch.h"
#include "engine/draw/graphics.h"
#include "engine/draw/renderers/instanced_renderer.h"
#include "engine/scene/world.h"

namespace ZoMobile {
inline namespace Engine {

// Only the first count lights matter; the places after them are left over.
bool operator==(const LightSet& a, const LightSet& b) {
    return a.count == b.count && a.shadowed == b.shadowed &&
           std::equal(a.lights.begin(), a.lights.begin() + a.count, b.lights.begin());
}

// One opaque material is enough; AddParts later leaves out the see-through parts.
static bool CastsShadow(const Renderer& renderer) {
    return renderer.castsShadows &&
           std::ranges::any_of(renderer.Materials(), [](const Ref<Material>& material) {
               return material && material->Order() < TransparentOrder;
           });
}

// Lists the lights of the camera's world and settles which one is the sun: the one the
// surroundings name, or else the strongest directional light.
void DrawList::CollectLights(const Camera& camera) {
    lights_.clear();
    lightSets_.clear();
    sun_ = camera.InWorld().Part<Surroundings>().sun.Get();
    const Light* strongest = nullptr;
    std::size_t sunPlace = SIZE_MAX;
    for (const Light* light : Light::All()) {
        if (&light->InWorld() != &camera.InWorld()) continue;
        const SceneObject& object = light->Owner();
        // Angles are for the full cone, so half is used: 60 degrees give cos 30, about 0.87.
        const float inner = std::cos(glm::radians(light->innerAngle / 2));
        const Vec4 color(Vec3(light->color) * light->strength, inner);
        if (light->kind == LightKind::Directional) {
            if (!strongest || light->strength > strongest->strength) strongest = light;
            // Without a named sun this moves on each time a stronger light turns up, and so ends
            // at the strongest.
            if (light == (sun_ ? sun_ : strongest)) sunPlace = lights_.size();
            lights_.push_back({Vec4(object.Forward(), 0), color, Vec4(0, 0, 0, -2), light->layers});
            continue;
        }
        const bool spot = light->kind == LightKind::Spot;
        // A little less than the inner angle's, as the shader needs a way between the two.
        const float outer = std::min(std::cos(glm::radians(light->outerAngle / 2)), inner - 0.001f);
        // The range is stored as its inverse, and directional lights have 0 there, which is how
        // LightsFor tells them apart.
        lights_.push_back({Vec4(object.Position(), 1 / std::max(light->range, 0.001f)), color,
                           spot ? Vec4(object.Forward(), outer) : Vec4(0, 0, 0, -2), light->layers});
    }
    if (!sun_) sun_ = strongest;
    // Marks the sun's entry, where -2 means no cone. Without a sun in the list the place is still
    // SIZE_MAX and nothing is marked.
    if (sunPlace < lights_.size()) lights_[sunPlace].cone.w = -3;
}

// Keeps the strongest lights that reach the box, sorted by weight, and returns the number of their
// set.
int DrawList::LightsFor(const Renderer& renderer, const Bounds& box) {
    LightSet set;
    // The same for all casters, whose list of lights is empty, so that they share one set.
    set.shadowed = casters_ || renderer.receivesShadows;
    std::array<float, LightSet::Most> weights;
    const std::uint32_t layer = 1u << renderer.Owner().Layer();
    for (std::size_t i = 0; i < lights_.size(); ++i) {
        const DrawnLight& light = lights_[i];
        if (!(light.layers & layer)) continue;
        float weight = 1000;  // those that shine everywhere come first
        if (light.place.w > 0) {
            // The distance to the nearest point of the box, 0 inside it. A light with range 10 at
            // 4 metres weighs 1 - 4 * 0.1 = 0.6, and beyond 10 it is skipped.
            const Vec3 way = glm::max(glm::abs(Vec3(light.place) - box.center) - box.extents, Vec3(0));
            weight = 1 - glm::length(way) * light.place.w;
            if (weight <= 0) continue;
        }
        weight *= light.color.r + light.color.g + light.color.b;
        // Once the set is full, a light must outweigh the last one and takes its place.
        int place = set.count < LightSet::Most ? set.count++ : LightSet::Most;
        if (place == LightSet::Most) {
            if (weight <= weights[LightSet::Most - 1]) continue;
            --place;
        }
        for (; place > 0 && weights[place - 1] < weight; --place) {
            weights[place] = weights[place - 1];
            set.lights[place] = set.lights[place - 1];
        }
        weights[place] = weight;
        set.lights[place] = static_cast<std::uint16_t>(i);
    }
    // Neighbours mostly share their lights, and then need not set them again.
    const auto recent = lightSets_.size() > 16 ? lightSets_.end() - 16 : lightSets_.begin();
    // Only the last 16 are compared, to keep this cheap. An older set that is equal is merely
    // stored again.
    const auto known = std::find(recent, lightSets_.end(), set);
    if (known != lightSets_.end()) return int(known - lightSets_.begin());
    lightSets_.push_back(set);
    return int(lightSets_.size()) - 1;
}

void DrawList::Build(const Camera& camera, const Mat4& toClip, bool casters) {
    const auto measured = ZoRuntimeTiming::Measure(FrameMarker::DrawList);
    casters_ = casters;
    items_.clear();
    order_.clear();
    places_.clear();
    bones_.clear();
    static std::uint64_t buildings = 0;
    building_ = ++buildings;
    viewer_ = &camera;
    CollectLights(camera);
    // After CollectLights and not instead of it, as the sun is still needed.
    if (casters) lights_.clear();
    const Frustum frustum(toClip);
    eye_ = camera.Owner().Position();
    forward_ = camera.Owner().Forward();
    right_ = camera.Owner().Right();
    up_ = camera.Owner().Up();
    batches_.Begin();
    // Of the picture's height: about a pixel of a phone's.
    const float unseenShare = 1 / (720 * Graphics::DetailBias);
    // With a field of view of 60 degrees this is 1.15, so at 10 metres and a bias of 1 about 0.016
    // metres go unseen.
    const float heightAtOneMetre = 2 * std::tan(glm::radians(camera.fieldOfView / 2));
    const auto renderers = Renderer::In(camera.InWorld());
    for (std::size_t i = 0; i < renderers.size(); ++i) {
        // The renderer itself is fetched eight ahead, and what it points to four ahead, when its
        // own memory should have arrived.
        if (i + 8 < renderers.size()) {
            Prefetch(renderers[i + 8], sizeof(Renderer) + 64);
            Prefetch(&renderers[i + 4]->Owner(), 64);
            Prefetch(renderers[i + 4]->Materials().data());
        }
        const Renderer* renderer = renderers[i];
        const SceneObject& object = renderer->Owner();
        if (renderer->Hidden() || !(camera.layers >> object.Layer() & 1)) continue;
        if (casters && !CastsShadow(*renderer)) continue;
        Bounds box = renderer->Box();
        box.extents *= renderer->Reach();
        if (!frustum.Sees(box)) continue;
        const float farthest = camera.layerFarthest[object.Layer()];
        // Measured to the near side of a sphere around the box, so nothing vanishes while a part
        // of it may be in range. A limit of 0 means none.
        if (farthest > 0 && glm::distance(eye_, box.center) - glm::length(box.extents) > farthest) continue;
        depth_ = glm::dot(box.center - eye_, forward_);
        const float away = glm::length(glm::max(glm::abs(eye_ - box.center) - box.extents, Vec3(0)));
        unseen_ = unseenShare * (camera.orthographic ? 2 * camera.halfHeight : away * heightAtOneMetre);
        lightSet_ = LightsFor(*renderer, box);
        // Being drawn as a caster does not count as being seen.
        if (!casters) renderer->seen_ = Clock::FrameNumber();
        renderer->Collect(*this);
    }
    AddBatches();
    Sort();
}

/// A crowd has many entries of few kinds, so only those are compared.
void DrawList::Sort() {
    // Finds the distinct kinds with a hash table, sorts those, and then deals every entry into its
    // kind's stretch. Entries of one kind keep the order in which they were added.
    constexpr std::uint32_t None = ~0u;
    // More than twice the entries, so a free place always ends the search; a power of two, so a
    // mask can wrap it. 100 entries get 256 places.
    const std::size_t places = std::bit_ceil(2 * order_.size() + 1);
    known_.assign(places, None);
    kinds_.clear();
    kindOf_.clear();
    for (const Entry& entry : order_) {
        std::size_t place = (entry.key ^ std::uint64_t(entry.variant) << 20) * 0x9E3779B97F4A7C15u >> 20;
        for (;; ++place) {
            std::uint32_t& known = known_[place &= places - 1];
            if (known == None) {
                known = std::uint32_t(kinds_.size());
                kinds_.push_back({entry.key, entry.variant, known});
            }
            Kind& kind = kinds_[known];
            // Another kind sits here, so the search goes on to the next place.
            if (kind.key != entry.key || kind.variant != entry.variant) continue;
            ++kind.count;
            kindOf_.push_back(known);
            break;
        }
    }
    std::sort(kinds_.begin(), kinds_.end(), [](const Kind& a, const Kind& b) {
        return a.key != b.key ? a.key < b.key : a.variant < b.variant;
    });
    starts_.resize(kinds_.size());
    std::uint32_t start = 0;
    // Counts of 3, 1 and 2 start at 0, 3 and 4. They are filed by number, as sorting has moved the
    // kinds.
    for (const Kind& kind : kinds_) starts_[kind.number] = std::exchange(start, start + kind.count);
    std::swap(order_, unsorted_);
    order_.resize(unsorted_.size());
    for (std::size_t i = 0; i < unsorted_.size(); ++i) order_[starts_[kindOf_[i]]++] = unsorted_[i];
}

// The material's order fills the top 12 bits and so decides first. Below it, see-through things go
// by depth and the others by shader, material and mesh, to bring equal ones together.
std::uint64_t DrawList::KeyOf(const Material& material, const Mesh& mesh) const {
    std::uint64_t key = std::uint64_t(std::clamp(material.Order(), 0, 0xFFF)) << 52;
    // The bits of floats from 0 up rise with their value, so turning them over puts the farthest
    // first.
    if (material.Order() >= TransparentOrder)
        key |= std::uint64_t(~std::bit_cast<std::uint32_t>(std::max(depth_, 0.0f))) << 20;
    else
        key |= std::uint64_t(material.Look().number & 0xFF) << 44 | (material.InstanceId() & 0x3FFFFF) << 22 |
               (mesh.InstanceId() & 0x3FFFFF);
    return key;
}

void DrawList::AddBatches() {
    const std::size_t count = batches_.Finish();
    if (count == 0) return;
    // All batches share one place that moves nothing and one set without lights.
    places_.emplace_back(1);
    lightSets_.push_back({});
    for (std::size_t i = 0; i < count; ++i) {
        const Batches::Batch& batch = batches_[i];
        if (batch.mesh->Data().indices.empty()) continue;
        // KeyOf reads the depth from this member, which still holds that of the last renderer.
        depth_ = batch.depth;
        order_.push_back({KeyOf(*batch.material, *batch.mesh), std::uint32_t(items_.size())});
        items_.push_back({batch.material.Get(), &batch.picture, batch.mesh.Get(), batch.mesh->Parts()[0],
                          int(places_.size()) - 1, -1, int(lightSets_.size()) - 1, false});
    }
}

// Counts the items from first on that differ at most in place or bones. The first must exist.
std::size_t DrawList::Alike(std::size_t first) const {
    auto look = [this](std::size_t i) {
        const DrawItem& item = (*this)[i];
        return std::tuple(item.material, item.overrides, item.mesh, item.part.firstIndex,
                          item.part.indexCount, item.lights, item.mirrored, item.firstBone < 0);
    };
    const auto same = look(first);
    std::size_t end = first + 1;
    const bool scattered = (*this)[first].material->Look().scattered;
    const std::size_t last = scattered ? std::min(Size(), first + InstancedRenderer::MostInACall) : Size();
    while (end < last && look(end) == same) ++end;
    return end - first;
}

// Returns a number and not a pointer, because later growth may move the rows.
int DrawList::AddBones(std::size_t count) {
    const auto first = int(bones_.size() / 3);
    bones_.resize(bones_.size() + count * 3);
    return first;
}

void DrawList::Add(const Renderer& renderer, const Mesh& mesh, const Mat4& place) {
    places_.push_back(place);
    AddParts(renderer, mesh, int(places_.size()) - 1, -1, glm::mat3(place));
}

void DrawList::AddScattered(const Renderer& renderer, const Mesh& mesh, const Mat4& rows) {
    places_.push_back(glm::transpose(rows));
    AddParts(renderer, mesh, int(places_.size()) - 1, -1, glm::mat3(1));
}

// The bones' rows must be filled in before this, as the first bone's are read here. Taking rows
// for columns leaves the determinant's sign as it is.
void DrawList::AddSkinned(const Renderer& renderer, const Mesh& mesh, int firstBone) {
    const Vec4* rows = &bones_[std::size_t(firstBone) * 3];
    AddParts(renderer, mesh, -1, firstBone, glm::mat3(rows[0], rows[1], rows[2]));
}

// Chooses the level of detail, joins neighbouring parts and stores an item for each that remains.
void DrawList::AddParts(const Renderer& renderer, const Mesh& mesh, int place, int firstBone,
                        const glm::mat3& shape) {
    const bool mirrored = glm::determinant(shape) < 0;
    const float scale = std::sqrt(
        std::max({glm::dot(shape[0], shape[0]), glm::dot(shape[1], shape[1]), glm::dot(shape[2], shape[2])}));
    const auto& materials = renderer.Materials();
    // The unseen size is in the world's units and the mesh wants its own: at scale 2, 0.016
    // becomes 0.008.
    const auto parts = unseen_ < mesh.Data().wholeBelow ? mesh.Parts() : mesh.Parts(unseen_ / scale);
    const std::size_t count = std::min(materials.size(), parts.size());
    for (std::size_t i = 0; i < count; ++i) {
        const Material* material = materials[i].Get();
        SubMesh part = parts[i];
        // Neighbours of one material are one call.
        while (i + 1 < count && materials[i + 1] == material &&
               parts[i + 1].firstIndex == part.firstIndex + part.indexCount)
            part.indexCount += parts[++i].indexCount;
        // Parts of 300 and 150 indices that follow each other have become one of 450 by now.
        if (!material || part.indexCount == 0) continue;
        // What is see-through keeps its order.
        const bool alike = material->Order() < TransparentOrder;
        if (casters_ && !alike) continue;
        // Keeps apart what has the same key but cannot share a call. See-through entries all get
        // 0, so that at equal keys they stay in the order they were added.
        order_.push_back({KeyOf(*material, mesh), std::uint32_t(items_.size()),
                          alike ? (part.firstIndex << 8) ^ std::uint32_t(lightSet_ * 2 + mirrored) : 0});
        // Empty overrides become null, so that Alike can match items of different renderers.
        items_.push_back({material, renderer.overrides.Empty() ? nullptr : &renderer.overrides, &mesh, part,
                          place, firstBone, lightSet_, mirrored});
    }
}

}  // namespace Engine
}  // namespace ZoMobile
