#pragma once

#include <functional>
#include <string>

#include "base/bytes.h"

namespace ZoMobile::Tools {

/// How a kind of source, known by the end of its name, becomes what the client loads.
struct Recipe {
    std::string source, packed;
    std::function<Bytes(ByteSpan source)> make;
};

/// The first one that fits the name; files without one are taken as they are.
const Recipe* FindRecipe(const std::string& name);

/// Samples as Ogg Vorbis, from any sound file that libsndfile reads.
Bytes EncodeSound(ByteSpan file);

}  // namespace ZoMobile::Tools
