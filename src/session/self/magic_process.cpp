/*
 * Turns the bytes of one skill step into a MagicProcessInfo, or into nothing when they are too
 * short or make no sense.
 */
#include "session/self/magic_process.h"

namespace ZoMobile {

std::optional<MagicProcessInfo> MagicProcessInfo::TryParse(ByteSpan payload) {
    constexpr std::size_t RecordSize = 23;
    // The fields end at byte 21, but a record must hold 23.
    if (payload.size() < RecordSize) return std::nullopt;
    ByteReader in(payload);
    MagicProcessInfo magic;
    magic.Stage = in.U8();
    magic.SkillId = in.U32();
    magic.CasterId = in.I16();
    magic.TargetId = in.I16();
    magic.X = in.I16();
    magic.Y = in.I16();
    magic.Z = in.I16();
    magic.DurationSeconds = in.I16();
    in.Skip(2);
    magic.SpeedPercent = in.I16();
    // Steps 1 to 4 pass; a cancel (6) or an extension (8) is refused.
    if (magic.Stage < SkillStep::Cast || magic.Stage > SkillStep::Failure || magic.SkillId == 0)
        return std::nullopt;
    return magic;
}

}  // namespace ZoMobile
