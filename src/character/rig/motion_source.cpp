/*
 * Turns a pair of motion files, a JSON header and a block of packed numbers, into a source that
 * can be asked for a skeleton's pose at a given moment. Callers can poll TryPrepare until it gives
 * true and then take the shared result from TryLoad; TryLoadWing loads a wing's motions in one
 * step. Built sources stay in one static table until Reset. The constructor unpacks and reorders
 * the frames once, and SampleTurns and Sample only read them afterwards.
 */
#include "character/rig/motion_source.h"

#include <cmath>
#include <glm/common.hpp>

#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "character/character_class.h"
#include "content/async_cache.h"
#include "quality/performance_manager.h"

namespace ZoMobile {

namespace {

using Source = std::shared_ptr<const ZoCleanMotionSource>;

constexpr std::size_t FewestCharacterJoints = 24;
constexpr std::string_view CharacterFolder = "CharacterCleanMotion/", WingFolder = "ZoWingMotion/";

// One table serves characters and wings. Wing keys start with "wing:", so a wing file named like a
// race's key cannot take its place.
std::map<std::string, Source, std::less<>>& Cache() {
    static LazyTable<std::map<std::string, Source, std::less<>>> cache;
    return *cache;
}

// The class goes before the race: a Ysgar class gets its key whatever the race number, even one
// for which KeyForRace has nothing.
std::string KeyFor(std::uint8_t race, std::uint16_t classId) {
    return std::string(IsYsgar(classId) ? "upc_ysgar" : ZoCleanMotionSource::KeyForRace(race));
}

// The check must come first, because the constructor indexes and reads by the header's numbers
// without testing them. Characters ask for at least 24 joints, wings for 1.
Source Build(const DataAsset& header, const DataAsset& frames, std::size_t fewestJoints) {
    auto description = ReadJson<MotionHeader>(header.Text());
    CheckMotion(description, frames.Data(), fewestJoints);
    return std::make_shared<ZoCleanMotionSource>(std::move(description), frames.Data());
}

// A turn no longer than the limit, zero included, becomes the identity instead of being divided by
// next to nothing.
Quat Normalized(const Quat& turn, float least) {
    const float length = glm::length(turn);
    return length > least ? turn * (1 / length) : Quat(1, 0, 0, 0);
}

}  // namespace

ZoCleanMotionSource::ZoCleanMotionSource(MotionHeader header, ByteSpan frames) : header_(std::move(header)) {
    const auto count = std::size_t(header_.n);
    // The header keeps w last, while Quat takes it first, hence index 3 before 0, 1 and 2. Track
    // -1 stands until the loop below finds a track for the joint; without one it keeps its rest
    // turn.
    for (const MotionJoint& joint : header_.joints)
        poses_.push_back(
            {joint.parent, -1,
             Normalized(Quat(joint.rot[3], joint.rot[0], joint.rot[1], joint.rot[2]), 0.000001f)});
    ByteReader in(frames);
    // The block holds the root's place for each frame first, then one whole track after another.
    // The braces fix the reads from left to right; as arguments in parentheses they could run in
    // another order.
    for (std::size_t frame = 0; frame < count; ++frame) roots_.push_back({in.F32(), in.F32(), in.F32()});
    const std::size_t tracks = header_.rotJ.size();
    turns_.resize(count * tracks);
    for (std::size_t track = 0; track < tracks; ++track) {
        poses_[std::size_t(header_.rotJ[track])].track = int(track);
        for (std::size_t frame = 0; frame < count; ++frame) {
            const PackedTurn turn{in.I16(), in.I16(), in.I16(), in.I16()};
            // Read track by track but stored frame by frame: with 3 tracks, track 1 of frame 2
            // goes to 2 * 3 + 1 = 7.
            turns_[frame * tracks + track] = PackedTurn::Of(Normalized(turn.Unpacked(), 0.5f));
        }
    }
    for (MotionAction& action : header_.actions) {
        // A breath_ action that has frames but no speed is made playable at 30. Others without
        // speed or frames stay in Actions() but cannot be looked up.
        if (action.fps <= 0 && action.start < action.end && StartsIgnoringCase(action.name, "breath_"))
            action.fps = 30;
        if (action.fps <= 0 || action.start >= action.end) continue;
        // The first of several actions with the same name or id is kept. The pointers lead into
        // header_.actions, so that list must not change from here on.
        byName_.try_emplace(LowerInvariant(action.name), &action);
        byId_.try_emplace(action.id, &action);
    }
    // Looked up last, as both tables must be full by then. A missing gait is null.
    gaits_ = {Action("walk"), Action("run"), Action("walk_reverse")};
}

std::string_view ZoCleanMotionSource::KeyForRace(std::uint8_t race) {
    switch (race) {
        case 1:
            return "upc_dorvak_at";
        case 2:
            return "upc_dorvak_tu";
        case 3:
            return "upc_dorvak_wt";
        case 4:
        case 5:
        case 13:
            return "upc_aurenth_rf";
        case 6:
        case 14:
            return "upc_ysgar";
        case 11:
            return "upc_aurenth_ba";
        case 12:
            return "upc_aurenth_rm";
        default:
            return "";
    }
}

bool ZoCleanMotionSource::TryPrepare(std::uint8_t race, std::uint16_t classId) {
    const std::string key = KeyFor(race, classId);
    if (key.empty() || Cache().contains(key)) return true;
    const std::string path = std::string(CharacterFolder) + key;
    Ref<DataAsset> header, frames;
    const bool hasHeader = ZoAsyncResourceCache::TryLoad(path, header);
    // Both files are asked for before either answer is looked at, so a header that is not there
    // yet does not hold back the request for the frames.
    const bool hasFrames = ZoAsyncResourceCache::TryLoad(path + "_data", frames);
    if (!hasHeader || !hasFrames) return false;
    if (auto* manager = ZoPerformanceManager::Instance()) manager->MarkVisualLoading();
    std::string error;  // reported by whoever needs the motions
    // The outcome does not change the answer: after a failure there is nothing left to wait for,
    // and the caller's own TryLoad gives the reason.
    TryLoad(race, classId, error);
    return true;
}

Source ZoCleanMotionSource::TryLoad(std::uint8_t race, std::uint16_t classId, std::string& error) {
    error.clear();
    const std::string key = KeyFor(race, classId);
    if (key.empty()) {
        error = "Unsupported race " + std::to_string(race);
        return nullptr;
    }
    if (auto known = Cache().find(key); known != Cache().end()) return known->second;
    const std::string path = std::string(CharacterFolder) + key;
    auto header = ZoAsyncResourceCache::Load<DataAsset>(path);
    auto frames = ZoAsyncResourceCache::Load<DataAsset>(path + "_data");
    if (!header || !frames) {
        error = "Missing native motion data for " + key;
        return nullptr;
    }
    try {
        Source source = Build(*header, *frames, FewestCharacterJoints);
        // The source has its own copy of the roots and turns, so the raw files can go. After a
        // failure they are not forgotten.
        ZoAsyncResourceCache::Forget<DataAsset>(path);
        ZoAsyncResourceCache::Forget<DataAsset>(path + "_data");
        return Cache()[key] = source;
    } catch (const JsonError& broken) {
        error = "Invalid native motion JSON for " + key + ": " + broken.what();
    } catch (const DataError& misfit) {
        error = misfit.what();
    }
    return nullptr;
}

Source ZoCleanMotionSource::TryLoadWing(std::string_view file) {
    if (file.empty()) return nullptr;
    const std::string key = "wing:" + std::string(file), path = std::string(WingFolder) + std::string(file);
    if (auto known = Cache().find(key); known != Cache().end()) return known->second;
    auto header = ZoContentResources::Load<DataAsset>(path);
    auto frames = ZoContentResources::Load<DataAsset>(path + "_data");
    if (!header || !frames) return nullptr;
    try {
        Source source = Build(*header, *frames, 1);
        Cache()[key] = source;
        return source;
    } catch (const DataError& error) {
        Log::Warn("ZOMOBILE_WING_MOTION: {}: {}", file, error.what());
        return nullptr;
    }
}

// Whoever still holds a source keeps it alive; pointers to its actions last only as long as such a
// holder does.
void ZoCleanMotionSource::Reset() { Cache().clear(); }

const MotionAction* ZoCleanMotionSource::Action(std::string_view name) const {
    auto found = byName_.find(LowerInvariant(name));
    return found == byName_.end() ? nullptr : found->second;
}

const MotionAction* ZoCleanMotionSource::Action(int id) const {
    auto found = byId_.find(id);
    return found == byId_.end() ? nullptr : found->second;
}

Vec3 ZoCleanMotionSource::SampleTurns(float clientFrame, std::span<Quat> turns) const {
    if (turns.size() < JointCount()) throw ArgumentError("One turn is required for each joint.");
    // Client frames run at 30 a second, the data at its own rate: at rate 60, client frame 10.25
    // is place 20.5, halfway between frames 20 and 21. Times outside the data stay on the first or
    // last frame, where the last one is blended with itself.
    const float place = Clamp(float(header_.rate) * clientFrame / 30, 0.0f, float(header_.n - 1));
    const auto frame = std::size_t(place), next = std::min(frame + 1, std::size_t(header_.n - 1));
    const float share = place - float(frame);
    const PackedTurn *from = turns_.data() + frame * header_.rotJ.size(),
                     *to = turns_.data() + next * header_.rotJ.size();
    for (std::size_t joint = 0; joint < poses_.size(); ++joint) {
        const auto& [parent, track, rest] = poses_[joint];
        const Quat local = track < 0 ? rest : Between(from[track].Unpacked(), to[track].Unpacked(), share);
        // Turns add up from the root, so a parent must come before its children in the joint list.
        turns[joint] = parent < 0 ? local : turns[std::size_t(parent)] * local;
    }
    return glm::mix(roots_[frame], roots_[next], share);
}

void ZoCleanMotionSource::Sample(float clientFrame, std::span<Mat4> world) const {
    if (world.size() < JointCount()) throw ArgumentError("One matrix is required for each Q5 joint.");
    std::vector<Quat> turns(JointCount());
    const Vec3 root = SampleTurns(clientFrame, turns);
    for (std::size_t joint = 0; joint < JointCount(); ++joint) {
        const MotionJoint& data = header_.joints[joint];
        // A joint without parent sits at the sampled root and its own offset is not used. The
        // others hang on the parent's matrix, which this loop has already written.
        const Vec3 place = data.parent < 0 ? root
                                           : TransformPoint(world[std::size_t(data.parent)],
                                                            {data.pos[0], data.pos[1], data.pos[2]});
        world[joint] = Placement(place, turns[joint], Vec3(1));
    }
}

}  // namespace ZoMobile
