/*
 * Writes what the older figures need beside their models: gaits and a bow pose in the older joint
 * order, text tables that place weapons, and small pictures for effects. AddAvatarMotions converts
 * the motion sets; AddAvatarWeapons gathers several tables in one pass over races and weapons and
 * stores them at the end. Both add to the shared map of files. Staffs are also read from it, so
 * their converted models must be there first.
 */
#include <fmt/format.h>

#include <algorithm>

#include "base/numbers.h"
#include "character/legacy/joints.h"
#include "engine/draw/models/model_data.h"
#include "tools/drawing/model.h"
#include "tools/drawing/painting.h"
#include "tools/figures/avatars.h"
#include "tools/figures/weapons.h"

namespace ZoMobile::Tools {

namespace {

// The real part comes first, so this is half a turn about the upright axis: it takes (x, y, z) to
// (-x, y, -z).
const Quat HalfTurn{0, 0, 1, 0};

Bytes TextFile(const std::string& text) { return {text.begin(), text.end()}; }
// The lists hold x, y, z, w, while the constructor wants w first.
Quat TurnOf(const std::vector<float>& v) { return {v[3], v[0], v[1], v[2]}; }

// ---- Motions

/// Its joints look backwards, as the bends of the sitting pose expect.
void AddGaits(const std::string& key, const MotionSet& today, AvatarFiles& files) {
    // Turning a joint's own frame by half changes its turn on both sides: the inverse cancels the
    // parent's half turn and the factor on the right adds its own. Offsets lie in the parent's
    // frame, so they need just the inverse.
    const Quat back = glm::inverse(HalfTurn);
    MotionHeader header{.rate = today.header.rate};
    for (Joint joint : TodaysJoints) {
        const MotionJoint& from = today.header.joints[joint];
        // The number of joints so far is the older number of the one being added, as the loop runs
        // in the older order.
        header.joints.push_back(MakeMotionJoint(std::string(Legacy::JointNames[header.joints.size()]),
                                                joint == Hips ? -1 : OlderJoint(from.parent),
                                                back * Vec3(from.pos[0], from.pos[1], from.pos[2]),
                                                back * TurnOf(from.rot) * HalfTurn));
    }
    // The tracks stay in their order and only their joint numbers change, so the frames need no
    // sorting.
    for (int joint : today.header.rotJ) header.rotJ.push_back(OlderJoint(joint));

    // Today's first frame stays at index 0 and the gaits follow it. An action from 10 to 14 holds
    // five frames, as its end counts too; put in first, it runs from 1 to 5 and the next one
    // starts at 6.
    std::vector<MotionFrame> frames{today.frames[0]};
    for (int id : {0, 1, 2, 3}) {
        MotionAction action = *std::ranges::find(today.header.actions, id, &MotionAction::id);
        const auto first = today.frames.begin() + int(action.start),
                   last = today.frames.begin() + int(action.end);
        action.start = float(frames.size());
        frames.insert(frames.end(), first, last + 1);
        action.end = float(frames.size() - 1);
        header.actions.push_back(action);
    }
    // Hips has no turned parent to cancel, so it gets only the factor on the right. This works on
    // the copies, after all of them are gathered, so each is turned exactly once.
    for (MotionFrame& frame : frames)
        for (std::size_t track = 0; track < frame.turns.size(); ++track)
            frame.turns[track] =
                (header.rotJ[track] == Hips ? frame.turns[track] : back * frame.turns[track]) * HalfTurn;
    header.n = int(frames.size());
    files["ZoSourceLocomotion/" + key + ".json"] = TextFile(WriteJson(header));
    files["ZoSourceLocomotion/" + key + "_data.bytes"] = PackMotion(frames);
}

Bytes BowIdle(const MotionSet& today) {
    constexpr int every = 4;  // frames of the 30 in a second
    const MotionHeader& header = today.header;
    const MotionAction& idle = *std::ranges::find(header.actions, "breath_Bow0", &MotionAction::name);
    // Rounds down: a span of 62 frames gives 15 samples, the last at frame 56. The rate is divided
    // by the same step, so the pose keeps its speed.
    const int count = int(idle.end - idle.start) / every;
    ByteWriter out;
    auto put = [&](const Quat& turn) { out.Put(turn.x).Put(turn.y).Put(turn.z).Put(turn.w); };
    out.Append(AsBytes("ZOB1")).Put(std::uint16_t{2}).Put(std::uint16_t(count)).Put(idle.fps / every);
    put({1, 0, 0, 0});
    for (int frame = 0; frame < count; ++frame)
        for (Joint joint : TodaysJoints) {
            // A joint without a track gets an index past the end, and the line that writes it then
            // falls back on its resting turn. So each sample has a turn for every joint in the
            // list.
            const auto track = std::size_t(std::ranges::find(header.rotJ, joint) - header.rotJ.begin());
            const auto& turns = today.frames[std::size_t(int(idle.start) + frame * every)].turns;
            put(track < turns.size() ? turns[track] : TurnOf(header.joints[joint].rot));
        }
    return out.Release();
}

// ---- Weapons

/// It brings a motion of its own: it swells a little, as if it breathed.
Bytes NativeWeapon(const Bytes& converted) {
    const ModelData from = DecodeModel({"weapon.glb", converted});
    Model model;
    std::vector<int> materials;
    // Materials are added in the order of the figure's surfaces, so that they match the mesh's
    // parts. A negative picture number means none, and the texture stays empty.
    for (int number : from.figures.at(0).surfaces) {
        const ModelData::Surface& surface = from.surfaces.at(std::size_t(number));
        Bytes png;
        if (surface.picture >= 0) {
            const Picture& picture = from.pictures.at(std::size_t(surface.picture)).pixels;
            png = WritePng(picture.width, picture.height, picture.pixels);
        }
        materials.push_back(model.AddMaterial({.name = surface.name,
                                               .color = surface.color,
                                               .texture = png,
                                               .smoothness = surface.smoothness,
                                               .metallic = surface.metallic}));
    }
    model.AddMesh(model.AddNode({.name = "Shaft", .rotation = HalfTurn}), from.figures[0].mesh, materials);
    // The staff grows by 15 percent across but not in length. The first and last scale are equal,
    // so the motion repeats without a jump.
    model.AddClip("breath", {{.path = "Shaft",
                              .kind = ClipTrack::Kind::Scale,
                              .times = {0, 1, 2},
                              .values = {Vec4(1), {1.15f, 1, 1.15f, 0}, Vec4(1)}}});
    return model.Glb();
}

/// Position, rotation and scale as the tables write them.
std::string PlacementText(const WeaponPlug& plug, const std::vector<Bone>& bones, bool onWrist) {
    // Mirrors the placement from one side to the other: x changes its sign in the position, y and
    // z in the rotation.
    Vec3 place(-plug.position[0], plug.position[1], plug.position[2]);
    Quat turn(plug.rotation[3], plug.rotation[0], -plug.rotation[1], -plug.rotation[2]);
    if (onWrist) {
        // The placement is meant for the left hand. To hang it on the wrist instead, it is turned
        // with the hand and moved by the way from wrist to hand.
        place = bones[LeftHand].place - bones[LeftWrist].place + bones[LeftHand].turn * place;
        turn = bones[LeftHand].turn * turn;
    }
    return fmt::format("{:.4f},{:.4f},{:.4f},{:.5f},{:.5f},{:.5f},{:.5f},1,1,1", place.x, place.y, place.z,
                       turn.x, turn.y, turn.z, turn.w);
}

Bytes Spark(int size, Vec3 color, float ragged) {
    Painting picture(size, size);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            const Vec2 at = (Vec2(x, y) + 0.5f) / float(size);
            // The light falls from 1 in the middle to 0 at half the picture's width, so the
            // corners are empty. With ragged at 0 the clouds have no effect and the spot is round.
            const float light = Clamp01(1 - glm::distance(at, Vec2(0.5f)) * 2) *
                                Lerp(1, Clouds(at * 4.0f, 4, 3) * 1.5f, ragged);
            // The cube keeps the white to the core: at a light of 0.5 the picture is half opaque
            // but only an eighth white.
            picture.At(x, y) = Color(Mixed(color, Vec3(1), light * light * light), Clamp01(light));
        }
    return picture.Png();
}

}  // namespace

void AddAvatarMotions(const AvatarSources& sources, AvatarFiles& files) {
    for (const auto& [key, set] : sources.moves) AddGaits(key, set, files);
    // Gaits are stored per motion set but the bow pose per race, so races that share a set each
    // get a file.
    for (const auto& [number, race] : sources.looks.races)
        files["ZoBowNativeIdle/native_" + number + ".bytes"] = BowIdle(sources.moves.at(race.motions));
}

void AddAvatarWeapons(const AvatarSources& sources, AvatarFiles& files) {
    std::string client, panel, basis, placements, sockets;
    for (const auto& [number, shape] : sources.shapes) {
        client += fmt::format("race,{},{},{:.3f}\n", number, sources.looks.races.at(number).motions,
                              shape.Bones()[HeadTop].place.y);
        // Frames are turned by half against their sockets, so these lie as their joints do.
        for (int socket : {5, 7, 12}) sockets += fmt::format("{},Any,ZO_SOCKET_{},0,1,0,0\n", number, socket);
    }
    for (const auto& [stem, look] : sources.looks.weapons) {
        const WeaponPlug plug = PlugOf(stem, look);
        // Race 12 stands for all races here. Its bones matter only for bows, which are moved to
        // the wrist.
        const std::string placement =
            PlacementText(plug, sources.shapes.at("12").Bones(), look.kind == "bow");
        client += fmt::format("{},{},{},0,forged\n", stem, plug.joint, placement);
        panel += fmt::format("{},{},{},0,0\n", stem, plug.joint, placement);
        placements += fmt::format("{},{}\n", stem, placement);
        basis += stem + ",standard\n";
        const std::string today = "CharacterCleanWeapons/" + stem;
        // Holds just the path of today's model, so the weapon's mesh isn't stored twice.
        files["ZoWeapons/" + stem + ".object.json"] =
            TextFile(ToJsonText(JsonValue::Members{{"template", today}}));
        if (look.kind == "staff")
            files["ZoWeaponsNative/" + stem + ".glb"] = NativeWeapon(files.at(today + ".glb"));
    }
    files["ZoWeaponPlugs.txt"] = TextFile(client);
    files["ZoPanelWeaponPlugs.txt"] = TextFile(panel);
    files["ZoWeaponBasis.txt"] = TextFile(basis);
    files["ZoWeaponPlacements.txt"] = TextFile(placements);
    files["WeaponGripProfiles/ZoClientSocketFrames.txt"] = TextFile(sockets);

    for (const auto& [element, color] : {std::pair("fire", Vec3(1, 0.35f, 0.08f)),
                                         {"ice", {0.45f, 0.8f, 1}},
                                         {"lightning", {0.75f, 0.8f, 1}}}) {
        files[fmt::format("ZoItemFX/{}_billboard.png", element)] = Spark(64, color, 0.8f);
        files[fmt::format("ZoItemFX/{}_particle.png", element)] = Spark(16, color, 0);
    }
}

}  // namespace ZoMobile::Tools
