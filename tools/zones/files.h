#pragma once

#include <string>
#include <vector>

#include "base/json.h"
#include "engine/draw/mesh.h"
#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

// What scene files and models need, in the forms that the client reads.
void AddJson(Pack& pack, const std::string& path, const JsonValue& json);
void AddText(Pack& pack, const std::string& path, std::string_view text);
/// As PATH.glb.
void AddMesh(Pack& pack, const std::string& path, const MeshData& mesh);
JsonValue Numbers(Vec3 vector);
JsonValue Numbers(Vec4 vector);
/// A component that draws a mesh.
JsonValue Drawn(const std::string& mesh, const std::vector<std::string>& materials);
/// An object with these components.
JsonValue Object(const std::string& name, int layer, JsonValue::Array components);

}  // namespace ZoMobile::Tools
