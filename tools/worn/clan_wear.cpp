#include <fmt/format.h>

#include "base/numbers.h"
#include "base/record.h"
#include "tools/drawing/icon_brush.h"
#include "tools/drawing/model.h"
#include "tools/tables/cape_source.h"
#include "tools/worn/sheets.h"

// Capes and armbands: few meshes, and a row for each race that makes them fit it.
namespace ZoMobile::Tools {

namespace {

/// How much longer, wider and deeper than the reference figure's that bone is, by the numbers of the races.
std::map<int, Vec3> SizesOf(Pack& pack, const char* bone) {
    const JsonValue figures = ParseJson(AsText(pack.Take("plans/figures/figures.json")));
    std::map<int, Vec3> sizes;
    for (const auto& [race, look] : figures["races"].Entries()) {
        const JsonValue& proportions = look["proportions"];
        std::array<float, 3> factor{1, 1, 1};
        JsonFieldReader{proportions["bones"]}(bone, factor);
        sizes[int(*ParseInteger(race))] =
            Vec3(factor[0], factor[1], factor[2]) * float(proportions["height"].AsNumber());
    }
    sizes[5] = sizes.at(4);  // who have one figure
    return sizes;
}

/// It hangs from the origin, and z points away from the back. The first three rows lie on the shoulders.
MeshData CapeMesh(float length, bool isShort) {
    struct Row {
        float down, halfWidth, middle, rim;  ///< the last two are depths
    };
    constexpr Row Shoulders[] = {
        {0, 0.125f, 0, -0.085f}, {0.065f, 0.215f, 0.055f, -0.01f}, {0.2f, 0.24f, 0.09f, 0.06f}};
    // Down to here the picture keeps the shape of the clan's mark.
    const float markEnd = isShort ? 0.5f : 0.45f;
    MeshData mesh;
    AddSheet(mesh, 5, 9, [&](int column, int number) {
        const float low = float(number - 2) / 6, aside = float(column - 2) / 2;
        const Row row = number < 3 ? Shoulders[number]
                                   : Row{glm::mix(0.2f, length, low), 0.24f + 0.085f * low * length,
                                         0.09f + 0.06f * low, 0.06f + 0.02f * low};
        const float fold = number >= 3 && column % 2 ? 0.025f * low : 0;
        const float down = row.down < markEnd
                               ? row.down
                               : glm::mix(markEnd, 1.0f, (row.down - markEnd) / (length - markEnd));
        return SheetPoint{
            {aside * row.halfWidth, -row.down, glm::mix(row.middle, row.rim, aside * aside) + fold},
            {0.5f - aside / 2, 1 - down}};
    });
    mesh.ComputeNormals();
    return mesh;
}

/// Those who stoop carry their neck before their back.
float BehindNeck(int race) { return race == 3 ? 0.13f : race == 2 || race == 13 ? 0.07f : 0.05f; }

constexpr int Grades = 5;

/// A ring around y, with a boss that looks along z.
std::string ArmbandMesh(int grade) {
    const float half = 0.05f - 0.004f * float(grade);
    MeshData mesh;
    AddTurned(
        mesh,
        {{0.055f, half + 0.006f}, {0.078f, half}, {0.074f, 0}, {0.074f, -half}, {0.05f, -half - 0.006f}}, 10,
        {0, 0.5f, 1, 0.5f});
    AddSheet(mesh, 3, 3, [&](int column, int row) {
        const Vec2 at(column - 1, 1 - row);
        const Vec2 out = at * (at.x != 0 && at.y != 0 ? 0.62f : 1.0f);
        return SheetPoint{
            {out * Vec2(0.052f, half + 0.035f), 0.1f - 0.028f * std::abs(out.x) - 0.018f * std::abs(out.y)},
            Vec2(0.5f, 0.25f) + out * 0.23f};
    });
    mesh.ComputeNormals();
    std::vector<float> places, normals, uvs;
    for (std::size_t i = 0; i < mesh.vertices.size(); ++i)
        for (int axis = 0; axis < 3; ++axis) {
            places.push_back(mesh.vertices[i][axis]);
            normals.push_back(mesh.normals[i][axis]);
            if (axis < 2) uvs.push_back(mesh.uvs[i][axis]);
        }
    return ToJsonText(JsonValue::Members{
        {"p", ToJson(places)}, {"n", ToJson(normals)}, {"u", ToJson(uvs)}, {"i", ToJson(mesh.indices)}});
}

/// The ring above, the boss below: the better the grade, the nobler the metal and the more points to its
/// star.
Bytes ArmbandPicture(int grade) {
    constexpr Color Metals[] = {Rgb(0xF2C84B), Rgb(0xDDE4EC), Rgb(0xC98345), Rgb(0x8B949E), Rgb(0x8A6844)},
                    Cloths[] = {Rgb(0xB3202A), Rgb(0x2456B8), Rgb(0x23804A), Rgb(0x66338F), Rgb(0x3C4048)};
    const Color metal = Metals[grade - 1], cloth = Cloths[grade - 1];
    IconBrush brush(64);
    brush.Flat(Box({-1, -1, 34, 34}), metal);
    brush.Flat(Box({-1, 21.5f, 34, 5}), cloth);
    brush.Solid(Disc({16, 8}, 5), cloth, 2);
    brush.Flat(Star({16, 8}, 8 - grade, 4.2f, 1.7f), Toned(metal, 0.3f));
    return brush.Picture().Png();
}

}  // namespace

void AddCapeModels(Pack& pack) {
    constexpr float Lengths[] = {0.85f, 1.08f, 1.26f};
    const auto sizes = SizesOf(pack, "Chest2");
    std::string shapes = "# cloak, shape\n", plugs = "# stem, joint, position, rotation, scale, mesh\n";
    for (int shape = 0; shape < std::ssize(Lengths); ++shape) {
        const std::string name = fmt::format("cloak_{}01", shape);
        Model model;
        model.AddMesh(model.AddNode({.name = "Cloth"}), CapeMesh(Lengths[shape], shape == 0),
                      {model.AddMaterial({.name = "Cloth", .bothSides = true})});
        pack.Add("ZoCapes/" + name + ".glb", model.Glb());
        for (const auto& [race, size] : sizes)
            plugs += fmt::format("cloak_{}{:02},2,0,0.035,{:.3f},0,0,0,1,{:.3f},{:.3f},{:.3f},{}\n", shape,
                                 race, BehindNeck(race), size.y, size.x, size.z, name);
    }
    for (const CapeSource& cape : CapeSource::All()) shapes += fmt::format("{},{}\n", cape.id, cape.length);
    for (const auto& royal : CapeSource::RoyalCloths) shapes += fmt::format("{},3\n", royal.id);
    AddText(pack, "ZoCapeShapes.txt", shapes);
    AddText(pack, "ZoCapePlugs.txt", plugs);
}

void AddArmbands(Pack& pack) {
    // On the forearm, which points half down in the figures as they are modelled.
    const Vec3 along = glm::normalize(Vec3(1, -1, 0)), place = along * 0.065f;
    const Quat turn = LookRotation(Vec3(1, 1, -0.5f), -along);
    const auto sizes = SizesOf(pack, "Elbow");
    std::string plugs = "# stem, joint, position, rotation, scale, mesh, texture\n";
    for (int grade = 1; grade <= Grades; ++grade) {
        const std::string name = "band_" + std::to_string(grade);
        AddText(pack, "ZoClanArmbands/" + name + ".json", ArmbandMesh(grade));
        pack.Add("ZoClanArmbands/" + name + ".png", ArmbandPicture(grade));
        for (const auto& [race, size] : sizes)
            plugs += fmt::format(
                "clanaddon_{:03}_{},10,{:.4f},{:.4f},0,{:.4f},{:.4f},{:.4f},{:.4f},{s:.3f},{s:.3f},{s:.3f},{"
                "n},{n}\n",
                race, grade, place.x, place.y, turn.x, turn.y, turn.z, turn.w,
                fmt::arg("s", std::pow(size.y, 0.8f)), fmt::arg("n", name));
    }
    AddText(pack, "ZoClanArmbands/ZoClanArmPlugs.txt", plugs);
}

}  // namespace ZoMobile::Tools
