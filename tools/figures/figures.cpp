/*
 * Turns two JSON texts, the looks and the motion sources, into a map from file path to file
 * content. Meshes are made in the shape of the reference figure, and FigureFile bends them to a
 * race as it adds them, so one mesh can serve several races. MakeFigures first fills the shapes by
 * race and the motions by set, then makes the shared bare parts, and then the figures, armour,
 * weapons and avatars that draw on them. The slow steps go through OnAllCores, whose workers only
 * read the shared data and return their own results.
 */
#include "tools/figures/figures.h"

#include <fmt/format.h>

#include "base/async/background.h"
#include "base/numbers.h"
#include "base/text.h"
#include "tools/drawing/model.h"
#include "tools/figures/anatomy.h"
#include "tools/figures/armor.h"
#include "tools/figures/avatars.h"
#include "tools/figures/hair.h"
#include "tools/figures/looks.h"
#include "tools/figures/motions.h"
#include "tools/figures/paints.h"
#include "tools/figures/weapons.h"

namespace ZoMobile::Tools {

namespace {

using Files = std::map<std::string, Bytes>;
Bytes TextFile(const std::string& text) { return {text.begin(), text.end()}; }

/// Runs the work on every core and gives the results in their order.
template <class Input, class Work>
auto OnAllCores(const std::vector<Input>& inputs, Work work) {
    // The tasks hold references into `inputs`, so the function may not leave while one still runs.
    // That is why a failure is only noted below and the loop goes on to take the other tasks; of
    // several failures the last is thrown. Results follow the order of the inputs, which callers
    // use to match them by index.
    std::vector<BackgroundTask<std::invoke_result_t<Work, const Input&>>> tasks;
    for (const Input& input : inputs) tasks.push_back(InBackground([&input, work] { return work(input); }));
    std::vector<std::invoke_result_t<Work, const Input&>> results;
    std::exception_ptr failure;  // told when nobody works on the inputs any more
    for (auto& task : tasks) try {
            results.push_back(task.Take());
        } catch (...) {
            failure = std::current_exception();
        }
    if (failure) std::rethrow_exception(failure);
    return results;
}

/// The parts of the bare figure by the inventory slots that cover them.
enum BarePart { EarsPart, UpperPart, LowerPart, HandsPart, FeetPart, FacePart, BarePartCount };
// Indexed by BarePart, so the order must stay that of the enum. FacePart has no entry: its skin is
// simply called "Face".
constexpr int BareSlots[] = {1, 4, 10, 12, 13};

// For pieces that move stiffly with the head, whatever their place: ears, hair and beard.
SkinWeights WithHead(Vec3) { return FollowingOnly(Head); }

std::vector<Piece> BareParts(float pointedEars) {
    const Body trunk = [](Vec3 p) { return std::abs(p.x) - 0.3f; };
    const Vec3 wrist = Anatomy::OnArm(Anatomy::WristAt);
    const Body beforeWrist = OnBothSides(Beyond(wrist, -ArmDirection));
    // Starts 1.5 cm nearer the shoulder than the arm ends, so hand and arm overlap. ArmDirection
    // holds for the right side only, hence the mirroring.
    const Body beyondWrist = OnBothSides(Beyond(wrist - ArmDirection * 0.015f, ArmDirection));
    // The neck of the head sinks into that of the body, so that no border shows.
    const Body diving = [neck = Anatomy::Neck()](Vec3 p) {
        // Above 1.515 m this neck is 2.5 mm thicker than the plain one. Below, it loses 16 cm per
        // metre: it passes the plain surface at about 1.499 m, and at 1.45 m, where the face part
        // is cut off, it lies 0.0104 - 0.0025 = 0.0079 m inside.
        return neck(p) - 0.0025f + std::max(0.0f, 1.515f - p.y) * 0.16f;
    };
    std::vector<Piece> parts(BarePartCount);
    parts[EarsPart] = {.body = Anatomy::Ears(pointedEars),
                       .low = {-0.2f, 1.5f, -0.2f},
                       .high = {0.2f, 1.9f, 0.2f},
                       .cell = 0.008f,
                       .pixels = 64,
                       .weights = WithHead};
    // Near the middle, -1 gives way to the two heights, since Common takes the larger value; so
    // the wrist planes cut only the arms and never the trunk.
    parts[UpperPart] = {
        .body = Anatomy::Figure(),
        .low = {-0.75f, 0.9f, -0.3f},
        .high = {0.75f, 1.6f, 0.3f},
        .only = Common(Common(Above(0.965f), Below(1.53f)),
                       [beforeWrist](Vec3 p) { return std::abs(p.x) < 0.3f ? -1.0f : beforeWrist(p); }),
        .cell = 0.023f,
        .pixels = 512};
    // The height limits overlap those of the neighbours: 0.965 to 1.01 m with the upper part, and
    // 0.10 to 0.135 m with the feet. Moving one limit means checking the other, or a gap opens at
    // the border.
    parts[LowerPart] = {.body = Anatomy::Figure(),
                        .low = {-0.35f, 0.05f, -0.3f},
                        .high = {0.35f, 1.06f, 0.3f},
                        .only = Common(Common(Above(0.10f), Below(1.01f)), trunk),
                        .cell = 0.024f,
                        .pixels = 256};
    parts[HandsPart] = {.body = Anatomy::Hands(),
                        .low = {-0.75f, 0.9f, -0.2f},
                        .high = {0.75f, 1.2f, 0.2f},
                        .only = beyondWrist,
                        .cell = 0.009f,
                        .pixels = 128};
    parts[FeetPart] = {.body = Anatomy::Figure(),
                       .low = {-0.3f, -0.05f, -0.3f},
                       .high = {0.3f, 0.2f, 0.3f},
                       .only = Below(0.135f),
                       .cell = 0.014f,
                       .pixels = 128};
    parts[FacePart] = {.body = Joined(Anatomy::Skull(), diving, 0.02f),
                       .low = {-0.2f, 1.4f, -0.2f},
                       .high = {0.2f, 1.9f, 0.2f},
                       .only = Above(1.45f),
                       .cell = 0.0095f,
                       .tolerance = 0.0005f,
                       .pixels = 512};
    return parts;
}

/// A figure as a file: "ModelRoot" with a skeleton for the stance, one for the skins, and the skins.
class FigureFile {
public:
    explicit FigureFile(const Shaping& shape) : shape_(shape) {}

    int Node(const std::string& name, int parent) { return model_.AddNode({.name = name, .parent = parent}); }
    std::vector<int> AddSkeleton(int parent) {
        std::vector<int> nodes;
        for (const Bone& bone : shape_.Bones()) {
            // Reads the node of the parent, so a parent must stand before its children in Bones().
            // The returned nodes keep the order of the joints.
            const int above = bone.parent < 0 ? parent : nodes[std::size_t(bone.parent)];
            // Bones give their place in the figure, nodes theirs from the parent: a bone at height
            // 1.3 under one at 1.0 gets 0.3. Subtracting is enough as long as the parent has no
            // turn.
            const Vec3 place =
                bone.parent < 0 ? bone.place : bone.place - shape_.Bones()[std::size_t(bone.parent)].place;
            nodes.push_back(model_.AddNode(
                {.name = bone.name, .parent = above, .position = place, .rotation = bone.turn}));
        }
        return nodes;
    }
    int AddSkin(const std::string& name, int parent, const MadePiece& piece, const Bytes& picture,
                const std::vector<int>& bones) {
        const int surface = model_.AddMaterial({.name = name, .texture = picture});
        const int node = Node(name, parent);
        model_.AddMesh(node, shape_.Shaped(piece.mesh), {surface}, bones);
        return node;
    }
    /// Its picture lies beside the file; the first of its parts shines.
    void AddArmor(const std::string& name, int parent, const MeshData& mesh, const std::string& picture,
                  const std::vector<int>& bones) {
        MeshData shaped = shape_.Shaped(mesh);
        std::vector<int> materials;
        if (mesh.parts[0].indexCount)
            materials.push_back(model_.AddMaterial(
                {.name = name + " metal", .picture = picture, .smoothness = 0.62f, .metallic = 0.4f}));
        if (mesh.parts[1].indexCount)
            materials.push_back(model_.AddMaterial({.name = name, .picture = picture, .smoothness = 0.1f}));
        // Materials were added only for parts that have indices, so the empty parts must go too,
        // or the two lists no longer match. Without metal, part 1 moves to the front and meets the
        // only material.
        std::erase_if(shaped.parts, [](const SubMesh& part) { return part.indexCount == 0; });
        model_.AddMesh(Node(name, parent), shaped, materials, bones);
    }
    void AddClip(const std::string& name, const std::vector<ClipTrack>& tracks) {
        model_.AddClip(name, tracks);
    }
    Bytes Glb() const { return model_.Glb(); }

private:
    // Not a copy: the Shaping must outlive this object.
    const Shaping& shape_;
    Model model_;
};

void AddBody(FigureFile& file, int root, const std::vector<MadePiece>& bare, const RaceLook& race,
             const FigureLook& figure) {
    const std::string number = std::to_string(figure.race);
    const auto bones = file.AddSkeleton(file.Node("Skeleton", root));
    // Races with pointed ears get their own; the rest share the ones made once. Of the new list
    // only the ears are turned into a mesh.
    const MadePiece ears = race.ears > 0 ? Make(BareParts(race.ears)[EarsPart]) : bare[EarsPart];
    for (int part = 0; part < FacePart; ++part) {
        const MadePiece& piece = part == EarsPart ? ears : bare[std::size_t(part)];
        // Ears are a body part by name, but take the paint of the face they sit beside.
        const Paint paint = part == EarsPart ? FacePaint(race, figure) : BodyPaint(race, figure);
        file.AddSkin("BodyPart0_native_" + number + "_" + std::to_string(BareSlots[part]), root, piece,
                     piece.Painted(paint), bones);
    }
    const int face =
        file.AddSkin("Face", root, bare[FacePart], bare[FacePart].Painted(FacePaint(race, figure)), bones);
    const auto addHair = [&](const std::string& name, int parent, const Body& body) {
        const MadePiece hair = Make({.body = body,
                                     .low = {-0.25f, 1.25f, -0.3f},
                                     .high = {0.25f, 1.95f, 0.25f},
                                     .cell = 0.011f,
                                     .tolerance = 0.001f,
                                     .aroundHead = true,
                                     .weights = WithHead});
        file.AddSkin(name, parent, hair, hair.Painted(HairPaint(figure.hairColor.color)), bones);
    };
    addHair("Hair", root, Hair(figure.hair));
    // Helmets hide the hair, but not this.
    if (!figure.beard.empty()) addHair("Beard", face, Beard(figure.beard));
}

/// A clip, and the players' motion that it is made of.
constexpr std::pair<const char*, const char*> TownsfolkClips[] = {
    {"idle", "breath"}, {"walk", "walk"}, {"run", "run"}, {"attack0", "attack_Punch0_A"}, {"death", "dead2"}};

void AddArmor(const Looks& looks, const std::map<std::string, Shaping>& shapes, Files& files) {
    constexpr int codes[] = {10, 20, 30, 40, 50};
    const std::string folder = "CharacterCleanArmor/";
    struct Job {
        std::string cut;
        int part;
    };
    std::map<std::string, std::array<Garment, 5>> cuts;
    std::vector<Job> jobs;
    // Several looks may share a cut. Only the first one to name it adds jobs, so three looks with
    // two cuts make ten jobs, not fifteen.
    for (const auto& [stem, look] : looks.armor)
        if (cuts.try_emplace(look.cut, ArmorCut(look.cut)).second)
            for (int part = 0; part < 5; ++part) jobs.push_back({look.cut, part});
    const auto made = OnAllCores(jobs, [&](const Job& job) {
        const Garment& garment = cuts.at(job.cut)[std::size_t(job.part)];
        MadePiece piece = Make(PieceOf(garment, job.part));
        // FigureFile::AddArmor counts on this order: it gives the first part the metal material.
        piece.mesh = ShiningFirst(piece.mesh, garment);
        return piece;
    });

    std::vector<std::pair<std::string, ArmorLook>> sets(looks.armor.begin(), looks.armor.end());
    const auto worn = OnAllCores(sets, [&](const std::pair<std::string, ArmorLook>& set) {
        const auto& [start, look] = set;
        // Each worker fills its own map, so no lock is needed; they are merged once all are done.
        Files own;
        const auto groups = Split(start, '_');
        for (std::size_t i = 0; i < jobs.size(); ++i) {
            if (jobs[i].cut != look.cut) continue;
            const std::string code = fmt::format("_{}_0", codes[jobs[i].part]),
                              picture = start + code + ".png";
            // Painted once for a set and part; the files of all races refer to this picture by
            // name.
            own[folder + picture] =
                made[i].Painted(GarmentPaint(cuts.at(look.cut)[std::size_t(jobs[i].part)], look));
            for (const auto& [race, shape] : shapes) {
                FigureFile file(shape);
                const int root = file.Node("Armor", -1);
                const auto bones = file.AddSkeleton(file.Node("Skeleton", root));
                file.AddArmor("Skin", root, made[i].mesh, picture, bones);
                // The key needs a number after its first underscore. "Suit_0100" with race 2 gives
                // 102, so part 0 becomes "Suit_0102_10_0.glb", while its picture stays
                // "Suit_0100_10_0.png". Keys with the same beginning must lie further apart than
                // the race numbers, or two sets claim one name and the merge keeps the first.
                const auto number = *ParseInteger(groups[1]) + *ParseInteger(race);
                own[folder + fmt::format("{}_{:04}", groups[0], number) + code + ".glb"] = file.Glb();
            }
        }
        return own;
    });
    for (const Files& own : worn) files.insert(own.begin(), own.end());
}

void AddWeapons(const Looks& looks, Files& files) {
    WeaponPlugs catalog;
    for (const auto& [stem, look] : looks.weapons) {
        // No Shaping takes part here: one model serves all races.
        files["CharacterCleanWeapons/" + stem + ".glb"] = WeaponModel(look);
        catalog.entries.push_back(PlugOf(stem, look));
    }
    files["CharacterCleanWeaponCatalog.json"] = TextFile(WriteJson(catalog));
}

}  // namespace

std::map<std::string, Bytes> MakeFigures(std::string_view looksText, std::string_view motionsText) {
    const auto looks = ReadJson<Looks>(looksText);
    const auto motions = ReadJson<MotionSources>(motionsText);
    Files files;

    std::map<std::string, Shaping> shapes;
    // Complete before any worker starts, as FigureFile keeps references to these entries.
    for (const auto& [number, race] : looks.races)
        shapes.emplace(number, Shaping(race.proportions, looks.everyone));

    std::map<std::string, std::string> sets;  // the last race of a set lends it its bones
    for (const auto& [number, race] : looks.races) sets[race.motions] = number;
    std::map<std::string, MotionSet> moves;
    std::string timings;
    for (const auto& [set, number] : sets) {
        const MotionSet& made = moves[set] = MakeMotions(motions, set, shapes.at(number).Bones());
        files["CharacterCleanMotion/" + set + ".json"] = TextFile(WriteJson(made.header));
        files["CharacterCleanMotion/" + set + "_data.bytes"] = PackMotion(made.frames);
        timings += TimingRows(motions, set, made.header);
    }
    files["UI/ZO/animation_2383.txt"] = TextFile(timings);

    // Made with ears of length 0 and shared by all figures; AddBody replaces the ears where a race
    // needs it.
    const auto bare = OnAllCores(BareParts(0), [](const Piece& piece) { return Make(piece); });
    using Named = std::pair<std::string, FigureLook>;
    std::vector<Named> figures;
    for (const auto& [name, look] : looks.figures)
        figures.emplace_back("CharacterCleanPrefabs/" + name, look);
    for (const auto& [name, look] : looks.townsfolk) figures.emplace_back("ZoNpcModels/" + name, look);
    const auto made = OnAllCores(figures, [&](const Named& named) {
        const auto& [path, figure] = named;
        // Races are keyed by text, so a key must be the plain number, "2" and not "02"; at()
        // throws for an unknown one.
        const std::string number = std::to_string(figure.race);
        const RaceLook& race = looks.races.at(number);
        const Shaping& shape = shapes.at(number);
        const bool npc = path.starts_with("ZoNpcModels/");
        FigureFile file(shape);
        const int root = file.Node("ModelRoot", -1);
        // No skin is bound to this skeleton, so its nodes are not kept. The skins follow the one
        // that AddBody makes.
        if (!npc) file.AddSkeleton(file.Node("StanceSkeleton", root));
        // Also creates the "Skeleton" node that the clip tracks below name by path.
        AddBody(file, root, bare, race, figure);
        // Players are moved by motion data; NPCs carry their own clips.
        if (npc)
            for (const auto& [clip, motion] : TownsfolkClips)
                file.AddClip(clip,
                             TracksOf(moves.at(race.motions), motion, shape.Bones(), "ModelRoot/Skeleton"));
        return file.Glb();
    });
    for (std::size_t i = 0; i < figures.size(); ++i) files[figures[i].first + ".glb"] = made[i];
    AddArmor(looks, shapes, files);
    AddWeapons(looks, files);
    // Built from the shapes and motions above, so both maps must be filled by now.
    const AvatarSources older{looks, shapes, moves};
    AddAvatarModels(older, files);
    AddAvatarMotions(older, files);
    AddAvatarWeapons(older, files);
    return files;
}

}  // namespace ZoMobile::Tools
