#pragma once

#include <string>
#include <vector>

#include "effects/fx_drawing.h"
#include "effects/fx_numbers.h"

namespace ZoMobile {

inline namespace Engine {
class BoardRenderer;
class ParticleSystem;
}  // namespace Engine

/// The mesh that lies around a weapon's blade and shows its effect, as "ZoItemFX/ClientOfficial/" holds it
/// for each model.
struct FxMeshData {
    Numbers p, n, u;  ///< places, normals, places in the picture
    std::vector<int> i;

    /// Read once. Null when there is no such file; one that does not parse has no numbers.
    static const FxMeshData* Of(const std::string& stem);
    bool Valid() const { return p.size() > 8 && p.size() % 3 == 0 && !i.empty(); }
    bool Textured() const { return u.size() * 3 == p.size() * 2; }
    /// Made once, of valid data. Throws DataError for triangles that it has no vertices for.
    Ref<Mesh> ToMesh() const;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("p", p);
        field("n", n);
        field("u", u);
        field("i", i);
    }

private:
    mutable Ref<Mesh> mesh_;
};

/// Somewhere in the middle half of a box.
Vec3 PointWithin(const Bounds& box);

/// Shows a weapon's effect mesh in passes that are slightly turned against each other, lets them shimmer, and
/// steps them and the tails through their frames.
class ZoOfficialWeaponFxAnimator final : public Component {
public:
    /// The passes become children, with their numbers behind the name.
    void Configure(const std::string& name, int passes, const Ref<Mesh>& mesh, const FxLook& look,
                   Frames frames, float framesPerSecond, bool randomStart);
    void SetTails(std::vector<Ref<ParticleSystem>> tails, Frames frames, float framesPerSecond);

    void OnFrame() override;

private:
    void Show();

    std::vector<Ref<BoardRenderer>> passes_;
    std::vector<Ref<ParticleSystem>> tails_;
    Frames frames_, tailFrames_;
    Vec3 firstNormal_ = ForwardAxis;
    float mainFps_ = 0, tailFps_ = 0, elapsed_ = 0;
};

}  // namespace ZoMobile
