/*
 * Hangs a band for the clan's grade on its wearer's right arm and adds a glow for some clans.
 * Apply reduces the clan's data to a grade, and Set returns at once if nothing changed, else
 * clears the old band and calls Build. Build finds the plug row for race and grade, the joint or
 * socket to hang from, and the mesh and material, which wearers share. With a ready rig, a check
 * after animation rebuilds the band when its joint has come to be another bone.
 */
#include "character/worn/clan/armband_appearance.h"

#include <map>
#include <set>

#include "base/clock.h"
#include "base/log.h"
#include "base/record.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "character/rig/hand_follower.h"
#include "character/worn/clan/plug_row.h"
#include "character/worn/clan/rank_fx.h"
#include "character/worn/clan/socket_binder.h"
#include "character/worn/culling_note.h"
#include "content/content_resources.h"
#include "engine/draw/animator/animator.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "quality/visual_sizes.h"

namespace ZoMobile {

namespace {

const std::string Folder = "ZoClanArmbands/";
constexpr int Grades = 5, GlowingRanks = 5, FirstRoyalFlag = 3, Forearm = 1;
constexpr float CheckEvery = 0.5f;

struct Plug : PlugPlace {
    std::string Mesh, Texture;
};

std::map<std::string, Plug> LoadPlugs() {
    std::map<std::string, Plug> plugs;
    // A missing table gives no rows and so no bands, not an error. Rows that are not 14 columns
    // long are skipped. Names are lowered to match the stems that Build makes, and of two rows
    // with the same name the later one stays.
    for (const TableRow& row : ReadTable(Folder + "ZoClanArmPlugs").value_or(std::vector<TableRow>()))
        if (const auto place = PlugPlace::Of(row); place && row.Size() == 14)
            plugs[LowerInvariant(row.Text(0))] = {*place, std::string(row.Text(12)),
                                                  std::string(row.Text(13))};
    return plugs;
}

/// All wearers share them.
struct Made {
    std::map<std::string, Ref<Mesh>> meshes;
    std::map<std::string, Ref<Material>> materials;
    // Stems without a row, mesh or material. Build gives up on them at once, so that the warning
    // is not repeated for each wearer.
    std::set<std::string> missingStems;
};

LazyTable<std::map<std::string, Plug>> plugs{LoadPlugs};
LazyTable<Made> made;

/// Throws DataError for what does not fit together.
MeshData ParseMesh(std::string_view text) {
    const JsonValue json = ParseJson(text);
    std::vector<float> places, normals, uvs;
    MeshData data;
    FromJson(json["p"], places);
    FromJson(json["n"], normals);
    FromJson(json["u"], uvs);
    FromJson(json["i"], data.indices);
    // The division rounds down, so seven numbers give 2, and 3 * 2 is not 7: the check below
    // catches incomplete triples as well as lists of different length.
    const std::size_t count = places.size() / 3;
    if (places.size() != 3 * count || normals.size() != 3 * count || uvs.size() != 2 * count)
        throw DataError("lists that differ in length");
    for (std::size_t i = 0; i < count; ++i) {
        data.vertices.emplace_back(places[3 * i], places[3 * i + 1], places[3 * i + 2]);
        data.normals.emplace_back(normals[3 * i], normals[3 * i + 1], normals[3 * i + 2]);
        data.uvs.emplace_back(uvs[2 * i], uvs[2 * i + 1]);
    }
    return data;
}

/// None when it is missing or broken.
Ref<Mesh> LoadMesh(const std::string& name) {
    // A reference into the shared map, so assigning it stores the mesh for later wearers. After a
    // failure the entry stays null, and another stem that names the same mesh tries again.
    Ref<Mesh>& mesh = made->meshes[name];
    if (mesh) return mesh;
    try {
        if (const auto file = ZoContentResources::Load<DataAsset>(Folder + name)) {
            mesh = Mesh::Make(ParseMesh(file->Text()));
            mesh->name = name;
        }
    } catch (const DataError&) {
        // Told by whoever wanted to wear it.
    }
    return mesh;
}

Ref<Material> LoadMaterial(const std::string& picture) {
    // Filled through the reference like the meshes: wearers with the same picture get one
    // material, so a change to it shows on all of them.
    Ref<Material>& material = made->materials[picture];
    if (material) return material;
    const auto texture = ZoContentResources::Load<Texture>(Folder + picture);
    if (!texture) return nullptr;
    texture->mipmaps = true;
    material = Material::Make("Lit");
    material->name = "ClanAddOn_" + picture;
    material->Set("_BaseMap", texture);
    material->Set("_Cull", float(Cull::None));
    return material;
}

// A scale near zero gives 1 instead of a huge or infinite factor.
float Inverse(float value) { return std::abs(value) > 0.0001f ? 1 / value : 1; }

}  // namespace

void ZoClanArmbandAppearance::Apply(SceneObject& actor, std::uint16_t clan, std::uint8_t grade,
                                    std::uint8_t race, std::uint8_t flag, std::uint8_t ranking) {
    // A clan of grade 4 with flag 3 becomes grade 1, and by the test below it then glows even with
    // ranking 0.
    if (flag >= FirstRoyalFlag && clan != 0) grade = 1;
    Apply(actor, clan, grade, race);
    auto& band = *actor.Get<ZoClanArmbandAppearance>();
    // Follows the other Apply, which makes sure that the component exists. Build may have run
    // there with the old glow setting, hence the second SyncGlow.
    band.rankGlow_ = clan != 0 && ((ranking >= 1 && ranking <= GlowingRanks) || grade == 1);
    band.SyncGlow();
}

void ZoClanArmbandAppearance::Apply(SceneObject& actor, std::uint16_t clan, std::uint8_t grade,
                                    std::uint8_t race) {
    // No clan, or a grade above 5, becomes 0, which takes the band off.
    actor.GetOrAdd<ZoClanArmbandAppearance>().Set(clan != 0 && grade <= Grades ? grade : 0, race);
}

void ZoClanArmbandAppearance::OnCreated() {
    Listen(ZoVisualSizeSettings::Changed, [this] { Rebuild(); });
}

void ZoClanArmbandAppearance::Set(std::uint8_t grade, std::uint8_t race) {
    // With a ready rig the plug's joint decides the place, so the part is fixed and a change of
    // the setting cannot alter it.
    const int part =
        ZoCleanCharacterRig::ReadyOn(Owner()) ? Forearm : ZoVisualSizeSettings::ClanArmbandPart();
    // Grade 0 needs no band to count as done. Another grade whose band is absent goes on and tries
    // again, even with the same values.
    if (grade == activeGrade_ && race == activeRace_ && part == activePart_ && (grade == 0 || armband_))
        return;
    Clear();
    // All three are stored before Build, which reads the race and grade for the stem and the part
    // for the socket.
    activeGrade_ = grade;
    activeRace_ = race;
    activePart_ = part;
    if (grade != 0) Build();
}

void ZoClanArmbandAppearance::Rebuild() {
    // No part has the number -1, so Set cannot take its early return.
    activePart_ = -1;
    Set(activeGrade_, activeRace_);
}

void ZoClanArmbandAppearance::Clear() {
    if (armband_) armband_->Destroy();
    attachedBone_ = nullptr;
}

void ZoClanArmbandAppearance::Build() {
    // Race 2 and grade 3 give clanaddon_002_3.
    const std::string stem = fmt::format("clanaddon_{:03}_{}", activeRace_, activeGrade_);
    if (made->missingStems.contains(stem)) return;
    const auto row = plugs->find(stem);
    if (row == plugs->end()) {
        made->missingStems.insert(stem);
        return Log::Warn("ZOMOBILE_CLAN_ARM: Client plug missing {}", stem);
    }
    const Plug& plug = row->second;
    joint_ = plug.Joint;

    // Comes before ResolveSocket, which looks the sockets up by name.
    ZoClientSocketBinder::Ensure(Owner());
    const auto* rig = ZoCleanCharacterRig::ReadyOn(Owner());
    SceneObject* anchor = rig ? rig->TryResolveVisibleJoint(joint_) : ResolveSocket(activePart_);
    // Not noted in missingStems: this figure lacks the place, while another may wear the same
    // stem.
    if (!anchor)
        return Log::Warn("ZOMOBILE_CLAN_ARM: socket missing part={} on {}", activePart_, Owner().Name());
    const Ref<Mesh> mesh = LoadMesh(plug.Mesh);
    const Ref<Material> material = LoadMaterial(plug.Texture);
    if (!mesh || !material) {
        made->missingStems.insert(stem);
        return Log::Warn("ZOMOBILE_CLAN_ARM: mesh/texture missing for {}", stem);
    }

    armband_ = &SceneObject::Make("ZoClanArmband_" + stem, anchor);
    // Cancels the anchor's scale and puts the wearer's in its place. With the wearer at 1 and the
    // anchor at 2 the local scale is 0.5, so the band ends up at 1.
    const Vec3 above = anchor->WorldScale();
    armband_->SetLocalScale(Owner().WorldScale() *
                            Vec3(Inverse(above.x), Inverse(above.y), Inverse(above.z)));
    placedMesh_ = &SceneObject::Make("ClientPlug", armband_.Get());
    // Kept because SyncGlow may make the glow later, when the plug is no longer at hand.
    placedMeshName_ = plug.Mesh;
    placedMesh_->SetLocalRotation(plug.Rotation);
    if (rig) {
        // On a rig one factor serves all axes and the offset too: a size share of 0.5 and a y
        // scale of 2 give 1. Without a rig, the plug's position and scale are used as they are,
        // under a quarter turn about x.
        const float size = rig->SizeShare() * plug.Scale.y;
        placedMesh_->SetLocalPosition(plug.Position * size);
        placedMesh_->SetLocalScale(Vec3(size));
        armband_->Add<ZoCleanVisibleJointFollower>().ConfigureNative(*rig, anchor, joint_, true);
        // Remembered just for rigs, where OnAfterAnimation compares it with the bone that the
        // joint has by then.
        attachedBone_ = anchor;
    } else {
        armband_->SetLocalRotation(FromEuler({90, 0, 0}));
        placedMesh_->SetLocalPosition(plug.Position);
        placedMesh_->SetLocalScale(plug.Scale);
    }
    armband_->SetLayerBelow(anchor->Layer());
    auto& renderer = placedMesh_->Add<MeshRenderer>();
    renderer.mesh = mesh;
    renderer.SetMaterial(material);
    SyncGlow();
    TellCulling(Owner());
}

// Forearm and hand try their numbered socket, then the joint's name, then the animator's bone. The
// upper arm skips the first step. The result can be null, which Build reports.
SceneObject* ZoClanArmbandAppearance::ResolveSocket(int part) const {
    auto find = [this](std::string_view name) { return ZoClientSocketBinder::Find(Owner(), name); };
    const bool upper = part == 0, hand = part == 2;
    SceneObject* found = upper ? nullptr : find(hand ? "ZO_SOCKET_12" : "ZO_SOCKET_10");
    if (!found) found = find(upper ? "RightShoulder" : hand ? "RightWrist" : "RightElbow");
    if (found) return found;
    using enum HumanBone;
    return Animator::BoneBelow(Owner(), upper ? RightUpperArm : hand ? RightHand : RightLowerArm);
}

void ZoClanArmbandAppearance::SyncGlow() {
    // The glow hangs on the placed mesh, so without one there is none. An existing glow is kept,
    // which lets Build and Apply both call this.
    if (!rankGlow_ || !placedMesh_) {
        if (glowObject_) glowObject_->Destroy();
    } else if (!glowObject_) {
        glowObject_ = ClanRankGlow::Make(*placedMesh_, placedMeshName_);
    }
}

/// Other armour may bring another bone.
void ZoClanArmbandAppearance::OnAfterAnimation() {
    if (activeGrade_ == 0 || Clock::Time() < nextBoneCheck_) return;
    nextBoneCheck_ = Clock::Time() + CheckEvery;
    const auto* rig = ZoCleanCharacterRig::ReadyOn(Owner());
    const SceneObject* bone = rig ? rig->TryResolveVisibleJoint(joint_) : nullptr;
    // Also builds a band that is still absent once the rig can resolve the joint. For a stem in
    // missingStems such a retry ends early in Build. Without a bone the band stays as it is.
    if (bone && (!armband_ || attachedBone_ != bone)) Rebuild();
}

}  // namespace ZoMobile
