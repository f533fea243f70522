/*
 * Reads a text table of socket rotations and answers lookups by race, job and socket name. Each
 * line is parsed into a map entry, and a bad line is logged and skipped without stopping the rest.
 * A lookup first settles the job, from the model's object names or else from the class, then tries
 * that job's row before the one for any job.
 */
#include "character/legacy/grips/socket_frames.h"

#include <algorithm>

#include "base/log.h"
#include "catalogs/lazy_table.h"
#include "catalogs/table_rows.h"
#include "content/content_resources.h"

namespace ZoMobile {

namespace {

using Frames = std::map<std::tuple<std::uint8_t, ZoGripJob, std::string>, Quat>;

std::optional<ZoGripJob> JobNamed(std::string_view name) {
    // A job may be written as its name in any case or as its number, so both forms lead to the
    // same key.
    for (int job = 0; job <= int(ZoGripJob::Other); ++job)
        if (SameIgnoringCase(name, NameOf(ZoGripJob(job))) || ParseInteger(name) == job)
            return ZoGripJob(job);
    return std::nullopt;
}

/// False for a line that is no record.
bool ReadRow(const TableRow& row, Frames& frames) {
    // The seven fields are race, job, socket name and the four parts of the rotation.
    if (row.Size() != 7) return false;
    const auto race = row.TryNumber<std::uint8_t>(0);
    const auto job = JobNamed(Trimmed(row.Text(1)));
    if (!race || !job) return false;
    for (std::size_t field = 3; field < row.Size(); ++field)
        if (!ParseNumber(row.Text(field))) return false;
    const Vec4 turn = row.TryDecimals<4>(3).value_or(Vec4(0));
    // A rotation too short to normalize is left out but still counts as a valid line, so it gives
    // no warning: 0.05 0 0 0 has a squared length of 0.0025 and is skipped. A later row with the
    // same key replaces the earlier one.
    if (const float squared = glm::dot(turn, turn); squared >= 0.01f && std::isfinite(squared))
        frames[{*race, *job, std::string(Trimmed(row.Text(2)))}] = Legacy::UnitTurnOf(turn);
    return true;
}

Frames Load() {
    Frames frames;
    const auto file = ZoContentResources::Load<DataAsset>(ZoClientSocketFrames::ResourcePath);
    // Carriage returns become line ends, and the empty lines this makes are passed over below.
    const std::string text = file ? Replaced(std::string(file->Text()), "\r", "\n") : "";
    for (std::string_view line : Split(text, '\n'))
        if (line = Trimmed(line); !line.empty() && !line.starts_with('#') && !ReadRow(TableRow(line), frames))
            Log::Warn("ZOMOBILE_GRIP: invalid Client socket frame: {}", line);
    return frames;
}

LazyTable<Frames> frames{Load};

}  // namespace

std::optional<Quat> ZoClientSocketFrames::TryGet(const SceneObject* actorRoot, std::uint8_t race,
                                                 std::uint16_t classId, std::string_view socket) {
    ZoGripJob own = actorRoot ? RigJob(*actorRoot, race) : ZoGripJob::Any;
    if (own == ZoGripJob::Any) own = ZoWeaponGripProfile::JobFor(classId);
    for (ZoGripJob job : {own, ZoGripJob::Any})
        if (auto found = frames->find({race, job, std::string(socket)}); found != frames->end())
            return found->second;
    return std::nullopt;
}

ZoGripJob ZoClientSocketFrames::RigJob(const SceneObject& root, std::uint8_t race) {
    using enum ZoGripJob;
    const std::string start = "Native_" + std::to_string(race) + "_";
    for (const SceneObject* object : Legacy::Everything(root))
        if (object->Name().starts_with(start))
            for (ZoGripJob job : {Rogue, Priest, Warrior, Mage})
                if (LowerInvariant(object->Name()).ends_with(LowerInvariant(NameOf(job)))) return job;
    return Any;
}

}  // namespace ZoMobile
