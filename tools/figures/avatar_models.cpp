/*
 * Builds models on the older skeleton of a race out of today's skins and motions. An AvatarFile
 * makes its nodes when constructed, then takes skins or clips, and Glb packs what it holds by
 * then. AddFigures makes the dressed figures and AddClips the files that carry just motions; both
 * put their results into the shared map of files. The figures are also read from that map, so
 * today's models and the pictures they name must be in it beforehand.
 */
#include <fmt/format.h>

#include <algorithm>

#include "character/legacy/joints.h"
#include "engine/draw/models/model_data.h"
#include "tools/drawing/model.h"
#include "tools/figures/avatars.h"

namespace ZoMobile::Tools {

namespace {

/// A model with the older skeleton of a race, at "Skeleton", and its sockets.
class AvatarFile {
public:
    // The bones are a copy, which is renamed here, but the motions are a reference, so the sources
    // must outlive this object. A race without a shape, a look or motions throws.
    AvatarFile(const AvatarSources& sources, const std::string& race)
        : bones_(sources.shapes.at(race).Bones()),
          motions_(sources.moves.at(sources.looks.races.at(race).motions)) {
        const int skeleton = model_.AddNode({.name = "Skeleton"});
        nodes_.resize(JointCount);
        // TodaysJoints lists today's joint numbers in the older order, so the nodes are created in
        // the older order but stored under today's numbers, which the skins use. A parent has to
        // come before its children in that list, since its node is looked up here.
        for (Joint joint : TodaysJoints) {
            Bone& bone = bones_[joint];
            bone.name = Legacy::JointNames[std::size_t(OlderJoint(joint))];
            // The parent of Hips is never looked up: both places below test for Hips first and use
            // the skeleton's node and a zero offset.
            const auto parent = std::size_t(bone.parent);
            nodes_[joint] =
                model_.AddNode({.name = bone.name,
                                .parent = joint == Hips ? skeleton : nodes_[parent],
                                .position = bone.place - (joint == Hips ? Vec3(0) : bones_[parent].place),
                                .rotation = bone.turn});
        }
        // A skin may be bound to today's grip joint; what hangs on it follows the older right
        // hand.
        nodes_[RightGrip] = nodes_[RightHand];
        // The sockets carry the older joint numbers in their names and sit on their joints without
        // an offset.
        for (Joint joint : {Chest2, LeftElbow, LeftHand, RightElbow, RightHand, Neck})
            model_.AddNode({.name = fmt::format("ZO_SOCKET_{}", OlderJoint(joint)), .parent = nodes_[joint]});
        body_ = model_.AddNode({.name = "Native_" + race + "_body"});
    }

    /// A skin of one of today's models, by another name. Gives its picture back, which is left out if asked.
    Bytes AddSkin(const std::string& name, const ModelData& from, std::string_view node,
                  const AvatarFiles& files, bool painted = true) {
        // The node must exist and have a mesh. Only the picture of the mesh's first surface is
        // taken.
        const auto& skin =
            from.figures.at(std::size_t(std::ranges::find(from.nodes, node, &ModelData::Node::name)->mesh));
        const auto& picture =
            from.pictures.at(std::size_t(from.surfaces.at(std::size_t(skin.surfaces.at(0))).picture));
        const Picture& own = picture.pixels;
        // A picture without a path is held in the model and gets encoded here; one with a path is
        // taken from the files as it is.
        const Bytes png = picture.path.empty() ? WritePng(own.width, own.height, own.pixels)
                                               : files.at(picture.path + ".png");
        MeshData mesh = skin.mesh;
        // Armour may come split into parts, such as shining and dull. Without them the mesh is one
        // part, which fits the single material given below.
        mesh.parts.clear();
        const int material =
            model_.AddMaterial({.name = name, .texture = painted ? png : Bytes(), .smoothness = 0.25f});
        model_.AddMesh(model_.AddNode({.name = name, .parent = body_}), mesh, {material}, nodes_);
        return png;
    }
    // Returns the file itself, so that a clip can be added to a temporary one and packed in the
    // same expression.
    AvatarFile& AddClip(const std::string& name, std::string_view motion) {
        model_.AddClip(name, TracksOf(motions_, motion, bones_, "Skeleton"));
        return *this;
    }
    const std::vector<MotionAction>& Actions() const { return motions_.header.actions; }
    Bytes Glb() const { return model_.Glb(); }

private:
    std::vector<Bone> bones_;  ///< in today's order, as the nodes
    const MotionSet& motions_;
    std::vector<int> nodes_;
    int body_ = 0;
    Model model_;
};

// For each part code: the node of the bare body, the name that skin gets, and the name of the
// armour's skin.
struct Part {
    int code;
    const char *bare, *asBare, *asWorn;
};
constexpr Part Parts[] = {{30, "Hair", "Hair", "Item_216003_Helmet"},
                          {10, "BodyPart0_native_12_4", "Default_Chest", "Item_216001_Chest"},
                          {20, "BodyPart0_native_12_10", "Default_Legs", "Item_216002_Legs"},
                          {40, "BodyPart0_native_12_12", "Default_Gloves", "Item_216004_Gloves"},
                          {50, "BodyPart0_native_12_13", "Default_Boots", "Item_216005_Boots"}};

void AddFigures(const AvatarSources& sources, AvatarFiles& files) {
    auto read = [&](const std::string& path) {
        return DecodeModel({path + ".glb", files.at(path + ".glb")});
    };
    auto armor = [&](const std::string& stem) { return read("CharacterCleanArmor/" + stem); };
    const ModelData body = read("CharacterCleanPrefabs/r12_c201");

    // Each of these gets six skins, the face and five parts of one set. For Plate the helmet's
    // stem is 2_1112_30_0.
    for (const auto& [name, set] : {std::pair("Plate", 1112), {"Drevik", 1412}}) {
        AvatarFile file(sources, "12");
        file.AddSkin("Face", body, "Face", files);
        for (const Part& part : Parts) {
            const std::string stem = fmt::format("2_{}_{}_0", set, part.code);
            file.AddSkin(stem, armor(stem), "Skin", files);
        }
        files[fmt::format("ZoAvatars/Models/Race12_{}.glb", name)] = file.Glb();
    }

    // This one has both looks, and its pictures beside it.
    AvatarFile male(sources, "12");
    // The pictures are left out of the model and written as files instead, which is why AddSkin
    // returns them even when it doesn't use them.
    auto add = [&](const std::string& name, const ModelData& from, std::string_view node) {
        files["ZoAvatars/Race12Textures/" + name + "_2.png"] = male.AddSkin(name, from, node, files, false);
    };
    add("Face", body, "Face");
    add("Ears", body, "BodyPart0_native_12_1");
    for (const Part& part : Parts) {
        add(part.asBare, body, part.bare);
        add(part.asWorn, armor(fmt::format("2_1112_{}_0", part.code)), "Skin");
    }
    files["ZoAvatars/Models/Race12Male.glb"] = male.Glb();
    // A preview gets a figure of today's kind put on, so this one needs no skin.
    files["ZoSiteCharacters/Models/upc_dorvak_tu_rog.glb"] =
        AvatarFile(sources, "2").AddClip("breath", "breath").Glb();
}

void AddClips(const AvatarSources& sources, AvatarFiles& files) {
    using Clips = std::vector<std::pair<std::string, std::string>>;  // names, and today's motions
    // Every file gets a fresh skeleton without skins, so its clips can be read without any other
    // file.
    auto add = [&](const std::string& path, const Clips& clips, const char* race = "12") {
        AvatarFile file(sources, race);
        for (const auto& [name, motion] : clips) file.AddClip(name, motion);
        files[path + ".glb"] = file.Glb();
    };
    add("ZoAvatars/BodyClips", {{"Idle", "breath"},
                                {"walk", "walk"},
                                {"run", "run"},
                                {"walk_reverse_placeholder", "walk_reverse"},
                                {"attack", "attack_sword0_A"},
                                {"sit", "SitDown_Breath"},
                                {"stand_up", "StandUp"},
                                {"death", "dead2"}});
    add("ZoAvatars/MobileExport/breath", {{"breath", "breath"}});
    add("ZoAlternativeMotions/Ranger_Walk", {{"Ranger_Walk", "walk"}});
    add("ZoAlternativeMotions/Ranger_Sprint", {{"Ranger_Sprint", "run"}});
    add("ZoAlternativeMotions/PriestMace_Walk_Race13", {{"PriestMace_Walk_Race13", "walk"}}, "13");
    add("ZoSkillAnimations/attack_Bow0_A", {{"attack_Bow0_A", "Shoot_Arrow_A"}});

    Clips idles;
    for (std::string pose :
         {"breath", "breath_sword0", "breath_TwoHand0", "breath_Dagger", "breath_blunt0", "breath_Bow0"})
        idles.emplace_back(pose + "_native_12", pose);
    add("ZoAvatars/WeaponIdle/native_12", idles);
    // The gaits, some blows, a spell and a prayer.
    const AvatarFile names(sources, "12");
    for (int id : {1, 2, 3, 22, 40, 41, 73, 78, 133})
        add(fmt::format("ZO2383Motions/motion_12/{}", id),
            {{fmt::format("ZO2383_12_{}", id),
              std::ranges::find(names.Actions(), id, &MotionAction::id)->name}});
}

}  // namespace

// The position in the list is the older number. A joint that isn't in the list gives the list's
// length, which is no valid index.
int OlderJoint(int joint) { return int(std::ranges::find(TodaysJoints, joint) - TodaysJoints); }

void AddAvatarModels(const AvatarSources& sources, AvatarFiles& files) {
    AddFigures(sources, files);
    AddClips(sources, files);
}

}  // namespace ZoMobile::Tools
