/*
 * Hangs named sockets of a model onto its joints, so that what they carry moves with the limbs.
 * Ensure and Rebind lead to Bind, which takes the sockets one by one; for the shield and both
 * wrists the first parent and local placement are recorded before the move. BowSocket and
 * SourceSocket later build stand-alone objects from those records. They find nothing on an actor
 * that never got a binder, so Ensure has to come first.
 */
#include "character/worn/clan/socket_binder.h"

#include "base/log.h"
#include "character/rig/character_rig.h"

namespace ZoMobile {

namespace {

constexpr std::string_view Shield = "ZO_SOCKET_5", LeftWrist = "ZO_SOCKET_7", RightWrist = "ZO_SOCKET_12";
// Limits on the world distance between a socket and its joint. A pair further apart is left as it
// is.
constexpr float Farthest = 0.45f, FarthestShield = 1.25f;
constexpr std::string_view NoOffset = "(0.0000, 0.0000, 0.0000)", NoRotation = "(0.00, 0.00, 0.00)";

void Put(SceneObject& object, const LocalPlacement& place) {
    object.SetLocalPosition(place.position);
    object.SetLocalRotation(place.rotation);
    object.SetLocalScale(place.scale);
}

// Whatever local placement the new parent keeps is overwritten at once, so the socket's old offset
// is lost here. Callers that need it must capture it before.
void PutOnJoint(SceneObject& socket, SceneObject& joint) {
    socket.SetParent(&joint, Keep::Local);
    Put(socket, {});
}

}  // namespace

void ZoClientSocketBinder::Ensure(SceneObject& actor) {
    if (!ZoCleanCharacterRig::ReadyOn(actor)) actor.GetOrAdd<ZoClientSocketBinder>().Bind();
}

void ZoClientSocketBinder::Rebind(SceneObject& actor) {
    if (ZoCleanCharacterRig::ReadyOn(actor)) return;
    // Only the flag is reset. The component and its records stay, so a second run still knows the
    // first placements.
    actor.GetOrAdd<ZoClientSocketBinder>().bound_ = false;
    Ensure(actor);
}

void ZoClientSocketBinder::Bind() {
    if (bound_) return;
    BindOne("ZO_SOCKET_2", "Chest2");
    BindOne(Shield, "LeftElbow");
    BindWristSocket(LeftWrist, "LeftWrist");
    BindOne("ZO_SOCKET_10", "RightElbow");
    BindWristSocket(RightWrist, "RightWrist");
    BindOne("ZO_SOCKET_13", "Neck");
    // Set even when a socket or joint was not found, so a later Ensure does not search again;
    // Rebind does.
    bound_ = true;
}

void ZoClientSocketBinder::BindOne(std::string_view socketName, std::string_view jointName) {
    SceneObject *socket = Find(Owner(), socketName), *joint = Find(Owner(), jointName);
    // Recorded before the checks below, so the shield's place is known even when the socket stays
    // where it is.
    if (auto* record = RecordOf(socketName)) *record = CaptureSocket(socket, *record);
    // A joint below its own socket cannot become its parent.
    if (!socket || !joint || socket == joint || socket->IsBelow(*joint) || joint->IsBelow(*socket)) return;
    if (glm::distance(socket->Position(), joint->Position()) >
        (socketName == Shield ? FarthestShield : Farthest))
        return;
    PutOnJoint(*socket, *joint);
    Log::Info("ZOMOBILE_SOCKET_BIND: actor={} socket={} bone={} offset={}", Owner().Name(), socketName,
              jointName, NoOffset);
}

// Differs from BindOne: a socket already below its wrist is moved too, and from any distance, so
// an offset made there is dropped. Without a wrist nothing is recorded.
void ZoClientSocketBinder::BindWristSocket(std::string_view socketName, std::string_view wristName) {
    SceneObject *socket = Find(Owner(), socketName), *wrist = Find(Owner(), wristName);
    if (!socket || !wrist || socket == wrist) return;
    // RecordOf gives null for other names, so this may be called with the two wrist sockets only.
    AuthoredWristSocket& record = *RecordOf(socketName);
    record = CaptureSocket(socket, record);
    if (wrist->IsBelow(*socket)) return;
    if (const float away = glm::distance(socket->Position(), wrist->Position());
        !socket->IsBelow(*wrist) && away > Farthest)
        return Log::Warn("ZOMOBILE_SOCKET_BIND_SKIP: actor={} socket={} wrist={} dist={:.3f}", Owner().Name(),
                         socketName, wristName, away);
    PutOnJoint(*socket, *wrist);
    Log::Info("ZOMOBILE_SOCKET_BIND: actor={} socket={} bone={} offset={} rotation={}", Owner().Name(),
              socketName, wristName, NoOffset, NoRotation);
}

ZoClientSocketBinder::AuthoredWristSocket* ZoClientSocketBinder::RecordOf(std::string_view socket) {
    if (socket == Shield) return &shieldSourceSocket_;
    if (socket == LeftWrist) return &leftBowSocket_;
    return socket == RightWrist ? &rightBowSocket_ : nullptr;
}

ZoClientSocketBinder::AuthoredWristSocket ZoClientSocketBinder::CaptureSocket(
    SceneObject* socket, const AuthoredWristSocket& previous) {
    // A socket seen before keeps its old record, since by now it may sit on the joint with its
    // offset gone. Another object under the same name starts a new record.
    if (!socket || !socket->Parent() || previous.Source == socket) return previous;
    return {
        socket, socket->Parent(), {socket->LocalRotation(), socket->LocalPosition(), socket->LocalScale()}};
}

SceneObject* ZoClientSocketBinder::BowSocket(SceneObject& actor, bool left) {
    auto* binder = actor.Get<ZoClientSocketBinder>();
    const auto* record = binder ? binder->RecordOf(left ? LeftWrist : RightWrist) : nullptr;
    if (!record || !record->Parent || !record->Source) return nullptr;
    const char* name = left ? "ZO_BOW_SOCKET_7" : "ZO_BOW_SOCKET_12";
    // One that exists is returned as it stands, whereas SourceSocket puts its object back in place
    // on every call.
    if (SceneObject* known = record->Parent->Child(name)) return known;
    SceneObject& socket = SceneObject::Make(name, record->Parent.Get());
    Put(socket, record->Place);
    return &socket;
}

SceneObject* ZoClientSocketBinder::SourceSocket(SceneObject& actor, std::string_view socketName) {
    auto* binder = actor.Get<ZoClientSocketBinder>();
    const auto* record = binder ? binder->RecordOf(socketName) : nullptr;
    if (!record || !record->Parent || !record->Source) return nullptr;
    const std::string name = "ZO_SOURCE_" + std::string(socketName);
    SceneObject* socket = record->Parent->Child(name);
    // Hangs from the parent the socket had when it was recorded, not from the joint it was moved
    // to.
    if (!socket) socket = &SceneObject::Make(name, record->Parent.Get());
    Put(*socket, record->Place);
    return socket;
}

SceneObject* ZoClientSocketBinder::Find(SceneObject& root, std::string_view name) {
    return root.Name() == name ? &root : root.FindBelow(name);
}

}  // namespace ZoMobile
