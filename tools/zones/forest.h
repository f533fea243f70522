#pragma once

#include <span>

#include "tools/zones/trees.h"

namespace ZoMobile::Tools {

struct Planted {
    const Tree* tree;
    Vec3 place, turn;
    float scale;
};

/// The name of a tree's object in the scene, by which the client finds its chunk; chunks are so many metres
/// wide.
std::string ObjectNameOf(const Planted& plant, float chunkSize);
/// A map's trees once more as chunk files, with their configuration.
void AddForest(Pack& pack, const std::string& map, std::span<const Planted> plants, float chunkSize,
               const Rect& heart);
/// The pictures of all maps' chunks.
void AddTreeAtlas(Pack& pack);

}  // namespace ZoMobile::Tools
