#pragma once

#include "engine/draw/shader.h"

namespace ZoMobile {
inline namespace Engine {

/// A shader with its values. Renderers share materials; Copy makes one of their own.
class Material final : public Object {
public:
    explicit Material(const Shader& shader) : shader_(&shader), order_(shader.order) {}
    /// None when there is no such shader.
    static Ref<Material> Make(std::string_view shader);
    /// From a file: { "shader": "Lit", "values": { "_BaseMap": "path", "_BaseColor": [1, 1, 1, 1],
    /// "_Smoothness": 0.2 }, "keywords": [], "order": 2000 }.
    static Ref<Material> Parse(const JsonValue& json);
    Ref<Material> Copy() const;

    std::string name;      ///< of its file, without folder and ending
    bool runtime = false;  ///< made by code in the place of one that came with the content

    const Shader& Look() const { return *shader_; }
    /// Values stay, also those that the new shader does not know.
    void SetShader(const Shader& shader) { shader_ = &shader; }
    /// Whether the shader knows a value of that name.
    bool Has(Property property) const { return shader_->Find(property) != nullptr; }

    template <class T>
    void Set(Property property, T value) {
        values_.Set(property, std::move(value));
    }
    /// The picture is repeated `scale` times and moved by `offset`, as a share of it.
    void SetTiling(Property picture, Vec2 scale, Vec2 offset = Vec2(0)) {
        values_.Set(picture.Name() + "_ST", Vec4(scale, offset));
    }

    // What was set, or else the shader's own start value; nought and none for what it does not know.
    float Number(Property property) const { return Vector(property).x; }
    Vec4 Vector(Property property) const;
    Ref<Texture> Picture(Property property) const;
    Ref<Texture> MainPicture() const { return Picture("_BaseMap"); }
    const PropertySet& Values() const { return values_; }

    bool Keyword(std::string_view keyword) const;
    void SetKeyword(std::string_view keyword, bool on);
    /// One bit for each keyword of the shader.
    std::uint32_t KeywordBits() const;

    // What its values, or else its shader, say about these.
    BlendPair Blending() const;
    Cull Culling() const;
    bool WritesDepth() const;

    /// Blends it over what is behind, by its opacity.
    void MakeTransparent();

    /// See DrawOrder.
    int Order() const { return order_; }
    void SetOrder(int order) { order_ = order; }

private:
    const PropertyValue* Find(Property property) const;
    int Setting(Property property, int fallback, int most) const;

    const Shader* shader_;
    int order_;
    PropertySet values_;
    std::vector<std::string> keywords_;
};

}  // namespace Engine
}  // namespace ZoMobile
