/*
 * Turns the stem of a weapon into transforms for its plug and its instance, allowing for the scale
 * of the socket. A separate step carries a bow that is already part of a figure over to the right
 * wrist, mirrored in the actor's space. The rest serves to examine a placement: one log line
 * gathers where the plug came from, the stored base and the final world transform, and the settled
 * variant writes such a line again after a wait.
 */
#include <fmt/ranges.h>

#include <algorithm>

#include "base/log.h"
#include "character/legacy/grips/grip_settings.h"
#include "character/legacy/weapons/weapon_appearance.h"

// The oldest way of placing a weapon, and the line that tells everything of one weapon's place.

namespace ZoMobile {

namespace {

using namespace Legacy;

std::string DiagVector(Vec3 v) { return fmt::format("[{},{},{}]", v.x, v.y, v.z); }
std::string DiagQuaternion(const Quat& q) { return fmt::format("[{},{},{},{}]", q.x, q.y, q.z, q.w); }

// The matrix is indexed by column first, so the swapped indices write it row by row: a plain move
// by (1,2,3) gives [1,0,0,1,0,1,0,2,0,0,1,3,0,0,0,1].
std::string DiagMatrix(const Mat4& matrix) {
    std::vector<float> values;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column) values.push_back(matrix[column][row]);
    return fmt::format("[{}]", fmt::join(values, ","));
}

std::string DiagLocalMatrix(const Ref<SceneObject>& object) {
    return object
               ? DiagMatrix(Placement(object->LocalPosition(), object->LocalRotation(), object->LocalScale()))
               : "null";
}

}  // namespace

void ZoWeaponAppearance::ApplyLegacyPlacement(SceneObject& plug, SceneObject& instance,
                                              const SceneObject& socket, std::string_view stem, bool shield,
                                              bool hasNativeModel) const {
    const bool race12 = Owner().FindBelow("Race12MaleSkeleton"), raised = race12 && stem == HeadOnlyStem;
    // An answer from TryGetStandardPanelBasis wins even when it is false; the other three
    // conditions count only when it gives none.
    const bool standard =
        TryGetStandardPanelBasis(stem).value_or(!hasNativeModel || shield || stem == QestrelStem);
    // The two negative axes cancel (-1 * 1 * -1 = 1), so this scale turns the mesh round without
    // mirroring it. Race 12 gets neither this scale nor the half turn.
    Place(instance, Vec3(0), race12 || standard ? NoTurn : HalfTurn,
          !race12 && standard ? Vec3(-1, 1, -1) : Vec3(1));

    LocalPlacement place{race12 ? FromEuler({180, 0, 0}) : NoTurn};
    // Turns apply from right to left: first the 55 degrees of a raised stem, then the row's turn,
    // then the 180 degrees about x that race 12 starts with. The row's position is taken as it is,
    // without that flip.
    if (const auto* row = TryGetPlacement(stem))
        place = {place.rotation * UnitTurn(row->Rotation) * FromEuler({0, raised ? 55 : 0, 0}), row->Position,
                 row->Scale};
    else if (FirstMissOf(stem))
        Log::Warn("ZOMOBILE_WEAPON: Client plug placement missing {}; using the imported mesh origin", stem);
    // Cancels the socket's own scale: under a socket of scale 2, a row position of 0.1 is stored
    // as 0.05 and comes out as 0.1 again.
    const Vec3 scale = socket.WorldScale(),
               undone(Reciprocal(scale.x), Reciprocal(scale.y), Reciprocal(scale.z));
    Place(plug, place.position * undone, place.rotation, place.scale * undone);
    // Has to follow Place, which sets the position that is raised here along the actor's up.
    if (raised) plug.SetPosition(plug.Position() + Owner().Up() * 0.05f);
}

void ZoWeaponAppearance::MoveAuthoredBowToRight(SceneObject* actor) {
    if (!actor) return;
    SceneObject *bow = nullptr, *wrist = nullptr;
    for (SceneObject* object : Everything(*actor)) {
        if (object->Name() == AuthoredBow) bow = object;
        if (object->Name() == JointNames[RightWristJoint]) wrist = object;
    }
    // A bow that already hangs below the wrist stays put, so a second call does not mirror it
    // back. The opposite case would make a loop of parents.
    if (!bow || !wrist || bow->IsBelow(*wrist) || wrist->IsBelow(*bow)) return;
    // Place and turn are read in the actor's space before the parent changes, so the result does
    // not depend on the new parent.
    const Vec3 place = TransformPoint(actor->ToLocal(), bow->Position());
    const Quat turn = glm::inverse(actor->Rotation()) * bow->Rotation();
    bow->SetParent(wrist);
    bow->SetPosition(TransformPoint(actor->ToWorld(), place * Vec3(-1, 1, 1)));
    // Mirroring across the actor's x keeps the x part of a turn and reverses y and z: 30 degrees
    // about y become -30.
    bow->SetRotation(actor->Rotation() * Quat(turn.w, turn.x, -turn.y, -turn.z));
}

void ZoWeaponAppearance::LogLegacyWeaponDiag(std::string_view phase, const GripAttachment& grip,
                                             const Origin& origin) const {
    if (!grip.Plug || !grip.ItemRoot) return;
    const SceneObject& item = *grip.ItemRoot;
    std::string line = fmt::format("ZO_WEAPON_DIAG_VANTOR item={} phase={} path=legacy", grip.ItemId, phase);
    auto tell = [&](const char* label, const auto& value) { line += fmt::format(" {}={}", label, value); };
    tell("actor", Owner().Name());
    tell("race", race_);
    tell("class", classId_);
    tell("hand", NameOf(grip.Hand));
    tell("stem", grip.Stem);
    tell("joint", origin.jointIndex);
    tell("jointName", origin.joint ? origin.joint->Name() : "null");
    tell("nativeCharacter", TrueOrFalse(origin.nativeModel));
    tell("plugSource", origin.source);
    tell("rawPlugPosition", DiagVector(origin.plug.Position));
    tell("rawPlugRotation", DiagQuaternion(origin.plug.Rotation));
    tell("rawPlugScaleXYZ", DiagVector(origin.plug.Scale));
    tell("rawPlugMirrorX", TrueOrFalse(origin.plug.MirrorX));
    tell("socketWorld", origin.joint ? DiagMatrix(origin.joint->ToWorld()) : "null");
    tell("frameLocal", DiagLocalMatrix(grip.JointFrame));
    tell("plugBasePosition", DiagVector(grip.Base.position));
    tell("plugBaseRotation", DiagQuaternion(grip.Base.rotation));
    tell("plugBaseScale", DiagVector(grip.Base.scale));
    tell("plugLocal", DiagLocalMatrix(grip.Plug));
    tell("modelBasisLocal", DiagLocalMatrix(grip.ItemRoot));
    tell("extraSocketYaw", TrueOrFalse(GripSettings::FacingSocketYawEnabled()));
    tell("extraPitchDegrees", GripSettings::GripDownPitchDegrees());
    tell("extraInwardDegrees", GripSettings::GripInwardYawDegrees());
    tell("finalWorldPosition", DiagVector(item.Position()));
    tell("finalWorldRotation", DiagQuaternion(item.Rotation()));
    tell("finalWorldScaleXYZ", DiagVector(item.WorldScale()));
    tell("finalWorld", DiagMatrix(item.ToWorld()));
    // Relative to the actor, so lines can be compared wherever the character stands and faces.
    tell("finalActorLocal", DiagMatrix(Owner().ToLocal() * item.ToWorld()));
    Log::Info("{}", line);
}

/// A weapon that was taken down meanwhile has no plug any more, and so no line.
Routine ZoWeaponAppearance::LogLegacyWeaponDiagSettled(GripAttachment attachment, Origin origin) {
    // Both parameters are taken by value because the coroutine goes on after its caller has
    // returned; references could dangle by then.
    co_await RealSeconds(0.5);
    LogLegacyWeaponDiag("settled", attachment, origin);
}

}  // namespace ZoMobile
