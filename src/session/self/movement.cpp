/*
 * Reports the own character's steps and turns to the server, with the speed held under a limit for
 * the class. Reports go through the session's Genie together with the act they stand for.
 * movementActive_ links one report to the next and tells a start from a continued walk.
 */
#include "session/self/movement.h"

#include "catalogs/combat_skill_rules.h"
#include "session/entry/quorlen_protocol.h"
#include "session/self/genie.h"
#include "session/self/self.h"
#include "session/session.h"
#include "session/wire_position.h"

namespace ZoMobile {

namespace {

constexpr float StandsBelow = 0.01f;

/// The server takes faster steps, in tenths of a unit a second, for cheating.
int SpeedLimit(const SelfFamily& self) {
    using namespace ZoCombatSkillRules;
    // Without the own record the lower limit holds.
    return self.HasSelfInfo() && LineOf(self.SelfInfo().ClassId) == ClassLine::Rogue ? 90 : 67;
}

}  // namespace

void MovementFamily::SendMovement(Vec3 current, Vec3 previous, float elapsedSeconds) {
    if (!MayReport()) return;
    // Height is left out, so a fall on the spot counts as standing.
    float distance = std::hypot(current.x - previous.x, current.z - previous.z);
    // 0.9 units in 0.2 seconds give 45; 2 units give 100, which is cut to the limit. The least
    // time of 0.01 keeps a zero from dividing.
    int speed = Clamp(RoundToInt(distance / std::max(elapsedSeconds, 0.01f) * 10), 0,
                      SpeedLimit(link_.Session().Self()));
    bool moves = distance > StandsBelow;
    std::uint8_t state = !moves            ? QuorlenProtocol::MoveFinish
                         : movementActive_ ? QuorlenProtocol::MoveContinue
                                           : QuorlenProtocol::MoveStart;
    auto payload = QuorlenProtocol::Move(PackedCoordinate(current.x), PackedCoordinate(current.z),
                                         PackedCoordinate(current.y), static_cast<std::int16_t>(speed), state,
                                         PackedCoordinate(previous.x), PackedCoordinate(previous.z),
                                         PackedCoordinate(previous.y));
    link_.Session().Genie().SendAct(GenieFamily::Act::Move, WizMove, payload);
    // Kept for the next report, so it must change after the state above is chosen.
    movementActive_ = moves;
}

void MovementFamily::SendRotation(float yaw) {
    if (!MayReport()) return;
    link_.Session().Genie().SendAct(GenieFamily::Act::Rotate, WizRotate, ZoByteBuffer::Of(FacingToWire(yaw)));
}

}  // namespace ZoMobile
