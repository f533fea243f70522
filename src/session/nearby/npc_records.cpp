/*
 * Decodes one NPC record from a reader that the caller owns, so records can be read one after
 * another. A length check turns away what is certainly too short, and running out of bytes later
 * also gives an empty result.
 */
#include "session/nearby/npc_records.h"

#include "base/text.h"
#include "session/wire_position.h"

namespace ZoMobile::PlayerPacketParser {

namespace {

// A record without names: 24 bytes before the place of the names, 6 of position and 13 of other
// fields. Named records are longer, so they can pass this check and still end in ShortRead.
constexpr std::size_t ShortestRecord = 43;

NpcSpawnInfo ReadNpc(ByteReader& in) {
    NpcSpawnInfo npc;
    npc.ProtoId = in.I16();
    npc.Kind = in.U8();
    npc.PictureId = in.U16();
    if (npc.PictureId == 0) npc.PictureId = static_cast<std::uint16_t>(npc.ProtoId);
    npc.SellingGroup = in.I32();
    npc.NpcType = in.U8();
    in.Skip(4);
    npc.ScalePercent = in.I16();
    if (npc.ScalePercent <= 0) npc.ScalePercent = 100;
    in.Skip(8);
    if (npc.NpcType == NpcSpawnInfo::NamedType) {
        in.Skip(in.U8());  // a second name that nobody shows
        npc.Name = TextFromLatin(AsText(in.Take(in.U8())));
    }
    npc.Nation = in.U8();
    npc.Level = in.U8();
    npc.Position = ReadWirePosition(in);
    npc.GateState = in.U8();
    in.Skip(3);
    npc.ObjectType = in.U8();
    in.Skip(4);
    npc.Direction = in.I16();
    return npc;
}

}  // namespace

std::optional<NpcSpawnInfo> TryParseNpcInfo(ByteReader& in, std::uint16_t npcId) {
    if (in.Remaining() < ShortestRecord) return {};
    try {
        NpcSpawnInfo npc = ReadNpc(in);
        npc.NpcId = npcId;
        return npc;
    } catch (const ShortRead&) {
        return {};
    }
}

}  // namespace ZoMobile::PlayerPacketParser
