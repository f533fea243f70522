/*
 * Lays values, keywords and a draw order over a shader. Reads go through Find, which prefers a
 * value that was set to the shader's start value; Vector and Picture convert it, and Setting
 * checks its range for blending, culling and depth. KeywordBits turns keyword names into the bits
 * with which Gpu::Use picks a program.
 */
#include "engine/draw/material.h"

#include <algorithm>

#include "base/record.h"

namespace ZoMobile {
inline namespace Engine {

Ref<Material> Material::Make(std::string_view shader) {
    const Shader* found = Shader::Named(shader);
    return found ? MakeAsset<Material>(*found) : nullptr;
}

namespace {

struct MaterialRecord {
    std::string shader;
    PropertySet values;
    std::vector<std::string> keywords;
    // Left out of the file, it leaves the shader's own order in place.
    std::optional<int> order;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("shader", shader);
        field("values", values);
        field("keywords", keywords);
        field("order", order);
    }
};

}  // namespace

Ref<Material> Material::Parse(const JsonValue& json) {
    MaterialRecord record;
    FromJson(json, record);
    Ref<Material> material = Make(record.shader);
    if (!material) throw DataError("there is no shader '" + record.shader + "'");
    material->values_ = std::move(record.values);
    material->keywords_ = std::move(record.keywords);
    if (record.order) material->order_ = *record.order;
    return material;
}

// Blending and depth follow these values only if the shader declares them, since Setting asks it
// first; the order changes in any case.
void Material::MakeTransparent() {
    Set("_Surface", 1.0f);
    Set("_SrcBlend", float(Blend::SourceAlpha));
    Set("_DstBlend", float(Blend::OneMinusSourceAlpha));
    Set("_ZWrite", 0.0f);
    SetKeyword("_SURFACE_TYPE_TRANSPARENT", true);
    order_ = EffectOrder;
}

// Later changes to either one leave the other alone, but their textures are the same objects.
Ref<Material> Material::Copy() const {
    auto copy = MakeAsset<Material>(*shader_);
    copy->name = name;
    copy->runtime = true;
    copy->order_ = order_;
    copy->values_ = values_;
    copy->keywords_ = keywords_;
    return copy;
}

// The result points into the values or the shader, so it is for use before the next change.
const PropertyValue* Material::Find(Property property) const {
    if (const PropertyValue* set = values_.Find(property)) return set;
    const Shader::Value* known = shader_->Find(property);
    return known ? &known->start : nullptr;
}

Vec4 Material::Vector(Property property) const {
    const PropertyValue* value = Find(property);
    if (!value) return Vec4(0);
    // A plain 0.2 becomes (0.2, 0, 0, 0), which lets Number read x for both kinds.
    if (const float* number = std::get_if<float>(value)) return Vec4(*number, 0, 0, 0);
    const Vec4* vector = std::get_if<Vec4>(value);
    return vector ? *vector : Vec4(0);
}

Ref<Texture> Material::Picture(Property property) const {
    const PropertyValue* value = Find(property);
    const Ref<Texture>* picture = value ? std::get_if<Ref<Texture>>(value) : nullptr;
    return picture ? *picture : nullptr;
}

int Material::Setting(Property property, int fallback, int most) const {
    // Values outlive a change of shader, so one that the present shader does not declare must not
    // count here.
    const PropertyValue* value = shader_->Find(property) ? Find(property) : nullptr;
    const float* number = value ? std::get_if<float>(value) : nullptr;
    // With `most` at 2, 1.7 gives 1, while -1, 3 and NaN give the fallback.
    return number && *number >= 0 && *number <= float(most) ? int(*number) : fallback;
}

BlendPair Material::Blending() const {
    static const Property source("_SrcBlend"), target("_DstBlend");
    // This has to be the highest value of Blend, or those above it would be refused.
    constexpr int last = int(Blend::OneMinusSourceAlpha);
    return {Blend(Setting(source, int(shader_->source), last)),
            Blend(Setting(target, int(shader_->target), last))};
}

Cull Material::Culling() const {
    static const Property cull("_Cull");
    return ZoMobile::Cull(Setting(cull, int(shader_->cull), 2));
}

bool Material::WritesDepth() const {
    static const Property writes("_ZWrite");
    return Setting(writes, shader_->writesDepth, 1) != 0;
}

bool Material::Keyword(std::string_view keyword) const {
    return std::find(keywords_.begin(), keywords_.end(), keyword) != keywords_.end();
}

void Material::SetKeyword(std::string_view keyword, bool on) {
    if (on == Keyword(keyword)) return;
    if (on)
        keywords_.emplace_back(keyword);
    else
        std::erase(keywords_, keyword);
}

std::uint32_t Material::KeywordBits() const {
    std::uint32_t bits = 0;
    for (const std::string& keyword : keywords_)
        if (int number = shader_->KeywordNumber(keyword); number >= 0) bits |= 1u << number;
    return bits;
}

}  // namespace Engine
}  // namespace ZoMobile
