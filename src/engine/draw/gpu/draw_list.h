#pragma once

#include <span>
#include <vector>

#include "engine/draw/camera.h"
#include "engine/draw/gpu/batches.h"
#include "engine/draw/mesh.h"
#include "engine/draw/renderers/renderer.h"
#include "engine/draw/surroundings.h"

namespace ZoMobile {
inline namespace Engine {

struct DrawItem {
    const Material* material;
    const PropertySet* overrides;  ///< of the renderer; null for none
    const Mesh* mesh;
    SubMesh part;
    int place;      ///< of its matrix in the list; -1 for what has bones
    int firstBone;  ///< in the list; -1 for what has none
    int lights;     ///< the list's set of lights
    bool mirrored;
};

/// A light as shaders read it; see shader_code.cpp.
struct DrawnLight {
    Vec4 place, color, cone;
    std::uint32_t layers;
};

struct LightSet {
    static constexpr int Most = 8;
    std::array<std::uint16_t, Most> lights;
    int count = 0;
    bool shadowed = true;  ///< the sun's shadows fall on it
    friend bool operator==(const LightSet& a, const LightSet& b);
};

/// All that a camera sees of its world, in drawing order: first by order number, then by state, or from back
/// to front where things are see-through. It is finished before the graphics context hears of it, and keeps
/// its memory from frame to frame.
class DrawList {
public:
    void Build(const Camera& camera) { Build(camera, camera.ToClip(), false); }
    /// What casts a shadow within another view than the camera's, in the detail that the camera sees.
    void BuildCasters(const Camera& camera, const Mat4& toClip) { Build(camera, toClip, true); }
    bool OfCasters() const { return casters_; }

    std::size_t Size() const { return order_.size(); }
    const DrawItem& operator[](std::size_t i) const { return items_[order_[i].item]; }
    /// How many from there on differ only in their places, so that one call draws them.
    std::size_t Alike(std::size_t first) const;
    const Mat4& Place(const DrawItem& item) const { return places_[item.place]; }
    const LightSet& Lights(const DrawItem& item) const { return lightSets_[item.lights]; }
    const DrawnLight& LightAt(int light) const { return lights_[light]; }
    /// Three rows of a matrix for each bone, all skins one after the other.
    std::span<const Vec4> Bones() const { return bones_; }
    const Light* Sun() const { return sun_; }

    // For renderers, while the list is built.
    void Add(const Renderer& renderer, const Mesh& mesh, const Mat4& place);
    /// For a scattered shader, which reads the first three vectors as they are.
    void AddScattered(const Renderer& renderer, const Mesh& mesh, const Mat4& rows);
    void AddSkinned(const Renderer& renderer, const Mesh& mesh, int firstBone);
    /// For small see-through things, which are drawn together with their like.
    Batches::Batch& BatchFor(const Ref<Material>& material, const Ref<Texture>& picture) {
        return batches_.For(material, picture, depth_);
    }
    /// The camera that it is built for.
    const Camera* Viewer() const { return viewer_; }
    /// The camera's, for what faces it.
    Vec3 Eye() const { return eye_; }
    Vec3 Right() const { return right_; }
    Vec3 Up() const { return up_; }
    /// Another number for each building of any list.
    std::uint64_t Building() const { return building_; }
    /// Makes room for so many; gives the first one.
    int AddBones(std::size_t count);
    void SetBone(int bone, const Mat4& toWorld) {
        const Mat4 rows = glm::transpose(toWorld);
        for (int row = 0; row < 3; ++row) bones_[std::size_t(bone) * 3 + row] = rows[row];
    }

private:
    struct Entry {
        std::uint64_t key;
        std::uint32_t item;
        std::uint32_t variant = 0;  ///< brings together what is alike within a key
    };
    /// All entries of one key and variant.
    struct Kind {
        std::uint64_t key;
        std::uint32_t variant, number;
        std::uint32_t count = 0;
    };
    void Build(const Camera& camera, const Mat4& toClip, bool casters);
    void CollectLights(const Camera& camera);
    void AddBatches();
    void Sort();
    std::uint64_t KeyOf(const Material& material, const Mesh& mesh) const;
    int LightsFor(const Renderer& renderer, const Bounds& box);
    void AddParts(const Renderer& renderer, const Mesh& mesh, int place, int firstBone,
                  const glm::mat3& shape);

    std::vector<DrawItem> items_;
    std::vector<Entry> order_, unsorted_;
    std::vector<Kind> kinds_;
    std::vector<std::uint32_t> kindOf_, known_, starts_;  ///< for Sort
    std::vector<Mat4> places_;
    std::vector<Vec4> bones_;
    std::vector<DrawnLight> lights_;
    std::vector<LightSet> lightSets_;
    const Light* sun_ = nullptr;
    const Camera* viewer_ = nullptr;
    Vec3 eye_{0}, forward_{0, 0, 1}, right_{1, 0, 0}, up_{0, 1, 0};
    Batches batches_;
    std::uint64_t building_ = 0;
    bool casters_ = false;
    // Of the renderer that is just being collected.
    int lightSet_ = 0;
    float depth_ = 0;
    float unseen_ = 0;  ///< a length in the world that makes no difference there
};

}  // namespace Engine
}  // namespace ZoMobile
