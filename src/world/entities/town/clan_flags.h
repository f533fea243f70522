#pragma once

#include <vector>

#include "core/session_follower.h"
#include "engine/draw/renderers/mesh_renderer.h"

namespace ZoMobile {

/// The flags of the five leading clans of each nation, on the poles before the town's castle.
class ZoHavelmereClanFlags final : public SessionFollower {
public:
    static void Bootstrap();
    /// What a flag shows until its clan's mark has come.
    static Ref<Texture> Cloth(std::uint8_t nation);

    void OnFrame() override;

private:
    struct Flag {
        Ref<MeshRenderer> renderer;
        float width, height, seed;
        std::uint16_t clan = 0, mark = 0;
    };

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { Apply(); }
    void Build(int index);
    void Ask();
    void Apply();
    void MarkReady(std::uint16_t clan);
    static void Animate(const Flag& flag, MeshData& cloth, float time);

    std::vector<Flag> flags_;
    float askedAt_ = 0, nextRequest_ = 0, nextAnimation_ = 0;
    int tries_ = 0;
};

}  // namespace ZoMobile
