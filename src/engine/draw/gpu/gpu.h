#pragma once

#include <array>
#include <span>
#include <vector>

#include "engine/draw/gpu/gpu_name.h"
#include "engine/draw/material.h"

namespace ZoMobile {
inline namespace Engine {

class Mesh;
class RenderTexture;
struct OverlayBatch;
struct OverlayList;
struct SubMesh;

/// The engine's own values in a shader, in the order of their names in gpu.cpp.
enum class GpuValue : std::uint8_t {
    Eye,
    Time,
    Screen,
    ToClip,
    LeastAlpha,
    Premultiplied,
    Filmed,
    MipBias,
    Ambient,
    LightCount,
    LightPlace,
    LightColor,
    LightCone,
    FogColor,
    FogShape,
    SunDirection,
    SunColor,
    HeightFog,
    Reflection,
    ToShadow,
    ShadowShape,
    ShadowStrength,
    Count
};

enum class GpuVariant : std::uint8_t { Plain, Skinned, Overlay };

/// A shader as the graphics context knows it, for one set of keywords and one kind of thing to draw.
struct GpuProgram {
    struct Slot {
        Property property;
        PropertyValue start;
        int location, unit;
    };
    GpuName name;
    std::vector<Slot> slots;
    std::array<int, std::size_t(GpuValue::Count)> places{};
    /// Reports what is wrong with a shader, and then has no name.
    static GpuProgram Linked(const Shader& shader, std::uint32_t keywords, GpuVariant variant);
    int Place(GpuValue value) const { return places[std::size_t(value)]; }
};

/// What a drawn thing takes its shader's values from; the first that has one wins, then the shader's start.
struct GpuValues {
    const Texture* mainPicture = nullptr;
    const PropertySet* own = nullptr;
    const Material* material = nullptr;
    const PropertySet* world = nullptr;
};

/// One of the things of a draw call: three rows of its matrix, or in the first number where its bones begin.
using Instance = std::array<Vec4, 3>;

/// The one place that speaks to the graphics context, for this room's sources. Uploads what has changed, and
/// remembers what is set, so that setting it again costs nothing.
class Gpu {
public:
    /// False without a context. Frees what was let go; call it before drawing.
    static bool Begin();
    /// Waits for the frame before the last: where pictures take longer than the game, they would pile up in
    /// memory.
    static void BeginFrame();

    static GpuName Make(GpuName::Kind kind);  ///< anything but a program
    static bool Offers(std::string_view extension);
    static bool DrawsHalfFloats();

    /// Among the keywords: the program that draws only depths, for shadows.
    static constexpr std::uint32_t CasterBit = 1u << 31;
    static const GpuProgram& Use(const Shader& shader, std::uint32_t keywords, GpuVariant variant);
    static void Apply(const GpuProgram& program, const GpuValues& values);
    static void SetBlending(Blend source, Blend target);
    static void SetDepth(bool tests, bool writes);
    /// Front faces are clockwise on the screen, and the other way round on mirrored things.
    static void SetCulling(Cull cull, bool mirrored = false);
    static constexpr int MaskUnit = 14, BonesUnit = 15;
    static void Bind(const Texture* texture, int unit);  ///< none reads as white
    /// Uploads where all things of a picture stand. Comes before its bones and before it is drawn.
    static void SetInstances(std::span<const Instance> instances);
    static void Draw(const Mesh& mesh, const SubMesh& part, std::size_t firstInstance, std::size_t instances);
    static void Bind(const OverlayList& list);
    static void Draw(const OverlayBatch& batch);  ///< of the list that is bound
    /// Draws into that picture, or onto the screen when there is none.
    static void Target(RenderTexture* picture);
    /// Uploads the rows of all bones' matrices and binds them for skinned things.
    static void SetBones(std::span<const Vec4> rows);
    /// Makes every setting count as unknown, after others spoke to the context.
    static void Forget();

    struct Released {
        GpuName::Kind kind;
        std::uint32_t name;
    };
    static std::vector<Released>& ReleasedNames();

private:
    static void Bind(const Mesh& mesh);
    static void BeginPainting();
    static void BindInstances();
    /// What has changed of the texture that was just bound.
    static void UploadPixels(Texture& picture);
    static void UploadSlices(const Texture& array);
    /// Makes a mesh's vertex array the current one; true when its lists must be uploaded. One that changes
    /// from frame to frame is written where the card no longer reads.
    static bool BindArray(GpuMesh& mesh, std::uint64_t version, bool changing);
};

}  // namespace Engine
}  // namespace ZoMobile
