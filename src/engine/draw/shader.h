#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/properties.h"

namespace ZoMobile {
inline namespace Engine {

/// How colours meet what is there already; the numbers stand in content files.
enum class Blend : std::uint8_t {
    Zero,
    One,
    TargetColor,
    SourceColor,
    OneMinusTargetColor,
    SourceAlpha,
    OneMinusSourceColor,
    TargetAlpha,
    OneMinusTargetAlpha,
    SourceAlphaSaturate,
    OneMinusSourceAlpha
};
struct BlendPair {
    Blend source, target;
};
/// A shader may mark the pixels that it covers with a bit, and another may draw on marked pixels only.
enum class Stencil : std::uint8_t { None, Marks, OnlyOnMarked };
enum class Cull : std::uint8_t { None, Front, Back };

/// Places in the drawing order of a camera. From Transparent on, what is farther away is drawn first.
enum DrawOrder : int { OpaqueOrder = 2000, CutOutOrder = 2450, TransparentOrder = 2501, EffectOrder = 3000 };

/// A way of drawing surfaces. Its code is compiled into the program; content only picks one by name, or by a
/// path under which older content knows it.
///
/// The code is GLSL: `vec4 Surface()` gives the colour of a point, from Uv, Tint (the vertex colour), Place
/// and Normal in the world, and its properties by their names; Lit() and Fogged() light it and veil it,
/// SunShadow() is what Lit() counts in, see shader_code.cpp. With `vertexCode`, `void Shape(inout Vertex
/// vertex)` may move the vertices before.
struct Shader {
    struct Value {
        Property property;
        PropertyValue start;
    };

    std::string name;
    std::vector<std::string> paths;
    std::vector<Value> properties;
    /// Each is a `#define` of the code when a material switches it on.
    std::vector<std::string> keywords;
    std::string code;
    std::string vertexCode;

    int order = OpaqueOrder;
    // What a material's "_SrcBlend", "_DstBlend", "_Cull" and "_ZWrite" change, when the shader has them.
    Blend source = Blend::One, target = Blend::Zero;
    Cull cull = Cull::Back;
    bool writesDepth = true, testsDepth = true;
    bool behindAll = false;  ///< as far away as can be, like the sky
    /// Drawn by an InstancedRenderer: its vertex code reads each copy's two vectors as aRow1 and aRow2.
    bool scattered = false;

    Stencil stencil = Stencil::None;
    std::string stencilBit;  ///< the value of its materials that holds the bit

    int number = 0;  ///< given when it is registered

    const Value* Find(Property property) const;
    int KeywordNumber(std::string_view keyword) const;  ///< -1 for one it does not know

    /// Kept for good. A later one of the same name takes the place of the earlier for new materials.
    static const Shader& Register(Shader shader);
    /// Null when there is none.
    static const Shader* Named(std::string_view nameOrPath);
};

}  // namespace Engine
}  // namespace ZoMobile
