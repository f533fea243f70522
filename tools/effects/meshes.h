#pragma once

#include <string>

#include "base/bytes.h"
#include "engine/draw/mesh.h"

namespace ZoMobile::Tools {

/// "tube" stands on the ground, a metre across and high, and opens a little; "dart" is two crossed boards of
/// a metre, whose pictures point along z.
MeshData EffectMesh(const std::string& name);
/// As the client reads it.
Bytes EffectMeshFile(const std::string& name);
/// Two crossed ribbons up along a blade, of 30 vertices; `bend` draws their ends aside, for bows.
MeshData BladeShell(float from, float to, float width, float bend);

}  // namespace ZoMobile::Tools
