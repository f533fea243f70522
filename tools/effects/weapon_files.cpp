
/*
 * Turns the JSON plan of weapon effects into pictures, models, bundles and tables, all gathered in
 * one FxFiles. AddWeaponEffects parses the plan and writes the blade shells, then the elements and
 * Windforce into folders of their own. After that each effect goes through PartOf, which writes
 * the pictures of a part and returns its JSON, while meshes collect in a shared list of shapes.
 * The item tables and the last two JSON files are written at the end, because they need the maps
 * and lists filled by those calls.
 */
#include "tools/effects/bundle_files.h"
#include "tools/effects/meshes.h"
#include "tools/effects/pictures.h"

namespace ZoMobile::Tools {

// The files of "ZoItemFX/".

namespace {

using Members = JsonValue::Members;
// Paths are made by joining names straight onto these, so each has to keep its closing slash.
const std::string Elements = "ZoItemFX/ClientOfficial/", Own = "ZoItemFX/FarholtAll/",
                  Windforce = "ZoItemFX/FarholtWindforce/";

/// Items with all their variants from an upgrade on; from 0 they are meant as they are.
struct ItemsPlan {
    std::vector<std::uint32_t> ids;
    int from = 0;

    // Variants are counted in tens, and the place within the ten is compared with from. With from
    // 9 the variants 9, 10, 19, 20 and so on up to 999 stay, so id 5000 yields 5009, 5010, 5019
    // and onwards. A from above 10 yields nothing, and a from of 0 returns the ids untouched.
    std::vector<std::uint32_t> All() const {
        if (from == 0) return ids;
        std::vector<std::uint32_t> all;
        for (std::uint32_t id : ids)
            for (std::uint32_t variant = 1; variant < 1000; ++variant)
                if (int(variant - 1) % 10 + 1 >= from) all.push_back(id + variant);
        return all;
    }
    // Hands each field to a visitor together with its name. Plans that contain this one pass it on
    // whole, so a new field has to be added here to be seen.
    template <class Visitor>
    void Fields(Visitor& field) {
        field("ids", ids);
        field("from", from);
    }
};
struct WeaponEffectPlan {
    int id = 0, hit = 0;
    ItemsPlan items;
    FxPartPlan shell;
    FxPartsPlan tails;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("id", id);
        field("hit", hit);
        field("items", items);
        field("shell", shell);
        field("tails", tails);
    }
};
struct GlowPlan {
    int mode = 0;
    ItemsPlan items;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("mode", mode);
        field("items", items);
    }
};
struct WeaponsPlan {
    std::map<std::string, std::array<float, 4>> shells;  ///< by model: from, to, width, bend
    std::map<std::string, FxPartPlan> elements;
    FxPartPlan lightningTail, windforceHit;
    std::vector<WeaponEffectPlan> effects;
    std::vector<GlowPlan> glows;
    // Kept apart from effects because it is written twice: in files of its own by AddWindforce and
    // once more in the common list of effects.
    WeaponEffectPlan windforce;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("shells", shells);
        field("elements", elements);
        field("lightningTail", lightningTail);
        field("windforceHit", windforceHit);
        field("effects", effects);
        field("glows", glows);
        field("windforce", windforce);
    }
};

// Strings the components of all vectors into one flat array, using the length of the vector type.
// Two positions of three components become six numbers, two texture coordinates become four.
template <class List>
JsonValue Flat(const List& vectors) {
    JsonValue numbers = JsonValue::Array();
    for (const auto& vector : vectors)
        for (int i = 0; i < vector.length(); ++i) numbers.Add(vector[i]);
    return numbers;
}

/// Rows of an item and so many bytes of a value.
Bytes Table(const std::map<std::uint32_t, int>& rows, std::size_t valueSize) {
    // The row count comes first as 32 bits, then the rows in ascending order of item, since the
    // map is sorted. Only the first valueSize bytes of the value are kept, so it can't exceed the
    // size of an int, and 0 leaves a bare list of items. The temporary writer lives until the
    // statement ends, long enough for the span into its data.
    ByteWriter out;
    out.Put(std::int32_t(rows.size()));
    for (const auto& [item, value] : rows)
        out.Put(item).Append(ByteSpan(ByteWriter().Put(value).Data()).first(valueSize));
    return out.Release();
}

// Writes the pictures of one part and returns its description. A mesh part also appends its
// geometry to shapes, so the caller must write shapes only after the last call.
JsonValue PartOf(FxFiles& out, const FxPartPlan& part, JsonValue& shapes) {
    const std::string picture = part.PictureName();
    const int frames = out.AddFrames(Own + "Textures/" + picture, part);
    // The written files have the z axis the other way round, so positions and directions are
    // multiplied by this.
    const Vec3 mirror(1, 1, -1);
    if (part.kind == "sparks" && frames > 1 && !part.solid)
        out.AddAtlas(Own + "TailAtlases/" + picture + "_atlas_", part, 4);
    if (part.IsMesh()) {
        const MeshData mesh = EffectMesh(part.kind);
        JsonValue vertices = JsonValue::Array();
        // Each vertex takes five numbers: the position with z negated, then the texture coordinate
        // with v turned over. A vertex (1, 2, 3) with uv (0.25, 0.25) is written as 1, 2, -3,
        // 0.25, 0.75.
        for (std::size_t i = 0; i < mesh.vertices.size(); ++i)
            for (float number : {mesh.vertices[i].x, mesh.vertices[i].y, -mesh.vertices[i].z, mesh.uvs[i].x,
                                 1 - mesh.uvs[i].y})
                vertices.Add(number);
        const JsonValue piece = Members{{"mesh", Members{{"v", vertices}, {"i", ToJson(mesh.indices)}}},
                                        {"tex", JsonValue::Array{picture + "0000"}}};
        // The key is the picture name followed by the kind. The "shape" field further down is
        // built in the same way and has to stay equal to it, or the part won't find its mesh.
        shapes.Add(Members{{"key", picture + part.kind}, {"parts", JsonValue::Array{piece}}});
    }
    JsonValue json = Members{{"type", part.kind == "sparks" ? 1
                                      : part.IsMesh()       ? 3
                                                            : 2},
                             {"tex", picture},
                             {"numTex", frames},
                             {"texFps", part.fps},
                             {"texLoop", true},
                             {"src", 5},
                             {"dst", part.TargetBlend()},
                             {"pos", List(part.at * mirror)},
                             {"svx", part.grows.x},
                             {"svy", part.grows.y}};
    Members more;
    // Fields that depend on the kind are collected apart and set on top of the common ones. For
    // sparks the delay is the inverse of the rate, so a rate can't be zero, and spread is a
    // fraction of a full turn: 0.25 becomes an angle of 90. The box needs no mirroring, as it
    // reaches equally far to both sides. A mesh spins about its y axis and so has three numbers in
    // rotVel, a flat part just one.
    if (part.kind == "sparks")
        more = {{"num", part.MostSparks()},
                {"numCreate", 1},
                {"createDelay", 1 / part.rate},
                {"size", List(part.size)},
                {"plife", List(part.lasts)},
                {"minR", List(-part.box)},
                {"maxR", List(part.box)},
                {"dir", List(part.toward * mirror)},
                {"angle", part.spread * 360},
                {"pvel", part.speed},
                {"grav", part.gravity},
                {"texRot", part.spin},
                {"colors", FadingColors(100, part.cools)}};
    else if (part.IsMesh())
        more = {{"shape", picture + part.kind},
                {"unitScale", List(part.MeshScale(part.size) * mirror)},
                {"rotVel", List({0, part.spin, 0})}};
    else
        more = {{"sx", part.size.x}, {"sy", part.size.y}, {"rotVel", List({part.spin})}};
    for (auto& [name, value] : more) json.Set(name, value);
    return json;
}

void AddElements(FxFiles& out, const WeaponsPlan& plan) {
    for (const auto& [element, part] : plan.elements) {
        // The bundle names spell this element "lighting", while the picture folders below keep the
        // plan's "lightning". Both spellings are part of the paths.
        out.files[Elements + "Bundles/" + (element == "lightning" ? "lighting" : element) +
                  "_sword0_1.bytes"] = BundleFile({part});
        // The same pictures go to two places, for example fire/main/ and bow/fire/main/.
        for (const char* kind : {"", "bow/"}) out.AddFrames(Elements + kind + element + "/main/", part, 2);
    }
    out.files[Elements + "Bundles/lighting_sword_tail0_1.bytes"] = BundleFile({plan.lightningTail});
    out.AddFrames(Elements + "lightning/tail/", plan.lightningTail, 2);
}

// Takes the first tail as the plan has it, without expanding the list, so the plan needs at least
// one tail for Windforce.
void AddWindforce(FxFiles& out, const WeaponsPlan& plan) {
    const FxPartPlan &shell = plan.windforce.shell, &tail = plan.windforce.tails.at(0),
                     &hit = plan.windforceHit;
    // The list is kept because rebirthModes runs parallel to itemIds: it holds a 1 for each item
    // and must have the same length.
    const auto items = plan.windforce.items.All();
    out.AddFrames(Windforce + "tail/", tail, 2);
    out.AddText(Windforce + "windforce_fx.json",
                ToJsonText(Members{{"effectId", plan.windforce.id},
                                   {"itemIds", ToJson(items)},
                                   {"rebirthModes", ToJson(std::vector<int>(items.size(), 1))},
                                   {"mainFps", shell.fps},
                                   {"mainFrames", out.AddFrames(Windforce + "main/", shell, 2)},
                                   {"tailBundles", 2},
                                   {"tailMaxParticles", tail.MostSparks()},
                                   {"tailCreateDelay", 1 / tail.rate},
                                   {"tailCreateCount", 1},
                                   {"tailSize", List(tail.size)},
                                   {"tailLife", List(tail.lasts)},
                                   {"tailSpeed", tail.speed},
                                   {"tailGravity", tail.gravity},
                                   {"tailRotationSpeed", tail.turns},
                                   {"tailTextureRotationSpeed", tail.spin},
                                   {"tailSizeSpeedX", tail.grows.x},
                                   {"tailSizeSpeedY", tail.grows.y},
                                   {"tailColors", FadingColors(100, false)}}));
    out.files[Windforce + "hit.png"] = PaintFrame(hit.picture, hit.color, 0).Png();
    // Particles come in batches every 0.02, so the rate is turned into a count for each batch. A
    // rate of 520 gives 10.4, cut to 10, and a rate below 50 is cut to 0.
    const JsonValue burst = Members{{"life", hit.life},
                                    {"maxParticles", 40},
                                    {"size", List(hit.size)},
                                    {"particleLife", List(hit.lasts)},
                                    {"createDelay", 0.02},
                                    {"createCount", int(hit.rate * 0.02f)},
                                    {"angle", hit.spread * 360},
                                    {"speed", hit.speed},
                                    {"gravity", hit.gravity},
                                    {"rotationSpeed", hit.turns},
                                    {"textureRotationSpeed", hit.spin},
                                    {"sizeSpeedX", hit.grows.x},
                                    {"sizeSpeedY", hit.grows.y},
                                    {"colors", FadingColors(100, false)}};
    out.AddText(Windforce + "windforce_hit.json", ToJsonText(Members{{"parts", JsonValue::Array{burst}}}));
}

}  // namespace

void AddWeaponEffects(FxFiles& out, std::string_view text) {
    const auto plan = ReadJson<WeaponsPlan>(text);
    // The key of the map becomes the file name, and the four numbers go to BladeShell in the order
    // of the plan.
    for (const auto& [stem, shape] : plan.shells) {
        const MeshData mesh = BladeShell(shape[0], shape[1], shape[2], shape[3]);
        out.AddText(Elements + stem + ".json", ToJsonText(Members{{"p", Flat(mesh.vertices)},
                                                                  {"n", Flat(mesh.normals)},
                                                                  {"u", Flat(mesh.uvs)},
                                                                  {"i", ToJson(mesh.indices)}}));
    }
    AddElements(out, plan);
    AddWindforce(out, plan);

    std::map<std::uint32_t, int> effectOf, modeOf;
    JsonValue effects = JsonValue::Array(), shapes = JsonValue::Array();
    // Describes one effect and enters its items in effectOf. The tails are a separate argument so
    // that an effect can be listed without those of its plan. The tail takes the number after the
    // effect: effect 210 has tailId 211.
    auto add = [&](const WeaponEffectPlan& effect, const FxPartsPlan& written) {
        JsonValue tails = JsonValue::Array();
        for (const FxPartPlan& tail : out.Expanded(written)) tails.Add(PartOf(out, tail, shapes));
        effects.Add(Members{{"id", effect.id},
                            {"tailId", effect.id + 1},
                            {"hitId", effect.hit},
                            {"main", PartOf(out, effect.shell, shapes)},
                            {"tails", tails}});
        // An item named by several effects keeps the last one, so the order of the plan matters
        // and Windforce, added last, wins over the others.
        for (std::uint32_t item : effect.items.All()) effectOf[item] = effect.id;
    };
    for (const WeaponEffectPlan& effect : plan.effects) add(effect, effect.tails);
    add(plan.windforce, {});  // only an item with a row is asked for its effect
    for (const GlowPlan& glow : plan.glows)
        for (std::uint32_t item : glow.items.All()) modeOf[item] = glow.mode;
    // Effect ids are cut to two bytes and glow modes to one, so larger numbers in the plan would
    // not survive. The known items are the same rows without a value.
    out.files[Own + "item_fx.bytes"] = Table(effectOf, 2);
    out.files[Own + "known_items.bytes"] = Table(effectOf, 0);
    out.files[Own + "reverse_modes.bytes"] = Table(modeOf, 1);
    out.AddText(Own + "effects.json", ToJsonText(Members{{"effects", effects}}));
    out.AddText(Own + "shapes.json", ToJsonText(Members{{"shapes", shapes}}));
}

}  // namespace ZoMobile::Tools
