#include "engine/draw/material.h"

#include <algorithm>

namespace ZoMobile {
inline namespace Engine {

Ref<Material> Material::Make(std::string_view shader) {
    const Shader* found = Shader::Named(shader);
    return found ? MakeAsset<Material>(*found) : nullptr;
}

Ref<Material> Material::Copy() const {
    auto copy = MakeAsset<Material>(*shader_);
    copy->name = name;
    copy->order_ = order_;
    copy->values_ = values_;
    copy->keywords_ = keywords_;
    return copy;
}

const PropertyValue* Material::Find(Property property) const {
    if (const PropertyValue* set = values_.Find(property)) return set;
    const Shader::Value* known = shader_->Find(property);
    return known ? &known->start : nullptr;
}

Vec4 Material::Vector(Property property) const {
    const PropertyValue* value = Find(property);
    if (!value) return Vec4(0);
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
    const PropertyValue* value = shader_->Find(property) ? Find(property) : nullptr;
    const float* number = value ? std::get_if<float>(value) : nullptr;
    return number && *number >= 0 && *number <= float(most) ? int(*number) : fallback;
}

BlendPair Material::Blending() const {
    static const Property source("_SrcBlend"), target("_DstBlend");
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
