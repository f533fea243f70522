#pragma once

#include <string>
#include <vector>

#include "engine/draw/mesh.h"
#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

/// A kind of tree, of which all zones plant copies.
struct Tree {
    std::string name;         ///< of its template, Zones/Trees/NAME
    const char* leaves;       ///< their material
    MeshData mesh;            ///< wood first, then leaves
    float trunk;              ///< its radius
    std::vector<Vec4> crown;  ///< balls that throw its shadow: place and radius
};
const std::vector<Tree>& Trees();
/// Null for a kind that does not grow here.
const Tree* FindTree(const std::string& name);

void AddTrees(Pack& pack);

}  // namespace ZoMobile::Tools
