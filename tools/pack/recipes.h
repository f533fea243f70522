#pragma once

#include <functional>
#include <string>

#include "base/bytes.h"
#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

/// How a kind of source, known by the end of its name, becomes what the client loads.
struct Recipe {
    std::string source, packed;
    std::function<Bytes(ByteSpan source)> make;
    /// For a source that needs further files; it gets the packed path without its ending.
    std::function<Bytes(ByteSpan source, const std::string& path, Pack& pack)> makeWithOthers = nullptr;
};

/// The first one that fits the name; files without one are taken as they are.
const Recipe* FindRecipe(const std::string& name);

/// A layout with the pictures that it asks for; layouts.cpp tells how.
Bytes MakeLayout(ByteSpan source, const std::string& path, Pack& pack);
/// The main table of items, or of skills, with all others that belong to it.
Bytes MakeItems(ByteSpan source, const std::string& path, Pack& pack);
Bytes MakeSkills(ByteSpan source, const std::string& path, Pack& pack);
/// The table of transformations, from a list of rows with "item", "skill", "level", "name" and "note".
Bytes MakeDisguises(ByteSpan source);

/// Samples as Ogg Vorbis, from any sound file that libsndfile reads.
Bytes EncodeSound(ByteSpan file);

}  // namespace ZoMobile::Tools
