#pragma once

#include "world/terrain/layers/material_swaps.h"

namespace ZoMobile {

/// A cheaper way to draw the classic ground, for the lowest settings: the tiles of each cell stand in its
/// vertices. It bakes once, and then only switches between the two. It puts itself on each terrain that has a
/// classic ground.
class ZoGroundFast final : public Component {
public:
    static constexpr std::string_view ClassicShader = "ZoMobile/FarholtGrestanTerrain";
    static constexpr std::size_t ChunksPerFrame = 2;

    /// Before the high-detail ground, which would hide the classic one from it.
    static void Register();
    /// Why the last bake left ground as it was; empty when it left none.
    static const std::string& LastError() { return lastError_; }

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    struct Piece {
        Ref<MeshRenderer> source, drawn;
        bool wasEnabled;
    };
    void Apply();
    void Show(const Piece& piece) const;
    Routine Build();
    void AddPiece(MeshRenderer& source, Ref<Mesh> mesh, Ref<Material> material);

    static inline std::string lastError_;
    /// With their classic materials, in whose place the high-detail ground puts its own. Until they are
    /// baked.
    std::vector<MaterialSwaps::Entry> grounds_;
    std::vector<Piece> pieces_;
    Ref<SceneObject> holder_;
    bool active_ = false, begun_ = false;
};

}  // namespace ZoMobile
