#include "hud/kills/kill_feed_fx.h"

#include "engine/draw/material.h"

namespace ZoMobile {

ZoKillFeedFx::Glow ZoKillFeedFx::TryGet(std::uint32_t) { return {}; }

Ref<Material> ZoKillFeedFx::MakeMaterial() {
    static const Shader& shader = Shader::Register({.name = "ZoMobile/KillFeedGlow",
                                                    .paths = {"UI/ZO/KillFeed/KillFeedGlow"},
                                                    .properties = {{"_MainTex", Ref<Texture>()}},
                                                    .code = R"(vec4 Surface() {
    vec2 edge = smoothstep(0.0, 0.15, min(Uv, 1.0 - Uv));
    return texture(_MainTex, Uv) * Tint * vec4(1.0, 1.0, 1.0, edge.x * edge.y);
})",
                                                    .source = Blend::SourceAlpha,
                                                    .target = Blend::One,
                                                    .cull = Cull::None,
                                                    .writesDepth = false,
                                                    .testsDepth = false});
    return Material::Make(shader.name);
}

}  // namespace ZoMobile
