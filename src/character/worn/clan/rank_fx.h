#pragma once

#include <array>
#include <string_view>

#include "engine/draw/material.h"
#include "engine/draw/mesh.h"
#include "engine/scene/scene_object.h"
#include "quality/visual_part.h"

namespace ZoMobile {

inline namespace Engine {
class BoardRenderer;
}

/// The glow over the armbands of leading clans. An armband's y runs along the arm, and its z points outwards.
struct ZoClanRankFxData {
    static constexpr int Fps = 8, FrameCount = 3;
    /// By the name of an armband's mesh, which tells nation and grade.
    static Ref<Mesh> MeshFor(std::string_view armband);
    static const std::array<Ref<Texture>, FrameCount>& Frames();
};

/// Lets it flicker.
class ClanRankGlow final : public OnlyWhileSeen {
public:
    /// Null where effects cannot be drawn.
    static SceneObject* Make(SceneObject& armband, std::string_view meshName);
    void OnFrame() override;

private:
    Ref<BoardRenderer> renderer_;
    std::array<Ref<Material>, ZoClanRankFxData::FrameCount> materials_;
    int frame_ = -1;
};

}  // namespace ZoMobile
