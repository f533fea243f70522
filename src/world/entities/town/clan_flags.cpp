/*
 * Hangs ten waving cloths on fixed poles and shows on them the marks of the leading clans. The
 * first frame builds all flags, inactive, or removes the whole object when the map is not a known
 * one. After that each frame may ask the session for the ranking and reshape the cloths that can
 * be seen. A new ranking, a mark that has arrived and a change of session all end in Apply, which
 * works out afresh which flags are shown and with what picture.
 */
#include "world/entities/town/clan_flags.h"

#include <cmath>
#include <glm/geometric.hpp>
#include <map>

#include "base/clock.h"
#include "catalogs/lazy_table.h"
#include "engine/draw/camera.h"
#include "quality/layers.h"
#include "session/party/clan.h"
#include "world/entities/plates/clan_marks.h"
#include "world/entities/town/town.h"

namespace ZoMobile {

namespace {

constexpr float PoleTop = 22.9f, PoleBottom = 17.6f, PoleRadius = 0.12f, Unit = 4, Widest = 4.2f;
constexpr int Cols = 9, Rows = 7, Count = Cols * Rows;  ///< points of one face
constexpr float AnimStep = 1.0f / 30, AnimRange = 120;
constexpr int FlagsOfANation = 5;
constexpr float AfterRefusal = 2, Eagerly = 20, Seldom = 300;  ///< seconds between two requests

struct Def {
    float x, z;
    float turnY, turnW;  ///< of its rotation, which is about the pole
    float scaleX, scaleY;
};
// The order counts: the first five poles belong to nation 1 and the next five to the other, and
// Apply finds a flag by this index.
constexpr Def Defs[] = {{804.33f, 583.687f, 0.9962f, -0.0866f, 1.11f, 1.496f},
                        {799.087f, 583.715f, 0.9946f, -0.104f, 1, 1.345f},
                        {793.518f, 583.846f, 0.9932f, -0.1164f, 1, 1.29f},
                        {788.217f, 583.867f, 0.9972f, -0.0741f, 1, 1.346f},
                        {783.254f, 583.831f, 0.9998f, -0.0217f, 1, 1.317f},
                        {830.258f, 584.041f, 0.9989f, -0.0469f, 1.05f, 1.437f},
                        {835.228f, 584.072f, 1, -0.0042f, 1.05f, 1.357f},
                        {840.506f, 584.127f, 0.9948f, -0.1015f, 1, 1.327f},
                        {845.993f, 584.008f, 0.9999f, -0.0167f, 1, 1.331f},
                        {851.283f, 583.904f, 0.9991f, -0.0417f, 1, 1.286f}};

/// Two faces, without their places.
MeshData Grid(bool mirrored) {
    // The faces have vertices of their own although they lie in the same place; with shared ones
    // the normals of opposite triangles would cancel out. The places stay zero until Animate fills
    // them.
    MeshData grid;
    grid.vertices.resize(2 * Count);
    for (int i = 0; i < 2 * Count; ++i) {
        const float u = float(i % Cols) / (Cols - 1);
        // Point 75 is on the second face: 75 % 9 gives column 3 and 75 % 63 / 9 gives row 1, the
        // same spot as point 12.
        grid.uvs.emplace_back(mirrored ? 1 - u : u, float(i % Count / Cols) / (Rows - 1));
    }
    for (std::uint32_t row = 0; row < Rows - 1; ++row)
        for (std::uint32_t column = 0; column < Cols - 1; ++column) {
            // The second face lists its triangles in the opposite direction, so that it is seen
            // from behind.
            const std::uint32_t o = row * Cols + column, b = o + Count;
            grid.indices.insert(grid.indices.end(), {o, o + Cols, o + 1, o + 1, o + Cols, o + Cols + 1,  //
                                                     b, b + 1, b + Cols, b + 1, b + Cols + 1, b + Cols});
        }
    return grid;
}

LazyTable<std::map<bool, Ref<Texture>>> cloths;

}  // namespace

void ZoHavelmereClanFlags::Bootstrap() { Town::Furnish<ZoHavelmereClanFlags>("Havelmere_Clan_Flags"); }

Ref<Texture> ZoHavelmereClanFlags::Cloth(std::uint8_t nation) {
    constexpr int size = 16;
    // A reference into the map, so the assignment at the end also fills the cache. All nations but
    // 1 share one cloth.
    Ref<Texture>& cloth = (*cloths)[nation == 1];
    if (cloth) return cloth;
    const Bytes rim{200, 160, 60, 255},
        inside = nation == 1 ? Bytes{150, 28, 24, 255} : Bytes{30, 62, 150, 255};
    Bytes pixels;
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            // The remainder is 0 only for 0 and 15, which makes a rim one pixel wide.
            const Bytes& color = x % (size - 1) == 0 || y % (size - 1) == 0 ? rim : inside;
            pixels.insert(pixels.end(), color.begin(), color.end());
        }
    cloth = Texture::Make(size, size, std::move(pixels));
    cloth->name = "ClanFlagCloth";
    cloth->ReleasePixels();
    return cloth;
}

void ZoHavelmereClanFlags::Build(int index) {
    const Def& def = Defs[index];
    // The limits keep the cloth on its pole. The first flag would be 4.44 wide and 5.98 high and
    // is cut to 4.2 and 5.3. The seed keeps neighbours from waving in step.
    Flag flag{.width = std::min(def.scaleX * Unit, Widest),
              .height = std::min(def.scaleY * Unit, PoleTop - PoleBottom),
              .seed = float(index) * 1.73f};
    SceneObject& object = SceneObject::Make("ClanFlag_" + std::to_string(index + 1), &Owner());
    object.SetActive(false);
    object.SetLayer(MapObjectLayer);  // goes out of sight with the castle that carries it
    // The cloth's own origin is its lower edge, so the height is taken off to bring the upper edge
    // to the top of the pole.
    object.SetPosition({def.x, PoleTop - flag.height, def.z});
    object.SetRotation(glm::normalize(Quat(def.turnW, 0, def.turnY, 0)));
    // This reads the rotation set just above. After about half a turn Right points to negative x,
    // and the picture is turned round to match.
    MeshData cloth = Grid(object.Right().x < 0);
    Animate(flag, cloth, 0);

    const auto material = Material::Make("Lit");
    material->Set("_Smoothness", 0.08f);
    material->Set("_Metallic", 0.0f);
    flag.renderer = &object.Add<MeshRenderer>();
    flag.renderer->mesh = Mesh::Make(std::move(cloth));
    flag.renderer->mesh->name = material->name = "ClanFlag";
    flag.renderer->SetMaterial(material);
    flag.renderer->castsShadows = flag.renderer->receivesShadows = false;
    flags_.push_back(std::move(flag));
}

void ZoHavelmereClanFlags::Animate(const Flag& flag, MeshData& cloth, float t) {
    // Runs between 0.1 in a lull and 1 in a full gust.
    const float gust =
        0.45f * std::sin(0.31f * t + flag.seed) * std::sin(0.17f * t + 2.3f * flag.seed) + 0.55f;
    for (int i = 0; i < Count; ++i) {
        const float u = float(i % Cols) / (Cols - 1), v = float(i / Cols) / (Rows - 1);
        const float phase = 0.6f * v + (2.4f * gust + 3.2f) * t - 5.5f * u + flag.seed;
        const float wave = std::sin(phase) + 0.35f * std::sin(2 * v + 2.1f * phase);
        // The factor u makes this zero at the pole, so that edge stays fixed while the swing grows
        // towards the free edge.
        const float z = wave * flag.width * (0.07f * gust + 0.06f) * u * (0.65f * u + 0.35f);
        // In a full gust nothing sags. At 0.1 the free lower corner sinks by 0.18 * 0.9, about
        // 0.16 of the height, and the upper one by half of that.
        const float sag = (1 - 0.5f * v) * u * u * 0.18f * (1 - gust);
        // Where the cloth swings out it is drawn in a little, or it would seem to stretch.
        const float x = (0.05f * gust + 0.93f) * u * flag.width + PoleRadius - 0.15f * std::abs(z);
        cloth.vertices[i] = cloth.vertices[Count + i] = {x, (v - sag) * flag.height, z};
    }
    cloth.ComputeNormals();
}

void ZoHavelmereClanFlags::Bind(TarrowOnlineSession& session) {
    // A new session is asked in its first frame, with all eager tries before it again.
    nextRequest_ = 0;
    tries_ = 0;
    Listen(session.Clan().OnTopClansChanged, [this] {
        // Once a request of this session has brought a list, the next one is due 300 seconds after
        // the asking, not after the answer.
        if (tries_ > 0 && Session()->Clan().HasTopClans()) nextRequest_ = askedAt_ + Seldom;
        Apply();
    });
    Apply();
}

void ZoHavelmereClanFlags::OnFrame() {
    if (flags_.empty()) {
        if (!Town::HasKnownMap(InWorld())) {
            Log::Info("HAVELMERE_FLAGS: Farholt Havelmere direkleri yok, bayrak kurulmadı.");
            return Owner().Destroy();
        }
        for (int i = 0; i < 2 * FlagsOfANation; ++i) Build(i);
        Listen(ZoClanMarkStore::OnMarkReady, [this](std::uint16_t clan) { MarkReady(clan); });
        Apply();
    }
    // Requests go by unscaled time and the waving by scaled time, so slowing the game does not
    // delay the ranking.
    if (Session() && Clock::UnscaledTime() >= nextRequest_) Ask();

    const float now = Clock::Time();
    if (now < nextAnimation_) return;
    nextAnimation_ = now + AnimStep;
    for (const Flag& flag : flags_) {
        // Reshaping rewrites a whole mesh, so it is left out for flags without a clan, out of view
        // or farther than 120 units from the camera.
        if (!flag.clan || !flag.renderer->SeenLastFrame()) continue;
        const Camera* camera = Camera::Main();
        if (camera &&
            glm::distance(camera->Owner().Position(), flag.renderer->Owner().Position()) > AnimRange)
            continue;
        flag.renderer->mesh->Rewrite([&](MeshData& cloth) { Animate(flag, cloth, now); });
    }
}

void ZoHavelmereClanFlags::Ask() {
    constexpr int EagerTries = 5;
    ClanFamily& clans = Session()->Clan();
    float pause = AfterRefusal;
    if (clans.RequestTopClans()) {
        askedAt_ = Clock::UnscaledTime();
        // A refused request is not counted and is repeated after 2 seconds. The first five
        // accepted ones are 20 seconds apart while there is no list; from the sixth on the pause
        // is 300. The warning comes with the sixth alone.
        pause = ++tries_ > EagerTries || clans.HasTopClans() ? Seldom : Eagerly;
        if (tries_ == EagerTries + 1 && !clans.HasTopClans())
            Log::Warn("HAVELMERE_FLAGS: TARROWS_TOP10 yanıtı yok; sunucuda ListTop10Clans kapalı olabilir.");
    }
    nextRequest_ = Clock::UnscaledTime() + pause;
}

void ZoHavelmereClanFlags::MarkReady(std::uint16_t clan) {
    if (std::ranges::count(flags_, clan, &Flag::clan)) Apply();
}

void ZoHavelmereClanFlags::Apply() {
    if (flags_.empty()) return;
    // Starting from none takes down the flag of a clan that has left the ranking, and all of them
    // when there is no session or list.
    for (Flag& flag : flags_) flag.clan = 0;
    if (Session() && Session()->Clan().HasTopClans()) {
        const auto& tops = Session()->Clan().TopClans();
        for (int i = 0; i < int(tops.size()); ++i) {
            // Seen as a signed number, 65535 is -1, so it is passed over just as 0 is.
            if (std::int16_t(tops[i].ClanId) <= 0) continue;
            // The place in the list gives only the nation, the rank gives the pole: entry 7 with
            // rank 3 goes to flag 5 + 3 = 8, and a rank of 9 is held to 4, flag 9.
            Flag& flag = flags_[i / FlagsOfANation * FlagsOfANation +
                                std::clamp<int>(tops[i].Rank, 0, FlagsOfANation - 1)];
            flag.clan = tops[i].ClanId;
            flag.mark = tops[i].MarkVersion;
        }
    }
    for (int i = 0; i < int(flags_.size()); ++i) {
        const Flag& flag = flags_[i];
        flag.renderer->Owner().SetActive(flag.clan != 0);
        if (!flag.clan) continue;
        // A clan is set only while there is a session, so the session can be used here without
        // another test.
        ZoClanMarkStore::RequestIfNeeded(*Session(), flag.clan, flag.mark);
        const Ref<Texture> mark = ZoClanMarkStore::ResolveTexture(flag.clan, flag.mark);
        // The plain cloth stands in until MarkReady calls Apply again.
        flag.renderer->Materials()[0]->Set("_BaseMap", mark ? mark : Cloth(i < FlagsOfANation ? 1 : 2));
    }
}

}  // namespace ZoMobile
