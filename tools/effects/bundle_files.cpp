/*
 * Turns a written plan of effects into the files that a client loads, and collects them in
 * FxFiles. AddBundles reads the JSON plan and goes through its four sections: binary bundles with
 * their meshes and pictures, cosmetics as JSON, tables of places for maps, and single pictures. A
 * bundle is a short header followed by a record for each part, which RecordWriter writes field by
 * field. Records and files refer to each other by names built from the same picture name and kind,
 * so a change to one side has to be made on the other as well.
 */
#include "tools/effects/bundle_files.h"

#include <fmt/format.h>

#include "tools/effects/meshes.h"
#include "tools/effects/pictures.h"

namespace ZoMobile::Tools {

// Bundles, the tables of maps, and the pictures that the client asks for by name.

namespace {

using Members = JsonValue::Members;
const std::string Pictures = "ZoPathosFX/tex/";

// One bundle at several places of a map, all in the same scale.
struct SpotsPlan {
    std::string bundle;
    float scale = 1;
    std::vector<Vec3> at;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("bundle", bundle);
        field("scale", scale);
        field("at", at);
    }
};
struct BundlesPlan {
    std::map<std::string, FxPartsPlan> bundles, cosmetics;
    std::map<std::string, std::vector<SpotsPlan>> maps;
    std::map<std::string, FxPartPlan> pictures;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("bundles", bundles);
        field("cosmetics", cosmetics);
        field("maps", maps);
        field("pictures", pictures);
    }
};

// The order of the tests decides: sparks and boards are told by their kind before IsMesh is asked,
// and whatever remains is 4.
int TypeOf(const FxPartPlan& part) {
    return part.kind == "sparks" ? 1 : part.kind == "board" ? 2 : part.IsMesh() ? 3 : 4;
}

/// Records of part version 2, and of the first version of each kind that has all that is needed.
class RecordWriter {
public:
    // The order and width of the fields are the format, so nothing can be moved or left out. The
    // casts to std::uint8_t keep single-byte fields from being written as whole integers.
    void Add(const FxPartPlan& part) {
        const int type = TypeOf(part);
        out.Put(type)
            .Put(part.start)
            .Put(std::uint8_t(type == 4   ? 0
                              : type == 2 ? 4
                                          : 5))
            .Put(std::uint8_t{2})
            .Put(part.life);
        Skip(1);
        Put(part.moves);
        Skip(12);
        // Meshes turn about their second axis, other parts by the first value.
        Put(type == 3 ? Vec3(0, part.spin, 0) : Vec3(part.spin, 0, 0));
        out.Put(std::uint8_t(type == 4));
        Put(part.at);
        out.Put(FrameCount(part.picture)).Put(part.fps);
        Text("fx\\" + part.PictureName());
        constexpr int NoDepth = 0x100;
        // The fade at the end, fade.y, comes before the one at the start; CosmeticOf names the
        // two.
        out.Put(5).Put(part.TargetBlend()).Put(part.fade.y).Put(part.fade.x).Put(NoDepth);
        if (type == 1) Sparks(part);
        if (type == 2) Board(part);
        if (type == 3) Mesh(part);
        // The other three types have written their own block by now. Type 4 has no method for it,
        // and its block follows here.
        if (type != 4) return;
        Put(part.size);
        Put(part.grows);
        Skip(1);
    }

    ByteWriter out;

private:
    void Skip(std::size_t count) { out.Append(Bytes(count)); }
    void Put(Vec2 v) { out.Put(v.x).Put(v.y); }
    void Put(Vec3 v) { out.Put(v.x).Put(v.y).Put(v.z); }
    void Text(std::string text) {
        // A field of fixed length: shorter texts are filled up with zeros and longer ones cut. A
        // text has to stay below 260 characters to keep a closing zero.
        text.resize(260);
        out.Append(AsBytes(text));
    }
    void Sparks(const FxPartPlan& part) {
        out.Put(part.MostSparks());
        Put(part.size);
        Put(part.lasts);
        Put(-part.EmitterBox());
        Put(part.EmitterBox());
        // The time between two sparks instead of their rate: 20 becomes 0.05, so the rate must not
        // be 0. The spread is a share of a full turn, and 0.25 becomes 90 degrees.
        out.Put(1 / part.rate).Put(1).Put(1).Put(part.spread * 360);
        Put(part.toward);
        out.Put(part.speed).Put(0.0f).Put(0.0f).Put(part.gravity);
        Skip(2);
        out.Put(part.spin);
        Put(part.grows);
    }
    void Board(const FxPartPlan& part) {
        Skip(4);
        Put(part.size);
        Skip(5);
        out.Put(std::uint8_t(part.upright));
        Put(part.grows);
        Put(-part.brakes);
    }
    void Mesh(const FxPartPlan& part) {
        // Picture and kind together name the mesh, just as AddBundles names the file that it
        // writes for it.
        Text("fx\\" + part.PictureName() + part.kind + ".q5shape");
        Skip(21 + 17);
        Put(part.MeshScale(part.size));
    }
};

JsonValue CosmeticOf(FxFiles& out, const FxPartPlan& part) {
    const std::string key = "fx__" + part.PictureName();
    // Comes before the JSON, which needs the number of frames.
    const int frames = out.AddFrames(Pictures + key, part);
    JsonValue json =
        Members{{"type", TypeOf(part)},      {"textureKey", key},      {"numTex", frames},
                {"texFps", part.fps},        {"texLoop", true},        {"src", 5},
                {"dst", part.TargetBlend()}, {"start", part.start},    {"life", part.life},
                {"fadeIn", part.fade.x},     {"fadeOut", part.fade.y}, {"pos", List(part.at)},
                {"vel", List(part.moves)},   {"svx", part.grows.x},    {"svy", part.grows.y},
                {"sx", part.size.x},         {"sy", part.size.y},      {"rotVel", List({part.spin, 0, 0})},
                {"rotY", part.upright}};
    if (part.IsMesh()) throw DataError("cosmetics have no meshes yet");
    if (part.kind != "sparks") return json;
    // Fields that only sparks have. The rate is cut to a whole number here, 12.7 to 12, and goes
    // with a delay of 1, whereas a bundle stores 1 / rate.
    for (auto& [name, value] : Members{{"num", part.MostSparks()},
                                       {"numCreate", int(part.rate)},
                                       {"createDelay", 1},
                                       {"size", List(part.size)},
                                       {"plife", List(part.lasts)},
                                       {"minR", List(-part.EmitterBox())},
                                       {"maxR", List(part.EmitterBox())},
                                       {"dir", List(part.toward)},
                                       {"angle", part.spread * 360},
                                       {"pvel", part.speed},
                                       {"grav", part.gravity},
                                       {"texRot", part.spin}})
        json.Set(name, value);
    // A single frame needs no atlas. With 8 frames the key "fx__fire" leads to the atlas key
    // "fx__fireatlas8".
    if (frames > 1) {
        out.AddAtlas(Pictures + key + "atlas", part);
        json.Set("atlasKey", key + "atlas" + std::to_string(frames));
    }
    return json;
}

}  // namespace

Bytes BundleFile(const FxPartsPlan& parts) {
    RecordWriter writer;
    writer.out.Put(1).Append(Bytes(9));
    for (const FxPartPlan& part : parts) writer.Add(part);
    Bytes file = writer.out.Release();
    // The larger of both sizes, so that a long bundle is not cut; a short one is filled up with
    // zeros.
    file.resize(
        std::max<std::size_t>(file.size(), 460));  // as weapons need it; the rest reads as empty records
    return file;
}

void AddBundles(FxFiles& out, std::string_view text) {
    const auto plan = ReadJson<BundlesPlan>(text);
    for (const auto& [name, written] : plan.bundles) {
        // Expanded once, for the records and the files alike, so that each record finds its
        // picture.
        const FxPartsPlan parts = out.Expanded(written);
        out.files["ZoPathosFX/fxb/" + name + ".bytes"] = BundleFile(parts);
        for (const FxPartPlan& part : parts) {
            const std::string key = "fx__" + part.PictureName();
            if (part.IsMesh())
                out.files["ZoPathosFX/mesh/" + key + part.kind + ".bytes"] = EffectMeshFile(part.kind);
            // The picture of a mesh has a name of its own, with the kind and two underscores, and
            // is a single frame.
            part.IsMesh() ? out.AddFrames(Pictures + key + part.kind + "__", part, 1)
                          : out.AddFrames(Pictures + key, part);
        }
    }
    for (const auto& [name, written] : plan.cosmetics) {
        JsonValue parts = JsonValue::Array();
        for (const FxPartPlan& part : out.Expanded(written)) parts.Add(CosmeticOf(out, part));
        out.AddText("ZoCosmetics/fx/" + name + ".json", ToJsonText(Members{{"parts", parts}}));
    }
    for (const auto& [map, kinds] : plan.maps) {
        // One line for each place, separated by tabs: bundle, x, y, z, four fixed values and the
        // scale. A map without places still gets a file, an empty one.
        std::string table;
        for (const SpotsPlan& spots : kinds)
            for (Vec3 at : spots.at)
                table += fmt::format("{}\t{}\t{}\t{}\t0\t0\t0\t1\t{}\n", spots.bundle, at.x, at.y, at.z,
                                     spots.scale);
        out.AddText("ZoMapFx/" + map + ".txt", table);
    }
    // These keep the name from the plan, without the "fx__" that parts of bundles and cosmetics
    // get.
    for (const auto& [name, part] : plan.pictures) out.AddFrames(Pictures + name, part);
}

}  // namespace ZoMobile::Tools
