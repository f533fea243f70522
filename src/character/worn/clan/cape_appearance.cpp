/*
 * Builds the cape an actor has been asked to wear and carries it along with the body after
 * animation. A new wish destroys the old cape, finds neck, shoulders and anchor, and makes two
 * objects in one place: the cape under the actor, and a pin under the anchor joint. After each
 * animation pass the cape is laid onto the pin, and when the pin is gone or inactive the whole
 * build runs again. Wish and clan mark are kept apart from the built objects, so both outlast a
 * rebuild. The cloth is set up during the build, since it measures the body against the pin.
 */
#include "character/worn/clan/cape_appearance.h"

#include "actors/visual_scale.h"
#include "base/clock.h"
#include "base/log.h"
#include "character/rig/character_rig.h"
#include "character/worn/clan/cape_cloth.h"
#include "character/worn/clan/cape_content.h"
#include "character/worn/clan/socket_binder.h"
#include "character/worn/culling_note.h"
#include "engine/draw/animator/animator.h"
#include "engine/draw/renderers/mesh_renderer.h"

namespace ZoMobile {

namespace {

constexpr int NeckSocket = 13;
// Stands in for the plug of a cape that has none in the table, so measuring needs no second path.
constexpr PlugPlace WithoutPlug{.Joint = NeckSocket, .Position = {0, 0.07f, 0.12f}};
constexpr float RebuildEvery = 0.5f;

const PlugPlace& PlaceOf(const CapeContent& content) { return content.plug ? *content.plug : WithoutPlug; }

/// Null for a figure with a ready rig, and for one that is no human.
const Animator* HumanOf(const SceneObject& actor) {
    // A ready rig rules out the animator, so callers can treat rig and human as two exclusive
    // cases.
    const auto* animator =
        ZoCleanCharacterRig::ReadyOn(actor) ? nullptr : actor.GetBelow<Animator>(Among::All);
    return animator && animator->IsHuman() ? animator : nullptr;
}

}  // namespace

void ZoCapeAppearance::Apply(SceneObject& actor, std::int16_t id, std::uint8_t red, std::uint8_t green,
                             std::uint8_t blue, std::uint8_t race) {
    // The component is made on first use and found again later, so one actor keeps one cape
    // however often this is called.
    actor.GetOrAdd<ZoCapeAppearance>().Set(id, red, green, blue, race);
}

void ZoCapeAppearance::ApplyClanMark(SceneObject& actor, const Ref<Texture>& mark) {
    actor.GetOrAdd<ZoCapeAppearance>().SetClanMark(mark);
}

void ZoCapeAppearance::Set(std::int16_t id, std::uint8_t red, std::uint8_t green, std::uint8_t blue,
                           std::uint8_t race) {
    const Wish wish{id, red, green, blue, race};
    // The wish is stored before the comparison decides, so Refresh reads the new one. An unchanged
    // wish still builds when no cape stands, which gives a model that failed to load another try.
    if (std::exchange(wish_, wish) != wish || !cape_) Refresh();
}

void ZoCapeAppearance::SetClanMark(Ref<Texture> mark) {
    clanMark_ = std::move(mark);
    ApplyMarkToMaterials();
}

void ZoCapeAppearance::ApplyMarkToMaterials() {
    // Without a material the mark just waits in clanMark_, and Refresh applies it once the next
    // material is made.
    if (!material_) return;
    material_->Set("_ClanMarkTex", clanMark_);
    material_->Set("_MarkEnabled", clanMark_ ? 1.0f : 0.0f);
}

void ZoCapeAppearance::Clear() {
    // The two hang under different parents, the actor and a joint, so destroying one does not take
    // the other along. The wish and the mark stay for the next build.
    for (const auto& object : {cape_, capePin_})
        if (object) object->Destroy();
    material_ = nullptr;
}

void ZoCapeAppearance::Refresh() {
    Clear();
    if (wish_.id < 0) return;
    // Comes before any joint is looked up, because ResolveSocket asks the same binder for its
    // sockets.
    ZoClientSocketBinder::Ensure(Owner());
    const CapeContent content = CapeContent::For(wish_.id, wish_.race);
    if (!content.model) return;
    {
        // It is measured as it stands, whatever it does right now.
        std::optional<Animator::NeutralPose> neutral;
        // At most one of the two poses is set. They live until the end of this block, so that both
        // Hang and the cloth's Init measure under the same pose.
        std::optional<ZoCleanCharacterRig::StandingPose> standing;
        if (auto* rig = ZoCleanCharacterRig::ReadyOn(Owner()))
            standing.emplace(*rig);
        else if (const Animator* human = HumanOf(Owner()))
            neutral.emplace(*human);
        // Sets cape_ and capePin_, which everything below relies on. FindJoints gives an anchor in
        // every case, so both get made.
        Hang(content, FindJoints(content));

        content.model->Copy(cape_.Get()).SetName(content.meshName);
        SceneObject& model = *cape_->Children().front();
        // The copy's own transform is reset, so that place, turn and size come from cape_ alone.
        model.SetLocalPosition(Vec3(0));
        model.SetLocalRotation(Quat(1, 0, 0, 0));
        model.SetLocalScale(Vec3(1));
        cape_->SetLayerBelow(capePin_->Parent()->Layer());
        // The cloth goes onto the object that holds the mesh, and must be set up inside this
        // block, while the body is still held for measuring.
        if (auto* cloth = cape_->GetBelow<MeshRenderer>(Among::All))
            cloth->Owner().Add<ZoCapeCloth>().Init(Owner(), *capePin_);
    }
    FollowPin();

    // Bytes become shares of one: 255, 128, 0 gives about 1, 0.5, 0. A dye of 0, 0, 0 is read by
    // the shader as no dye.
    material_ = content.MakeMaterial(wish_.id, Color(Vec3(wish_.red, wish_.green, wish_.blue) / 255.0f, 1));
    // All renderers share one material, so a later change of mark needs to be set in one place.
    for (Renderer* renderer : cape_->AllBelow<Renderer>(Among::All)) renderer->SetMaterial(material_);
    ApplyMarkToMaterials();
    TellCulling(Owner());
    if (VerboseLog) LogBuilt(content);
}

// Goes from the most exact answer to the roughest: the rig's visible joint, its socket by name
// (ZO_SOCKET_13 for joint 13), its own joint, then the binder's socket, the human bones from the
// neck down, and at last plain names. Null when all of them fail.
SceneObject* ZoCapeAppearance::ResolveSocket(int joint) const {
    const std::string socket = "ZO_SOCKET_" + std::to_string(joint);
    if (const auto* rig = ZoCleanCharacterRig::ReadyOn(Owner())) {
        if (SceneObject* visible = rig->TryResolveVisibleJoint(joint)) return visible;
        if (SceneObject* named = rig->TryResolveJoint(socket)) return named;
        if (SceneObject* own = rig->TryResolveJoint(joint)) return own;
    }
    if (SceneObject* found = ZoClientSocketBinder::Find(Owner(), socket)) return found;
    for (HumanBone role : {HumanBone::Neck, HumanBone::UpperChest, HumanBone::Chest})
        if (SceneObject* bone = Animator::BoneBelow(Owner(), role)) return bone;
    for (const char* name : {"Neck", "Chest2", "Chest"})
        if (SceneObject* found = ZoClientSocketBinder::Find(Owner(), name)) return found;
    return nullptr;
}

ZoCapeAppearance::Joints ZoCapeAppearance::FindJoints(const CapeContent& content) const {
    Joints joints;
    const Animator* human = HumanOf(Owner());
    // HumanOf is null beside a ready rig, so just one branch fills the joints. With neither, they
    // stay null and Hang measures from the anchor.
    if (const auto* rig = ZoCleanCharacterRig::ReadyOn(Owner())) {
        joints.neck = rig->TryResolveVisibleJoint("Neck");
        joints.leftShoulder = rig->TryResolveVisibleJoint("LeftShoulder");
        joints.rightShoulder = rig->TryResolveVisibleJoint("RightShoulder");
    } else if (human) {
        joints.neck = human->Bone(HumanBone::Neck);
        joints.leftShoulder = human->Bone(HumanBone::LeftUpperArm);
        joints.rightShoulder = human->Bone(HumanBone::RightUpperArm);
    }
    // A reference into the result, so each assignment below lands in joints.
    SceneObject*& anchor = joints.anchor;
    // A plug made for the neck socket hangs from it. For others the chest bones and the neck's
    // parent come first, and the plug's own joint is asked after those.
    if (content.plug && content.plug->Joint == NeckSocket) {
        anchor = ResolveSocket(NeckSocket);
        if (!anchor) anchor = joints.neck;
    }
    for (HumanBone role : {HumanBone::UpperChest, HumanBone::Chest})
        if (!anchor && human) anchor = human->Bone(role);
    if (!anchor && joints.neck) anchor = joints.neck->Parent();
    if (!anchor) anchor = ResolveSocket(PlaceOf(content).Joint);
    // The last resort keeps the anchor from being null, as Hang reads its position unasked.
    if (!anchor) anchor = &Owner();
    return joints;
}

/// Makes the cape's object and its pin. Both look away from the wearer's back.
void ZoCapeAppearance::Hang(const CapeContent& content, const Joints& joints) {
    const PlugPlace& plug = PlaceOf(content);
    const float size = ZoVisualScaleApplier::SizeOf(Owner());  // a giant wears a giant's cape
    const float height = size * plug.Scale.y * plug.Position.y,
                depth = size * std::abs(plug.Scale.z * plug.Position.z);
    const Vec3 up = Owner().Up(), neck = (joints.neck ? joints.neck : joints.anchor)->Position();
    // The place for a figure without known shoulders; it is replaced below when all three joints
    // are there.
    Vec3 forward = Owner().Forward(),
         place = neck + up * (height - 0.04f * size) - forward * (depth + 0.05f * size);
    if (joints.neck && joints.leftShoulder && joints.rightShoulder) {
        const Vec3 from = joints.leftShoulder->Position(), to = joints.rightShoulder->Position();
        // The part along up is taken out, so a raised shoulder does not roll the cape.
        const Vec3 across = to - from - up * glm::dot(to - from, up);
        Vec3 right = Owner().Right();
        // Shoulders right above each other give no direction to normalize, so the actor's own
        // right and forward stay.
        if (glm::dot(across, across) > 0.000001f) {
            right = glm::normalize(across);
            forward = glm::normalize(glm::cross(right, up));
        }
        const float width = glm::distance(from, to);
        // Sideways it is the middle of the shoulders, in height it counts from the neck. For width
        // 0.4, height 0.07 and depth 0.12 it lies 0.03 above the neck and 0.048 + 0.12 = 0.168
        // behind it. A depth under 0.02 of the size is replaced by 0.36 of the width.
        place = neck + right * glm::dot(right, (from + to) * 0.5f - neck) + up * (height - 0.1f * width) -
                forward * (0.12f * width + (depth < 0.02f * size ? 0.36f * width : depth));
    }
    cape_ = &SceneObject::Make("ZoCape_" + std::to_string(wish_.id), &Owner());
    // The actor's own scale is divided out, because the cape is its child and would be scaled
    // twice. The lower bound keeps a flattened actor from dividing by zero.
    cape_->SetLocalScale(plug.Scale * size / std::max(Owner().WorldScale().y, 0.0001f));
    capePin_ = &SceneObject::Make("ZoCapePin", joints.anchor);
    // Cape and pin start out alike, so FollowPin can copy place and turn without an offset. Their
    // z axis points away from the back, which the cloth counts on.
    for (const auto& object : {cape_, capePin_}) {
        object->SetPosition(place);
        object->SetRotation(LookRotation(-forward, up));
    }
}

void ZoCapeAppearance::LogBuilt(const CapeContent& content) const {
    const auto* plug = content.plug;
    const int pattern = CapeContent::PatternOf(wish_.id);
    Log::Info(
        "ZOMOBILE_CAPE: actor={} id={} race={} mesh={} base=C_{:02} border={} rgb={},{},{} joint={} "
        "anchor={} "
        "plug={} scale={}",
        Owner().Name(), wish_.id, wish_.race, content.meshName, CapeContent::ClothOf(wish_.id),
        pattern ? fmt::format("M_{:02}", pattern) : "none", wish_.red, wish_.green, wish_.blue,
        PlaceOf(content).Joint, capePin_->Parent()->Name(), plug ? plug->Source : "none",
        plug ? fmt::format("({:.3f}, {:.3f}, {:.3f})", plug->Scale.x, plug->Scale.y, plug->Scale.z) : "1");
}

void ZoCapeAppearance::FollowPin() {
    // Both objects must exist. Scale is not copied, so a scaled joint does not change the cape's
    // size.
    cape_->SetPosition(capePin_->Position());
    cape_->SetRotation(capePin_->Rotation());
}

void ZoCapeAppearance::OnAfterAnimation() {
    if (!cape_) return;
    // An inactive pin counts as lost too, since its joint belongs to a branch no longer shown.
    if (capePin_ && capePin_->ActiveInHierarchy()) {
        FollowPin();
    } else if (Clock::UnscaledTime() >= nextRebuildTime_) {
        // The model was exchanged under it.
        nextRebuildTime_ = Clock::UnscaledTime() + RebuildEvery;
        Refresh();
    }
}

}  // namespace ZoMobile
