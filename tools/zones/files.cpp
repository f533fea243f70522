/*
 * Turns JSON, text and meshes into files of a pack, and builds the JSON pieces of which scene
 * objects are made. AddJson goes through AddText, and both forms of Numbers round through Short,
 * so coordinates look alike wherever they are written.
 */
#include "tools/zones/files.h"

#include <cmath>

#include "tools/drawing/model.h"

namespace ZoMobile::Tools {

void AddJson(Pack& pack, const std::string& path, const JsonValue& json) {
    AddText(pack, path, ToJsonText(json));
}

void AddText(Pack& pack, const std::string& path, std::string_view text) {
    pack.Add(path, {text.begin(), text.end()});
}

void AddMesh(Pack& pack, const std::string& path, const MeshData& mesh) {
    Model model;
    const int node = model.AddNode({.name = "Mesh"});
    // Each part needs a material to point to, and a mesh without parts still gets one. They are
    // all called "none", as the real ones are named by Drawn.
    std::vector<int> materials(std::max<std::size_t>(mesh.parts.size(), 1));
    for (int& material : materials) material = model.AddMaterial({.name = "none"});
    model.AddMesh(node, mesh, materials);
    pack.Add(path + ".glb", model.Glb());
}

/// Millimetres do; whole digits keep the files small.
static JsonValue Short(float value) { return std::round(double(value) * 1000) / 1000; }

JsonValue Numbers(Vec3 v) { return JsonValue::Array{Short(v.x), Short(v.y), Short(v.z)}; }
JsonValue Numbers(Vec4 v) { return JsonValue::Array{Short(v.x), Short(v.y), Short(v.z), Short(v.w)}; }

JsonValue Drawn(const std::string& mesh, const std::vector<std::string>& materials) {
    JsonValue drawn = JsonValue::Members(), list = JsonValue::Array();
    for (const std::string& material : materials) list.Add(material);
    drawn.Set("type", "MeshRenderer");
    drawn.Set("mesh", mesh);
    drawn.Set("materials", list);
    return drawn;
}

JsonValue Object(const std::string& name, int layer, JsonValue::Array components) {
    JsonValue object = JsonValue::Members();
    object.Set("name", name);
    // Layer 0 is left out of the file.
    if (layer) object.Set("layer", layer);
    object.Set("components", JsonValue(std::move(components)));
    return object;
}

}  // namespace ZoMobile::Tools
